/*
 * Holds two flags, sort due and sort done, and separately computes the sorted order. Neither part
 * calls the other, so a caller has to join them. `tickedFirst` returns a new array and moves
 * nothing in the table.
 */
import { getCore } from "../../../kit/core";
import { type ColumnRow, textOfRow } from "./rows";

/** Knows whether the rows are to be sorted at the next rendering. */
export class Ordering {
  _bShallBeOrdered = true;
  readonly _bShallBeOrderedOnlyFirstTime = true;
  _bAreOrdered = false;

  fIsOrderingToBeDoneOnlyFirstTime(): boolean {
    return this._bShallBeOrderedOnlyFirstTime;
  }

  fOrderOnlyFirstTime(): void {
    this._bShallBeOrdered = true;
  }

  /**
   * Reads the flag without an argument, and otherwise stores the argument first. Passing undefined
   * only reads.
   */
  fIsOrderingToBeDone(shallBeOrdered = this._bShallBeOrdered): boolean {
    return (this._bShallBeOrdered = shallBeOrdered);
  }

  fIsOrderingDone(areOrdered = this._bAreOrdered): boolean {
    return (this._bAreOrdered = areOrdered);
  }

  fCheckReOrdering(): void {
    // A sort that is still due makes an earlier one count as not done.
    if (this._bShallBeOrdered) this._bAreOrdered = false;
  }
}

/** Returns the ticked rows in their present order, and then the others sorted by text. */
export function tickedFirst(rows: readonly ColumnRow[]): ColumnRow[] {
  const unticked = rows.filter((row) => !row.getSelected());
  if (unticked.length > 0) sortByText(unticked);
  return [...rows.filter((row) => row.getSelected()), ...unticked];
}

function sortByText(rows: ColumnRow[]): void {
  try {
    // With `numeric`, "Item 2" comes before "Item 10".
    const collator = new Intl.Collator(getCore().getConfiguration().getLocale().toString(), { numeric: true });
    rows.sort((first, second) => collator.compare(textOfRow(first), textOfRow(second)));
  } catch (error) {
    // After a failure the unticked rows still follow the ticked ones, only unsorted.
    console.error((error instanceof Error && error.stack) || String(error));
  }
}
