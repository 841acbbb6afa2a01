import type { DiffStep } from "../../kit/arrayDiff";

/** An entry that both lists have, linked to the one before it in a run that keeps its order. */
interface Match {
  oldIndex: number;
  newIndex: number;
  previous?: Match;
}

/**
 * The steps of `arrayDiff` for entries that are compared by identity. They can be looked up, so a long list that was
 * sorted anew costs little more than one that is unchanged.
 */
export function identityDiff(oldList: readonly unknown[], newList: readonly unknown[]): DiffStep[] {
  const steps: DiffStep[] = [];
  let [nextOld, index] = [0, 0];
  const end = { oldIndex: oldList.length, newIndex: newList.length };
  for (const { oldIndex, newIndex } of [...longestOrderedRun(findMatches(oldList, newList)), end]) {
    while (nextOld++ < oldIndex) steps.push({ type: "delete", index });
    while (index < newIndex) steps.push({ type: "insert", index: index++ });
    index++;
  }
  return steps;
}

/** In the order of the new list. Repeated entries are paired first with first. */
function findMatches(oldList: readonly unknown[], newList: readonly unknown[]): Match[] {
  const positions = new Map<unknown, number[]>();
  for (const [index, entry] of oldList.entries()) {
    if (!positions.get(entry)?.push(index)) positions.set(entry, [index]);
  }
  return newList.flatMap((entry, newIndex) => {
    const oldIndex = positions.get(entry)?.shift();
    return oldIndex === undefined ? [] : { oldIndex, newIndex };
  });
}

function longestOrderedRun(matches: readonly Match[]): Match[] {
  // For each length, the run that ends earliest in the old list.
  const ends: Match[] = [];
  for (const match of matches) {
    let [low, high] = [0, ends.length];
    while (low < high) {
      const middle = (low + high) >> 1;
      if (ends[middle].oldIndex < match.oldIndex) low = middle + 1;
      else high = middle;
    }
    ends[low] = { ...match, previous: low > 0 ? ends[low - 1] : undefined };
  }

  const run: Match[] = [];
  for (let match = ends.at(-1); match; match = match.previous) run.push(match);
  return run.reverse();
}
