import { declareClass, published } from "../../base/classes";
import { log } from "../../kit/log";
import type { Dictionary } from "../../kit/objects";
import { type Property, withoutKeyPredicate } from "../../platform/odata/serviceMetadata";
import type { BindingParameters } from "../Binding";
import ChangeReason from "../ChangeReason";
import type Context from "../Context";
import type Filter from "../Filter";
import type { Filters } from "../Filter";
import FilterType from "../FilterType";
import CountMode from "../odata/CountMode";
import ODataFilter from "../odata/Filter";
import { isIn, type NameSet } from "../odata/keys";
import type { AnyFilters } from "../odata/ODataUtils";
import { type KeyList, span } from "../odata/sectionLists";
import type { Section } from "../odata/sections";
import { withoutQuery } from "../odata/urls";
import type ODataModel from "../odata/v1/ODataModel";
import { lastSegmentOf } from "../paths";
import Sorter, { type Sorters } from "../Sorter";
import TreeBinding from "../TreeBinding";
import { toList } from "../values";
import { type Column, describeColumns, type DimensionDetails, type MeasureDetails } from "./columns";
import { ROOT_GROUP, toGroupId, TOTAL_GROUP } from "./groupIds";
import { levelsBelow, loadMembers, loadTotals, loadWindow, membersRequestId, resetLoading } from "./groupLoading";
import { type GroupFields, keyAt, setLength } from "./groupStore";
import { loadMissingMeasures } from "./measureLoading";
import type { AnalyticalQueryModel, QueryResult } from "./QueryModel";
import {
  abortAll,
  createRequestFields,
  dropCompletedGrouping,
  groupRequests,
  type RequestFields,
  RequestType,
} from "./requests";

export interface AnalyticalParameters extends BindingParameters {
  analyticalInfo?: Column[];
  /** Needed when the last segment of the path is not the name of the entity set. */
  entitySet?: string;
  /** Whether what is requested at one time travels in one `$batch`. */
  useBatchRequests?: boolean;
  /** Whether `getTotalSize` is to be answered, which costs a request. True by default. */
  provideTotalResultSize?: boolean;
  /** Whether the root holds the grand total of the totalled measures. True by default. */
  provideGrandTotals?: boolean;
  /** Whether an entry that comes in several units reads its single-unit measures separately. True by default. */
  reloadSingleUnitMeasures?: boolean;
  numberOfExpandedLevels?: number;
  /** Whether a table shows the totals in a group's own row, so that no sum row follows the members. */
  sumOnTop?: boolean;
  /** Ignored: counts always come inline. */
  countMode?: CountMode;
  custom?: Record<string, unknown>;
}

/** Which members of a group are asked for. */
export interface MemberWindow {
  startIndex?: number;
  length?: number;
  /** How many more are loaded along with them. */
  threshold?: number;
  /** The tree level of the group's context; 0 for the grand total. */
  level?: number;
  /** How many levels below them are loaded ahead, when the group is first requested. */
  numberOfExpandedLevels?: number;
}

export interface GroupSection extends Section {
  threshold: number;
}

type AdaptedModel = ODataModel & { getAnalyticalExtensions(): AnalyticalQueryModel };

const ContextsAvailabilityStatus = { ALL: 2, SOME: 1, NONE: 0 } as const;

export default interface AnalyticalBinding extends GroupFields, RequestFields {}

/**
 * Binds the result of an analytical query as a tree: the grand total is the root, and each grouped dimension forms a
 * level. The context null stands above the root. A model creates it once `ODataModelAdapter` has been applied to it.
 */
@published
export default class AnalyticalBinding extends declareClass(TreeBinding, "qel.ui.model.analytics.AnalyticalBinding") {
  static readonly ContextsAvailabilityStatus = ContextsAvailabilityStatus;
  static readonly _requestType = RequestType;
  readonly ContextsAvailabilityStatus = ContextsAvailabilityStatus;
  readonly _requestType = RequestType;

