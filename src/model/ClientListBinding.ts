import { declareClass, published } from "../base/classes";
import { isMovingAlong } from "../base/managed/movedRecords";
import { createComparer, createFingerprinter, deepCopy, equal, isObject, isPlainObject } from "../kit/objects";
import type { BindingParameters } from "./Binding";
import ChangeReason from "./ChangeReason";
import type { ClientDataSource } from "./ClientModel";
import type Context from "./Context";
import { type EntryTracker, matchEntries } from "./entryMatching";
import Filter, { type Filters } from "./Filter";
import FilterProcessor from "./FilterProcessor";
import FilterType from "./FilterType";
import ListBinding, { type ContextList } from "./ListBinding";
import { type Likeness, listDiff } from "./listDiff";
import { memberOf, withTrailingSlash } from "./paths";
import Sorter, { type Sorters } from "./Sorter";
import SorterProcessor from "./SorterProcessor";
import { toList } from "./values";

/** A list, or a record whose members are the entries. */
export type Collection = unknown[] | Record<string, unknown>;

/** The position of an entry in a list, or its key in a record. */
type Index = number | string;

/**
 * The base of the list bindings of in-memory models. It keeps a copy of the collection, and filters and sorts only
 * a list of indices into that copy, so an entry keeps its path and its context wherever it is shown. The parameter `key` may
 * name the value that tells an entry from its equals when the data comes as fresh copies.
 */
