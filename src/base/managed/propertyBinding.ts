/*
 * Connects properties to model data. `bindProperty` turns a spec into an info record of its own
 * under `mBindingInfos`, and goes on to the live binding only if the models of all parts are
 * there. `createPropertyBinding` builds a binding for each part, joins several into a composite,
 * and lets `followModel` bring changes into the property. Releasing drops the live binding but
 * keeps the info for a later model, while `unbindProperty` removes the info too.
 */
import { load } from "../../kit/load";
import { getObject } from "../../kit/objects";
import type BindingMode from "../../model/BindingMode";
import type Context from "../../model/Context";
import type PropertyBinding from "../../model/PropertyBinding";
import type SimpleType from "../../model/SimpleType";
import type ManagedObject from "../ManagedObject";
import {
  type BindingPart,
  extractModelName,
  findPropertyBindingInfo,
  type Formatter,
  getPartBinding,
  isComposite,
  type PropertyBindingInfo,
  type PropertyBindingSpec,
  withFlag,
} from "./bindingInfo";
import { findFieldText } from "./fieldText";
import { followingOnce, followOnce } from "./followOnce";
import { callMethod } from "./members";
import { hideModelMessages, removeControlMessages, showMessages } from "./messages";
import { toModelKey } from "./modelNames";
import { requireBindableSetting } from "./properties";
import { followModel } from "./valueFlow";

type TypeClass = new (formatOptions?: object, constraints?: object) => SimpleType;

/** Turns the arguments of `bindProperty` into one record. */
export function toSpec(
  pathOrSpec: PropertyBindingSpec | string,
  formatterOrType?: Formatter | SimpleType | null,
  mode?: BindingMode,
): PropertyBindingSpec {
  if (typeof pathOrSpec !== "string") return pathOrSpec;
  // A function can only be the formatter here; anything else is taken as the type, with `null`
  // turned into `undefined`.
  return typeof formatterOrType === "function"
    ? { path: pathOrSpec, mode, formatter: formatterOrType }
    : { path: pathOrSpec, mode, type: formatterOrType ?? undefined };
}

export function bindProperty(object: ManagedObject, name: string, spec: PropertyBindingSpec): void {
  requireBindableSetting(object, name);
  const info = createInfo(spec);
  // Keeps the value, so the property does not fall back to its default between the old binding and
  // the new one.
  if (object.isBound(name)) object.unbindProperty(name, true);
  object.mBindingInfos[name] = info;
  if (hasModelsOfAllParts(object, info)) object._bindProperty(name, info);
}

