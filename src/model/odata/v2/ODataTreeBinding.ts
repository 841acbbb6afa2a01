import { declareClass, published } from "../../../base/classes";
import { assert } from "../../../kit/assert";
import { log } from "../../../kit/log";
import { type Dictionary, dictionary, getOwn } from "../../../kit/objects";
import { type EntityType, withoutKeyPredicate } from "../../../platform/odata/serviceMetadata";
import type { BindingParameters } from "../../Binding";
import ChangeReason from "../../ChangeReason";
import type Context from "../../Context";
import type { Filters } from "../../Filter";
import { lastSegmentOf } from "../../paths";
import Sorter, { type Sorters } from "../../Sorter";
import type TreeAutoExpandMode from "../../TreeAutoExpandMode";
import TreeBinding, { type NodeContexts } from "../../TreeBinding";
import { toList } from "../../values";
import CountMode from "../CountMode";
import { expectEntityType, isIn, type NameSet } from "../keys";
import ODataUtils from "../ODataUtils";
import { type KeyList, mergeSections } from "../sectionLists";
import type { Section } from "../sections";
import { presentOptions, withoutQuery, writeFormat } from "../urls";
import type ODataModel from "./ODataModel";
import type { AbortHandle } from "./transport/requests";
import { getChildContexts, loadCount, loadSection, recordExpanded } from "./tree/childLoading";
import * as hierarchy from "./tree/hierarchy";
import { LEVEL_MARKER, type NodeId, type NodeRequestParameters, requestKeyOf, slotOf } from "./tree/nodes";
import { abandon } from "./tree/pendingReads";
import { loadRootById, loadRootByPath } from "./tree/rootLoading";

export interface ODataTreeParameters extends BindingParameters {
  /** With hierarchy annotations: the node id of the root. */
  rootNodeID?: string | number;
  /** With hierarchy annotations and no root: the level of the topmost nodes. */
  rootLevel?: number;
  /** Whether a single root is shown itself. Otherwise its children are the topmost nodes. */
  displayRootNode?: boolean;
  /** Takes the place of the hierarchy annotations in the metadata. */
  treeAnnotationProperties?: hierarchy.TreeAnnotationProperties;
  /** Without annotations: for each entity set, or last segment of a path, the property that leads to the children. */
  navigation?: Record<string, string>;
  numberOfExpandedLevels?: number;
  autoExpandMode?: TreeAutoExpandMode;
  /** The binding adds the properties that it needs itself. */
  select?: string;
  expand?: string;
  custom?: Record<string, unknown>;
  /** How children are counted. Only "Inline" is supported. */
  countMode?: CountMode;
}

/**
 * Binds a hierarchy of entities, and loads the children of each node page by page. In annotation mode the hierarchy is
 * one collection whose entities name their parents; in navigation mode a navigation property leads to the children.
 */
@published
export default class ODataTreeBinding extends declareClass(TreeBinding, "qel.ui.model.odata.v2.ODataTreeBinding") {
  static readonly DRILLSTATES = { Collapsed: "collapsed", Expanded: "expanded", Leaf: "leaf" } as const;

  declare oModel: ODataModel;
  declare mParameters: ODataTreeParameters;
  override bInitial = true;
  aSorters?: Sorter[];
  iRootLevel: number;
  iNumberOfExpandedLevels: number;
  sCountMode?: CountMode;

  bHasTreeAnnotations?: boolean;
  oTreeProperties = hierarchy.toTreeProperties();
  oNavigationPaths?: Record<string, string>;
  oEntityType?: EntityType;
  sCustomParams = "";
  sFilterParams = "";

  /** The children of each node. After an answer with a single entity, the level marker holds that one key. */
  oKeys: Dictionary<KeyList | string> = dictionary();
  oLengths: Dictionary<number> = dictionary();
  oFinalLengths: Dictionary<boolean> = dictionary();
  /** The sections of each node that are loaded or on their way. */
  _mLoadedSections: Dictionary<Section[]> = dictionary();
  mRequestHandles: Dictionary<AbortHandle> = dictionary();
  oRootContext: Context | null = null;
  _bRootMissing = false;
  bNeedsUpdate = false;
  /** The row adapter's largest window so far, by which requests are widened. */
  _iPageSize = 0;

  constructor(
    model: ODataModel,
    path: string,
    context?: Context | null,
    filters?: Filters,
    parameters?: ODataTreeParameters,
  ) {
    super(model, path, context, filters, parameters ?? {});
    const { numberOfExpandedLevels, rootLevel, countMode } = this.mParameters;
    this.iNumberOfExpandedLevels = numberOfExpandedLevels || 0;
    this.iRootLevel = rootLevel || 0;
    if (countMode && countMode !== CountMode.Inline) log.fatal("ODataTreeBinding only supports CountMode.Inline!");
    else this.sCountMode = CountMode.Inline;
  }

