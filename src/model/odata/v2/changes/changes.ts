import { log } from "../../../../kit/log";
import { equal, extend, isObject } from "../../../../kit/objects";
import type { ErrorCallback } from "../../../../platform/odata/types";
import type MessageParser from "../../../message/MessageParser";
import type Context from "../../../Context";
import type { Cache } from "../../cache";
import { valueAt } from "../../conflicts";
import type { EntityCache } from "../../entityCache";
import type { NameSet } from "../../keys";
import ODataMessageParser from "../../ODataMessageParser";
import type { Timeline } from "../../timeline";
import type { AbortHandle, BatchCallback, ModelRequest } from "../transport/requests";
import type { Filing, Transport } from "../transport/transport";
import { EditQueue, type RequestWriter } from "./editQueue";
import { Edits } from "./edits";
import { type Change, type ChangeLedger, covers, givenNamesOf, isUnderWay } from "./ledger";
import { collectionToJoin, copyValues } from "./payloads";
import type { Turns } from "./turns";

/** The model around the changes. */
interface ChangeOwner extends RequestWriter {
  /** The edited copies, which readers see in place of the cached entries. */
  readonly mChangedEntities: EntityCache;
  /** Forgets a cached entry with its context. */
  _dropEntry(key: string): void;
  _redirectContext(context: Context, key: string): void;
  readonly oMessageParser?: MessageParser;
  checkMessages(): void;
}

/** A property of an entity, or of a complex value in it, to which the names lead. */
export interface EditTarget {
  key: string;
  names: string[];
}

export interface SubmitParameters {
  /** A deferred batch group; all of them by default. */
  batchGroupId?: string;
  /** False sends a change that has to be queued anew, after a failure, with PUT. */
  merge?: boolean;
  /** Runs for each batch that was answered, even if the service refused some of its parts. */
  success?: BatchCallback;
  error?: ErrorCallback;
}

/**
 * What the user has done and the service has not confirmed yet: edits, created entries and the writes under way, each
 * with the state of the service that it was made over.
 */
export class Changes {
  private readonly _oLedger: ChangeLedger;
  private readonly _oEdits: Edits;
  private readonly _oQueue: EditQueue;

  constructor(
    private readonly _oOwner: ChangeOwner,
    private readonly _oCache: Cache,
    private readonly _oTimeline: Timeline,
    private readonly _oTransport: Transport,
    private readonly _oTurns: Turns,
  ) {
    this._oLedger = _oTurns.ledger;
    this._oEdits = new Edits(_oOwner, _oCache, this._oLedger);
    this._oQueue = new EditQueue(_oOwner, _oCache, _oTimeline, _oTransport, this._oLedger, this._oEdits);
  }

  /** Records an edit on a copy of its entity, and queues a request for that entity. */
  edit({ key, names }: EditTarget, value: unknown): void {
    const edit = { names, value, madeAt: this._oTimeline.tick() };
    this._setGivenUp(key, false);
    this._oEdits.add(key, edit);
    this._oQueue.add(key, edit);
  }

  /** Takes back the edit that has replaced this value of a property, unless the service may have heard of it. */
  withdrawEdit({ key, names }: EditTarget, value: unknown): boolean {
    const edits = this._oEdits;
    const edit = edits.of(key).find((each) => equal(each.names, names));
    const isSent = edit && this._oLedger.getWrites(key).some((write) => covers(write, edit));
    if (!edit || isSent || !equal(edit.base, value) || this.isCreated(edits.getCopy(key))) return false;

    edits.drop(key, (each) => each === edit);
    if (edits.getCopy(key)) edits.follow(key);
    else this._discard(key);
    return true;
  }

  submit({ batchGroupId, merge, success, error }: SubmitParameters = {}): AbortHandle {
    if (batchGroupId && !this._oTransport.isDeferred(batchGroupId)) {
      log.fatal(`${this._oOwner} submitChanges: "${batchGroupId}" is not a deferred batch group!`);
    }

    let handles: AbortHandle[] = [];
    let aborted = false;
    function abort(): void {
      aborted = true;
      for (const handle of handles) handle.abort();
    }

    this._oTransport.whenReady(() => {
      this._oQueue.fill(Object.keys(this._oOwner.mChangedEntities), batchGroupId, merge);
      handles = this._oTransport.sendDeferred(batchGroupId, success, error);
      if (aborted) abort();
    });
    return { abort };
  }

