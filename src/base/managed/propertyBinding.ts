import { load } from "../../kit/load";
import { getObject } from "../../kit/objects";
import { isAnsweringUser } from "../../kit/userEvent";
import type BindingMode from "../../model/BindingMode";
import type PropertyBinding from "../../model/PropertyBinding";
import type SimpleType from "../../model/SimpleType";
import type ManagedObject from "../ManagedObject";
import {
  type BindingPart,
  extractModelName,
  findPropertyBindingInfo,
  type Formatter,
  isComposite,
  type PropertyBindingInfo,
  type PropertyBindingSpec,
} from "./bindingInfo";
import { type FieldText, findFieldText } from "./fieldText";
import { callMethod } from "./members";
import { hideModelMessages, removeControlMessages, removeOutdatedMessages, showMessages } from "./messages";
import { isMovingAlong } from "./movedRecords";
import { noSuchProperty } from "./properties";
import { sparingFormerRecord, sparingModels } from "./sparedModels";

type TypeClass = new (formatOptions?: object, constraints?: object) => SimpleType;

/**
 * Returns the property, or the single aggregation that also takes plain values, of that name. Throws if there is none.
 */
export function requireBindableSetting(object: ManagedObject, name: string) {
  const setting = object.getMetadata().getPropertyLikeSetting(name);
  if (!setting) throw noSuchProperty(object, name);
  return setting;
}

/** Turns the arguments of `bindProperty` into one record. */
export function toSpec(
  pathOrSpec: PropertyBindingSpec | string,
  formatterOrType?: Formatter | SimpleType | null,
  mode?: BindingMode,
): PropertyBindingSpec {
  if (typeof pathOrSpec !== "string") return pathOrSpec;
  return typeof formatterOrType === "function"
    ? { path: pathOrSpec, mode, formatter: formatterOrType }
    : { path: pathOrSpec, mode, type: formatterOrType ?? undefined };
}

export function bindProperty(object: ManagedObject, name: string, spec: PropertyBindingSpec): void {
  requireBindableSetting(object, name);
  const info = createInfo(spec);
  if (object.isBound(name)) object.unbindProperty(name, true);
  object.mBindingInfos[name] = info;
  if (hasModelsOfAllParts(object, info)) object._bindProperty(name, info);
}

/** Makes a copy, so that one record (or a template's info) can serve any number of objects. */
function createInfo(spec: PropertyBindingSpec): PropertyBindingInfo {
  const { path = "", model, mode, type, formatOptions, constraints, formatter } = spec;
  const parts = spec.parts ?? [{ path, model, mode, type, formatOptions, constraints }];
  const info: PropertyBindingInfo = {
    parts: parts.map((part) => createPart(part, !!formatter)),
    mode: spec.parts && mode,
    type,
    formatOptions,
    constraints,
    formatter,
    useRawValues: spec.useRawValues,
    parameters: spec.parameters,
    events: spec.events,
    bindingString: spec.bindingString,
    binding: undefined,
    modelChangeHandler: undefined,
    skipPropertyUpdate: false,
    skipModelUpdate: false,
    isArriving: false,
    modelValue: undefined,
  };
  return keepFurtherMembers(info, spec);
}

/** Copies the members that an application has added for itself. Those of a path have gone into the binding's part. */
function keepFurtherMembers<Info extends object>(info: Info, spec: object): Info {
  for (const name in spec) {
    if (!(name in info) && name !== "path" && name !== "model") Reflect.set(info, name, Reflect.get(spec, name));
  }
  return info;
}

function createPart(source: Partial<BindingPart> | string, oneWay: boolean): BindingPart {
  const spec = typeof source === "string" ? { path: source } : source;
  const part: BindingPart = {
    path: spec.path ?? "",
    model: spec.model,
    mode: oneWay ? "OneWay" : spec.mode,
    type: spec.type,
    formatOptions: spec.formatOptions,
    constraints: spec.constraints,
    formatter: spec.formatter,
  };
  extractModelName(part);
  return keepFurtherMembers(part, spec);
}

export function hasModelsOfAllParts(object: ManagedObject, info: PropertyBindingInfo): boolean {
  return info.parts.every((part) => object.getModel(part.model));
}

/** Creates the live binding, which delivers its first value at once. */
export function createPropertyBinding(object: ManagedObject, name: string, info: PropertyBindingInfo): void {
  const setting = requireBindableSetting(object, name);
  const internalType = "altTypes" in setting && setting.altTypes ? setting.altTypes[0] : setting.type;
  const binding = isComposite(info)
    ? createCompositeBinding(object, info, internalType)
    : createPartBinding(object, info, info.parts[0], internalType);
  binding.setFormatter(info.formatter?.bind(object));

  info.binding = binding;
  info.modelChangeHandler = () => followModel(object, name, info, binding);
  binding.attachChange(info.modelChangeHandler);
  binding.attachMessageChange((event) => showMessages(object, name, binding, event.getParameters()));
  binding.attachEvents(info.events);
  whileArriving(info, () => binding.initialize());
  if (!isComposite(info)) binding._catchUpOnMessages();
}

