import { assert } from "../../kit/assert";
import { deepCopy, getOwn, isObject } from "../../kit/objects";
import type { Entry, EntryMetadata, Feed } from "../../platform/odata/types";
import { memberOf, segmentsOf } from "../paths";
import { keyOf, type NameSet } from "./keys";
import { type AnswerAge, ETAG } from "./timeline";

/** Every entity once, by its key. Where an answer nested entities, the cache has a `Link`. */
export type EntityCache = Record<string, Entry>;

/** What a navigation property holds in the cache, unless it is null. It has one of these members. */
export interface Link {
  /** The key of the linked entity, or null if the service does not have it. */
  __ref?: string | null;
  __list?: string[];
  __deferred?: object;
  /** Beside `__list`: the service has sent only the first page of the collection. */
  __partial?: boolean;
}

export type EntryLookup = (key: string) => Entry | undefined;

/** Reads any value as a link. A value that is no link has none of the members. */
export function asLink(value: unknown): Link {
  return isObject(value) ? value : {};
}

/** Tells a collection from an entity, which may have a property named "results" as well. */
export function isFeed(data: unknown): data is Feed {
  return Array.isArray(memberOf(data, "results")) && !keyOf(data);
}

/** One answer on its way into the cache. */
interface Import {
  cache: EntityCache;
  /** Receives the key of each entry. */
  imported: NameSet;
  age: AnswerAge;
}

/** Takes a feed or an entry into the cache, which keeps the given objects. Returns the keys or the key. */
export function importData(data: unknown, target: Import): string | string[] | undefined {
  return isFeed(data) ? importFeed(data, target) : importEntry(data, target);
}

function importFeed({ results }: Feed, target: Import): string[] {
  return results.flatMap((entry) => importEntry(entry, target) ?? []);
}

/**
 * Merges an entry into the cache. A cached entry keeps its identity, and the values that the answer lacks or is too old
 * to tell.
 */
function importEntry(data: unknown, target: Import): string | undefined {
  const { cache, imported, age } = target;
  const key = keyOf(data);
  if (!isObject(data) || !key || key === "__proto__" || age.predatesRemoval(key)) return undefined;

  const held = getOwn(cache, key);
  const entry: Entry = (cache[key] = held ?? data);
  const { __metadata: metadata = {}, ...members }: Entry = data;
  const { etag } = metadata;
  importMetadata(entry, key, metadata, age);
  for (const [name, value] of Object.entries(members)) {
    if (name === "__proto__") delete entry[name];
    else if (!asLink(value).__deferred) {
      entry[name] = age.choose(key, name, importMember(value, target), held && getOwn(held, name), etag);
    }
  }
  imported[key] = true;
  return key;
}

function importMember(value: unknown, target: Import): unknown {
  if (isFeed(value)) return { __list: importFeed(value, target), ...(value.__next && { __partial: true }) };
  if (!keyOf(value)) return value;
  const key = importEntry(value, target);
  return key ? { __ref: key } : null;
}

/**
 * Stores an entry's metadata. Without a newer ETag in the answer, the known one stays, which may have come as a header.
 */
function importMetadata(entry: Entry, key: string, offered: EntryMetadata, age: AnswerAge): void {
  const held = entry.__metadata?.etag;
  const etag = offered.etag ? age.choose(key, ETAG, offered.etag, held, offered.etag) : held;
  entry.__metadata = etag === offered.etag ? offered : { ...offered, etag };
}

/**
 * Returns the value at an absolute path. A collection yields its keys, and a navigation that was not loaded yields
 * nothing, unlike one that is known to be null.
 */
export function followPath(path: string, cache: EntityCache, findEntry: EntryLookup): unknown {
  const [key, ...names] = segmentsOf(path);
  return followNames(key ? findEntry(key) : cache, names, findEntry);
}

export function followNames(start: unknown, names: readonly string[], findEntry: EntryLookup): unknown {
  let node = start;
  for (const name of names) {
    if (node == null) break;
    node = memberOf(node, name);
    const { __ref, __list, __deferred } = asLink(node);
    if (__ref) node = findEntry(__ref);
    else if (__list || __deferred) node = __list;
  }
  return node;
}

/** Deletes the members that refer to other entries. */
export function removeReferences(entry: Entry): Entry {
  for (const [name, value] of Object.entries(entry)) {
    const { __ref, __list } = asLink(value);
    if (__ref || __list) delete entry[name];
  }
  return entry;
}

/** Takes an entity that no longer exists out of the navigations that led to it. */
export function dropReferences(cache: EntityCache, key: string): void {
  for (const entry of Object.values(cache)) {
    for (const [name, value] of Object.entries(entry)) {
      const { __ref, __list } = asLink(value);
      if (__ref === key) entry[name] = null;
      else if (__list?.includes(key))
        entry[name] = { ...asLink(value), __list: __list.filter((member) => member !== key) };
    }
  }
}

/**
 * Puts copies of the related entries in place of the references, level by level. Once these are seen to lead in a
 * circle, an entry that stands on an earlier level too comes without its own references. Following every way through
 * densely related entries would not end in any useful time.
 */
export function restoreReferences(entry: Entry, findEntry: EntryLookup): Entry {
  const levels = new Map([[keyOf(entry), 0]]);
  const queue = [{ copy: entry, trail: [keyOf(entry)] }];
  let isCircular = false;

  function copyOf(key: string, trail: (string | undefined)[]): Entry | undefined {
    const related = findEntry(key);
    assert(related, `ODataModel inconsistent: ${key} not found!`);
    if (!related) return undefined;

    const copy = deepCopy(related);
    isCircular ||= trail.includes(key);
    if (!levels.has(key)) levels.set(key, trail.length);
    if (isCircular && levels.get(key) !== trail.length) return removeReferences(copy);
    queue.push({ copy, trail: [...trail, key] });
    return copy;
  }

  for (const { copy, trail } of queue) {
    for (const [name, value] of Object.entries(copy)) {
      const { __ref, __list } = asLink(value);
      if (__ref) copy[name] = copyOf(__ref, trail) ?? value;
      else if (__list) copy[name] = { results: __list.flatMap((key) => copyOf(key, trail) ?? []) };
    }
  }
  return entry;
}