  declare oModel: AdaptedModel;
  declare mParameters?: AnalyticalParameters;
  sEntitySetName?: string;
  oAnalyticalQueryResult: QueryResult;
  aAllDimensionSortedByName: string[];
  aApplicationFilter?: Filter[];
  aControlFilter?: Filter[];
  aSorter: Sorter[];
  bUseBatchRequests: boolean;
  bProvideTotalSize: boolean;
  bProvideGrandTotals: boolean;
  bReloadSingleUnitMeasures: boolean;
  readonly bUseAcceleratedAutoExpand = true;

  aAnalyticalInfo: Column[] = [];
  mAnalyticalInfoByProperty: Record<string, Column> = {};
  /** The grouped dimensions, in the order of their levels. */
  aAggregationLevel: string[] = [];
  /** The grouped dimensions, followed by the others that the columns show. */
  aMaxAggregationLevel: string[] = [];
  oDimensionDetailsSet: Record<string, DimensionDetails> = {};
  oMeasureDetailsSet: Record<string, MeasureDetails> = {};
  aMeasureName: string[] = [];

  bNeedsUpdate = false;
  /** Whether the root is a stand-in, because no grand total is requested. */
  bArtificalRootContext = false;
  iTotalSize = -1;
  /** By tree level: how many rows of the service an entry has on average. */
  aMultiUnitLoadFactor: Dictionary<number> = {};
  /** The level of each context that was handed out, for consumers that do not keep track of levels. */
  private readonly _mLevels = new WeakMap<Context, number>();

  /** Creates the binding. Throws when the entity set is not the result of an analytical query. */
  constructor(
    model: AdaptedModel,
    path: string,
    context?: Context | null,
    sorters?: Sorters,
    filters?: Filters,
    parameters?: AnalyticalParameters,
  ) {
    super(model, path, context, filters, parameters);
    Object.assign(this, createRequestFields());
    this.sEntitySetName = parameters?.entitySet || undefined;
    this.aApplicationFilter = this._convertDeprecatedFilterObjects(filters);
    this.aSorter = toList(sorters, Sorter);
    this.bUseBatchRequests = parameters?.useBatchRequests === true;
    this.bProvideTotalSize = parameters?.provideTotalResultSize !== false;
    this.bProvideGrandTotals = parameters?.provideGrandTotals !== false;
    this.bReloadSingleUnitMeasures = parameters?.reloadSingleUnitMeasures !== false;

    const entitySet = this._getEntitySet();
    const result = model.getAnalyticalExtensions().findQueryResultByName(entitySet);
    if (!result) {
      throw new Error(
        `Error in AnalyticalBinding - The QueryResult '${entitySet}' could not be retrieved. Please check your service definition.`,
      );
    }
    this.oAnalyticalQueryResult = result;
    reportIgnoredCountMode(parameters?.countMode, model.sDefaultCountMode);
    this.aAllDimensionSortedByName = result.getAllDimensionNames().toSorted();
    this.updateAnalyticalInfo(parameters ? parameters.analyticalInfo : []);
  }

  /**
   * Returns the grand total once it is loaded, and otherwise requests it with the given window of its members. Without
   * a grand total the root is artificial, and the result is undefined until those members are there.
   */
  override getRootContexts(parameters?: MemberWindow | number): Context[] | undefined {
    const { startIndex, length, threshold, numberOfExpandedLevels } =
      (typeof parameters === "object" && parameters) || {};
    const levels = Number(numberOfExpandedLevels) || 0;
    const rootRequest = membersRequestId(this, null);
    if (this.bArtificalRootContext && !this._cleanupGroupingForCompletedRequest(rootRequest)) return undefined;

    const roots = levels < 0 ? this._getLoadedContexts(TOTAL_GROUP, 0) : this._getContextsForParentContext(null);
    if (roots.length === 1) return roots;

    if (levels >= 0) {
      this._considerRequestGrouping(
        levels === 0
          ? [rootRequest, membersRequestId(this, ROOT_GROUP)]
          : [...this._prepareGroupMembersAutoExpansionRequestIds(ROOT_GROUP, levels), rootRequest],
      );
      const window = { startIndex, length, threshold, level: 0, numberOfExpandedLevels: levels };
      this.getNodeContexts(this.oModel.getContext("/"), window);
    }
    if (roots.length > 1) log.fatal("assertion failed: grand total represented by a single entry");
    return roots;
  }

