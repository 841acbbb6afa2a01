import { getOwn } from "../../../../kit/objects";
import { clearDelayedCall, delayedCall, type TimerId } from "../../../../kit/timers";
import type { ErrorCallback, SuccessCallback } from "../../../../platform/odata/types";
import type ODataMetadata from "../../ODataMetadata";
import type { Timeline } from "../../timeline";
import { type CarriedWrites, GroupSending } from "./groupSending";
import { changeSetsOf, type RequestGroup, type RequestQueue, UNNAMED } from "./queues";
import type { Reloads } from "./reloads";
import type { AbortHandle, BatchCallback, FailureCallback, ModelRequest, RequestSteps } from "./requests";

/** The queues, which applications may look into, and what decides when they leave. */
interface QueueOwner extends RequestSteps {
  /** The immediate queue. */
  readonly mRequests: RequestQueue;
  /** The queue of the groups that wait to be submitted. */
  readonly mDeferredRequests: RequestQueue;
  readonly mDeferredBatchGroups: Record<string, string>;
  oRequestTimer?: TimerId;
  readonly bUseBatch?: boolean;
  readonly oMetadata: ODataMetadata;
  readonly bDestroyed: boolean;
}

/** Where a request is to be queued, and who hears of its outcome. */
export interface Filing {
  batchGroupId?: string;
  changeSetId?: string;
  /** By default, what the group is at present. */
  isDeferred?: boolean;
  success?: SuccessCallback;
  error?: FailureCallback;
}

/** Collects requests in groups, and sends each group when it is due: at the end of the task, or once it is submitted. */
export class Transport {
  private readonly groups: GroupSending;

  constructor(
    private readonly owner: QueueOwner,
    private readonly writes: CarriedWrites,
    private readonly reloads: Reloads,
    private readonly timeline: Timeline,
  ) {
    this.groups = new GroupSending(owner, writes);
  }

  isDeferred(batchGroupId: string | undefined): boolean {
    return batchGroupId !== undefined && Object.hasOwn(this.owner.mDeferredBatchGroups, batchGroupId);
  }

  /** Queues a request. Returns it, or the earlier change of its entity that has absorbed it. */
  file(request: ModelRequest, { batchGroupId, changeSetId, isDeferred, success, error }: Filing): ModelRequest {
    const { mRequests, mDeferredRequests } = this.owner;
    const ownQueue = (isDeferred ?? this.isDeferred(batchGroupId)) ? mDeferredRequests : mRequests;
    const queue = (request.method === "GET" && this.reloads.leavingQueue) || ownQueue;
    return this.owner._pushToRequestQueue(queue, batchGroupId, changeSetId, request, success, error);
  }

  /** Runs a step once the metadata is loaded, in the order of these calls. If loading fails, the step never runs. */
  whenReady(step: () => void): void {
    this.owner.oMetadata.loaded().then(
      () => this.owner.bDestroyed || step(),
      () => {},
    );
  }

  /** Runs `build`, which queues a request, once the metadata is there, and never before the caller has returned. */
  fileWhenReady(build: () => ModelRequest | undefined): AbortHandle {
    let request: ModelRequest | undefined;
    let aborted = false;

    function abort(): void {
      aborted = true;
      if (!request) return;
      request._aborted = true;
      request._handle?.abort();
    }

    this.whenReady(() => {
      request = build();
      this.sendSoon();
      if (aborted) abort();
    });
    return { abort };
  }

  /** Sends the immediate queue when the requests of the present task are all in it. */
  sendSoon(): void {
    this.owner.oRequestTimer ??= delayedCall(0, this, this._sendNow);
  }

  /** Sends the immediate queue soon, or at once if there are no batches in which further requests could join it. */
  sendPromptly(): void {
    if (this.owner.bUseBatch) this.sendSoon();
    else this._sendNow();
  }

  /** Sends one deferred group, or all of them. */
  sendDeferred(batchGroupId?: string, success?: BatchCallback, error?: ErrorCallback): AbortHandle[] {
    const { mDeferredRequests } = this.owner;
    return [this.owner._processRequestQueue(mDeferredRequests, batchGroupId, success, error)].flat();
  }

  cancelSending(): void {
    clearDelayedCall(this.owner.oRequestTimer);
    this.owner.oRequestTimer = undefined;
  }

  /** Sends one group of a queue, or all of them. The callbacks run once per group that had something to send. */
  sendQueue(
    queue: RequestQueue,
    batchGroupId?: string,
    success?: BatchCallback,
    error?: ErrorCallback,
  ): AbortHandle | AbortHandle[] {
    const { mRequests, mDeferredRequests, bUseBatch } = this.owner;
    const groupsToSend = () => Object.entries(queue).filter(([id]) => !batchGroupId || id === batchGroupId);
    const waitingKeys = this._keysWrittenBy(Object.entries(mRequests));
    if (queue !== mDeferredRequests) this.cancelSending();
    else if (this._keysWrittenBy(groupsToSend()).some((key) => waitingKeys.includes(key))) this._sendNow();

    if (bUseBatch) for (const [id, group] of groupsToSend()) this.reloads.addTo(queue, id, group);
    const handles = groupsToSend().flatMap(([id]) => {
      const group = this._dequeue(queue, id);
      if (!group) return [];
      return bUseBatch
        ? this.groups.sendInBatches(group, success, error)
        : this.groups.sendSingly(group, success, error);
    });
    return handles.length === 1 ? handles[0] : handles;
  }

  /** Sends the immediate queue early if a further write to the entity, in that group, would overtake a queued one. */
  keepWriteOrder(batchGroupId: string | undefined, key: string): void {
    if (this.isDeferred(batchGroupId)) return;
    const groups = Object.entries(this.owner.mRequests);
    const position = groups.findIndex(([id]) => id === (batchGroupId ?? UNNAMED));
    if (position >= 0 && this._keysWrittenBy(groups.slice(position + 1)).includes(key)) this._sendNow();
  }

  /** Finds the deferred group in which an entity has a place, among all of them or the one that is submitted. */
  findPlace(key: string, submitted?: string): string | undefined {
    const groups = Object.entries(this.owner.mDeferredRequests);
    return groups.find(([id, { map = {} }]) => {
      const waiting = getOwn(map, key);
      return waiting && !waiting._aborted && (!submitted || id === submitted);
    })?.[0];
  }

  /** Gives up an entity's place in a deferred group, so that its next write goes behind all that is queued by now. */
  withdrawPlace(batchGroupId: string | undefined, key: string): void {
    const map = getOwn(this.owner.mDeferredRequests, batchGroupId ?? UNNAMED)?.map ?? {};
    if (!getOwn(map, key)?.context) delete map[key];
  }

  private _sendNow(): void {
    this.owner._processRequestQueue(this.owner.mRequests);
  }

  private _keysWrittenBy(groups: [string, RequestGroup][]): string[] {
    const records = groups.flatMap(([, group]) => changeSetsOf(group).flat());
    return records.flatMap(({ request }) => this.writes.keyOf(request) ?? []);
  }

  /** Takes a group out of its queue, so that what callbacks and listeners queue meanwhile starts a new one. */
  private _dequeue(queue: RequestQueue, id: string): RequestGroup | undefined {
    const group = getOwn(queue, id);
    delete queue[id];
    const now = this.timeline.tick();
    for (const { request } of group ? changeSetsOf(group).flat() : []) request._dequeuedAt = now;
    return group;
  }
}
