/** Returns the nearest number within the bounds. Where they cross, as for the indexes of an empty list, `max` holds. */
export function clamp(value: number, min: number, max: number): number {
  return Math.min(Math.max(value, min), max);
}

/** Compares two numbers for sorting, the smaller first. */
export const ascending = (a: number, b: number): number => a - b;
