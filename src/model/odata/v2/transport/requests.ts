import { batchHandler } from "../../../../platform/odata/batch";
import { atomHandler, jsonHandler } from "../../../../platform/odata/handlers";
import type { HeaderMap } from "../../../../platform/odata/headers";
import type {
  BatchRequestData,
  BatchResponseData,
  Entry,
  ODataRequest,
  ODataResponse,
  PartResult,
  PayloadHandler,
  SuccessCallback,
} from "../../../../platform/odata/types";
import type Context from "../../../Context";
import { acceptRawAnswer } from "../../headers";
import { withoutQuery, withQuery } from "../../urls";
import type { Change } from "../changes/ledger";
import type ODataModel from "../ODataModel";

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

/** What the transport asks the changes that it carries, and tells them. It knows nothing else of edits and ETags. */
export interface CarriedChanges {
  /** Returns the key of the entity that a request writes to. */
  keyOf(request: ModelRequest): string | undefined;
  /** Tells whether a queued request is not to be sent. */
  isVoid(request: ModelRequest): boolean;
  /** Divides change sets among batches, so that none depends on an answer to its own batch. */
  divide(changeSets: readonly QueuedRequest[][]): QueuedRequest[][][];
  /** Runs `send` when the requests may leave, which may have to wait for earlier answers. */
  sendInTurn(records: readonly QueuedRequest[], send: () => AbortHandle | undefined): AbortHandle | undefined;
  /** Gives a change set that leaves now its final data and ETags. */
  seal(changeSet: readonly QueuedRequest[]): void;
  /** Brings a request up to date that is sent once more. */
  catchUp(request: ModelRequest): void;
  /** Ends the change that the service has taken, and returns it. That of a created entry is still to be adopted. */
  confirm(request: ModelRequest, eTag: string | undefined): Change | undefined;
  /** Describes a created entry for which the answer has no more than its address. */
  readCreated(request: ModelRequest, response: ODataResponse): Entry;
  /** Puts the entity that the service has made in the place of a created entry. */
  adopt(creation: Change, context: Context, key: string | undefined): void;
  noteRefusal(request: ModelRequest, status: number): void;
  /** Makes the change of a failed or aborted request pending again. */
  keep(request: ModelRequest): void;
}

/** The callers behind the parts of a batch: a list for a change set, one for a read. */
export type BatchRecords = (QueuedRequest | QueuedRequest[])[];

export type BatchParts = BatchRequestData<ModelRequest>["__batchRequests"];

/** Builds a request. The given headers are completed in place. */
export function createRequest(
  model: ODataModel,
  url: string,
  method: string,
  headers: HeaderMap,
  data?: unknown,
  eTag?: string,
  async?: boolean,
): ModelRequest {
  const isTunnelled = method === "MERGE" && !model.bUseBatch;
  const namesContentType = model.bJSON && method !== "DELETE" && model.sMaxDataServiceVersion === "2.0";
  if (eTag && method !== "GET") headers["If-Match"] = eTag;
  if (namesContentType) headers["Content-Type"] = "application/json";
  acceptRawAnswer(url, headers);
  if (isTunnelled) headers["x-http-method"] = method;

  return {
    headers,
    requestUri: url,
    method: isTunnelled ? "POST" : method,
    user: model.sUser,
    password: model.sPassword,
    async: async !== false,
    ...(data != null && { data }),
    ...(model.bWithCredentials && { withCredentials: true }),
    requestID: model._createRequestID(),
  };
}

export function createBatchRequest(model: ODataModel, parts: BatchParts): ModelRequest {
  const headers = model.getHeaders();
  delete headers["Content-Type"];
  return {
    headers,
    requestUri: withQuery(`${model.sServiceUrl}/$batch`, model.aUrlParams),
    method: "POST",
    data: { __batchRequests: parts },
    user: model.sUser,
    password: model.sPassword,
    async: true,
    withCredentials: model.bWithCredentials,
  };
}

/** Returns the URL for an absolute path. Within a batch it is relative to the service root. */
export function createUrl(model: ODataModel, path: string, options?: readonly string[], inBatch?: boolean): string {
  return withQuery(inBatch ? path.slice(1) : model.sServiceUrl + path, [...model.aUrlParams, ...(options ?? [])]);
}

/** Returns the absolute path that a request addresses, whether it travels in a batch or on its own. */
export function pathOf(model: ODataModel, { requestUri }: ODataRequest): string {
  const root = `${model.sServiceUrl}/`;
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
