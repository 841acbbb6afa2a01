import { declareClass, published } from "../base/classes";
import { isObject } from "../kit/objects";
import type { BindingParameters } from "./Binding";
import ChangeReason from "./ChangeReason";
import type { ClientDataSource } from "./ClientModel";
import Context from "./Context";
import type Filter from "./Filter";
import type { Filters } from "./Filter";
import { type EntryTracker, matchEntries } from "./entryMatching";
import { FilterEvaluator, type ValueTest } from "./filterEvaluator";
import { memberOf, withTrailingSlash } from "./paths";
import TreeBinding from "./TreeBinding";

/** A value with its path relative to a node. */
export type Candidate = [name: string, value: unknown];

const evaluator = new FilterEvaluator({ betweenIncludesEnds: false, allowsEmptyPath: false });

/** Stands in for a missing context. The path of a client tree is absolute, so the context is never read. */
const NO_CONTEXT = "" as never;

const readValue = (node: Context, path: string): unknown => node.getProperty(path);

/** The outcome of one filtering: the nodes that passed, and their ancestors. */
class FilterInfo {
  readonly oContexts = new Set<Context>();
  /** The node that was last added for the sake of a descendant. */
  oParentContext: Context | object = {};

  get aFilteredContexts(): Context[] {
    return [...this.oContexts];
  }
}

/**
 * The base of the tree bindings of in-memory models; it needs an absolute path. The children of a node are the objects
 * among its members and inside its member lists. The parameter `arrayNames` narrows that to the named lists.
 * A subclass may find children in its own way, and offer each to `_saveSubContext`.
 */
@published
export default class ClientTreeBinding extends declareClass(TreeBinding, "qel.ui.model.ClientTreeBinding") {
  declare oModel: ClientDataSource;
  filterInfo = new FilterInfo();
  /** True while the filtering reads the children of a node, of which none is hidden then. */
  bIsFiltering = false;
  /** Whether the filters given at construction still wait for the data to load. */
  private _bAwaitsData = !!this.aFilters;

  constructor(
    model: ClientDataSource,
    path: string,
    context?: Context | null,
    filters?: Filters,
    parameters?: BindingParameters,
  ) {
    super(model, path, context || NO_CONTEXT, filters, parameters);
    this._applyInitialFilters();
  }

  override getRootContexts(startIndex?: number, length?: number): Context[] {
    if (this.oModel.isList(this.sPath)) {
      const roots = entriesOf(this.oModel._getObject(this.sPath));
      return this._window(this._contextsOf(roots, withTrailingSlash(this.sPath)), startIndex, length);
    }
    const root = this.oModel.getContext(this.sPath);
    return this._window(this.bDisplayRootNode ? [root] : this.getNodeContexts(root), startIndex, length);
  }

  override getNodeContexts(context: Context, startIndex?: number, length?: number): Context[] {
    const path = context.getPath();
    const prefix = withTrailingSlash(path.startsWith("/") ? path : `/${path}`);
    return this._window(this._contextsOf(this._getCandidates(prefix), prefix), startIndex, length);
  }

  override hasChildren(context?: Context | null): boolean {
    return !!context && this.getNodeContexts(context).length > 0;
  }

  override _holdEntries(): (binding: TreeBinding) => EntryTracker {
    const before = this._listNodes();
    return (binding) => {
      if (!(binding instanceof ClientTreeBinding)) return () => undefined;
      const after = binding._listNodes();
      const findNode = matchEntries(before.nodes, after.nodes);
      return (path) => after.paths[findNode(before.paths.indexOf(path))];
    };
  }

  /** Adds the context of a child, unless the filters hide it or its value is no node. Null is one: a leaf. */
  _saveSubContext(node: unknown, contexts: Context[], parentPath: string, name: string): void {
    if (typeof node !== "object") return;
    const context = this.oModel.getContext(parentPath + name);
    if (!this.aFilters || this.bIsFiltering || this.filterInfo.oContexts.has(context)) contexts.push(context);
  }

  /**
   * Shows only the nodes that pass a list of filters, together with their ancestors. The outcome holds until the
   * next call, however the data changes. Here `BT` excludes both ends.
   */
  override filter(filters?: Filters): void {
    this._filterTree(filters);
    this._fireChange({ reason: ChangeReason.Filter });
    this._fireFilter({ filters });
  }

