import type { Entry } from "../../../../platform/odata/types";
import type Context from "../../../Context";
import type { Cache } from "../../cache";
import type ODataMetadata from "../../ODataMetadata";
import type { Timeline } from "../../timeline";
import { absorb } from "../transport/queues";
import type { AbortHandle, ModelRequest } from "../transport/requests";
import type { Transport } from "../transport/transport";
import type { Edit, Edits } from "./edits";
import { type Change, type ChangeLedger, covers, givenNamesOf, isUnderWay } from "./ledger";
import { type ChangeGroup, collectionToJoin, copyValues } from "./payloads";

/** Describes the requests for edits. An application may replace the steps. */
export interface RequestWriter {
  readonly oMetadata: ODataMetadata;
  /** Withdraws the queued requests for an entity's edits. */
  readonly mChangeHandles: Record<string, AbortHandle>;
  getContext(path: string): Context;
  _resolveGroup(key: string): ChangeGroup;
  _processChange(key: string, entry: Entry, merge?: boolean): ModelRequest;
}

/** Where a change request is queued. */
interface Place extends ChangeGroup {
  isDeferred: boolean;
}

/** Gives edits their place among the requests, and their values when they leave. */
export class EditQueue {
  constructor(
    private readonly writer: RequestWriter,
    private readonly cache: Cache,
    private readonly timeline: Timeline,
    private readonly transport: Transport,
    private readonly ledger: ChangeLedger,
    private readonly edits: Edits,
  ) {}

  /** Queues a request for an edit that has just been made. */
  add(key: string, edit: Edit): void {
    const queue = () => {
      // The request for a later edit takes this one along.
      if (this.edits.of(key).at(-1)?.madeAt === edit.madeAt) this._queueEdits(key);
      this.transport.sendPromptly();
    };

    // An `update` is queued only after its caller has returned, and must stay ahead of this edit.
    const followsUpdate = this.ledger.getChanges(key).some(({ request }) => !request);
    if (followsUpdate && !this._placeOf(key).isDeferred) this.transport.whenReady(queue);
    else queue();
  }

  /** Gives their values to the requests of a deferred group, or of every one, that is about to leave. */
  fill(keys: readonly string[], batchGroupId?: string, merge?: boolean): void {
    for (const key of keys) {
      const isUnsent = this._isToBeCreated(key) || this._unsentEditsOf(key).length > 0;
      const place = isUnsent && this._findDeferredPlace(key, batchGroupId);
      if (place) this._queueValues(key, place, merge);
    }
  }

  /** Queues the edits that were held back while a created entry was being saved, unless they were submitted meanwhile. */
  resume(key: string, moment: number): void {
    if (!this._unsentEditsOf(key).some(({ madeAt }) => madeAt > moment)) return;
    this._queueEdits(key);
    this.transport.sendSoon();
  }

  /**
   * Notes a queued request for the edits of an entity. The entity's handle withdraws what is still queued. A request that
   * has left is beyond recall: disowning its answer would hide what the service holds.
   */
  track(key: string, request: ModelRequest): Change {
    const ledger = this.ledger;
    const details = { madeAt: this.timeline.tick(), eTag: request.headers["If-Match"] };
    const change = ledger.find(request) ?? ledger.open({ key, kind: "edits", ...details });
    ledger.attach(Object.assign(change, details), request);
    this.writer.mChangeHandles[key] = {
      abort() {
        for (const open of ledger.getChanges(key)) {
          if (open.kind === "edits" && open.request && !isUnderWay(open)) open.request._aborted = true;
        }
      },
    };
    return change;
  }

  /**
   * Queues a request for the edits of an entity. In a deferred group that is a placeholder, which keeps the entity's place
   * in line and gets its values when it is submitted. While a created entry is being saved, its edits wait for the outcome.
   */
  private _queueEdits(key: string): void {
    const copy = this.edits.getCopy(key);
    if (!copy || this._isBeingCreated(key)) return;
    const place = this._placeOf(key);
    this.transport.keepWriteOrder(place.batchGroupId, key);
    if (!place.isDeferred || collectionToJoin(copy)) this._queueValues(key, place);
    else this.track(key, this._queueChange(key, { __metadata: copy.__metadata }, place));
  }

