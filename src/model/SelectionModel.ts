import { declareClass, published } from "../base/classes";
import EventProvider from "../base/EventProvider";
import { assert } from "../kit/assert";
import { ascending } from "../platform/numbers";
import type { AttachArguments, Handler } from "./events";

export interface SelectionParameters {
  /** The rows whose state changed, ascending. After a move, one may be listed twice. */
  rowIndices: number[];
  /** The lead before the change. */
  oldIndex: number;
  /** The new lead, only when it changed. */
  leadIndex?: number;
}

const NONE = -1;

const descending = (a: number, b: number): number => b - a;

/** The row indices between two ends, both included, which may come in either order. */
class Interval {
  readonly first: number;
  readonly last: number;
  readonly size: number;

  constructor(from: number, to: number, onlySecondEnd = false) {
    assert(typeof from === "number", "iFromIndex must be an integer");
    assert(typeof to === "number", "iToIndex must be an integer");
    const ends = onlySecondEnd ? [to] : [from, to];
    this.first = Math.min(...ends);
    this.last = Math.max(...ends);
    this.size = this.last - this.first + 1;
  }

  has(index: number): boolean {
    return index >= this.first && index <= this.last;
  }

  indices(): number[] {
    return Array.from({ length: this.size }, (_, offset) => this.first + offset);
  }
}

function without(indices: readonly number[], excluded: readonly number[]): number[] {
  const lookup = new Set(excluded);
  return indices.filter((index) => !lookup.has(index));
}

/** The selected rows of a list, as indices, and the lead among them. Its owner tells it when rows come and go. */
@published
export default class SelectionModel extends declareClass(EventProvider, "qel.ui.model.SelectionModel") {
  static readonly SINGLE_SELECTION = 0;
  static readonly MULTI_SELECTION = 1;

  iSelectionMode: number;
  /** Sorted only when somebody asks for an order. */
  aSelectedIndices: number[] = [];
  iLeadIndex = NONE;

  constructor(mode?: number) {
    super();
    this.iSelectionMode = mode || SelectionModel.SINGLE_SELECTION;
  }

  getSelectionMode(): number {
    return this.iSelectionMode;
  }

  /** Sets single or multiple selection, and leaves the present selection as it is. */
  setSelectionMode(mode?: number): void {
    this.iSelectionMode = mode || SelectionModel.SINGLE_SELECTION;
  }

  isSelectedIndex(index: number): boolean {
    return this.aSelectedIndices.includes(index);
  }

  /** Returns the index of the lead row, or -1 if there is none. */
  getLeadSelectedIndex(): number {
    return this.iLeadIndex;
  }

  /** Selects this row alone. */
  setLeadSelectedIndex(index: number): this {
    assert(typeof index === "number", "iLeadIndex must be an integer");
    return this.setSelectionInterval(index, index);
  }

  getMinSelectionIndex(): number {
    return this.aSelectedIndices.sort(ascending)[0] ?? NONE;
  }

  getMaxSelectionIndex(): number {
    return this.aSelectedIndices.sort(descending)[0] ?? NONE;
  }

  /** Returns the selected indices in ascending order. The list is the model's own, not a copy. */
  getSelectedIndices(): number[] {
    return this.aSelectedIndices.sort(ascending);
  }

  /** Replaces the selection and makes `to` the lead. In single mode only `to` counts, also when adding and removing. */
  setSelectionInterval(from: number, to: number): this {
    const before = this.aSelectedIndices;
    const selected = new Interval(from, to, this._isSingle()).indices();
    return this._update(selected, to, [...without(before, selected), ...without(selected, before)]);
  }

  /** Adds the rows between two indices to the selection. The larger index becomes the lead. */
  addSelectionInterval(from: number, to: number): this {
    if (this._isSingle()) return this.setSelectionInterval(from, to);
    const interval = new Interval(from, to);
    const added = without(interval.indices(), this.aSelectedIndices);
    return this._update([...this.aSelectedIndices, ...added], interval.last, added);
  }

  removeSelectionInterval(from: number, to: number): this {
    const interval = new Interval(from, to, this._isSingle());
    const kept = this.aSelectedIndices.filter((index) => !interval.has(index));
    const lead = interval.has(this.iLeadIndex) ? NONE : this.iLeadIndex;
    return this._update(kept, lead, without(this.aSelectedIndices, kept));
  }

  /** Shifts the selection from `start` on, after rows were inserted. */
  moveSelectionInterval(start: number, offset: number): this {
    assert(typeof start === "number", "iStartIndex must be an integer");
    assert(typeof offset === "number", "iMove must be an integer");
    const shift = (index: number) => (index >= start ? index + offset : index);
    const moved = this.aSelectedIndices.filter((index) => index >= start);
    return this._update(this.aSelectedIndices.map(shift), this._shiftLead(shift), [...moved, ...moved.map(shift)]);
  }

  /** Drops deleted rows from the selection and closes the gap. */
  sliceSelectionInterval(from: number, to: number): this {
    const interval = new Interval(from, to);
    const shift = (index: number) => (index > interval.last ? index - interval.size : index);
    const before = this.aSelectedIndices;
    const removed = before.filter((index) => interval.has(index));
    const selected = without(before, removed).map(shift);

    const vacated = before.slice(before.length - removed.length);
    const changed = new Set([...without(selected, before), ...vacated, ...without(removed, selected)]);
    return this._update(selected, interval.has(this.iLeadIndex) ? NONE : this._shiftLead(shift), [...changed]);
  }

  clearSelection(): this {
    return this._update([], NONE, [...this.aSelectedIndices]);
  }

  attachSelectionChanged(...args: AttachArguments<SelectionParameters>): this {
    return this.attachEvent("selectionChanged", ...args);
  }

  detachSelectionChanged(handler: Handler<SelectionParameters>, listener?: object): this {
    return this.detachEvent("selectionChanged", handler, listener);
  }

  fireSelectionChanged(parameters: SelectionParameters): this {
    return this.fireEvent("selectionChanged", parameters);
  }

  private _isSingle(): boolean {
    return this.iSelectionMode === SelectionModel.SINGLE_SELECTION;
  }

  /** Returns the lead after a shift. It moves with its row only while that row is selected. */
  private _shiftLead(shift: (index: number) => number): number {
    return this.isSelectedIndex(this.iLeadIndex) ? shift(this.iLeadIndex) : this.iLeadIndex;
  }

  private _update(selected: number[], lead: number, changed: number[]): this {
    const oldIndex = this.iLeadIndex;
    this.aSelectedIndices = selected;
    this.iLeadIndex = lead;
    if (changed.length === 0 && lead === oldIndex) return this;

    const rowIndices = changed.sort(ascending);
    return this.fireSelectionChanged({ rowIndices, oldIndex, ...(lead !== oldIndex && { leadIndex: lead }) });
  }
}
