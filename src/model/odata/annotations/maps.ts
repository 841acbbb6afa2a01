import { getOwn, isObject } from "../../../kit/objects";
import { memberOf } from "../../paths";

/** Numbers, flags and dates stay the texts of the document. */
export type AnnotationValue = string | AnnotationValue[] | AnnotationMap;

export interface AnnotationMap {
  [key: string]: AnnotationValue;
}

/**
 * What annotation documents say about a service. The qualified name of a type, container or schema leads to its
 * annotations by term. "propertyAnnotations" and "EntityContainer" have one more level, for the members of these.
 * The other fixed keys are "annotationReferences", "aliasDefinitions", "termDefinitions", "propertyExtensions" and
 * "expand".
 */
export type ServiceAnnotations = Record<string, AnnotationMap>;

export function isMap(value: unknown): value is AnnotationMap {
  return isObject(value) && !Array.isArray(value);
}

/** Stores a value under a key from a document. "__proto__" is left out: it is no name, and unsafe for every reader. */
export function put<Value>(map: Record<string, Value>, key: string, value: Value): void {
  if (key !== "__proto__") map[key] = value;
}

/** Returns the map at the end of some keys. It is created if need be, and so are the maps on the way. */
export function ensureMap(root: AnnotationMap, ...keys: string[]): AnnotationMap {
  return keys.reduce((map, key) => {
    const present = getOwn(map, key);
    const inner = isMap(present) ? present : {};
    put(map, key, inner);
    return inner;
  }, root);
}

/** Returns the value at the end of some keys, following own members only. */
export function valueAt(root: unknown, ...keys: string[]): unknown {
  return keys.reduce(memberOf, root);
}

/** Merges maps by key and lists by position; otherwise the source wins. The target shares nothing with the source. */
export function mergeInto(target: AnnotationMap, source: AnnotationMap): void {
  for (const [key, value] of Object.entries(source)) put(target, key, merge(getOwn(target, key), value));
}

function merge(earlier: AnnotationValue | undefined, later: AnnotationValue): AnnotationValue {
  if (Array.isArray(later)) {
    const list = Array.isArray(earlier) ? earlier : [];
    return [...later.map((item, position) => merge(list[position], item)), ...list.slice(later.length)];
  }
  if (!isMap(later)) return later;
  const map = isMap(earlier) ? earlier : {};
  mergeInto(map, later);
  return map;
}
