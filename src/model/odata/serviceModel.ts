import { assert } from "../../kit/assert";
import { deepCopy, getOwn, isPlainObject } from "../../kit/objects";
import { delayedCall } from "../../kit/timers";
import { defaultError, defaultSuccess, sendRequest } from "../../platform/odata/client";
import type { HeaderMap } from "../../platform/odata/headers";
import type { HttpClient } from "../../platform/odata/http";
import type { ServiceMetadata } from "../../platform/odata/serviceMetadata";
import type {
  Entry,
  ErrorCallback,
  ODataRequest,
  PayloadHandler,
  RequestHandle,
  SuccessCallback,
} from "../../platform/odata/types";
import type Binding from "../Binding";
import type { BindingParameters } from "../Binding";
import type Context from "../Context";
import Model from "../Model";
import { lastSegmentOf } from "../paths";
import { Cache } from "./cache";
import CountMode from "./CountMode";
import { type EntityCache, followPath, isFeed, removeReferences, restoreReferences } from "./entityCache";
import { Expansions } from "./expansions";
import { isOwnHeader } from "./headers";
import type { NameSet } from "./keys";
import { createMembers } from "./newEntries";
import type ODataAnnotations from "./ODataAnnotations";
import type ODataMetadata from "./ODataMetadata";
import ODataMetaModel from "./ODataMetaModel";
import ODataPropertyBinding from "./ODataPropertyBinding";
import ODataUtils from "./ODataUtils";
import { isReloadNeeded } from "./reloadCheck";
import { Timeline } from "./timeline";

/** A binding as the model drives it. The optional sets let it skip changes that do not concern it. */
interface ServiceBinding extends Binding {
  refresh(force?: boolean, changedEntities?: NameSet, entityTypes?: NameSet): void;
  checkUpdate(force?: boolean, changedEntities?: NameSet): void;
}

/**
 * What the OData models of both generations have in common: the entity cache and the paths into it, the way they drive
 * their bindings, and their one call into the OData client. It has no name or metadata of its own.
 */
export abstract class ServiceModel extends Model {
  declare oData: EntityCache;
  oMetadata!: ODataMetadata;
  oAnnotations?: ODataAnnotations;
  oMetaModel?: ODataMetaModel;
  /** The application's headers. */
  mCustomHeaders: HeaderMap = {};
  /** The model's own headers, which the application cannot change. */
  oHeaders: HeaderMap = {};
  aPendingRequestHandles: RequestHandle[] = [];
  sDefaultCountMode: CountMode = CountMode.Request;
  bTokenHandling?: boolean;
  bUseBatch?: boolean;
  bRefreshAfterChange?: boolean;
  /** While `setProperty` stores what was typed: the value over which that was done. @internal */
  _oSeen?: { value: unknown };
  /** The steps that wait until the service has answered everything. */
  private readonly _aAfterAnswers: (() => void)[] = [];
  /** @internal */
  readonly _oTimeline = new Timeline();
  /** @internal */
  readonly _oCache = new Cache(this, this._oTimeline);
  /** @internal */
  readonly _oExpansions = new Expansions(this);

  abstract setProperty(path: string, value: unknown, context?: Context | null, asyncUpdate?: boolean): boolean;

  /** Returns the query for a binding's `expand`, `select` and `custom` parameters. */
  abstract createCustomParams(parameters?: BindingParameters): string;

  /** Returns the metadata document, or undefined until it is loaded. */
  getServiceMetadata(): ServiceMetadata | undefined {
    return this.oMetadata?.isLoaded() ? this.oMetadata.getServiceMetadata() : undefined;
  }

  override getMetaModel(): ODataMetaModel {
    if (this.oMetaModel) return this.oMetaModel;
    this.oMetaModel = new ODataMetaModel(this.oMetadata, this.oAnnotations);
    this.oMetaModel.loaded().then(
      () => this._checkMetaBindings(),
      () => {},
    );
    return this.oMetaModel;
  }

  /**
   * Returns the cached value at a path, which must not be changed. With the flag, returns a copy of an entry: including
   * the loaded related entries (true), or without any (false).
   */
  override getProperty(path?: string, context?: Context | null, includeExpandEntries?: boolean | null): unknown {
    const value = this._getObject(path, context);
    if (includeExpandEntries == null || !isPlainObject(value)) return value;
    const copy = deepCopy(value);
    return includeExpandEntries ? this._restoreReferences(copy) : this._removeReferences(copy);
  }

  /**
   * Returns the cached value at a path. Behind "/#" the path leads into the metadata, and behind "/##" into the meta
   * model.
   */
  _getObject(path?: string, context?: Context | null): unknown {
    const resolved = this.resolve(path ?? "", context);
    if (!resolved) return undefined;
    if (resolved.includes("/#")) return this._getMetaObject(resolved);
    return followPath(resolved, this.oData, (key) => this._getEntry(key));
  }

