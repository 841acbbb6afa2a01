import { declareClass, published } from "../../../base/classes";
import { log } from "../../../kit/log";
import type { Feed } from "../../../platform/odata/types";
import ChangeReason from "../../ChangeReason";
import type Context from "../../Context";
import type Filter from "../../Filter";
import FilterType from "../../FilterType";
import type { ContextList } from "../../ListBinding";
import { segmentsOf } from "../../paths";
import Sorter, { type Sorters } from "../../Sorter";
import { toList } from "../../values";
import CountMode from "../CountMode";
import { isFeed } from "../entityCache";
import ODataFilter from "../Filter";
import { isIn, keyOf, type NameSet } from "../keys";
import ODataUtils, { type AnyFilter, type AnyFilters } from "../ODataUtils";
import OperationMode from "../OperationMode";
import type { Section } from "../sections";
import { type ListParameters, type Rows, ServiceListBinding } from "../serviceListBinding";
import { optionsOfLink, presentOptions, writeFormat } from "../urls";
import type { EntityParameters } from "./bindingContexts";
import { filterKeys, sortKeys } from "./clientMode";
import type ODataModel from "./ODataModel";
import type { AbortHandle, ErrorInfo } from "./transport/requests";

export interface ODataListParameters extends ListParameters, EntityParameters {
  operationMode?: OperationMode;
  /** The list ends with what it has also after an aborted load, or at an empty page of which the service says that more follows. */
  faultTolerant?: boolean;
}

/** The callbacks of a list's request. `superseded` runs when the binding itself has aborted it. */
interface LoadCallbacks {
  success(data: unknown): void;
  error(error: ErrorInfo, aborted?: boolean): void;
  superseded?(): void;
}

/**
 * Binds a collection of entities. In the server mode it loads section by section and leaves sorting and filtering to
 * the service; in the client mode it loads everything once and does both itself.
 */
