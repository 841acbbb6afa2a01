import { log } from "../../../kit/log";
import { deepCopy, isObject } from "../../../kit/objects";
import { REQUEST_ABORTED } from "../../../platform/odata/client";
import type { HeaderMap } from "../../../platform/odata/headers";
import type { Entry, ODataError, ODataResponse, PartResult } from "../../../platform/odata/types";
import { memberOf, segmentsOf } from "../../paths";
import type { Cache } from "../cache";
import { completeETag } from "../headers";
import { keyOf, type NameSet } from "../keys";
import type ODataMetadata from "../ODataMetadata";
import type { Changes } from "./changes/changes";
import type { Change } from "./changes/ledger";
import type { RequestEvents } from "./transport/eventInfo";
import type { Effects } from "./transport/reloads";
import {
  type ErrorInfo,
  type FailureCallback,
  type ModelRequest,
  pathOf,
  type QueuedRequest,
} from "./transport/requests";
import type { AnswerReader } from "./transport/submission";

/** The steps in the processing of an answer that an application may replace, and what they need to know. */
interface AnswerOwner extends RequestEvents {
  readonly sServiceUrl: string;
  readonly bUseBatch?: boolean;
  readonly oHeaders: HeaderMap;
  readonly oMetadata: ODataMetadata;
  _getObject(path: string): unknown;
  _getHeader(name: string, headers?: HeaderMap): string | undefined;
  _importData(data: unknown, importedKeys: NameSet, request: ModelRequest): unknown;
  _parseResponse(response: ODataResponse, request?: ModelRequest, read?: NameSet, changed?: NameSet): void;
  _updateETag(request: ModelRequest, response: ODataResponse): void;
  _handleError(failure: ODataError, request: ModelRequest): ErrorInfo;
  _followRemoval(key: string, isGone?: boolean): void;
}

/**
 * Takes in what the service has answered: first into the cache and the changes, then it goes to the message parser, the
 * caller and the listeners.
 */
export class Answers implements AnswerReader {
  constructor(
    private readonly owner: AnswerOwner,
    private readonly cache: Cache,
    private readonly changes: Changes,
  ) {}

  /** Returns false for an answer that lacks the data it announces. */
  succeed(record: QueuedRequest, response: ODataResponse, effects: Effects): boolean {
    const { request, fnSuccess } = record;
    const [owner, changes] = [this.owner, this.changes];
    const hasContent = Number(response.statusCode) !== 204;
    if (hasContent && response.data == null) {
      this._reportMissingData(record, response, effects);
      return false;
    }

    // What was sent goes in first, so that the service's own values have the last word.
    const isUndescribed = request.context && !hasContent;
    const data = isUndescribed ? this._entryAtLocation(request, response) : readData(response);
    const change = changes.confirm(request, owner._getHeader("etag", response.headers) ?? findETag(data));
    if (change && !request.context) effects.changed[change.key] = true;
    const key = keyOf(data);
    if (key && request.method === "POST") this.cache.takeCreation(request, key);
    owner._importData(data, effects.read, request);

    const path = pathOf(owner, request);
    const [changedKey] = segmentsOf(path);
    if (!hasContent && request.method !== "GET" && changedKey) effects.changed[changedKey] = true;
    if (request.method === "POST" && (hasContent || request.context)) {
      const typeName = owner.oMetadata._getEntityTypeByPath(path)?.entityType;
      if (typeName) effects.createdTypes[typeName] = true;
    }
    owner._updateETag(request, response);
    if (change && request.context) changes.adopt(change, request.context, key);

    owner._parseResponse(response, request, effects.read, effects.changed);
    fnSuccess?.(response.data, response);
    owner.fireRequestCompleted(owner._createEventInfo(request, response));
    this._followRemoval(change);
    return true;
  }