/** Runs `move`, which puts the binding on a record. The setter that gets the record's value writes to no model. */
export function whileArriving(info: PropertyBindingInfo, move: () => void): void {
  const wasArriving = info.isArriving;
  info.isArriving = true;
  try {
    move();
  } finally {
    info.isArriving = wasArriving;
  }
}

function createPartBinding(
  object: ManagedObject,
  info: PropertyBindingInfo,
  part: BindingPart,
  internalType: string,
): PropertyBinding {
  const model = object.getModel(part.model)!;
  const binding = model.bindProperty(part.path, object.getBindingContext(part.model), info.parameters);
  binding.setType(resolveType(part), internalType);
  binding.setFormatter(part.formatter);
  binding.setBindingMode(part.mode ?? model.getDefaultBindingMode());
  return binding;
}

function createCompositeBinding(
  object: ManagedObject,
  info: PropertyBindingInfo,
  internalType: string,
): PropertyBinding {
  const parts = info.parts.map((part) => createPartBinding(object, info, part, internalType));
  const Composite = load("qel/ui/model/CompositeBinding");
  const binding = new Composite(parts, info.useRawValues);
  binding.setType(resolveType(info), internalType);
  binding.setBindingMode(
    info.mode ?? (parts.every((part) => part.getBindingMode() === "TwoWay") ? "TwoWay" : "OneWay"),
  );
  return binding;
}

function resolveType({ type, formatOptions, constraints }: Partial<BindingPart>): SimpleType | undefined {
  if (typeof type !== "string") return type;
  const Class = getObject(type);
  if (typeof Class !== "function") throw new Error(`The binding type "${type}" is not loaded`);
  return new (Class as TypeClass)(formatOptions, constraints);
}

/** Returns whether the property holds an entry that was refused for the very record at which its binding arrives. */
function keepsRefusedEntry(text: FieldText, name: string): boolean {
  if (!text.isOpen() || text.isTyped() || text.isLeftBehind(name)) return false;
  // An application that answers the user may mean to drop it.
  return isMovingAlong() || !isAnsweringUser();
}

function followModel(object: ManagedObject, name: string, info: PropertyBindingInfo, binding: PropertyBinding): void {
  const text = findFieldText(object, name);
  if (text && info.isArriving && keepsRefusedEntry(text, name)) {
    info.modelValue = binding.getValue();
    return;
  }
  // What the application changes in answer to a key is meant for the field, while other news waits for the commit.
  if (isAnsweringUser() && !info.skipPropertyUpdate) text?.close();
  // Before the update, which may raise a message of its own.
  if (!text?.isTyped()) removeOutdatedMessages(object, name);
  const formerValue = info.modelValue;
  info.modelValue = binding.getValue();
  if (info.isArriving) sparingFormerRecord(object, () => object.updateProperty(name));
  else if (info.modelValue === formerValue) sparingModels(() => object.updateProperty(name));
  else object.updateProperty(name);

  const messages = binding.getMessages();
  if (messages?.length) object.updateMessages(name, messages);
  if (binding.getBindingMode() === "OneTime" && !awaitsContext(binding)) stopListening(info);
}

/** Returns whether the binding has no value only because its context has not arrived yet. */
function awaitsContext(binding: PropertyBinding): boolean {
  return binding.getValue() == null && binding.isRelative() && !binding.getContext();
}

function stopListening({ binding, modelChangeHandler, events }: PropertyBindingInfo): void {
  if (!binding || !modelChangeHandler) return;
  binding.detachChange(modelChangeHandler);
  binding.detachEvents(events);
}

/** Gives up the live binding. The property keeps its value, and the info waits for a model. */
export function releasePropertyBinding(info: PropertyBindingInfo): void {
  stopListening(info);
  info.binding = info.modelChangeHandler = undefined;
}

export function unbindProperty(object: ManagedObject, name: string, keepValue?: boolean): void {
  const info = findPropertyBindingInfo(object, name);
  if (!info) return;
  const { binding } = info;
  releasePropertyBinding(info);
  findFieldText(object, name)?.release(name);
  delete object.mBindingInfos[name];
  hideModelMessages(object, name, binding);
  if (keepValue) return;
  removeControlMessages(object);
  callMethod(object, requireBindableSetting(object, name)._sMutator, null);
}
