import { deepCopy, equal } from "../../kit/objects";
import { delayedCall } from "../../kit/timers";
import type { EntityType } from "../../platform/odata/serviceMetadata";
import type { Feed } from "../../platform/odata/types";
import type Binding from "../Binding";
import type { BindingParameters, ChangeParameters } from "../Binding";
import ChangeReason from "../ChangeReason";
import type Context from "../Context";
import type { Filters } from "../Filter";
import ListBinding, { type ContextList } from "../ListBinding";
import { listDiff } from "../listDiff";
import type Sorter from "../Sorter";
import type { Sorters } from "../Sorter";
import CountMode from "./CountMode";
import { expectEntityType, isIn, keyOf, type NameSet } from "./keys";
import ODataUtils from "./ODataUtils";
import { isUnread } from "./reloadCheck";
import { findSectionToLoad, type Section } from "./sections";
import type { ServiceModel } from "./serviceModel";
import { presentOptions } from "./urls";

export interface ListParameters extends BindingParameters {
  countMode?: CountMode;
}

/** Deep enough for the values of an entry, of its complex values, and of theirs. */
const COMPARED_DEPTH = 3;

/** What a list binding knows of its collection. */
export interface Rows {
  aKeys: string[];
  iLength: number;
  bLengthFinal: boolean;
  _bHasFailed: boolean;
}

/**
 * What the list bindings of both OData models have in common. Such a binding keeps only keys, by position, and
 * remembers the window that it last handed out to tell what has changed. It has no name or metadata of its own.
 */
export abstract class ServiceListBinding extends ListBinding {
  declare oModel: ServiceModel;
  /** A position that is not loaded yet is a hole. */
  aKeys: string[] = [];
  iLength = 0;
  bLengthFinal = false;
  sCountMode: CountMode;
  oEntityType?: EntityType;
  /** What the cache held at the bound path when last looked at: the keys, if the collection came expanded. */
  aExpandRefs: unknown;

  iStartIndex = 0;
  sRangeParams?: string;
  sSortParams?: string;
  sFilterParams?: string;
  sCustomParams: string;

  bPendingRequest = false;
  /** A "refresh" event was fired, and the next `getContexts` serves it. */
  bRefresh = false;
  /** A load has ended, and the next check announces it even while the binding is suspended. */
  bNeedsUpdate = false;
  bIgnoreSuspend = false;
  /** The list needs no request: it came expanded, or a load has failed. */
  bDataAvailable = false;
  sChangeReason?: ChangeReason;
  /** The rows before a refresh, until its last page has arrived. */
  private _oFormerRows?: Rows;
  private _bReadsAtOnce = false;
  /** The rows before the last sorting, if they were all of the list. */
  private _aFormerOrder?: readonly string[];
  /** A failed load has ended the list, so its length is not that of the collection. @internal */
  protected _bHasFailed = false;

  // The last arguments of `getContexts`, and the last window with copies of its entries by context path.
  iLastStartIndex?: number;
  iLastLength?: number;
  iLastThreshold?: number;
  iLastEndIndex = 0;
  aLastContexts?: Context[];
  oLastContextData?: Record<string, unknown>;

  constructor(
    model: ServiceModel,
    path: string,
    context?: Context | null,
    sorters?: Sorters,
    filters?: Filters,
    parameters?: ListParameters,
  ) {
    super(model, path, context, sorters, filters, parameters);
    this.bInitial = true;
    this.sCountMode = parameters?.countMode || model.sDefaultCountMode;
    this.sCustomParams = model.createCustomParams(parameters);
  }

  abstract abortPendingRequest(): void;

  /** Looks up the entity type, and writes the sorters and filters as query options. */
  abstract _initSortersFilters(): void;

  /** Starts the binding. Does nothing before the metadata is loaded; the model then calls it again. */
  override initialize(): this {
    if (!this.oModel.oMetadata.isLoaded()) return this;
    this._prepare();
    if (this.bDataAvailable) this._fireChange({ reason: ChangeReason.Change });
    else this._fireRefresh({ reason: ChangeReason.Refresh });
    return this;
  }

