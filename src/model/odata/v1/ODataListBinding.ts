import { declareClass, published } from "../../../base/classes";
import { log } from "../../../kit/log";
import type { ODataError, RequestHandle } from "../../../platform/odata/types";
import ChangeReason from "../../ChangeReason";
import type Context from "../../Context";
import type { Filters } from "../../Filter";
import FilterType from "../../FilterType";
import type { ContextList } from "../../ListBinding";
import Sorter, { type Sorters } from "../../Sorter";
import { toList } from "../../values";
import { isFeed } from "../entityCache";
import { keyOf } from "../keys";
import ODataUtils, { type AnyFilter } from "../ODataUtils";
import { type ListParameters, ServiceListBinding } from "../serviceListBinding";
import type ODataModel from "./ODataModel";

/** Binds an entity set or a navigation property, and reads it page by page. The service sorts and filters. */
@published
export default class ODataListBinding extends declareClass(ServiceListBinding, "qel.ui.model.odata.ODataListBinding") {
  declare oModel: ODataModel;
  oRequestHandle: RequestHandle | null = null;
  private _bCountRequested = false;

  constructor(
    model: ODataModel,
    path: string,
    context?: Context | null,
    sorters?: Sorters,
    filters?: Filters,
    parameters?: ListParameters,
  ) {
    super(model, path, context, sorters, filters, parameters);
    if (model.oMetadata.isLoaded()) this._start();
  }

  /**
   * Returns the loaded contexts of a window, up to the first gap. What is missing is requested, and announced by
   * "change".
   */
  override getContexts(startIndex?: number, length?: number, threshold?: number): ContextList {
    this.iLastStartIndex = startIndex;
    this.iLastLength = length;
    this.iLastThreshold = threshold;
    if (this.bInitial) return [];
    if (!this.bLengthFinal && !this._bCountRequested) this._requestCountIfWanted();

    const window = this._completeWindow(startIndex, length);
    const contexts: ContextList = this._getContexts(startIndex, length);
    const section = this.calculateSection(window.startIndex, window.length, threshold ?? 0, contexts);
    const followsRefresh = this.bRefresh;
    this.bRefresh = false;

    // After "refresh" a control waits for a "change", even when there turns out to be nothing to read.
    const loads = this._isLoadNeeded(window, contexts.length, section);
    const pretends = !loads && followsRefresh && !this.bPendingRequest;
    if (loads || pretends) this.loadData(section.startIndex, Math.max(section.length, 0), pretends);
    if (pretends || (this.bPendingRequest && contexts.length < window.length)) contexts.dataRequested = true;
    this._endRefresh();

    this._recordWindow(window, contexts);
    // The control need not show this answer, so the next one cannot be told as a difference from it.
    if (followsRefresh) this.iLastEndIndex = 0;
    return contexts;
  }

  override setContext(context?: Context | null): void {
    if (!this._adoptContext(context) || !this.isRelative() || this.bInitial) return;
    this.abortPendingRequest();
    this._start();
    if (this.bDataAvailable || !this._resolvePath()) {
      this._fireChange({ reason: ChangeReason.Context });
    } else {
      this.sChangeReason = ChangeReason.Context;
      this._fireRefresh({ reason: ChangeReason.Context });
    }
  }

  /** Sorts the list by these sorters. With `returnSuccess`, returns whether a reload was started. */
  override sort(sorters?: Sorters): this;
  override sort(sorters: Sorters | undefined, returnSuccess: true): boolean;
  override sort(sorters?: Sorters, returnSuccess?: boolean): this | boolean {
    this.aSorters = toList(sorters, Sorter);
    this.createSortParams(this.aSorters);
    const isStarted = !this.bInitial;
    if (isStarted) {
      this._readInNewOrder();
      this._fireSort({ sorter: this.aSorters });
    }
    return returnSuccess ? isStarted : this;
  }

  /** Replaces the filters of one type. An empty list clears the control's filters, whatever the type. */
  override filter(filters?: Filters, filterType?: FilterType): this;
  override filter(filters: Filters | undefined, filterType: FilterType | undefined, returnSuccess: true): boolean;
  override filter(filters?: Filters, filterType?: FilterType, returnSuccess?: boolean): this | boolean {
    const list = Array.isArray(filters) ? filters : filters ? [filters] : [];
    if (filterType === FilterType.Application) this.aApplicationFilters = list;
    else this.aFilters = list;
    if (list.length === 0) this.aFilters = [];
    this.createFilterParams(this.aFilters, this.aApplicationFilters);

    const isStarted = !this.bInitial;
    if (isStarted) {
      this.resetData();
      this._readAgain(ChangeReason.Filter);
      this._fireFilter({ filters: list });
    }
    return returnSuccess ? isStarted : this;
  }

