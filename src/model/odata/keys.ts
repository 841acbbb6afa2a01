import { assert } from "../../kit/assert";
import { getOwn } from "../../kit/objects";
import { encodeComponent } from "../../platform/encoding";
import type { EntityType } from "../../platform/odata/serviceMetadata";
import Context from "../Context";
import { lastSegmentOf, memberOf } from "../paths";
import type ODataMetadata from "./ODataMetadata";
import ODataUtils from "./ODataUtils";

/** A set of entity keys, or of qualified entity type names, in the form that bindings are given. */
export type NameSet = Record<string, boolean>;

export function isIn(names: NameSet | null | undefined, name: string | undefined): boolean {
  return !!names && name !== undefined && Object.hasOwn(names, name);
}

/** Returns the key of a context or an entry, such as Products(1), in the service's own encoding. */
export function keyOf(object: unknown): string | undefined {
  if (object instanceof Context) return object.getPath().slice(1);
  const uri = memberOf(memberOf(object, "__metadata"), "uri");
  return uri && typeof uri === "string" ? lastSegmentOf(uri) : undefined;
}

/** Returns a key as the cache spells it. An application may percent-encode other characters than the service does. */
export function spellAsCached(cache: object, key: string): string {
  if (Object.hasOwn(cache, key) || !key.includes("'")) return key;
  const wanted = decodeKey(key);
  return Object.keys(cache).find((cached) => decodeKey(cached) === wanted) ?? key;
}

function decodeKey(key: string): string {
  try {
    return decodeURIComponent(key);
  } catch {
    return key;
  }
}

/** Returns the entity type at a binding's resolved path. A path that leads to none is reported. */
export function expectEntityType(metadata: ODataMetadata, path: string | undefined): EntityType | undefined {
  if (!path) return undefined;
  const type = metadata._getEntityTypeByPath(path);
  assert(type, `EntityType for path ${path} could not be found!`);
  return type;
}

/** Returns the key of the entity with these values; undefined when the metadata does not know the collection. */
export function writeKey(
  metadata: ODataMetadata,
  collection: string,
  values: Record<string, unknown>,
  encode: (literal: string) => string = encodeComponent,
): string | undefined {
  const type = metadata._getEntityTypeByPath(collection);
  assert(type, `Could not find entity type of collection "${collection}" in service metadata!`);
  if (!type) return undefined;

  const names = metadata._getKeyNames(type);
  const predicates = names.map((name) => {
    assert(Object.hasOwn(values, name), `Key property "${name}" is missing in object!`);
    const edmType = metadata._getPropertyMetadata(type, name)?.type;
    const literal = encode(ODataUtils.formatValue(getOwn(values, name), edmType));
    return names.length > 1 ? `${name}=${literal}` : literal;
  });
  return `${collection}(${predicates.join(",")})`;
}
