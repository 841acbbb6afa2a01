import { isDateObject } from "../platform/dates";

type Members = Record<string, unknown>;

/** Returns true for records, arrays and instances, but not for null or functions. */
export function isObject(value: unknown): value is Members {
  return typeof value === "object" && value !== null;
}

/** Returns true for object literals and objects without a prototype, also those of another window. */
export function isPlainObject(value: unknown): value is Members {
  if (!isOrdinaryObject(value)) return false;
  const prototype: unknown = Object.getPrototypeOf(value);
  return prototype === null || Object.getPrototypeOf(prototype) === null;
}

/** Returns true for objects whose state is in their members, unlike dates, DOM nodes, maps and the like. */
function isOrdinaryObject(value: unknown): value is Members {
  return Object.prototype.toString.call(value) === "[object Object]";
}

export function isEmptyObject(object: object | null | undefined): boolean {
  for (const _key in object) return false;
  return true;
}

/** Stores a member whose name comes from outside: plain assignment would take "__proto__" for the prototype. */
export function setOwn<T>(object: Record<string, T>, key: string, value: T): void {
  Object.defineProperty(object, key, { value, enumerable: true, writable: true, configurable: true });
}

export type Dictionary<T> = Record<string, T | undefined>;

/** Creates a record without a prototype, in which every name from outside is an ordinary key. */
export function dictionary<T>(): Record<string, T> {
  return Object.create(null) as Record<string, T>;
}

/** Reads a member whose name comes from outside, so that "toString" is not answered by the prototype. */
export function getOwn<T>(object: Readonly<Record<string, T>>, key: string): T | undefined {
  return Object.hasOwn(object, key) ? object[key] : undefined;
}

/**
 * Follows a dotted name from `root`, by default the global object.
 * With `noCreates`, missing levels are created as empty objects, except for that many at the end.
 */
export function getObject<T = unknown>(name: string, noCreates?: number, root?: object | null): T | undefined {
  const keys = name.split(".");
  const creatable = keys.length - (noCreates ?? keys.length);
  let current = (root ?? globalThis) as Members | undefined;
  for (const [level, key] of keys.entries()) {
    if (!current) return undefined;
    if (level < creatable) current[key] ??= {};
    current = current[key] as Members | undefined;
  }
  return current as T | undefined;
}

/** Stores a value under a dotted name, creating the levels that are missing. */
export function setObject(name: string, value: unknown, root?: object | null): void {
  const keys = name.split(".");
  let current = (root ?? globalThis) as Members;
  for (const key of keys.slice(0, -1)) current = (current[key] ??= {}) as Members;
  current[keys[keys.length - 1]] = value;
}

export function newObject<T extends object>(prototype: T): T {
  return Object.create(prototype) as T;
}

export function getter<T>(value: T): () => T {
  return () => value;
}

type Source = object | null | undefined;
type Present<T> = [NonNullable<T>] extends [never] ? unknown : NonNullable<T>;
type Merged<Sources> = Sources extends [infer First, ...infer Rest] ? Present<First> & Merged<Rest> : unknown;

/**
 * Copies the own members of the sources, except "__proto__", into the target; later sources win.
 * With `deep`, plain objects are merged and arrays replaced by copies. Dates and instances are always shared.
 */
export function extend<T extends object, S extends Source[]>(deep: boolean, target: T, ...sources: S): T & Merged<S>;
export function extend<T extends object, S extends Source[]>(target: T, ...sources: S): T & Merged<S>;
export function extend(first: boolean | object, ...rest: Source[]): object {
  const [target, ...sources] = typeof first === "boolean" ? rest : [first, ...rest];
  const result = target ?? {};
  for (const source of sources) {
    if (!source) continue;
    copyMembers(result, source, first === true ? new Map() : undefined);
  }
  return result;
}

/**
 * Returns a new record of options laid over their defaults. An option that is `undefined` leaves the default in place.
 */
