// Mixins for controls that treat some of their aggregations apart from the rest.

import { callMethod } from "../../base/managed/members";
import { withSuppression } from "../../base/managed/tree";
import type Control from "../../core/Control";

const CHANGES = [
  "setAggregation",
  "addAggregation",
  "insertAggregation",
  "removeAggregation",
  "removeAllAggregation",
  "destroyAggregation",
] as const;
const QUERIES = ["getAggregation", "indexOfAggregation"] as const;

type Operation = (typeof CHANGES | typeof QUERIES)[number];

interface Call {
  operation: Operation;
  aggregation: string;
  /** Those after the aggregation's name. */
  args: unknown[];
  proceed(): unknown;
}

function intercept<Owner extends Control>(
  prototype: Owner,
  operations: readonly Operation[],
  handle: (owner: Owner, call: Call) => unknown,
): void {
  for (const operation of operations) {
    const inherited = prototype[operation];
    Object.assign(prototype, {
      [operation](this: Owner, aggregation: string, ...args: unknown[]) {
        const proceed = (): unknown => Reflect.apply(inherited, this, [aggregation, ...args]);
        return handle(this, { operation, aggregation, args, proceed });
      },
    });
  }
}

/** A part of a control's DOM that can be rendered by itself. */
export interface Area {
  render(): void;
}

/** A change of an aggregation that has an area renders that area again, and not the whole control. */
export function renderByArea<Owner extends Control>(
  prototype: Owner,
  areaOf: (owner: Owner, aggregation: string) => Area | undefined,
): void {
  intercept(prototype, CHANGES, (owner, call) => {
    const area = owner.getDomRef() && areaOf(owner, call.aggregation);
    if (!area) return call.proceed();
    let result: unknown;
    withSuppression(owner, true, () => void (result = call.proceed()));
    area.render();
    return result;
  });
}

export type Holder = [control: Control, aggregation: string];

/** The children of an aggregation that has a holder are kept in that inner control. */
export function forwardAggregations<Owner extends Control>(
  prototype: Owner,
  holderOf: (owner: Owner, aggregation: string) => Holder | undefined,
): void {
  intercept(prototype, [...CHANGES, ...QUERIES], (owner, call) => {
    const holder = holderOf(owner, call.aggregation);
    if (!holder) return call.proceed();
    const [control, aggregation] = holder;
    const result = callMethod(control, call.operation, aggregation, ...call.args);
    return result === control ? owner : result;
  });
}
