import { isDateObject } from "../platform/dates";

type Members = Record<string, unknown>;

/** True for records, arrays and instances, but not for null or functions. */
export function isObject(value: unknown): value is Members {
  return typeof value === "object" && value !== null;
}

/** True for object literals and objects without a prototype, also those of another window. */
export function isPlainObject(value: unknown): value is Members {
  if (!isOrdinaryObject(value)) return false;
  const prototype: unknown = Object.getPrototypeOf(value);
  return prototype === null || Object.getPrototypeOf(prototype) === null;
}

/** True for objects whose state is in their members, unlike dates, DOM nodes, maps and the like. */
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

/** A record without a prototype, in which every name from outside is an ordinary key. */
export function dictionary<T>(): Dictionary<T> {
  return Object.create(null) as Dictionary<T>;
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
    copyMembers(result, source, { deep: first === true, keepsProtoKey: false, copies: new Map() });
  }
  return result;
}

/** A new record of options laid over their defaults. An option that is `undefined` leaves the default in place. */
export function withDefaults<Options extends object, Defaults extends object>(
  options: Options | null | undefined,
  defaults: Defaults,
): Options & Defaults {
  const given = Object.entries(options ?? {}).filter(([, value]) => value !== undefined);
  return { ...defaults, ...(Object.fromEntries(given) as Options) };
}

/** A copy that shares no plain object or array with the value. */
export function deepCopy<T>(value: T): T {
  return mergeDeep(undefined, value, { deep: true, keepsProtoKey: true, copies: new Map() }) as T;
}

interface Copying {
  deep: boolean;
  /** Whether a member named "__proto__" is copied, as an own member, or left out. */
  keepsProtoKey: boolean;
  /** The objects being copied further up, so that a cycle is copied as a cycle. */
  copies: Map<object, object>;
}

function copyMembers(target: object, source: object, copying: Copying): void {
  const members = target as Members;
  for (const [key, value] of Object.entries(source)) {
    const copy = copying.deep ? mergeDeep(getOwn(members, key), value, copying) : value;
    if (key !== "__proto__") members[key] = copy;
    else if (copying.keepsProtoKey) setOwn(members, key, copy);
  }
}

function mergeDeep(present: unknown, value: unknown, copying: Copying): unknown {
  if (!Array.isArray(value) && !isPlainObject(value)) return value;
  const { copies } = copying;
  if (copies.has(value)) return copies.get(value);

  const copy = Array.isArray(value) ? [] : isPlainObject(present) ? present : {};
  copies.set(value, copy);
  copyMembers(copy, value, copying);
  copies.delete(value);
  return copy;
}

/**
 * Deep equality of arrays, objects and dates. Anything else, and whatever lies more than `maxDepth` levels down,
 * is compared by identity. With `contains`, `b` may hold more than `a`. Cyclic graphs are fine.
 */
export function equal(a: unknown, b: unknown, maxDepth?: number, contains = false): boolean {
  if (!isObject(a) || !isObject(b)) return a === b || Object.is(a, b);

  // A pair met again is either still being compared or was found equal, since any difference ends the walk.
  const visited = new Map<object, Set<object>>();

  function same(left: unknown, right: unknown, levelsLeft: number): boolean {
    if (left === right || Object.is(left, right)) return true;
    if (isDateObject(left) && isDateObject(right)) return Object.is(left.getTime(), right.getTime());
    if (!isObject(left) || !isObject(right) || levelsLeft <= 0 || !sameKind(left, right)) return false;

    const partners = visited.get(left) ?? new Set();
    if (partners.has(right)) return true;
    visited.set(left, partners.add(right));

    if (contains ? sizeOf(left) > sizeOf(right) : sizeOf(left) !== sizeOf(right)) return false;
    if (Array.isArray(left)) return left.every((entry, index) => same(entry, right[index], levelsLeft - 1));
    return Object.keys(left).every((key) => Object.hasOwn(right, key) && same(left[key], right[key], levelsLeft - 1));
  }

  return same(a, b, maxDepth ?? Infinity);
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