  /** Drops the edits of the entities with these keys, or all edits. */
  reset(keys?: readonly string[] | null): void {
    const { mChangedEntities } = this._oOwner;
    for (const key of keys ?? Object.keys(mChangedEntities)) {
      if (Object.hasOwn(mChangedEntities, key)) this._discard(key);
      else log.warning(`${this._oOwner} - resetChanges: ${key} is not changed nor a valid change key!`);
    }
  }

  /** Queues the POST of an entry that the service does not know yet. What is told here holds for every attempt. */
  create(key: string, context: Context, request: ModelRequest, filing: Filing): void {
    const { requestUri, headers } = request;
    this._oLedger.orders.set(context, { ...filing, requestUri, headers: { ...headers } });
    this._oQueue.track(key, this._oTransport.file({ ...request, key, context }, filing));
    this._oTransport.sendEdits();
  }

  /** Drops a created entry that is not saved yet. Ignores any other context. */
  withdrawCreated(key: string, context: Context): void {
    if (this._oLedger.orders.has(context)) this.drop(key);
  }

  /** Tells whether the data is an entry that the service does not know yet. */
  isCreated(data: unknown): boolean {
    return isObject(data) && !!collectionToJoin(data);
  }

  isBeingRemoved(key: string): boolean {
    return this._oLedger.getWrites(key).some(({ kind }) => kind === "removal");
  }

  /** Brings the edits of an entity up to what the service has said of it. */
  follow(key: string): void {
    this._oEdits.follow(key);
  }

  /** Forgets an entity altogether, with its context, its edits and its cached entry. */
  drop(key: string): void {
    this._discard(key);
    this._oOwner._dropEntry(key);
  }

  /** Ends pending changes as saved. */
  fold(keys: NameSet): void {
    for (const key of Object.keys(keys)) {
      const [copy, cached] = [this._oEdits.getCopy(key), this._oCache.get(key)];
      if (copy && cached) extend(true, cached, copyValues(this._oOwner.oMetadata, key, copy));
      delete this._oOwner.mChangedEntities[key];
    }
  }

  /** Enters an explicit write at once, so that it keeps its place among the edits of the same task. */
  open(key: string, kind: Change["kind"], data?: unknown, givenETag?: string, knownETag?: string): Change {
    const cache = this._oCache;
    const madeAt = this._oTimeline.tick();
    const cached = givenETag ? undefined : cache.get(key);
    const values = cached && copyValues(this._oOwner.oMetadata, key, isObject(data) ? data : cached);
    const edits = values && this._oEdits.describe(key, values, kind, madeAt);
    const isSeen = kind === "update" && !!values && knownETag === cache.eTagOf(key);
    const seenETag = isSeen ? cache.eTagBehind(key, Object.keys(values)) : knownETag;
    return this._oLedger.open({ key, kind, madeAt, eTag: givenETag || seenETag, edits });
  }

  /** Notes the request that an explicit write has become, if it could be built. */
  attach(change: Change, request: ModelRequest | undefined): void {
    if (isObject(request?.data)) change.values = copyValues(this._oOwner.oMetadata, change.key, request.data);
    if (request) this._oLedger.attach(change, request);
    else this._oLedger.close(change);
  }

  /** Ends the change that the service has taken, and returns it. That of a created entry is still to be adopted. */
  confirm(request: ModelRequest, eTag: string | undefined): Change | undefined {
    const change = this._oLedger.find(request);
    if (!change) return undefined;
    this._oLedger.close(change);
    this._oLedger.refusedKeys.delete(change.key);
    this._withdrawRefusals(change.key);
    if (!request.context) this._save(change, request, eTag);
    return change;
  }

