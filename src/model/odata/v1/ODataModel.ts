import { dropEnteredTexts } from "../../../base/managed/fieldText";
import { declareClass, published } from "../../../base/classes";
import { load } from "../../../kit/load";
import { log } from "../../../kit/log";
import { deepCopy } from "../../../kit/objects";
import { getHeader, type HeaderMap } from "../../../platform/odata/headers";
import type {
  Entry,
  ErrorCallback,
  ODataError,
  ODataRequest,
  RequestHandle,
  SuccessCallback,
} from "../../../platform/odata/types";
import type { BindingParameters } from "../../Binding";
import type BindingMode from "../../BindingMode";
import type Context from "../../Context";
import type { Filters } from "../../Filter";
import type { ContextCallback } from "../../Model";
import { memberOf, segmentsOf } from "../../paths";
import type { Sorters } from "../../Sorter";
import CountMode from "../CountMode";
import { dropReferences, followNames } from "../entityCache";
import { ACCEPTED_TYPES, acceptRawAnswer, createOwnHeaders } from "../headers";
import { keyOf, type NameSet, writeKey } from "../keys";
import ODataMessageParser from "../ODataMessageParser";
import ODataMetadata from "../ODataMetadata";
import ODataUtils, { type UrlParameters } from "../ODataUtils";
import type { ListParameters } from "../serviceListBinding";
import { ServiceModel } from "../serviceModel";
import { splitServiceUrl, withoutQuery, withQuery, writeBindingQuery } from "../urls";
import * as parse from "./arguments";
import { CreatedEntries, isCreated } from "./createdEntries";
import { Edits } from "./edits";
import * as explicitBatch from "./explicitBatch";
import { findBindingContext, type LoadCallbacks, loadData } from "./loading";
import ODataContextBinding from "./ODataContextBinding";
import ODataListBinding from "./ODataListBinding";
import type ODataTreeBinding from "./ODataTreeBinding";
import type { TreeParameters } from "./ODataTreeBinding";
import * as operations from "./operations";
import { type BatchPart, errorsOf, type ModelRequest } from "./requests";
import { submitChanges } from "./saving";
import { Submission } from "./submission";
import { TokenExchange } from "./tokenExchange";
import { Writes } from "./writes";

export interface ModelSettings {
  /** False makes the model exchange Atom instead of JSON. */
  json?: boolean;
  user?: string;
  password?: string;
  headers?: HeaderMap;
  withCredentials?: boolean;
  /** On by default. */
  tokenHandling?: boolean;
  /** On by default. */
  refreshAfterChange?: boolean;
  /** Whether `read`, the changes and function calls travel in `$batch` requests. */
  useBatch?: boolean;
  /** "2.0" by default. */
  maxDataServiceVersion?: string;
  /** By default the constructor waits for the metadata and the annotations. */
  loadMetadataAsync?: boolean;
  annotationURI?: string | string[];
  /** For every request, like those in the service's URL. */
  serviceUrlParams?: UrlParameters;
  metadataUrlParams?: UrlParameters;
  /** The prefixes that "/#" paths may use, with their namespaces. */
  metadataNamespaces?: Record<string, string>;
  /** "TwoWay" by default. */
  defaultBindingMode?: BindingMode;
  /** "Inline" by default. */
  defaultCountMode?: CountMode;
}

/**
 * The first-generation model for an OData version 2 service. It sends each request at once, keeps the entries that its
 * bindings have read in a cache by key, and answers paths from there.
 */
