import type Binding from "../../model/Binding";
import type Model from "../../model/Model";
import type ManagedObject from "../ManagedObject";
import { releaseAggregationBinding } from "./aggregationBinding";
import { type BindingInfo, getPartBinding, isAggregationBinding } from "./bindingInfo";
import { forEachChild } from "./children";
import { overlay } from "./dictionary";
import { findFieldText, moveTexts } from "./fieldText";
import { followContexts } from "./heldRecords";
import { hideModelMessages } from "./messages";
import { toModelKey, toModelName } from "./modelNames";
import { dropOutdatedObjectBindings, updateObjectBinding } from "./objectBinding";
import { inherit } from "./propagation";
import { hasModelsOfAllParts, movePropertyBinding, releasePropertyBinding } from "./propertyBinding";

export function setModel(object: ManagedObject, model: Model | null | undefined, modelName?: string): void {
  const key = toModelKey(modelName);
  const former = object.oModels[key];
  if ((model ?? undefined) === former) return;

  if (model) object.oModels[key] = model;
  else delete object.oModels[key];
  object._oPropertiesToPropagate = undefined;
  if (model && former) {
    if (object.mBoundObjects[key]) dropOutdatedObjectBindings(object, key);
    else {
      followContexts(object);
      followEntries(object, key);
    }
  }
  object.propagateProperties(modelName);
  if (model) object.updateBindingContext(false, true, modelName);
  object.updateBindings(false, modelName);
}

/** Takes the bound children along to the new model's entries before they read it, since theirs may have moved. */
function followEntries(object: ManagedObject, key: string): void {
  for (const [name, info] of Object.entries(object.mBindingInfos)) {
    if (info?.binding && isAggregationBinding(info)) updateBinding(object, name, info, key);
  }
}

/** Moves the object's bindings over to the models now in effect, and creates those that waited for one. */
export function updateBindings(object: ManagedObject, allModels: boolean, modelName?: string): void {
  const key = allModels ? undefined : toModelKey(modelName);
  dropOutdatedObjectBindings(object, key);
  followContexts(object);
  for (const name in object.mBindingInfos) {
    const info = object.mBindingInfos[name];
    if (info) updateBinding(object, name, info, key);
  }
}

function updateBinding(object: ManagedObject, name: string, info: BindingInfo, key: string | undefined): void {
  if (info.binding && !isOutdated(object, info, key)) return;
  releaseBinding(object, name, info);
  if (isAggregationBinding(info)) {
    if (object.getModel(info.model)) object._bindAggregation(name, info);
  } else if (hasModelsOfAllParts(object, info)) {
    object._bindProperty(name, info);
  }
}

function releaseBinding(object: ManagedObject, name: string, info: BindingInfo): void {
  if (isAggregationBinding(info)) return releaseAggregationBinding(info);
  const { binding } = info;
  releasePropertyBinding(info);
  // The next model may hold a fresh copy of the record for which something was entered.
  const text = findFieldText(object, name);
  if (!text?.isOpen()) text?.release(name);
  hideModelMessages(object, name, binding);
}

/** Returns whether the binding sits on a model that has gone or been replaced. With a key, only that model counts. */
function isOutdated(object: ManagedObject, info: BindingInfo, key: string | undefined): boolean {
  const lostModel = (binding: Binding | undefined, modelName: string | undefined) =>
    (key === undefined || key === toModelKey(modelName)) && !binding?.updateRequired(object.getModel(modelName));

  if (isAggregationBinding(info)) return lostModel(info.binding, info.model);
  return info.parts.some((part, index) => lostModel(getPartBinding(info, index), part.model));
}

/** Moves the object's bindings on every model it knows to their present contexts. */
export function updateAllContexts(object: ManagedObject, skipObjectBinding: boolean, skipSubtree: boolean): void {
  for (const key in object.oModels) {
    updateContext(object, skipObjectBinding, skipSubtree, toModelName(key));
  }
  for (const key in object.oPropagatedProperties.oModels) {
    if (!object.oModels[key]) updateContext(object, skipObjectBinding, skipSubtree, toModelName(key));
  }
}

/** Moves the object's bindings on one model to the present context. */
export function updateContext(
  object: ManagedObject,
  skipObjectBinding: boolean,
  skipSubtree: boolean,
  modelName: string | undefined,
): void {
  // An object binding stands between the outer context and everything else, and passes on what it makes of it.
  if (!skipObjectBinding && updateObjectBinding(object, modelName)) return;
  moveBindings(object, modelName);
  if (!skipSubtree) moveSubtree(object, modelName);
}

function moveBindings(object: ManagedObject, modelName: string | undefined): void {
  const key = toModelKey(modelName);
  for (const name in object.mBindingInfos) {
    const info = object.mBindingInfos[name];
    if (!info?.binding) continue;
    // A list on a former model is made anew before its children, which move along with its entries from then on.
    if (isOutdated(object, info, key)) updateBinding(object, name, info, key);
    else if (!isAggregationBinding(info))
      movePropertyBinding(object, name, info, key, object.getBindingContext(modelName));
    else if (toModelKey(info.model) === key) info.binding.setContext(object.getBindingContext(modelName));
  }
  moveTexts(object);
}

/** Hands down the context that a newly added child would get, so that it does not matter which came first. */
function moveSubtree(object: ManagedObject, modelName: string | undefined): void {
  const key = toModelKey(modelName);
  function moveChild(child: ManagedObject): void {
    // Others may share the child's record, so it is replaced and not changed.
    const { oModels, oBindingContexts } = child.oPropagatedProperties;
    const contexts = overlay(oBindingContexts);
    contexts[key] = object._getPropertiesToPropagate().oBindingContexts[key];
    inherit(child, { oModels, oBindingContexts: contexts });
    child.updateBindingContext(false, false, modelName);
  }
  for (const name in object.mAggregations) forEachChild(object.mAggregations[name], moveChild);
}
