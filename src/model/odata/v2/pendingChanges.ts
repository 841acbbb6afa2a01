import { log } from "../../../kit/log";
import { deepCopy, extend, getOwn, isObject } from "../../../kit/objects";
import type { Entry, ErrorCallback, ODataResponse } from "../../../platform/odata/types";
import type Context from "../../Context";
import { memberOf, segmentsOf } from "../../paths";
import { keyOf, type NameSet } from "../keys";
import type { Change, Edit } from "./changeLedger";
import { collectionToJoin, copyValues } from "./changeRequests";
import { whenMetadataLoaded } from "./metadataLoading";
import type ODataModel from "./ODataModel";
import { absorb, isDeferred, queueOf, sendSoon } from "./requestQueue";
import type { AbortHandle, BatchCallback, ModelRequest } from "./requests";

export interface SubmitParameters {
  /** A deferred batch group; all of them by default. */
  batchGroupId?: string;
  /** False sends a change that has to be queued anew, after a failure, with PUT. */
  merge?: boolean;
  /** Runs for each batch that was answered, even if the service refused some of its parts. */
  success?: BatchCallback;
  error?: ErrorCallback;
}

/** Records an edit on a copy of the entity that encloses the property, and queues a request for that entity. */
export function setProperty(
  model: ODataModel,
  path: string,
  value: unknown,
  context?: Context | null,
  asyncUpdate?: boolean,
): boolean {
  const resolved = model.resolve(path, context);
  if (!resolved) {
    log.warning(`${model} - TwoWay binding: path '${path}' not resolvable!`);
    return false;
  }
  const target = findTarget(model, resolved);
  if (!target) return false;

  const { key, names } = target;
  const edit = { names, value };
  applyEdit(model, key, edit);
  const creation = model._oLedger.getCreation(key);
  if (creation?.request._dequeued) creation.laterEdits.push(edit);
  else queueEdits(model, key);

  sendImmediateChanges(model);
  model.checkUpdate(false, asyncUpdate, { [key]: true });
  return true;
}

/** The innermost entity on the way to a property, and the names that lead from it to that property. */
function findTarget(model: ODataModel, path: string): { key: string; names: string[] } | undefined {
  const segments = segmentsOf(path);
  const objectAt = (depth: number) => model._getObject(`/${segments.slice(0, depth).join("/")}`);
  if (segments.includes("__proto__") || !isObject(objectAt(segments.length - 1))) return undefined;

  for (let depth = segments.length - 1; depth > 0; depth--) {
    const key = keyOf(objectAt(depth));
    if (key && model._getEntry(key)) return { key, names: segments.slice(depth) };
  }
  return undefined;
}

export function applyEdit(model: ODataModel, key: string, { names, value }: Edit): void {
  let holder: Entry = (model.mChangedEntities[key] = getOwn(model.mChangedEntities, key) ?? deepCopy(model.oData[key]));
  for (const name of names.slice(0, -1)) {
    const member = memberOf(holder, name);
    holder = holder[name] = isObject(member) ? member : {};
  }
  holder[names[names.length - 1]] = value;
  model._oLedger.countEdit(key);
}

/** In a deferred group a placeholder keeps the entity's place in line, and gets its values when it is submitted. */
export function queueEdits(model: ODataModel, key: string): void {
  const copy = model.mChangedEntities[key];
  const waits = isDeferred(model, model._resolveGroup(key).batchGroupId) && !collectionToJoin(copy);
  if (waits) trackChange(model, key, queueChange(model, key, { __metadata: copy.__metadata }));
  else queueValues(model, key);
}

function queueValues(model: ODataModel, key: string, merge?: boolean): void {
  const copy = model.mChangedEntities[key];
  trackChange(model, key, queueChange(model, key, copy, merge), copyValues(model, key, copy));
}

/** Answers the request that is now queued. A created entry has one POST, in whichever group that was put. */
function queueChange(model: ODataModel, key: string, entry: Entry, merge?: boolean): ModelRequest {
  const request = model._processChange(key, entry, merge);
  const creation = model._oLedger.getCreation(key);
  if (creation) return absorb(creation.request, request);

  const { batchGroupId, changeSetId } = model._resolveGroup(key);
  if (collectionToJoin(entry)) request.context = model.getContext(`/${key}`);
  if (request.context || isDeferred(model, batchGroupId)) request.key = key;
  return model._pushToRequestQueue(queueOf(model, batchGroupId), batchGroupId, changeSetId, request);
}

