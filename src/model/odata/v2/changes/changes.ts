import { log } from "../../../../kit/log";
import { equal, extend, isObject } from "../../../../kit/objects";
import type { ErrorCallback } from "../../../../platform/odata/types";
import type MessageParser from "../../../message/MessageParser";
import type Context from "../../../Context";
import type { Cache } from "../../cache";
import { compareWithService, type GivenValue, isRefusalUnexplained, valueAt } from "../../conflicts";
import type { EntityCache } from "../../entityCache";
import type { NameSet } from "../../keys";
import ODataMessageParser from "../../ODataMessageParser";
import type { Timeline } from "../../timeline";
import type { AbortHandle, BatchCallback, ModelRequest } from "../transport/requests";
import type { Filing, Transport } from "../transport/transport";
import { EditQueue, type RequestWriter } from "./editQueue";
import { Edits, type EditTarget } from "./edits";
import { type Change, type ChangeDetails, type ChangeLedger, covers, givenNamesOf, isUnderWay } from "./ledger";
import { collectionToJoin, copyValues } from "./payloads";
import type { Turns } from "./turns";

/** The model around the changes. */
interface ChangeOwner extends RequestWriter {
  /** The edited copies, which readers see in place of the cached entries. */
  readonly mChangedEntities: EntityCache;
  /** Forgets a cached entry with its context. */
  _dropEntry(key: string): void;
  _redirectContext(context: Context, key: string): void;
  read(path: string): unknown;
  readonly oMessageParser?: MessageParser;
  checkMessages(): void;
}

/** A call of `update` or `remove`. */
interface ExplicitWrite {
  key: string;
  kind: "update" | "removal";
  batchGroupId?: string;
  data?: unknown;
  /** The ETag that the caller has chosen. */
  eTag?: string;
  /** The one that the model has for the entity. */
  knownETag?: string;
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
  private readonly ledger: ChangeLedger;
  private readonly edits: Edits;
  private readonly queue: EditQueue;

  constructor(
    private readonly owner: ChangeOwner,
    private readonly cache: Cache,
    private readonly timeline: Timeline,
    private readonly transport: Transport,
    private readonly turns: Turns,
  ) {
    this.ledger = turns.ledger;
    this.edits = new Edits(owner, cache, this.ledger);
    this.queue = new EditQueue(owner, cache, timeline, transport, this.ledger, this.edits);
  }

  /** Records an edit on a copy of its entity, and queues a request for that entity. */
  edit({ key, names }: EditTarget, value: unknown): void {
    const edit = { names, value, madeAt: this.timeline.tick() };
    this._setGivenUp(key, false);
    this.edits.add(key, edit);
    this.queue.add(key, edit);
    this._withdrawRefusals(key, ...names);
  }

  /** Takes back the edit that has replaced this value of a property, unless the service may have heard of it. */
  withdrawEdit({ key, names }: EditTarget, value: unknown): boolean {
    const edits = this.edits;
    const edit = edits.of(key).find((each) => equal(each.names, names));
    const isSent = edit && this.ledger.getWrites(key).some((write) => covers(write, edit));
    if (!edit || isSent || !equal(edit.base, value) || this.isCreated(edits.getCopy(key))) return false;

    edits.drop(key, (each) => each === edit);
    if (edits.getCopy(key)) edits.follow(key);
    else this._discard(key);
    return true;
  }

  submit(parameters?: SubmitParameters): AbortHandle {
    const { batchGroupId, merge, success, error } = parameters ?? {};
    if (batchGroupId && !this.transport.isDeferred(batchGroupId)) {
      log.fatal(`${this.owner} submitChanges: "${batchGroupId}" is not a deferred batch group!`);
    }

    let handles: AbortHandle[] = [];
    let aborted = false;
    function abort(): void {
      aborted = true;
      for (const handle of handles) handle.abort();
    }

    this.transport.whenReady(() => {
      this.queue.fill(Object.keys(this.owner.mChangedEntities), batchGroupId, merge);
      handles = this.transport.sendDeferred(batchGroupId, success, error);
      if (aborted) abort();
    });
    return { abort };
  }

  /** Drops the edits of the entities with these keys, or all edits. */
  reset(keys?: readonly string[] | null): void {
    const { mChangedEntities } = this.owner;
    for (const key of keys ?? Object.keys(mChangedEntities)) {
      if (Object.hasOwn(mChangedEntities, key)) this._giveUp(key);
      else log.warning(`${this.owner} - resetChanges: ${key} is not changed nor a valid change key!`);
    }
  }

