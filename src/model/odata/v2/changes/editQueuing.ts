import { getOwn } from "../../../../kit/objects";
import type { Entry } from "../../../../platform/odata/types";
import { type Change, covers, givenNamesOf, isUnderWay } from "./ledger";
import { collectionToJoin, copyValues } from "./payloads";
import type { Edit } from "./edits";
import { whenMetadataLoaded } from "../metadataLoading";
import type ODataModel from "../ODataModel";
import {
  absorb,
  isDeferred,
  keepWriteOrder,
  queueOf,
  type RequestQueue,
  sendImmediateChanges,
  sendSoon,
} from "../transport/requestQueue";
import type { ModelRequest } from "../transport/requests";

/** Where a change request is queued. */
interface Place {
  queue: RequestQueue;
  batchGroupId?: string;
  changeSetId?: string;
}

/** Queues a request for an edit that has just been made. */
export function queueNewEdit(model: ODataModel, key: string, edit: Edit): void {
  function queue(): void {
    // The request for a later edit takes this one along.
    if (model._oChanges.edits.of(key).at(-1)?.madeAt === edit.madeAt) queueEdits(model, key);
    sendImmediateChanges(model);
  }

  // An `update` is queued only after its caller has returned, and must stay ahead of this edit.
  const followsUpdate = model._oChanges.ledger.getChanges(key).some(({ request }) => !request);
  if (followsUpdate && placeOf(model, key).queue === model.mRequests) whenMetadataLoaded(model, queue);
  else queue();
}

/** Gives their values to the requests of a deferred group, or of every one, that is about to leave. */
export function queueSubmittedEdits(model: ODataModel, batchGroupId?: string, merge?: boolean): void {
  for (const key of Object.keys(model.mChangedEntities)) {
    const isUnsent = isToBeCreated(model, key) || unsentEditsOf(model, key).length > 0;
    const place = isUnsent && findDeferredPlace(model, key, batchGroupId);
    if (place) queueValues(model, key, place, merge);
  }
}

/** Queues the edits that were held back while a created entry was being saved, unless they were submitted meanwhile. */
export function queueEditsSince(model: ODataModel, key: string, moment: number): void {
  if (!unsentEditsOf(model, key).some(({ madeAt }) => madeAt > moment)) return;
  queueEdits(model, key);
  sendSoon(model);
}

/**
 * Queues a request for the edits of an entity. In a deferred group that is a placeholder, which keeps the entity's place
 * in line and gets its values when it is submitted. While a created entry is being saved, its edits wait for the outcome.
 */
function queueEdits(model: ODataModel, key: string): void {
  const copy = getOwn(model.mChangedEntities, key);
  if (!copy || isBeingCreated(model, key)) return;
  const place = placeOf(model, key);
  keepWriteOrder(model, place.batchGroupId, key);
  if (place.queue === model.mRequests || collectionToJoin(copy)) queueValues(model, key, place);
  else trackChange(model, key, queueChange(model, key, { __metadata: copy.__metadata }, place));
}

/** Tells whether an entry still needs a POST. */
function isToBeCreated(model: ODataModel, key: string): boolean {
  return !!collectionToJoin(getOwn(model.mChangedEntities, key)) && !isBeingCreated(model, key);
}

function isBeingCreated(model: ODataModel, key: string): boolean {
  return model._oChanges.ledger.getChanges(key).some((change) => change.request?.context && isUnderWay(change));
}

/** Finds the group for an entity's edits: the deferred group that it was created for, else that of its type. */
function placeOf(model: ODataModel, key: string): Place {
  const order = model._oChanges.ledger.orders.get(model.getContext(`/${key}`));
  const { batchGroupId, changeSetId } =
    order && isDeferred(model, order.batchGroupId) ? order : model._resolveGroup(key);
  return { queue: queueOf(model, batchGroupId), batchGroupId, changeSetId };
}

function queueValues(model: ODataModel, key: string, place: Place, merge?: boolean): void {
  const entry = entryToSend(model, key, merge);
  const change = trackChange(model, key, queueChange(model, key, entry, place, merge));
  change.values = copyValues(model.oMetadata, key, entry);
  change.edits = model._oChanges.edits.of(key).filter((edit) => covers(change, edit));
}