  /** Chooses between annotation and navigation mode. Does nothing without the metadata; the model calls it again. */
  override initialize(): this {
    if (!this.oModel.oMetadata?.isLoaded()) return this;
    this.bInitial = false;
    this._configure();
    this._fireRefresh({ reason: ChangeReason.Refresh });
    return this;
  }

  /** Sets the context. A relative binding discards its nodes and starts over. */
  override setContext(context?: Context | null): void {
    if (!this._adoptContext(context)) return;
    if (this.isRelative() && !this.bInitial) {
      this._discardAll();
      this._configure();
    }
    this._fireChange();
  }

  /**
   * Returns the topmost nodes, with undefined for those not loaded yet, and none before the first answer. Requests what
   * is missing; "change" will follow.
   */
  override getRootContexts(startIndex?: number, length?: number, threshold?: number): NodeContexts {
    const path = this._resolvePath();
    if (this.bInitial || !path) return [];
    const requestKey = requestKeyOf(LEVEL_MARKER, startIndex || 0, this._iPageSize, threshold || 0);

    if (this.bHasTreeAnnotations) {
      this._validateParameters();
      const id = this._getRootNodeId();
      if (!this.bDisplayRootNode || id === LEVEL_MARKER)
        return this._getContextsForNodeId(id, startIndex, length, threshold);
      return this._getSingleRoot(() => this._loadSingleRootByHierarchyNodeID(id, requestKey));
    }

    if (this.oModel.isList(this.sPath, this.oContext)) this.bDisplayRootNode = true;
    else if (this.bDisplayRootNode)
      return this._getSingleRoot(() => this._loadSingleRootNodeByNavigationProperties(path, requestKey));
    const id = this._getNodeId();
    return id
      ? this._getContextsForNodeId(id, startIndex, length, threshold, { navPath: this._getNavPath(this.sPath) })
      : [];
  }

  override getNodeContexts(context: Context, startIndex?: number, length?: number, threshold?: number): NodeContexts {
    if (this.bInitial) return [];
    const id = this._getNodeId(context);
    if (this.bHasTreeAnnotations) return this._getContextsForNodeId(id, startIndex, length, threshold);

    const navPath = this._getNavPath(context.getPath());
    if (!navPath) return [];
    return this._getContextsForNodeId(id, startIndex, length, threshold, { navPath: this._getNavigation(navPath) });
  }

  /** Tells whether a node has children. Answers true until its drill state or a count says otherwise. */
  override hasChildren(context?: Context | null): boolean {
    if (this.bHasTreeAnnotations) return !!context && this._hasChildrenByDrillState(context);
    if (!context) return (this.oLengths[slotOf(this._resolvePath())] ?? 0) > 0;
    return this.getChildCount(context) !== 0;
  }

  /** Returns the number of a node's children, or of the topmost nodes; undefined until the service has told. */
  override getChildCount(context?: Context | null): number | undefined {
    return this.oLengths[slotOf(this._getNodeId(context))];
  }

  /** Logs a warning and filters nothing. The binding keeps the filters that it was created with. */
  override filter(_filters?: Filters): this {
    log.warning("Filtering is currently not possible in the ODataTreeBinding");
    return this;
  }

  /** Returns the value of `$filter` for the binding's own filters; empty without any. */
  getFilterParams(): string {
    if (!Array.isArray(this.aFilters)) return "";
    return (this.sFilterParams ||=
      ODataUtils._createFilterParams(this.aFilters, this.oModel.oMetadata, this.oEntityType) ?? "");
  }

  /** Reloads the tree with the children of every node sorted. With `returnSuccess`, returns whether it reloads. */
  sort(sorters?: Sorters, returnSuccess?: false): this;
  sort(sorters: Sorters | undefined, returnSuccess: true): boolean;
  sort(sorters?: Sorters, returnSuccess?: boolean): this | boolean {
    this.aSorters = toList(sorters, Sorter);
    const reloads = !this.bInitial;
    if (reloads) {
      this._discardAll();
      this._fireRefresh({ reason: ChangeReason.Sort });
    }
    return returnSuccess ? reloads : this;
  }

  override refresh(force?: boolean, changedEntities?: NameSet, entityTypes?: NameSet): void {
    const isGeneral = !changedEntities && !entityTypes;
    if (!force && !isGeneral && !this._isOfType(entityTypes) && !this._holdsAny(changedEntities)) return;
    this._discardAll();
    this.bNeedsUpdate = false;
    this._fireRefresh({ reason: ChangeReason.Refresh });
  }

