export interface DiffStep {
  type: "insert" | "delete";
  /** Counted in the list as the earlier steps have left it. For an insert it is also the index in the new list. */
  index: number;
}

/** A partial edit script, linked from its last step backwards, with how far it gets in each list. */
interface Path {
  oldIndex: number;
  newIndex: number;
  step?: DiffStep;
  previous?: Path;
}

/**
 * Returns the shortest list of steps that, applied in order, turns the old list into the new one. `same` is called
 * about (length × number of steps) times, so a small change to a long list is cheap.
 */
export function arrayDiff<Old, New = Old>(
  oldList: readonly Old[],
  newList: readonly New[],
  same: (oldEntry: Old, newEntry: New) => boolean = Object.is,
): DiffStep[] {
  let oldEnd = oldList.length;
  let newEnd = newList.length;

  function skipCommonEntries(path: Path): Path {
    while (path.oldIndex < oldEnd && path.newIndex < newEnd && same(oldList[path.oldIndex], newList[path.newIndex])) {
      path.oldIndex++;
      path.newIndex++;
    }
    return path;
  }

  /** Picks, of two ways to the same offset between the lists, the one that gets further. */
  function furthest(toDelete: Path | undefined, toInsert: Path | undefined): Path | undefined {
    const deleted = toDelete && toDelete.oldIndex < oldEnd ? withStep(toDelete, "delete") : undefined;
    const inserted = toInsert && toInsert.newIndex < newEnd ? withStep(toInsert, "insert") : undefined;
    const path = deleted && (!inserted || deleted.oldIndex > inserted.oldIndex) ? deleted : inserted;
    return path && skipCommonEntries(path);
  }

  const head = skipCommonEntries({ oldIndex: 0, newIndex: 0 });
  while (Math.min(oldEnd, newEnd) > head.oldIndex && same(oldList[oldEnd - 1], newList[newEnd - 1])) {
    oldEnd--;
    newEnd--;
  }

  // Each round makes every path one step longer. Paths are keyed by their offset: deletes minus inserts.
  let paths = new Map([[0, head]]);
  for (;;) {
    const candidate = paths.get(oldEnd - newEnd);
    if (candidate?.oldIndex === oldEnd) return stepsOf(candidate);

    const longer = new Map<number, Path>();
    for (const offset of new Set([...paths.keys()].flatMap((reached) => [reached - 1, reached + 1]))) {
      const path = furthest(paths.get(offset - 1), paths.get(offset + 1));
      if (path) longer.set(offset, path);
    }
    paths = longer;
  }
}

function withStep(previous: Path, type: DiffStep["type"]): Path {
  const { oldIndex, newIndex } = previous;
  const step = { type, index: newIndex };
  return type === "delete"
    ? { oldIndex: oldIndex + 1, newIndex, step, previous }
    : { oldIndex, newIndex: newIndex + 1, step, previous };
}

function stepsOf(last: Path): DiffStep[] {
  const steps: DiffStep[] = [];
  for (let path: Path | undefined = last; path?.step; path = path.previous) steps.push(path.step);
  return steps.reverse();
}
