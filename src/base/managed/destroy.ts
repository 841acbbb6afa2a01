import type ManagedObject from "../ManagedObject";
import { isAggregationBinding } from "./bindingInfo";
import { removeControlMessages } from "./messages";
import { releaseObjectBinding } from "./objectBinding";
import { releasePropertyBinding } from "./propertyBinding";
import { destroyOnceUnused } from "./templates";
import { withSuppression } from "./tree";

const companions = new WeakMap<ManagedObject, readonly ManagedObject[]>();

/** Ties objects that are in no aggregation to an owner, with which they are destroyed. A template in use lives on. */
export function destroyWith(owner: ManagedObject, objects: readonly ManagedObject[]): void {
  companions.set(owner, [...(companions.get(owner) ?? []), ...objects]);
}

export function destroyCompanions(owner: ManagedObject): void {
  for (const companion of companions.get(owner) ?? []) destroyOnceUnused(companion);
}

/** Takes the object and everything it owns out of the system. Its hooks run first, while the children still exist. */
export function dismantle(object: ManagedObject, suppress?: boolean): void {
  withSuppression(object, suppress, () => {
    object.exit?.();
    object._exitCompositeSupport?.();
    for (const name in object.mAggregations) object.destroyAggregation(name, suppress);
    object.deregister?.();
    leaveParent(object, suppress);
    unbindAll(object);
  });
  destroyCompanions(object);
  removeControlMessages(object);
}

function leaveParent(object: ManagedObject, suppress?: boolean): void {
  const { oParent: parent, sParentAggregationName: aggregation } = object;
  if (parent && aggregation) parent._removeChild(object, aggregation, suppress);
  object.oParent = object.sParentAggregationName = undefined;
}

function unbindAll(object: ManagedObject): void {
  for (const name in object.mBindingInfos) {
    const info = object.mBindingInfos[name]!;
    if (isAggregationBinding(info)) {
      object.unbindAggregation(name, true);
    } else {
      // Released first, so that the object is not asked to update its messages after its `exit`.
      releasePropertyBinding(info);
      object.unbindProperty(name, true);
    }
  }
  for (const key in object.mBoundObjects) {
    releaseObjectBinding(object.mBoundObjects[key]!);
    delete object.mBoundObjects[key];
  }
}
