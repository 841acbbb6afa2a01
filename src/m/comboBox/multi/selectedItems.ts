import type Item from "../../../core/items/Item";
import { indexByKey, resolveItem } from "../../shared/itemLookup";
import type MultiComboBox from "../MultiComboBox";

/** Keeps the association `selectedItems` and the property `selectedKeys` in step. */
export class SelectedItems {
  private batch?: { items: Set<Item>; hasChanged: boolean };

  constructor(private readonly box: MultiComboBox) {}

  /** Returns the selected items that still exist, in the order of their selection. */
  list(): Item[] {
    return this.box.getAssociation("selectedItems", []).flatMap((id) => resolveItem(id) ?? []);
  }

  has(item: Item): boolean {
    return this.batch?.items.has(item) ?? this.list().includes(item);
  }

  add(item: Item, suppressInvalidate?: boolean): void {
    this.box.addAssociation("selectedItems", item, suppressInvalidate);
    this.batch?.items.add(item);
    this.storeKeys(suppressInvalidate);
  }

  remove(item: Item, suppressInvalidate?: boolean): void {
    this.box.removeAssociation("selectedItems", item, suppressInvalidate);
    this.batch?.items.delete(item);
    this.storeKeys(suppressInvalidate);
  }

  /**
   * Selects the new items that have the selected keys; other keys become pending. Items without keys are left to their
   * ids.
   */
  carryOver(replaceItems: () => void): void {
    const { box } = this;
    const keys = box.getKeys(this.list());
    replaceItems();
    if (keys.includes("")) return;

    const items = indexByKey(box.getItems());
    box.removeAllAssociation("selectedItems", true);
    for (const key of new Set(keys)) box.addAssociation("selectedItems", items.get(key), true);
    box._aCustomerKeys.unshift(...keys.filter((key) => !items.has(key)));
  }

  isBatching(): boolean {
    return this.batch !== undefined;
  }

  /** Runs work on many items. Meanwhile `has` needs no search, and the keys are stored only once, at the end. */
  inBatch<Result>(work: () => Result): Result {
    if (this.batch) return work();
    const batch = (this.batch = { items: new Set(this.list()), hasChanged: false });
    try {
      return work();
    } finally {
      this.batch = undefined;
      if (batch.hasChanged) this.storeKeys(true);
    }
  }

  /** Stores the keys in the property. Only one that is bound gets the pending keys too, since its record has them. */
  private storeKeys(suppressInvalidate?: boolean): void {
    if (this.batch) this.batch.hasChanged = true;
    else {
      const keys = this.box.isBound("selectedKeys") ? this.box.getSelectedKeys() : this.box.getKeys(this.list());
      this.box.setProperty("selectedKeys", keys, suppressInvalidate);
    }
  }
}
