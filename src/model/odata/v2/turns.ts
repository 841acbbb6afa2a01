import { deepCopy, isObject } from "../../../kit/objects";
import { partsOf } from "../timeline";
import type { Change } from "./changeLedger";
import type ODataModel from "./ODataModel";
import type { AbortHandle, ModelRequest, QueuedRequest } from "./requests";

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
    model._oLedger.getChanges(change.key).filter((earlier) => mustAwait(change, earlier)),
  );

  function leave(): AbortHandle | undefined {
    for (const change of changes) noteOvertaking(model, change);
    for (const change of changes) change.leftAt = model._oTimeline.tick();
    return send();
  }
  const renewETags = () => changes.flatMap((change) => model._oSpentETags.renew(change) ?? []);
  if (awaited.length === 0 && renewETags().length === 0) return leave();

  for (const change of changes) change.leftAt = Infinity;
  // Callers take their data for sent by now, and may use those objects again.
  for (const { request } of records) request.data &&= deepCopy(request.data);
  let handle: AbortHandle | undefined;
  void Promise.all(awaited.map(({ closed }) => closed))
    .then(() => Promise.all(renewETags()))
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
  for (const earlier of model._oLedger.getChanges(key)) {
    if (Number.isFinite(earlier.leftAt)) earlier.laterValues = { ...earlier.laterValues, ...values };
  }
}

/** Gives the writes of a request that is sent again the values of those that left since, which it would else undo. */
export function catchUp(model: ODataModel, repeated: ModelRequest): void {
  for (const request of [repeated, ...partsOf(repeated)]) {
    const change = model._oLedger.find(request);
    if (!change?.values || !isObject(request.data)) continue;
    const { values, laterValues = {} } = change;
    const newer = Object.fromEntries(Object.entries(laterValues).filter(([name]) => Object.hasOwn(values, name)));
    request.data = { ...request.data, ...newer };
    Object.assign(values, newer);
  }
}

/** Divides change sets among batches, so that none needs an ETag which an earlier one of its batch will bring. */
export function splitAtDependencies(model: ODataModel, changeSets: readonly QueuedRequest[][]): QueuedRequest[][][] {
  const batches: QueuedRequest[][][] = [[]];
  const written = new Set<string>();
  for (const changeSet of changeSets) {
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

/** Moves the writes that build on the same version as a saved one on to the version that it has made. */
export function passOnETag(model: ODataModel, saved: Change, eTag: string | undefined): void {
  if (!eTag) return;
  for (const change of model._oLedger.getChanges(saved.key)) {
    if (!isConditional(change) || (isConditional(saved) && change.eTag !== saved.eTag)) continue;
    change.eTag = eTag;
    if (change.request && !Number.isFinite(change.leftAt)) change.request.headers["If-Match"] = eTag;
  }
}

function isConditional({ eTag }: Change): boolean {
  return !!eTag && eTag !== "*";
}

function changesOf(model: ODataModel, records: readonly QueuedRequest[]): Change[] {
  return records.flatMap(({ request }) => model._oLedger.find(request) ?? []);
}
