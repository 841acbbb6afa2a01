import { assert } from "../../kit/assert";
import { deepCopy } from "../../kit/objects";
import { uid } from "../../kit/uid";
import type { Property } from "../../platform/odata/serviceMetadata";
import type { Entry } from "../../platform/odata/types";
import type { EntityCache } from "./entityCache";

interface InitialValues {
  _createPropertyValue(typeName: string[]): unknown;
}

/** Makes the key that a created entry has until the service gives it one. */
export function createTemporaryKey(entitySet: string): string {
  return `${entitySet}('${uid()}')`;
}

/** Makes an entry with a member for each property, set to the initial value of its type. */
export function createMembers(model: InitialValues, properties: readonly Property[] = []): Entry {
  return Object.fromEntries(properties.map(({ name, type }) => [name, model._createPropertyValue(type.split("."))]));
}

/** Picks the properties with the given names. Removes those names from the list, and reports the ones that remain. */
export function pickProperties(properties: readonly Property[] = [], names: string[]): Property[] {
  const picked = properties.filter(({ name }) => names.includes(name));
  for (const { name } of picked) names.splice(names.indexOf(name), 1);
  assert(names.length === 0, `No metadata for the following properties found: ${names.join(",")}`);
  return picked;
}

/** Returns the object that is to become a new entry, or a copy of it if it serves as an entry already. */
export function unshared(cache: EntityCache, entry: Entry): Entry {
  return Object.values(cache).includes(entry) ? deepCopy(entry) : entry;
}
