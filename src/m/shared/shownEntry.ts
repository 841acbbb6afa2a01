import type ManagedObject from "../../base/ManagedObject";
import type { EntryTracker } from "../../model/entryMatching";
import type ListBinding from "../../model/ListBinding";

/**
 * Follows the entry that a control with bound pages or tabs has on display. These get their ids by position, so after an
 * update the id of the former one may belong to a neighbour.
 */
export class ShownEntry {
  /** Tells where the entries of the last update are now. */
  private findEntries?: (binding: ListBinding) => EntryTracker;

  constructor(
    private readonly owner: ManagedObject,
    private readonly aggregation: string,
  ) {}

  /** Makes the bound children anew. Returns the one that has the entry of `shown` now. */
  update<Child extends ManagedObject>(shown: Child | undefined): Child | undefined {
    const { owner, aggregation } = this;
    const binding = owner.getBinding<ListBinding>(aggregation);
    const model = owner.getBindingInfo(aggregation)?.model;
    const pathOf = (child: ManagedObject | undefined) => child?.getBindingContext(model)?.getPath();
    const formerPath = pathOf(shown);
    const path = binding && formerPath && this.findEntries?.(binding)(formerPath);
    owner.updateAggregation(aggregation);
    this.findEntries = binding?._holdEntries();
    return path ? owner.getAggregation<Child[]>(aggregation, []).find((child) => pathOf(child) === path) : undefined;
  }
}
