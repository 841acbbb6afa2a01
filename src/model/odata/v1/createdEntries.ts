import { assert } from "../../../kit/assert";
import { getHeader } from "../../../platform/odata/headers";
import type { Entry, ODataResponse } from "../../../platform/odata/types";
import { isEntry } from "../../../platform/odata/values";
import type Context from "../../Context";
import { memberOf } from "../../paths";
import { keyOf } from "../keys";
import { createMembers, createTemporaryKey, pickProperties, unshared } from "../newEntries";
import type ODataModel from "./ODataModel";
import { type ModelRequest, setOf } from "./requests";

/** An entry that `createEntry` made. */
export interface Creation {
  /** The path that it is posted to. */
  collection: string;
  /** Waits in the model's `oRequestQueue`, except from a submit until its failure. */
  request: ModelRequest;
  /** The key that the service has given it. */
  serviceKey?: string;
}

/** Tells whether the data is an entry that the service does not know yet. */
export function isCreated(data: unknown): boolean {
  return memberOf(data, "_bCreate") === true;
}

/** Knows the created entries by their temporary keys, also after the save, since bindings keep their paths. */
export class CreatedEntries {
  private readonly _oModel: ODataModel;
  private readonly _mCreations = new Map<string, Creation>();

  constructor(model: ODataModel) {
    this._oModel = model;
  }

  get(temporaryKey: string): Creation | undefined {
    return this._mCreations.get(temporaryKey);
  }

  isUnsaved(key: string): boolean {
    const creation = this.get(key);
    return !!creation && !creation.serviceKey;
  }

  create(collection: string, properties?: string[] | Entry): Context | undefined {
    const model = this._oModel;
    const type = model.oMetadata._getEntityTypeByPath(collection);
    assert(type, `No Metadata for collection ${collection} found`);
    if (!type) return undefined;

    const declared = model.oMetadata._getProperties(type);
    const entry = Array.isArray(properties)
      ? createMembers(model, pickProperties(declared, [...properties]))
      : unshared(model.oData, properties ?? createMembers(model, declared));
    entry._bCreate = true;
    entry.__metadata = { type: type.entityType };

    const key = createTemporaryKey(collection.slice(1));
    const request = model._createRequest(model._createRequestUrl(collection), "POST", true, entry);
    request.entityTypes = setOf(type.entityType);
    this._mCreations.set(key, { collection, request });
    model.oData[key] = entry;
    model.oRequestQueue[key] = request;
    return model.getContext(`/${key}`);
  }

  /** Forgets an entry and its request. Does nothing once the service has the entity. */
  delete(key: string): void {
    if (!this.isUnsaved(key)) return;
    this._mCreations.delete(key);
    delete this._oModel.oRequestQueue[key];
    this._oModel._dropEntry(key);
  }

  /** Finds the temporary key that an absolute path begins with. That of an entry created in a navigation has slashes. */
  findKeyIn(path: string): string | undefined {
    if (this._mCreations.size === 0) return undefined;
    for (let end = path.length; end > 0; end = path.lastIndexOf("/", end - 1)) {
      if (this._mCreations.has(path.slice(1, end))) return path.slice(1, end);
    }
    return undefined;
  }

  /** Replaces the temporary key in an absolute path by the service's, once there is one. */
  redirect(path: string): string {
    const key = this.findKeyIn(path);
    const serviceKey = key && this.get(key)?.serviceKey;
    return serviceKey ? `/${serviceKey}${path.slice(key.length + 1)}` : path;
  }

  /** Lets an entry whose save has failed wait for the next submit, unless another POST of it is on its way. */
  requeue(key: string): void {
    const creation = this.get(key);
    if (!creation || creation.serviceKey || this._oModel._oWrites.isRunning(key)) return;
    this._oModel.oRequestQueue[key] = creation.request;
  }

  /** Puts the entity that a POST has made in the place of the temporary entry, with its context and its later edits. */
  adopt(temporaryKey: string, sent: ModelRequest, response: ODataResponse): void {
    const model = this._oModel;
    const creation = this.get(temporaryKey);
    const entity = entityOf(response, sent);
    const key = keyOf(entity);
    if (!creation || !key) return this.delete(temporaryKey);

    const context = model.mContexts[`/${temporaryKey}`];
    creation.serviceKey = key;
    model._importData(entity, {}, sent);
    model._oEdits.move(temporaryKey, key);
    model._dropEntry(temporaryKey);
    if (context) model._redirectContext(context, key);
  }
}

/** Finds the new entity in the answer to a POST. A service that sends no body names it in a header. */
function entityOf({ data, headers }: ODataResponse, sent: ModelRequest): unknown {
  if (keyOf(data) || !isEntry(sent.data)) return data;
  const [uri, etag] = [getHeader(headers, "Location"), getHeader(headers, "ETag")];
  return { ...sent.data, __metadata: { ...sent.data.__metadata, uri, etag } };
}
