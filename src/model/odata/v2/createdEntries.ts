import { assert } from "../../../kit/assert";
import type { Entry } from "../../../platform/odata/types";
import { lastSegmentOf } from "../../paths";
import type { EntityCache } from "../entityCache";
import { createMembers, createTemporaryKey, pickProperties, unshared } from "../newEntries";
import type ODataMetadata from "../ODataMetadata";
import type { CreatedMetadata } from "./changes/payloads";

/** The model that a new entry is made for. */
export interface EntryOwner {
  readonly sServiceUrl: string;
  readonly oMetadata: ODataMetadata;
  readonly oData: EntityCache;
  _createPropertyValue(typeName: string[]): unknown;
}

/** Puts a new entry of a collection into the cache, under a temporary key. */
export function makeEntry(
  owner: EntryOwner,
  collection: string,
  given?: string[] | Entry | null,
): { key: string; entry: Entry } | undefined {
  const { oMetadata, oData, sServiceUrl } = owner;
  const type = oMetadata._getEntityTypeByPath(collection);
  assert(type, `No Metadata for collection ${collection} found`);
  if (!type) return undefined;

  // A key is one segment, so a navigation path will not do.
  const name = lastSegmentOf(collection);
  const entitySet = collection === `/${name}` ? undefined : oMetadata._getEntitySetByPath(collection)?.name;
  const key = createTemporaryKey(entitySet ?? name);
  const uri = `${sServiceUrl}/${key}`;
  const metadata: CreatedMetadata = { type: type.entityType, uri, created: { key: collection.slice(1) } };

  const declared = oMetadata._getProperties(type);
  const names = Array.isArray(given) ? pickProperties(declared, given) : declared;
  const entry = given && !Array.isArray(given) ? unshared(oData, given) : createMembers(owner, names);
  entry.__metadata = metadata;
  oData[key] = entry;
  return { key, entry };
}
