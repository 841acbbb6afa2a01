/*
 * Builds the operations of a batch that the caller puts together by hand, and sends them as one
 * request. `createOperation` leaves its result with the caller, who hands it to `addReads` or
 * `addChangeSet`; these queue it in the model's `aBatchOperations`, reads singly and changes as
 * one set. `submit` turns the queue into a request and empties it. Unusable input gives false
 * instead of an exception.
 */
import { log } from "../../../kit/log";
import type { Entry, RequestHandle, SuccessCallback } from "../../../platform/odata/types";
import { acceptRawAnswer } from "../headers";
import { keyOf } from "../keys";
import { withoutQuery } from "../urls";
import type { BatchOptions } from "./arguments";
import type ODataModel from "./ODataModel";
import { findTypeName } from "./operations";
import { type ModelRequest, setOf } from "./requests";

const CHANGE_METHODS = new Set(["POST", "PUT", "MERGE", "DELETE"]);

export function createOperation(model: ODataModel, path: string, method: string, data?: Entry | null, eTag?: string) {
  const requestUri = path.replace(/^\//, "");
  const operation: ModelRequest = { requestUri, method, headers: model.getHeaders(), ...(data && { data }) };

  acceptRawAnswer(requestUri, operation.headers);
  // A GET gets no `If-Match`, since the condition protects an entity from being overwritten.
  const ifMatch = method !== "GET" && model._getETag(requestUri, data, eTag);
  if (ifMatch) operation.headers["If-Match"] = ifMatch;
  const contentType = getContentType(model, method);
  if (contentType) operation.headers["Content-Type"] = contentType;

  // A POST is marked with the type it adds to, as its new entity has no key yet. The other changes
  // are marked with the key of the cached entity, if the cache has one at that path.
  if (method === "POST") {
    const typeName = findTypeName(model, withoutQuery(requestUri));
    if (typeName) operation.entityTypes = setOf(typeName);
  } else if (method !== "GET") {
    const key = keyOf(model._getObject(`/${withoutQuery(requestUri)}`));
    if (key) operation.keys = setOf(key);
  }
  return operation;
}

/** Picks the content type of a batch part, which decides the format that the client writes it in. */
function getContentType({ bJSON, sMaxDataServiceVersion }: ODataModel, method: string): string | undefined {
  if (!bJSON) return "application/atom+xml";
  // Without a result, `createOperation` sets no content type: a GET or DELETE carries no body to
  // describe.
  return method !== "GET" && method !== "DELETE" && sMaxDataServiceVersion === "2.0" ? "application/json" : undefined;
}

export function addReads(model: ODataModel, operations: ModelRequest[] | undefined): false | undefined {
  if (!Array.isArray(operations) || operations.length === 0) return refuse("No array with batch operations provided!");
  for (const operation of operations) {
    if (operation.method !== "GET") return refuse("Batch operation should be a GET operation!");
    model.aBatchOperations.push(operation);
  }
  return undefined;
}

export function addChangeSet(model: ODataModel, operations: ModelRequest[] | undefined): false | undefined {
  if (!Array.isArray(operations) || operations.length === 0) return false;
  // The whole set is checked before it is queued, so one GET among the changes leaves the queue as
  // it was.
  if (!operations.every(({ method }) => CHANGE_METHODS.has(method))) {
    return refuse("Batch operation should be a POST/PUT/MERGE/DELETE operation!");
  }
  model.aBatchOperations.push({ __changeRequests: operations });
  return undefined;
}

export function submit(model: ODataModel, { success, error, async, importData }: BatchOptions): RequestHandle | false {
  if (model.aBatchOperations.length === 0) return refuse("No batch operations in batch. No request will be triggered!");
  // Leaving out `async` means asynchronous; an explicit false is needed for a synchronous batch.
  const batch = model._createBatchRequest(model.aBatchOperations, async !== false);
  // The callbacks of a synchronous batch may already begin the next one.
  model.clearBatch();
  const receive: SuccessCallback = (data, response) => success?.(data, response, model._getBatchErrors(data));
  return model._submitRequest(batch, true, receive, error, false, importData);
}

function refuse(warning: string): false {
  log.warning(warning);
  return false;
}
