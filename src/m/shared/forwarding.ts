/*
 * Replaces the generic aggregation methods and clone on a prototype. Calls for the listed names go
 * to the inner control, which is looked up anew each time, and other names reach the method the
 * prototype had before. Cloning runs the former clone first, then copies the bindings, and finally
 * hands over to cloneForwardedChildren.
 */
import { callMethod } from "../../base/managed/members";
import type ManagedObject from "../../base/ManagedObject";
import type { AggregationBindingInfo, CloneOptions, LocalIds } from "../../base/ManagedObject";
import { cloneForwardedChildren } from "../../base/managed/forwardedClone";

const ADDING = ["addAggregation", "insertAggregation"] as const;

/** The generic operations that take the name of an aggregation first. */
const OPERATIONS = [
  ...ADDING,
  "getAggregation",
  "indexOfAggregation",
  "removeAggregation",
  "removeAllAggregation",
  "destroyAggregation",
  "bindAggregation",
  "unbindAggregation",
  "isBound",
  "getBinding",
  "getBindingInfo",
  "getBindingPath",
] as const;

/**
 * Mixin: multiple aggregations, and their bindings, live in an inner control that has aggregations of the same names.
 * That control must exist from `init` on, and inherit the owner's models.
 */
export function forwardAggregations<Owner extends ManagedObject>(
  prototype: Owner,
  names: string[],
  innerOf: (owner: Owner) => ManagedObject,
): void {
  for (const operation of OPERATIONS) {
    // Read before the assignment below, or the fallback would call itself without end.
    const own = Reflect.get(prototype, operation);
    const adds = ADDING.some((adding) => adding === operation);
    Object.assign(prototype, {
      [operation](this: Owner, name: string, ...args: unknown[]): unknown {
        if (!names.includes(name)) return Reflect.apply(own, this, [name, ...args]);
        // Checks the child against the owner's definition of the aggregation, which the inner
        // control doesn't know.
        if (adds && args[0]) this.validateAggregation(name, args[0], true);
        const result = callMethod(innerOf(this), operation, name, ...args);
        // A chainable method returns the inner control; the owner takes its place so that chained
        // calls stay on the owner.
        return result === innerOf(this) ? this : result;
      },
    });
  }

  const cloneOwn = Reflect.get(prototype, "clone");
  Object.assign(prototype, {
    clone(this: Owner, idSuffix?: string, localIds?: LocalIds, options?: CloneOptions): ManagedObject {
      const clone = cloneOwn.call(this, idSuffix, localIds, options);
      // Without options, bindings are copied too.
      if (!options || options.cloneBindings) for (const name of names) copyBinding(this, clone, name);
      return cloneForwardedChildren<ManagedObject>(this, clone, names, localIds, options);
    },
  });
}

function copyBinding(source: ManagedObject, clone: ManagedObject, name: string): void {
  const info = source.getBindingInfo<AggregationBindingInfo>(name);
  if (!info) return;
  // A template not marked as shareable is cloned, so that the two bindings don't hold the same
  // one.
  clone.bindAggregation(name, { ...info, template: info.templateShareable ? info.template : info.template?.clone() });
}
