import { type Dictionary, isEmptyObject } from "../../kit/objects";
import type Context from "../../model/Context";
import type Model from "../../model/Model";
import type ManagedObject from "../ManagedObject";
import { forEachChild } from "./children";
import { createDictionary, overlay } from "./dictionary";
import { toModelKey } from "./modelNames";

/** The models and contexts that a parent hands down. Whole subtrees share one record. */
export interface PropagatedProperties {
  oModels: Dictionary<Model>;
  oBindingContexts: Dictionary<Context | null>;
}

export function createPropagatedProperties(): PropagatedProperties {
  return { oModels: createDictionary(), oBindingContexts: createDictionary() };
}

export function inherit(child: ManagedObject, properties: PropagatedProperties): void {
  child.oPropagatedProperties = properties;
  child._oPropertiesToPropagate = undefined;
}

/**
 * Returns what the object inherits, overlaid with what it has of its own. Nothing is copied that it does not change.
 */
export function mergeProperties(object: ManagedObject): PropagatedProperties {
  const { oPropagatedProperties: inherited, oModels, oBindingContexts, mElementBindingContexts } = object;
  const hasModels = !isEmptyObject(oModels);
  const hasContexts = !isEmptyObject(oBindingContexts) || !isEmptyObject(mElementBindingContexts);
  if (!hasModels && !hasContexts) return inherited;
  return {
    oModels: hasModels ? overlay(inherited.oModels, oModels) : inherited.oModels,
    oBindingContexts: hasContexts
      ? overlay(inherited.oBindingContexts, oBindingContexts, mElementBindingContexts)
      : inherited.oBindingContexts,
  };
}

/** Hands the models and contexts down the subtree, whose bindings on the named model (or on all) follow. */
export function propagateProperties(object: ManagedObject, which: string | true | undefined): void {
  object._oPropertiesToPropagate = undefined;
  const visit = (child: ManagedObject) => handDown(child, object._getPropertiesToPropagate(), which);
  for (const name in object.mAggregations) {
    if (!object.mSkipPropagation[name]) forEachChild(object.mAggregations[name], visit);
  }
}

/** Gives one object, and through it its subtree, what it is to inherit. */
export function handDown(
  child: ManagedObject,
  properties: PropagatedProperties,
  which: string | true | undefined,
): void {
  const all = which === true;
  const modelName = all ? undefined : which;
  inherit(child, properties);
  child.updateBindings(all, modelName);
  child.updateBindingContext(false, true, modelName, all);
  child.propagateProperties(which);
}

export function setBindingContext(
  object: ManagedObject,
  context: Context | null | undefined,
  modelName?: string,
): void {
  if (!storeContext(object, object.oBindingContexts, context, modelName)) return;
  object.updateBindingContext(false, true, modelName);
  object.propagateProperties(modelName);
}

export function setElementBindingContext(
  object: ManagedObject,
  context: Context | null | undefined,
  modelName?: string,
): void {
  if (!storeContext(object, object.mElementBindingContexts, context, modelName)) return;
  object.updateBindingContext(true, true, modelName);
  object.propagateProperties(modelName);
}

/** Stores a context under a model name, and returns whether that changed anything. */
export function storeContext(
  object: ManagedObject,
  contexts: Dictionary<Context | null>,
  context: Context | null | undefined,
  modelName: string | undefined,
): boolean {
  const key = toModelKey(modelName);
  if (contexts[key] === context) return false;
  if (context === undefined) delete contexts[key];
  else contexts[key] = context;
  object._oPropertiesToPropagate = undefined;
  return true;
}

/** Returns the context that the object is given from outside, whatever its own object binding makes of it. */
export function getOuterContext(object: ManagedObject, modelName?: string): Context | undefined {
  const key = toModelKey(modelName);
  const own = object.oBindingContexts[key];
  if (own) return own;

  const inherited = object.oPropagatedProperties.oBindingContexts[key];
  return inherited && !departsFromParentModel(object, modelName) ? inherited : undefined;
}

function departsFromParentModel(object: ManagedObject, modelName?: string): boolean {
  const model = object.getModel(modelName);
  const parentModel = object.oParent?.getModel(modelName);
  return !!model && !!parentModel && model !== parentModel;
}
