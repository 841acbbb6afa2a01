import type Sorter from "./Sorter";
import { compareLoosely, looselyEqual, type ValueReader } from "./values";

let collator: Intl.Collator | undefined;

/** Orders two values: missing ones last, texts by the browser's collation, and everything else as numbers. */
function compareByDefault(a: unknown, b: unknown): number {
  if (looselyEqual(a, b)) return 0;
  if (b === null || b === undefined) return -1;
  if (a === null || a === undefined) return 1;
  if (typeof a === "string" && typeof b === "string") return (collator ??= new Intl.Collator()).compare(a, b);
  return compareLoosely(a, b) || 0;
}

type Comparison = (a: unknown, b: unknown) => number;

/** Sorts on the client. */
const SorterProcessor = {
  /** Sorts references to entries in place. Each value is read once, and entries that rank equal keep their order. */
  apply<Reference>(
    references: Reference[],
    sorters: readonly Sorter[] | null | undefined,
    getValue: ValueReader<Reference>,
  ): Reference[] {
    if (!sorters?.length) return references;
    const values = sorters.map(({ sPath }) =>
      references.map((reference) => SorterProcessor._toSortValue(getValue(reference, sPath))),
    );
    const order = [...references.keys()].sort(SorterProcessor._createComparison(sorters, values));
    const unsorted = [...references];
    for (const [position, source] of order.entries()) references[position] = unsorted[source];
    return references;
  },

  /** Case does not matter. @internal */
  _toSortValue(value: unknown): unknown {
    return typeof value === "string" ? value.toLocaleUpperCase() : value;
  },

  /** Creates the order of positions in `values`, which has a list per sorter. @internal */
  _createComparison(sorters: readonly Sorter[], values: readonly unknown[][]): (a: number, b: number) => number {
    const comparisons = sorters.map((sorter) => sorter.fnCompare?.bind(sorter) ?? compareByDefault);
    return (a, b) =>
      SorterProcessor._applySortCompare(sorters, a, b, values[0][a], values[0][b], values, comparisons, 0);
  },

  /** Compares two positions by the sorter at `depth`, and on a tie by the next. `values` has a list per sorter. */
  _applySortCompare(
    sorters: readonly Sorter[],
    a: number,
    b: number,
    valueOfA: unknown,
    valueOfB: unknown,
    values: readonly unknown[][],
    comparisons: readonly Comparison[],
    depth: number,
  ): number {
    const order = comparisons[depth](valueOfA, valueOfB);
    if (order) return sorters[depth].bDescending ? -order : order;
    const next = values.at(depth + 1);
    return next
      ? SorterProcessor._applySortCompare(sorters, a, b, next[a], next[b], values, comparisons, depth + 1)
      : 0;
  },
};

export default SorterProcessor;