/**
 * Notes the entity's newest request. Its handle withdraws that one and whatever else is still queued. A POST that has
 * left is beyond recall: disowning its answer would let the entry be created a second time.
 */
export function trackChange(model: ODataModel, key: string, newest: ModelRequest, values?: Entry): void {
  model._oLedger.open(key, newest, values);
  model.mChangeHandles[key] = {
    abort() {
      for (const { request } of model._oLedger.getChanges(key)) {
        if (!request._dequeued || (request === newest && !request.context)) request._aborted = true;
      }
    },
  };
}

/** Without batches there is nothing to gain from waiting for further requests. */
export function sendImmediateChanges(model: ODataModel): void {
  if (model.bUseBatch) sendSoon(model);
  else model._processRequestQueue(model.mRequests);
}

export function submitChanges(model: ODataModel, parameters?: SubmitParameters): AbortHandle {
  const { batchGroupId, merge, success, error } = parameters ?? {};
  if (batchGroupId && !isDeferred(model, batchGroupId)) {
    log.fatal(`${model} submitChanges: "${batchGroupId}" is not a deferred batch group!`);
  }

  function isDue(key: string): boolean {
    const group = model._resolveGroup(key).batchGroupId;
    return isDeferred(model, group) && (!batchGroupId || group === batchGroupId) && !model._oLedger.isBeingSaved(key);
  }

  let handles: AbortHandle[] = [];
  let aborted = false;
  function abort(): void {
    aborted = true;
    for (const handle of handles) handle.abort();
  }

  whenMetadataLoaded(model, () => {
    for (const key of Object.keys(model.mChangedEntities).filter(isDue)) queueValues(model, key, merge);
    handles = [model._processRequestQueue(model.mDeferredRequests, batchGroupId, success, error)].flat();
    if (aborted) abort();
  });
  return { abort };
}

export function resetChanges(model: ODataModel, keys?: readonly string[] | null): void {
  for (const key of keys ?? Object.keys(model.mChangedEntities)) {
    if (Object.hasOwn(model.mChangedEntities, key)) discardChange(model, key);
    else log.warning(`${model} - resetChanges: ${key} is not changed nor a valid change key!`);
  }
  model.checkUpdate();
}

function discardChange(model: ODataModel, key: string): void {
  getOwn(model.mChangeHandles, key)?.abort();
  model._oLedger.getCreation(key)?.laterEdits.splice(0);
  delete model.mChangeHandles[key];
  delete model.mChangedEntities[key];
}

/** Forgets an entity altogether, with its context and its edits. */
export function dropEntity(model: ODataModel, key: string): void {
  discardChange(model, key);
  model._dropEntry(key);
}

/** Takes what a successful request carried into the cache. Edits made since it left stay pending. */
export function saveChange(model: ODataModel, change: Change, response: ODataResponse): void {
  const { key, carried } = change;
  if (!carried || change.overtaken) return;
  mergeIntoCache(model, key, carried.values);
  if (model._oLedger.carriesAllEdits(change)) model._updateChangedEntities({ [key]: true });

  const eTag = model._getHeader("etag", response.headers);
  for (const other of model._oLedger.getChanges(key)) {
    if (other.carried && other.carried.editCount < carried.editCount) other.overtaken = true;
    else if (eTag && !other.request._dequeued) other.request.headers["If-Match"] = eTag;
  }
}

/** A request that failed or was aborted leaves its edits pending, and those that waited for it get one of their own. */
export function keepChange(model: ODataModel, request: ModelRequest): void {
  const change = model._oLedger.close(request);
  if (!change?.laterEdits.length) return;
  queueEdits(model, change.key);
  sendSoon(model);
}

/** Ends pending changes as saved. */
export function foldChanges(model: ODataModel, keys: NameSet): void {
  for (const key of Object.keys(keys)) {
    const copy = getOwn(model.mChangedEntities, key);
    if (copy) mergeIntoCache(model, key, copyValues(model, key, copy));
    delete model.mChangedEntities[key];
  }
}

function mergeIntoCache(model: ODataModel, key: string, values: Entry): void {
  const cached = getOwn(model.oData, key);
  if (cached) extend(true, cached, values);
}