  /**
   * Returns the loaded members of a group, up to the first that is missing. Requests the rest; "change" will follow.
   */
  override getNodeContexts(
    context: Context | null,
    first?: MemberWindow | number,
    ...rest: [length?: number, threshold?: number, level?: number, numberOfExpandedLevels?: number]
  ): Context[] {
    if (!first || typeof first !== "object") return this._getContextsForParentContext(context, first, ...rest);
    const { startIndex, length, threshold, level, numberOfExpandedLevels } = first;
    return this._getContextsForParentContext(context, startIndex, length, threshold, level, numberOfExpandedLevels);
  }

  /** Tells how much is known of the members of a group, as a `ContextsAvailabilityStatus`. */
  hasAvailableNodeContexts(context: Context | null, level?: number): number {
    const groupId = this._getGroupIdFromContext(context, level);
    if (!this._getKeys(groupId)) return ContextsAvailabilityStatus.NONE;
    return this.mFinalLength[groupId ?? TOTAL_GROUP] ? ContextsAvailabilityStatus.ALL : ContextsAvailabilityStatus.SOME;
  }

  /** Returns the number of a group's members; -1 until it is known. */
  getGroupSize(context?: Context | null, level?: number): number {
    if (context === undefined) return 0;
    const groupId = this._getGroupIdFromContext(context, level) ?? TOTAL_GROUP;
    return this.mFinalLength[groupId] ? (this.mLength[groupId] ?? 0) : -1;
  }

  /** Returns the number of entries at the deepest level; -1 until it is known. */
  getTotalSize(): number {
    if (!this.bProvideTotalSize) log.fatal("total size of result explicitly turned off, but getter invoked");
    return this.iTotalSize;
  }

  override hasChildren(context?: Context | null, parameters?: { level?: number }): boolean {
    if (!context) return context === null;
    const level = parameters?.level ?? this._getLevel(context);
    if (level === 0) return true;
    if (level > this.aAggregationLevel.length) return false;
    return this.aMaxAggregationLevel.indexOf(this.aAggregationLevel[level - 1]) < this.aMaxAggregationLevel.length - 1;
  }

  hasMeasures(): boolean {
    return Object.keys(this.oMeasureDetailsSet ?? {}).length > 0;
  }

  getDimensionDetails(): Record<string, DimensionDetails> {
    return this.oDimensionDetailsSet;
  }

  getMeasureDetails(): Record<string, MeasureDetails> {
    return this.oMeasureDetailsSet;
  }

  providesGrandTotal(): boolean {
    return this.bProvideGrandTotals;
  }

  /** Returns the metadata of a property. */
  getProperty(name: string): Property | undefined {
    return this.oAnalyticalQueryResult.getEntityType().findPropertyByName(name);
  }

  getFilterablePropertyNames(): string[] {
    return this.oAnalyticalQueryResult.getEntityType().getFilterablePropertyNames();
  }

  getSortablePropertyNames(): string[] {
    return this.oAnalyticalQueryResult.getEntityType().getSortablePropertyNames();
  }

  getPropertyLabel(name: string): string {
    return this.oAnalyticalQueryResult.getEntityType().getLabelOfProperty(name);
  }

  getPropertyHeading(name: string): string {
    return this.oAnalyticalQueryResult.getEntityType().getHeadingOfProperty(name);
  }

  getPropertyQuickInfo(name: string): string {
    return this.oAnalyticalQueryResult.getEntityType().getQuickInfoOfProperty(name);
  }

  isMeasure(name: string): boolean {
    return this.aMeasureName.includes(name);
  }

  /** Replaces the application's filters or, by default, the control's. */
  override filter(filters?: AnyFilters, filterType?: FilterType): this {
    const list = this._convertDeprecatedFilterObjects(filters);
    if (filterType === FilterType.Application) this.aApplicationFilter = list;
    else this.aControlFilter = list;
    return this._reload(ChangeReason.Filter);
  }

  /**
   * Sorts the members of every group. A level ignores the sorters whose property it lacks or the service cannot sort.
   */
  sort(sorters?: Sorters): this {
    this.aSorter = toList(sorters, Sorter);
    return this._reload(ChangeReason.Sort);
  }

