import { assert } from "../../../kit/assert";
import { log } from "../../../kit/log";
import type { HeaderMap } from "../../../platform/odata/headers";
import type { FunctionImport } from "../../../platform/odata/serviceMetadata";
import type { Entry, SuccessCallback } from "../../../platform/odata/types";
import type Context from "../../Context";
import { lastSegmentOf, segmentsOf } from "../../paths";
import type Sorter from "../../Sorter";
import { keyOf, spellAsCached } from "../keys";
import ODataUtils, { type AnyFilter, type UrlParameters } from "../ODataUtils";
import { withoutQuery } from "../urls";
import type { Changes } from "./changes/changes";
import { type EntryOwner, makeEntry } from "./createdEntries";
import type { AbortHandle, FailureCallback, ModelRequest } from "./transport/requests";
import type { Transport } from "./transport/transport";

export interface OperationParameters {
  /** What a relative path is resolved against. */
  context?: Context | null;
  urlParameters?: UrlParameters;
  /** The requests of a group share a batch. Those of a deferred group wait for `submitChanges`. */
  batchGroupId?: string;
  /** Headers for this request only. */
  headers?: HeaderMap;
  success?: SuccessCallback;
  error?: FailureCallback;
}

export interface ReadParameters extends OperationParameters {
  filters?: readonly AnyFilter[] | null;
  sorters?: readonly Sorter[] | null;
  /** @internal */
  _isForBinding?: boolean;
}

export interface ChangeParameters extends OperationParameters {
  /** The changes of a change set succeed or fail together. */
  changeSetId?: string;
  /** Sent as "If-Match". */
  eTag?: string;
}

export interface UpdateParameters extends ChangeParameters {
  /** False replaces the entity (PUT) instead of changing the given properties (MERGE). */
  merge?: boolean;
}

export interface FunctionParameters extends Omit<ChangeParameters, "context" | "eTag"> {
  /** "GET" by default. It must be the one that the metadata declares. */
  method?: string;
  /** The arguments, as plain values. */
  urlParameters?: Record<string, unknown> | null;
}

export interface EntryParameters extends ChangeParameters {
  /** The names of the properties to create, or the object that is to become the entry. All properties by default. */
  properties?: string[] | Entry | null;
  /** Receives the context once the metadata is loaded. Without it, the metadata must be there already. */
  created?: (context?: Context) => void;
}

/** A request as far as it is known when an operation is called. */
interface Draft extends Omit<ChangeParameters, "urlParameters"> {
  method: string;
  options: string[];
  headers: HeaderMap;
  data?: unknown;
}

/** How the model reads paths and describes requests. */
interface OperationOwner extends EntryOwner {
  readonly bUseBatch?: boolean;
  /** Reads join the group that is about to leave. */
  readonly bIncludeInCurrentBatch: boolean;
  /** The group that the reads of the present refresh go to. */
  readonly sRefreshBatchGroupId?: string;
  readonly sDefaultChangeBatchGroup: string;
  resolve(path: string, context?: Context | null): string | undefined;
  getContext(path: string): Context;
  _getObject(path: string): unknown;
  _getETag(path: string, context?: Context | null, data?: Entry): string | undefined;
  _getHeaders(headers?: HeaderMap): HeaderMap;
  _createRequestUrl(path: string, context?: Context | null, options?: string[], inBatch?: boolean): string | undefined;
  _createRequest(url: string, method: string, headers: HeaderMap, data?: unknown, eTag?: string): ModelRequest;
  _processRequest(build: () => ModelRequest | undefined): AbortHandle;
}

/** Turns what an application asks for into requests. */
export class Operations {
  constructor(
    private readonly owner: OperationOwner,
    private readonly transport: Transport,
    private readonly changes: Changes,
  ) {}

  read(path: string, parameters?: ReadParameters): AbortHandle {
    const owner = this.owner;
    const draft = this._createDraft("GET", parameters);
    const { sorters, filters, context } = parameters ?? {};
    const joinsBatch = owner.bUseBatch && owner.bIncludeInCurrentBatch;
    if (joinsBatch || owner.sRefreshBatchGroupId) draft.batchGroupId = owner.sRefreshBatchGroupId;

    const queue = () => {
      const filteredPath = filters?.length ? owner.resolve(withoutQuery(path), context) : undefined;
      const type = filteredPath ? owner.oMetadata._getEntityTypeByPath(filteredPath) : undefined;
      const options = [
        ODataUtils.createSortParams(sorters),
        ODataUtils.createFilterParams(filters, owner.oMetadata, type),
      ];
      draft.options.push(...options.filter((option) => option !== undefined));
      const request = this._queue(path, draft);
      if (request && (joinsBatch || parameters?._isForBinding)) request._isRepeatable = true;
      return request;
    };

    if (!joinsBatch) return owner._processRequest(queue);
    const request = queue();
    return {
      abort() {
        if (request) request._aborted = true;
      },
    };
  }

  create(path: string, data: Entry, parameters?: ChangeParameters): AbortHandle {
    const draft = { ...this._createDraft("POST", parameters), data };
    return this.owner._processRequest(() => this._queue(path, draft));
  }

