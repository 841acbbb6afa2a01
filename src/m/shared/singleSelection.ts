// Keeps the association `selectedItem` and the properties `selectedItemId` and `selectedKey` of a control in step.

import type Control from "../../core/Control";
import type Item from "../../core/items/Item";
import { getCore } from "../../kit/core";
import { log } from "../../kit/log";
import { isItem, positionOf, resolveItem } from "./itemLookup";

export interface SingleSelector extends Control {
  getItems(): Item[];
  getItemByKey(key: string): Item | null;
  getSelectedItem(): Item | null;
  getSelectedKey(): string;
}

/** An item, its id, or none. */
export type ItemChoice = Item | string | null;

export function selectedItemOf(control: Control): Item | null {
  return resolveItem(control.getAssociation("selectedItem"));
}

export function isSelected(control: Control, item: Item | null | undefined): boolean {
  return Boolean(item) && item?.getId() === control.getAssociation("selectedItem");
}

export function isSynchronized(control: SingleSelector): boolean {
  return control.getSelectedKey() === control.getSelectedItem()?.getKey();
}

function storeItem(control: Control, choice: ItemChoice, suppressInvalidate?: boolean): void {
  control.setAssociation("selectedItem", choice, suppressInvalidate);
  control.setProperty("selectedItemId", isItem(choice) ? choice.getId() : choice, suppressInvalidate);
}

export function storeSelection(control: Control, choice: ItemChoice, suppressInvalidate?: boolean): void {
  storeItem(control, choice, suppressInvalidate);
  control.setProperty("selectedKey", resolveItem(choice)?.getKey() ?? "", suppressInvalidate);
}

/** Selects and returns the item of a key that was set before it came. */
export function resolveHeldKey(control: SingleSelector): Item | null {
  const key = String(control.getSelectedKey());
  const item = key ? control.getItemByKey(key) : null;
  if (item) storeItem(control, item, true);
  return item;
}

/** The item, or null, that `setSelectedItem` is asked for. Anything else is logged and answered with undefined. */
export function checkedItem(control: Control, choice: unknown): Item | null | undefined {
  const item = typeof choice === "string" ? getCore().byId(choice) : choice;
  if (item === null || isItem(item)) return item;
  log.warning(
    'Warning: setSelectedItem() "vItem" has to be an instance of qel.ui.core.Item, a valid qel.ui.core.Item id, or null on',
    control.toString(),
  );
  return undefined;
}

/** Points a clone at its own counterpart of the selected item. While it has none, it holds the key. */
export function copySelection(source: SingleSelector, clone: SingleSelector): void {
  const position = positionOf(source.getItems(), source.getSelectedItem());
  storeItem(clone, clone.getItems()[position] ?? null, true);
  if (!clone.isBound("selectedKey")) clone.setProperty("selectedKey", source.getSelectedKey(), true);
}
