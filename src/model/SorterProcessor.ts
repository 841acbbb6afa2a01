import type Sorter from "./Sorter";
import { compareLoosely, looselyEqual, type ValueReader } from "./values";

let collator: Intl.Collator | undefined;

/** Missing values go last, texts follow the language's order, and everything else is compared as a number. */
function compareByDefault(a: unknown, b: unknown): number {
  if (looselyEqual(a, b)) return 0;
  if (b === null || b === undefined) return -1;
  if (a === null || a === undefined) return 1;
  if (typeof a === "string" && typeof b === "string") return (collator ??= new Intl.Collator()).compare(a, b);
  return compareLoosely(a, b) || 0;
}

function ignoringCase(value: unknown): unknown {
  return typeof value === "string" ? value.toLocaleUpperCase() : value;
}

function compareRows(sorters: readonly Sorter[], a: readonly unknown[], b: readonly unknown[]): number {
  for (let level = 0; level < sorters.length; level++) {
    const sorter = sorters[level];
    const order = sorter.fnCompare ? sorter.fnCompare(a[level], b[level]) : compareByDefault(a[level], b[level]);
    if (order) return sorter.bDescending ? -order : order;
  }
  return 0;
}

/** Sorts on the client. */
const SorterProcessor = {
  /** Sorts references to entries in place. Each value is read once, and entries that rank equal keep their order. */
  apply<Reference>(
    references: Reference[],
    sorters: readonly Sorter[] | null | undefined,
    getValue: ValueReader<Reference>,
  ): Reference[] {
    if (!sorters?.length) return references;
    const rows = references.map((reference) => ({
      reference,
      values: sorters.map((sorter) => ignoringCase(getValue(reference, sorter.sPath))),
    }));
    rows.sort((a, b) => compareRows(sorters, a.values, b.values));
    for (const [position, row] of rows.entries()) references[position] = row.reference;
    return references;
  },
};

export default SorterProcessor;