  /** Judges all descendants of a node, each after its own descendants. */
  filterRecursive(parent: Context): void {
    const children = this._getUnfilteredChildren(parent);
    for (const child of children) this.filterRecursive(child);
    if (children.length > 0) this.applyFilter(parent);
  }

  /** Reveals the children that pass, and the node itself if any of its descendants did. */
  applyFilter(parent: Context): void {
    if (!Array.isArray(this.aFilters)) return;
    const { filterInfo } = this;
    const children = this._getUnfilteredChildren(parent);
    const passing = children.filter(evaluator.createPredicate(this.aFilters, readValue));
    if (passing.length === 0 && !children.some((child) => child === filterInfo.oParentContext)) return;

    for (const node of [...passing, parent]) filterInfo.oContexts.add(node);
    filterInfo.oParentContext = parent;
  }

  _resolveMultiFilter(filter: Filter, node: Context): boolean {
    return evaluator.passesMultiFilter(filter, node, readValue);
  }

  getFilterFunction(filter: Filter): ValueTest {
    return evaluator.getTest(filter);
  }

  /** Fires "change" every time, since the binding keeps no copy of the data to compare with. */
  override checkUpdate(_force?: boolean): void {
    this._applyInitialFilters();
    this._fireChange();
  }

  /**
   * Lists the values below a node that may be its children.
   * @internal
   */
  protected _getCandidates(nodePath: string): Candidate[] {
    const node = this.oModel._getObject(nodePath);
    const arrayNames = this.mParameters?.arrayNames;
    if (Array.isArray(arrayNames))
      return arrayNames.flatMap((name: string) => entriesInside(name, memberOf(node, name)));
    return entriesOf(node).flatMap(([name, value]): Candidate[] => {
      if (Array.isArray(value)) return entriesInside(name, value);
      return this._isChildMember(value) ? [[name, value]] : [];
    });
  }

  /**
   * Tells whether a member that is no list counts as a child.
   * @internal
   */
  protected _isChildMember(value: unknown): boolean {
    return typeof value === "object";
  }

  private _listNodes(contexts = this.getRootContexts()): { paths: string[]; nodes: unknown[] } {
    const all = contexts.flatMap(function withDescendants(this: ClientTreeBinding, context): Context[] {
      return [context, ...this.getNodeContexts(context).flatMap(withDescendants, this)];
    }, this);
    return { paths: all.map((context) => context.getPath()), nodes: all.map((context) => context.getObject()) };
  }

  private _contextsOf(candidates: Candidate[], parentPath: string): Context[] {
    const contexts: Context[] = [];
    for (const [name, value] of candidates) this._saveSubContext(value, contexts, parentPath, name);
    return contexts;
  }

  private _window(contexts: Context[], startIndex?: number, length?: number): Context[] {
    const start = startIndex || 0;
    return contexts.slice(start, start + (length || this.oModel.iSizeLimit));
  }

  /** Returns a node's children regardless of the filters. Those of a list at the bound path are its entries. */
  private _getUnfilteredChildren(parent: Context): Context[] {
    const isRootList = parent.getPath() === this.sPath && this.oModel.isList(this.sPath);
    this.bIsFiltering = true;
    try {
      return isRootList ? this.getRootContexts() : this.getNodeContexts(parent);
    } finally {
      this.bIsFiltering = false;
    }
  }

  private _applyInitialFilters(): void {
    if (this._bAwaitsData && this.oModel._getObject(this.sPath, this.oContext)) this._filterTree(this.aFilters);
  }

  private _filterTree(filters: Filters | undefined): void {
    this._bAwaitsData = false;
    this.filterInfo = new FilterInfo();
    this.aFilters = Array.isArray(filters) && filters.length > 0 ? filters : null;
    if (this.aFilters) this.filterRecursive(new Context(this.oModel, this.sPath));
  }
}

function entriesOf(collection: unknown): Candidate[] {
  return isObject(collection) ? Object.entries(collection) : [];
}

function entriesInside(memberName: string, collection: unknown): Candidate[] {
  return entriesOf(collection).map(([key, value]) => [`${memberName}/${key}`, value]);
}
