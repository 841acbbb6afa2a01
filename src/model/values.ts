/** Reads the value at a path inside the entry that a reference (a position, a key, a context) stands for. */
export type ValueReader<Reference> = (reference: Reference, path: string) => unknown;

/** Compares across kinds, since data often holds a number as text: 10 equals "10", and true equals 1. */
export function looselyEqual(a: unknown, b: unknown): boolean {
  // oxlint-disable-next-line eqeqeq
  return a == b;
}

/** Returns the order that `<` and `>` give two values of any kinds, as -1, 0 or 1. NaN when they cannot be ordered. */
export function compareLoosely(a: unknown, b: unknown): number {
  const left = a as number;
  const right = b as number;
  if (left < right) return -1;
  if (left > right) return 1;
  return left <= right ? 0 : NaN;
}

/** Returns a list as it is, one instance of the class as a list of one, and anything else as an empty list. */
export function toList<T>(value: T | T[] | null | undefined, Class: abstract new (...args: never[]) => T): T[] {
  if (Array.isArray(value)) return value;
  return value instanceof Class ? [value] : [];
}
