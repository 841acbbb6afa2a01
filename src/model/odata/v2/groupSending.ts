/*
 * Takes the queued requests of one group and hands them to the model, either packed into batches
 * or one at a time. Change sets are cleared of withdrawn requests first, then `sendInTurn` runs a
 * callback that prepares the requests again right before they leave, since one may be aborted in
 * between. What passes both checks is submitted, and the abort handles go back to the caller. The
 * ledger of changes and the flags on each request are the state shared by these steps.
 */
import { isObject } from "../../../kit/objects";
import type { ErrorCallback } from "../../../platform/odata/types";
import { isPlaceholder } from "./changeLedger";
import { readValues, withoutCreatedMark } from "./changeRequests";
import { reportLikeBatch } from "./groupReport";
import type ODataModel from "./ODataModel";
import { type AbortHandle, type BatchCallback, forEachRequest, type QueuedRequest } from "./requests";
import { checkETagsOnce, sendInTurn, splitAtDependencies } from "./turns";

/** Sends a group as one batch, or as several if one of its change sets needs the answer to another. The reads go last. */
export function sendInBatches(
  model: ODataModel,
  changeSets: QueuedRequest[][],
  reads: QueuedRequest[],
  success?: BatchCallback,
  error?: ErrorCallback,
): AbortHandle[] {
  // Filtering comes before the split, so a withdrawn request cannot cause one. The reads are
  // checked later, in `sendBatch`.
  const remaining = changeSets.map((changeSet) => dropWithdrawn(model, changeSet));
  return splitAtDependencies(model, remaining).flatMap((batch, index, { length }) => {
    // With three batches, indexes 0 and 1 get no reads and index 2 gets them all.
    const ownReads = index === length - 1 ? reads : [];
    return sendInTurn(model, batch.flat(), () => sendBatch(model, batch, ownReads, success, error)) ?? [];
  });
}

function sendBatch(
  model: ODataModel,
  changeSets: QueuedRequest[][],
  reads: QueuedRequest[],
  success?: BatchCallback,
  error?: ErrorCallback,
): AbortHandle | undefined {
  // A change set that lost all its requests is left out, so no empty one gets into the batch.
  const leaving = changeSets.map((changeSet) => prepare(model, changeSet)).filter(({ length }) => length > 0);
  for (const changeSet of leaving) checkETagsOnce(model, changeSet);
  const records = [...leaving, ...prepare(model, reads)];
  if (records.length === 0) return undefined;

  // The nesting tells the two kinds apart: `[[a, b], c]` becomes a change set of `a` and `b`,
  // followed by the plain request `c`.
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
  const records = dropWithdrawn(model, [...changeSets.flat(), ...reads]);
  forEachRequest(reportLikeBatch(records, success, error), (record) => {
    const { request, fnSuccess, fnError } = record;
    request._handle = sendInTurn(model, [record], () =>
      prepare(model, [record]).length > 0 ? model._submitSingleRequest(request, fnSuccess, fnError) : undefined,
    );
  });
  return records.flatMap(({ request }) => request._handle ?? []);
}

/** Reports the aborted requests and the placeholders without values as aborted, and returns the others. */
function dropWithdrawn(model: ODataModel, records: readonly QueuedRequest[]): QueuedRequest[] {
  const remaining: QueuedRequest[] = [];
  forEachRequest(records, (record) => {
    const { request, fnError } = record;
    const change = model._oLedger.find(request);
    // A request without a ledger entry, such as a read, is dropped only when it was aborted.
    if (request._aborted || (change && isPlaceholder(change))) model._processAborted(request, undefined, fnError);
    else remaining.push(record);
  });
  return remaining;
}

/** Drops the withdrawn requests, and makes the others ready to be sent. */
function prepare(model: ODataModel, records: readonly QueuedRequest[]): QueuedRequest[] {
  const leaving = dropWithdrawn(model, records);
  for (const { request } of leaving) {
    const change = model._oLedger.find(request);
    // The mark has to go first, because the values recorded for an update are read from this data.
    if (request.data) request.data = withoutCreatedMark(request.data);
    if (change?.kind === "update" && isObject(request.data))
      change.values = readValues(model, change.key, request.data);
  }
  return leaving;
}
