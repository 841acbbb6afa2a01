import { getOwn, setOwn } from "../../../../kit/objects";
import { clearDelayedCall, delayedCall } from "../../../../kit/timers";
import type { ErrorCallback } from "../../../../platform/odata/types";
import { type NameSet, spellAsCached } from "../../keys";
import { sendInBatches, sendSingly } from "./groupSending";
import { whenMetadataLoaded } from "../metadataLoading";
import type ODataModel from "../ODataModel";
import { type AbortHandle, type BatchCallback, type ModelRequest, pathOf, type QueuedRequest } from "./requests";

/** What travels in one batch. */
export interface RequestGroup {
  /** The reads. */
  requests: QueuedRequest[];
  /** The other requests, by change set id. */
  changes?: Record<string, QueuedRequest[]>;
  /** The changes that have an entity key, by that key. */
  map?: Record<string, ModelRequest>;
}

/** Groups by batch group id. They leave in the order of a record's keys: whole numbers first, then oldest first. */
export type RequestQueue = Record<string, RequestGroup>;

/** Where requests without a batch group id, or changes without a change set id, are filed. */
const UNNAMED = "undefined";

export function isDeferred(model: ODataModel, batchGroupId: string | undefined): boolean {
  return batchGroupId !== undefined && Object.hasOwn(model.mDeferredBatchGroups, batchGroupId);
}

export function queueOf(model: ODataModel, batchGroupId: string | undefined): RequestQueue {
  return isDeferred(model, batchGroupId) ? model.mDeferredRequests : model.mRequests;
}

/** Queues a request. Returns it, or the earlier change of its entity that has absorbed it. */
export function enqueue(queue: RequestQueue, batchGroupId: string | undefined, record: QueuedRequest): ModelRequest {
  const group = fileUnder(queue, batchGroupId, { requests: [] });
  const { request, changeSetId, ...callbacks } = record;
  if (request.method === "GET") {
    group.requests.push({ request, ...callbacks });
    return request;
  }

  const queued = request.key ? fileUnder((group.map ??= {}), request.key, request) : request;
  if (queued === request) fileUnder((group.changes ??= {}), changeSetId, []).push(record);
  else absorb(queued, request);
  return queued;
}

/** Gives a queued change the payload and the ETag of a later one, which also revives it. */
export function absorb(queued: ModelRequest, later: ModelRequest): ModelRequest {
  if (later.method === "POST") queued.method = "POST";
  delete queued._aborted;
  queued.data = later.data;
  if (later.headers["If-Match"]) queued.headers["If-Match"] = later.headers["If-Match"];
  return queued;
}

/** Gives up an entity's place in a deferred group, so that its edits are submitted behind all that is queued by now. */
export function withdrawPlaceholder(model: ODataModel, batchGroupId: string | undefined, key: string): void {
  const map = getOwn(model.mDeferredRequests, batchGroupId ?? UNNAMED)?.map ?? {};
  if (!getOwn(map, key)?.context) delete map[key];
}

/** Returns what a record holds under an id, after storing `fresh` there if it held nothing. */
function fileUnder<Value>(record: Record<string, Value>, id: string | undefined, fresh: NoInfer<Value>): Value {
  const name = id ?? UNNAMED;
  if (!Object.hasOwn(record, name)) setOwn(record, name, fresh);
  return record[name];
}

/** Runs `build`, which queues a request, once the metadata is there, and never before the caller has returned. */
export function queueWhenReady(model: ODataModel, build: () => ModelRequest | undefined): AbortHandle {
  let request: ModelRequest | undefined;
  let aborted = false;

  function abort(): void {
    aborted = true;
    if (!request) return;
    request._aborted = true;
    request._handle?.abort();
  }

  whenMetadataLoaded(model, () => {
    request = build();
    sendSoon(model);
    if (aborted) abort();
  });
  return { abort };
}

/** Sends the immediate queue when the requests of the present task are all in it. */
export function sendSoon(model: ODataModel): void {
  model.oRequestTimer ??= delayedCall(0, model, () => sendNow(model));
}

