import { log } from "../../../../kit/log";
import { deepCopy, isObject } from "../../../../kit/objects";
import { REQUEST_ABORTED } from "../../../../platform/odata/client";
import type { Entry, ODataError, ODataResponse, PartResult } from "../../../../platform/odata/types";
import { memberOf, segmentsOf } from "../../../paths";
import { completeETag, isTokenRejection } from "../../headers";
import { keyOf, type NameSet } from "../../keys";
import type ODataModel from "../ODataModel";
import {
  type CarriedChanges,
  type ErrorInfo,
  type FailureCallback,
  type ModelRequest,
  pathOf,
  type QueuedRequest,
} from "./requests";

/** What the answers to one HTTP request have touched, for the bindings to compare themselves with. */
export interface Effects {
  read: NameSet;
  changed: NameSet;
  createdTypes: NameSet;
}

export function createEffects(): Effects {
  return { read: {}, changed: {}, createdTypes: {} };
}

/**
 * Takes an answer into the cache and tells the caller. Returns false for an answer that lacks the data it announces.
 */
export function processSuccess(
  model: ODataModel,
  record: QueuedRequest,
  response: ODataResponse,
  effects: Effects,
): boolean {
  const { request, fnSuccess } = record;
  const hasContent = Number(response.statusCode) !== 204;
  if (hasContent && response.data == null) {
    reportMissingData(model, record, response, effects);
    return false;
  }

  // What was sent goes in first, so that the service's own values have the last word.
  const changes: CarriedChanges = model._oChanges;
  const isUndescribed = request.context && !hasContent;
  const data = isUndescribed ? changes.readCreated(request, response) : readData(response);
  const change = changes.confirm(request, model._getHeader("etag", response.headers) ?? findETag(data));
  if (change && !request.context) effects.changed[change.key] = true;
  const key = keyOf(data);
  if (key && request.method === "POST") model._oCache.takeCreation(request, key);
  model._importData(data, effects.read, request);

  if (!hasContent && request.method !== "GET") noteChange(model, request, effects);
  if (request.method === "POST" && (hasContent || request.context)) noteCreation(model, request, effects);
  model._updateETag(request, response);
  if (change && request.context) changes.adopt(change, request.context, key);

  model._parseResponse(response, request, effects.read, effects.changed);
  fnSuccess?.(response.data, response);
  model.fireRequestCompleted(model._createEventInfo(request, response));
  return true;
}

/** Returns a copy of the data, since the application gets the original. */
export function readData({ data, headers }: ODataResponse): unknown {
  const copy = deepCopy(unwrap(data));
  completeETag(copy, headers);
  return copy;
}

/** Unwraps a single entry that the service has put under "results", like a collection. */
function unwrap(data: unknown): unknown {
  const results = memberOf(data, "results");
  return results && !Array.isArray(results) && !keyOf(data) ? results : data;
}

function noteChange(model: ODataModel, request: ModelRequest, { changed }: Effects): void {
  const [key] = segmentsOf(pathOf(model, request));
  if (key) changed[key] = true;
}

function noteCreation(model: ODataModel, request: ModelRequest, { createdTypes }: Effects): void {
  const typeName = model.oMetadata._getEntityTypeByPath(pathOf(model, request))?.entityType;
  if (typeName) createdTypes[typeName] = true;
}

function reportMissingData(model: ODataModel, record: QueuedRequest, response: ODataResponse, effects: Effects): void {
  const message = `No data was retrieved by service: '${response.requestUri}'`;
  const acceptHeaders = model.oHeaders.Accept;
  model._oChanges.keep(record.request);
  model._parseResponse(response, record.request, effects.read, effects.changed);
  log.fatal(`${model} - ${message}`);
  record.fnError?.(toErrorInfo({ message, response }));
  model.fireRequestCompleted({
    url: response.requestUri,
    type: "GET",
    info: `Accept headers:${acceptHeaders}`,
    infoObject: { acceptHeaders },
    success: false,
  });
}

export function processError(
  model: ODataModel,
  request: ModelRequest,
  failure: ODataError,
  callback?: FailureCallback,
): void {
  model._oChanges.keep(request);
  const error = model._handleError(failure, request);
  callback?.(error);
  const info = model._createEventInfo(request, error);
  model.fireRequestCompleted(info);
  model.fireRequestFailed(info);
}

/** Reports an abort to the caller. Fires "requestCompleted" only if the request was sent, and so has an outcome. */
export function processAborted(
  model: ODataModel,
  request: ModelRequest,
  outcome?: PartResult | null,
  callback?: FailureCallback,
): void {
  const error = { message: REQUEST_ABORTED, statusCode: 0, statusText: "abort", headers: {}, responseText: "" };
  model._oChanges.keep(request);
  callback?.(error, true);
  if (outcome) model.fireRequestCompleted(model._createEventInfo(request, error));
}

/** Logs a failure and reads its messages. */
export function handleError(model: ODataModel, failure: ODataError, request?: ModelRequest): ErrorInfo {
  const { message, response } = failure;
  if (response) model._parseResponse(response, request && asSeenByForms(request));
  if (model.bTokenHandling && isTokenRejection(failure)) model.resetSecurityToken();
  const details = response ? `${response.statusCode},${response.statusText},${response.body}` : "";
  log.fatal(`The following problem occurred: ${message}${details}`);
  return toErrorInfo(failure);
}

/** Addresses a refused POST by the created entry's temporary key, so that its messages reach the form. */
function asSeenByForms(request: ModelRequest): ModelRequest {
  return request.context && request.key ? { ...request, requestUri: request.key } : request;
}

function toErrorInfo({ message, response }: ODataError): ErrorInfo {
  if (!response) return { message };
  const { statusCode, statusText, headers, body } = response;
  return { message, statusCode, statusText, headers, responseText: body };
}

/** Returns the ETag of the data if it has metadata of its own, else that of the cached entry. */
export function findETag(cached: unknown, data?: Entry | null): string | undefined {
  const entry: Entry | undefined = data?.__metadata ? data : isObject(cached) ? cached : undefined;
  return entry?.__metadata?.etag;
}

/** Stores the ETag header of an answer in the cached entry and in its pending copy, so that it outlasts a reset. */
export function updateETag(model: ODataModel, request: ModelRequest, response: ODataResponse): void {
  const eTag = model._getHeader("etag", response.headers);
  if (!eTag) return;
  const key = keyOf(unwrap(response.data)) ?? keyOf(model._getObject(pathOf(model, request)));
  if (!key) return;
  model._oCache.takeETag(request, key, eTag);
  model._oChanges.follow(key);
}