  /** Returns the length of the list. While the end is not known it adds one page, so that a control asks for more. */
  override getLength(): number {
    if (this.bLengthFinal || this.iLength === 0) return this.iLength;
    return this.iLength + (this.iLastThreshold || this.iLastLength || 10);
  }

  override isLengthFinal(): boolean {
    return this.bLengthFinal;
  }

  /** Drops the list and asks the control to read it again, unless the given sets show that it is not concerned. */
  override refresh(force?: boolean, changedEntities?: NameSet, entityTypes?: NameSet): void {
    if (!force && !this._isConcerned(changedEntities, entityTypes)) return;
    this._startOver();
    this._fireRefresh({ reason: ChangeReason.Refresh });
  }

  /** Drops the rows, but remembers them until the new ones are there. */
  private _startOver(): void {
    // New sorters or filters that the control has not seen the outcome of still make it start over.
    const pendingReason = this.sChangeReason;
    // A refresh that was not finished has only its first pages.
    const formerRows = this._oFormerRows ?? (this.aKeys.length > 0 ? this._getRows() : undefined);
    this.abortPendingRequest();
    this.resetData();
    this.sChangeReason = pendingReason;
    this._oFormerRows = formerRows;
  }

  override checkUpdate(force?: boolean, changedEntities?: NameSet): void {
    if (this.bSuspended && !this.bIgnoreSuspend) return;
    let changed = force || this.bNeedsUpdate;
    if (!changed) {
      const expanded = this._takeNewExpansion();
      if (expanded && this._isSortedOrFiltered()) return this.refresh();
      if (expanded) this._setKeys(expanded);
      changed = (!!expanded || !changedEntities || this._holdsAny(changedEntities)) && this._hasWindowChanged();
    }

    const reason = this.sChangeReason ?? ChangeReason.Change;
    this.sChangeReason = undefined;
    this.bNeedsUpdate = this.bIgnoreSuspend = false;
    if (changed) this._fireChange({ reason });
  }

  override resume(): void {
    this.bIgnoreSuspend = false;
    super.resume();
  }

  resetData(): void {
    this.aKeys = [];
    this.iLength = 0;
    this.bLengthFinal = false;
    this.sChangeReason = undefined;
    this.bDataAvailable = this._bHasFailed = this._bReadsAtOnce = false;
    this._oFormerRows = this._aFormerOrder = undefined;
  }

  override _isReadAgain(): boolean {
    return !!this._oFormerRows;
  }

  override _isUnknown(): boolean {
    return this._bHasFailed || this.bPendingRequest;
  }

  /** @internal */
  protected _getRows(): Rows {
    const { aKeys, iLength, bLengthFinal } = this;
    return { aKeys, iLength, bLengthFinal, _bHasFailed: this._isUnknown() };
  }

  /** Gives up the rows from before a refresh, unless a page of it is still on its way. @internal */
  protected _endRefresh(): void {
    if (this.bPendingRequest) return;
    this._oFormerRows = undefined;
    this._bReadsAtOnce = false;
  }

  /** Shows the rows from before a failed refresh again, but for those that were removed. Tells whether there are any. @internal */
  protected _restoreRows(): boolean {
    const { aKeys = [], iLength = 0, ...rest } = this._oFormerRows ?? {};
    this._oFormerRows = undefined;
    const present = aKeys.slice();
    for (const key of aKeys) if (key && !this.oModel._getEntry(key)) present.splice(present.indexOf(key), 1);
    if (present.length === 0) return false;
    // A count that arrives after all is not that of these rows.
    this.abortPendingRequest();
    Object.assign(this, rest, { aKeys: present, iLength: iLength - aKeys.length + present.length });
    this._fireChange({ reason: ChangeReason.Change });
    return true;
  }

