/*
 * Sorts an in-memory list with pauses: it first reads the sort values of all entries, then sorts
 * runs of positions, and merges neighbouring runs until one is left. Only then does the binding
 * get its new order, so it keeps the old one during the pauses.
 */
import type { Slices } from "../../../kit/slices";
import type ClientListBinding from "../../../model/ClientListBinding";
import { memberOf } from "../../../model/paths";
import Sorter, { type Sorters } from "../../../model/Sorter";
import SorterProcessor from "../../../model/SorterProcessor";
import { toList } from "../../../model/values";

const RUN_LENGTH = 1000;

/** Sorts a new list binding, which has no sorters yet, as it would do itself, but in slices. */
export async function sortInSlices(
  binding: ClientListBinding,
  wanted: Sorters | undefined,
  slices: Slices,
): Promise<void> {
  const sorters = toList(wanted, Sorter);
  const { aIndices: indices, oList, oModel: model } = binding;
  if (sorters.length === 0) return;

  const values: unknown[][] = sorters.map(() => []);
  for (const index of indices) {
    const entry = memberOf(oList, String(index));
    for (const [at, { sPath }] of sorters.entries()) {
      values[at].push(SorterProcessor._toSortValue(model.getProperty(sPath, entry)));
    }
    if (slices.isOver()) await slices.next();
  }

  const compare = SorterProcessor._createComparison(sorters, values);
  let runs: number[][] = [];
  for (let start = 0; start < indices.length; start += RUN_LENGTH) {
    // A run holds positions in the index array, not list indices, because the values are stored by
    // position. If a filter left the indices [4, 7], the positions are 0 and 1, and a sorted [1,
    // 0] becomes [7, 4] at the end.
    const run = Array.from(indices.slice(start, start + RUN_LENGTH), (_, offset) => start + offset);
    runs.push(run.sort(compare));
    if (slices.isOver()) await slices.next();
  }
  while (runs.length > 1) {
    const merged: number[][] = [];
    // An odd last run is merged with an empty one. Pairing only neighbours keeps ties in list
    // order.
    for (let at = 0; at < runs.length; at += 2) merged.push(await merge(runs[at], runs[at + 1] ?? [], compare, slices));
    runs = merged;
  }
  binding.aIndices = runs.flat().map((position) => indices[position]);
}

/** Merges two sorted runs. On a tie the first one, which came first in the list, goes first. */
async function merge(
  first: number[],
  second: number[],
  compare: (a: number, b: number) => number,
  slices: Slices,
): Promise<number[]> {
  const merged: number[] = [];
  let [i, j] = [0, 0];
  while (i < first.length && j < second.length) {
    merged.push(compare(first[i], second[j]) <= 0 ? first[i++] : second[j++]);
    if (merged.length % RUN_LENGTH === 0 && slices.isOver()) await slices.next();
  }
  return merged.concat(first.slice(i), second.slice(j));
}
