import { declareClass, published } from "../base/classes";
import Binding, { type BindingParameters } from "./Binding";
import type Context from "./Context";
import type { EntryTracker } from "./entryMatching";
import type { Handler } from "./events";
import type { Filters } from "./Filter";
import type FilterType from "./FilterType";
import type { FilterParameters } from "./ListBinding";
import type Model from "./Model";

/** The contexts of some nodes. A binding that loads on demand has undefined for those that it does not have yet. */
export type NodeContexts = (Context | undefined)[];

/** Binds a hierarchy, which a control walks level by level. */
@published
export default abstract class TreeBinding extends declareClass(Binding, "qel.ui.model.TreeBinding", {
  abstract: true,
  publicMethods: ["getRootContexts", "getNodeContexts", "hasChildren", "filter"],
}) {
  aFilters?: Filters;
  /** Whether the node at the bound path is the one root. Otherwise its children are the roots. */
  bDisplayRootNode: boolean;

  constructor(model: Model, path: string, context?: Context | null, filters?: Filters, parameters?: BindingParameters) {
    super(model, path, context, parameters);
    this.aFilters = filters;
    this.bDisplayRootNode = parameters?.displayRootNode === true;
  }

  /** Returns the contexts of the topmost nodes, or undefined while the binding holds them back. */
  abstract getRootContexts(startIndex?: number, length?: number): NodeContexts | undefined;

  abstract getNodeContexts(context: Context, startIndex?: number, length?: number): NodeContexts;

  abstract hasChildren(context?: Context | null): boolean;

  abstract filter(filters?: Filters, filterType?: FilterType): void;

  /** Counts a node's children, or the roots, within the default window. */
  getChildCount(context?: Context | null): number | undefined {
    return (context ? this.getNodeContexts(context) : this.getRootContexts())?.length ?? 0;
  }

  /**
   * Holds on to the present nodes. The function that it returns, called after a change with the binding that there is
   * then, tells where they are: by default at the same paths, which hold their keys.
   * @internal
   */
  _holdEntries(): (binding: TreeBinding) => EntryTracker {
    return () => (path) => path;
  }

  attachFilter(handler: Handler<FilterParameters>, listener?: object): void {
    this.attachEvent("_filter", handler, listener);
  }

  detachFilter(handler: Handler<FilterParameters>, listener?: object): void {
    this.detachEvent("_filter", handler, listener);
  }

  _fireFilter(parameters?: FilterParameters): void {
    this.fireEvent("_filter", parameters);
  }
}
