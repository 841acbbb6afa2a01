import type { DiffStep } from "../kit/arrayDiff";

/** When two entries count as the same. */
export interface Likeness {
  same: (a: unknown, b: unknown) => boolean;
  /** Entries that are the same have the same key. The fewer others share it, the fewer have to be compared. */
  keyOf: (entry: unknown) => unknown;
}

/** An entry that both lists have, linked to the one before it in a run that keeps its order. */
interface Match {
  oldIndex: number;
  newIndex: number;
  previous?: Match;
}

/** Entries are the same if they are the very same value. */
export const IDENTITY: Likeness = { same: Object.is, keyOf: (entry) => entry };

/**
 * Returns the fewest steps that turn the old list into the new one, in the form of `arrayDiff`. Since the entries can
 * be looked up by a key here, a long list that was sorted anew costs little more than one that is unchanged.
 */
export function listDiff(oldList: readonly unknown[], newList: readonly unknown[], likeness = IDENTITY): DiffStep[] {
  const { same } = likeness;
  let [start, oldEnd, newEnd] = [0, oldList.length, newList.length];
  while (start < oldEnd && start < newEnd && same(oldList[start], newList[start])) start++;
  while (start < oldEnd && start < newEnd && same(oldList[oldEnd - 1], newList[newEnd - 1])) {
    oldEnd--;
    newEnd--;
  }

  const findPositions = indexEntries(oldList.slice(start, oldEnd), likeness);
  const staying = longestOrderedRun(newList.slice(start, newEnd).map(findPositions));
  const end = { oldIndex: oldEnd - start, newIndex: newEnd - start };

  const steps: DiffStep[] = [];
  let [nextOld, index] = [0, start];
  for (const { oldIndex, newIndex } of [...staying, end]) {
    while (nextOld++ < oldIndex) steps.push({ type: "delete", index });
    while (index < start + newIndex) steps.push({ type: "insert", index: index++ });
    index++;
  }
  return steps;
}

/** Returns a function that tells where the list has an entry, the last position first. */
export function indexEntries(
  list: readonly unknown[],
  { same, keyOf }: Likeness = IDENTITY,
): (entry: unknown) => number[] {
  const groupsByKey = new Map<unknown, number[][]>();
  const findGroup = (key: unknown, entry: unknown) => groupsByKey.get(key)?.find(([at]) => same(list[at], entry));

  for (let position = list.length - 1; position >= 0; position--) {
    const key = keyOf(list[position]);
    const group = findGroup(key, list[position]);
    if (group) group.push(position);
    else groupsByKey.set(key, [...(groupsByKey.get(key) ?? []), [position]]);
  }
  return (entry) => findGroup(keyOf(entry), entry) ?? [];
}

/**
 * Finds the longest run of entries that keep their order. An entry's positions must fall, so that no run gets two of
 * them.
 */
function longestOrderedRun(oldPositions: readonly number[][]): Match[] {
  // For each length, the run that ends earliest in the old list.
  const ends: Match[] = [];
  oldPositions.forEach((positions, newIndex) => {
    for (const oldIndex of positions) {
      let [low, high] = [0, ends.length];
      while (low < high) {
        const middle = (low + high) >> 1;
        if (ends[middle].oldIndex < oldIndex) low = middle + 1;
        else high = middle;
      }
      if (ends[low]?.oldIndex !== oldIndex) ends[low] = { oldIndex, newIndex, previous: ends[low - 1] };
    }
  });

  const run: Match[] = [];
  for (let match = ends.at(-1); match; match = match.previous) run.push(match);
  return run.reverse();
}
