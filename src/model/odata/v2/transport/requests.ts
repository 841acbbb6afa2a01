import { batchHandler } from "../../../../platform/odata/batch";
import { atomHandler, jsonHandler } from "../../../../platform/odata/handlers";
import type { HeaderMap } from "../../../../platform/odata/headers";
import type {
  BatchRequestData,
  BatchResponseData,
  ErrorCallback,
  ODataError,
  ODataRequest,
  ODataResponse,
  PartResult,
  PayloadHandler,
  RequestHandle,
  SuccessCallback,
} from "../../../../platform/odata/types";
import type Context from "../../../Context";
import { acceptRawAnswer } from "../../headers";
import type { NameSet } from "../../keys";
import { withoutQuery, withQuery } from "../../urls";
import type { RequestQueue } from "./queues";

/** A request for the OData client, with what the model notes on it along the way. */
export interface ModelRequest extends ODataRequest {
  method: string;
  headers: HeaderMap;
  requestID?: string;
  /** The entity of a change that absorbs later changes of the same entity while it is queued. */
  key?: string;
  /** The context of the created entry that a POST saves. */
  context?: Context;
  /** The request is not to be sent. If it has left in a batch, its answer counts as an abort. */
  _aborted?: boolean;
  /** When it left its queue, after which it can take no other payload. */
  _dequeuedAt?: number;
  /** The properties that the user or a caller has given. The data may hold others, too. */
  _givenNames?: readonly string[];
  /** The requests of its change set, which one error may have answered together. */
  _changeSet?: readonly ModelRequest[];
  /** Marks a binding's read, which is sent again if it fails in a batch with changes. */
  _isRepeatable?: boolean;
  /** Set when it was sent on its own. */
  _handle?: AbortHandle;
  /** The request was repeated with a new security token. */
  bTokenReset?: boolean;
}

/** What the error callback of an operation receives. Without an answer from the service, it has only the message. */
export interface ErrorInfo {
  message: string;
  statusCode?: number;
  statusText?: string;
  headers?: Record<string, string>;
  responseText?: string;
}

export type FailureCallback = (error: ErrorInfo, aborted?: boolean) => void;

export type BatchCallback = (data: BatchResponseData | undefined) => void;

export interface AbortHandle {
  abort(): void;
}

export interface QueuedRequest {
  request: ModelRequest;
  fnSuccess?: SuccessCallback;
  fnError?: FailureCallback;
  changeSetId?: string;
  /** Its part of the answer to a batch. */
  response?: PartResult;
}

/** The callers behind the parts of a batch: a list for a change set, one for a read. */
export type BatchRecords = (QueuedRequest | QueuedRequest[])[];

export type BatchParts = BatchRequestData<ModelRequest>["__batchRequests"];

/**
 * The way of a request, from its queue to its outcome. The steps are the model's own, since an application may replace
 * each of them.
 */
export interface RequestSteps {
  _pushToRequestQueue(
    queue: RequestQueue,
    batchGroupId: string | undefined,
    changeSetId: string | undefined,
    request: ModelRequest,
    success?: SuccessCallback,
    error?: FailureCallback,
  ): ModelRequest;
  _processRequestQueue(
    queue: RequestQueue,
    batchGroupId?: string,
    success?: BatchCallback,
    error?: ErrorCallback,
  ): AbortHandle | AbortHandle[];
  _createBatchRequest(parts: BatchParts): ModelRequest;
  _submitBatchRequest(
    batch: ModelRequest,
    records: BatchRecords,
    success?: BatchCallback,
    error?: ErrorCallback,
  ): RequestHandle;
  _submitSingleRequest(request: ModelRequest, success?: SuccessCallback, error?: FailureCallback): RequestHandle;
  /** Sends a batch or a single request. */
  _submitRequest(request: ModelRequest, success?: SuccessCallback, error?: ErrorCallback): RequestHandle;
  _processSuccess(
    request: ModelRequest,
    response: ODataResponse,
    success?: SuccessCallback,
    read?: NameSet,
    changed?: NameSet,
    createdTypes?: NameSet,
    error?: FailureCallback,
  ): boolean;
  _processError(request: ModelRequest, failure: ODataError, error?: FailureCallback): void;
  _processAborted(request: ModelRequest, outcome?: PartResult | null, error?: FailureCallback): void;
}