  /** Loads everything again. One changed entity of the query's type is reason enough, since it may change every sum. */
  override refresh(force?: boolean, changedEntities?: NameSet, entityTypes?: NameSet): void {
    const entitySet = this._getEntitySet();
    const isGeneral = !changedEntities && !entityTypes;
    const isConcerned =
      isIn(entityTypes, this.oModel.oMetadata._getEntityTypeName(entitySet)) ||
      Object.keys(changedEntities ?? {}).some((key) => withoutKeyPredicate(key) === entitySet);
    if (force || isGeneral || isConcerned) this._reload(ChangeReason.Refresh);
  }

  override checkUpdate(force?: boolean): void {
    if (this.bSuspended || !(force || this.bNeedsUpdate)) return;
    this.bNeedsUpdate = false;
    this._fireChange({ reason: ChangeReason.Change });
  }

  override setContext(context?: Context | null): void {
    if (this._adoptContext(context) && this.isRelative()) this._reload(ChangeReason.Context);
  }

  /** Takes over new columns and discards what was loaded. Fires no event: the caller has to read the contexts again. */
  updateAnalyticalInfo(columns: Column[] = []): void {
    const { dimensions, measures } = describeColumns(this.oAnalyticalQueryResult, columns);
    const namesOf = (grouped: boolean) =>
      dimensions.filter((details) => details.grouped === grouped).map(({ name }) => name);
    this.aAnalyticalInfo = columns;
    this.mAnalyticalInfoByProperty = byName(columns);
    this.aAggregationLevel = namesOf(true);
    this.aMaxAggregationLevel = [...namesOf(true), ...namesOf(false)];
    this.oDimensionDetailsSet = byName(dimensions);
    this.oMeasureDetailsSet = byName(measures);
    this.aMeasureName = measures.map(({ name }) => name);
    this._discardData();
  }

  /** Discards all groups, also when given a context: the sums above a group depend on it. */
  resetData(_context?: Context | null): void {
    this._discardData();
  }

  /** Loads sections of groups, by group id. They arrive together, and with the root if that is still on its way. */
  loadGroups(groups: Dictionary<readonly GroupSection[]>): void {
    const groupIds = Object.keys(groups);
    this._considerRequestGrouping([null, ...groupIds].map((groupId) => membersRequestId(this, groupId)));
    for (const groupId of groupIds) {
      const sections = groups[groupId]?.map(({ startIndex, length, threshold }) => ({
        startIndex,
        length: length + (threshold || 0),
      }));
      if (sections) loadMembers(this, groupId, sections);
    }
  }

  override destroy(): void {
    this._abortAllPendingRequests();
    super.destroy();
  }

  _convertDeprecatedFilterObjects(filters?: AnyFilters): Filter[] | undefined {
    if (!filters) return undefined;
    return [filters].flat().map((filter) => (filter instanceof ODataFilter ? filter.convert() : filter));
  }

  _getEntitySet(): string {
    return this.sEntitySetName ?? withoutKeyPredicate(lastSegmentOf(withoutQuery(this.sPath)));
  }

  _getRequestId(type: RequestType, { groupId, level }: { groupId: string | null; level?: number }): string {
    return `${type}:${level ?? ""}:${groupId}`;
  }

  _prepareGroupMembersAutoExpansionRequestIds(groupId: string, numberOfLevels: number): string[] {
    const levels = levelsBelow(this, groupId, numberOfLevels);
    const levelIds = levels.map((level) => this._getRequestId(RequestType.levelMembersQuery, { groupId, level }));
    return [membersRequestId(this, groupId), ...levelIds];
  }

  /** Groups requests, so that their answers are taken over together. */
  _considerRequestGrouping(ids: readonly string[]): void {
    groupRequests(this, ids);
  }

  /** Drops the grouping of a request. Returns false, and keeps it, while one of its requests is outstanding. */
  _cleanupGroupingForCompletedRequest(id: string): boolean {
    return dropCompletedGrouping(this, id);
  }

  _abortAllPendingRequests(): void {
    abortAll(this);
  }

