import type Binding from "../../model/Binding";
import type { EntryTracker } from "../../model/entryMatching";
import type { AggregationBindingInfo, BindingInfo } from "./bindingInfo";

type Finder = (binding: Binding) => EntryTracker;

const finders = new WeakMap<BindingInfo, Finder>();

/** Holds on to the entries that a bound aggregation shows after an update. */
export function holdEntries(info: AggregationBindingInfo): void {
  if (info.binding) finders.set(info, info.binding._holdEntries() as Finder);
}

/** Returns a function that tells where the entries of the last update are in a binding by the time of its call. */
export const heldEntries = (info: BindingInfo | undefined): Finder | undefined => info && finders.get(info);
