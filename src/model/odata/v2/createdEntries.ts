import { assert } from "../../../kit/assert";
import { log } from "../../../kit/log";
import type { EntityType } from "../../../platform/odata/serviceMetadata";
import type { Entry } from "../../../platform/odata/types";
import type Context from "../../Context";
import { lastSegmentOf } from "../../paths";
import { createMembers, createTemporaryKey, pickProperties, unshared } from "../newEntries";
import { withoutQuery } from "../urls";
import type { CreatedMetadata } from "./changes/payloads";
import type ODataModel from "./ODataModel";
import { buildRequest, type ChangeParameters, createDraft, type Draft } from "./operations";

export interface EntryParameters extends ChangeParameters {
  /** The names of the properties to create, or the object that is to become the entry. All properties by default. */
  properties?: string[] | Entry | null;
  /** Receives the context once the metadata is loaded. Without it, the metadata must be there already. */
  created?: (context?: Context) => void;
}

export function createEntry(model: ODataModel, path: string, parameters?: EntryParameters): Context | undefined {
  const { properties, created } = parameters ?? {};
  const draft = createDraft(model, "POST", parameters);
  draft.batchGroupId ||= model.sDefaultChangeBatchGroup;
  const create = () => addEntry(model, model.resolve(path, draft.context) ?? `/${path}`, properties, draft);

  if (created) model._oTransport.whenReady(() => created(create()));
  else if (model.oMetadata.isLoaded()) return create();
  else log.error("Tried to use createEntry without created-callback, before metadata is available!");
  return undefined;
}

function addEntry(
  model: ODataModel,
  path: string,
  properties: EntryParameters["properties"],
  draft: Draft,
): Context | undefined {
  const collection = withoutQuery(path);
  const type = model.oMetadata._getEntityTypeByPath(collection);
  assert(type, `No Metadata for collection ${path} found`);
  if (!type) return undefined;

  const key = createTemporaryKey(entitySetOf(model, collection));
  const uri = `${model.sServiceUrl}/${key}`;
  const metadata: CreatedMetadata = { type: type.entityType, uri, created: { key: collection.slice(1) } };
  const entry = (model.oData[key] = createValues(model, type, properties));
  entry.__metadata = metadata;

  const context = model.getContext(`/${key}`);
  model._oChanges.create(key, context, buildRequest(model, collection, { ...draft, data: entry }), draft);
  return context;
}

/** Names the entity set for a temporary key. A key is one segment, so a navigation path will not do. */
function entitySetOf(model: ODataModel, collection: string): string {
  const name = lastSegmentOf(collection);
  return collection === `/${name}` ? name : (model.oMetadata._getEntitySetByPath(collection)?.name ?? name);
}

function createValues(model: ODataModel, type: EntityType, properties: EntryParameters["properties"]): Entry {
  const declared = model.oMetadata._getProperties(type);
  if (Array.isArray(properties)) return createMembers(model, pickProperties(declared, properties));
  return properties ? unshared(model.oData, properties) : createMembers(model, declared);
}