  /** Fires "change" if the nodes may have changed, even while the binding is suspended. */
  override checkUpdate(force?: boolean, changedEntities?: NameSet): void {
    if (!force && !this.bNeedsUpdate && changedEntities && !this._holdsAny(changedEntities)) return;
    this.bNeedsUpdate = false;
    this._fireChange();
  }

  /** Forgets what is stored under the path of a context, or everything. */
  resetData(context?: Context | null): void {
    if (context) {
      for (const map of [this.oKeys, this.oLengths, this.oFinalLengths, this._mLoadedSections])
        delete map[context.getPath()];
      return;
    }
    this.oKeys = dictionary();
    this.oLengths = dictionary();
    this.oFinalLengths = dictionary();
    this._mLoadedSections = dictionary();
    this.mRequestHandles = dictionary();
    this.oRootContext = null;
    this._bRootMissing = false;
    this._iPageSize = 0;
    this.sFilterParams = "";
  }

  /** Returns the URL of the whole filtered collection, in a format such as "json". */
  getDownloadUrl(format?: string): string | undefined {
    const path = this._resolvePath();
    const filters = this.getFilterParams();
    const options = [writeFormat(format), filters && `$filter=${filters}`, this.sCustomParams];
    return path && this.oModel._createRequestUrl(path, null, presentOptions(options), false);
  }

  /** Sets how many levels the row adapter expands automatically. Loaded data stays. */
  setNumberOfExpandedLevels(levels?: number): void {
    this.iNumberOfExpandedLevels = notNegative(levels || 0, "numberOfExpandedLevels");
    this._fireChange();
  }

  getNumberOfExpandedLevels(): number {
    return this.iNumberOfExpandedLevels;
  }

  /** Loads the hierarchy again, from this level down. */
  setRootLevel(level?: number | string): void {
    this.iRootLevel = notNegative(parseInt(String(level), 10) || 0, "rootLevels");
    this.refresh();
  }

  getRootLevel(): number {
    return this.iRootLevel;
  }

  override destroy(): void {
    this._abortPendingRequests();
    super.destroy();
  }

  /** Asserts that there is a root node or a root level. Without a root node, the nodes of that level are shown. */
  _validateParameters(): void {
    if (this._getRootNodeId() !== LEVEL_MARKER) return;
    assert(
      Number(this.mParameters.rootLevel) >= 0,
      "ODataTreeBinding: If no root node ID is given, a root entry level is mandatory, e.g. 0!",
    );
    this.bDisplayRootNode = true;
  }

  _hasTreeAnnotations(): boolean {
    const { treeAnnotationProperties } = this.mParameters;
    this.oTreeProperties = hierarchy.toTreeProperties(treeAnnotationProperties);
    if (treeAnnotationProperties) return hierarchy.checkComplete(this.oTreeProperties);

    const path = withoutQuery(this._resolvePath() ?? "");
    if (!path) return false;
    const { oMetadata } = this.oModel;
    const type = oMetadata._getEntityTypeByPath(path);
    if (type) this.oTreeProperties = hierarchy.readTreeProperties(type, oMetadata.mNamespaces.qel);
    else log.fatal(`EntityType for path ${path} could not be found.`);
    return hierarchy.checkComplete(this.oTreeProperties);
  }

  _processSelectParameters(): void {
    const { navigation, select } = this.mParameters;
    this.oNavigationPaths = navigation;
    if (select) {
      const given = select.split(",");
      const roles = this.bHasTreeAnnotations ? hierarchy.namesOf(this.oTreeProperties) : [];
      const needed = [...new Set([...Object.values(navigation ?? {}), ...roles])];
      this.mParameters.select = [...given, ...needed.filter((name) => !given.includes(name))].join(",");
    }
    this.sCustomParams = this.oModel.createCustomParams(this.mParameters);

    if (this.bHasTreeAnnotations || navigation) return;
    this.oNavigationPaths = {};
    // A relative binding without a context may yet turn out to have annotations.
    if (!this._resolvePath()) return;
    log.error(
      "Neither navigation paths parameters, nor (complete/valid) tree hierarchy annotations where provided to the TreeBinding.",
    );
  }

  _getEntityType(): EntityType | undefined {
    return expectEntityType(this.oModel.oMetadata, this._resolvePath());
  }

  /** @internal */
  _resolvePath(): string | undefined {
    return this.oModel.resolve(this.sPath, this.oContext);
  }

