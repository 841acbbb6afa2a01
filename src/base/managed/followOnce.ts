import type { AggregationBindingInfo, PropertyBindingInfo } from "./bindingInfo";

/** What the bound members have to follow when their record has been handed to them anew. */
let postponed: Map<AggregationBindingInfo | PropertyBindingInfo, () => void> | undefined;

/** Runs `change`. The members below follow it once at its end, so that none is emptied in between. */
export function followingOnce(change: () => void): void {
  if (postponed) return change();
  const steps = (postponed = new Map());
  try {
    change();
  } finally {
    postponed = undefined;
  }
  for (const step of steps.values()) step();
}

/** Has a bound member follow its binding, now or when the record is there again. */
export function followOnce(info: AggregationBindingInfo | PropertyBindingInfo, step: () => void): void {
  const { binding } = info;
  if (postponed) postponed.set(info, () => info.binding === binding && step());
  else step();
}
