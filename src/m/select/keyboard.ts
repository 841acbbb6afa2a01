// Keys move the selection of a select, open or closed, without reporting it.

import type Item from "../../core/items/Item";
import { startsWithIgnoreCase } from "../../kit/strings";
import { isSeparator, neighbourOf, PAGE_SIZE, positionOf } from "../shared/itemLookup";
import type Select from "./Select";

export function fnHandleKeyboardNavigation(select: Select, item: Item | null | undefined): void {
  if (item && item !== select.getSelectedItem()) {
    select.setSelection(item);
    select.setValue(item.getText());
  }
  select.scrollToItem(select.getSelectedItem());
}

export function moveByItem(select: Select, step: 1 | -1): void {
  fnHandleKeyboardNavigation(select, neighbourOf(select.getSelectableItems(), select.getSelectedItem(), step));
}

export function moveByPage(select: Select, step: 1 | -1): void {
  const items = select.getSelectableItems();
  select.setSelectedIndex(positionOf(items, select.getSelectedItem()) + step * PAGE_SIZE, items);
  const item = select.getSelectedItem();
  if (item) select.setValue(item.getText());
  select.scrollToItem(item);
}

/** Finds the next enabled item that begins with the character, starting after the selected one and wrapping around. */
export function findByFirstCharacter(select: Select, character: string): Item | null {
  const [items, position] = [select.getItems(), select.getSelectedIndex()];
  const others = [...items.slice(position + 1), ...items.slice(0, Math.max(position, 0))];
  const matches = (item: Item) => item.getEnabled() && startsWithIgnoreCase(item.getText(), character);
  return others.find((item) => !isSeparator(item) && matches(item)) ?? null;
}