export function withDefaults<Options extends object, Defaults extends object>(
  options: Options | null | undefined,
  defaults: Defaults,
): Options & Defaults {
  const given = Object.entries(options ?? {}).filter(([, value]) => value !== undefined);
  return { ...defaults, ...(Object.fromEntries(given) as Options) };
}

/**
 * Copies members into the target; deeply if given `enclosing`, the objects being merged further up, which keeps a cycle
 * a cycle.
 */
function copyMembers(target: object, source: object, enclosing?: Map<object, object>): void {
  const members = target as Members;
  for (const [key, value] of Object.entries(source)) {
    if (key !== "__proto__") members[key] = enclosing ? mergeDeep(getOwn(members, key), value, enclosing) : value;
  }
}

function mergeDeep(present: unknown, value: unknown, enclosing: Map<object, object>): unknown {
  if (!isPlainData(value)) return value;
  if (enclosing.has(value)) return enclosing.get(value);

  const merged = Array.isArray(value) ? [] : isPlainObject(present) ? present : {};
  copyMembers(merged, value, enclosing.set(value, merged));
  enclosing.delete(value);
  return merged;
}

/** Returns true for what a deep copy copies. Dates and instances are shared. */
function isPlainData(value: unknown): value is Members {
  return Array.isArray(value) || isPlainObject(value);
}

/**
 * Returns a copy that shares no plain object or array with the value. An object that is reached twice is copied once.
 */
export function deepCopy<T>(value: T): T {
  const copies = new Map<Members, object>();
  function copyOf(original: unknown): unknown {
    if (!isPlainData(original)) return original;
    if (!copies.has(original)) copies.set(original, Array.isArray(original) ? Array(original.length) : {});
    return copies.get(original);
  }

  const result = copyOf(value);
  // The loop also visits the objects that it adds to the map.
  for (const [original, copy] of copies as Map<Members, Members>) {
    for (const key of Object.keys(original)) {
      if (key === "__proto__") setOwn(copy, key, copyOf(original[key]));
      else copy[key] = copyOf(original[key]);
    }
  }
  return result as T;
}

/**
 * Compares arrays, objects and dates deeply. Anything else, and whatever lies more than `maxDepth` levels down, is
 * compared by identity. With `contains`, `b` may hold more than `a`. Cyclic graphs are fine.
 */
export function equal(a: unknown, b: unknown, maxDepth?: number, contains = false): boolean {
  return isIdentical(a, b) || (isObject(a) && isObject(b) && createComparer(maxDepth, contains)(a, b));
}

/** Two objects under comparison, found below the objects of `holder`. */
interface Pair {
  left: Members;
  right: Members;
  depth: number;
  holder?: Pair;
}

/**
 * Returns a function like `equal` that remembers its verdicts, so that values which refer to the same objects are
 * compared in one pass over those. The objects must not change while it is in use.
 */