  /** Finds the section to load for a window of which the given contexts are there. A length of 0 or less means none. */
  calculateSection(startIndex: number, length: number, threshold: number, contexts: readonly Context[]): Section {
    const section = findSectionToLoad(this.aKeys, { startIndex, length }, threshold, contexts.length);
    if (this.bLengthFinal) section.length = Math.min(section.length, this.iLength - section.startIndex);
    return section;
  }

  createSortParams(sorters?: readonly Sorter[]): void {
    this.sSortParams = ODataUtils.createSortParams(sorters);
  }

  override _fireRefresh(parameters?: ChangeParameters): void {
    if (!this._resolvePath()) return;
    this.bRefresh = true;
    super._fireRefresh(parameters);
  }

  /** Returns the contexts of a window, up to its first gap. */
  override _getContexts(startIndex?: number, length?: number): Context[] {
    const window = this._completeWindow(startIndex, length);
    const contexts: Context[] = [];
    for (let index = window.startIndex; contexts.length < window.length && this.aKeys[index]; index++) {
      contexts.push(this.oModel.getContext(`/${this.aKeys[index]}`));
    }
    return contexts;
  }

  _getEntityType(): EntityType | undefined {
    return expectEntityType(this.oModel.oMetadata, this._resolvePath());
  }

  /** Makes the binding ready for its first load, now that the metadata is there. @internal */
  protected _prepare(): void {
    this.bInitial = false;
    this._initSortersFilters();
  }

  /** @internal */
  protected _resolvePath(): string | undefined {
    return this.oModel.resolve(this.sPath, this.oContext);
  }

  /** Tells whether the binding sorts or filters, and so cannot use an expanded collection. @internal */
  protected _isSortedOrFiltered(): boolean {
    return this.aSorters.length + this.aFilters.length + this.aApplicationFilters.length > 0;
  }

  /**
   * Returns the keys of the collection if it came expanded, null if the cache holds null in its place, else nothing. An
   * expansion does not count if the service cut it short, if it is older than a change of its members, or if these came
   * without something that the binding names.
   * @internal
   */
  protected _readExpansion(): string[] | null | undefined {
    const [path, cached] = [this._resolvePath(), this.oModel._getObject(this.sPath, this.oContext)];
    const isIncomplete = Array.isArray(cached) && !!path && !this.oModel._oExpansions.isComplete(path);
    const value = (this.aExpandRefs = isIncomplete ? undefined : cached);
    return value === null || (Array.isArray(value) && !this._lacksNamedData(value as string[])) ? value : undefined;
  }

  private _lacksNamedData(keys: readonly string[]): boolean {
    const { oModel: model, mParameters: parameters } = this;
    if (!parameters?.select && !parameters?.expand) return false;
    const isPartial = (key: string, entry = model._getEntry(key)) =>
      !!entry && model._isReloadNeeded(`/${key}`, entry, parameters);
    return keys.some((key) => isPartial(key));
  }

  /** Makes these keys the whole list. @internal */
  protected _setKeys(keys: readonly string[]): void {
    this.aKeys = keys.slice();
    this._setFinalLength(keys.length);
    const isPartial = (key: string) => this.oModel._isReloadNeeded(`/${key}`, this.oModel._getEntry(key));
    if (keys.some(isPartial)) delayedCall(0, this, this._readUnreadValues);
  }

  /** Reads the list itself if its rows, which came expanded, show a property that the expansion left out. */
  private _readUnreadValues(): void {
    const shown = new Set(this.aKeys.map((key) => `/${key}`));
    const { oModel: model } = this;
    const isShownUnread = (binding: Binding) => {
      const path = binding.getContext()?.getPath();
      return !!path && shown.has(path) && isUnread(model, path, binding.getPath().split("/")[0]);
    };
    if (model.aBindings.some(isShownUnread)) this.refresh();
  }

  /** @internal */
  protected _setFinalLength(length: number): void {
    this.iLength = length;
    this.bLengthFinal = true;
  }

