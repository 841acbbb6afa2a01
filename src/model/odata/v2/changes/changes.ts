import { deepCopy, isObject } from "../../../../kit/objects";
import type { Entry, ODataResponse } from "../../../../platform/odata/types";
import type Context from "../../../Context";
import type { NameSet } from "../../keys";
import type ODataModel from "../ODataModel";
import type { Draft } from "../operations";
import type { AbortHandle, CarriedChanges, ModelRequest, QueuedRequest } from "../transport/requests";
import {
  adoptServiceKey,
  createEntry,
  deleteCreatedEntry,
  type EntryParameters,
  entryAtLocation,
} from "./createdEntries";
import { Edits } from "./edits";
import { type Change, ChangeLedger, isPlaceholder } from "./ledger";
import {
  type ChangeGroup,
  collectionToJoin,
  copyValues,
  createChangeRequest,
  readValues,
  resolveGroup,
  withoutCreatedMark,
} from "./payloads";
import {
  dropEntity,
  foldChanges,
  keepChange,
  resetChanges,
  saveChange,
  setProperty,
  submitChanges,
  type SubmitParameters,
  withdrawEdit,
  withdrawRefusals,
} from "./pendingChanges";
import { Turns } from "./turns";

/**
 * What the user has done and the service has not confirmed yet: edits, created entries and the writes under way, each
 * with the state of the service that it was made over. The rest of the model knows them only through this class.
 */
export class Changes implements CarriedChanges {
  // These three are for the modules of this folder.
  readonly ledger = new ChangeLedger();
  readonly edits: Edits;
  readonly turns: Turns;
  private readonly _oModel: ODataModel;

  constructor(model: ODataModel) {
    this._oModel = model;
    this.edits = new Edits(model, model._oCache, this.ledger);
    this.turns = new Turns(model, this.ledger, model._oCache, model._oTimeline);
  }

  edit(path: string, value: unknown, context?: Context | null, asyncUpdate?: boolean): boolean {
    return setProperty(this._oModel, path, value, context, asyncUpdate);
  }

  withdrawEdit(path: string, value: unknown, context?: Context | null): boolean {
    return withdrawEdit(this._oModel, path, value, context);
  }

  submit(parameters?: SubmitParameters): AbortHandle {
    return submitChanges(this._oModel, parameters);
  }

  reset(keys?: readonly string[] | null): void {
    resetChanges(this._oModel, keys);
  }

  create(path: string, parameters?: EntryParameters): Context | undefined {
    return createEntry(this._oModel, path, parameters);
  }

  withdraw(created?: Context | null): void {
    deleteCreatedEntry(this._oModel, created);
  }

  /** Ends pending changes as saved. */
  fold(keys: NameSet): void {
    foldChanges(this._oModel, keys);
  }

  /** Describes the request that writes an entry to the service. */
  describe(key: string, entry: Entry, merge?: boolean): ModelRequest {
    return createChangeRequest(this._oModel, key, entry, merge);
  }

  resolveGroup(key: string): Omit<ChangeGroup, "single"> {
    return resolveGroup(this._oModel, key);
  }

  /** Tells whether the data is an entry that the service does not know yet. */
  isCreated(data: unknown): boolean {
    return isObject(data) && !!collectionToJoin(data);
  }

  /** Returns the pending copy of an entity, which readers see in place of the cached entry. */
  getCopy(key: string): Entry | undefined {
    return this.edits.getCopy(key);
  }

  /** Brings the edits of an entity up to what the service has said of it. */
  follow(key: string): void {
    this.edits.follow(key);
  }

  /** Forgets an entity with its context, its edits and its cached entry. */
  drop(key: string): void {
    dropEntity(this._oModel, key);
  }

  isBeingRemoved(key: string): boolean {
    return this.ledger.getWrites(key).some(({ kind }) => kind === "removal");
  }

  /** Enters an explicit write at once, so that it keeps its place among the edits of the same task. */
  open(key: string, kind: Change["kind"], { data, eTag }: Draft, knownETag?: string): Change {
    const { _oCache: cache, _oTimeline: timeline, oMetadata: metadata } = this._oModel;
    const madeAt = timeline.tick();
    const cached = eTag ? undefined : cache.get(key);
    const values = cached && copyValues(metadata, key, isObject(data) ? data : cached);
    const edits = values && this.edits.describe(key, values, kind, madeAt);
    const isSeen = kind === "update" && !!values && knownETag === cache.eTagOf(key);
    const seenETag = isSeen ? cache.eTagBehind(key, Object.keys(values)) : knownETag;
    return this.ledger.open({ key, kind, madeAt, eTag: eTag || seenETag, edits });
  }

  /** Notes the request that an explicit write has become, if it could be built. */
  attach(change: Change, request: ModelRequest | undefined): void {
    if (isObject(request?.data)) change.values = copyValues(this._oModel.oMetadata, change.key, request.data);
    if (request) this.ledger.attach(change, request);
    else this.ledger.close(change);
  }

  keyOf(request: ModelRequest): string | undefined {
    return this.ledger.find(request)?.key;
  }

  isVoid(request: ModelRequest): boolean {
    const change = this.ledger.find(request);
    return !!request._aborted || (!!change && isPlaceholder(change));
  }

  divide(changeSets: readonly QueuedRequest[][]): QueuedRequest[][][] {
    return this.turns.divide(changeSets);
  }

  sendInTurn(records: readonly QueuedRequest[], send: () => AbortHandle | undefined): AbortHandle | undefined {
    return this.turns.sendInTurn(records, send);
  }

  seal(changeSet: readonly QueuedRequest[]): void {
    for (const { request } of changeSet) {
      const change = this.ledger.find(request);
      if (request.data) request.data = withoutCreatedMark(request.data);
      if (change?.kind === "update" && isObject(request.data)) {
        change.values = readValues(this._oModel.oMetadata, change.key, request.data);
      }
    }
    this.turns.checkETagsOnce(changeSet);
  }

  catchUp(request: ModelRequest): void {
    this.turns.catchUp(request);
  }

  confirm(request: ModelRequest, eTag: string | undefined): Change | undefined {
    const change = this.ledger.find(request);
    if (!change) return undefined;
    this.ledger.close(change);
    this.ledger.refusedKeys.delete(change.key);
    withdrawRefusals(this._oModel, change.key);
    if (!request.context) saveChange(this._oModel, change, request, eTag);
    return change;
  }

  readCreated(request: ModelRequest, response: ODataResponse): Entry {
    return deepCopy(entryAtLocation(this._oModel, request, response));
  }

  adopt(creation: Change, context: Context, key: string | undefined): void {
    adoptServiceKey(this._oModel, context, creation, key);
  }

  noteRefusal(request: ModelRequest, status: number): void {
    const change = this.ledger.find(request);
    if (!change) return;
    this.ledger.refusedKeys.add(change.key);
    if (status === 412) this._oModel._oCache.takeConflict(change.key, change.eTag);
  }

  keep(request: ModelRequest): void {
    keepChange(this._oModel, request);
  }
}