  /** Writes the `$filter` option, in which an entry must pass the filters of both kinds. */
  createFilterParams(controlFilters?: readonly AnyFilter[], applicationFilters?: readonly AnyFilter[]): void {
    const [first, second] = [controlFilters, applicationFilters]
      .map((filters) => ODataUtils._createFilterParams(filters, this.oModel.oMetadata, this.oEntityType))
      .filter(Boolean);
    const expression = second ? `(${first})%20and%20(${second})` : first;
    this.sFilterParams = expression && `$filter=${expression}`;
  }

  /** Reads a range; without one, the previous range again. With `pretend`, only the events of a load are fired. */
  loadData(startIndex?: number, length?: number, pretend?: boolean): void {
    const counts = this._wantsInlineCount();
    const options = this._createLoadOptions(startIndex, length, counts);
    const start = this.iStartIndex;
    const path = this._resolvePath();
    if (!path) return;
    if (pretend) return this._pretendLoad(this.oModel._createRequestUrl(path, null, options));

    this.bPendingRequest = true;
    this.fireDataRequested();
    this.oModel._loadData(
      path,
      options,
      (data) => this._onPage(data, start, length, counts),
      (_, aborted) => this._onFailure(aborted),
      false,
      (handle) => (this.oRequestHandle = handle),
      (data) => this.fireDataReceived({ data }),
    );
  }

  /**
   * Forgets the rows and the length. If the count mode asks for a request, the new length is known when this returns.
   */
  override resetData(): void {
    super.resetData();
    if (this._isUnknownToService()) this._setKeys([]);
    else this._requestCountIfWanted();
  }

  override abortPendingRequest(): void {
    const handle = this.oRequestHandle;
    if (!handle) return;
    this._endRequest();
    handle.abort();
  }

  /**
   * Writes the sorters and filters as query options. Unlike `filter`, it takes the filters of both kinds as one list.
   */
  override _initSortersFilters(): void {
    if (!this._resolvePath()) return;
    this.oEntityType = this._getEntityType();
    this.createSortParams(this.aSorters);
    this.createFilterParams([...this.aFilters, ...this.aApplicationFilters]);
  }

  /** Asks the service for the length, and waits for the answer. */
  _getLength(): void {
    const { oModel: model } = this;
    const path = this._resolvePath();
    if (!path) return;
    this._bCountRequested = true;

    const options = this._createCountOptions();
    const request = model._createRequest(model._createRequestUrl(`${path}/$count`, null, options), "GET", false);

    const receive = (text: unknown) => {
      const count = parseInt(String(text), 10);
      if (count >= 0) this._setFinalLength(count);
      else warnOfFailedCount({ message: "The answer is no number" });
    };
    model._request(request, receive, warnOfFailedCount, undefined, undefined, model.getServiceMetadata());
  }

  protected override _prepare(): void {
    if (this.bInitial) this._start();
  }

  /** Begins with the collection at the path as it resolves now. One that came expanded needs no request. */
  private _start(): void {
    super.resetData();
    this.bInitial = this.bRefresh = this._bCountRequested = false;
    this._initSortersFilters();
    // The control's filters must not widen those of the application.
    if (this.aFilters.length > 0) this.createFilterParams(this.aFilters, this.aApplicationFilters);

    const expanded = this._readExpansion();
    this.bDataAvailable = this._isUnknownToService() || (!!expanded && !this._isSortedOrFiltered());
    if (this.bDataAvailable) this._setKeys(expanded ?? []);
  }

  /** Tells whether the collection belongs to a created entry that is not saved yet. */
  private _isUnknownToService(): boolean {
    const path = this._resolvePath();
    return !!path && !!this.oModel._oCreatedEntries.findKeyIn(path);
  }

  private _requestCountIfWanted(): void {
    if (this._wantsCountRequest() && this.oModel.isCountSupported()) this._getLength();
  }

  /** Stores a page. Entries without a key are dropped, since their positions would be requested again and again. */
  private _onPage(data: unknown, start: number, length: number | undefined, counted: boolean): void {
    const { results: entries, __count } = isFeed(data) ? data : { results: [] };
    const results = entries.filter(keyOf);
    this._endRequest();
    if (this._hasMoved(start, { results: entries }, length)) return this._readAtOnce();
    if (counted && __count != null) this._setFinalLength(parseInt(__count, 10));
    this._storePage(start, { results });
    if (!length || results.length < length) this._setFinalLength(start + results.length);
    this.bNeedsUpdate = this.bIgnoreSuspend = true;
  }

  private _onFailure(aborted: boolean): void {
    this._endRequest();
    if (!aborted && !this._restoreRows()) {
      this._setKeys(this.aKeys);
      this._bHasFailed = true;
      this.bDataAvailable = true;
      this._fireChange({ reason: ChangeReason.Change });
    }
    this.fireDataReceived();
  }

  private _endRequest(): void {
    this.oRequestHandle = null;
    this.bPendingRequest = false;
  }
}

function warnOfFailedCount({ message, response }: ODataError): void {
  const details = response ? `, ${response.statusCode}, ${response.statusText}, ${response.body}` : "";
  log.warning(`Request for $count failed: ${message}${details}`);
}
