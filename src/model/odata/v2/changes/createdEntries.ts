import { assert } from "../../../../kit/assert";
import { log } from "../../../../kit/log";
import { isObject } from "../../../../kit/objects";
import type { EntityType } from "../../../../platform/odata/serviceMetadata";
import type { Entry, ODataResponse } from "../../../../platform/odata/types";
import type Context from "../../../Context";
import { lastSegmentOf } from "../../../paths";
import { valueAt } from "../../conflicts";
import { createMembers, createTemporaryKey, pickProperties, unshared } from "../../newEntries";
import { withoutQuery } from "../../urls";
import { type Change, isUnderWay } from "./ledger";
import type { CreatedMetadata } from "./payloads";
import { queueEditsSince, trackChange } from "./editQueuing";
import { whenMetadataLoaded } from "../metadataLoading";
import type ODataModel from "../ODataModel";
import { buildRequest, type ChangeParameters, createDraft, type Draft, queueRequest } from "../operations";
import { dropEntity } from "./pendingChanges";
import { sendImmediateChanges } from "../transport/requestQueue";
import type { ModelRequest } from "../transport/requests";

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

  if (created) whenMetadataLoaded(model, () => created(create()));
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
  const request = { ...buildRequest(model, collection, { ...draft, data: entry }), key, context };
  model._oChanges.ledger.orders.set(context, {
    ...draft,
    requestUri: request.requestUri,
    headers: { ...request.headers },
  });
  trackChange(model, key, queueRequest(model, request, draft));
  sendImmediateChanges(model);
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

/** Drops a created entry that is not saved yet. Ignores any other context. */
export function deleteCreatedEntry(model: ODataModel, context?: Context | null): void {
  const key = model._getKey(context);
  if (key && context && model._oChanges.ledger.orders.has(context)) dropEntity(model, key);
}

/**
 * Moves the context of a created entry that was saved to the service's entry, and with it everything bound to it.
 * The edits that were made while the POST was under way become a pending change of that entry.
 */
export function adoptServiceKey(model: ODataModel, context: Context, creation: Change, key: string | undefined): void {
  const { key: temporaryKey, madeAt } = creation;
  const { edits, ledger } = model._oChanges;
  const laterEdits = edits.of(temporaryKey).filter((edit) => edit.madeAt > madeAt);
  const followers = ledger.getChanges(temporaryKey).filter((change) => change.request?.context && isUnderWay(change));
  ledger.orders.delete(context);
  dropEntity(model, temporaryKey);
  if (!key || !model._oCache.get(key)) {
    for (const { request } of followers) if (request) request._aborted = true;
    return;
  }

  model._redirectContext(context, key);
  model.checkMessages();
  for (const edit of laterEdits) edits.add(key, edit);
  for (const follower of followers) turnIntoMerge(model, follower, key, madeAt);
  queueEditsSince(model, key, madeAt);
}

/** Makes a POST that has waited for the successful one a MERGE of what was edited since. */
function turnIntoMerge(model: ODataModel, change: Change, key: string, since: number): void {
  const { request, values: all = {} } = change;
  if (!request) return;
  const entity = model._oCache.get(key);
  const later = change.edits?.filter(({ madeAt }) => madeAt > since) ?? [];
  const edits = later.map((edit) => ({ ...edit, base: valueAt(entity, edit.names) }));
  const values = Object.fromEntries(edits.map(({ names: [name] }) => [name, all[name]]));
  const merge = model._processChange(key, { ...values, __metadata: model.oData[key].__metadata });
  Object.assign(request, merge, { key, context: undefined });
  Object.assign(change, { edits, values, eTag: merge.headers["If-Match"] });
  model._oChanges.ledger.move(change, key);
}

/** Returns the entry that was sent, at its new address, for a service that answers a creation with nothing but that. */
export function entryAtLocation(model: ODataModel, { data }: ModelRequest, response: ODataResponse): Entry {
  const sent: Entry = isObject(data) ? data : {};
  const [uri, etag] = ["location", "etag"].map((name) => model._getHeader(name, response.headers));
  return { ...sent, __metadata: { type: sent.__metadata?.type, uri, etag } };
}
