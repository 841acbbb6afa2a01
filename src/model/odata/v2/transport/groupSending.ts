import type { ErrorCallback } from "../../../../platform/odata/types";
import { reportLikeBatch } from "./groupReport";
import type ODataModel from "../ODataModel";
import { type AbortHandle, type BatchCallback, forEachRequest, type QueuedRequest } from "./requests";

/** Sends a group as one batch, or as several if one of its change sets needs the answer to another. The reads go last. */
export function sendInBatches(
  model: ODataModel,
  changeSets: QueuedRequest[][],
  reads: QueuedRequest[],
  success?: BatchCallback,
  error?: ErrorCallback,
): AbortHandle[] {
  const remaining = changeSets.map((changeSet) => dropVoid(model, changeSet));
  return model._oChanges.divide(remaining).flatMap((batch, index, { length }) => {
    const ownReads = index === length - 1 ? reads : [];
    return model._oChanges.sendInTurn(batch.flat(), () => sendBatch(model, batch, ownReads, success, error)) ?? [];
  });
}

function sendBatch(
  model: ODataModel,
  changeSets: QueuedRequest[][],
  reads: QueuedRequest[],
  success?: BatchCallback,
  error?: ErrorCallback,
): AbortHandle | undefined {
  const leaving = changeSets.map((changeSet) => prepare(model, changeSet)).filter(({ length }) => length > 0);
  const records = [...leaving, ...prepare(model, reads)];
  if (records.length === 0) return undefined;

  const parts = records.map((record) =>
    Array.isArray(record) ? { __changeRequests: record.map(({ request }) => request) } : record.request,
  );
  return model._submitBatchRequest(model._createBatchRequest(parts), records, success, error);
}

export function sendSingly(
  model: ODataModel,
  changeSets: QueuedRequest[][],
  reads: QueuedRequest[],
  success?: BatchCallback,
  error?: ErrorCallback,
): AbortHandle[] {
  const records = dropVoid(model, [...changeSets.flat(), ...reads]);
  forEachRequest(reportLikeBatch(records, success, error), (record) => {
    const { request, fnSuccess, fnError } = record;
    request._handle = model._oChanges.sendInTurn([record], () =>
      prepare(model, [record]).length > 0 ? model._submitSingleRequest(request, fnSuccess, fnError) : undefined,
    );
  });
  return records.flatMap(({ request }) => request._handle ?? []);
}

/** Reports the requests that are not to be sent as aborted, and returns the others. */
function dropVoid(model: ODataModel, records: readonly QueuedRequest[]): QueuedRequest[] {
  const remaining: QueuedRequest[] = [];
  forEachRequest(records, (record) => {
    const { request, fnError } = record;
    if (model._oChanges.isVoid(request)) model._processAborted(request, undefined, fnError);
    else remaining.push(record);
  });
  return remaining;
}

/** Drops what was withdrawn meanwhile, and makes the other requests ready to leave. */
function prepare(model: ODataModel, records: readonly QueuedRequest[]): QueuedRequest[] {
  const leaving = dropVoid(model, records);
  model._oChanges.seal(leaving);
  return leaving;
}
