// How a bound property gets its model's values, and gives back what the user enters.

import { findCore } from "../../kit/core";
import { load } from "../../kit/load";
import { log } from "../../kit/log";
import { equal, isObject } from "../../kit/objects";
import { isAnswer, isAnsweringUser } from "../../kit/userEvent";
import type PropertyBinding from "../../model/PropertyBinding";
import type ManagedObject from "../ManagedObject";
import { focusAndPress } from "./atWork";
import { findPropertyBindingInfo, getPartBinding, type PropertyBindingInfo, withFlag } from "./bindingInfo";
import { type FieldText, fieldTextOf, findFieldText } from "./fieldText";
import { callMethod } from "./members";
import { removeOutdatedMessages } from "./messages";
import { isMovingAlong } from "./movedRecords";
import { requireBindableSetting } from "./properties";
import { areModelsSpared, callApplication, isArriving, sparingFormerRecord, sparingModels } from "./sparedModels";

// From the model

/** Answers the binding's news, which may be the value of another record. */
export function followModel(
  object: ManagedObject,
  name: string,
  info: PropertyBindingInfo,
  binding: PropertyBinding,
): void {
  const text = findFieldText(object, name);
  const formerValue = info.modelValue;
  info.modelValue = binding.getValue();
  const isSame = equal(info.modelValue, formerValue);
  const isGivenAnew = isSame || info.isArriving;
  const mayKeepEntry = isGivenAnew || isOfOtherParts(info, formerValue);
  if (text && mayKeepEntry && keepsRefusedEntry(text, name, info)) {
    // An amount with cents that was refused in yen will do in the euros that the user has chosen.
    if (!isGivenAnew && hasEnteredPart(info)) text.offerAgain(name);
    return;
  }
  // Its setter would only undo what has come since, such as a text in a field of the object's own.
  const isThere = !text && isSame && !isObject(info.modelValue) && hasValueOf(binding, object, name);
  if (isThere && info.isArriving) return;

  // What the application changes in answer to a key is meant for the field, while other news waits for the commit.
  if (isAnsweringUser() && !info.skipPropertyUpdate) text?.close();
  // Before the update, which may raise a message of its own.
  if (!text?.isTyped()) removeOutdatedMessages(object, name);
  if (info.isArriving) sparingFormerRecord(object, () => object.updateProperty(name));
  else if (!isSame) object.updateProperty(name);
  else if (!isThere) sparingModels(() => object.updateProperty(name));

  const messages = binding.getMessages();
  if (messages?.length) object.updateMessages(name, messages);
}

/** Returns whether the binding brings what the property has already. */
function hasValueOf(binding: PropertyBinding, object: ManagedObject, name: string): boolean {
  try {
    const present = callMethod(object, requireBindableSetting(object, name)._sGetter);
    return present === callApplication(() => binding.getExternalValue());
  } catch {
    return false;
  }
}

/** Returns whether the property holds an entry that was refused for the very record from which the news comes. */
function keepsRefusedEntry(text: FieldText, name: string, info: PropertyBindingInfo): boolean {
  if (!text.isOpen() || text.isTyped() || text.isLeftBehind(name)) return false;
  // An application that answers the user may mean to drop it, but not if the user has just chosen another currency.
  return isMovingAlong() || !isAnswer() || hasEnteredPart(info);
}

/** Returns whether the user has just entered a part of the value, such as the currency of an amount. */
function hasEnteredPart(info: PropertyBindingInfo): boolean {
  return info.parts.some((_, index) => {
    const part = getPartBinding(info, index)!;
    const model = part.getModel();
    return model._oEntered.has(model.resolve(part.getPath(), part.getContext()));
  });
}

/** Returns whether the news leaves the first part of a composite value alone, such as the amount when its currency changes. */
function isOfOtherParts({ parts, modelValue }: PropertyBindingInfo, former: unknown): boolean {
  return parts.length > 1 && equal((modelValue as unknown[])[0], (former as unknown[] | undefined)?.[0]);
}

/**
 * Sets a bound property to its model's value, or to its default if the type cannot format that value. A field goes on
 * showing the text that is being typed for the same record.
 */
export function updateProperty(object: ManagedObject, name: string): void {
  const info = findPropertyBindingInfo(object, name);
  const binding = info?.binding;
  if (!binding || info.skipPropertyUpdate) return;
  const text = findFieldText(object, name);
  if (!text?.isTyped() || text.isLeftBehind(name)) text?.release(name);
  const setting = requireBindableSetting(object, name);
  const set = (value: unknown) => withoutWriteBack(object, name, () => callMethod(object, setting._sMutator, value));

  try {
    set(callApplication(() => binding.getExternalValue()));
  } catch (error) {
    if (!(error instanceof load("qel/ui/model/FormatException"))) {
      const source = info.formatter?._qelui_expression ?? info.parts.map(({ path }) => path).join();
      log.error(`The binding of "${name}" of ${object} fails: ${source}`);
      throw error;
    }
    report(object, "formatError", {
      property: name,
      type: binding.getType(),
      newValue: binding.getValue(),
      oldValue: callMethod(object, setting._sGetter),
      exception: error,
      message: error.message,
    });
    set(null);
  }
}

/**
 * Sets a bound property from its model once more, for a value that had to be cut to fit other settings. Leaves an entry
 * that the model has not taken.
 */
export function reapplyModelValue(object: ManagedObject, name: string): void {
  const info = findPropertyBindingInfo(object, name);
  const isEntered = findFieldText(object, name)?.isHeld(name);
  if (info?.binding && !isEntered && info.binding.getBindingMode() !== "OneTime") object.updateProperty(name);
}

// To the model