/** Where the service is, and the query options that go with every request. */
interface ServiceAddress {
  readonly sServiceUrl: string;
  readonly aUrlParams: readonly string[];
}

/** How the service wants its requests. */
interface ServiceAccess extends ServiceAddress {
  readonly sUser?: string;
  readonly sPassword?: string;
  readonly bWithCredentials: boolean;
  readonly bJSON: boolean;
  readonly bUseBatch?: boolean;
  readonly sMaxDataServiceVersion?: string;
  _createRequestID(): string;
}

/** Builds a request. The given headers are completed in place. */
export function createRequest(
  service: ServiceAccess,
  url: string,
  method: string,
  headers: HeaderMap,
  data?: unknown,
  eTag?: string,
  async?: boolean,
): ModelRequest {
  const isTunnelled = method === "MERGE" && !service.bUseBatch;
  const namesContentType = service.bJSON && method !== "DELETE" && service.sMaxDataServiceVersion === "2.0";
  if (eTag && method !== "GET") headers["If-Match"] = eTag;
  if (namesContentType) headers["Content-Type"] = "application/json";
  acceptRawAnswer(url, headers);
  if (isTunnelled) headers["x-http-method"] = method;

  return {
    headers,
    requestUri: url,
    method: isTunnelled ? "POST" : method,
    user: service.sUser,
    password: service.sPassword,
    async: async !== false,
    ...(data != null && { data }),
    ...(service.bWithCredentials && { withCredentials: true }),
    requestID: service._createRequestID(),
  };
}

export function createBatchRequest(service: ServiceAccess, headers: HeaderMap, parts: BatchParts): ModelRequest {
  const { "Content-Type": _contentType, ...ownHeaders } = headers;
  return {
    headers: ownHeaders,
    requestUri: withQuery(`${service.sServiceUrl}/$batch`, service.aUrlParams),
    method: "POST",
    data: { __batchRequests: parts },
    user: service.sUser,
    password: service.sPassword,
    async: true,
    withCredentials: service.bWithCredentials,
  };
}

/** Returns the URL for an absolute path. Within a batch it is relative to the service root. */
export function createUrl(
  service: ServiceAddress,
  path: string,
  options?: readonly string[],
  inBatch?: boolean,
): string {
  return withQuery(inBatch ? path.slice(1) : service.sServiceUrl + path, [...service.aUrlParams, ...(options ?? [])]);
}

/** Returns the absolute path that a request addresses, whether it travels in a batch or on its own. */
export function pathOf({ sServiceUrl }: Pick<ServiceAddress, "sServiceUrl">, { requestUri }: ODataRequest): string {
  const root = `${sServiceUrl}/`;
  const path = withoutQuery(requestUri.startsWith(root) ? requestUri.slice(root.length) : requestUri);
  return path.startsWith("/") ? path : `/${path}`;
}

export function isCountUrl(url: string): boolean {
  return url.includes("$count");
}

/** Picks the payload handler for a URL; none for a count, whose plain text the client's default handler reads. */
export function chooseHandler(url: string, json: boolean): PayloadHandler | undefined {
  if (url.includes("$batch")) return batchHandler;
  if (isCountUrl(url)) return undefined;
  return json ? jsonHandler : atomHandler;
}

/** Runs a step for each request. What one caller's callback throws is reported, and leaves no other request hanging. */
export function forEachRequest(
  records: readonly QueuedRequest[],
  step: (record: QueuedRequest, position: number) => void,
): void {
  for (const [position, record] of records.entries()) {
    try {
      step(record, position);
    } catch (error) {
      reportError(error);
    }
  }
}