/** Sends the immediate queue soon, or at once if there are no batches in which further requests could join it. */
export function sendImmediateChanges(model: ODataModel): void {
  if (model.bUseBatch) sendSoon(model);
  else sendNow(model);
}

function sendNow(model: ODataModel): void {
  model._processRequestQueue(model.mRequests);
}

export function cancelSending(model: ODataModel): void {
  clearDelayedCall(model.oRequestTimer);
  model.oRequestTimer = undefined;
}

/** Sends one group of a queue, or all of them. The callbacks run once per group that had something to send. */
export function sendQueue(
  model: ODataModel,
  queue: RequestQueue,
  batchGroupId?: string,
  success?: BatchCallback,
  error?: ErrorCallback,
): AbortHandle | AbortHandle[] {
  const groupsToSend = () => Object.entries(queue).filter(([id]) => !batchGroupId || id === batchGroupId);
  const waitingKeys = keysWrittenBy(model, Object.entries(model.mRequests));
  if (queue !== model.mDeferredRequests) cancelSending(model);
  else if (keysWrittenBy(model, groupsToSend()).some((key) => waitingKeys.includes(key))) sendNow(model);

  if (model.bUseBatch && model.bRefreshAfterChange) {
    for (const [id, group] of groupsToSend()) addReloads(model, queue, id, group);
  }
  const send = model.bUseBatch ? sendInBatches : sendSingly;
  const handles = groupsToSend().flatMap(([id]) => {
    const group = dequeue(model, queue, id);
    return group ? send(model, changeSetsOf(group), group.requests, success, error) : [];
  });
  return handles.length === 1 ? handles[0] : handles;
}

/** Sends the immediate queue early if a further write to the entity, in that group, would overtake a queued one. */
export function keepWriteOrder(model: ODataModel, batchGroupId: string | undefined, key: string): void {
  if (isDeferred(model, batchGroupId)) return;
  const groups = Object.entries(model.mRequests);
  const position = groups.findIndex(([id]) => id === (batchGroupId ?? UNNAMED));
  if (position >= 0 && keysWrittenBy(model, groups.slice(position + 1)).includes(key)) sendNow(model);
}

function keysWrittenBy(model: ODataModel, groups: [string, RequestGroup][]): string[] {
  const records = groups.flatMap(([, group]) => changeSetsOf(group).flat());
  return records.flatMap(({ request }) => model._oChanges.keyOf(request) ?? []);
}

/** Takes a group out of its queue, so that what callbacks and listeners queue meanwhile starts a new one. */
function dequeue(model: ODataModel, queue: RequestQueue, id: string): RequestGroup | undefined {
  const group = getOwn(queue, id);
  delete queue[id];
  const now = model._oTimeline.tick();
  for (const { request } of group ? changeSetsOf(group).flat() : []) request._dequeuedAt = now;
  return group;
}

function changeSetsOf(group: RequestGroup): QueuedRequest[][] {
  return Object.values(group.changes ?? {});
}

export function collectChanges(model: ODataModel, group: RequestGroup, entities: NameSet, entityTypes: NameSet): void {
  for (const { request } of changeSetsOf(group).flat()) {
    const path = pathOf(model, request);
    if (request.method !== "POST") {
      entities[spellAsCached(model.oData, path.slice(1))] = true;
      continue;
    }
    const typeName = model.oMetadata._getEntityTypeByPath(path)?.entityType;
    if (typeName) entityTypes[typeName] = true;
  }
}

/** Lets the bindings that a group's changes concern put their reads behind those changes. */
function addReloads(model: ODataModel, queue: RequestQueue, id: string, group: RequestGroup): void {
  const entities: NameSet = {};
  const entityTypes: NameSet = {};
  model._collectChangedEntities(group, entities, entityTypes);
  model.bIncludeInCurrentBatch = true;
  model._mLeavingQueue = queue;
  try {
    model._refresh(false, id === UNNAMED ? undefined : id, entities, entityTypes);
  } finally {
    model.bIncludeInCurrentBatch = false;
    model._mLeavingQueue = undefined;
  }
}
