import { deepCopy } from "../../../kit/objects";
import { REQUEST_ABORTED } from "../../../platform/odata/client";
import { isError } from "../../../platform/odata/handlers";
import type { Entry, ODataResponse, PartResult, RequestHandle } from "../../../platform/odata/types";
import { isEntry } from "../../../platform/odata/values";
import { removeReferences } from "../entityCache";
import type { Callbacks } from "./arguments";
import type { Creation } from "./createdEntries";
import type { Edit } from "./edits";
import type ODataModel from "./ODataModel";
import { type ModelRequest, outcomesOf, setOf } from "./requests";
import type { Turn } from "./writes";

/** What one call of `submitChanges` is to save of one entry. */
interface Change {
  /** The entry's key at the time of the call. */
  key: string;
  /** All edits up to the call. Those that an earlier request saves meanwhile are left out when the change is sent. */
  edits: Edit[];
  creation?: Creation;
}

/** The outcome of a change for which other requests have left nothing to do. */
const NOTHING_LEFT: ODataResponse = {
  requestUri: "",
  statusCode: 204,
  statusText: "No Content",
  headers: {},
  body: "",
};
const ENTRY_REMOVED = "The entry was removed before its changes were sent";

/**
 * Sends the created entries and the edits: as one change set if the model uses batches, else side by side. What the
 * service has refused before goes on its own, so that it does not take the others down again. A change waits for the
 * answer to an earlier one of its entry, since it needs the key or the ETag and must arrive later.
 */
export function submitChanges(model: ODataModel, callbacks: Callbacks, eTag?: string): RequestHandle | undefined {
  const keys = new Set([...Object.keys(model.oRequestQueue), ...model._oEdits.listUnsubmitted()]);
  return keys.size > 0 ? new Save(model, [...keys], callbacks, eTag).start() : undefined;
}

/** One call of `submitChanges`, until all its changes have an outcome. */
class Save {
  private readonly _oModel: ODataModel;
  private readonly _aChanges: Change[];
  private readonly _mCallbacks: Callbacks;
  private readonly _sETag?: string;
  private readonly _bUsesBatch?: boolean;
  private readonly _aResults: PartResult[] = [];

  constructor(model: ODataModel, keys: string[], callbacks: Callbacks, eTag?: string) {
    this._oModel = model;
    this._mCallbacks = callbacks;
    this._sETag = eTag;
    this._bUsesBatch = model.bUseBatch;
    this._aChanges = keys.map((key) => this._claim(key));
  }

  start(): RequestHandle {
    const isAlone = ({ key }: Change) => !this._bUsesBatch || this._oModel._oWrites.refusedKeys.has(key);
    const together = this._aChanges.filter((change) => !isAlone(change));
    const groups = [together, ...this._aChanges.filter(isAlone).map((change) => [change])];
    const handles = groups.filter(({ length }) => length > 0).map((changes) => this._enqueue(changes));
    return { abort: () => handles.forEach((handle) => handle.abort()) };
  }

  /** Marks what there is to save of an entry as submitted, so that a second call does not send it again. */
  private _claim(key: string): Change {
    const model = this._oModel;
    const edits = model._oEdits.of(key).filter((edit) => !edit.isWithdrawn);
    for (const edit of edits) edit.submittedBy = this;
    delete model.oRequestQueue[key];
    return { key, edits, creation: model._oCreatedEntries.get(key) };
  }

  private _enqueue(changes: Change[]): RequestHandle {
    const writes = this._oModel._oWrites;
    let sent: RequestHandle | undefined;
    const turn: Turn = { getKeys: () => changes.map(currentKeyOf), send: () => (sent = this._send(changes)) };
    writes.enqueue(turn);
    return {
      abort: () => {
        if (!writes.cancel(turn)) return sent?.abort();
        for (const change of changes) this._settle(change, { message: REQUEST_ABORTED });
        writes.sendWaiting();
      },
    };
  }

  private _send(changes: Change[]): RequestHandle | undefined {
    const model = this._oModel;
    const sending: Change[] = [];
    const requests: ModelRequest[] = [];
    for (const change of changes) {
      const request = this._createRequest(change);
      if (request) {
        sending.push(change);
        requests.push(request);
      } else {
        this._settle(change, model._getEntry(currentKeyOf(change)) ? NOTHING_LEFT : { message: ENTRY_REMOVED });
      }
    }
    if (requests.length === 0) return undefined;

    const settle = (result: PartResult, index: number) => this._settle(sending[index], result, requests[index]);
    const settleAll = (result: PartResult) => requests.forEach((_, index) => settle(result, index));
    if (!this._bUsesBatch)
      return model._submitRequest(requests[0], false, (_, response) => settleAll(response), settleAll);

    const batch = model._createBatchRequest([{ __changeRequests: requests }], true);
    const receive = (data: unknown) => {
      for (const [index, { result }] of outcomesOf(batch, data).entries()) {
        const { refusedKeys } = model._oWrites;
        if (isError(result)) refusedKeys.add(sending[index].key);
        else refusedKeys.delete(sending[index].key);
        settle(result, index);
      }
    };
    return model._submitRequest(batch, true, receive, settleAll);
  }

  /** Describes a change as things stand now; undefined if there is nothing left to send. */
  private _createRequest(change: Change): ModelRequest | undefined {
    const model = this._oModel;
    const { creation } = change;
    const key = currentKeyOf(change);
    const edits = model._oEdits.of(key).filter((edit) => change.edits.includes(edit));
    const values = model._oEdits.valuesWith(key, edits);
    const describe = (method: string, path: string, data: Entry, eTag?: string): ModelRequest => ({
      ...model._createRequest(model._createRequestUrl(path, null, null, this._bUsesBatch), method, true, data, eTag),
      saves: { key, edits },
    });

    if (creation && model._oCreatedEntries.isUnsaved(key)) {
      delete model.oRequestQueue[key];
      const { data, entityTypes } = creation.request;
      return { ...describe("POST", creation.collection, { ...toPayload(data), ...values }), entityTypes };
    }
    if (edits.length === 0) return undefined;
    const type = model._getEntry(key)?.__metadata?.type;
    const edited = Object.fromEntries(edits.map(({ names: [name] }) => [name, values[name]]));
    const data = { ...(type && { __metadata: { type } }), ...edited };
    return { ...describe("MERGE", `/${key}`, data, this._sETag ?? model._oEdits.eTagOf(key)), keys: setOf(key) };
  }

  private _settle(change: Change, result: PartResult, request?: ModelRequest): void {
    const model = this._oModel;
    if (isError(result)) {
      model._oEdits.takeBack(currentKeyOf(change), this);
      model._oCreatedEntries.requeue(change.key);
    } else if (request?.method === "POST") {
      model._oCreatedEntries.adopt(change.key, request, result);
    }

    const results = this._aResults;
    const isLast = results.push(result) === this._aChanges.length;
    model.checkUpdate(false, !isLast);
    if (!isLast) return;

    const failure = results.find(isError);
    if (failure) this._mCallbacks.error?.(failure);
    else if (!isError(result)) this._mCallbacks.success?.(result.data, result);
  }
}

function currentKeyOf({ key, creation }: Change): string {
  return creation?.serviceKey ?? key;
}

function toPayload(entry: unknown): Entry {
  const { _bCreate, ...members }: Entry = isEntry(entry) ? entry : {};
  return removeReferences(deepCopy(members));
}