  fail(request: ModelRequest, failure: ODataError, callback?: FailureCallback): void {
    const owner = this.owner;
    const change = this.changes.keep(request);
    const error = owner._handleError(failure, request);
    callback?.(error);
    const info = owner._createEventInfo(request, error);
    owner.fireRequestCompleted(info);
    owner.fireRequestFailed(info);
    // One answer for several requests does not say which entity is missing. Without any answer, a read would fail as well.
    const isAlone = !owner.bUseBatch || request._changeSet?.length === 1;
    if (error.statusCode) this._followRemoval(change, isAlone && error.statusCode === 404);
  }

  /** Reports an abort to the caller. Fires "requestCompleted" only if the request was sent, and so has an outcome. */
  abort(request: ModelRequest, outcome?: PartResult | null, callback?: FailureCallback): void {
    const error = { message: REQUEST_ABORTED, statusCode: 0, statusText: "abort", headers: {}, responseText: "" };
    const change = this.changes.keep(request);
    callback?.(error, true);
    if (!outcome) return;
    this.owner.fireRequestCompleted(this.owner._createEventInfo(request, error));
    this._followRemoval(change);
  }

  /** Logs a failure and reads its messages. */
  explain(failure: ODataError, request?: ModelRequest): ErrorInfo {
    const { message, response } = failure;
    if (response) this.owner._parseResponse(response, request && asSeenByForms(request));
    const details = response ? `${response.statusCode},${response.statusText},${response.body}` : "";
    log.fatal(`The following problem occurred: ${message}${details}`);
    return toErrorInfo(failure);
  }

  /** Stores the ETag header of an answer in the cached entry and in its pending copy, so that it outlasts a reset. */
  takeETag(request: ModelRequest, response: ODataResponse): void {
    const eTag = this.owner._getHeader("etag", response.headers);
    if (!eTag) return;
    const key = keyOf(unwrap(response.data)) ?? keyOf(this.owner._getObject(pathOf(this.owner, request)));
    if (!key) return;
    this.cache.takeETag(request, key, eTag);
    this.changes.follow(key);
  }

  takeData(request: ModelRequest, response: ODataResponse, read: NameSet): void {
    this.owner._importData(readData(response), read, request);
  }

  noteRefusal(request: ModelRequest, { response }: ODataError): void {
    const status = Number(response?.statusCode);
    if (request.method !== "GET" && response) this.changes.noteRefusal(request, status);
    else if (status === 404) this.cache.missingPaths.add(pathOf(this.owner, request));
  }

  private _followRemoval(change: Change | undefined, isGone?: boolean): void {
    if (change?.kind === "removal") this.owner._followRemoval(change.key, isGone);
  }

  /** Returns the entry that was sent, at its new address, for a service that answers a creation with nothing but that. */
  private _entryAtLocation({ data }: ModelRequest, { headers }: ODataResponse): Entry {
    const sent: Entry = isObject(data) ? deepCopy(data) : {};
    const [uri, etag] = ["location", "etag"].map((name) => this.owner._getHeader(name, headers));
    return { ...sent, __metadata: { type: sent.__metadata?.type, uri, etag } };
  }

  private _reportMissingData({ request, fnError }: QueuedRequest, response: ODataResponse, effects: Effects): void {
    const message = `No data was retrieved by service: '${response.requestUri}'`;
    const acceptHeaders = this.owner.oHeaders.Accept;
    this.changes.keep(request);
    this.owner._parseResponse(response, request, effects.read, effects.changed);
    log.fatal(`${this.owner} - ${message}`);
    fnError?.(toErrorInfo({ message, response }));
    this.owner.fireRequestCompleted({
      url: response.requestUri,
      type: "GET",
      info: `Accept headers:${acceptHeaders}`,
      infoObject: { acceptHeaders },
      success: false,
    });
  }
}

/** Returns a copy of the data, since the application gets the original. */
function readData({ data, headers }: ODataResponse): unknown {
  const copy = deepCopy(unwrap(data));
  completeETag(copy, headers);
  return copy;
}

/** Unwraps a single entry that the service has put under "results", like a collection. */
function unwrap(data: unknown): unknown {
  const results = memberOf(data, "results");
  return results && !Array.isArray(results) && !keyOf(data) ? results : data;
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
