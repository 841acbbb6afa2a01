/** The nearest number within the bounds. Where they cross, as for the indexes of an empty list, `max` holds. */
export function clamp(value: number, min: number, max: number): number {
  return Math.min(Math.max(value, min), max);
}

/** For sorting. */
export const ascending = (a: number, b: number): number => a - b;
