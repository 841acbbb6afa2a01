import { isA } from "../../base/classes";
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

/** A part of a control's DOM that can be rendered by itself. */
export interface Area {
  render(): void;
}

/** Mixin: makes a change of an aggregation that has an area render only that area again, and not the whole control. */
export function renderByArea<Owner extends Control>(
  prototype: Owner,
  areaOf: (owner: Owner, aggregation: string) => Area | undefined,
): void {
  for (const operation of CHANGES) {
    const inherited = prototype[operation];
    Object.assign(prototype, {
      [operation](this: Owner, aggregation: string, ...args: unknown[]): unknown {
        const change = (): unknown => Reflect.apply(inherited, this, [aggregation, ...args]);
        const area = this.getDomRef() && areaOf(this, aggregation);
        if (!area) return change();
        const [child] = args;
        const former = isA(child, "qel.ui.core.Element") ? child.getParent() : undefined;
        let result: unknown;
        withSuppression(this, true, () => void (result = change()));
        // The suppression has also silenced a container inside this control from which the child was taken.
        if (former && former !== this && former !== (child as Control).getParent()) former.invalidate();
        area.render();
        return result;
      },
    });
  }
}