  /** Lists the paths of a list's entries. An expanded collection is cached as their keys. */
  protected override _getEntryPaths(listPath: string): string[] {
    const keys = this._getObject(listPath);
    const isCollection = Array.isArray(keys) && !listPath.includes("/#") && keys.every((key) => this._getEntry(key));
    return isCollection ? keys.map((key) => `/${key}`) : super._getEntryPaths(listPath);
  }

  /** Returns the entry that readers see under a key. @internal */
  _getEntry(key: string): Entry | undefined {
    return getOwn(this.oData, key);
  }

  /** @internal Tells whether this model has removed the entity from the service. */
  _isRemoved(key: string): boolean {
    return this._oCache.isRemoved(key);
  }

  /** Forgets an entry with its context. @internal */
  _dropEntry(key: string): void {
    delete this.oData[key];
    delete this.mContexts[`/${key}`];
  }

  /**
   * Turns the context of a created entry to the entity that the service has made of it, so that a form stays bound.
   * @internal
   */
  _redirectContext(context: Context, key: string): void {
    context.sPath = `/${key}`;
    this.mContexts[context.sPath] ??= context;
  }

  /** Knows a created entry again by its context when it has got the service's key. @internal */
  override _noteRecord(path: string): (model: Model, presentPath: string) => boolean {
    const context = this.getContext(path);
    return (_model, presentPath) => presentPath === context.getPath();
  }

  /** Takes data into the cache. Given the request that it answers, it replaces nothing that is newer. */
  _importData(data: unknown, importedKeys: NameSet = {}, request?: ODataRequest): string | string[] | undefined {
    return this._oCache.take(data, importedKeys, request);
  }

  _removeReferences(data: Entry): Entry | Entry[] {
    return isFeed(data) ? data.results.map(removeReferences) : removeReferences(data);
  }

  _restoreReferences(data: Entry): Entry | Entry[] {
    const restore = (entry: Entry) => restoreReferences(entry, (key) => this._getEntry(key));
    return isFeed(data) ? data.results.map(restore) : restore(data);
  }

  _isReloadNeeded(resolvedPath: string | undefined, data: unknown, parameters?: BindingParameters): boolean {
    return isReloadNeeded(this, resolvedPath, data, parameters);
  }

  /** Empties the cache, except for the created entries that are not saved yet, which no read could bring back. */
  removeData(): void {
    this.oData = Object.fromEntries(Object.entries(this.oData).filter(([key]) => this._isUnsaved(key)));
  }

  /**
   * Tells whether a path's last segment has no key, which also holds for a navigation to one entity. Undefined if the
   * path does not resolve.
   */
  override isList(path: string, context?: Context | null): boolean | undefined {
    const resolved = this.resolve(path, context);
    return resolved ? !lastSegmentOf(resolved).includes("(") : undefined;
  }

  /** Returns the URI literal of a value of an Edm type. */
  formatValue(value: unknown, edmType?: string): string {
    return ODataUtils.formatValue(value, edmType);
  }

  /** Returns the initial value of a property, whose qualified type name comes split at its dots. */
  _createPropertyValue(typeName: string[]): unknown {
    const name = typeName[typeName.length - 1];
    const namespace = typeName.slice(0, -1).join(".");
    if (namespace.toUpperCase() === "EDM") return this._getDefaultPropertyValue(name, namespace);

    const type = this.oMetadata._getObjectMetadata("complexType", name, namespace);
    assert(type, `Compley type ${name} not found in the metadata !`);
    return createMembers(this, this.oMetadata._getProperties(type));
  }

  /** Returns undefined for every Edm type, which leaves the initial value to the service. */
  _getDefaultPropertyValue(_typeName: string, _namespace: string): unknown {
    return undefined;
  }

  override bindProperty(path: string, context?: Context | null, parameters?: BindingParameters): ODataPropertyBinding {
    return new ODataPropertyBinding(this, path, context, parameters);
  }

  /** Starts the bindings that were made before the metadata arrived. */
  initialize(): void {
    for (const binding of this.aBindings) binding.initialize();
  }

  override checkUpdate(force?: boolean, async?: boolean, changedEntities?: NameSet): void {
    if (async) {
      this.sUpdateTimer ??= delayedCall(0, this, () => this.checkUpdate(force, false, changedEntities));
      return;
    }
    this._cancelDeferredCheck();
    const bindings: readonly ServiceBinding[] = this.aBindings;
    for (const binding of bindings) binding.checkUpdate(force, changedEntities);
    this._oEntered.clear();
  }

  /** Lets every binding compare its data with the cache. Unlike `refresh`, it requests nothing. */
  updateBindings(force?: boolean): void {
    this.checkUpdate(force);
  }

