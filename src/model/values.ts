import { isObject, isPlainObject } from "../kit/objects";

/** Reads the value at a path inside the entry that a reference (a position, a key, a context) stands for. */
export type ValueReader<Reference> = (reference: Reference, path: string) => unknown;

/** Equality across kinds, since data often holds a number as text: 10 equals "10", and true equals 1. */
export function looselyEqual(a: unknown, b: unknown): boolean {
  // oxlint-disable-next-line eqeqeq
  return a == b;
}

/** The order that `<` and `>` give two values of any kinds, as -1, 0 or 1. NaN when they cannot be ordered. */
export function compareLoosely(a: unknown, b: unknown): number {
  const left = a as number;
  const right = b as number;
  if (left < right) return -1;
  if (left > right) return 1;
  return left <= right ? 0 : NaN;
}

/** A list as it is, one instance of the class as a list of one, and anything else as an empty list. */
export function toList<T>(value: T | T[] | null | undefined, Class: abstract new (...args: never[]) => T): T[] {
  if (Array.isArray(value)) return value;
  return value instanceof Class ? [value] : [];
}

/**
 * A text that deeply equal values share, and few others. It reaches as far as a deep copy does: of the instance of a
 * class, which may lead anywhere, it takes only the simple members.
 */
export function fingerprint(value: unknown, enclosing: readonly unknown[] = []): string {
  if (!isObject(value)) return String(value);
  if (value instanceof Date) return String(value.getTime());
  if (enclosing.includes(value)) return "";

  const isCopied = Array.isArray(value) || isPlainObject(value);
  const members = Object.entries(value).filter(([, member]) => isCopied || !isObject(member));
  const path = [...enclosing, value];
  const texts = members.map(([name, member]) => `${name}:${fingerprint(member, path)}`);
  return texts.sort().join();
}
