import type { ErrorCallback } from "../../../../platform/odata/types";
import { reportLikeBatch } from "./groupReport";
import type { CarriedWrites, RequestSteps } from "./interfaces";
import { changeSetsOf, type RequestGroup } from "./queues";
import { type AbortHandle, type BatchCallback, forEachRequest, type QueuedRequest } from "./requests";

/** Sends what has left a queue, as soon as its writes may go. */
export class GroupSending {
  constructor(
    private readonly _oSteps: RequestSteps,
    private readonly _oWrites: CarriedWrites,
  ) {}

  /** Sends a group as one batch, or as several if one of its change sets needs the answer to another. The reads go last. */
  sendInBatches(group: RequestGroup, success?: BatchCallback, error?: ErrorCallback): AbortHandle[] {
    const remaining = changeSetsOf(group).map((changeSet) => this._dropVoid(changeSet));
    return this._oWrites.divide(remaining).flatMap((batch, index, { length }) => {
      const reads = index === length - 1 ? group.requests : [];
      return this._oWrites.sendInTurn(batch.flat(), () => this._sendBatch(batch, reads, success, error)) ?? [];
    });
  }

  sendSingly(group: RequestGroup, success?: BatchCallback, error?: ErrorCallback): AbortHandle[] {
    const records = this._dropVoid([...changeSetsOf(group).flat(), ...group.requests]);
    forEachRequest(reportLikeBatch(records, success, error), (record) => {
      const { request, fnSuccess, fnError } = record;
      request._handle = this._oWrites.sendInTurn([record], () =>
        this._prepare([record]).length > 0 ? this._oSteps._submitSingleRequest(request, fnSuccess, fnError) : undefined,
      );
    });
    return records.flatMap(({ request }) => request._handle ?? []);
  }

  private _sendBatch(
    changeSets: QueuedRequest[][],
    reads: QueuedRequest[],
    success?: BatchCallback,
    error?: ErrorCallback,
  ): AbortHandle | undefined {
    const leaving = changeSets.map((changeSet) => this._prepare(changeSet)).filter(({ length }) => length > 0);
    const records = [...leaving, ...this._prepare(reads)];
    if (records.length === 0) return undefined;

    const parts = records.map((record) =>
      Array.isArray(record) ? { __changeRequests: record.map(({ request }) => request) } : record.request,
    );
    return this._oSteps._submitBatchRequest(this._oSteps._createBatchRequest(parts), records, success, error);
  }

  /** Reports the requests that are not to be sent as aborted, and returns the others. */
  private _dropVoid(records: readonly QueuedRequest[]): QueuedRequest[] {
    const remaining: QueuedRequest[] = [];
    forEachRequest(records, (record) => {
      const { request, fnError } = record;
      if (this._oWrites.isVoid(request)) this._oSteps._processAborted(request, undefined, fnError);
      else remaining.push(record);
    });
    return remaining;
  }

  /** Drops what was withdrawn meanwhile, and makes the other requests ready to leave. */
  private _prepare(records: readonly QueuedRequest[]): QueuedRequest[] {
    const leaving = this._dropVoid(records);
    this._oWrites.seal(leaving);
    return leaving;
  }
}
