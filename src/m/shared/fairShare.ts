/** Returns the width to which the longest of some must be cut to save so many pixels. */
export function fairShare(widths: readonly number[], missing: number): number {
  const longest = widths.toSorted((one, other) => other - one);
  let share = 0;
  for (let sum = 0, count = 1; count <= longest.length; count++) {
    sum += longest[count - 1];
    share = (sum - missing) / count;
    if (share >= (longest[count] ?? 0)) break;
  }
  return Math.floor(share);
}
