import { isEmptyObject } from "../../../../kit/objects";
import { resultAt } from "../../../../platform/odata/batch";
import { REQUEST_ABORTED } from "../../../../platform/odata/client";
import { isError } from "../../../../platform/odata/handlers";
import type {
  BatchResponseData,
  ErrorCallback,
  ODataError,
  PartResult,
  RequestHandle,
  SuccessCallback,
} from "../../../../platform/odata/types";
import ODataListBinding from "../ODataListBinding";
import type ODataModel from "../ODataModel";
import { sendSoon } from "./requestQueue";
import {
  type BatchCallback,
  type BatchRecords,
  type FailureCallback,
  forEachRequest,
  isCountUrl,
  type ModelRequest,
  pathOf,
  type QueuedRequest,
} from "./requests";
import { createEffects, type Effects, readData } from "./responses";
import { attachToken, needsNewToken } from "./securityToken";

/** Hands a request to the client. If the service rejects the security token, it goes once more with a new one. */
export function submit(
  model: ODataModel,
  request: ModelRequest,
  success?: SuccessCallback,
  error?: ErrorCallback,
): RequestHandle {
  function send(): RequestHandle {
    attachToken(model, request);
    const handler = model._getODataHandler(request.requestUri);
    return model._request(request, success, onError, handler, undefined, model.getServiceMetadata());
  }

  function onError(failure: ODataError): void {
    if (!request.bTokenReset && needsNewToken(model, failure)) {
      model.resetSecurityToken();
      request.bTokenReset = true;
      model._oChanges.catchUp(request);
      send();
      return;
    }
    model._handleError(failure, request);
    error?.(failure);
  }

  return send();
}

export function submitSingle(
  model: ODataModel,
  request: ModelRequest,
  success?: SuccessCallback,
  error?: FailureCallback,
): RequestHandle {
  const { read, changed, createdTypes } = createEffects();

  const complete: SuccessCallback = (data, response) => {
    success?.(data, response);
    if (isCountUrl(request.requestUri)) return;
    model.checkUpdate(false, false, read);
    if (model._isRefreshNeeded(request, response)) model._refresh(false, undefined, changed, createdTypes);
  };

  const handle = model._submitRequest(
    request,
    (_data, response) => model._processSuccess(request, response, complete, read, changed, createdTypes, error),
    (failure) => {
      noteRefusal(model, request, failure);
      processFailure(model, { request, fnError: error }, failure, failure.message === REQUEST_ABORTED);
    },
  );
  model.fireRequestSent(model._createEventInfo(request));
  return handle;
}

export function submitBatch(
  model: ODataModel,
  batch: ModelRequest,
  records: BatchRecords,
  success?: BatchCallback,
  error?: ErrorCallback,
): RequestHandle {
  const onSuccess: SuccessCallback = (data, response) => {
    const answer = data as BatchResponseData | undefined;
    distribute(model, records, answer);
    success?.(answer);
    model.fireBatchRequestCompleted(model._createEventInfo(batch, response, records));
  };

  const onError: ErrorCallback = (failure) => {
    const aborted = !!handle.bAborted;
    const hasChanges = records.some(Array.isArray);
    forEachRequest(records.flat(), (record) => {
      const repeats = hasChanges && record.request._isRepeatable && !record.request._aborted;
      processFailure(model, repeats ? { request: record.request } : record, failure, aborted);
      if (repeats) repeatRead(model, record);
    });
    error?.(failure);
    const info = model._createEventInfo(batch, failure, records);
    model.fireBatchRequestCompleted(info);
    if (!aborted) model.fireBatchRequestFailed(info);
  };

  const handle: RequestHandle = model._submitRequest(batch, onSuccess, onError);
  for (const { request } of records.flat()) model.fireRequestSent(model._createEventInfo(request));
  model.fireBatchRequestSent(model._createEventInfo(batch, undefined, records));
  return handle;
}

/** Gives each request of a batch its own answer, and then lets the bindings see what has arrived. */
function distribute(model: ODataModel, records: BatchRecords, answer: BatchResponseData | undefined): void {
  const effects = createEffects();
  for (const [index, part] of records.entries()) {
    forEachRequest([part].flat(), (record, position) => {
      record.response = resultAt(answer?.__batchResponses, index, position, record.request);
      processPart(model, record, record.response, effects);
    });
  }
  model.checkUpdate(false, false, effects.read);
  const since = records.flat()[0]?.request._dequeuedAt;
  if (since && model.bRefreshAfterChange) refreshOverlappingLists(model, since, effects);
}

/** Refreshes the lists that read while a batch's changes were under way, since they may have got the old data. */
function refreshOverlappingLists(model: ODataModel, since: number, { changed, createdTypes }: Effects): void {
  for (const binding of model.aBindings) {
    if (binding instanceof ODataListBinding && binding._iLastLoadAt > since)
      binding.refresh(false, changed, createdTypes);
  }
}

/** Sends a binding's read once more, without the changes of its failed batch, so that its control does not go blank. */
function repeatRead(model: ODataModel, { request, fnSuccess, fnError }: QueuedRequest): void {
  model._pushToRequestQueue(model.mRequests, undefined, undefined, request, fnSuccess, fnError);
  sendSoon(model);
}

function processPart(model: ODataModel, record: QueuedRequest, result: PartResult, effects: Effects): void {
  const { request, fnSuccess, fnError } = record;
  const { read, changed, createdTypes } = effects;
  // A reload that its binding no longer wants may still bring the ETags that the changes of this batch have made.
  const isUnwantedReload = request._aborted && request._isRepeatable && !isEmptyObject(changed);
  if (isUnwantedReload && !isError(result)) model._importData(readData(result), read, request);
  if (request._aborted) model._processAborted(request, result, fnError);
  else if (isError(result)) {
    noteRefusal(model, request, result);
    model._processError(request, result, fnError);
  } else model._processSuccess(request, result, fnSuccess, read, changed, createdTypes, fnError);
}

/** Notes what the service has refused. The failure of a whole batch says nothing about its parts. */
function noteRefusal(model: ODataModel, request: ModelRequest, { response }: ODataError): void {
  const status = Number(response?.statusCode);
  if (request.method !== "GET" && response) model._oChanges.noteRefusal(request, status);
  else if (status === 404) model._oCache.missingPaths.add(pathOf(model, request));
}

function processFailure(model: ODataModel, record: QueuedRequest, failure: ODataError, aborted: boolean): void {
  if (aborted) model._processAborted(record.request, failure, record.fnError);
  else model._processError(record.request, failure, record.fnError);
}
