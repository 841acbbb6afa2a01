import type { Section } from "./sections";

/** Entity keys by position. A position that is not loaded is empty. */
export type KeyList = (string | undefined)[];

export function endOf({ startIndex, length }: Section): number {
  return startIndex + length;
}

/** Returns the positions from `from` up to, not including, `to`. */
export function span(from: number, to: number): Section {
  return { startIndex: from, length: to - from };
}

export function covers(outer: Section, inner: Section): boolean {
  return outer.startIndex <= inner.startIndex && endOf(outer) >= endOf(inner);
}

/**
 * Returns the sections with `added` at the end. That is widened in place to absorb those that it overlaps or touches.
 */
export function mergeSections(sections: readonly Section[], added: Section): Section[] {
  const apart: Section[] = [];
  for (const section of sections) {
    if (endOf(added) < section.startIndex || added.startIndex > endOf(section)) apart.push(section);
    else
      Object.assign(
        added,
        span(Math.min(added.startIndex, section.startIndex), Math.max(endOf(added), endOf(section))),
      );
  }
  return [...apart, added];
}

/** Returns the sections without the positions of `removed`. */
export function cutOut(sections: readonly Section[], removed: Section): Section[] {
  return sections.flatMap((section) => {
    const before = span(section.startIndex, Math.min(endOf(section), removed.startIndex));
    const after = span(Math.max(section.startIndex, endOf(removed)), endOf(section));
    return [before, after].filter(({ length }) => length > 0);
  });
}

/** Returns the runs of positions in a range that neither hold a key nor are requested, ascending. */
export function findMissing(range: Section, keys: Readonly<KeyList>, requested: readonly Section[] = []): Section[] {
  const runs: Section[] = [];
  for (const section of requested.reduce(cutOut, [range])) {
    for (let position = section.startIndex; position < endOf(section); position++) {
      if (keys[position]) continue;
      const last = runs.at(-1);
      if (last && endOf(last) === position) last.length++;
      else runs.push({ startIndex: position, length: 1 });
    }
  }
  return runs;
}