@published
export default class ODataModel extends declareClass(ServiceModel, "qel.ui.model.odata.ODataModel", {
  // prettier-ignore
  publicMethods: [
    "read", "create", "update", "remove", "callFunction", "createEntry", "deleteCreatedEntry", "createKey", "getKey",
    "setProperty", "submitChanges", "resetChanges", "hasPendingChanges", "updateBindings", "removeData",
    "createBatchOperation", "addBatchReadOperations", "addBatchChangeOperations", "clearBatch", "submitBatch",
    "getServiceMetadata", "getMetaModel", "getHeaders", "setHeaders", "getSecurityToken", "refreshSecurityToken",
    "isCountSupported", "setCountSupported", "getDefaultCountMode", "setDefaultCountMode", "forceNoCache",
    "setTokenHandlingEnabled", "setUseBatch", "setRefreshAfterChange",
  ],
}) {
  /** The service's URL, without a query or a trailing slash. */
  sServiceUrl: string;
  aUrlParams: string[];
  sUser?: string;
  sPassword?: string;
  bWithCredentials?: boolean;
  bJSON: boolean;
  sMaxDataServiceVersion: string;
  bCache = true;
  bCountSupported?: boolean = true;
  oMessageParser: ODataMessageParser;

  aBatchOperations: BatchPart[] = [];
  /** The POST requests of the entries that `createEntry` made, by temporary key. */
  oRequestQueue: Record<string, ModelRequest> = {};
  /** The key of an entry with edits that are not saved yet, while there is one. */
  sChangeKey: string | null = null;

  /** @internal */
  readonly _oEdits = new Edits(this);
  /** @internal */
  readonly _oCreatedEntries = new CreatedEntries(this);
  /** @internal */
  readonly _oWrites = new Writes(this);
  /** @internal */
  readonly _oTokenExchange = new TokenExchange(this);

  /** Creates the model and loads the metadata. A flag in place of the settings stands for `json`. */
  constructor(serviceUrl: string, settingsOrJson?: ModelSettings | boolean | null) {
    super();
    const settings: ModelSettings =
      typeof settingsOrJson === "boolean" ? { json: settingsOrJson } : { ...settingsOrJson };
    const { root, options } = splitServiceUrl(serviceUrl);
    this.sServiceUrl = root;
    this.aUrlParams = [...options, ...ODataUtils._createUrlParamsArray(settings.serviceUrlParams)];
    this.sUser = settings.user;
    this.sPassword = settings.password;
    this.bWithCredentials = settings.withCredentials;
    this.bJSON = settings.json !== false;
    this.sMaxDataServiceVersion = settings.maxDataServiceVersion ?? "2.0";
    this.bUseBatch = settings.useBatch === true;
    this.bTokenHandling = settings.tokenHandling !== false;
    this.bRefreshAfterChange = settings.refreshAfterChange !== false;
    this.sDefaultCountMode = settings.defaultCountMode ?? CountMode.Inline;
    if (settings.defaultBindingMode) this.setDefaultBindingMode(settings.defaultBindingMode);

    this.oHeaders = createOwnHeaders(ACCEPTED_TYPES[this.bJSON ? "json" : "atom"], this.sMaxDataServiceVersion);
    this.setHeaders(settings.headers);
    this._loadDocuments(settings);

    this.oMessageParser = new ODataMessageParser(root, this.oMetadata).setProcessor(this);
    this._registerWithMessageManager();
  }

  override bindList(
    path: string,
    context?: Context | null,
    sorters?: Sorters,
    filters?: Filters,
    parameters?: ListParameters,
  ): ODataListBinding {
    return new ODataListBinding(this, path, context, sorters, filters, parameters);
  }

  override bindTree(
    path: string,
    context?: Context | null,
    filters?: Filters,
    parameters?: TreeParameters,
  ): ODataTreeBinding {
    const TreeBinding = load("qel/ui/model/odata/ODataTreeBinding");
    return new TreeBinding(this, path, context, filters, parameters);
  }

  override bindContext(path: string, context?: Context | null, parameters?: BindingParameters): ODataContextBinding {
    return new ODataContextBinding(this, path, context, parameters);
  }

  /**
   * Returns the context of the entity at a path, or null where there is none. If the entity has to be read first, only
   * the callback gets the answer. That may stand in the place of the context or of the parameters.
   */
  override createBindingContext(
    path: string,
    context?: Context | ContextCallback | null,
    parameters?: BindingParameters | ContextCallback,
    callback?: ContextCallback,
    reload?: boolean,
  ): Context | null | undefined {
    if (typeof context === "function") return findBindingContext(this, { path, callback: context, reload });
    if (typeof parameters === "function") {
      return findBindingContext(this, { path, context, callback: parameters, reload });
    }
    return findBindingContext(this, { path, context, parameters, callback, reload });
  }

  override createCustomParams(parameters?: BindingParameters): string {
    const refuse = (name: string) => log.warning(`Trying to set OData parameter ${name} as custom query option!`);
    return writeBindingQuery(parameters, refuse);
  }

  /** Makes a path absolute. The path of a created entry leads to the service's entity once that exists. */
  override resolve(path: string | undefined, context?: Context | null): string | undefined {
    const resolved = super.resolve(path, context);
    return resolved && this._oCreatedEntries.redirect(resolved);
  }

  /** Makes every binding read its data again. */
  override refresh(force?: boolean, removeData?: boolean): void {
    if (removeData) this.removeData();
    this._refresh(force);
  }

  /** Returns the key of a context or an entry, such as Products(1). */
  getKey(object: unknown, decode?: boolean): string | undefined {
    return this._getKey(object, decode);
  }

  /** Returns the key of the entity with these values; undefined when the metadata does not know the collection. */
  createKey(collection: string, values: Record<string, unknown>, decode?: boolean): string | undefined {
    return writeKey(this.oMetadata, collection, values, decode ? String : undefined);
  }

  /** Reads from the service. The data goes to the success callback only, not into the cache. */
  read(path: string, ...args: parse.ReadArguments): RequestHandle {
    return operations.read(this, path, parse.toReadOptions(args));
  }

  create(path: string, data: Entry, ...args: parse.CreateArguments): RequestHandle {
    return operations.create(this, path, data, parse.toCreateOptions(args));
  }

  update(path: string, data: Entry, ...args: parse.ChangeArguments): RequestHandle {
    return operations.update(this, path, data, parse.toChangeOptions(args));
  }

  remove(path: string, ...args: parse.ChangeArguments): RequestHandle {
    return operations.remove(this, path, parse.toChangeOptions(args));
  }

  /** Calls a function import, with the URL parameters as its arguments. A GET is always asynchronous. */
  callFunction(name: string, ...args: parse.FunctionArguments): RequestHandle | undefined {
    return operations.callFunction(this, name, parse.toFunctionOptions(args));
  }

  /**
   * Makes an entry that `submitChanges` will send: of the given record, or with the named properties, or with all. Its
   * context can be bound at once, and leads to the service's entity once that exists.
   */
  createEntry(path: string, properties?: string[] | Entry): Context | undefined {
    return this._oCreatedEntries.create(path.startsWith("/") ? path : `/${path}`, properties);
  }

  /** Drops an entry that `createEntry` made. Does nothing once it is saved. */
  deleteCreatedEntry(context?: Context | null): void {
    if (context) this._oCreatedEntries.delete(context.getPath().slice(1));
  }

  /**
   * Changes a value in the cache, until `submitChanges` or `resetChanges`. Returns false when its entry is not there.
   */
  override setProperty(path: string, value: unknown, context?: Context | null, asyncUpdate?: boolean): boolean {
    const [key, ...names] = this._splitPath(path, context);
    if (!key || !this._oEdits.set(key, names, value)) return false;
    this.checkUpdate(false, asyncUpdate);
    return true;
  }

  /** @internal */
  _withdrawEdit(path: string, value: unknown, context?: Context | null): boolean {
    const [key, ...names] = this._splitPath(path, context);
    if (!key || !this._oEdits.withdraw(key, names, value)) return false;
    this.checkUpdate(false, true);
    return true;
  }

  hasPendingChanges(): boolean {
    return this.sChangeKey != null;
  }

  /**
   * Sends the created entries and the edited properties. When all answers are in, `success` gets the last one or
   * `error` the first failure. What failed stays pending. What an earlier call is still saving is not sent again; with
   * nothing else to send, there is no handle and no callback.
   */
  submitChanges(
    success?: SuccessCallback | null,
    error?: ErrorCallback | null,
    parameters?: { sETag?: string },
  ): RequestHandle | undefined {
    return submitChanges(this, { success, error }, parameters?.sETag);
  }

  /** Takes back what `setProperty` has changed since the last submit. Created entries stay. */
  resetChanges(): void {
    this._oEdits.reset();
    this._oEntered.clear();
    this.checkUpdate();
    dropEnteredTexts(this);
  }

  /** Builds an operation for `addBatchReadOperations` or `addBatchChangeOperations`. */
  createBatchOperation(
    path: string,
    method: string,
    data?: Entry | null,
    parameters?: { sETag?: string },
  ): ModelRequest {
    return explicitBatch.createOperation(this, path, method.toUpperCase(), data, parameters?.sETag);
  }

  /**
   * Adds reads to the batch. Returns false at the first operation that is no GET; those before it stay in the batch.
   */
  addBatchReadOperations(reads?: ModelRequest[]): false | undefined {
    return explicitBatch.addReads(this, reads);
  }

  /** Adds one change set, whose operations succeed or fail together. */
  addBatchChangeOperations(changes?: ModelRequest[]): false | undefined {
    return explicitBatch.addChangeSet(this, changes);
  }

  clearBatch(): void {
    this.aBatchOperations = [];
  }

  /** Sends the batch and empties it. Operations that fail are the third argument of the success callback. */
  submitBatch(...args: parse.BatchArguments): RequestHandle | false {
    return explicitBatch.submit(this, parse.toBatchOptions(args));
  }

  /**
   * Returns the security token, fetching it synchronously if none is known; undefined if the service hands out none.
   */
  getSecurityToken(): string | undefined {
    return this._oTokenExchange.getToken();
  }

  refreshSecurityToken(success?: SuccessCallback, error?: ErrorCallback): RequestHandle {
    return this._oTokenExchange.fetch(success, error);
  }

  /** Sets whether list bindings may send `$count` requests. */
  setCountSupported(supported?: boolean): void {
    this.bCountSupported = supported;
  }

  isCountSupported(): boolean | undefined {
    return this.bCountSupported;
  }

  /** Sets whether reads bypass the caches of the browser and of proxies. */
  forceNoCache(force?: boolean): void {
    this.bCache = !force;
  }

  /** Aborts the running requests without calling their callbacks. */
  override destroy(): void {
    super.destroy();
    this.oMetadata?.destroy();
  }

  _refresh(force?: boolean, changedEntities?: NameSet, entityTypes?: NameSet): void {
    this._refreshBindings(force, changedEntities, entityTypes);
  }

  /** Returns the cached value at a path; null for a relative path without a context. */
  override _getObject(path?: string, context?: Context | null): unknown {
    const resolved = this.resolve(path ?? "", context);
    if (!resolved) return path ? null : undefined;
    const [key, ...names] = this._splitPath(path ?? "", context);
    if (!key || resolved.includes("/#")) return super._getObject(path, context);
    return followNames(this._getEntry(key), names, (related) => this._getEntry(related));
  }

  /** @internal */
  override _isUnsaved(key: string): boolean {
    return this._oCreatedEntries.isUnsaved(key);
  }

  _getKey(object: unknown, decode?: boolean): string | undefined {
    const key = keyOf(object);
    return key && decode ? decodeURIComponent(key) : key;
  }

  /** Tells whether the cached data lacks what a binding needs. A created entry is never read from the service. */
  override _isReloadNeeded(resolvedPath: string | undefined, data: unknown, parameters?: BindingParameters): boolean {
    return !isCreated(data) && super._isReloadNeeded(resolvedPath, data, parameters);
  }

  /** Takes a copy of the data into the cache, since the application gets the original. Edits stay on top. */
  override _importData(
    data: unknown,
    importedKeys: NameSet = {},
    request?: ODataRequest,
  ): string | string[] | undefined {
    return this._oEdits.preserveDuring(() => super._importData(deepCopy(data), importedKeys, request));
  }

  /** Forgets an entry with its context, its edits and the references to it. */
  override _dropEntry(key: string): void {
    this._oEdits.forget(key);
    this.oMessageParser._withdrawRefusals(key);
    super._dropEntry(key);
    dropReferences(this.oData, key);
  }

  _loadData(
    path: string,
    options?: string[] | null,
    success?: LoadCallbacks["success"],
    error?: LoadCallbacks["error"],
    bypassCache = false,
    onHandle?: LoadCallbacks["onHandle"],
    completed?: LoadCallbacks["completed"],
  ): void {
    loadData(this, this._createRequestUrl(path, null, options), bypassCache, { success, error, onHandle, completed });
  }

  _normalizePath(path: string, context?: Context | null): string {
    let normalized = withoutQuery(path);
    if (!context && !normalized.startsWith("/")) {
      normalized = `/${normalized}`;
      log.warning(`${this.toString()} path ${normalized} should be absolute if no Context is set`);
    }
    return this.resolve(normalized, context) ?? normalized;
  }

  /** Builds the URL of a request. For a part of a batch, it is relative to the service root. */
  _createRequestUrl(path: string, context?: Context | null, parameters?: UrlParameters, batch?: boolean): string {
    const resolved = this._normalizePath(path, context);
    const options = ODataUtils._createUrlParamsArray(parameters);
    if (batch) return withQuery(resolved.slice(1), options);
    return withQuery(this.sServiceUrl + resolved, [...this.aUrlParams, ...options]);
  }

  _createRequest(url: string, method: string, async?: boolean, data?: unknown, eTag?: string): ModelRequest {
    const request: ModelRequest = {
      requestUri: url,
      method,
      async,
      headers: this.getHeaders(),
      user: this.sUser,
      password: this.sPassword,
    };
    acceptRawAnswer(url, request.headers);
    if (data != null) request.data = data;
    if (eTag) request.headers["If-Match"] = eTag;
    if (method === "GET" && !this.bCache) request.headers["Cache-Control"] = "no-cache";
    if (this.bWithCredentials) request.withCredentials = true;
    return request;
  }

  _createBatchRequest(parts: BatchPart[], async?: boolean): ModelRequest {
    const request = this._createRequest(this._createRequestUrl("/$batch"), "POST", async, { __batchRequests: parts });
    request.headers.Accept = "multipart/mixed";
    return request;
  }

  /** Sends a request. With `isWrapper`, the callbacks get the answer to the batch's only operation. */
  _submitRequest(
    request: ModelRequest,
    isBatch?: boolean,
    success?: SuccessCallback | null,
    error?: ErrorCallback | null,
    isWrapper?: boolean,
    importData?: boolean,
  ): RequestHandle {
    return new Submission(this, request, { isBatch, success, error, isWrapper, importData }).send();
  }

  /** Returns the given ETag, else that of the data, else that of the cached entry. */
  _getETag(path: string, data?: Entry | null, eTag?: string): string | undefined {
    const cached = this._getObject(withoutQuery(path.startsWith("/") ? path : `/${path}`));
    const cachedETag = memberOf(memberOf(cached, "__metadata"), "etag");
    return eTag || data?.__metadata?.etag || (typeof cachedETag === "string" ? cachedETag : undefined);
  }

  _getBatchErrors(data: unknown): ODataError[] {
    return errorsOf(data);
  }

  _getHeader(name: string, headers?: HeaderMap | null): string | null {
    return getHeader(headers, name) ?? null;
  }

  protected override _warnOfPrivateHeader(name: string): void {
    log.warning(`Not allowed to modify private header: ${name}`);
  }

  /** Splits a path into an entry's key and the names behind it. */
  private _splitPath(path: string, context?: Context | null): string[] {
    const resolved = this.resolve(path, context) ?? "";
    const key = this._oCreatedEntries.findKeyIn(resolved);
    return key ? [key, ...segmentsOf(resolved.slice(key.length + 1))] : segmentsOf(resolved);
  }

  private _loadDocuments(settings: ModelSettings): void {
    const async = settings.loadMetadataAsync === true;
    this.oMetadata = new ODataMetadata(this._createRequestUrl("/$metadata", null, settings.metadataUrlParams), {
      async,
      user: this.sUser,
      password: this.sPassword,
      headers: this.mCustomHeaders,
      withCredentials: this.bWithCredentials,
      namespaces: settings.metadataNamespaces,
    });
    if (!this.oMetadata.isLoaded()) this.oMetadata.attachLoaded(() => this.initialize());
    if (!settings.annotationURI) return;
    const Annotations = load("qel/ui/model/odata/ODataAnnotations");
    this.oAnnotations = new Annotations(settings.annotationURI, this.oMetadata, { async });
  }
}