/** Tells a setter that its value comes from the model, or is for another reason not written back to it. */
export function isSetByModel(object: ManagedObject, name: string): boolean {
  return findPropertyBindingInfo(object, name)?.skipModelUpdate ?? false;
}

/** Tells a setter that the value from the model is for the record on which the object is already. */
export const staysOnRecord = (object: ManagedObject): boolean => isMovingAlong() || !isArriving(object);

/** Runs `change` without writing the property's new value to the model, even if the binding is two-way. */
export function withoutWriteBack(object: ManagedObject, name: string, change: () => void): void {
  const info = findPropertyBindingInfo(object, name);
  if (info) withFlag(info, "skipModelUpdate", change);
  else change();
}

/** Runs `change` without writing any of the named properties to the model. */
export function withoutWriteBacks(object: ManagedObject, [name, ...others]: string[], change: () => void): void {
  withoutWriteBack(object, name, others.length > 0 ? () => withoutWriteBacks(object, others, change) : change);
}

/**
 * Runs a setter's `change` of `follower`, a property that goes with the one being set. If a model has set that, the change
 * reaches no model either.
 */
export function inStepWith(object: ManagedObject, name: string, follower: string, change: () => void): void {
  if (isSetByModel(object, name)) withoutWriteBack(object, follower, change);
  else change();
}

/**
 * Writes a property's new value to the model, if it is bound two-way. A value that the type refuses stays in the
 * property.
 */
export function updateModelProperty(object: ManagedObject, name: string, newValue: unknown, oldValue: unknown): void {
  const info = findPropertyBindingInfo(object, name);
  const binding = info?.binding;
  if (!binding || info.skipModelUpdate) return;
  if (focusAndPress.isForFormerRecord(object)) return object.updateProperty(name);
  const text = findFieldText(object, name);
  const typed = text?.isTyped() ? text : undefined;
  if (!typed) text?.release(name);
  const mode = binding.getBindingMode();
  const isSpared = areModelsSpared() && !(isArriving(object) && isOnPresentRecord(object, info));
  if (mode === "OneWay" || isSpared) fieldTextOf(object, name).hold();
  if (mode !== "TwoWay" || isSpared) return;

  const change = { property: name, type: binding.getType(), newValue, oldValue };
  // The model's echo must not overwrite the property.
  const write = () => withFlag(info, "skipPropertyUpdate", () => binding.setExternalValue(newValue));
  try {
    if (typed) typed.storeUnfinished(name, write);
    else write();
  } catch (error) {
    const eventId = findRefusalEvent(error);
    if (!typed) fieldTextOf(object, name).refuse();
    report(object, eventId, { ...change, exception: error, message: (error as Error).message });
    // A listener may have put the entry right, or dropped the binding, before the message manager heard of the error.
    if (findPropertyBindingInfo(object, name) !== info)
      findCore()?.oMessageManager?._removeValidationMessages(object, name);
    else if (!findFieldText(object, name)?.isHeld(name)) removeOutdatedMessages(object, name);
    return;
  }
  info.modelValue = binding.getValue();
  if (!readsTheSame(binding.getExternalValue(), newValue)) object.updateProperty(name);
  if (change.type) report(object, "validationSuccess", change);
}

/** Returns whether the binding has already moved to the record that the object is on. */
function isOnPresentRecord(object: ManagedObject, info: PropertyBindingInfo): boolean {
  return info.parts.every(({ model }, index) => {
    const part = getPartBinding(info, index);
    return !part?.isRelative() || (part.getContext() ?? undefined) === object.getBindingContext(model);
  });
}

/** Names the event for a value that the type has refused. Any other error is thrown on. */
function findRefusalEvent(error: unknown): string {
  if (error instanceof load("qel/ui/model/ParseException")) return "parseError";
  if (error instanceof load("qel/ui/model/ValidateException")) return "validationError";
  throw error;
}

/** Keeps "1.0" in a field whose model now holds the number 1. */
function readsTheSame(a: unknown, b: unknown): boolean {
  if (typeof a === "string" && typeof b === "number") return Number(a) === b;
  if (typeof a === "number" && typeof b === "string") return a === Number(b);
  return a === b;
}

/** Fires one of the events by which the message manager and the application hear of a value's check. */
export function report(object: ManagedObject, eventId: string, parameters: object): void {
  // The message manager is made on first request, and only listens from then on.
  findCore()?.getMessageManager();
  object.fireEvent(eventId, { element: object, ...parameters }, false, true);
}

// After a change of language

interface LocaleDependent {
  _handleLocalizationChange?(): void;
}

function notifyAll(dependents: unknown[]): void {
  for (const dependent of new Set(dependents)) {
    (dependent as LocaleDependent | undefined)?._handleLocalizationChange?.();
  }
}

/** Lets the object's own models load their texts in the new language. */
export function relocalizeModels(object: Pick<ManagedObject, "oModels">): void {
  notifyAll(Object.values(object.oModels));
}

/**
 * Lets the types of all property bindings, and then the object itself, take up the new locale, and formats the values anew.
 * What the user has entered and no model has yet stays as it is.
 */
export function relocalizeProperties(object: ManagedObject): void {
  for (const name in object.mBindingInfos) {
    const info = findPropertyBindingInfo(object, name);
    if (!info) continue;
    const partTypes = info.parts.map((part, index) => getPartBinding(info, index)?.getType() ?? part.type);
    const types = [info.binding?.getType() ?? info.type, ...partTypes];
    notifyAll(types);
    const text = findFieldText(object, name);
    if (text?.isTyped()) object.updateProperty(name);
    else if (!text?.isOpen()) info.modelChangeHandler?.();
  }
  notifyAll([object]);
}
