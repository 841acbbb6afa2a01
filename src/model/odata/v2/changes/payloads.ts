import { deepCopy, getOwn, isObject } from "../../../../kit/objects";
import { uid } from "../../../../kit/uid";
import { readText } from "../../../../platform/odata/json";
import type { Entry, EntryMetadata } from "../../../../platform/odata/types";
import { memberOf } from "../../../paths";
import { asLink, removeReferences } from "../../entityCache";
import type ODataMetadata from "../../ODataMetadata";

/** Where the two-way changes of an entity type are queued. */
export interface ChangeGroup {
  batchGroupId?: string;
  changeSetId?: string;
  /** Gives every change request a change set of its own. */
  single?: boolean;
}

/** By entity type name, without the namespace. "*" stands for all other types. */
export type ChangeGroups = Record<string, ChangeGroup>;

export interface CreatedMetadata extends EntryMetadata {
  /** Marks an entry that the service does not know yet. The key is the path of its collection. */
  created?: { key: string };
}

/** Finds the group for the changes of an entity type, with a change set of its own if each is to have one. */
export function findGroup(groups: ChangeGroups, typeName: string | undefined): Omit<ChangeGroup, "single"> {
  const { batchGroupId, changeSetId, single } = (typeName && getOwn(groups, typeName)) || groups["*"] || {};
  return { batchGroupId, changeSetId: single ? uid() : changeSetId };
}

/** Returns the collection that an entry is to be created in, as long as it is not saved. */
export function collectionToJoin(entry: Entry | undefined): string | undefined {
  const metadata: CreatedMetadata | undefined = entry?.__metadata;
  return metadata?.created?.key;
}

/** Returns a payload without the mark of a created entry. The entry keeps it, since it may have to be sent again. */
export function withoutCreatedMark(payload: unknown): unknown {
  const metadata = memberOf(payload, "__metadata");
  if (!isObject(payload) || !isObject(metadata) || !metadata.created) return payload;
  const { created: _created, ...rest } = metadata;
  return { ...payload, __metadata: rest };
}

/** Returns what the service is sent of an entry: its own properties, its type and its ETag. */
export function createPayload(metadata: ODataMetadata, key: string, entry: Entry): Entry {
  const { type, etag } = entry.__metadata ?? {};
  const identity = { ...(type && { type }), ...(etag && { etag }) };
  return { ...((type || etag) && { __metadata: identity }), ...copyValues(metadata, key, entry) };
}

/** Returns a copy of the entity's own properties: no metadata, and nothing that leads to other entities. */
export function copyValues(metadata: ODataMetadata, key: string, entry: Entry): Entry {
  const type = metadata._getEntityTypeByPath(key);
  const leftOut = ["__metadata", ...(type ? metadata._getNavigationPropertyNames(type) : [])];
  const members = Object.entries(entry).filter(([name, value]) => !leftOut.includes(name) && !asLink(value).__deferred);
  return removeReferences(deepCopy(Object.fromEntries(members)));
}

/**
 * Returns the entity's own properties in an application's payload, as the cache would hold them once they are read
 * back.
 */
export function readValues(metadata: ODataMetadata, key: string, payload: Entry): Entry {
  const type = metadata._getEntityTypeByPath(key);
  const given = Object.entries(copyValues(metadata, key, payload)).filter(([, value]) => value !== undefined);
  const read = (name: string, value: unknown) =>
    typeof value === "string" ? readText(value, type && metadata._getPropertyMetadata(type, name)?.type) : value;
  return Object.fromEntries(given.map(([name, value]) => [name, read(name, value)]));
}