  /**
   * Moves the context of a created entry that was saved to the service's entry, and with it everything bound to it.
   * The edits that were made while the POST was under way become a pending change of that entry.
   */
  adopt({ key: temporaryKey, madeAt }: Change, context: Context, key: string | undefined): void {
    const laterEdits = this._oEdits.of(temporaryKey).filter((edit) => edit.madeAt > madeAt);
    const followers = this._oLedger
      .getChanges(temporaryKey)
      .filter((change) => change.request?.context && isUnderWay(change));
    this._oLedger.orders.delete(context);
    this.drop(temporaryKey);
    if (!key || !this._oCache.get(key)) {
      for (const { request } of followers) if (request) request._aborted = true;
      return;
    }

    this._oOwner._redirectContext(context, key);
    this._oOwner.checkMessages();
    for (const edit of laterEdits) this._oEdits.add(key, edit);
    for (const follower of followers) this._turnIntoMerge(follower, key, madeAt);
    this._oQueue.resume(key, madeAt);
  }

  noteRefusal(request: ModelRequest, status: number): void {
    const change = this._oLedger.find(request);
    if (!change) return;
    this._oLedger.refusedKeys.add(change.key);
    if (status === 412) this._oCache.takeConflict(change.key, change.eTag);
  }

  /** Closes a failed or aborted write, whose edits stay pending. Edits that waited for a failed POST are queued anew. */
  keep(request: ModelRequest): void {
    const change = this._oLedger.find(request);
    if (!change) return;
    this._oLedger.close(change);
    if (!request.context) return;
    if (!this._oLedger.orders.get(request.context)?.isGivenUp) this._oEdits.keepCreated(change.key);
    this._oQueue.resume(change.key, change.madeAt);
  }

  /** Takes what a successful request has written into the cache. The edits that it did not cover stay pending. */
  private _save(change: Change, request: ModelRequest, eTag?: string): void {
    const { key, values = {} } = change;
    if (change.kind === "removal") {
      this._oCache.takeRemoval(request, key);
      this.drop(key);
      return;
    }
    this._oEdits.drop(key, (edit) => covers(change, edit));
    this._oCache.takeSaved(request, key, values, eTag, change.eTag);
    this._oEdits.rebase(key, givenNamesOf(change));

    // The cache knows better if a later write was answered first.
    if (eTag) this._oTurns.passOnETag(change, this._oCache.eTagOf(key) ?? eTag);
  }

  /** Makes a POST that has waited for the successful one a MERGE of what was edited since. */
  private _turnIntoMerge(change: Change, key: string, since: number): void {
    const { request, values: all = {} } = change;
    if (!request) return;
    const entity = this._oCache.get(key);
    const later = change.edits?.filter(({ madeAt }) => madeAt > since) ?? [];
    const edits = later.map((edit) => ({ ...edit, base: valueAt(entity, edit.names) }));
    const values = Object.fromEntries(edits.map(({ names: [name] }) => [name, all[name]]));
    const merge = this._oOwner._processChange(key, { ...values, __metadata: entity?.__metadata });
    Object.assign(request, merge, { key, context: undefined });
    Object.assign(change, { edits, values, eTag: merge.headers["If-Match"] });
    this._oLedger.move(change, key);
  }

  private _discard(key: string): void {
    const { mChangeHandles, mChangedEntities } = this._oOwner;
    if (Object.hasOwn(mChangeHandles, key)) mChangeHandles[key].abort();
    delete mChangeHandles[key];
    delete mChangedEntities[key];
    this._oLedger.refusedKeys.delete(key);
    this._setGivenUp(key, true);
    this._withdrawRefusals(key);
  }

  private _setGivenUp(key: string, isGivenUp: boolean): void {
    const order = this._oLedger.orders.get(this._oOwner.getContext(`/${key}`));
    if (order) order.isGivenUp = isGivenUp;
  }

  /** Removes the error messages about refused changes of an entity, once those are corrected or given up. */
  private _withdrawRefusals(key: string): void {
    const { oMessageParser: parser } = this._oOwner;
    if (parser instanceof ODataMessageParser) parser._withdrawRefusals(key);
  }
}