/** Makes a copy, so that one record (or a template's info) can serve any number of objects. */
function createInfo(spec: PropertyBindingSpec): PropertyBindingInfo {
  const { path = "", model, mode, type, formatOptions, constraints, formatter } = spec;
  const whole = { path, model, mode, type, formatOptions, constraints };
  // A list with one part is folded into a plain binding, where the part's members win over those
  // of the whole. `{ parts: [{ path: "a" }], mode: "OneWay" }` gives one part with path "a" and
  // mode "OneWay".
  const parts = spec.parts?.length === 1 ? [{ ...whole, ...toPart(spec.parts[0]) }] : (spec.parts ?? [whole]);
  // The state members are listed even though they start as undefined or false.
  // `keepFurtherMembers` skips names that the info already has, so a spec that is itself a live
  // info does not pass on its binding, handler or flags.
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

const toPart = (part: Partial<BindingPart> | string) => (typeof part === "string" ? { path: part } : part);

function createPart(source: Partial<BindingPart> | string, oneWay: boolean): BindingPart {
  const spec: Partial<BindingPart> = toPart(source);
  // With a formatter for the whole binding, a part is "OneWay" whatever mode it asks for, as a
  // formatter turns model values into display values and not back.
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
  // An info with an empty list of parts counts as ready.
  return info.parts.every((part) => object.getModel(part.model));
}

/** Creates the live binding, which delivers its first value at once. */
export function createPropertyBinding(object: ManagedObject, name: string, info: PropertyBindingInfo): void {
  const setting = requireBindableSetting(object, name);
  // An aggregation that also takes plain values is bound as the first of its alternative types,
  // because its `type` names the class of the child.
  const internalType = "altTypes" in setting && setting.altTypes ? setting.altTypes[0] : setting.type;
  const binding = isComposite(info)
    ? createCompositeBinding(object, info, internalType)
    : createPartBinding(object, info, info.parts[0], internalType);
  // Binding the formatter makes the object its `this`.
  binding.setFormatter(info.formatter?.bind(object));

  info.binding = binding;
  // A "OneTime" binding stops listening after the first value. While it is relative, has no
  // context and yields no value, it goes on listening, or else it would miss the record that
  // arrives later.
  const follow = () => {
    followModel(object, name, info, binding);
    if (binding.getBindingMode() === "OneTime" && !awaitsContext(binding)) stopListening(info);
  };
  info.modelChangeHandler = () => {
    // Read when the change comes in and set again around `follow`, so the change still counts as
    // arriving if `followOnce` runs it after the outer `withFlag` has ended.
    const { isArriving } = info;
    followOnce(info, () => (isArriving ? withFlag(info, "isArriving", follow) : follow()));
  };
  // The handlers go on before `initialize`, which would otherwise deliver the first value to
  // nobody.
  binding.attachChange(info.modelChangeHandler);
  binding.attachMessageChange((event) => showMessages(object, name, binding, event.getParameters()));
  binding.attachEvents(info.events);
  withFlag(info, "isArriving", () => binding.initialize());
  if (!isComposite(info)) binding._catchUpOnMessages();
}

/**
 * Gives the parts on one model another context. A binding reports nothing when the new record has an equal value, so a
 * value that the model has not taken is replaced here. It stays if the record is still the same one (`movingAlong`).
 */
export function movePropertyBinding(
  object: ManagedObject,
  name: string,
  info: PropertyBindingInfo,
  modelKey: string,
  context: Context | undefined,
): void {
  const text = findFieldText(object, name);
  let hasMoved = false;
  const moveParts = () => {
    for (let index = 0; index < info.parts.length; index++) {
      const part = getPartBinding(info, index);
      if (!part || toModelKey(info.parts[index].model) !== modelKey) continue;
      // Compared before `setContext`, after which the two would be equal. The `??` makes a context
      // of `null` count the same as `undefined`.
      if ((part.getContext() ?? undefined) !== context) hasMoved = true;
      withFlag(info, "isArriving", () => part.setContext(context));
    }
  };
  // No value is made of two records.
  if (isComposite(info)) followingOnce(moveParts);
  else moveParts();
  if (hasMoved && text?.isLeftBehind(name)) withFlag(info, "isArriving", () => info.modelChangeHandler?.());
}

function createPartBinding(
  object: ManagedObject,
  info: PropertyBindingInfo,
  part: BindingPart,
  internalType: string,
): PropertyBinding {
  // The `!` relies on `hasModelsOfAllParts` having been true; without a model the next line fails.
  const model = object.getModel(part.model)!;
  // Each part takes the context of its own model, whereas the parameters are those of the whole
  // binding.
  const binding = model.bindProperty(part.path, object.getBindingContext(part.model), info.parameters);
  binding.setType(resolveType(object, part), internalType);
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
  binding.setType(resolveType(object, info), internalType);
  // Without a mode of its own, the composite is "TwoWay" only if no part differs: "TwoWay" with
  // "TwoWay" stays so, "TwoWay" with "OneTime" becomes "OneWay".
  binding.setBindingMode(
    info.mode ?? (parts.every((part) => part.getBindingMode() === "TwoWay") ? "TwoWay" : "OneWay"),
  );
  return binding;
}

function resolveType(
  object: ManagedObject,
  { type, formatOptions, constraints }: Partial<BindingPart>,
): SimpleType | undefined {
  // A ready type is used as it is, so format options and constraints beside it have no effect.
  // They count only for a type given by name, which gets a new instance here.
  if (typeof type !== "string") return type;
  const Class = getObject(type);
  if (typeof Class !== "function") throw new Error(`The binding type "${type}" of ${object} is not loaded`);
  return new (Class as TypeClass)(formatOptions, constraints);
}

/** Returns whether the binding has no value only because its context has not arrived yet. */
function awaitsContext(binding: PropertyBinding): boolean {
  return binding.getValue() == null && binding.isRelative() && !binding.getContext();
}

/**
 * Leaves `info.binding` in place, so a "OneTime" binding that has delivered stays reachable until
 * it is released.
 */
function stopListening({ binding, modelChangeHandler, events }: PropertyBindingInfo): void {
  if (!binding || !modelChangeHandler) return;
  binding.detachChange(modelChangeHandler);
  binding.detachEvents(events);
}

/** Gives up the live binding. The property keeps its value, and the info waits for a model. */
export function releasePropertyBinding(info: PropertyBindingInfo): void {
  stopListening(info);
  // Cleared after `stopListening`, which needs both. Releasing a second time therefore does
  // nothing.
  info.binding = info.modelChangeHandler = undefined;
}

export function unbindProperty(object: ManagedObject, name: string, keepValue?: boolean): void {
  const info = findPropertyBindingInfo(object, name);
  if (!info) return;
  // Held here because `releasePropertyBinding` clears it from the info, and `hideModelMessages`
  // needs it afterwards.
  const { binding } = info;
  releasePropertyBinding(info);
  findFieldText(object, name)?.release(name);
  delete object.mBindingInfos[name];
  hideModelMessages(object, name, binding);
  if (keepValue) return;
  removeControlMessages(object);
  // Resets through the object's own mutator; for a property, `validateProperty` turns `null` into
  // the default. This comes last, when the info is already gone from `mBindingInfos`.
  callMethod(object, requireBindableSetting(object, name)._sMutator, null);
}
