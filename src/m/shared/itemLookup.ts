// Finding one's way among the items of a select or a combo box.

import { isA, type Optional } from "../../base/classes";
import type Item from "../../core/items/Item";
import { getCore } from "../../kit/core";

/** How many items Page Up and Page Down move. */
export const PAGE_SIZE = 10;

export const isItem = (value: unknown): value is Item => isA(value, "qel.ui.core.Item");

export const isSeparator = (item: Item): boolean => isA(item, "qel.ui.core.SeparatorItem");

export const isEnabled = (item: Item): boolean => item.getEnabled();

/** Returns the item, given itself or by id. An id that names no item gives null. */
export function resolveItem(item: Optional<Item | string>): Item | null {
  const found = typeof item === "string" ? getCore().byId(item) : item;
  return isItem(found) ? found : null;
}

export function firstWithKey(items: readonly Item[], key: string): Item | null {
  return items.find((item) => item.getKey() === key) ?? null;
}

/** Maps each key to its first item, for looking up many keys. */
export function indexByKey(items: readonly Item[]): Map<string, Item> {
  return new Map(items.map((item) => [item.getKey(), item] as const).reverse());
}

export function lastEnabled(items: readonly Item[]): Item | null {
  return items.filter(isEnabled).at(-1) ?? null;
}

/** Returns the item's index, or -1 for no item, so that a step forward from none leads to the first. */
export function positionOf(items: readonly Item[], item: Optional<Item>): number {
  return item ? items.indexOf(item) : -1;
}

/** Returns the item after (1) or before (-1) the given one, or null beyond either end. */
export function neighbourOf(items: readonly Item[], item: Optional<Item>, step: 1 | -1): Item | null {
  return items[positionOf(items, item) + step] ?? null;
}

/** Returns the item at the index, or the first or last one for an index beyond the ends. */
export function nearestTo(items: readonly Item[], index: number): Item | null {
  return items[Math.max(Math.min(index, items.length - 1), 0)] ?? null;
}
