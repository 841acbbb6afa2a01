import { declareClass, published } from "../base/classes";
import type { BindingParameters } from "./Binding";
import ChangeReason from "./ChangeReason";
import type { ClientDataSource } from "./ClientModel";
import Context from "./Context";
import type { Filters } from "./Filter";
import { FilterEvaluator } from "./filterEvaluator";
import { isObject, memberOf, withTrailingSlash } from "./paths";
import TreeBinding from "./TreeBinding";

const evaluator = new FilterEvaluator({ betweenIncludesEnds: false, allowsEmptyPath: false });

/**
 * The base of the tree bindings of in-memory models; it needs an absolute path. The children of a node are the objects
 * among its members and inside its member lists. The parameter `arrayNames` narrows that to the named lists.
 */
@published
export default class ClientTreeBinding extends declareClass(TreeBinding, "qel.ui.model.ClientTreeBinding") {
  declare oModel: ClientDataSource;
  /** The nodes that passed the filters, and their ancestors. Unset while nothing has been filtered. */
  private _oVisibleContexts?: Set<Context>;

  constructor(
    model: ClientDataSource,
    path: string,
    context?: Context | null,
    filters?: Filters,
    parameters?: BindingParameters,
  ) {
    super(model, path, context, filters, parameters);
    this._applyInitialFilters();
  }

  override getRootContexts(startIndex?: number, length?: number): Context[] {
    if (this.oModel.isList(this.sPath)) return this._visibleWindow(this._getListedRoots(), startIndex, length);
    const root = this.oModel.getContext(this.sPath);
    return this._window(this.bDisplayRootNode ? [root] : this.getNodeContexts(root), startIndex, length);
  }

  override getNodeContexts(context: Context, startIndex?: number, length?: number): Context[] {
    return this._visibleWindow(this._getChildren(context), startIndex, length);
  }

  override hasChildren(context?: Context | null): boolean {
    return !!context && this.getNodeContexts(context).length > 0;
  }

  /**
   * Shows only the nodes that pass a list of filters, together with their ancestors. The outcome holds until the
   * next call, however the data changes. Here `BT` excludes both ends.
   */
  override filter(filters?: Filters): void {
    this._applyFilters(filters);
    this._fireChange({ reason: ChangeReason.Filter });
    this._fireFilter({ filters });
  }

  /** The binding keeps no copy of the data to compare with, so it always fires. */
  override checkUpdate(_force?: boolean): void {
    this._applyInitialFilters();
    this._fireChange();
  }

  /** The paths of a node's children, relative to the node. */
  protected _getChildNames(nodePath: string): string[] {
    const node = this.oModel._getObject(nodePath);
    if (!isObject(node)) return [];

    const arrayNames = this.mParameters?.arrayNames;
    if (Array.isArray(arrayNames)) return arrayNames.flatMap((name: string) => namesInside(name, memberOf(node, name)));
    return Object.entries(node).flatMap(([name, value]) => {
      if (Array.isArray(value)) return namesInside(name, value);
      return this._isChildMember(value) ? [name] : [];
    });
  }

  protected _isChildMember(value: unknown): boolean {
    return typeof value === "object";
  }

  private _getChildren(context: Context): Context[] {
    const path = context.getPath();
    const prefix = withTrailingSlash(path.startsWith("/") ? path : `/${path}`);
    return this._getChildNames(prefix).map((name) => this.oModel.getContext(prefix + name));
  }

  private _getListedRoots(): Context[] {
    const prefix = withTrailingSlash(this.sPath);
    return keysOfNodes(this.oModel._getObject(this.sPath)).map((key) => this.oModel.getContext(prefix + key));
  }

  private _window(contexts: Context[], startIndex?: number, length?: number): Context[] {
    const start = startIndex || 0;
    return contexts.slice(start, start + (length || this.oModel.iSizeLimit));
  }

  private _visibleWindow(contexts: Context[], startIndex?: number, length?: number): Context[] {
    const visible = this._oVisibleContexts;
    return this._window(visible ? contexts.filter((context) => visible.has(context)) : contexts, startIndex, length);
  }

  /** The filters given at construction wait for the data, which may still be loading. */
  private _applyInitialFilters(): void {
    if (!this.aFilters || this._oVisibleContexts) return;
    if (this.oModel._getObject(this.sPath, this.oContext)) this._applyFilters(this.aFilters);
  }

  private _applyFilters(filters: Filters | undefined): void {
    this.aFilters = Array.isArray(filters) && filters.length > 0 ? filters : null;
    this._oVisibleContexts = undefined;
    if (!this.aFilters) return;

    const visible = (this._oVisibleContexts = new Set<Context>());
    const passes = evaluator.createPredicate<Context>(this.aFilters, (node, path) => node.getProperty(path));
    const revealMatches = (siblings: Context[]): boolean => {
      const shown = this._window(siblings).filter((node) => revealMatches(this._getChildren(node)) || passes(node));
      for (const node of shown) visible.add(node);
      return shown.length > 0;
    };
    revealMatches(
      this.oModel.isList(this.sPath) ? this._getListedRoots() : this._getChildren(new Context(this.oModel, this.sPath)),
    );
  }
}

/** The positions or keys of the entries that can be nodes. Null can: it is a leaf. */
function keysOfNodes(collection: unknown): string[] {
  return isObject(collection) ? Object.keys(collection).filter((key) => typeof collection[key] === "object") : [];
}

function namesInside(memberName: string, collection: unknown): string[] {
  return keysOfNodes(collection).map((key) => `${memberName}/${key}`);
}
