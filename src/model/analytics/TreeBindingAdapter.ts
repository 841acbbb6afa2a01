import { addRowOperations, servesRows } from "../rowAdapter";
import TreeBinding from "../TreeBinding";
import type AnalyticalBinding from "./AnalyticalBinding";
import { AnalyticalRows, type ContextInfo } from "./analyticalRows";

/** An analytical binding to which the adapter has been applied, and what it tells of a row. */
export type { AnalyticalRows, ContextInfo };

/**
 * Lets a table read an analytical binding as a flat list of rows, with sums and a grand total:
 * `TreeBindingAdapter.apply(binding)`. Anything but a tree binding that serves no rows yet stays as it is.
 */
export default function TreeBindingAdapter(this: AnalyticalBinding): void {
  if (!(this instanceof TreeBinding) || servesRows(this)) return;
  addRowOperations(this, AnalyticalRows.prototype);
  this.resetData = thenResetRows(this, this.resetData);
  this.updateAnalyticalInfo = thenResetRows(this, this.updateAnalyticalInfo);
  this._resetRows();
}

function thenResetRows<Arguments extends unknown[], Result>(
  rows: AnalyticalRows,
  operation: (...args: Arguments) => Result,
) {
  return (...args: Arguments): Result => {
    const result = operation.apply(rows, args);
    rows._resetRows();
    return result;
  };
}