  update(path: string, data: Entry, parameters?: UpdateParameters): AbortHandle {
    const method = parameters && parameters.merge !== false ? "MERGE" : "PUT";
    const draft = { ...this._createDraft(method, parameters), data };
    return this._write(path, draft, "update", this.owner._getETag(path, draft.context, data));
  }

  remove(path: string, parameters?: ChangeParameters): AbortHandle {
    const draft = this._createDraft("DELETE", parameters);
    const { context, success } = draft;
    const target = this.owner.resolve(withoutQuery(path), context) ?? "";
    draft.success = (data, response) => {
      // Removing a link leaves the entities at both its ends.
      if (!target.includes("/$links/")) this.changes.drop(lastSegmentOf(target));
      success?.(data, response);
    };
    return this._write(path, draft, "removal", this.owner._getETag(path, context));
  }

  callFunction(name: string, parameters?: FunctionParameters): AbortHandle | undefined {
    const owner = this.owner;
    if (!name.startsWith("/")) {
      log.fatal(`${owner} callFunction: path '${name}' must be absolute!`);
      return undefined;
    }
    const { method = "GET", urlParameters, batchGroupId, changeSetId, headers, success, error } = parameters ?? {};
    const draft = this._createDraft(method, { batchGroupId, changeSetId, headers, success, error });
    const values = { ...urlParameters };

    return owner._processRequest(() => {
      const declaration = owner.oMetadata._getFunctionImportMetadata(name, method);
      assert(declaration, `${owner}: Function ${name} not found in the metadata !`);
      if (!declaration) return undefined;
      const refuse = (parameter: string) =>
        log.warning(`${owner} - Parameter '${parameter}' is not defined for function call '${name}'!`);
      draft.options = ODataUtils._createUrlParamsArray(writeArguments(declaration, values, refuse));
      return this._queue(name, draft);
    });
  }

  createEntry(path: string, parameters?: EntryParameters): Context | undefined {
    const { properties, created } = parameters ?? {};
    const draft = this._createDraft("POST", parameters);
    draft.batchGroupId ||= this.owner.sDefaultChangeBatchGroup;
    const create = () => this._addEntry(this.owner.resolve(path, draft.context) ?? `/${path}`, properties, draft);

    if (created) this.transport.whenReady(() => created(create()));
    else if (this.owner.oMetadata.isLoaded()) return create();
    else log.error("Tried to use createEntry without created-callback, before metadata is available!");
    return undefined;
  }

  private _addEntry(path: string, properties: EntryParameters["properties"], draft: Draft): Context | undefined {
    const collection = withoutQuery(path);
    const made = makeEntry(this.owner, collection, properties);
    const request = made && this._createRequest(collection, { ...draft, data: made.entry });
    if (!request) return undefined;
    const context = this.owner.getContext(`/${made.key}`);
    this.changes.create(made.key, context, request, draft);
    return context;
  }

  private _createDraft(method: string, parameters?: ChangeParameters): Draft {
    const { urlParameters, headers, ...rest } = parameters ?? {};
    const options = [...ODataUtils._createUrlParamsArray(urlParameters)];
    return { ...rest, method, options, headers: this.owner._getHeaders(headers) };
  }

  private _createRequest(path: string, draft: Draft): ModelRequest | undefined {
    const { method, context, options, headers, data, eTag } = draft;
    const url = this.owner._createRequestUrl(path, context, options, this.owner.bUseBatch);
    return url ? this.owner._createRequest(url, method, headers, data, eTag) : undefined;
  }

  /** Queues the request of an operation. Calls the error callback instead if the path does not resolve. */
  private _queue(path: string, draft: Draft): ModelRequest | undefined {
    const request = this._createRequest(path, draft);
    if (request) return this.transport.file(request, draft);
    draft.error?.({ message: `The path ${path} cannot be resolved` });
    return undefined;
  }

  private _write(path: string, draft: Draft, kind: "update" | "removal", knownETag: string | undefined): AbortHandle {
    const key = this._findKey(this.owner.resolve(withoutQuery(path), draft.context));
    const queue = (eTag?: string) => this._queue(path, { ...draft, eTag });
    if (!key) return this.owner._processRequest(() => queue(draft.eTag || knownETag));
    return this.owner._processRequest(this.changes.enter({ ...draft, key, kind, knownETag }, queue));
  }

  /**
   * Finds the key of the entity that a path addresses; undefined for a property, a link or a navigation that is not
   * loaded.
   */
  private _findKey(path: string | undefined): string | undefined {
    if (!path) return undefined;
    const segments = segmentsOf(path);
    const { oData } = this.owner;
    return segments.length === 1 ? spellAsCached(oData, segments[0]) : keyOf(this.owner._getObject(path));
  }
}

/** Writes the values as URI literals. Those that the function does not take are refused. */
function writeArguments(
  { parameter: declared }: FunctionImport,
  values: Record<string, unknown>,
  refuse: (name: string) => void,
): Record<string, string> {
  if (!declared?.length) return {};
  const literals = Object.entries(values).flatMap(([name, value]) => {
    const parameter = declared.find((candidate) => candidate.name === name && (candidate.mode || "In") === "In");
    if (parameter) return [[name, ODataUtils.formatValue(value, parameter.type)] as const];
    refuse(name);
    return [];
  });
  return Object.fromEntries(literals);
}