  /** Tells whether an entry still needs a POST. */
  private _isToBeCreated(key: string): boolean {
    return !!collectionToJoin(this.edits.getCopy(key)) && !this._isBeingCreated(key);
  }

  private _isBeingCreated(key: string): boolean {
    return this.ledger.getChanges(key).some((change) => change.request?.context && isUnderWay(change));
  }

  /** Finds the group for an entity's edits: the deferred group that it was created for, else that of its type. */
  private _placeOf(key: string): Place {
    const order = this.ledger.orders.get(this.writer.getContext(`/${key}`));
    const isOrdered = order && this.transport.isDeferred(order.batchGroupId);
    const { batchGroupId, changeSetId } = isOrdered ? order : this.writer._resolveGroup(key);
    return { batchGroupId, changeSetId, isDeferred: this.transport.isDeferred(batchGroupId) };
  }

  /**
   * Finds an entity's place in the submitted group, or in any deferred one. A placeholder keeps its group even if the
   * groups were changed since.
   */
  private _findDeferredPlace(key: string, submitted?: string): Place | undefined {
    const batchGroupId = this.transport.findPlace(key, submitted);
    if (batchGroupId !== undefined) return { batchGroupId, isDeferred: true };
    const place = this._placeOf(key);
    return place.isDeferred && (!submitted || place.batchGroupId === submitted) ? place : undefined;
  }

  private _queueValues(key: string, place: Place, merge?: boolean): void {
    const entry = this._entryToSend(key, merge);
    const change = this.track(key, this._queueChange(key, entry, place, merge));
    change.values = copyValues(this.writer.oMetadata, key, entry);
    change.edits = this.edits.of(key).filter((edit) => covers(change, edit));
  }

  /**
   * Returns the pending copy, without the values that would undo a change of somebody else, which are those that its ETag
   * does not vouch for, or another open write: those that it changes, unless the user has edited them since. A PUT cannot
   * leave anything out, and repeats the other write's values instead.
   */
  private _entryToSend(key: string, merge?: boolean): Entry {
    const entry = { ...this.edits.getCopy(key) };
    if (collectionToJoin(entry)) return entry;
    const edits = this.edits.of(key);
    const isSafe = (name: string) =>
      name === "__metadata" || edits.some(({ names }) => names[0] === name) || this.cache.isCovered(key, name);
    if (merge !== false) for (const name of Object.keys(entry)) if (!isSafe(name)) delete entry[name];
    for (const write of this.ledger.getWrites(key)) {
      const stands = (edit: Edit) => write.kind === "edits" || !covers(write, edit);
      for (const name of givenNamesOf(write)) {
        if (edits.some((edit) => edit.names[0] === name && stands(edit))) continue;
        if (merge === false) entry[name] = write.values?.[name];
        else delete entry[name];
      }
    }
    return entry;
  }

  /** Queues a write and returns the queued request. A created entry has only one POST, which takes the new values. */
  private _queueChange(key: string, entry: Entry, place: Place, merge?: boolean): ModelRequest {
    const request = this.writer._processChange(key, entry, merge);
    if (!collectionToJoin(entry)) {
      if (place.isDeferred) request.key = key;
      return this.transport.file(request, place);
    }

    const queued = this.ledger.getChanges(key).find((change) => change.request?.context && !isUnderWay(change));
    if (queued?.request) return absorb(queued.request, request);
    const context = this.writer.getContext(`/${key}`);
    const { requestUri = request.requestUri, headers, success, error } = this.ledger.orders.get(context) ?? {};
    Object.assign(request, { key, context, requestUri, headers: { ...headers, ...request.headers } });
    // If an earlier attempt succeeds after all, this request only changes the entity, which is no news for the creator.
    return this.transport.file(request, {
      ...place,
      success: (...answer) => request.context && success?.(...answer),
      error: (...failure) => request.context && error?.(...failure),
    });
  }

  /**
   * Returns the edits that no request on its way carries, and that no `update` or `remove` is about to make pointless.
   */
  private _unsentEditsOf(key: string): Edit[] {
    const writes = this.ledger.getWrites(key).filter((write) => write.kind !== "edits" || isUnderWay(write));
    return this.edits.of(key).filter((edit) => !writes.some((write) => covers(write, edit)));
  }
}
