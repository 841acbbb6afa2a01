/*
 * Binds an object to one record per model, so that its own bindings and those of its children
 * resolve against that record. The info kept under each model key outlives the binding in it:
 * without a model it waits, and when a model appears or is replaced, a new binding is made from
 * the same info. The record's context arrives through the binding's change event, is stored as the
 * element context and is handed down from there.
 */
import type ManagedObject from "../ManagedObject";
import { extractModelName, type ObjectBindingInfo, type ObjectBindingSpec } from "./bindingInfo";
import { followingOnce } from "./followOnce";
import { endingWork, followToModel } from "./heldRecords";
import { movingAlong } from "./movedRecords";
import { toModelKey, toModelName } from "./modelNames";
import { storeContext } from "./propagation";

export function bindObject(object: ManagedObject, spec: ObjectBindingSpec): void {
  const target = { path: spec.path, model: spec.model };
  extractModelName(target);
  const key = toModelKey(target.model);

  const info: ObjectBindingInfo = {
    sBindingPath: target.path,
    mBindingParameters: spec.parameters,
    events: spec.events,
  };
  const previous = object.mBoundObjects[key];
  if (previous?.binding) {
    // Rebinding from A to B stores A here and then clears the element context. If C follows before
    // B has answered, there is no element context left to read, so A is passed on from B's info.
    info.shownBefore = object.mElementBindingContexts[key] ?? previous.shownBefore;
    releaseObjectBinding(previous);
    storeContext(object, object.mElementBindingContexts, undefined, target.model);
  }
  object.mBoundObjects[key] = info;
  if (object.getModel(target.model)) object._bindObject(target.model, info);
}

export function createObjectBinding(
  object: ManagedObject,
  modelName: string | undefined,
  info: ObjectBindingInfo,
): void {
  const model = object.getModel(modelName);
  if (!model) return;
  const binding = model.bindContext(info.sBindingPath, object._getBindingContext(modelName), info.mBindingParameters);

  info.binding = binding;
  binding._oUse = { object, info };
  info.fChangeHandler = () => {
    const context = binding.getBoundContext();
    info.shownBefore = undefined;
    const adopt = () => object.setElementBindingContext(context, modelName);
    if (!context) return endingWork(object, modelName, adopt);
    if (context !== object.getBindingContext(modelName)) return adopt();
    // The data behind an unchanged context may be new; the detour makes the bindings below read it again.
    movingAlong(() =>
      followingOnce(() => {
        // Setting the same context again would change nothing in storeContext and end there, so
        // null goes in between.
        object.setElementBindingContext(null, modelName);
        adopt();
      }),
    );
  };
  // Attached before the binding is initialized, so that an answer given during that call is not
  // missed.
  binding.attachChange(info.fChangeHandler);
  binding.attachEvents(info.events);
  binding.initialize();
}

export function unbindObject(object: ManagedObject, modelName?: string): void {
  const key = toModelKey(modelName);
  const info = object.mBoundObjects[key];
  if (!info) return;
  releaseObjectBinding(info);
  delete object.mBoundObjects[key];
  storeContext(object, object.mElementBindingContexts, undefined, modelName);
  object.updateBindingContext(false, false, modelName);
}

/**
 * The handler is kept in the info because detaching needs the very same function. Clearing both
 * fields marks the info as unbound, which lets updateObjectBinding bind it again.
 */
export function releaseObjectBinding(info: ObjectBindingInfo): void {
  if (info.fChangeHandler) info.binding?.detachChange(info.fChangeHandler);
  info.binding?.detachEvents(info.events);
  info.binding = info.fChangeHandler = undefined;
}

/** Brings the object binding for a model up to date. Returns false when there is none that could be. */
export function updateObjectBinding(object: ManagedObject, modelName: string | undefined): boolean {
  const info = object.mBoundObjects[toModelKey(modelName)];
  const model = info && object.getModel(modelName);
  if (!info || !model) return false;

  if (!info.binding) {
    object._bindObject(modelName, info);
  } else if (!info.binding.updateRequired(model)) {
    // A false result means here that the binding does not fit the present model, so it is replaced
    // instead of being given another context.
    moveToPresentModel(object, modelName, info);
  } else {
    const context = object._getBindingContext(modelName);
    if (context !== info.binding.getContext()) info.binding.setContext(context);
  }
  return true;
}

/** Takes object bindings off models that have gone or been replaced. With a key, only that model counts. */
export function dropOutdatedObjectBindings(object: ManagedObject, onlyKey: string | undefined): void {
  for (const key in object.mBoundObjects) {
    const info = object.mBoundObjects[key];
    if (!info?.binding || (onlyKey !== undefined && key !== onlyKey)) continue;
    const modelName = toModelName(key);
    if (!info.binding.updateRequired(object.getModel(modelName))) moveToPresentModel(object, modelName, info);
  }
}

function moveToPresentModel(object: ManagedObject, modelName: string | undefined, info: ObjectBindingInfo): void {
  const key = toModelKey(modelName);
  // Read before rebinding, because the new binding may answer at once. The element context is then
  // a different one and stays; only an old one that is still in place is withdrawn below.
  const oldContext = object.mElementBindingContexts[key];
  releaseObjectBinding(info);
  const model = object.getModel(modelName);
  if (model) followToModel(object, modelName, model, () => object._bindObject(modelName, info));

  // A service answers later, and the old model's context must not be handed out until then.
  if (oldContext && object.mElementBindingContexts[key] === oldContext) {
    object.setElementBindingContext(undefined, modelName);
  }
}
