import { declareClass, published } from "../../../base/classes";
import { dropEnteredTexts } from "../../../base/managed/fieldText";
import MessageParser from "../../message/MessageParser";
import { getCore } from "../../../kit/core";
import { log } from "../../../kit/log";
import { deepCopy, getOwn, isEmptyObject } from "../../../kit/objects";
import type { TimerId } from "../../../kit/timers";
import { uid } from "../../../kit/uid";
import { getHeader, type HeaderMap } from "../../../platform/odata/headers";
import type {
  Entry,
  ErrorCallback,
  ODataError,
  ODataRequest,
  ODataResponse,
  PartResult,
  PayloadHandler,
  RequestHandle,
  SuccessCallback,
} from "../../../platform/odata/types";
import type { BindingParameters } from "../../Binding";
import BindingMode from "../../BindingMode";
import type Context from "../../Context";
import type { Handler } from "../../events";
import type { Filters } from "../../Filter";
import type { ContextCallback } from "../../Model";
import type { Sorters } from "../../Sorter";
import type { ServiceAnnotations } from "../annotations/maps";
import CountMode from "../CountMode";
import type { EntityCache } from "../entityCache";
import { ACCEPTED_TYPES, createOwnHeaders, isTokenRejection, TOKEN_HEADER } from "../headers";
import { keyOf, type NameSet, writeKey } from "../keys";
import ODataMessageParser from "../ODataMessageParser";
import type { MetadataFailure } from "../ODataMetadata";
import ODataUtils from "../ODataUtils";
import OperationMode from "../OperationMode";
import { splitServiceUrl, withoutQuery, writeBindingQuery } from "../urls";
import { type EntityParameters, findBindingContext } from "./bindingContexts";
import { Answers, findETag } from "./answers";
import { Changes, type SubmitParameters } from "./changes/changes";
import { findEditTarget } from "./changes/edits";
import { type ChangeGroup, type ChangeGroups, collectionToJoin, createPayload, findGroup } from "./changes/payloads";
import { Turns } from "./changes/turns";
import { awaitDocuments, initializeMetadata, shareMetadata, stopAwaitingDocuments } from "./metadataLoading";
import { M_EVENTS, ModelWithEvents } from "./modelEvents";
import ODataContextBinding from "./ODataContextBinding";
import ODataListBinding, { type ODataListParameters } from "./ODataListBinding";
import ODataTreeBinding, { type ODataTreeParameters } from "./ODataTreeBinding";
import {
  type ChangeParameters,
  type EntryParameters,
  type FunctionParameters,
  Operations,
  type ReadParameters,
  type UpdateParameters,
} from "./operations";
import type { ModelSettings, ServiceData } from "./settings";
import { createEventInfo, type Outcome, type RequestEventInfo } from "./transport/eventInfo";
import { enqueue, type RequestGroup, type RequestQueue } from "./transport/queues";
import { collectChanges, Reloads } from "./transport/reloads";
import * as requests from "./transport/requests";
import type {
  AbortHandle,
  BatchCallback,
  BatchRecords,
  ErrorInfo,
  FailureCallback,
  ModelRequest,
} from "./transport/requests";
import { Submission } from "./transport/submission";
import { TokenExchange } from "./transport/tokenExchange";
import { Transport } from "./transport/transport";

/**
 * The model for an OData version 2 service. No operation sends anything itself: it queues a request and returns a
 * handle to abort it, and what one task has queued travels together. Edits wait on copies of their entities until they
 * are submitted.
 */
