/*
 * Turns an element's bindings, models and binding contexts into plain records for the diagnostics
 * window. describeBindings starts from the element's binding infos, pairs each declared part with
 * its live binding, and lets the caller's modelOf describe the model. Contexts are collected apart
 * from the bindings, first the element's own and then the inherited ones. Models and contexts are
 * traced to their source in the same way: findHolder climbs from the element through its parents
 * until one holds the very same object.
 */
import { isA } from "../../../../base/classes";
import { type BindingInfo, type BindingPart, isAggregationBinding } from "../../../../base/managed/bindingInfo";
import { DEFAULT_MODEL, toModelName } from "../../../../base/managed/modelNames";
import type ManagedObject from "../../../../base/ManagedObject";
import type Binding from "../../../../model/Binding";
import type Context from "../../../../model/Context";
import type Core from "../../../Core";

interface Holder {
  id: string;
  /** Its class. */
  name: string;
}

export interface ModelRecord {
  /**
   * Null means that the element knows the binding's model under no name. It is undefined when a
   * part without a live binding names no model.
   */
  name: string | null | undefined;
  location?: ({ type: "control" } & Holder) | { type: "core" };
  type?: string;
  bindingMode?: string;
}

export interface PartRecord {
  invalidPath: boolean;
  path: string;
  mode?: string;
  model: ModelRecord;
  absolutePath?: string;
  isRelative?: boolean;
}

export interface BindingRecord {
  /**
   * The name of the bound property or aggregation, which is also what a refresh request has to
   * pass.
   */
  name: string;
  type?: string;
  bindings: PartRecord[];
}

export interface ContextRecord {
  modelName: string;
  path: string;
  invalidPath?: true;
  /** For an inherited context, the ancestor that holds it. */
  location?: Holder;
}

export interface BindingInfos {
  bindings: BindingRecord[];
  contexts: ContextRecord[];
}

const displayName = (key: string) => (key === DEFAULT_MODEL ? "none (default)" : key);

/** Returns the parts of a composite binding, or else the binding itself. */
export function partBindings(binding: Binding | undefined): Binding[] {
  if (isA(binding, "qel.ui.model.CompositeBinding")) return binding.getBindings();
  return binding ? [binding] : [];
}

function findHolder(start: ManagedObject, holds: (object: ManagedObject) => boolean): Holder | undefined {
  let object: ManagedObject | undefined = start;
  // The search begins with the start object itself, so an element can be the holder of its own
  // model. The result is undefined when the top is reached without a match.
  while (object && !holds(object)) object = object.getParent();
  return object && { id: object.getId(), name: object.getMetadata().getName() };
}

export function describeModel(core: Core, binding: Binding, element: ManagedObject): ModelRecord {
  const model = binding.getModel();
  // The element's own models come before the propagated ones, so its own name wins when it knows
  // one model under two.
  const held = [...Object.entries(element.oModels), ...Object.entries(element.oPropagatedProperties.oModels)];
  const key = held.find(([, candidate]) => candidate === model)?.[0];
  const record = { type: model?.getMetadata().getName(), bindingMode: model?.getDefaultBindingMode() };
  if (key === undefined) return { name: null, ...record };

  // Comparing the model and not just the key skips an ancestor that has a different model under
  // the same name.
  const holder = findHolder(element, (object) => object.oModels[key] === model);
  const name = displayName(key);
  if (holder) return { name, location: { type: "control", ...holder }, ...record };
  // The lookup needs the model's real name, so it starts from the key. The display name would not
  // do, as the default model is shown as "none (default)".
  return core.getModel(toModelName(key)) ? { name, location: { type: "core" }, ...record } : { name, ...record };
}

type ModelDescriber = (binding: Binding) => ModelRecord;

function describePart(part: BindingPart, binding: Binding | undefined, modelOf: ModelDescriber): PartRecord {
  const { path, mode } = part;
  // Without a live binding there is no path to resolve, so the record holds only what was
  // declared.
  if (!binding) return { invalidPath: true, path, mode, model: { name: part.model } };

  const model = binding.getModel();
  // This is undefined when the binding has no model. The check for an invalid path then stops at
  // its first half and does not call getProperty. A value of 0, false or an empty text still
  // counts as valid, because only null and undefined are refused.
  const absolutePath = model?.resolve(binding.getPath(), binding.getContext());
  return {
    invalidPath: !absolutePath || model.getProperty(absolutePath) == null,
    path,
    mode,
    model: modelOf(binding),
    absolutePath: absolutePath || "Unresolvable",
    isRelative: binding.isRelative(),
  };
}

function describeBinding(name: string, info: BindingInfo, modelOf: ModelDescriber): BindingRecord {
  // An aggregation's info is itself its single part, while other infos keep a list of parts.
  const parts = isAggregationBinding(info) ? [info] : info.parts;
  // Parts and live bindings are matched by index. While a binding with two parts has not been
  // created, this list is empty and both parts are described without one.
  const live = partBindings(info.binding);
  return {
    name,
    type: info.binding?.getMetadata().getName(),
    bindings: parts.map((part, index) => describePart(part, live[index], modelOf)),
  };
}

/** Returns the context that was set on the object itself or made by its element binding. */
function ownContext(object: ManagedObject, key: string): Context | null | undefined {
  // The context of the element binding takes precedence over one that was set.
  return object.mElementBindingContexts[key] ?? object.oBindingContexts[key];
}

function describeContext(key: string, context: Context): ContextRecord {
  return {
    modelName: displayName(key),
    path: context.getPath(),
    ...(context.getObject() == null && { invalidPath: true }),
  };
}

function describeContexts(element: ManagedObject): ContextRecord[] {
  // Merging both maps lists a key once even if it occurs in both. A key whose context is null or
  // undefined gives no record.
  const own = Object.keys({ ...element.oBindingContexts, ...element.mElementBindingContexts }).flatMap((key) => {
    const context = ownContext(element, key);
    return context ? describeContext(key, context) : [];
  });
  const inherited = Object.entries(element.oPropagatedProperties.oBindingContexts).flatMap(([key, context]) => {
    // An own context hides the inherited one under the same key, so only the own one is listed.
    if (!context || ownContext(element, key)) return [];
    const location = findHolder(element, (object) => ownContext(object, key) === context);
    return { ...describeContext(key, context), ...(location && { location }) };
  });
  return [...own, ...inherited];
}

export function describeBindings(element: ManagedObject, modelOf: ModelDescriber): BindingInfos {
  const infos = Object.entries(element.mBindingInfos);
  // An entry can be empty, in which case it is left out.
  return {
    bindings: infos.flatMap(([name, info]) => (info ? describeBinding(name, info, modelOf) : [])),
    contexts: describeContexts(element),
  };
}
