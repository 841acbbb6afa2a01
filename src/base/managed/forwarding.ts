import { charToUpperCase } from "../../kit/strings";
import type { AggregationBindingInfo, CloneOptions, LocalIds, default as ManagedObject } from "../ManagedObject";
import { cloneForwardedChildren } from "./forwardedClone";
import { callMethod } from "./members";

/** An inner object, and its aggregation that stands in for one of the owner's. */
export type Holder = [inner: ManagedObject, aggregation: string];

/** The generic operations on the children of an aggregation, whose name they take first. */
const CHILD_OPERATIONS = [
  "validateAggregation",
  "setAggregation",
  "addAggregation",
  "insertAggregation",
  "getAggregation",
  "indexOfAggregation",
  "removeAggregation",
  "removeAllAggregation",
  "destroyAggregation",
] as const;

const BINDING_OPERATIONS = [
  "bindAggregation",
  "unbindAggregation",
  "isBound",
  "getBinding",
  "getBindingInfo",
  "getBindingPath",
] as const;

const CHAINABLE = /^(?:set|add|insert|destroy|bind|unbind)Aggregation$/;

export type ChildOperation = (typeof CHILD_OPERATIONS)[number];
export type Operation = ChildOperation | (typeof BINDING_OPERATIONS)[number];

export const isChildOperation = (operation: Operation): operation is ChildOperation =>
  CHILD_OPERATIONS.some((each) => each === operation);

/** Carries out an operation. It gets the arguments that follow the aggregation's name. */
export type Handler = (...args: never[]) => unknown;

/**
 * Mixin: the generic operations ask `handlerOf` who carries them out, for aggregations whose children the owner keeps
 * elsewhere. Without an answer they do what they did before.
 */
export function handleAggregations<Owner extends ManagedObject>(
  prototype: Owner,
  handlerOf: (owner: Owner, name: string, operation: Operation, args: unknown[]) => Handler | undefined,
): void {
  for (const operation of [...CHILD_OPERATIONS, ...BINDING_OPERATIONS]) {
    const own = Reflect.get(prototype, operation);
    Object.assign(prototype, {
      [operation](this: Owner, name: string, ...args: unknown[]): unknown {
        const handler = handlerOf(this, name, operation, args);
        if (!handler) return Reflect.apply(own, this, [name, ...args]);
        const result: unknown = Reflect.apply(handler, undefined, args);
        return CHAINABLE.test(operation) ? this : result;
      },
    });
  }
}

/**
 * Mixin: the named aggregations, and their bindings, live in inner objects. These must exist from `init` on, and inherit
 * the owner's models.
 */
export function forwardAggregations<Owner extends ManagedObject>(
  prototype: Owner,
  names: string[],
  holderOf: (owner: Owner, name: string) => Holder,
): void {
  handleAggregations(prototype, (owner, name, operation) => {
    if (!names.includes(name) || operation === "validateAggregation") return undefined;
    return (...args: unknown[]) => {
      const [inner, aggregation] = holderOf(owner, name);
      const isSingle = operation === "setAggregation";
      const isAdded = isSingle || operation === "addAggregation" || operation === "insertAggregation";
      const isPublic = owner.getMetadata().getAggregation(name) !== undefined;
      if (isAdded && args[0] && isPublic) owner.validateAggregation(name, args[0], !isSingle);
      return isSingle
        ? callMethod(inner, `set${charToUpperCase(aggregation)}`, args[0])
        : callMethod(inner, operation, aggregation, ...args);
    };
  });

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
