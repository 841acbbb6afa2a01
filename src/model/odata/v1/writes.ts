import { deepCopy } from "../../../kit/objects";
import { isError } from "../../../platform/odata/handlers";
import { getHeader } from "../../../platform/odata/headers";
import { findResource } from "../../../platform/odata/resources";
import type { Entry, ODataResponse } from "../../../platform/odata/types";
import { isEntry } from "../../../platform/odata/values";
import { lastSegmentOf } from "../../paths";
import { keyOf, spellAsCached } from "../keys";
import { withoutQuery } from "../urls";
import type { Edit } from "./edits";
import type ODataModel from "./ODataModel";
import type { ModelRequest, Outcome } from "./requests";

/** A request that changes or removes an entity, from its departure until its answer. */
interface Write {
  key: string;
  values: Entry;
  /** The edits that end when the service takes the request. */
  edits: readonly Edit[];
}

/** Changes that are to leave together, once no earlier change of their entries is open. */
export interface Turn {
  /** Lists the entries' present keys. A created entry may get another one while it waits. */
  getKeys(): string[];
  send(): void;
}

/** Knows the changes that are on their way, takes their outcome into the cache, and keeps saves in their order. */
export class Writes {
  /** The entries whose last save the service has refused. */
  readonly refusedKeys = new Set<string>();
  private readonly _oModel: ODataModel;
  private readonly _mRunning = new Map<ModelRequest, Write>();
  private readonly _oWaiting = new Set<Turn>();
  /** The reads that waiting changes have caused, by entity. */
  private readonly _mReads = new Map<string, { isOver?: boolean }>();

  constructor(model: ODataModel) {
    this._oModel = model;
  }

  isRunning(key: string): boolean {
    return [...this._mRunning.values()].some((write) => write.key === key);
  }

  /** Notes that a request leaves. An explicit change outdates the edits made so far to the properties that it writes. */
  begin(request: ModelRequest): void {
    const key = request.saves?.key ?? targetOf(this._oModel, request);
    if (!key) return;
    const values = writtenValuesOf(this._oModel, key, request);
    const edits =
      request.saves?.edits ?? this._oModel._oEdits.of(key).filter(({ names }) => Object.hasOwn(values, names[0]));
    this._mRunning.set(request, { key, values, edits });
  }

  /** Applies a change that the service has taken to the cache. Returns the key of the entry that it wrote to. */
  end({ request, result }: Outcome): string | undefined {
    const write = this._mRunning.get(request);
    if (!isError(result)) this._apply(request, result, write);
    else if (write && Number(result.response?.statusCode) === 412) {
      this._oModel._oCache.takeConflict(write.key, getHeader(request.headers, "If-Match"));
    }
    this._mRunning.delete(request);
    // What is read for a waiting change may be outdated now.
    if (write) this._mReads.delete(write.key);
    return write?.key;
  }

  /** Sends changes now, or as soon as it is their turn. */
  enqueue(turn: Turn): void {
    this._oWaiting.add(turn);
    this.sendWaiting();
  }

  /** Takes changes out of the line. Returns false if they have left already. */
  cancel(turn: Turn): boolean {
    return this._oWaiting.delete(turn);
  }

  /** Sends the changes whose turn has come. An entity of which the cache knows too little is read first. */
  sendWaiting(): void {
    const blocked = new Set(Array.from(this._mRunning.values(), ({ key }) => key));
    for (const turn of this._oWaiting) {
      const keys = turn.getKeys();
      const isBlocked = keys.some((key) => blocked.has(key));
      const isRead = !isBlocked && keys.map((key) => this._isRead(key)).every(Boolean);
      if (isRead) {
        this._oWaiting.delete(turn);
        for (const key of keys) this._mReads.delete(key);
        turn.send();
        return this.sendWaiting();
      }
      for (const key of keys) blocked.add(key);
    }
  }

  /** Returns whether a save can tell if it meets a conflict. If not, reads the entity, once, and then goes on. */
  private _isRead(key: string): boolean {
    const earlier = this._mReads.get(key);
    if (earlier) return !!earlier.isOver;
    if (!this._oModel._oEdits.isUncertain(key)) return true;
    const read = { isOver: false };
    this._mReads.set(key, read);
    const end = () => {
      read.isOver = true;
      this.sendWaiting();
    };
    this._oModel._loadData(`/${key}`, null, end, end);
    return false;
  }

  private _apply(request: ModelRequest, response: ODataResponse, write: Write | undefined): void {
    const model = this._oModel;
    if (write) model.oMessageParser._withdrawRefusals(write.key);
    if (request.method === "POST") {
      const created = request.entityTypes && keyOf(response.data);
      if (created) model._oCache.takeCreation(request, created);
      if (write) model._oEdits.drop(write.key, write.edits);
    } else if (write && request.method === "DELETE") {
      model._oCache.takeRemoval(request, write.key);
      model._dropEntry(write.key);
    } else if (write) {
      const eTag = getHeader(response.headers, "ETag");
      const checked = getHeader(request.headers, "If-Match");
      const saved = model._oCache.takeSaved(request, write.key, write.values, eTag, checked);
      model._oEdits.drop(write.key, write.edits);
      model._oEdits.followOwnSave(write.key, saved);
    }
  }
}

/** Returns the key of the entity that a request updates or removes, whether it is cached or not. */
function targetOf(model: ODataModel, { method, requestUri, keys }: ModelRequest): string | undefined {
  if (method === "GET" || method === "POST") return undefined;
  if (findResource(requestUri, model.getServiceMetadata()).kind !== "entries") return undefined;
  const segment = lastSegmentOf(withoutQuery(requestUri));
  return Object.keys(keys ?? {}).at(0) ?? (segment.endsWith(")") ? spellAsCached(model.oData, segment) : undefined);
}

/** Returns the members of a request's data that are properties of the entity. */
function writtenValuesOf(model: ODataModel, key: string, { data }: ModelRequest): Entry {
  if (!isEntry(data)) return {};
  const { oMetadata: metadata } = model;
  const type = metadata.isLoaded() ? metadata._getEntityTypeByPath(`/${key}`) : undefined;
  const navigations = type ? metadata._getNavigationPropertyNames(type) : [];
  const isValue = ([name, value]: [string, unknown]) =>
    value !== undefined && !name.startsWith("__") && !navigations.includes(name);
  return deepCopy(Object.fromEntries(Object.entries(data).filter(isValue)));
}
