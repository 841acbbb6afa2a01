/*
 * Builds the state that a mock server answers from: the parsed metadata, the collections it
 * declares and a store filled from one JSON file per collection. Metadata comes first, because the
 * collections give both the file names and the types for reading them. Missing metadata ends the
 * loading, whereas a bad file or entry costs only itself.
 */
import { syncGetText } from "../../../kit/http";
import { log } from "../../../kit/log";
import { withTrailingSlash } from "../../../model/paths";
import { messageOf } from "../../../platform/errors";
import { INVALID_METADATA, readEdmx } from "../../../platform/odata/edmx";
import { readJson } from "../../../platform/odata/json";
import type { ServiceMetadata } from "../../../platform/odata/serviceMetadata";
import type { Entry } from "../../../platform/odata/types";
import { entriesIn, ownValues, storeNested } from "./payloads";
import { type Collection, readCollections } from "./schema";
import { Store } from "./store";

/** A service's description and its present data. */
export interface Simulation {
  metadataText: string;
  metadata: ServiceMetadata;
  collections: Map<string, Collection>;
  store: Store;
}

/** Loads metadata and mock data, and logs and skips what cannot be loaded. Returns nothing without the metadata. */
export function loadSimulation(metadataUrl: string | undefined, mockDataUrl?: string): Simulation | undefined {
  const simulation = attempt(`the metadata ${metadataUrl}`, () => loadMetadata(metadataUrl));
  if (simulation && mockDataUrl) loadMockData(simulation, withTrailingSlash(mockDataUrl));
  return simulation;
}

function loadMetadata(url: string | undefined): Simulation {
  if (!url) throw new Error("No URL");
  const result = syncGetText(url);
  if (!result.success) throw result.error;
  const metadata = readEdmx(result.data);
  // Text can be read without describing a service, so this is checked apart from parsing.
  if (!metadata.dataServices) throw new Error(INVALID_METADATA);
  return { metadataText: result.data, metadata, collections: readCollections(metadata), store: new Store() };
}

/** Fills the store. Nested entries come last, since a file of their own may describe them in full. */
function loadMockData({ collections, store }: Simulation, folder: string): void {
  // The first pass inserts entries without their navigations and remembers the source entry beside
  // the new entity. An entry that fails is dropped here and so takes no part in the second pass.
  const inserted = [...collections.values()].flatMap((collection) => {
    const url = `${folder}${collection.name}.json`;
    const entries = attempt(url, () => loadEntries(url, collection)) ?? [];
    const insert = (entry: Entry) => ({ url, entry, entity: store.insert(collection, ownValues(collection, entry)) });
    return entries.flatMap((entry) => attempt(`an entry of ${url}`, () => insert(entry)) ?? []);
  });
  for (const { url, entry, entity } of inserted) attempt(`an entry of ${url}`, () => storeNested(store, entity, entry));
}

function loadEntries(url: string, { name, type }: Collection): Entry[] {
  const result = syncGetText(url);
  // The collection's type guides the conversion of the JSON values.
  if (result.success) return entriesIn(readJson(result.data, { uri: url, kind: "entries", type }));
  // A collection without a file is merely empty, hence a warning and not an error.
  log.warning(`MockServer: no mock data for ${name} at ${url}`);
  return [];
}

function attempt<Result>(subject: string, load: () => Result): Result | undefined {
  try {
    return load();
  } catch (error) {
    log.error(`MockServer: could not load ${subject}: ${messageOf(error)}`);
    return undefined;
  }
}
