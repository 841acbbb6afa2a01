import type { Dictionary } from "../../kit/objects";
import { isError } from "../../platform/odata/handlers";
import type { Entry, Feed, RequestHandle } from "../../platform/odata/types";
import { isFeed } from "../odata/entityCache";
import type { NameSet } from "../odata/keys";
import { type ModelRequest, outcomesOf } from "../odata/v1/requests";
import type AnalyticalBinding from "./AnalyticalBinding";
import type { Query } from "./queries";

export const RequestType = {
  /** Sections of one group. For the group without an id: the grand total and the total size. */
  groupMembersQuery: 1,
  /** The first rows of a deeper level, across all groups below one. */
  levelMembersQuery: 2,
  /** Those measures of multi-unit entries that have a single unit. */
  reloadMeasuresQuery: 3,
} as const;
export type RequestType = (typeof RequestType)[keyof typeof RequestType];

/** The answer to one query. */
export interface Page {
  rows: Entry[];
  /** The inline count, if the service sent it. */
  count?: number;
}

/** Queries that succeed or fail together. */
interface PendingRequest {
  answers: unknown[];
  unanswered: number;
  /** Takes the answers over, and notes in `changed` the keys of the entities that it has written. */
  take(pages: Page[], changed: NameSet): void;
}

/** One query on its way. A failure is answered with no data; the model reports it. */
interface Read {
  request: ModelRequest;
  answer(data?: unknown): void;
}

/** The fields in which a binding shows its requests. Only this module writes them. */
export interface RequestFields {
  /** By request id. */
  oPendingRequests: Dictionary<PendingRequest>;
  oPendingRequestHandle: RequestHandle[];
  /** For each request id, the ids whose answers are awaited together with its own. */
  oGroupedRequests: Dictionary<string[]>;
  aBatchRequestQueue: Read[];
}

export function createRequestFields(): RequestFields {
  return { oPendingRequests: {}, oPendingRequestHandle: [], oGroupedRequests: {}, aBatchRequestQueue: [] };
}

/** Sends the queries as one request. Does nothing while a request of that id is pending. */
export function send(binding: AnalyticalBinding, id: string, queries: Query[], take: PendingRequest["take"]): void {
  const { oModel: model, bUseBatchRequests } = binding;
  const path = model.resolve(binding.sPath, binding.oContext);
  if (!path || queries.length === 0 || binding.oPendingRequests[id]) return;

  const pending: PendingRequest = (binding.oPendingRequests[id] = { answers: [], unanswered: queries.length, take });
  for (const [index, query] of queries.entries()) {
    const request = model._createRequest(model._createRequestUrl(path, null, query, bUseBatchRequests), "GET", true);
    const answer = (data?: unknown) => {
      if (binding.oPendingRequests[id] !== pending) return;
      pending.answers[index] = data;
      pending.unanswered--;
      settle(binding, id);
    };
    if (bUseBatchRequests) queueForBatch(binding, { request, answer });
    else submit(binding, { request, answer }, false);
  }
  binding.fireDataRequested();
}

function queueForBatch(binding: AnalyticalBinding, read: Read): void {
  if (binding.aBatchRequestQueue.push(read) === 1) queueMicrotask(() => sendBatch(binding));
}

function sendBatch(binding: AnalyticalBinding): void {
  const reads = binding.aBatchRequestQueue.splice(0);
  if (reads.length === 0) return;
  const batch = binding.oModel._createBatchRequest(
    reads.map(({ request }) => request),
    true,
  );
  function answer(data?: unknown): void {
    for (const [index, { result }] of outcomesOf(batch, data).entries())
      reads[index].answer(isError(result) ? undefined : result.data);
  }
  submit(binding, { request: batch, answer }, true);
}

function submit(binding: AnalyticalBinding, { request, answer }: Read, isBatch: boolean): void {
  function finish(data?: unknown): void {
    binding.oPendingRequestHandle = binding.oPendingRequestHandle.filter((other) => other !== handle);
    answer(data);
  }
  const handle: RequestHandle = binding.oModel._submitRequest(request, isBatch, finish, () => finish());
  binding.oPendingRequestHandle.push(handle);
}

/**
 * Takes over the answers of a grouping once all have come, so that a consumer never sees a level without those that
 * were loaded with it. A failure alone fires no "change", which would only make the consumer ask again.
 */
function settle(binding: AnalyticalBinding, id: string): void {
  const ids = binding.oGroupedRequests[id] ?? [id];
  const requests = ids.flatMap((member) => binding.oPendingRequests[member] ?? []);
  if (requests.some(({ unanswered }) => unanswered > 0)) return;
  for (const member of ids) delete binding.oPendingRequests[member];
  binding._cleanupGroupingForCompletedRequest(id);

  const changed: NameSet = {};
  for (const { answers, take } of requests) {
    if (!answers.every(isFeed)) continue;
    take(answers.map(toPage), changed);
    binding.bNeedsUpdate = true;
  }
  binding.oModel.checkUpdate(false, false, changed);
  binding.checkUpdate();
  for (const _ of requests) binding.fireDataReceived();
}

function toPage({ results, __count }: Feed): Page {
  return { rows: results, count: __count === undefined ? undefined : Number(__count) };
}

/** Joins requests into a grouping, whose answers are awaited together. Groupings that share a request become one. */
export function groupRequests(binding: AnalyticalBinding, ids: readonly string[]): void {
  const grouping = [...new Set(ids.flatMap((id) => binding.oGroupedRequests[id] ?? id))];
  for (const id of grouping) binding.oGroupedRequests[id] = grouping;
}

export function dropCompletedGrouping(binding: AnalyticalBinding, id: string): boolean {
  const grouping = binding.oGroupedRequests[id] ?? [id];
  if (grouping.some((member) => binding.oPendingRequests[member])) return false;
  for (const member of grouping) delete binding.oGroupedRequests[member];
  return true;
}

export function abortAll(binding: AnalyticalBinding): void {
  const handles = binding.oPendingRequestHandle;
  Object.assign(binding, createRequestFields());
  for (const handle of handles) handle.abort();
}