  /** Queues the POST of an entry that the service does not know yet. What is told here holds for every attempt. */
  create(key: string, context: Context, request: ModelRequest, filing: Filing): void {
    const { requestUri, headers } = request;
    this.ledger.orders.set(context, { ...filing, requestUri, headers: { ...headers } });
    this.queue.track(key, this.transport.file({ ...request, key, context }, filing));
    this.transport.sendPromptly();
  }

  /** Drops a created entry that is not saved yet. Ignores any other context. */
  withdrawCreated(key: string, context: Context): void {
    if (this.ledger.orders.has(context)) this.drop(key);
  }

  /** Tells whether the data is an entry that the service does not know yet. */
  isCreated(data: unknown): boolean {
    return isObject(data) && !!collectionToJoin(data);
  }

  /** Tells whether a write is on its way, or waits for its turn. */
  isSaving(): boolean {
    return this.ledger.hasWritesUnderWay();
  }

  isBeingRemoved(key: string): boolean {
    return this.ledger.getWrites(key).some(({ kind }) => kind === "removal");
  }

  /** Brings the edits of an entity up to what the service has said of it. */
  follow(key: string): void {
    this.edits.follow(key);
  }

  /** Forgets an entity altogether, with its context, its edits and its cached entry. */
  drop(key: string): void {
    this._discard(key);
    this.owner._dropEntry(key);
  }

  /** Ends pending changes as saved. */
  fold(keys: NameSet): void {
    for (const key of Object.keys(keys)) {
      const [copy, cached] = [this.edits.getCopy(key), this.cache.get(key)];
      if (copy && cached) extend(true, cached, copyValues(this.owner.oMetadata, key, copy));
      delete this.owner.mChangedEntities[key];
    }
  }

  /**
   * Enters an explicit write at once, so that it keeps its place among the edits of the same task. Returns the step that
   * queues its request, for which `queue` is given the ETag.
   */
  enter(
    write: ExplicitWrite,
    queue: (eTag: string | undefined) => ModelRequest | undefined,
  ): () => ModelRequest | undefined {
    const { key, batchGroupId } = write;
    const change = this.ledger.open(this._describe(write));
    return () => {
      this.transport.keepWriteOrder(batchGroupId, key);
      const request = queue(change.eTag);
      if (isObject(request?.data)) change.values = copyValues(this.owner.oMetadata, key, request.data);
      if (request) this.ledger.attach(change, request);
      else this.ledger.close(change);
      this.transport.withdrawPlace(batchGroupId, key);
      return request;
    };
  }

  /** Ends the change that the service has taken, and returns it. That of a created entry is still to be adopted. */
  confirm(request: ModelRequest, eTag: string | undefined): Change | undefined {
    const change = this.ledger.find(request);
    if (!change) return undefined;
    this.ledger.close(change);
    this.ledger.refusedKeys.delete(change.key);
    this._withdrawRefusals(change.key);
    if (!request.context) this._save(change, request, eTag);
    return change;
  }

  /**
   * Moves the context of a created entry that was saved to the service's entry, and with it everything bound to it.
   * The edits that were made while the POST was under way become a pending change of that entry.
   */
  adopt({ key: temporaryKey, madeAt }: Change, context: Context, key: string | undefined): void {
    const laterEdits = this.edits.of(temporaryKey).filter((edit) => edit.madeAt > madeAt);
    const followers = this.ledger
      .getChanges(temporaryKey)
      .filter((change) => change.request?.context && isUnderWay(change));
    this.ledger.orders.delete(context);
    this.drop(temporaryKey);
    if (!key || !this.cache.get(key)) {
      for (const { request } of followers) if (request) request._aborted = true;
      return;
    }

    this.owner._redirectContext(context, key);
    this.owner.checkMessages();
    for (const edit of laterEdits) this.edits.add(key, edit);
    for (const follower of followers) this._turnIntoMerge(follower, key, madeAt);
    this.queue.resume(key, madeAt);
  }

  noteRefusal(request: ModelRequest, status: number): void {
    const change = this.ledger.find(request);
    if (!change) return;
    this.ledger.refusedKeys.add(change.key);
    if (status === 428) this.cache.requiresETags = true;
    if (status === 412) this.cache.takeConflict(change.key, change.eTag);
    if (change.kind === "edits" && !this.edits.getCopy(change.key)) this._explainRefusal(change.key, change);
  }