  /** Fills in a window's defaults: the start 0, and the length that the model's size limit allows. @internal */
  protected _completeWindow(startIndex?: number, length?: number): Section {
    const limit = Math.min(this.oModel.iSizeLimit, this.bLengthFinal ? this.iLength : Infinity);
    return { startIndex: startIndex || 0, length: length || limit };
  }

  /**
   * Tells whether a section is worth a request: it fills a gap in the window, or reads more than a window ahead.
   * @internal
   */
  protected _isLoadNeeded(window: Section, loadedCount: number, section: Section): boolean {
    const reachesEnd = this.bLengthFinal && loadedCount >= this.iLength - window.startIndex;
    const hasGap = loadedCount !== window.length && !reachesEnd;
    return !this.bPendingRequest && section.length > 0 && (hasGap || window.length < section.length);
  }

  /** Asks the control to read the list again. The "change" that follows has the same reason. @internal */
  protected _readAgain(reason: ChangeReason): void {
    this.abortPendingRequest();
    this._oFormerRows = undefined;
    this.sChangeReason = reason;
    this._fireRefresh({ reason });
  }

  /** Starts over for new sorters. The length stays, unless it is only that at which a load failed. @internal */
  protected _readInNewOrder(): void {
    const { aKeys, iLength, bLengthFinal } = this;
    if (this._bHasFailed) this.resetData();
    else this.aKeys = [];
    this._aFormerOrder = bLengthFinal && aKeys.length === iLength ? aKeys : undefined;
    this._readAgain(ChangeReason.Sort);
  }

  /** @internal */
  protected _wantsCountRequest(): boolean {
    return this.sCountMode === CountMode.Request || this.sCountMode === CountMode.Both;
  }

  /** @internal */
  protected _wantsInlineCount(): boolean {
    return !this.bLengthFinal && (this.sCountMode === CountMode.Inline || this.sCountMode === CountMode.Both);
  }

  /** Lists the options of a `$count` request: only those that decide which entries belong to the list. @internal */
  protected _createCountOptions(): string[] {
    return presentOptions([this.sFilterParams, this.oModel.createCustomParams({ custom: this.mParameters?.custom })]);
  }

  /**
   * Returns the options of a data request. Without a start and a length, the previous range is read again.
   * @internal
   */
  protected _createLoadOptions(startIndex: number | undefined, length: number | undefined, count: boolean): string[] {
    if (startIndex || length) {
      this.iStartIndex = startIndex ?? 0;
      this.sRangeParams = `$skip=${this.iStartIndex}&$top=${length ?? 0}`;
    }
    const options = [this.sRangeParams, this.sSortParams, this.sFilterParams, this.sCustomParams];
    return presentOptions([...options, count && "$inlinecount=allpages"]);
  }

  /**
   * Tells whether a page does not follow the rows before it, since others have added or removed some there: it repeats a row,
   * ends the list too early, or leaves out one that was there before a refresh or a sorting.
   * @internal
   */
  protected _hasMoved(startIndex: number, { results, __next }: Feed, askedLength = 0): boolean {
    if (this._bReadsAtOnce) return false;
    const rows = new Set(this.aKeys.slice(0, startIndex));
    const present = new Set([...rows, ...results.map(keyOf)]);
    if (this._hasPushedOut(present)) return true;
    const last = this.aKeys[startIndex - 1];
    if (!last) return false;
    // The page may begin one row too late.
    const { aKeys: former = [] } = this._oFormerRows ?? {};
    const follower = former.includes(last) && former[former.indexOf(last) + 1];
    if (follower && !present.has(follower)) return true;
    const expected = this.bLengthFinal ? Math.min(askedLength, this.iLength - startIndex) : 0;
    return (!__next && results.length < expected) || results.some((entry) => rows.has(keyOf(entry) ?? ""));
  }

  /** Returns whether the list has its length from before a sorting, but not its rows: others have added some since. */
  private _hasPushedOut(keys: ReadonlySet<string | undefined>): boolean {
    return keys.size === this.iLength && !!this._aFormerOrder?.some((key) => !keys.has(key));
  }