/**
 * Returns the pending copy, without the values that would undo a change of somebody else, which are those that its ETag
 * does not vouch for, or another open write: those that it changes, unless the user has edited them since. A PUT cannot
 * leave anything out, and repeats the other write's values instead.
 */
function entryToSend(model: ODataModel, key: string, merge?: boolean): Entry {
  const entry = { ...model.mChangedEntities[key] };
  if (collectionToJoin(entry)) return entry;
  const edits = model._oChanges.edits.of(key);
  const isSafe = (name: string) =>
    name === "__metadata" || edits.some(({ names }) => names[0] === name) || model._oCache.isCovered(key, name);
  if (merge !== false) for (const name of Object.keys(entry)) if (!isSafe(name)) delete entry[name];
  for (const write of model._oChanges.ledger.getWrites(key)) {
    const stands = (edit: Edit) => write.kind === "edits" || !covers(write, edit);
    for (const name of givenNamesOf(write)) {
      if (edits.some((edit) => edit.names[0] === name && stands(edit))) continue;
      if (merge === false) entry[name] = write.values?.[name];
      else delete entry[name];
    }
  }
  return entry;
}

/** Queues a write and returns the queued request. A created entry has only one POST, which takes the new values. */
function queueChange(model: ODataModel, key: string, entry: Entry, place: Place, merge?: boolean): ModelRequest {
  const request = model._processChange(key, entry, merge);
  const { queue, batchGroupId, changeSetId } = place;
  if (!collectionToJoin(entry)) {
    if (queue === model.mDeferredRequests) request.key = key;
    return model._pushToRequestQueue(queue, batchGroupId, changeSetId, request);
  }

  const queued = model._oChanges.ledger
    .getChanges(key)
    .find((change) => change.request?.context && !isUnderWay(change));
  if (queued?.request) return absorb(queued.request, request);
  const context = model.getContext(`/${key}`);
  const { requestUri = request.requestUri, headers, success, error } = model._oChanges.ledger.orders.get(context) ?? {};
  Object.assign(request, { key, context, requestUri, headers: { ...headers, ...request.headers } });
  // If an earlier attempt succeeds after all, this request only changes the entity, which is no news for the creator.
  return model._pushToRequestQueue(
    queue,
    batchGroupId,
    changeSetId,
    request,
    (...answer) => request.context && success?.(...answer),
    (...failure) => request.context && error?.(...failure),
  );
}

/**
 * Notes a queued request for the edits of an entity. The entity's handle withdraws what is still queued. A request that
 * has left is beyond recall: disowning its answer would hide what the service holds.
 */
export function trackChange(model: ODataModel, key: string, request: ModelRequest): Change {
  const ledger = model._oChanges.ledger;
  const details = { madeAt: model._oTimeline.tick(), eTag: request.headers["If-Match"] };
  const change = ledger.find(request) ?? ledger.open({ key, kind: "edits", ...details });
  ledger.attach(Object.assign(change, details), request);
  model.mChangeHandles[key] = {
    abort() {
      for (const open of ledger.getChanges(key)) {
        if (open.kind === "edits" && open.request && !isUnderWay(open)) open.request._aborted = true;
      }
    },
  };
  return change;
}

/**
 * Returns the edits that no request on its way carries, and that no `update` or `remove` is about to make pointless.
 */
function unsentEditsOf(model: ODataModel, key: string): Edit[] {
  const writes = model._oChanges.ledger.getWrites(key).filter((write) => write.kind !== "edits" || isUnderWay(write));
  return model._oChanges.edits.of(key).filter((edit) => !writes.some((write) => covers(write, edit)));
}

/**
 * Finds an entity's place in the submitted group, or in any deferred one. A placeholder keeps its group even if the
 * groups were changed since.
 */
function findDeferredPlace(model: ODataModel, key: string, submitted?: string): Place | undefined {
  const queue = model.mDeferredRequests;
  const isSubmitted = (id?: string) => !submitted || id === submitted;
  for (const [batchGroupId, { map = {} }] of Object.entries(queue)) {
    const waiting = getOwn(map, key);
    if (waiting && !waiting._aborted && isSubmitted(batchGroupId)) return { queue, batchGroupId };
  }
  const place = placeOf(model, key);
  return place.queue === queue && isSubmitted(place.batchGroupId) ? place : undefined;
}
