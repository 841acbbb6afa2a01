import { createSelectionWriter, type SelectionWriter } from "../list/boundSelection";
import type ListItemBase from "../list/items/ListItemBase";
import type ListBase from "../list/ListBase";

/** Carries changes of a facet's selection to values that have a bound `selected`, but no item at the moment. */
export class BoundValues {
  /** By key, for the bound values that have had an item. */
  private readonly _oWriters = new Map<string, SelectionWriter | undefined>();
  /** By key, the changes that have to wait for an item. */
  private readonly _oPending = new Map<string, boolean>();

  constructor(private readonly _oList: ListBase) {}

  /** Notes the item of a value. Returns the selection change that has waited for that item, if any. */
  meet(key: string, item: ListItemBase): boolean | undefined {
    this._oWriters.set(key, createSelectionWriter(this._oList, item));
    const pending = this._oPending.get(key);
    this._oPending.delete(key);
    return pending;
  }

  change(key: string, selected: boolean): void {
    const isWritten = this._oWriters.get(key)?.(selected);
    const needsItem = !isWritten && (selected || this._oWriters.has(key));
    if (needsItem) this._oPending.set(key, selected);
    else this._oPending.delete(key);
  }

  /** Forgets the values of the former data. Returns their keys, except those that wait to be selected. */
  release(): string[] {
    const keys = [...this._oWriters.keys()].filter((key) => !this._oPending.get(key));
    for (const key of keys) this._oPending.delete(key);
    this._oWriters.clear();
    return keys;
  }
}