  /** Sets the count mode for the bindings that are created from now on. */
  setDefaultCountMode(mode: CountMode): void {
    this.sDefaultCountMode = mode;
  }

  getDefaultCountMode(): CountMode {
    return this.sDefaultCountMode;
  }

  /** Replaces the application's headers. Those that the model sets itself are refused. */
  setHeaders(headers?: HeaderMap | null): void {
    this.mCustomHeaders = this._withoutPrivateHeaders(headers);
  }

  _isHeaderPrivate(name: string): boolean {
    return isOwnHeader(name);
  }

  /** Returns a copy of the application's headers, with the model's own laid over them. */
  getHeaders(): HeaderMap {
    return { ...this.mCustomHeaders, ...this.oHeaders };
  }

  setTokenHandlingEnabled(enabled?: boolean): void {
    this.bTokenHandling = enabled;
  }

  setUseBatch(useBatch?: boolean): void {
    this.bUseBatch = useBatch;
  }

  /** Sets whether bindings read their data again after it was changed through this model. */
  setRefreshAfterChange(refresh?: boolean): void {
    this.bRefreshAfterChange = refresh;
  }

  _request(
    request: ODataRequest,
    onSuccess?: SuccessCallback | null,
    onError?: ErrorCallback | null,
    handler?: PayloadHandler,
    httpClient?: HttpClient,
    metadata?: ServiceMetadata,
  ): RequestHandle {
    if (this.bDestroyed) return { abort() {} };
    this._oTimeline.noteDeparture(request);
    const [success, error] = [onSuccess ?? defaultSuccess, onError ?? defaultError];
    if (request.async === false) return sendRequest(request, success, error, handler, httpClient, metadata);

    const settling =
      <Arguments extends unknown[]>(callback: (...args: Arguments) => void) =>
      (...args: Arguments) => {
        this.aPendingRequestHandles = this.aPendingRequestHandles.filter((pending) => pending !== handle);
        try {
          if (!handle.bSuppressErrorHandlerCall) callback(...args);
        } finally {
          this._goOnIfAnswered();
        }
      };
    const handle: RequestHandle = sendRequest(
      request,
      settling(success),
      settling(error),
      handler,
      httpClient,
      metadata,
    );
    this.aPendingRequestHandles.push(handle);
    return handle;
  }

  override _whenAnswered(step: () => void): void {
    this._aAfterAnswers.push(step);
    this._goOnIfAnswered();
  }

  /** Hook: tells whether requests are on their way, or about to leave. @internal */
  protected _isAwaitingAnswers(): boolean {
    return this.aPendingRequestHandles.length > 0;
  }

  private _goOnIfAnswered(): void {
    if (!this._isAwaitingAnswers()) for (const step of this._aAfterAnswers.splice(0)) step();
  }

  /** Aborts the running requests without calling their callbacks. */
  override destroy(): void {
    for (const handle of this.aPendingRequestHandles) {
      handle.bSuppressErrorHandlerCall = true;
      handle.abort();
    }
    this.oMetaModel?.destroy();
    this.oAnnotations?.destroy();
    super.destroy();
  }

  /** @internal Tells whether a key is that of a created entry which the service does not know yet. */
  abstract _isUnsaved(key: string): boolean;

  /** @internal */
  protected abstract _warnOfPrivateHeader(name: string): void;

  /** @internal */
  protected _withoutPrivateHeaders(headers?: HeaderMap | null): HeaderMap {
    const allowed = Object.entries(headers ?? {}).filter(([name]) => {
      const isPrivate = this._isHeaderPrivate(name);
      if (isPrivate) this._warnOfPrivateHeader(name);
      return !isPrivate;
    });
    return Object.fromEntries(allowed);
  }

  /** Refreshes the bindings that the sets concern, or all of them if neither is given. @internal */
  protected _refreshBindings(force?: boolean, changedEntities?: NameSet, entityTypes?: NameSet): void {
    this._oExpansions.outdate(changedEntities, entityTypes);
    const bindings: readonly ServiceBinding[] = this.aBindings;
    for (const binding of bindings) binding.refresh(force, changedEntities, entityTypes);
  }

  /**
   * Returns the value at a "/#" or "/##" path; undefined until the documents are loaded, since a view is usually bound
   * before.
   */
  private _getMetaObject(path: string): unknown {
    const mark = path.indexOf("/##");
    if (mark < 0) return this.oMetadata.isLoaded() ? this.oMetadata._getAnnotation(path) : undefined;
    const metaModel = this.getMetaModel();
    return (
      metaModel.oModel && metaModel._getObject(path.slice(mark + 3), metaModel.getMetaContext(path.slice(0, mark)))
    );
  }

  private _checkMetaBindings(): void {
    for (const binding of this.aBindings) if (binding.getPath().includes("##")) binding.checkUpdate();
  }
}