  /**
   * Reads the last window again in one go, since its pages do not fit together. What comes now is taken as it is: the
   * service may repeat entries for good.
   * @internal
   */
  protected _readAtOnce(): void {
    this._startOver();
    this._bReadsAtOnce = this.bRefresh = true;
    this.getContexts(this.iLastStartIndex, this.iLastLength, this.iLastThreshold);
  }

  /** Notes the keys of a page. A page beyond the known length shows that this was not the end. @internal */
  protected _storePage(startIndex: number, { results }: Feed): void {
    for (const [offset, entry] of results.entries()) {
      const key = keyOf(entry);
      if (key) this.aKeys[startIndex + offset] = key;
    }
    if (this.iLength >= startIndex + results.length) return;
    this.iLength = startIndex + results.length;
    this.bLengthFinal = false;
  }

  /**
   * Goes through the events of a load, for a control that waits for one although there is nothing to read.
   * @internal
   */
  protected _pretendLoad(url: string | undefined): void {
    const request = { url, method: "GET", async: true };
    this.fireDataRequested();
    this.oModel.fireRequestSent(request);
    delayedCall(0, this, () => {
      this.bNeedsUpdate = true;
      this.checkUpdate();
      this.oModel.fireRequestCompleted({ ...request, success: true });
      this.fireDataReceived();
    });
  }

  /**
   * Remembers a window, and gives it its `diff`. An entry that is unchanged keeps its copy, which makes both cheap.
   * @internal
   */
  protected _recordWindow({ startIndex, length }: Section, contexts: ContextList): void {
    const before = this.oLastContextData ?? {};
    const now: Record<string, unknown> = {};
    for (const context of contexts) {
      const [path, entry] = [context.getPath(), context.getObject()];
      now[path] = equal(before[path], entry) ? before[path] : deepCopy(entry);
    }
    if (this.bUseExtendedChangeDetection && this.aLastContexts && startIndex < this.iLastEndIndex) {
      contexts.diff = listDiff(
        this.aLastContexts.map((context) => before[context.getPath()]),
        contexts.map((context) => now[context.getPath()]),
      );
    }
    this.iLastEndIndex = startIndex + length;
    this.aLastContexts = [...contexts];
    this.oLastContextData = now;
  }

  private _takeNewExpansion(): string[] | undefined {
    const known = this.aExpandRefs;
    const keys = this._readExpansion();
    return keys && !equal(known, keys) ? keys : undefined;
  }

  /** @internal */
  protected _holdsAny(entities: NameSet): boolean {
    return this.aKeys.some((key) => isIn(entities, key));
  }

  private _isConcerned(changedEntities?: NameSet, entityTypes?: NameSet): boolean {
    if (!changedEntities && !entityTypes) return true;
    const typeAt = (path?: string) => (path ? this.oModel.oMetadata._getEntityTypeByPath(path)?.entityType : undefined);
    const type = typeAt(this._resolvePath());
    if (isIn(entityTypes, type) || this._holdsAny(changedEntities ?? {})) return true;
    // The page that is on its way may hold any entity of the type, as it was before the change.
    return (
      this.bPendingRequest && !!type && Object.keys(changedEntities ?? {}).some((key) => typeAt(`/${key}`) === type)
    );
  }

  /**
   * Tells whether the last window has changed. Properties that an entry has gained, from a wider `$select` for
   * instance, do not count.
   */
  private _hasWindowChanged(): boolean {
    const { aLastContexts, oLastContextData = {} } = this;
    if (!aLastContexts) return true;
    const contexts = this._getContexts(this.iLastStartIndex, this.iLastLength);
    const isUnchanged = (last: Context, index: number) =>
      equal(oLastContextData[last.getPath()], contexts[index].getObject(), COMPARED_DEPTH, true);
    return contexts.length !== aLastContexts.length || !aLastContexts.every(isUnchanged);
  }
}