  /**
   * Closes a failed or aborted write, and returns it. Its edits stay pending, and those that waited for a failed POST are
   * queued anew.
   */
  keep(request: ModelRequest): Change | undefined {
    const change = this.ledger.find(request);
    if (!change) return undefined;
    this.ledger.close(change);
    this.edits.noteAttempt(change);
    if (!request.context) return change;
    if (!this.ledger.orders.get(request.context)?.isGivenUp) this.edits.keepCreated(change.key);
    this.queue.resume(change.key, change.madeAt);
    return change;
  }

  private _describe({ key, kind, data, eTag, knownETag }: ExplicitWrite): ChangeDetails {
    const cache = this.cache;
    const madeAt = this.timeline.tick();
    const cached = eTag ? undefined : cache.get(key);
    const values = cached && copyValues(this.owner.oMetadata, key, isObject(data) ? data : cached);
    const edits = values && this.edits.describe(key, values, kind, madeAt);
    // A pending edit may hide what the cache has got since, and then the caller has not seen that.
    const isSeen =
      !!edits && knownETag === cache.eTagOf(key) && compareWithService(cache, key, cached, edits) !== "changed";
    const seenETag = isSeen && kind === "update" ? cache.eTagBehind(key, Object.keys(values)) : knownETag;
    return { key, kind, madeAt, eTag: eTag || seenETag, edits };
  }

  /** Takes what a successful request has written into the cache. The edits that it did not cover stay pending. */
  private _save(change: Change, request: ModelRequest, eTag?: string): void {
    const { key, values = {} } = change;
    if (change.kind === "removal") {
      this.cache.takeRemoval(request, key);
      this.drop(key);
      return;
    }
    this.edits.drop(key, (edit) => covers(change, edit));
    const saved = this.cache.takeSaved(request, key, values, eTag, change.eTag);
    this.edits.rebase(
      key,
      givenNamesOf(change).filter((name) => saved.includes(name)),
    );

    // The cache knows better if a later write was answered first.
    if (eTag) this.turns.passOnETag(change, this.cache.eTagOf(key) ?? eTag);
  }

  /** Makes a POST that has waited for the successful one a MERGE of what was edited since. */
  private _turnIntoMerge(change: Change, key: string, since: number): void {
    const { request, values: all = {} } = change;
    if (!request) return;
    const entity = this.cache.get(key);
    const later = change.edits?.filter(({ madeAt }) => madeAt > since) ?? [];
    const edits = later.map((edit) => ({ ...edit, base: valueAt(entity, edit.names) }));
    const values = Object.fromEntries(edits.map(({ names: [name] }) => [name, all[name]]));
    const merge = this.owner._processChange(key, { ...values, __metadata: entity?.__metadata });
    Object.assign(request, merge, { key, context: undefined });
    Object.assign(change, { edits, values, eTag: merge.headers["If-Match"] });
    this.ledger.move(change, key);
  }

  private _giveUp(key: string): void {
    const [eTag, edits] = [this.edits.getCopy(key)?.__metadata?.etag, this.edits.of(key)];
    this._discard(key);
    this._explainRefusal(key, { eTag, edits });
  }

  /** Reads an entity whose edits were refused and given up, in either order, unless its present state is known. */
  private _explainRefusal(key: string, { eTag, edits = [] }: { eTag?: string; edits?: readonly GivenValue[] }): void {
    if (isRefusalUnexplained(this.cache, key, eTag, edits)) this.owner.read(`/${key}`);
  }

  private _discard(key: string): void {
    const { mChangeHandles, mChangedEntities } = this.owner;
    if (Object.hasOwn(mChangeHandles, key)) mChangeHandles[key].abort();
    delete mChangeHandles[key];
    delete mChangedEntities[key];
    this.ledger.refusedKeys.delete(key);
    this._setGivenUp(key, true);
    this._withdrawRefusals(key);
  }

  private _setGivenUp(key: string, isGivenUp: boolean): void {
    const order = this.ledger.orders.get(this.owner.getContext(`/${key}`));
    if (order) order.isGivenUp = isGivenUp;
  }

  /** Removes the error messages about refused changes at a path, once those are corrected or given up. */
  private _withdrawRefusals(...path: string[]): void {
    const { oMessageParser: parser } = this.owner;
    if (parser instanceof ODataMessageParser) parser._withdrawRefusals(...path);
  }
}
