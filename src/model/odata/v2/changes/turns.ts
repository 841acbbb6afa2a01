import { deepCopy, isObject } from "../../../../kit/objects";
import type { Entry } from "../../../../platform/odata/types";
import { type Cache, NO_STATE } from "../../cache";
import { compareWithService } from "../../conflicts";
import { partsOf, type Timeline } from "../../timeline";
import type ODataMetadata from "../../ODataMetadata";
import type { CarriedWrites } from "../transport/groupSending";
import type { AbortHandle, ModelRequest, QueuedRequest } from "../transport/requests";
import { type Change, ChangeLedger, givenNamesOf, isPlaceholder } from "./ledger";
import { readValues, withoutCreatedMark } from "./payloads";

/** What a write may need of the model before it can leave. */
interface EntityReader {
  readonly bDestroyed: boolean;
  readonly oMetadata: ODataMetadata;
  read(path: string, parameters: { batchGroupId: string; success(): void; error(): void }): unknown;
}

/** The group of the reads for which a write waits. No write may share it, since that might wait for the first in turn. */
const ETAG_READS = "qel.eTags";

/** Lets the writes to one entity reach the service in their order, each with the ETag that the one before has left. */
export class Turns implements CarriedWrites {
  readonly ledger = new ChangeLedger();

  constructor(
    private readonly reader: EntityReader,
    private readonly cache: Cache,
    private readonly timeline: Timeline,
  ) {}

  keyOf(request: ModelRequest): string | undefined {
    return this.ledger.find(request)?.key;
  }

  isVoid(request: ModelRequest): boolean {
    const change = this.ledger.find(request);
    return !!request._aborted || (!!change && isPlaceholder(change));
  }

  /**
   * Runs `send` when the requests may leave, which is at once unless one of them has to wait for the answer to an earlier
   * write. Aborting them while they wait marks them as aborted.
   */
  sendInTurn(records: readonly QueuedRequest[], send: () => AbortHandle | undefined): AbortHandle | undefined {
    const changes = this._changesOf(records);
    const awaited = changes.flatMap((change) =>
      this.ledger.getChanges(change.key).filter((earlier) => mustAwait(change, earlier)),
    );

    const leave = () => {
      for (const change of changes) this._noteOvertaking(change);
      for (const change of changes) change.leftAt = this.timeline.tick();
      return send();
    };
    const renewETags = () => changes.flatMap((change) => this._renewETag(change) ?? []);
    const renewals = awaited.length > 0 ? [] : renewETags();
    if (awaited.length === 0 && renewals.length === 0) return leave();

    for (const change of changes) change.leftAt = Infinity;
    // Callers take their data for sent by now, and may use those objects again.
    for (const { request } of records) request.data &&= deepCopy(request.data);
    let handle: AbortHandle | undefined;
    void Promise.all(awaited.map(({ closed }) => closed))
      .then(() => Promise.all(awaited.length > 0 ? renewETags() : renewals))
      .then(() => {
        if (!this.reader.bDestroyed) handle = leave();
      });
    return {
      abort() {
        if (handle) handle.abort();
        else for (const { request } of records) request._aborted = true;
      },
    };
  }

  /** Divides change sets among batches, so that none needs an ETag which an earlier one of its batch will bring. */
  divide(changeSets: readonly QueuedRequest[][]): QueuedRequest[][][] {
    const batches: QueuedRequest[][][] = [[]];
    const written = new Set<string>();
    for (const changeSet of changeSets.flatMap((all) => this._isolateRefused(all))) {
      const changes = this._changesOf(changeSet);
      if (changes.some((change) => isConditional(change) && written.has(change.key))) {
        batches.push([]);
        written.clear();
      }
      batches[batches.length - 1].push(changeSet);
      for (const { key } of changes) written.add(key);
    }
    return batches;
  }

  seal(changeSet: readonly QueuedRequest[]): void {
    for (const { request } of changeSet) {
      const change = this.ledger.find(request);
      if (request.data) request.data = withoutCreatedMark(request.data);
      if (change?.kind === "update" && isObject(request.data)) {
        change.values = readValues(this.reader.oMetadata, change.key, request.data);
      }
      if (change && !request.context) request._givenNames = givenNamesOf(change);
    }
    this._checkETagsOnce(changeSet);
  }

  /** Lets only the first write to an entity in a change set check the ETag. The set succeeds or fails as a whole. */
  private _checkETagsOnce(changeSet: readonly QueuedRequest[]): void {
    const changes = this._changesOf(changeSet);
    for (const key of new Set(changes.map((change) => change.key))) {
      const writes = changes.filter((change) => change.key === key);
      const version = writes.find(isConditional)?.eTag;
      for (const [position, { request, eTag }] of writes.entries()) {
        if (!request || !version) continue;
        if (position === 0) request.headers["If-Match"] = version;
        else if (eTag === version) request.headers["If-Match"] = "*";
      }
    }
  }