  /**
   * Returns the id of the group of a context's members. That of a leaf ends in its key, to differ from its parent's.
   */
  _getGroupIdFromContext(context: Context, level?: number): string;
  _getGroupIdFromContext(context: Context | null, level?: number): string | null;
  _getGroupIdFromContext(context: Context | null, level?: number): string | null {
    if (!context) return null;
    const depth = level ?? this._getLevel(context);
    const values = this.aAggregationLevel.slice(0, depth).map((name) => context.getProperty(name));
    return toGroupId(depth > values.length ? [...values, context.getPath().slice(1)] : values);
  }

  /** Returns the keys of a group's entries by position; undefined before the group's first answer. */
  _getKeys(groupId: string | null): KeyList | undefined {
    const id = groupId ?? TOTAL_GROUP;
    return this.mKeyIndex[id]?.map((_, position) => keyAt(this, id, position));
  }

  _getContextsForParentContext(
    parent: Context | null,
    startIndex?: number,
    length?: number,
    threshold?: number,
    level?: number,
    numberOfExpandedLevels?: number,
  ): Context[] {
    if (!parent) return this._getRoots();
    const parentLevel = level ?? this._getLevel(parent);
    if (!this.hasChildren(parent, { level: parentLevel })) return [];

    const groupId = this._getGroupIdFromContext(parent, parentLevel);
    const window = { startIndex: startIndex || 0, length: length || this.oModel.iSizeLimit };
    const contexts = this._getLoadedContexts(groupId, parentLevel + 1, window);
    const size = this.getGroupSize(parent, parentLevel);
    const isComplete = contexts.length === window.length || (size >= 0 && window.startIndex + contexts.length >= size);
    const section = { ...window, length: window.length + (threshold || 0) };
    if (!isComplete) loadWindow(this, groupId, section, numberOfExpandedLevels || 0);
    return contexts;
  }

  private _getRoots(): Context[] {
    const hasTotals = Object.values(this.oMeasureDetailsSet).some(({ analyticalInfo }) => analyticalInfo.total);
    this.bArtificalRootContext = !this.bProvideGrandTotals || !hasTotals;
    loadTotals(this);
    if (!this.bArtificalRootContext) return this._getLoadedContexts(TOTAL_GROUP, 0);

    const hasMembers = keyAt(this, ROOT_GROUP, 0) !== undefined;
    const isEmpty = this.mFinalLength[ROOT_GROUP] && this.mLength[ROOT_GROUP] === 0;
    if (hasMembers || isEmpty) setLength(this, TOTAL_GROUP, hasMembers ? 1 : 0);
    return hasMembers ? [this.oModel.getContext("/")] : [];
  }

  private _getLoadedContexts(
    groupId: string,
    level: number,
    { startIndex, length }: Section = span(0, Infinity),
  ): Context[] {
    const contexts: Context[] = [];
    while (contexts.length < length) {
      const key = keyAt(this, groupId, startIndex + contexts.length);
      if (!key) break;
      const context = this.oModel.getContext(`/${key}`);
      this._mLevels.set(context, level);
      contexts.push(context);
    }
    loadMissingMeasures(this, contexts);
    return contexts;
  }

  private _getLevel(context: Context): number {
    return this._mLevels.get(context) ?? 0;
  }

  private _reload(reason: ChangeReason): this {
    this.iTotalSize = -1;
    this._abortAllPendingRequests();
    this.resetData();
    this._fireRefresh({ reason });
    return this;
  }

  private _discardData(): void {
    this._abortAllPendingRequests();
    this.bArtificalRootContext = this.bNeedsUpdate = false;
    resetLoading(this);
  }
}

function byName<Named extends { name: string }>(list: readonly Named[]): Record<string, Named> {
  return Object.fromEntries(list.map((member) => [member.name, member]));
}

function reportIgnoredCountMode(requested: CountMode | undefined, modelDefault: CountMode): void {
  if (requested === CountMode.None) {
    log.fatal("requested count mode is ignored; OData requests will include $inlinecout options");
  } else if (requested === CountMode.Request || requested === CountMode.Both || modelDefault === CountMode.Request) {
    log.warning("default count mode is ignored; OData requests will include $inlinecout options");
  }
}
