import { isEmptyObject } from "../../../../kit/objects";
import { resultAt } from "../../../../platform/odata/batch";
import { REQUEST_ABORTED } from "../../../../platform/odata/client";
import { isError } from "../../../../platform/odata/handlers";
import type {
  BatchResponseData,
  ErrorCallback,
  ODataError,
  ODataResponse,
  PartResult,
  RequestHandle,
  SuccessCallback,
} from "../../../../platform/odata/types";
import type { NameSet } from "../../keys";
import type { RequestEvents } from "./eventInfo";
import { createEffects, type Effects, type Reloads } from "./reloads";
import {
  type BatchCallback,
  type BatchRecords,
  type FailureCallback,
  forEachRequest,
  type ModelRequest,
  type QueuedRequest,
  type RequestSteps,
} from "./requests";
import type { Transport } from "./transport";

/** Learns from an answer what its caller is not there to hear. */
export interface AnswerReader {
  /** Takes the data of a read that nobody waits for any more. */
  takeData(request: ModelRequest, response: ODataResponse, read: NameSet): void;
  /** Notes what the service itself has refused. The failure of a whole batch says nothing about its parts. */
  noteRefusal(request: ModelRequest, failure: ODataError): void;
}

/** Sends a request or a batch, and sees to it that each caller gets its answer and the bindings see what has arrived. */
export class Submission {
  constructor(
    private readonly owner: RequestSteps & RequestEvents,
    private readonly transport: Transport,
    private readonly reader: AnswerReader,
    private readonly reloads: Reloads,
  ) {}

  submitSingle(request: ModelRequest, success?: SuccessCallback, error?: FailureCallback): RequestHandle {
    const owner = this.owner;
    const effects = createEffects();
    const { read, changed, createdTypes } = effects;

    const complete: SuccessCallback = (data, response) => {
      success?.(data, response);
      this.reloads.followSingle(request, response, effects);
    };

    const handle = owner._submitRequest(
      request,
      (_data, response) => owner._processSuccess(request, response, complete, read, changed, createdTypes, error),
      (failure) => {
        this.reader.noteRefusal(request, failure);
        this._fail({ request, fnError: error }, failure, failure.message === REQUEST_ABORTED);
      },
    );
    owner.fireRequestSent(owner._createEventInfo(request));
    return handle;
  }

  submitBatch(
    batch: ModelRequest,
    records: BatchRecords,
    success?: BatchCallback,
    error?: ErrorCallback,
  ): RequestHandle {
    const owner = this.owner;
    const onSuccess: SuccessCallback = (data, response) => {
      const answer = data as BatchResponseData | undefined;
      this._distribute(records, answer);
      success?.(answer);
      owner.fireBatchRequestCompleted(owner._createEventInfo(batch, response, records));
    };

    const onError: ErrorCallback = (failure) => {
      const aborted = !!handle.bAborted;
      const hasChanges = records.some(Array.isArray);
      forEachRequest(records.flat(), (record) => {
        const repeats = hasChanges && record.request._isRepeatable && !record.request._aborted;
        this._fail(repeats ? { request: record.request } : record, failure, aborted);
        if (repeats) this._repeatRead(record);
      });
      error?.(failure);
      const info = owner._createEventInfo(batch, failure, records);
      owner.fireBatchRequestCompleted(info);
      if (!aborted) owner.fireBatchRequestFailed(info);
    };

    const handle: RequestHandle = owner._submitRequest(batch, onSuccess, onError);
    for (const { request } of records.flat()) owner.fireRequestSent(owner._createEventInfo(request));
    owner.fireBatchRequestSent(owner._createEventInfo(batch, undefined, records));
    return handle;
  }

  /** Gives each request of a batch its own answer, and then lets the bindings follow. */
  private _distribute(records: BatchRecords, answer: BatchResponseData | undefined): void {
    const effects = createEffects();
    for (const [index, part] of records.entries()) {
      const together = [part].flat();
      const changeSet = together.map(({ request }) => request);
      forEachRequest(together, (record, position) => {
        record.request._changeSet = changeSet;
        record.response = resultAt(answer?.__batchResponses, index, position, record.request);
        this._deliver(record, record.response, effects);
      });
    }
    this.reloads.followBatch(records.flat()[0]?.request._dequeuedAt, effects);
  }

  private _deliver({ request, fnSuccess, fnError }: QueuedRequest, result: PartResult, effects: Effects): void {
    const { read, changed, createdTypes } = effects;
    // A reload that its binding no longer wants may still bring the ETags that the changes of this batch have made.
    const isUnwantedReload = request._aborted && request._isRepeatable && !isEmptyObject(changed);
    if (isUnwantedReload && !isError(result)) this.reader.takeData(request, result, read);
    if (request._aborted) this.owner._processAborted(request, result, fnError);
    else if (isError(result)) {
      this.reader.noteRefusal(request, result);
      this.owner._processError(request, result, fnError);
    } else this.owner._processSuccess(request, result, fnSuccess, read, changed, createdTypes, fnError);
  }

  /** Sends a binding's read once more, without the changes of its failed batch, so that its control does not go blank. */
  private _repeatRead({ request, fnSuccess, fnError }: QueuedRequest): void {
    this.transport.file(request, { isDeferred: false, success: fnSuccess, error: fnError });
    this.transport.sendSoon();
  }

  private _fail({ request, fnError }: QueuedRequest, failure: ODataError, aborted: boolean): void {
    if (aborted) this.owner._processAborted(request, failure, fnError);
    else this.owner._processError(request, failure, fnError);
  }
}
