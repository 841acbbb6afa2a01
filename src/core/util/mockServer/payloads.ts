import { isFeed } from "../../../model/odata/entityCache";
import { lastSegmentOf, memberOf } from "../../../model/paths";
import type { Entry } from "../../../platform/odata/types";
import { isEntry } from "../../../platform/odata/values";
import { readAddress, readSegment, writeAddress } from "./keys";
import { ERROR_MESSAGES, refuse } from "./refusal";
import type { Collection, Navigation } from "./schema";
import { type Entity, referenceTo, type Store } from "./store";

/** Returns an entry without its navigations. Of its `__metadata` only the type stays, which may be a derived one. */
export function ownValues({ type }: Collection, { __metadata, ...members }: Entry): Entry {
  const values = Object.entries(members).filter(([name]) => !type.findNavigation(name));
  return { ...(__metadata?.type && { __metadata: { type: __metadata.type } }), ...Object.fromEntries(values) };
}

/** Returns the own values of an entry below a navigation, with the foreign key that refers to the source. */
export function relatedValues(source: Entity, { target, foreignKey }: Navigation, entry: Entry): Entry {
  return { ...ownValues(target, entry), ...(foreignKey?.isAtSource === false && referenceTo(source, foreignKey)) };
}

/** Links an entity with what the entry holds in its navigation properties, and creates those that do not exist. */
export function storeNested(store: Store, entity: Entity, entry: Entry): void {
  for (const navigation of entity.collection.navigations.values()) {
    for (const nested of entriesIn(memberOf(entry, navigation.name))) {
      const target = findOrInsert(store, entity, navigation, nested);
      if (!target) continue;
      store.link(entity, navigation, target);
      storeNested(store, target, nested);
    }
  }
}

/** Finds the entity of a URI that ends in a key. */
export function findByUri(store: Store, collection: Collection, uri: unknown): Entity | undefined {
  const { predicate } = readSegment(typeof uri === "string" ? decodeURIComponent(lastSegmentOf(uri)) : "");
  return predicate ? store.find(readAddress(collection, predicate)) : undefined;
}

export function entriesIn(value: unknown): Entry[] {
  return (isFeed(value) ? value.results : [value].flat()).filter(isEntry);
}

/**
 * Finds the entity that a nested entry names, or else creates it. Returns nothing for a deferred link without a key.
 */
function findOrInsert(store: Store, source: Entity, navigation: Navigation, entry: Entry): Entity | undefined {
  const { target } = navigation;
  const { __deferred, __metadata, ...members } = entry;
  const linked = findByUri(store, target, memberOf(__deferred ?? __metadata, "uri"));
  if (linked || __deferred) return linked;
  if (__metadata?.uri && Object.keys(members).length === 0) {
    refuse(404, ERROR_MESSAGES.RESOURCE_NOT_FOUND_FOR_SEGMENT, __metadata.uri);
  }
  const values = relatedValues(source, navigation, entry);
  return store.find(writeAddress(target, values)) ?? store.insert(target, values);
}