@published
export default class ODataModel extends declareClass(ModelWithEvents, "qel.ui.model.odata.v2.ODataModel", {
  publicMethods: [
    "read",
    "create",
    "update",
    "remove",
    "submitChanges",
    "getServiceMetadata",
    "hasPendingChanges",
    "refresh",
    "refreshMetadata",
    "resetChanges",
    "setDefaultCountMode",
    "setDefaultBindingMode",
    "getDefaultBindingMode",
    "getDefaultCountMode",
    "setProperty",
    "getSecurityToken",
    "refreshSecurityToken",
    "setHeaders",
    "getHeaders",
    "setUseBatch",
    "setDeferredBatchGroups",
    "getDeferredBatchGroups",
    "setChangeBatchGroups",
    "getChangeBatchGroups",
  ],
}) {
  static override readonly M_EVENTS = M_EVENTS;
  /** The metadata and token that the models of a service share, by service URL. */
  static readonly mServiceData: Record<string, ServiceData> = {};

  sServiceUrl: string;
  /** The query options that go with every request. */
  aUrlParams: string[];
  oServiceData: ServiceData;
  sUser?: string;
  sPassword?: string;
  bJSON: boolean;
  bWithCredentials: boolean;
  sMaxDataServiceVersion?: string;
  sDefaultOperationMode: OperationMode;
  oMessageParser?: MessageParser;

  readonly bLoadMetadataAsync = true;
  bLoadAnnotationsJoined: boolean;
  sAnnotationURI?: string | string[];
  metadataLoadEvent?: TimerId;
  readonly onMetadataLoaded: Handler<{}> = () => this._initializeMetadata();
  readonly onMetadataFailed: Handler<MetadataFailure> = (event) => this.fireMetadataFailed(event.getParameters());

  mRequests: RequestQueue = {};
  mDeferredRequests: RequestQueue = {};
  oRequestTimer?: TimerId;
  sDefaultChangeBatchGroup = "changes";
  mDeferredBatchGroups: Record<string, string> = { changes: "changes" };
  mChangeBatchGroups: ChangeGroups = { "*": { batchGroupId: "changes" } };
  /** While bindings are refreshed: the group that their reads go to, and whether that group is about to leave. */
  sRefreshBatchGroupId?: string;
  bIncludeInCurrentBatch = false;
  aCallAfterUpdate: (() => void)[] = [];

  /** The edited copies, which readers see in place of the cached entries. */
  mChangedEntities: EntityCache = {};
  mChangeHandles: Record<string, AbortHandle> = {};

  // What the user has done is in the changes, and what goes to the service in the transport. Each asks this model for no
  // more than it lists in an interface of its own.
  private readonly _oTurns = new Turns(this, this._oCache, this._oTimeline);
  private readonly _oReloads = new Reloads(this);
  /** @internal */
  readonly _oTransport = new Transport(this, this._oTurns, this._oReloads, this._oTimeline);
  /** @internal */
  readonly _oChanges = new Changes(this, this._oCache, this._oTimeline, this._oTransport, this._oTurns);
  private readonly _oOperations = new Operations(this, this._oTransport, this._oChanges);
  private readonly _oAnswers = new Answers(this, this._oCache, this._oChanges);
  private readonly _oSubmission = new Submission(this, this._oTransport, this._oAnswers, this._oReloads);
  private readonly _oTokens = new TokenExchange(this, this._oTurns);

  constructor(serviceUrl: string, settings?: ModelSettings);
  constructor(settings: ModelSettings);
  constructor(first: string | ModelSettings, second?: ModelSettings) {
    super();
    const settings = typeof first === "string" ? { ...second, serviceUrl: first } : first;
    if (typeof settings?.serviceUrl !== "string") throw new Error("An OData model needs a service URL");

    this.sUser = settings.user;
    this.sPassword = settings.password;
    this.bJSON = settings.json !== false;
    this.bTokenHandling = settings.tokenHandling !== false;
    this.bWithCredentials = settings.withCredentials === true;
    this.bUseBatch = settings.useBatch !== false;
    this.bRefreshAfterChange = settings.refreshAfterChange !== false;
    this.sMaxDataServiceVersion = settings.maxDataServiceVersion;
    this.bLoadAnnotationsJoined = settings.loadAnnotationsJoined !== false;
    this.sAnnotationURI = settings.annotationURI;
    this.sDefaultBindingMode = settings.defaultBindingMode || BindingMode.OneWay;
    this.sDefaultCountMode = settings.defaultCountMode || CountMode.Request;
    this.sDefaultOperationMode = settings.defaultOperationMode || OperationMode.Server;
    if (settings.messageParser) this._useMessageParser(settings.messageParser);

    const { root, options } = splitServiceUrl(settings.serviceUrl);
    this.sServiceUrl = root;
    this.aUrlParams = getCore().getConfiguration().getStatistics() ? [...options, "qel-statistics=true"] : options;
    this.oServiceData = ODataModel.mServiceData[root] = getOwn(ODataModel.mServiceData, root) ?? {};
    this.setHeaders(settings.headers);
    const token = this.bTokenHandling ? this.oServiceData.securityToken : undefined;
    this.oHeaders = createOwnHeaders(this._getAcceptedTypes(), this.sMaxDataServiceVersion, token);

    // The metadata request goes without the service's URL parameters, so they are added after it.
    this.oMetadata = shareMetadata(this, settings);
    this.aUrlParams.push(...ODataUtils._createUrlParamsArray(settings.serviceUrlParams));
    awaitDocuments(this);
  }

  /** Loads the metadata again, after a failure for instance. */
  refreshMetadata(): void {
    this.oMetadata.refresh();
  }

  /** Returns the merged annotation documents, or undefined until they are loaded. */
  getServiceAnnotations(): ServiceAnnotations | undefined {
    return this.oAnnotations?.getAnnotationsData() ?? undefined;
  }

  /** Reads a path with a GET, and hands the data to the `success` callback. */
  read(path: string, parameters?: ReadParameters): AbortHandle {
    return this._oOperations.read(path, parameters);
  }

  /** Creates an entity with a POST. The data is not copied, so leave it unchanged until the request is sent. */
  create(path: string, data: Entry, parameters?: ChangeParameters): AbortHandle {
    return this._oOperations.create(path, data, parameters);
  }

  /** Updates an entity with a MERGE. Sends a PUT if `merge` is false or there are no parameters at all. */
  update(path: string, data: Entry, parameters?: UpdateParameters): AbortHandle {
    return this._oOperations.update(path, data, parameters);
  }

  /** Deletes an entity with a DELETE, and drops it from the cache once the service has confirmed that. */
  remove(path: string, parameters?: ChangeParameters): AbortHandle {
    return this._oOperations.remove(path, parameters);
  }

  /** Calls a function import, whose name must begin with a slash. */
  callFunction(name: string, parameters?: FunctionParameters): AbortHandle | undefined {
    return this._oOperations.callFunction(name, parameters);
  }

  /** Records an edit, and tells whether the path led to a loaded entity. The cache changes only when it is saved. */
  override setProperty(path: string, value: unknown, context?: Context | null, asyncUpdate?: boolean): boolean {
    const resolved = this.resolve(path, context);
    if (!resolved) log.warning(`${this} - TwoWay binding: path '${path}' not resolvable!`);
    const target = resolved && findEditTarget(this, resolved);
    if (!target) return false;
    this._oChanges.edit(target, value);
    this.checkUpdate(false, asyncUpdate, { [target.key]: true });
    return true;
  }

  /** @internal */
  _withdrawEdit(path: string, value: unknown, context?: Context | null): boolean {
    const target = findEditTarget(this, this.resolve(path, context) ?? "");
    if (!target || !this._oChanges.withdrawEdit(target, value)) return false;
    this.checkUpdate(false, true, { [target.key]: true });
    return true;
  }

  /**
   * Sends the deferred requests and the pending changes, except what is on its way already. A change that needs the
   * ETag or the key that an unanswered request will bring leaves as soon as that is there.
   */
  submitChanges(parameters?: SubmitParameters): AbortHandle {
    return this._oChanges.submit(parameters);
  }

  /** Drops the edits of the entities with these keys, or all edits. */
  resetChanges(keys?: readonly string[] | null): void {
    this._oChanges.reset(keys);
    this._oEntered.clear();
    this.checkUpdate();
    dropEnteredTexts(this, (binding) => {
      const path = this.resolve(binding.getPath(), binding.getContext());
      return !keys || keys.some((key) => path?.startsWith(`/${key}/`));
    });
  }

  hasPendingChanges(): boolean {
    return !isEmptyObject(this.mChangedEntities);
  }

  /** Returns copies of the edited entities, by key. */
  getPendingChanges(): EntityCache {
    return deepCopy(this.mChangedEntities);
  }

  /** Makes an entry for a form to fill. Once it is saved, its context moves to the key that the service gave it. */
  createEntry(path: string, parameters?: EntryParameters): Context | undefined {
    return this._oOperations.createEntry(path, parameters);
  }

  /** Drops an entry that `createEntry` made, with its edits. */
  deleteCreatedEntry(context?: Context | null): void {
    const key = this._getKey(context);
    if (key && context) this._oChanges.withdrawCreated(key, context);
  }

  /** @deprecated An older name for `getProperty`. */
  getData(path?: string, context?: Context | null, includeExpandEntries?: boolean | null): unknown {
    return this.getProperty(path, context, includeExpandEntries);
  }

  /** Returns the key of a context or an entry, such as Products(1). */
  getKey(object: unknown): string | undefined {
    return this._getKey(object);
  }

  /** Returns the key of the entity with these values, encoded for a URL. */
  createKey(collection: string, keyProperties: Record<string, unknown>): string {
    const key = writeKey(this.oMetadata, collection, keyProperties);
    if (!key) throw new Error(`Could not find entity type of collection "${collection}" in service metadata!`);
    return key;
  }

  override createCustomParams(parameters?: BindingParameters): string {
    return writeBindingQuery(parameters, (name) =>
      log.warning(`${this} - Trying to set OData parameter '${name}' as custom query option!`),
    );
  }

  override bindList(
    path: string,
    context?: Context | null,
    sorters?: Sorters,
    filters?: Filters,
    parameters?: ODataListParameters,
  ): ODataListBinding {
    return new ODataListBinding(this, path, context, sorters, filters, parameters);
  }

  override bindTree(
    path: string,
    context?: Context | null,
    filters?: Filters,
    parameters?: ODataTreeParameters,
  ): ODataTreeBinding {
    return new ODataTreeBinding(this, path, context, filters, parameters);
  }

  override bindContext(path: string, context?: Context | null, parameters?: EntityParameters): ODataContextBinding {
    return new ODataContextBinding(this, path, context, parameters);
  }

  /**
   * Returns the context of a cached entity. Any other is read for the callback, which may take the place of the context
   * or the parameters.
   */
  override createBindingContext(
    path: string,
    context?: Context | ContextCallback | null,
    parameters?: EntityParameters | ContextCallback,
    callback?: ContextCallback,
    reload?: boolean,
  ): Context | undefined {
    if (typeof context === "function") return this.createBindingContext(path, null, undefined, context, reload);
    if (typeof parameters === "function")
      return this.createBindingContext(path, context, undefined, parameters, reload);
    return findBindingContext(this, { path, context, parameters, callback, reload });
  }

  /** Makes all bindings read their data again, in the given batch group. Pending changes stay. */
  override refresh(force?: boolean, removeData?: boolean, batchGroupId?: string): void {
    if (removeData) this.removeData();
    this._refresh(force, batchGroupId);
  }

  override checkUpdate(force?: boolean, async?: boolean, changedEntities?: NameSet): void {
    super.checkUpdate(force, async, changedEntities);
    if (async) return;
    while (this.aCallAfterUpdate.length > 0) this.aCallAfterUpdate.shift()?.();
  }

  /** Runs the function once, when the bindings have next been checked. */
  callAfterUpdate(callback: () => void): void {
    this.aCallAfterUpdate.push(callback);
  }

  /** Tells whether a binding may ask for a `$count` when an answer came without the count. */
  isCountSupported(): boolean {
    return this.sDefaultCountMode !== CountMode.None;
  }

  /** Names the groups that wait for `submitChanges`. Without "changes" among them, edits are sent at once. */
  setDeferredBatchGroups(ids?: readonly string[] | null): void {
    this.mDeferredBatchGroups = Object.fromEntries((ids ?? []).map((id) => [id, id]));
  }

  getDeferredBatchGroups(): string[] {
    return Object.values(this.mDeferredBatchGroups);
  }

  /** Sets the batch group and change set for the edits of each entity type. The record is kept, not copied. */
  setChangeBatchGroups(groups: ChangeGroups): void {
    this.mChangeBatchGroups = groups;
  }

  getChangeBatchGroups(): ChangeGroups {
    return this.mChangeBatchGroups;
  }

  setMessageParser(parser: MessageParser): this | undefined {
    if (!(parser instanceof MessageParser)) {
      log.error("Given MessageParser is not of type qel.ui.core.message.MessageParser");
      return undefined;
    }
    this._useMessageParser(parser);
    return this;
  }

  /**
   * Returns the security token, fetching it synchronously if none is known; undefined if the service hands out none.
   */
  getSecurityToken(): string | undefined {
    if (!this.oServiceData.securityToken) this.refreshSecurityToken();
    return this.oServiceData.securityToken;
  }

  /** Fetches a new token, synchronously. */
  refreshSecurityToken(success?: SuccessCallback, error?: ErrorCallback): RequestHandle {
    const url = requests.createUrl(this, "/");
    const request = this._createRequest(url, "GET", this._getHeaders(), undefined, undefined, false);
    return this._oTokens.fetch(request, success, error);
  }

  updateSecurityToken(): void {
    this._oTokens.update();
  }

  resetSecurityToken(): void {
    this._oTokens.forget();
  }

  override _whenAnswered(step: () => void): void {
    // What has just been asked for is queued as soon as the metadata is there.
    const wait = () => super._whenAnswered(step);
    this.oMetadata.loaded().then(wait, wait);
  }

  protected override _isAwaitingAnswers(): boolean {
    return super._isAwaitingAnswers() || this.oRequestTimer !== undefined || this._oChanges.isSaving();
  }

  /** Ends the model's requests. The metadata and the token stay for the other models of the service. */
  override destroy(): void {
    stopAwaitingDocuments(this);
    this._oTransport.cancelSending();
    super.destroy();
  }

  _initializeMetadata(delayEvent?: boolean): void {
    initializeMetadata(this, delayEvent);
  }

  override _getEntry(key: string): Entry | undefined {
    return getOwn(this.mChangedEntities, key) ?? super._getEntry(key);
  }

  /** @internal Returns whether an entity is removed or being removed. A batch queues its reloads before its answer. */
  override _isRemoved(key: string): boolean {
    return super._isRemoved(key) || this._oChanges.isBeingRemoved(key);
  }

  /** @internal Tells the pages of an entity that it is removed, or reads it for them if the service has kept it. */
  _followRemoval(key: string, isGone?: boolean): void {
    const bindings = this.aBindings.filter((binding) => binding instanceof ODataContextBinding);
    const pages = bindings.filter((binding) => binding._isOn(key));
    if (isGone || this._oCache.isRemoved(key)) {
      for (const page of pages) page._letGo();
      // Of what the same batch reads for its lists, the service only knows that the entity is gone.
      const lists = this.aBindings.filter((binding) => binding instanceof ODataListBinding);
      for (const list of lists) if (keyOf(list.getContext()) === key) list.abortPendingRequest();
    } else if (pages.length > 0 && this.bRefreshAfterChange && !this._isRemoved(key)) {
      const path = `/${key}`;
      const follow = () => this._oCache.missingPaths.has(path) && this._followRemoval(key, true);
      this.createBindingContext(path, null, undefined, follow, true);
    }
  }

  /** @internal */
  override _isUnsaved(key: string): boolean {
    return this._oChanges.isCreated(this._getEntry(key));
  }

  override _importData(data: unknown, importedKeys: NameSet = {}, request?: ODataRequest) {
    const imported: NameSet = {};
    const keys = super._importData(data, imported, request);
    for (const key of Object.keys(imported)) this._oChanges.follow(key);
    Object.assign(importedKeys, imported);
    return keys;
  }

  _getKey(object: unknown): string | undefined {
    return keyOf(object);
  }

  _getETag(path: string, context?: Context | null, data?: Entry | null): string | undefined {
    return findETag(this._getObject(withoutQuery(path), context), data);
  }

  /** Returns the absolute path without its query. */
  _normalizePath(path: string, context?: Context | null): string | undefined {
    const bare = withoutQuery(path);
    if (!context && !bare.startsWith("/")) log.fatal(`${this} path ${bare} must be absolute if no Context is set`);
    return this.resolve(bare, context);
  }

  /** Builds the URL of a request; undefined if the path does not resolve. */
  _createRequestUrl(path: string, context?: Context | null, options?: string[], inBatch?: boolean): string | undefined {
    const resolved = this._normalizePath(path, context);
    return resolved && requests.createUrl(this, resolved, options, inBatch);
  }

  _refresh(force?: boolean, batchGroupId?: string, changedEntities?: NameSet, entityTypes?: NameSet): void {
    this.sRefreshBatchGroupId = batchGroupId;
    try {
      this._refreshBindings(force, changedEntities, entityTypes);
    } finally {
      this.sRefreshBatchGroupId = undefined;
    }
  }

  _getHeaders(headers?: HeaderMap): HeaderMap {
    return { ...this.mCustomHeaders, ...this._withoutPrivateHeaders(headers), ...this.oHeaders };
  }

  _getHeader(name: string, headers?: HeaderMap): string | undefined {
    return getHeader(headers, name);
  }

  /** Tells whether only the model may set a header. Without token handling, the application may set the token. */
  override _isHeaderPrivate(name: string): boolean {
    return name.toLowerCase() === TOKEN_HEADER ? !!this.bTokenHandling : super._isHeaderPrivate(name);
  }

  _createRequestID(): string {
    return uid();
  }

  _createRequest(url: string, method: string, headers: HeaderMap, data?: unknown, eTag?: string, async?: boolean) {
    return requests.createRequest(this, url, method, headers, data, eTag, async);
  }

  _createBatchRequest(parts: requests.BatchParts): ModelRequest {
    return requests.createBatchRequest(this, this.getHeaders(), parts);
  }

  _getODataHandler(url: string): PayloadHandler | undefined {
    return requests.chooseHandler(url, this.bJSON);
  }

  _resolveGroup(key: string): ChangeGroup {
    return findGroup(this.mChangeBatchGroups, this.oMetadata._getEntityTypeByPath(key)?.name);
  }

  /** Describes the request that writes an entry to the service: a POST if it is a created one. */
  _processChange(key: string, entry: Entry, merge?: boolean): ModelRequest {
    const collection = collectionToJoin(entry);
    const updateMethod = merge === false ? "PUT" : "MERGE";
    const url = requests.createUrl(this, `/${collection ?? key}`, [], this.bUseBatch);
    const payload = createPayload(this.oMetadata, key, entry);
    const eTag = entry.__metadata?.etag;
    return this._createRequest(url, collection ? "POST" : updateMethod, this._getHeaders(), payload, eTag);
  }

  _updateChangedEntities(keys: NameSet): void {
    this._oChanges.fold(keys);
  }

  _processRequest(build: () => ModelRequest | undefined): AbortHandle {
    return this._oTransport.fileWhenReady(build);
  }

  _pushToRequestQueue(
    queue: RequestQueue,
    batchGroupId: string | undefined,
    changeSetId: string | undefined,
    request: ModelRequest,
    fnSuccess?: SuccessCallback,
    fnError?: FailureCallback,
  ): ModelRequest {
    return enqueue(queue, batchGroupId, { request, fnSuccess, fnError, changeSetId });
  }

  _processRequestQueue(queue: RequestQueue, groupId?: string, success?: BatchCallback, error?: ErrorCallback) {
    return this._oTransport.sendQueue(queue, groupId, success, error);
  }

  _collectChangedEntities(group: RequestGroup, changedEntities: NameSet, entityTypes: NameSet): void {
    collectChanges(this, group, changedEntities, entityTypes);
  }

  _submitRequest(request: ModelRequest, success?: SuccessCallback, error?: ErrorCallback): RequestHandle {
    return this._oTokens.send(request, success, error);
  }

  _submitSingleRequest(request: ModelRequest, success?: SuccessCallback, error?: FailureCallback): RequestHandle {
    return this._oSubmission.submitSingle(request, success, error);
  }

  _submitBatchRequest(batch: ModelRequest, records: BatchRecords, success?: BatchCallback, error?: ErrorCallback) {
    return this._oSubmission.submitBatch(batch, records, success, error);
  }

  _processSuccess(
    request: ModelRequest,
    response: ODataResponse,
    fnSuccess?: SuccessCallback,
    read: NameSet = {},
    changed: NameSet = {},
    createdTypes: NameSet = {},
    fnError?: FailureCallback,
  ): boolean {
    return this._oAnswers.succeed({ request, fnSuccess, fnError }, response, { read, changed, createdTypes });
  }

  _processError(request: ModelRequest, failure: ODataError, error?: FailureCallback): void {
    this._oAnswers.fail(request, failure, error);
  }

  _processAborted(request: ModelRequest, outcome?: PartResult | null, error?: FailureCallback): void {
    this._oAnswers.abort(request, outcome, error);
  }

  _handleError(failure: ODataError, request?: ModelRequest): ErrorInfo {
    if (this.bTokenHandling && isTokenRejection(failure)) this.resetSecurityToken();
    return this._oAnswers.explain(failure, request);
  }

  _updateETag(request: ModelRequest, response: ODataResponse): void {
    this._oAnswers.takeETag(request, response);
  }

  _isRefreshNeeded(_request: ModelRequest, _response: ODataResponse): boolean {
    return !!this.bRefreshAfterChange;
  }

  _createEventInfo(request: ModelRequest, outcome?: Outcome, records?: BatchRecords): RequestEventInfo {
    return createEventInfo(request, outcome, records);
  }

  /** Hands an answer to the message parser. An error of the parser is only logged. */
  _parseResponse(response: ODataResponse, request?: ModelRequest, read?: NameSet, changed?: NameSet): void {
    try {
      if (!this.oMessageParser) this._useMessageParser(new ODataMessageParser(this.sServiceUrl, this.oMetadata));
      return this.oMessageParser?.parse(response, request, read, changed);
    } catch (error) {
      log.error(`Error parsing OData messages: ${error}`, error);
    }
  }

  protected override _warnOfPrivateHeader(name: string): void {
    log.warning(`${this} - modifying private header: '${name}' not allowed!`);
  }

  private _getAcceptedTypes(): string {
    if (!this.bJSON) return ACCEPTED_TYPES.atom;
    return this.sMaxDataServiceVersion === "3.0" ? `${ACCEPTED_TYPES.json};odata=fullmetadata` : ACCEPTED_TYPES.json;
  }

  private _useMessageParser(parser: MessageParser): void {
    parser.setProcessor(this);
    this.oMessageParser = parser;
    this._registerWithMessageManager();
  }
}