  /** Moves the writes that build on the same version as a saved one on to the version that it has made. */
  passOnETag(saved: Change, eTag: string | undefined): void {
    if (!eTag) return;
    for (const change of this.ledger.getChanges(saved.key)) {
      if (!isConditional(change) || change.eTag !== saved.eTag) continue;
      change.eTag = eTag;
      if (change.request && !Number.isFinite(change.leftAt)) change.request.headers["If-Match"] = eTag;
    }
  }

  /** Gives the writes of a request that is sent again the values of those that left since, which it would else undo. */
  catchUp(repeated: ModelRequest): void {
    for (const request of [repeated, ...partsOf(repeated)]) {
      const change = this.ledger.find(request);
      if (!change?.values || !isObject(request.data)) continue;
      const { values, laterValues = {} } = change;
      const newer = Object.fromEntries(Object.entries(laterValues).filter(([name]) => Object.hasOwn(values, name)));
      request.data = { ...request.data, ...newer };
      Object.assign(values, newer);
    }
  }

  /** Tells the unanswered writes to an entity what a later one, which leaves now, has written. */
  private _noteOvertaking({ key, values }: Change): void {
    for (const earlier of this.ledger.getChanges(key)) {
      if (Number.isFinite(earlier.leftAt)) earlier.laterValues = { ...earlier.laterValues, ...values };
    }
  }

  /**
   * Gives each entity whose last change was refused a change set of its own, so that it does not take the others down
   * again. What an application has put into one change set by name stays together.
   */
  private _isolateRefused(changeSet: readonly QueuedRequest[]): QueuedRequest[][] {
    const { refusedKeys } = this.ledger;
    const divided = new Map<string | undefined, QueuedRequest[]>();
    for (const record of changeSet) {
      const key = record.changeSetId === undefined ? this.ledger.find(record.request)?.key : undefined;
      const refused = key !== undefined && refusedKeys.has(key) ? key : undefined;
      divided.set(refused, [...(divided.get(refused) ?? []), record]);
    }
    return [...divided.values()];
  }

  /**
   * Moves a write on to the entity's present ETag if its own no longer holds, unless somebody else has changed the same
   * properties. Returns a promise if the entity has to be read for that.
   */
  private _renewETag(change: Change): Promise<void> | undefined {
    if (this._takePresentETag(change)) return undefined;
    return new Promise((resolve) => {
      const end = () => {
        this._takePresentETag(change);
        resolve();
      };
      this.reader.read(`/${change.key}`, { batchGroupId: ETAG_READS, success: end, error: end });
    });
  }

  /** Returns false if the cache does not know enough. */
  private _takePresentETag(change: Change): boolean {
    const { key, kind, edits } = change;
    const cached = this.cache.get(key);
    const present = cached?.__metadata?.etag;
    // Until the entity's state has been compared with the edits, the write must not get through.
    if (this.cache.requiresETags && !change.eTag && edits && !change.request?.context) {
      if (!present) return false;
      change.eTag = change.request!.headers["If-Match"] = NO_STATE;
    }
    const { eTag = "" } = change;
    const isOutdated = this.cache.isSpent(key, eTag) || (kind !== "removal" && eTag !== present);
    if (!isConditional(change) || !edits || !cached || !present || !isOutdated) return true;
    if (this.cache.isSpent(key, present)) return false;

    const state = compareWithService(this.cache, key, cached, edits);
    if (state === "unchanged") this._rebase(change, cached);
    return state !== "unknown";
  }

  /** Gives a write the present ETag, and the values that leave with its edits as they are now. */
  private _rebase(change: Change, cached: Entry): void {
    const { key, kind, request, values = {} } = change;
    const { type, etag } = cached.__metadata ?? {};
    if (!request || !etag) return;
    change.eTag = request.headers["If-Match"] = etag;
    if (kind === "edits") {
      const given = givenNamesOf(change);
      for (const name of Object.keys(values)) {
        if (given.includes(name)) continue;
        if (this.cache.isCovered(key, name)) values[name] = deepCopy(cached[name]);
        else delete values[name];
      }
      request.data = { __metadata: { type, etag }, ...values };
    }
  }

  private _changesOf(records: readonly QueuedRequest[]): Change[] {
    return records.flatMap(({ request }) => this.ledger.find(request) ?? []);
  }
}

/**
 * Tells whether a write must wait for an earlier one: for its ETag or key, or because that had not left yet when the
 * write was made.
 */
function mustAwait(change: Change, { leftAt, request }: Change): boolean {
  return leftAt !== undefined && (isConditional(change) || !!request?.context || leftAt > change.madeAt);
}

function isConditional({ eTag }: Change): boolean {
  return !!eTag && eTag !== "*";
}
