import { dropEnteredTexts } from "../../../../base/managed/fieldText";
import { log } from "../../../../kit/log";
import { equal, extend, getOwn, isObject } from "../../../../kit/objects";
import type { ErrorCallback } from "../../../../platform/odata/types";
import type Context from "../../../Context";
import { segmentsOf } from "../../../paths";
import { keyOf, type NameSet } from "../../keys";
import ODataMessageParser from "../../ODataMessageParser";
import { type Change, covers, givenNamesOf } from "./ledger";
import { copyValues } from "./payloads";
import { queueEditsSince, queueNewEdit, queueSubmittedEdits } from "./editQueuing";
import { whenMetadataLoaded } from "../metadataLoading";
import type ODataModel from "../ODataModel";
import { isDeferred } from "../transport/requestQueue";
import type { AbortHandle, BatchCallback, ModelRequest } from "../transport/requests";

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
  const edit = { names, value, madeAt: model._oTimeline.tick() };
  setGivenUp(model, key, false);
  model._oChanges.edits.add(key, edit);
  queueNewEdit(model, key, edit);
  model.checkUpdate(false, asyncUpdate, { [key]: true });
  return true;
}

/** Takes back the edit that has replaced this value of a property, unless the service may have heard of it. */
export function withdrawEdit(model: ODataModel, path: string, value: unknown, context?: Context | null): boolean {
  const target = findTarget(model, model.resolve(path, context) ?? "");
  if (!target) return false;
  const { key, names } = target;
  const { edits, ledger } = model._oChanges;
  const edit = edits.of(key).find((each) => equal(each.names, names));
  const isSent = edit && ledger.getWrites(key).some((write) => covers(write, edit));
  if (!edit || isSent || !equal(edit.base, value) || model._oChanges.isCreated(edits.getCopy(key))) return false;

  edits.drop(key, (each) => each === edit);
  if (edits.getCopy(key)) edits.follow(key);
  else discardChange(model, key);
  model.checkUpdate(false, true, { [key]: true });
  return true;
}

/** Returns the innermost entity on the way to a property, and the names that lead from it to that property. */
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

export function submitChanges(model: ODataModel, parameters?: SubmitParameters): AbortHandle {
  const { batchGroupId, merge, success, error } = parameters ?? {};
  if (batchGroupId && !isDeferred(model, batchGroupId)) {
    log.fatal(`${model} submitChanges: "${batchGroupId}" is not a deferred batch group!`);
  }

  let handles: AbortHandle[] = [];
  let aborted = false;
  function abort(): void {
    aborted = true;
    for (const handle of handles) handle.abort();
  }

  whenMetadataLoaded(model, () => {
    queueSubmittedEdits(model, batchGroupId, merge);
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
  dropEnteredTexts(model, (binding) => {
    const path = model.resolve(binding.getPath(), binding.getContext());
    return !keys || keys.some((key) => path?.startsWith(`/${key}/`));
  });
}

function discardChange(model: ODataModel, key: string): void {
  getOwn(model.mChangeHandles, key)?.abort();
  delete model.mChangeHandles[key];
  delete model.mChangedEntities[key];
  model._oChanges.ledger.refusedKeys.delete(key);
  setGivenUp(model, key, true);
  withdrawRefusals(model, key);
}

function setGivenUp(model: ODataModel, key: string, isGivenUp: boolean): void {
  const order = model._oChanges.ledger.orders.get(model.getContext(`/${key}`));
  if (order) order.isGivenUp = isGivenUp;
}

/** Removes the error messages about refused changes of an entity, once those are corrected or given up. */
export function withdrawRefusals({ oMessageParser: parser }: ODataModel, key: string): void {
  if (parser instanceof ODataMessageParser) parser._withdrawRefusals(key);
}

/** Forgets an entity altogether, with its context and its edits. */
export function dropEntity(model: ODataModel, key: string): void {
  discardChange(model, key);
  model._dropEntry(key);
}

/** Takes what a successful request has written into the cache. The edits that it did not cover stay pending. */
export function saveChange(model: ODataModel, change: Change, request: ModelRequest, eTag?: string): void {
  const { key, values = {} } = change;
  if (change.kind === "removal") {
    model._oCache.takeRemoval(request, key);
    dropEntity(model, key);
    return;
  }
  const { edits, turns } = model._oChanges;
  edits.drop(key, (edit) => covers(change, edit));
  model._oCache.takeSaved(request, key, values, eTag, change.eTag);
  edits.rebase(key, givenNamesOf(change));

  // The cache knows better if a later write was answered first.
  if (eTag) turns.passOnETag(change, model._oCache.eTagOf(key) ?? eTag);
}

/** Closes a failed or aborted write, whose edits stay pending. Edits that waited for a failed POST are queued anew. */
export function keepChange(model: ODataModel, request: ModelRequest): void {
  const { edits, ledger } = model._oChanges;
  const change = ledger.find(request);
  if (!change) return;
  ledger.close(change);
  if (!request.context) return;
  if (!ledger.orders.get(request.context)?.isGivenUp) edits.keepCreated(change.key);
  queueEditsSince(model, change.key, change.madeAt);
}

/** Ends pending changes as saved. */
export function foldChanges(model: ODataModel, keys: NameSet): void {
  for (const key of Object.keys(keys)) {
    const [copy, cached] = [getOwn(model.mChangedEntities, key), model._oCache.get(key)];
    if (copy && cached) extend(true, cached, copyValues(model.oMetadata, key, copy));
    delete model.mChangedEntities[key];
  }
}