@published
export default class ODataListBinding extends declareClass(
  ServiceListBinding,
  "qel.ui.model.odata.v2.ODataListBinding",
  { publicMethods: ["getLength"] },
) {
  declare oModel: ODataModel;
  override bUseExtendedChangeDetection = true;
  sOperationMode: OperationMode;
  sBatchGroupId?: string;
  bFaultTolerant?: boolean;
  /** In the client mode, the unfiltered keys, once they are loaded. */
  aAllKeys?: string[];
  bLengthRequestd = false;
  /** The pending requests, by path. */
  mRequestHandles: Record<string, AbortHandle> = {};
  /** @internal When the binding last requested data, on the model's timeline. */
  _iLastLoadAt = 0;
  /** Counts the aborts, so that the answer to an aborted request can be recognised. */
  private _iAbortCount = 0;

  constructor(
    model: ODataModel,
    path: string,
    context?: Context | null,
    sorters?: Sorters,
    filters?: Filter | Filter[] | null,
    parameters?: ODataListParameters,
  ) {
    super(model, path, context, sorters, filters, parameters);
    this.sOperationMode = parameters?.operationMode || model.sDefaultOperationMode;
    this.sBatchGroupId = parameters?.batchGroupId;
    this.bFaultTolerant = parameters?.faultTolerant;

    const expanded = this._readExpansion();
    this.bDataAvailable = expanded === null || (!!expanded && !sorters && !filters);
    if (this.bDataAvailable) this._takeExpansion(expanded);
  }

  /**
   * Returns the loaded contexts of a window and requests the missing ones. The result then has `dataRequested`, and
   * "change" follows.
   */
  override getContexts(startIndex?: number, length?: number, threshold?: number): ContextList {
    if (this.bInitial) return [];
    if (!this.bLengthFinal && !this.bPendingRequest && !this.bLengthRequestd) {
      this._getLength();
      this.bLengthRequestd = true;
    }
    this.iLastStartIndex = startIndex;
    this.iLastLength = length;
    this.iLastThreshold = threshold;

    const window = this._completeWindow(startIndex, length);
    const contexts: ContextList = this._getContexts(window.startIndex, window.length);
    const requested = this._isClientMode() ? this._loadAll() : this._loadAround(window, threshold ?? 0, contexts);
    if (requested) contexts.dataRequested = true;
    this._endRefresh();

    if (this.bRefresh) this.bRefresh = false;
    else this._recordWindow(window, contexts);
    return contexts;
  }

  override setContext(context?: Context | null): void {
    if (!this._adoptContext(context) || !this.isRelative()) return;
    if (this.oModel.oMetadata.isLoaded()) this._initSortersFilters();
    if (this.bInitial) return;

    const expanded = this._readExpansion();
    const isEmpty = expanded === null || !this._resolvePath();
    if (!isEmpty && (!expanded || this._isSortedOrFiltered())) {
      this.resetData();
      return this.refresh();
    }
    this.abortPendingRequest();
    this.aAllKeys = undefined;
    this._takeExpansion(expanded);
    this._fireChange();
  }

  /** Sorts the list by these sorters. With `returnSuccess`, returns whether a reload was started. */
  override sort(sorters?: Sorters, returnSuccess?: false): this;
  override sort(sorters: Sorters | undefined, returnSuccess: true): boolean;
  override sort(sorters?: Sorters, returnSuccess?: boolean): this | boolean {
    this.aSorters = toList(sorters, Sorter);
    const reloads = !this.bInitial && !this._isClientMode();
    if (!this._isClientMode()) this.createSortParams(this.aSorters);

    if (reloads) {
      // A count that is still on its way is aborted with the other requests.
      if (this.mRequestHandles[`${this._resolvePath()}/$count`]) this.bLengthRequestd = false;
      this._readInNewOrder();
      this._fireSort({ sorter: this.aSorters });
    } else if (!this.bInitial) {
      this.applySort();
      this._fireChange({ reason: ChangeReason.Sort });
    }
    return returnSuccess ? reloads : this;
  }

  /** Replaces the application's filters or, by default, the control's. See `sort` for `returnSuccess`. */
  override filter(filters?: AnyFilters, filterType?: FilterType, returnSuccess?: false): this;
  override filter(filters: AnyFilters | undefined, filterType: FilterType | undefined, returnSuccess: true): boolean;
  override filter(filters?: AnyFilters, filterType?: FilterType, returnSuccess?: boolean): this | boolean {
    const list = toFilterList(filters);
    if (filterType === FilterType.Application) this.aApplicationFilters = list;
    else this.aFilters = list;
    const reloads = !this.bInitial && !this._isClientMode();
    if (!this._isClientMode()) this.createFilterParams(this._getAllFilters());

    if (reloads) {
      this.resetData();
      this._readAgain(ChangeReason.Filter);
      this._fireFilter({ filters: list });
    } else if (!this.bInitial) {
      this.applyFilter();
      this.applySort();
      this._fireChange({ reason: ChangeReason.Filter });
    }
    return returnSuccess ? reloads : this;
  }

  /** Returns the URL of the whole collection as the service sorts and filters it, in a format such as "json". */
  getDownloadUrl(format?: string): string | undefined {
    const path = this._resolvePath();
    const options = [writeFormat(format), this.sSortParams, this.sFilterParams, this.sCustomParams];
    return path && this.oModel._createRequestUrl(path, null, presentOptions(options));
  }

  /** Reads a range, or only goes through the events of doing so. Tells whether the path resolved. */
  loadData(startIndex?: number, length?: number, pretend?: boolean): boolean {
    const counts = this._wantsInlineCount();
    const options = this._createLoadOptions(startIndex, length, counts);
    const start = this.iStartIndex;
    const path = this._resolvePath();
    if (!path) return false;
    if (pretend) {
      this._pretendLoad(this.oModel._createRequestUrl(path, null, options));
      return true;
    }

    this.bPendingRequest = true;
    this._iLastLoadAt = this.oModel._oTimeline.tick();
    this.fireDataRequested();
    const callbacks: LoadCallbacks = {
      success: (data) => {
        const feed = isFeed(data) ? data : { results: [] };
        this.bPendingRequest = false;
        this.oModel.callAfterUpdate(() => this.fireDataReceived({ data }));
        if (this._isClientMode()) this._takeAll(feed);
        else if (this._hasMoved(start, feed, length)) return this._readAtOnce();
        else this._takePage(feed, start, length, counts);
        this.bNeedsUpdate = this.bIgnoreSuspend = true;
      },
      error: (_error, aborted) => this._endFailedLoad(aborted),
      superseded: () => this.fireDataReceived(),
    };
    this._read(path, options, this._isClientMode() ? this._throughAllPages(path, callbacks) : callbacks);
    return true;
  }

  /** Forgets the rows and the length. In the client mode the next `getContexts` reads the whole collection again. */
  override resetData(): void {
    super.resetData();
    this.bLengthRequestd = false;
    this.aAllKeys = undefined;
    if (this._isUnknownToService()) this._setKeys([]);
  }

  override abortPendingRequest(): void {
    const handles = Object.values(this.mRequestHandles);
    this._iAbortCount++;
    this.mRequestHandles = {};
    this.bPendingRequest = false;
    for (const handle of handles) handle.abort();
  }

  applyFilter(): void {
    if (!this.aAllKeys) return;
    const filters = this._getAllFilters().map((filter) => (filter instanceof ODataFilter ? filter.convert() : filter));
    this.aKeys = filterKeys({ model: this.oModel, type: this.oEntityType }, this.aAllKeys, filters);
    this.iLength = this.aKeys.length;
  }

  applySort(): void {
    sortKeys({ model: this.oModel, type: this.oEntityType }, this.aKeys, this.aSorters);
  }

  createFilterParams(filters?: readonly AnyFilter[]): void {
    this.sFilterParams = ODataUtils.createFilterParams(filters, this.oModel.oMetadata, this.oEntityType);
  }

  override _initSortersFilters(): void {
    if (!this._resolvePath()) return;
    this.oEntityType = this._getEntityType();
    if (this._isClientMode()) return;
    this.createSortParams(this.aSorters);
    this.createFilterParams(this._getAllFilters());
  }

  /** Asks for the `$count`, if the count mode says so. The client mode counts for itself. */
  _getLength(): void {
    const path = this._resolvePath();
    if (!path || !this._wantsCountRequest() || this._isClientMode()) return;

    this._read(`${path}/$count`, this._createCountOptions(), {
      success: (count) => {
        const length = parseInt(String(count), 10);
        if (length >= 0) this._setFinalLength(length);
        this.bLengthRequestd = true;
      },
      error: ({ message }) => log.warning(`Request for $count failed: ${message}`),
    });
  }

  protected override _wantsInlineCount(): boolean {
    return this.sCountMode === CountMode.InlineRepeat || super._wantsInlineCount();
  }

  protected override _readExpansion(): string[] | null | undefined {
    return this._isUnknownToService() ? null : super._readExpansion();
  }

  /** Tells whether the list has one of these entities, counting those that the client mode's filters hide. */
  protected override _holdsAny(entities: NameSet): boolean {
    return super._holdsAny(entities) || !!this.aAllKeys?.some((key) => isIn(entities, key));
  }

  /** Tells whether the collection belongs to a created entry that is not saved yet. */
  private _isUnknownToService(): boolean {
    const [key] = segmentsOf(this._resolvePath() ?? "");
    return !!key && this.oModel._isUnsaved(key);
  }

  private _isClientMode(): boolean {
    return this.sOperationMode === OperationMode.Client;
  }

  private _getAllFilters(): AnyFilter[] {
    return [...this.aFilters, ...this.aApplicationFilters];
  }

  /** Makes an expanded collection the list, without the entities that were removed since it was read. */
  private _takeExpansion(keys: readonly string[] | null | undefined): void {
    this._setKeys(keys?.filter((key) => this.oModel._getEntry(key)) ?? []);
  }

  private _loadAll(): boolean {
    return !this.aAllKeys && !this.bPendingRequest && !this._isUnknownToService() && this.loadData();
  }

  /**
   * Loads what a window lacks. For a list known to be empty it pretends to, since a refreshed control waits for a load.
   */
  private _loadAround(window: Section, threshold: number, contexts: readonly Context[]): boolean {
    const section = this.calculateSection(window.startIndex, window.length, threshold, contexts);
    const pretend = this.bRefresh && this.bLengthFinal && this.iLength === 0;
    const loads = !!this.oModel.getServiceMetadata() && this._isLoadNeeded(window, contexts.length, section);
    return (loads || pretend) && this.loadData(section.startIndex, section.length, pretend);
  }

  /** Follows the links of a service that cuts a collection into pages, and delivers them as one feed. */
  private _throughAllPages(path: string, callbacks: LoadCallbacks, earlier?: Feed): LoadCallbacks {
    const success = (page: unknown) => {
      if (!isFeed(page)) return callbacks.success(earlier ?? page);
      const { __next, ...rest } = page;
      const feed = earlier ? { ...earlier, results: [...earlier.results, ...page.results] } : rest;
      if (!__next || page.results.length === 0) return callbacks.success(feed);

      // Nobody is going to submit a deferred group for the sake of a further page.
      const options = optionsOfLink(__next, this.oModel.aUrlParams);
      const group = this.oModel._oTransport.isDeferred(this.sBatchGroupId) ? {} : { batchGroupId: this.sBatchGroupId };
      this._read(path, options, this._throughAllPages(path, callbacks, feed), group);
    };
    return { ...callbacks, success };
  }

  private _read(
    path: string,
    urlParameters: string[],
    callbacks: LoadCallbacks,
    { batchGroupId }: EntityParameters = { batchGroupId: this.sBatchGroupId },
  ): void {
    const abortCount = this._iAbortCount;
    const settle = (callback: () => void) => {
      if (abortCount !== this._iAbortCount) return callbacks.superseded?.();
      if (this.mRequestHandles[path] === handle) delete this.mRequestHandles[path];
      callback();
    };
    const handle: AbortHandle = this.oModel.read(path, {
      batchGroupId,
      urlParameters,
      _isForBinding: true,
      success: (data) => settle(() => callbacks.success(data)),
      error: (error, aborted) => settle(() => callbacks.error(error, aborted)),
    });
    this.mRequestHandles[path] = handle;
  }

  /** Stores a page. One that is shorter than requested ends the list, unless the service says that more follows. */
  private _takePage(feed: Feed, start: number, askedLength: number | undefined, counted: boolean): void {
    if (counted && feed.__count) {
      this.iLength = parseInt(feed.__count, 10);
      this.bLengthFinal ||= this.sCountMode !== CountMode.InlineRepeat;
    }
    this._storePage(start, feed);

    const { length } = feed.results;
    const isShort = !feed.__next && (askedLength === undefined || length < askedLength);
    if (isShort || (length === 0 && (start === 0 || this.bFaultTolerant))) this._setFinalLength(start + length);
  }

  private _takeAll({ results }: Feed): void {
    this.aAllKeys = [...new Set(results.flatMap((entry) => keyOf(entry) ?? []))];
    this.applyFilter();
    this.applySort();
    this.bLengthFinal = true;
  }

  protected override _getRows(): Rows & Pick<ODataListBinding, "aAllKeys"> {
    return { ...super._getRows(), aAllKeys: this.aAllKeys };
  }

  /**
   * Goes back to the rows from before a refresh, or else ends the list with those that it has, so that the read is not
   * repeated endlessly.
   */
  private _endFailedLoad(aborted?: boolean): void {
    this.bPendingRequest = false;
    if (this._restoreRows()) {
      this.aAllKeys = this.aAllKeys?.filter((key) => this.oModel._getEntry(key));
    } else if (this.bFaultTolerant || !aborted) {
      this._setKeys(this.aKeys);
      this._bHasFailed = true;
      this.bDataAvailable = true;
      if (this._isClientMode()) this.aAllKeys = this.aKeys;
      if (!this.bFaultTolerant) this._fireChange({ reason: ChangeReason.Change });
    }
    this.fireDataReceived();
  }
}

/** Makes a list of filters. The cast hides those of the deprecated kind; `_getAllFilters` restores their type. */
function toFilterList(filters: AnyFilters | undefined): Filter[] {
  return (Array.isArray(filters) ? filters : filters ? [filters] : []) as Filter[];
}