export function createComparer(maxDepth = Infinity, contains = false): (a: unknown, b: unknown) => boolean {
  const verdicts = new Map<object, Map<object, boolean>>();
  const verdictsOn = (left: object) => verdicts.get(left) ?? verdicts.set(left, new Map()).get(left)!;

  /** Decides at once, or takes two objects for equal until their turn among the pairs has come. */
  function mayBeEqual(left: unknown, right: unknown, pairs: Pair[], holder?: Pair): boolean {
    if (isIdentical(left, right)) return true;
    if (isDateObject(left) && isDateObject(right)) return Object.is(left.getTime(), right.getTime());
    const depth = holder ? holder.depth + 1 : 0;
    if (!isObject(left) || !isObject(right) || depth >= maxDepth || !sameKind(left, right)) return false;

    const known = verdictsOn(left).get(right);
    if (known !== undefined) return known;
    verdictsOn(left).set(right, true);
    pairs.push({ left, right, depth, holder });
    return true;
  }

  function membersMatch(pair: Pair, pairs: Pair[]): boolean {
    const { left, right } = pair;
    if (contains ? sizeOf(left) > sizeOf(right) : sizeOf(left) !== sizeOf(right)) return false;
    // Unlike `every`, `findIndex` also visits the holes of a sparse array.
    if (Array.isArray(left)) return left.findIndex((entry, index) => !mayBeEqual(entry, right[index], pairs, pair)) < 0;
    return Object.keys(left).every(
      (key) => Object.hasOwn(right, key) && mayBeEqual(left[key], right[key], pairs, pair),
    );
  }

  return (a, b) => {
    const pairs: Pair[] = [];
    if (!mayBeEqual(a, b, pairs)) return false;
    for (const pair of pairs) {
      if (membersMatch(pair, pairs)) continue;
      // All that is certain is that this pair differs, and with it those that hold it.
      for (const { left, right } of pairs) verdictsOn(left).delete(right);
      for (let at: Pair | undefined = pair; at; at = at.holder) verdictsOn(at.left).set(at.right, false);
      return false;
    }
    return true;
  };
}

/** How many levels of a value its fingerprint takes in. The limit is also what ends a cycle. */
const FINGERPRINT_DEPTH = 5;

/**
 * Returns a function that gives equal values the same text, and few others. Of the instance of a class it takes only
 * the simple members. The objects must not change while it is in use, since each is read once per level.
 */
export function createFingerprinter(): (value: unknown) => string {
  const known = Array.from({ length: FINGERPRINT_DEPTH + 1 }, () => new Map<object, string>());
  const shortNames = new Map<string, string>();

  function fingerprint(value: unknown, levels: number): string {
    if (!isObject(value)) return String(value);
    if (isDateObject(value)) return String(value.getTime());
    if (levels === 0) return "";
    if (known[levels].has(value)) return known[levels].get(value)!;

    const below = isPlainData(value) ? levels - 1 : 0;
    const members = Object.entries(value).map(([name, member]) => `${name}:${fingerprint(member, below)}`);
    const text = members.sort().join();
    const name = shortNames.get(text) ?? `#${shortNames.size}`;
    shortNames.set(text, name);
    known[levels].set(value, name);
    return name;
  }

  return (value) => fingerprint(value, FINGERPRINT_DEPTH);
}

function isIdentical(a: unknown, b: unknown): boolean {
  return a === b || Object.is(a, b);
}

function sameKind(a: object, b: object): boolean {
  if (Array.isArray(a)) return Array.isArray(b);
  if (isPlainObject(a)) return isPlainObject(b);
  return isOrdinaryObject(a) && Object.getPrototypeOf(a) === Object.getPrototypeOf(b);
}

function sizeOf(value: object): number {
  return (Array.isArray(value) ? value : Object.keys(value)).length;
}

/** Visits the entries of an array or the own members of an object, until the callback returns false. */
export function each<T>(list: readonly T[] | null | undefined, callback: (index: number, value: T) => unknown): void;
export function each<T>(map: Record<string, T> | null | undefined, callback: (key: string, value: T) => unknown): void;
export function each(object: Source, callback: (key: never, value: never) => unknown): void {
  if (Array.isArray(object)) object.every((value, index) => callback(index as never, value as never) !== false);
  else forIn(object as Members, (key, value) => callback(key as never, value as never));
}

/** Visits the own enumerable members of an object, until the callback returns false. */
export function forIn<T>(
  object: Readonly<Record<string, T>> | null | undefined,
  callback: (key: string, value: T) => unknown,
): void {
  Object.entries(object ?? {}).every(([key, value]) => callback(key, value) !== false);
}

/** Removes duplicates in place; the first of each stays where it was. */
export function unique<T>(list: T[]): T[] {
  let length = 0;
  for (const entry of new Set(list)) list[length++] = entry;
  list.length = length;
  return list;
}