  /** Returns the navigation property that leads to the children of the entities at a path. */
  _getNavPath(path: string): string | undefined {
    const resolved = this.oModel.resolve(path, this.oContext);
    return resolved && this._getNavigation(withoutKeyPredicate(lastSegmentOf(resolved)));
  }

  /** @internal */
  _getRootNodeId(): NodeId {
    const { rootNodeID } = this.mParameters;
    return rootNodeID == null || rootNodeID === "" ? LEVEL_MARKER : rootNodeID;
  }

  /** @internal */
  _getHierarchyValue(context: Context, role: hierarchy.HierarchyRole): unknown {
    return context.getProperty(String(this.oTreeProperties[role]));
  }

  _loadSingleRootByHierarchyNodeID(id: NodeId, requestKey: string): void {
    loadRootById(this, id, requestKey);
  }

  _loadSingleRootNodeByNavigationProperties(path: string, requestKey: string): void {
    loadRootByPath(this, path, requestKey);
  }

  _getContextsForNodeId(
    id: NodeId,
    startIndex?: number,
    length?: number,
    threshold?: number,
    parameters?: NodeRequestParameters,
  ): NodeContexts {
    const window = { startIndex: startIndex || 0, length: length || this.oModel.iSizeLimit };
    return getChildContexts(this, id, window, threshold || 0, parameters);
  }

  _mergeSections(sections: readonly Section[], added: Section): Section[] {
    return mergeSections(sections, added);
  }

  _loadSubNodes(
    id: NodeId,
    startIndex: number,
    length: number,
    threshold: number,
    options: string[],
    parameters?: NodeRequestParameters,
    section?: Section,
  ): void {
    loadSection(this, { id, startIndex, length, threshold, options, parameters, section });
  }

  _getCountForNodeId(id: NodeId): void {
    loadCount(this, id);
  }

  _processODataObject(entity: unknown, path: string, navPath?: string): void {
    recordExpanded(this, entity, path, navPath);
  }

  private _configure(): void {
    this.bHasTreeAnnotations = this._hasTreeAnnotations();
    this._processSelectParameters();
    this.oEntityType = this._getEntityType();
  }

  private _getNavigation(name: string): string | undefined {
    return name ? getOwn(this.oNavigationPaths ?? {}, name) : undefined;
  }

  /** Returns the id under which the children of an entity are stored or, without an entity, the topmost nodes. */
  private _getNodeId(context?: Context | null): NodeId {
    if (this.bHasTreeAnnotations) {
      if (!context) return this._getRootNodeId();
      const value = this._getHierarchyValue(context, "hierarchy-node-for");
      return value == null ? undefined : String(value);
    }
    const path = context ? context.getPath() : this._resolvePath();
    if (!path || (!context && this.bDisplayRootNode)) return path;
    const navPath = this._getNavPath(path);
    return navPath && `${path}/${navPath}`;
  }

  private _getSingleRoot(load: () => void): Context[] {
    if (this.oRootContext) return [this.oRootContext];
    if (!this._bRootMissing) load();
    return [];
  }

  private _hasChildrenByDrillState(context: Context): boolean {
    const slot = slotOf(this._getNodeId(context));
    if (this.oFinalLengths[slot] && this.oLengths[slot] === 0) return false;

    const { Collapsed, Expanded, Leaf } = ODataTreeBinding.DRILLSTATES;
    const state = this._getHierarchyValue(context, "hierarchy-drill-state-for");
    if (state === Expanded || state === Collapsed) return true;
    if (state === Leaf) return false;
    log.warning(`The entity '${context.getPath()}' has not specified Drilldown State property value.`);
    return state == null || state === "";
  }

  private _isOfType(entityTypes: NameSet | undefined): boolean {
    const path = entityTypes && this._resolvePath();
    return !!path && isIn(entityTypes, this.oModel.oMetadata._getEntityTypeByPath(withoutQuery(path))?.entityType);
  }

  private _holdsAny(entities: NameSet | undefined): boolean {
    return Object.values(this.oKeys).some((keys) => [keys].flat().some((key) => isIn(entities, key)));
  }

  /** Aborts the requests, so that no late answer lands in the new state, and forgets all nodes. */
  private _discardAll(): void {
    this._abortPendingRequests();
    this.resetData();
  }

  private _abortPendingRequests(): void {
    for (const handle of Object.values(this.mRequestHandles)) abandon(handle);
  }
}

function notNegative(value: number, name: string): number {
  if (value < 0) log.warning(`ODataTreeBinding: ${name} was set to 0. Negative values are prohibited.`);
  return value < 0 ? 0 : value;
}
