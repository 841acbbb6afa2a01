import type { Entry } from "../../platform/odata/types";
import { memberOf } from "../paths";
import { type Cache, NO_STATE } from "./cache";

/** A value that the user or a caller has given to a property. The names lead to it from its entity. */
export interface GivenValue {
  readonly names: readonly string[];
  readonly value: unknown;
  /** What it replaces: the service's value as the user saw it then, or as the model itself has saved it since. */
  base?: unknown;
  /** What was sent in its place before. The service may have taken it, although the answer got lost. */
  attempts?: readonly unknown[];
}

/**
 * Compares what was given with the entity as the service has it now. "changed" is a conflict: somebody else has written
 * to the same property. It is "unknown" whether they have if it was not read since the entity got its present ETag.
 */
export function compareWithService(
  cache: Cache,
  key: string,
  entry: Entry | undefined,
  given: readonly GivenValue[],
): "unchanged" | "changed" | "unknown" {
  const isReplaced = ({ names, value, base, attempts = [] }: GivenValue) => {
    const present = valueAt(entry, names);
    const known = [base, value, ...attempts];
    return base !== undefined && !known.some((each) => cache.isStill(key, names, each, present));
  };
  if (given.some(isReplaced)) return "changed";
  return !cache.eTagOf(key) || given.every(({ names }) => cache.isCovered(key, names[0])) ? "unchanged" : "unknown";
}

/** Returns the ETag for a new edit, with which the service takes it only if the property still has the value it replaces. */
export function eTagForEdit(cache: Cache, key: string, entry: Entry | undefined, edit: GivenValue): string | undefined {
  if (compareWithService(cache, key, entry, [edit]) === "changed") return cache.eTagOf(key) && NO_STATE;
  return cache.eTagBehind(key, edit.names.slice(0, 1));
}

/**
 * Returns the ETag for edits that were made over the ETag `held`. They take the present one over only if they hold for
 * that state too. Else the service will report the conflict, even if the entity had no ETag at the time.
 */
export function eTagForEdits(
  cache: Cache,
  key: string,
  entry: Entry | undefined,
  edits: readonly GivenValue[],
  held: string | undefined,
): string | undefined {
  const present = cache.eTagOf(key);
  if (compareWithService(cache, key, entry, edits) === "unchanged") return present;
  return held ?? (present && NO_STATE);
}

/**
 * Tells whether the service has refused edits for their ETag, and nothing has been read since that shows what it has in
 * their place. Whoever gives such edits up has to read the entity, or its outdated values would come back.
 */
export function isRefusalUnexplained(
  cache: Cache,
  key: string,
  eTag: string | undefined,
  edits: readonly GivenValue[],
): boolean {
  return !!eTag && cache.isSpent(key, eTag) && !edits.every(({ names }) => cache.isCovered(key, names[0]));
}

export function valueAt(entry: Entry | undefined, names: readonly string[]): unknown {
  return names.reduce<unknown>((node, name) => memberOf(node, name), entry);
}
