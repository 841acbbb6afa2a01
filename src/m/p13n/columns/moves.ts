// The arithmetic of moving a row.

/** Whether the row at a position may go up, and whether down. A sole row counts as the first. */
export function directionsAt(position: number, count: number): { up: boolean; down: boolean } {
  return { up: position > 0, down: position === 0 || (position > 0 && position < count - 1) };
}

/** Returns the index that another column has after a row has moved from `from` to `to`. */
export function shiftedIndex(index: number, from: number, to: number, last: number): number {
  if (index < Math.min(from, to) || index > Math.max(from, to)) return index;
  if (from > to) return index < last ? index + 1 : index;
  return Math.max(index - 1, 0);
}

/** Puts the entries that have an index there, and the others into the gaps. An index beyond the end counts as none. */
export function placeByIndex<Entry>(entries: readonly Entry[], indexOf: (entry: Entry) => number | undefined): Entry[] {
  const wanted = entries.map((entry) => ({ entry, index: indexOf(entry) ?? Infinity }));
  const placed = wanted.filter(({ index }) => index > entries.length).map(({ entry }) => entry);
  const indexed = wanted.filter(({ index }) => index <= entries.length).sort((a, b) => a.index - b.index);
  let place = -1;
  for (const { entry, index } of indexed) placed.splice((place = Math.max(index, place + 1)), 0, entry);
  return placed;
}
