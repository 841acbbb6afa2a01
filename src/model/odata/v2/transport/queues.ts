import { setOwn } from "../../../../kit/objects";
import type { ModelRequest, QueuedRequest } from "./requests";

/** What travels in one batch. */
export interface RequestGroup {
  /** The reads. */
  requests: QueuedRequest[];
  /** The other requests, by change set id. */
  changes?: Record<string, QueuedRequest[]>;
  /** The changes that have an entity key, by that key. */
  map?: Record<string, ModelRequest>;
}

/** Groups by batch group id. They leave in the order of a record's keys: whole numbers first, then oldest first. */
export type RequestQueue = Record<string, RequestGroup>;

/** Where requests without a batch group id, or changes without a change set id, are filed. */
export const UNNAMED = "undefined";

/** Queues a request. Returns it, or the earlier change of its entity that has absorbed it. */
export function enqueue(queue: RequestQueue, batchGroupId: string | undefined, record: QueuedRequest): ModelRequest {
  const group = fileUnder(queue, batchGroupId, { requests: [] });
  const { request, changeSetId, ...callbacks } = record;
  if (request.method === "GET") {
    group.requests.push({ request, ...callbacks });
    return request;
  }

  const queued = request.key ? fileUnder((group.map ??= {}), request.key, request) : request;
  if (queued === request) fileUnder((group.changes ??= {}), changeSetId, []).push(record);
  else absorb(queued, request);
  return queued;
}

/** Gives a queued change the payload and the ETag of a later one, which also revives it. */
export function absorb(queued: ModelRequest, later: ModelRequest): ModelRequest {
  if (later.method === "POST") queued.method = "POST";
  delete queued._aborted;
  queued.data = later.data;
  if (later.headers["If-Match"]) queued.headers["If-Match"] = later.headers["If-Match"];
  return queued;
}

export function changeSetsOf(group: RequestGroup): QueuedRequest[][] {
  return Object.values(group.changes ?? {});
}

/** Returns what a record holds under an id, after storing `fresh` there if it held nothing. */
function fileUnder<Value>(record: Record<string, Value>, id: string | undefined, fresh: NoInfer<Value>): Value {
  const name = id ?? UNNAMED;
  if (!Object.hasOwn(record, name)) setOwn(record, name, fresh);
  return record[name];
}
