// Selecting in a multi-combo box by key. A key that no item has is pending until such an item comes.

import { reapplyModelValue, withoutWriteBack } from "../../../base/managed/valueFlow";
import type Item from "../../../core/items/Item";
import { log } from "../../../kit/log";
import { indexByKey } from "../../shared/itemLookup";
import type MultiComboBox from "../MultiComboBox";

const EMPTY_INFO = "Info: _synchronizeSelectedItemAndKey() the MultiComboBox control does not contain any item on";

export function add(box: MultiComboBox, keys: readonly string[]): void {
  const items = indexByKey(box.getItems());
  box._oSelection.inBatch(() => {
    for (const key of keys) {
      if (items.has(key)) box.addSelectedItem(items.get(key));
      else if (key != null) box._aCustomerKeys.push(key);
    }
  });
}

/** Deselects the keys, pending ones too. Returns their items, whether or not those were selected. */
export function remove(box: MultiComboBox, keys: readonly string[]): Item[] {
  const items = indexByKey(box.getItems());
  const found = keys.flatMap((key) => items.get(key) ?? []);
  box._oSelection.inBatch(() => found.forEach((item) => box.removeSelectedItem(item)));
  for (const key of keys) {
    const index = box._aCustomerKeys.indexOf(key);
    if (index >= 0) box._aCustomerKeys.splice(index, 1);
  }
  return found;
}

/** Selects the items that have arrived for pending keys. Bound keys are read from the model again, and not written back. */
export function resolvePending(box: MultiComboBox, items: Item[]): void {
  if (items.length === 0) return log.info(`${EMPTY_INFO} ${box.toString()}`);
  const byKey = indexByKey(items);
  if (box._aCustomerKeys.some((key) => byKey.has(key))) reapplyModelValue(box, "selectedKeys");
  withoutWriteBack(box, "selectedKeys", () => box.addSelectedKeys(unselectedAmong(box, box._aCustomerKeys.splice(0))));
}

export function unselectedAmong(box: MultiComboBox, keys: readonly string[]): string[] {
  const selected = new Set(box.getKeys(box.getSelectedItems()));
  return keys.filter((key) => !selected.has(key));
}
