/** A run of positions in a list. */
export interface Section {
  startIndex: number;
  length: number;
}

/**
 * Finds what to load for a window whose first `loadedCount` entries are there: its missing tail, and `threshold` more
 * entries on a side where fewer than that are loaded.
 */
export function findSectionToLoad(
  keys: readonly (string | undefined)[],
  { startIndex: start, length }: Section,
  threshold: number,
  loadedCount: number,
): Section {
  const end = start + length;
  const missingCount = length - loadedCount;
  const gapBefore = findGap(keys, start, Math.min(threshold, start) + 1, -1);
  const gapAfter = findGap(keys, end, threshold, 1);
  const section = { startIndex: start, length: missingCount };

  if (gapBefore !== undefined && start > threshold && start - (gapBefore + 1) < threshold) {
    section.startIndex = Math.max(0, (missingCount === 0 ? gapBefore + 1 : start) - threshold);
    section.length += threshold;
  }
  if (section.startIndex === start) section.startIndex += loadedCount;

  if (gapAfter === end) {
    section.length += threshold;
  } else if (gapAfter !== undefined && section.startIndex > start) {
    section.startIndex = gapAfter;
    section.length += threshold;
  }
  return section;
}

/** Returns the first position without a key among `count` positions, beginning at `from`. */
function findGap(keys: readonly (string | undefined)[], from: number, count: number, step: 1 | -1): number | undefined {
  for (let distance = 0; distance < count; distance++) {
    if (!keys[from + distance * step]) return from + distance * step;
  }
  return undefined;
}
