import type { EntryTracker } from "../../model/entryMatching";
import type { AggregationBindingInfo } from "./bindingInfo";

const finders = new WeakMap<AggregationBindingInfo, (binding: never) => EntryTracker>();

/** Holds on to the entries that a bound aggregation shows after an update. */
export function holdEntries(info: AggregationBindingInfo): void {
  if (info.binding) finders.set(info, info.binding._holdEntries());
}

/** Returns a function that tells where the entries of the last update are by the time of its call. */
export function trackEntries(info: AggregationBindingInfo | undefined): (() => EntryTracker) | undefined {
  const findEntries = info && finders.get(info);
  return findEntries && (() => (info.binding ? findEntries(info.binding as never) : () => undefined));
}
