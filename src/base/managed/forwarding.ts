import type { AggregationBindingInfo, CloneOptions, LocalIds, default as ManagedObject } from "../ManagedObject";
import { cloneForwardedChildren } from "./forwardedClone";
import { callMethod } from "./members";

/** An inner object, and its aggregation that stands in for one of the owner's. */
export type Holder = [inner: ManagedObject, aggregation: string];

const ADDING = ["addAggregation", "insertAggregation"] as const;

/** The generic operations that take the name of an aggregation first. */
export const OPERATIONS = [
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
 * Mixin: the named multiple aggregations, and their bindings, live in inner objects. These must exist from `init` on,
 * and inherit the owner's models.
 */
export function forwardAggregations<Owner extends ManagedObject>(
  prototype: Owner,
  names: string[],
  holderOf: (owner: Owner, name: string) => Holder,
): void {
  for (const operation of OPERATIONS) {
    const own = Reflect.get(prototype, operation);
    const adds = ADDING.some((adding) => adding === operation);
    Object.assign(prototype, {
      [operation](this: Owner, name: string, ...args: unknown[]): unknown {
        if (!names.includes(name)) return Reflect.apply(own, this, [name, ...args]);
        if (adds && args[0] && this.getMetadata().getAggregation(name)) this.validateAggregation(name, args[0], true);
        const [inner, aggregation] = holderOf(this, name);
        const result = callMethod(inner, operation, aggregation, ...args);
        return result === inner ? this : result;
      },
    });
  }

  const cloneOwn = Reflect.get(prototype, "clone");
  Object.assign(prototype, {
    clone(this: Owner, idSuffix?: string, localIds?: LocalIds, options?: CloneOptions): ManagedObject {
      const clone = cloneOwn.call(this, idSuffix, localIds, options);
      if (!options || options.cloneBindings) for (const name of names) copyBinding(this, clone, name);
      return cloneForwardedChildren<ManagedObject>(this, clone, names, localIds, options);
    },
  });
}

export function copyBinding(source: ManagedObject, clone: ManagedObject, name: string): void {
  const info = source.getBindingInfo<AggregationBindingInfo>(name);
  if (!info) return;
  clone.bindAggregation(name, { ...info, template: info.templateShareable ? info.template : info.template?.clone() });
}
