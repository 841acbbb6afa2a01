import { declareClass, published } from "../base/classes";
import type { DiffStep } from "../kit/arrayDiff";
import Binding, { type BindingParameters } from "./Binding";
import type Context from "./Context";
import type { Handler } from "./events";
import Filter, { type Filters } from "./Filter";
import type FilterType from "./FilterType";
import type Model from "./Model";
import Sorter, { type Sorters } from "./Sorter";
import type { EntryTracker } from "./entryMatching";
import { toList } from "./values";

/** The contexts of a window of a list. */
export interface ContextList extends Array<Context> {
  /**
   * Under extended change detection, the steps that turn the previous answer into this one, to be applied in order.
   * Without it, the consumer builds from scratch.
   */
  diff?: DiffStep[];
  /** Set when the call started a request, whose data a later "change" announces. */
  dataRequested?: boolean;
}

export interface SortParameters {
  sorter?: Sorters;
}

export interface FilterParameters {
  filters?: Filters;
}

/** Binds a list of entries, and hands out their contexts window by window, filtered and sorted. */
@published
export default abstract class ListBinding extends declareClass(Binding, "qel.ui.model.ListBinding", {
  abstract: true,
  publicMethods: [
    "getContexts",
    "sort",
    "attachSort",
    "detachSort",
    "filter",
    "attachFilter",
    "detachFilter",
    "getDistinctValues",
    "isGrouped",
    "getLength",
    "isLengthFinal",
  ],
}) {
  aSorters: Sorter[];
  aApplicationFilters: Filter[];
  /** The filters set by the control. */
  aFilters: Filter[] = [];
  bUseExtendedChangeDetection = false;

  constructor(
    model: Model,
    path: string,
    context?: Context | null,
    sorters?: Sorters,
    filters?: Filters,
    parameters?: BindingParameters,
  ) {
    super(model, path, context, parameters);
    this.aSorters = toList(sorters, Sorter);
    this.aApplicationFilters = toList(filters, Filter);
  }

  /** Returns at most `length` contexts from `startIndex` on. Bindings of a service read `threshold` entries ahead. */
  abstract getContexts(startIndex?: number, length?: number, threshold?: number): ContextList;

  /** Returns the contexts of a window that are there already. @internal */
  _getContexts(_startIndex?: number, _length?: number): Context[] {
    return [];
  }

  /** Returns whether the entries handed out before are only being read again, so that they can be shown meanwhile. @internal */
  _isReadAgain(): boolean {
    return false;
  }

  /** Returns whether entries may be missing, since they could not be read or are still on their way. @internal */
  _isUnknown(): boolean {
    return false;
  }

  abstract filter(filters?: Filters, filterType?: FilterType): this;

  abstract sort(sorters?: Sorters): this;

  /** Reads the list from the model again, in bindings that keep a copy of it. */
  update?(): void;

  /** Returns the number of entries, as far as it is known. */
  getLength(): number {
    return 0;
  }

  isLengthFinal(): boolean {
    return true;
  }

  /** Returns the different values that the entries have at a path; null when the binding cannot tell. */
  getDistinctValues(_path: string): unknown[] | null {
    return null;
  }

  isGrouped(): boolean {
    return !!this.aSorters[0]?.fnGroup;
  }

  /**
   * Returns what stays the same when an entry is edited or moved: by default its path, which holds its key.
   * @internal
   */
  _identifyEntry(context: Context): unknown {
    return context.getPath();
  }

  /**
   * Holds on to the present entries. The function that it returns, called after a change with the binding that there is
   * then, tells where they are: by default at the same paths, which hold their keys.
   * @internal
   */
  _holdEntries(): (binding: ListBinding) => EntryTracker {
    return () => (path) => path;
  }

  /** Makes the binding notice changes inside entries, and `getContexts` report what changed. */
  enableExtendedChangeDetection(): void {
    this.bUseExtendedChangeDetection = true;
    this.update?.();
  }

  /** @deprecated Listen to "change" and look at its reason. */
  attachSort(handler: Handler<SortParameters>, listener?: object): void {
    this.attachEvent("sort", handler, listener);
  }

  detachSort(handler: Handler<SortParameters>, listener?: object): void {
    this.detachEvent("sort", handler, listener);
  }

  _fireSort(parameters?: SortParameters): void {
    this.fireEvent("sort", parameters);
  }

  /** @deprecated Listen to "change" and look at its reason. */
  attachFilter(handler: Handler<FilterParameters>, listener?: object): void {
    this.attachEvent("filter", handler, listener);
  }

  detachFilter(handler: Handler<FilterParameters>, listener?: object): void {
    this.detachEvent("filter", handler, listener);
  }

  _fireFilter(parameters?: FilterParameters): void {
    this.fireEvent("filter", parameters);
  }
}
