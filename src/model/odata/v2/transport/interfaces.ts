import type {
  ErrorCallback,
  ODataError,
  ODataResponse,
  PartResult,
  RequestHandle,
  SuccessCallback,
} from "../../../../platform/odata/types";
import type { NameSet } from "../../keys";
import type { RequestQueue } from "./queues";
import type {
  AbortHandle,
  BatchCallback,
  BatchParts,
  BatchRecords,
  FailureCallback,
  ModelRequest,
  QueuedRequest,
} from "./requests";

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

/** What the transport asks the writes that it carries. It knows nothing else of edits and ETags. */
export interface CarriedWrites {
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
}

/** Learns from an answer what its caller is not there to hear. */
export interface AnswerReader {
  /** Takes the data of a read that nobody waits for any more. */
  takeData(request: ModelRequest, response: ODataResponse, read: NameSet): void;
  /** Notes what the service itself has refused. The failure of a whole batch says nothing about its parts. */
  noteRefusal(request: ModelRequest, failure: ODataError): void;
}
