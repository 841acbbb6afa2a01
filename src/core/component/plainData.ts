import { getOwn, isPlainObject } from "../../kit/objects";

type Members = Record<string, unknown>;

/**
 * Merges plain data into a new object, later sources over earlier ones: objects key by key, lists position by position.
 * Absent values change nothing, and the key "__proto__" is skipped.
 */
export function deepMerge<Data extends object>(...sources: (Data | null | undefined)[]): Data {
  const merged = {};
  for (const source of sources) mergeInto(merged, source ?? {});
  return merged as Data;
}

function mergeInto(target: object, source: object): object {
  const members = target as Members;
  for (const [key, value] of Object.entries(source)) {
    if (value !== undefined && key !== "__proto__") members[key] = mergeValue(getOwn(members, key), value);
  }
  return target;
}

function mergeValue(present: unknown, value: unknown): unknown {
  if (Array.isArray(value)) return mergeInto(Array.isArray(present) ? present : [], value);
  return isPlainObject(value) ? mergeInto(isPlainObject(present) ? present : {}, value) : value;
}
