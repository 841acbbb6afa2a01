import { deepCopy, isObject } from "../../../../kit/objects";
import type { Entry } from "../../../../platform/odata/types";
import { compareWithService } from "../../conflicts";
import { partsOf } from "../../timeline";
import { type Change, givenNamesOf } from "./ledger";
import type ODataModel from "../ODataModel";
import type { AbortHandle, ModelRequest, QueuedRequest } from "../transport/requests";

/** The group of the reads for which a write waits. No write may share it, since that might wait for the first in turn. */
const ETAG_READS = "qel.eTags";

// The writes to one entity must reach the service in their order, each with the ETag that the one before has left.

/**
 * Runs `send` when the requests may leave, which is at once unless one of them has to wait for the answer to an earlier
 * write. Aborting them while they wait marks them as aborted.
 */
export function sendInTurn(
  model: ODataModel,
  records: readonly QueuedRequest[],
  send: () => AbortHandle | undefined,
): AbortHandle | undefined {
  const changes = changesOf(model, records);
  const awaited = changes.flatMap((change) =>
    model._oChanges.ledger.getChanges(change.key).filter((earlier) => mustAwait(change, earlier)),
  );

  function leave(): AbortHandle | undefined {
    for (const change of changes) noteOvertaking(model, change);
    for (const change of changes) change.leftAt = model._oTimeline.tick();
    return send();
  }
  const renewETags = () => changes.flatMap((change) => renewETag(model, change) ?? []);
  const renewals = awaited.length > 0 ? [] : renewETags();
  if (awaited.length === 0 && renewals.length === 0) return leave();

  for (const change of changes) change.leftAt = Infinity;
  // Callers take their data for sent by now, and may use those objects again.
  for (const { request } of records) request.data &&= deepCopy(request.data);
  let handle: AbortHandle | undefined;
  void Promise.all(awaited.map(({ closed }) => closed))
    .then(() => Promise.all(awaited.length > 0 ? renewETags() : renewals))
    .then(() => {
      if (!model.bDestroyed) handle = leave();
    });
  return {
    abort() {
      if (handle) handle.abort();
      else for (const { request } of records) request._aborted = true;
    },
  };
}

/**
 * Tells whether a write must wait for an earlier one: for its ETag or key, or because that had not left yet when the
 * write was made.
 */
function mustAwait(change: Change, { leftAt, request }: Change): boolean {
  return leftAt !== undefined && (isConditional(change) || !!request?.context || leftAt > change.madeAt);
}

/** Tells the unanswered writes to an entity what a later one, which leaves now, has written. */
function noteOvertaking(model: ODataModel, { key, values }: Change): void {
  for (const earlier of model._oChanges.ledger.getChanges(key)) {
    if (Number.isFinite(earlier.leftAt)) earlier.laterValues = { ...earlier.laterValues, ...values };
  }
}

/** Gives the writes of a request that is sent again the values of those that left since, which it would else undo. */
export function catchUp(model: ODataModel, repeated: ModelRequest): void {
  for (const request of [repeated, ...partsOf(repeated)]) {
    const change = model._oChanges.ledger.find(request);
    if (!change?.values || !isObject(request.data)) continue;
    const { values, laterValues = {} } = change;
    const newer = Object.fromEntries(Object.entries(laterValues).filter(([name]) => Object.hasOwn(values, name)));
    request.data = { ...request.data, ...newer };
    Object.assign(values, newer);
  }
}

/** Divides change sets among batches, so that none needs an ETag which an earlier one of its batch will bring. */
export function divide(model: ODataModel, changeSets: readonly QueuedRequest[][]): QueuedRequest[][][] {
  const batches: QueuedRequest[][][] = [[]];
  const written = new Set<string>();
  for (const changeSet of changeSets.flatMap((all) => isolateRefused(model, all))) {
    const changes = changesOf(model, changeSet);
    if (changes.some((change) => isConditional(change) && written.has(change.key))) {
      batches.push([]);
      written.clear();
    }
    batches[batches.length - 1].push(changeSet);
    for (const { key } of changes) written.add(key);
  }
  return batches;
}

/**
 * Gives each entity whose last change was refused a change set of its own, so that it does not take the others down
 * again. What an application has put into one change set by name stays together.
 */
function isolateRefused(model: ODataModel, changeSet: readonly QueuedRequest[]): QueuedRequest[][] {
  const { refusedKeys } = model._oChanges.ledger;
  const divided = new Map<string | undefined, QueuedRequest[]>();
  for (const record of changeSet) {
    const key = record.changeSetId === undefined ? model._oChanges.ledger.find(record.request)?.key : undefined;
    const refused = key !== undefined && refusedKeys.has(key) ? key : undefined;
    divided.set(refused, [...(divided.get(refused) ?? []), record]);
  }
  return [...divided.values()];
}

/** Lets only the first write to an entity in a change set check the ETag. The set succeeds or fails as a whole. */
export function checkETagsOnce(model: ODataModel, changeSet: readonly QueuedRequest[]): void {
  const changes = changesOf(model, changeSet);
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

/**
 * Moves a write on to the entity's present ETag if its own no longer holds, unless somebody else has changed the same
 * properties. Returns a promise if the entity has to be read for that.
 */
function renewETag(model: ODataModel, change: Change): Promise<void> | undefined {
  if (takePresentETag(model, change)) return undefined;
  return new Promise((resolve) => {
    const end = () => {
      takePresentETag(model, change);
      resolve();
    };
    model.read(`/${change.key}`, { batchGroupId: ETAG_READS, success: end, error: end });
  });
}

/** Returns false if the cache does not know enough. */
function takePresentETag(model: ODataModel, change: Change): boolean {
  const { key, kind, eTag = "", edits } = change;
  const cached = model._oCache.get(key);
  const present = cached?.__metadata?.etag;
  const isSpent = model._oCache.isSpent(key, eTag);
  const isOutdated = isSpent || (kind === "edits" && eTag !== present);
  if (!isConditional(change) || !edits || !cached || !present || !isOutdated) return true;
  if (model._oCache.isSpent(key, present)) return false;

  const state = compareWithService(model._oCache, key, cached, edits);
  if (state === "unchanged") rebase(model, change, cached);
  return state !== "unknown";
}

/** Gives a write the present ETag, and the values that leave with its edits as they are now. */
function rebase(model: ODataModel, change: Change, cached: Entry): void {
  const { key, kind, request, values = {} } = change;
  const { type, etag } = cached.__metadata ?? {};
  if (!request || !etag) return;
  change.eTag = request.headers["If-Match"] = etag;
  if (kind === "edits") {
    const given = givenNamesOf(change);
    for (const name of Object.keys(values)) {
      if (given.includes(name)) continue;
      if (model._oCache.isCovered(key, name)) values[name] = deepCopy(cached[name]);
      else delete values[name];
    }
    request.data = { __metadata: { type, etag }, ...values };
  }
}

/** Moves the writes that build on the same version as a saved one on to the version that it has made. */
export function passOnETag(model: ODataModel, saved: Change, eTag: string | undefined): void {
  if (!eTag) return;
  for (const change of model._oChanges.ledger.getChanges(saved.key)) {
    if (!isConditional(change) || change.eTag !== saved.eTag) continue;
    change.eTag = eTag;
    if (change.request && !Number.isFinite(change.leftAt)) change.request.headers["If-Match"] = eTag;
  }
}

function isConditional({ eTag }: Change): boolean {
  return !!eTag && eTag !== "*";
}

function changesOf(model: ODataModel, records: readonly QueuedRequest[]): Change[] {
  return records.flatMap(({ request }) => model._oChanges.ledger.find(request) ?? []);
}
