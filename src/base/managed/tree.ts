import { act } from "../../kit/act";
import { log } from "../../kit/log";
import type ManagedObject from "../ManagedObject";
import { callMethod, hasMethod } from "./members";
import { createPropagatedProperties, inherit } from "./propagation";

export type MaybeParent = ManagedObject | null | undefined;

/** What `setParent` gives: the child, or nothing when the link was cut. */
export type Linked<Child, Parent> = Parent extends null | undefined ? void : Child;

/** What `indexOfAggregation` answers for an aggregation that holds a single child. */
export const SINGLE_CHILD = -2;

/** Runs a change during which, if `suppress` is set, neither the object nor its descendants invalidate. */
export function withSuppression(object: ManagedObject, suppress: boolean | undefined, change: () => void): void {
  if (!suppress) return change();
  object.iSuppressInvalidate++;
  try {
    change();
  } finally {
    object.iSuppressInvalidate--;
  }
}

export function invalidateUnlessSuppressed(object: ManagedObject, suppress?: boolean): void {
  if (!suppress && !object.isInvalidateSuppressed()) object.invalidate();
}

export function assertAlive(object: ManagedObject): void {
  if (object.bIsDestroyed) {
    throw new Error(`The object with ID ${object.getId()} was destroyed and cannot be used anymore.`);
  }
}

/** Takes the child from its former parent and hands it the new one's models and contexts. */
export function link(child: ManagedObject, parent: ManagedObject, aggregation?: string, suppress?: boolean): void {
  assertAlive(child);
  if (suppress) act.refresh();
  withSuppression(child, suppress, () => {
    child.oParent?._removeChild(child, child.sParentAggregationName);
    child.oParent = parent;
    child.sParentAggregationName = aggregation;
    const properties = parent._getPropertiesToPropagate();
    const isKnown = child.oPropagatedProperties === properties;
    inherit(child, properties);

    if (!isKnown && child.hasModel()) {
      child.updateBindingContext(false, true, undefined, true);
      child.updateBindings(true);
      child.propagateProperties(true);
    }
    if (!child.isInvalidateSuppressed()) parent.invalidate(child);
  });
}

/** Cuts the child's link to its parent. Its bindings stay as they are until it gets a new one. */
export function unlink(child: ManagedObject): void {
  child.oParent = child.sParentAggregationName = undefined;
  inherit(child, createPropagatedProperties());
  act.refresh();
}

/** Removes a child that moves away or is destroyed, through the parent's own accessor where there is one. */
export function removeChild(
  parent: ManagedObject,
  child: ManagedObject,
  aggregation: string | undefined,
  suppress?: boolean,
): void {
  if (!aggregation) {
    log.error("Cannot remove aggregated child without aggregation name.", undefined, parent.toString());
    return;
  }
  withSuppression(parent, suppress, () => {
    const index = parent.indexOfAggregation(aggregation, child);
    if (index === SINGLE_CHILD) clearSingle(parent, aggregation, suppress);
    else if (index >= 0) removeAt(parent, aggregation, index, suppress);
    invalidateUnlessSuppressed(parent);
  });
}

function clearSingle(parent: ManagedObject, aggregation: string, suppress?: boolean): void {
  const setter = parent.getMetadata().getAggregation(aggregation)?._sMutator;
  if (setter && hasMethod(parent, setter)) callMethod(parent, setter, null);
  else parent.setAggregation(aggregation, null, suppress);
}

function removeAt(parent: ManagedObject, aggregation: string, index: number, suppress?: boolean): void {
  const remover = parent.getMetadata().getAggregation(aggregation)?._sRemoveMutator;
  if (remover && hasMethod(parent, remover)) callMethod(parent, remover, index);
  else parent.removeAggregation(aggregation, index, suppress);
}
