import type { ErrorCallback } from "../../../../platform/odata/types";
import { reportLikeBatch } from "./groupReport";
import { changeSetsOf, type RequestGroup } from "./queues";
import {
  type AbortHandle,
  type BatchCallback,
  forEachRequest,
  type ModelRequest,
  type QueuedRequest,
  type RequestSteps,
} from "./requests";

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

/** Sends what has left a queue, as soon as its writes may go. */
export class GroupSending {
  constructor(
    private readonly steps: RequestSteps,
    private readonly writes: CarriedWrites,
  ) {}

  /** Sends a group as one batch, or as several if one of its change sets needs the answer to another. The reads go last. */
  sendInBatches(group: RequestGroup, success?: BatchCallback, error?: ErrorCallback): AbortHandle[] {
    const remaining = changeSetsOf(group).map((changeSet) => this._dropVoid(changeSet));
    return this.writes.divide(remaining).flatMap((batch, index, { length }) => {
      const reads = index === length - 1 ? group.requests : [];
      return this.writes.sendInTurn(batch.flat(), () => this._sendBatch(batch, reads, success, error)) ?? [];
    });
  }

  sendSingly(group: RequestGroup, success?: BatchCallback, error?: ErrorCallback): AbortHandle[] {
    const records = this._dropVoid([...changeSetsOf(group).flat(), ...group.requests]);
    forEachRequest(reportLikeBatch(records, success, error), (record) => {
      const { request, fnSuccess, fnError } = record;
      request._handle = this.writes.sendInTurn([record], () =>
        this._prepare([record]).length > 0 ? this.steps._submitSingleRequest(request, fnSuccess, fnError) : undefined,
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
    return this.steps._submitBatchRequest(this.steps._createBatchRequest(parts), records, success, error);
  }

  /** Reports the requests that are not to be sent as aborted, and returns the others. */
  private _dropVoid(records: readonly QueuedRequest[]): QueuedRequest[] {
    const remaining: QueuedRequest[] = [];
    forEachRequest(records, (record) => {
      const { request, fnError } = record;
      if (this.writes.isVoid(request)) this.steps._processAborted(request, undefined, fnError);
      else remaining.push(record);
    });
    return remaining;
  }

  /** Drops what was withdrawn meanwhile, and makes the other requests ready to leave. */
  private _prepare(records: readonly QueuedRequest[]): QueuedRequest[] {
    const leaving = this._dropVoid(records);
    this.writes.seal(leaving);
    return leaving;
  }
}