@published
export default abstract class ClientListBinding extends declareClass(ListBinding, "qel.ui.model.ClientListBinding", {
  publicMethods: ["getLength"],
}) {
  declare oModel: ClientDataSource;
  oList: Collection = [];
  /** The entries that pass the filters, in the order of the sorters. */
  aIndices: Index[] = [];
  iLength = 0;
  bIgnoreSuspend = false;
  /** The model's own entries, as of the binding's last look at them. */
  private _oEntries: Collection = [];

  // The window last asked for and, under extended change detection, what it held then.
  iLastStartIndex?: number;
  iLastLength?: number;
  iLastEndIndex?: number;
  aLastContexts?: Context[];
  oLastContextData?: Record<string, unknown>;

  constructor(
    model: ClientDataSource,
    path: string,
    context?: Context | null,
    sorters?: Sorters,
    filters?: Filters,
    parameters?: BindingParameters,
  ) {
    super(model, path, context, sorters, filters, parameters);
    this.update();
  }

  /** Returns the contexts of a window of the list. Without a length, it is as long as the model's size limit allows. */
  override getContexts(startIndex?: number, length?: number): ContextList {
    this.iLastStartIndex = startIndex;
    this.iLastLength = length;
    const contexts: ContextList = this._getContexts(startIndex, length);
    if (!this.bUseExtendedChangeDetection) return contexts;

    const start = startIndex || 0;
    const copies = this._copyEntries(contexts.map((context) => context.getObject()));
    const entries = Object.fromEntries(contexts.map((context, index) => [context.getPath(), copies[index]]));
    const { aLastContexts, oLastContextData, iLastEndIndex = 0 } = this;
    if (aLastContexts && start < iLastEndIndex) {
      contexts.diff = listDiff(
        aLastContexts.map((context) => oLastContextData?.[context.getPath()]),
        copies,
        this._createLikeness(),
      );
    }
    this.iLastEndIndex = start + (length || this._getDefaultLength());
    this.aLastContexts = [...contexts];
    this.oLastContextData = entries;
    return contexts;
  }

  /** Returns the number of entries that pass the filters, whatever the size limit. */
  override getLength(): number {
    return this.iLength;
  }

  override setContext(context?: Context | null): void {
    if (!this._adoptContext(context) || !this.isRelative()) return;
    this.update();
    this._fireChange({ reason: ChangeReason.Context });
  }

  /** Sorts from the present order. Without sorters, the entries return to the order of the data. */
  override sort(sorters?: Sorters): this {
    this.aSorters = toList(sorters, Sorter);
    if (sorters) this.applySort();
    else this._rebuildIndices();

    this._whileIgnoringSuspension(() => {
      this._fireChange({ reason: ChangeReason.Sort });
      this._fireSort({ sorter: sorters && this.aSorters });
    });
    return this;
  }

  /** Replaces the filters of one type. Without a type, it sets the control's and drops the application's. */
  override filter(filters?: Filters, filterType?: FilterType): this {
    const list = toList(filters, Filter);
    if (filterType === FilterType.Application) {
      this.aApplicationFilters = list;
    } else {
      this.aFilters = list;
      if (filterType !== FilterType.Control) this.aApplicationFilters = [];
    }
    this._rebuildIndices();

    this._whileIgnoringSuspension(() => {
      this._fireChange({ reason: ChangeReason.Filter });
      this._fireFilter({ filters: list });
    });
    return this;
  }

  /** Returns the different values at a path, told apart by their text. Entries that are filtered out count too. */
  override getDistinctValues(path: string): unknown[] {
    const valuesByText = new Map<string, unknown>();
    for (const entry of Object.values(this.oList)) {
      const value = this.oModel.getProperty(path, entry);
      const text = isPlainObject(value) || Array.isArray(value) ? JSON.stringify(value) : String(value as string);
      if (!valuesByText.has(text)) valuesByText.set(text, value);
    }
    return [...valuesByText.values()];
  }

  override update(): void {
    const collection = this._readCollection() ?? [];
    this._oEntries = Array.isArray(collection) ? collection.slice() : { ...collection };
    this.oList = this._copyCollection(collection);
    this._rebuildIndices();
  }

  override checkUpdate(force?: boolean): void {
    if (this.bSuspended && !this.bIgnoreSuspend) return;
    const entries = this._oEntries;
    const changed = this.bUseExtendedChangeDetection ? this._checkWindow() : this._checkCollection(force);
    if (changed || force) this._fireChange({ reason: ChangeReason.Change });
    // Equal entries may be new objects. Whoever holds the entries gets those, since later edits go into them.
    else this._oEntries = Object.assign(entries, this._readCollection());
  }

  updateIndices(): void {
    this.aIndices = Array.isArray(this.oList) ? [...this.oList.keys()] : Object.keys(this.oList);
  }

  applyFilter(): void {
    const filters = [...this.aFilters, ...this.aApplicationFilters];
    this.aIndices = FilterProcessor.apply(this.aIndices, filters, (index, path) => this._getEntryValue(index, path));
    this.iLength = this._getLength();
  }

  applySort(): void {
    SorterProcessor.apply(this.aIndices, this.aSorters, (index, path) => this._getEntryValue(index, path));
  }

  _getLength(): number {
    return this.aIndices.length;
  }

  override _getContexts(startIndex?: number, length?: number): Context[] {
    const start = startIndex || 0;
    const indices = this.aIndices.slice(start, start + (length || this._getDefaultLength()));
    const prefix = this._getPrefix();
    return indices.map((index) => this.oModel.getContext(prefix + index));
  }

  /** Identifies an entry by its object, since a path tells only its position. */
  override _identifyEntry(context: Context): unknown {
    const entry = context.getObject();
    return isObject(entry) ? entry : undefined;
  }

  /** Returns the model's own collection at the bound path, if there is one. @internal */
  protected abstract _readCollection(): Collection | undefined;

  /**
   * Entries of another record are others, however equal. If the list has moved along with its own, or with a copy that has left its
   * place to another, they are the same.
   */
  override _holdEntries(): (binding: ListBinding) => EntryTracker {
    const [before, formerPrefix, context] = [this._oEntries, this._getPrefix(), this.oContext];
    const record = context?.getObject();
    return (binding) => {
      if (!(binding instanceof ClientListBinding)) return () => undefined;
      const [after, prefix] = [binding._oEntries, binding._getPrefix()];
      const hasMoved = () =>
        isObject(record) && equal(record, binding.oContext?.getObject()) && !equal(record, context?.getObject());
      if (prefix !== formerPrefix && !isMovingAlong() && !hasMoved()) return () => undefined;

      const canMove = before !== after && Array.isArray(before) && Array.isArray(after);
      const key = this.mParameters?.key as string | undefined;
      const keyOf =
        key === undefined ? undefined : (entry: unknown) => this.oModel.getProperty(key, entry) ?? undefined;
      const findIndex = canMove && matchEntries(before, after, this._createLikeness(), keyOf);
      return (path) => {
        const key = path.slice(formerPrefix.length);
        if (!Object.hasOwn(before, key)) return path;
        const present = findIndex ? findIndex(Number(key)) : key;
        return Object.hasOwn(after, present) ? prefix + present : undefined;
      };
    };
  }

  /**
   * Copies entries so that later changes of the data leave them alone; all together, since they may refer to each
   * other.
   * @internal
   */
  protected _copyEntries(entries: unknown[]): unknown[] {
    return deepCopy(entries);
  }

  /** Creates the comparison of entries for one round, during which the data must not change. @internal */
  protected _createLikeness(): Likeness {
    return { same: createComparer(), keyOf: createFingerprinter() };
  }

  /** Returns whether the binding's copy still stands for the model's collection. @internal */
  protected _isUpToDate(collection: Collection | undefined): boolean {
    return equal(this.oList, collection);
  }

  /**
   * Returns the length of an array, and how many entries pass the filters. These count even for a change outside the window.
   * @internal
   */
  protected _getSizes(): string {
    return `${lengthOf(this.oList)} ${this.iLength}`;
  }

  /** Returns what the paths of the entries begin with. */
  private _getPrefix(): string {
    return withTrailingSlash(this.oModel.resolve(this.sPath, this.oContext) ?? "");
  }

  private _checkCollection(force?: boolean): boolean {
    const collection = this._readCollection();
    const outdated = force || !this._isUpToDate(collection);
    if (outdated) this.update();
    // Equal entries may be new objects, and later edits go into those.
    else this.oList = this._copyCollection(collection ?? []);
    return outdated;
  }

  private _checkWindow(): boolean {
    const collection = this._readCollection();
    const sizes = this._getSizes();
    if (!this._isUpToDate(collection)) this.update();
    return sizes !== this._getSizes() || !this._isWindowUnchanged();
  }

  /**
   * Compares the window with the one last handed out. An entry that has only moved counts too: its item is bound to the
   * old path.
   */
  private _isWindowUnchanged(): boolean {
    const { aLastContexts, oLastContextData } = this;
    const contexts = this._getContexts(this.iLastStartIndex, this.iLastLength);
    if (contexts.length !== aLastContexts?.length) return false;
    const { same } = this._createLikeness();
    return contexts.every(
      (context, position) =>
        context === aLastContexts[position] && same(oLastContextData?.[context.getPath()], context.getObject()),
    );
  }

  private _copyCollection(collection: Collection): Collection {
    const copy = (entries: unknown[]) => (this.bUseExtendedChangeDetection ? this._copyEntries(entries) : entries);
    if (Array.isArray(collection)) return copy(collection.slice());
    const copies = copy(Object.values(collection));
    return Object.fromEntries(Object.keys(collection).map((key, index) => [key, copies[index]]));
  }

  private _rebuildIndices(): void {
    this.updateIndices();
    this.applyFilter();
    this.applySort();
  }

  private _getDefaultLength(): number {
    return Math.min(this.iLength, this.oModel.iSizeLimit);
  }

  private _getEntryValue(index: Index, path: string): unknown {
    return this.oModel.getProperty(path, memberOf(this.oList, String(index)));
  }

  private _whileIgnoringSuspension(action: () => void): void {
    this.bIgnoreSuspend = true;
    try {
      action();
    } finally {
      this.bIgnoreSuspend = false;
    }
  }
}

function lengthOf(collection: Collection): number | undefined {
  return Array.isArray(collection) ? collection.length : undefined;
}
