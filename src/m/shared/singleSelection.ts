// Keeps the association `selectedItem` and the properties `selectedItemId` and `selectedKey` of a control in step.

import { isSetByModel, withoutWriteBacks } from "../../base/managed/valueFlow";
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
  setSelection(choice: ItemChoice): void;
  /** Selects the choice that a setter was given, and shows it. */
  _applyChoice(choice: ItemChoice): void;
  /** Hook: runs before a key that no item has is stored. */
  _onKeyHeld?(): void;
  /** Hook: tells whether a choice that comes from a model must not replace what the user is choosing. */
  _isChoosing?(): boolean;
}

/** The methods that `selectOneItem` adds. It also replaces `getSelectedItem` and the three setters. */
export interface SingleSelectionMethods {
  isItemSelected(item: Item | null | undefined): boolean;
  /** Tells whether `selectedKey` is the selected item's key. False without a selection, and while a key is held. */
  isSelectionSynchronized(): boolean;
  clearSelection(): void;
  /** Makes the bound items anew. They get their ids by position, so the selection follows its key to them. */
  updateItems(): void;
}

/** An item, its id, or none. */
export type ItemChoice = Item | string | null;

const NO_ITEM_WARNING =
  'Warning: setSelectedItem() "vItem" has to be an instance of qel.ui.core.Item, a valid qel.ui.core.Item id, or null on';

const methods = {
  getSelectedItem(this: SingleSelector): Item | null {
    return resolveItem(this.getAssociation("selectedItem"));
  },

  isItemSelected(this: SingleSelector, item: Item | null | undefined): boolean {
    return Boolean(item) && item?.getId() === this.getAssociation("selectedItem");
  },

  isSelectionSynchronized(this: SingleSelector): boolean {
    return this.getSelectedKey() === this.getSelectedItem()?.getKey();
  },

  setSelectedItem(this: SingleSelector, choice: unknown): SingleSelector {
    const item = typeof choice === "string" ? getCore().byId(choice) : choice;
    if (item === null || isItem(item)) this._applyChoice(item);
    else log.warning(NO_ITEM_WARNING, this.toString());
    return this;
  },

  setSelectedItemId(this: SingleSelector, id: unknown): SingleSelector {
    applyProperty(this, "selectedItemId", String(this.validateProperty("selectedItemId", id)) || null);
    return this;
  },

  setSelectedKey(this: SingleSelector, value: unknown): SingleSelector {
    const key = String(this.validateProperty("selectedKey", value));
    const item = this.getItemByKey(key);
    if (item || key === "") applyProperty(this, "selectedKey", item);
    else if (!isSetByModel(this, "selectedKey") || !this._isChoosing?.()) {
      this._onKeyHeld?.();
      this.setProperty("selectedKey", key);
      // The user may choose the former item again before the next rendering.
      if (isSetByModel(this, "selectedKey")) resolveHeldKey(this);
    }
    return this;
  },

  clearSelection(this: SingleSelector): void {
    this.setSelection(null);
  },

  updateItems(this: SingleSelector): void {
    this.updateAggregation("items");
    if (this.getSelectedKey() !== this.getSelectedItem()?.getKey()) resolveHeldKey(this);
  },
};

/** Runs a change of the selection that neither the user nor the application has made, and so reaches no model. */
export function withoutModelWrites(control: Control, change: () => void): void {
  withoutWriteBacks(control, ["selectedKey", "selectedItemId", "value"], change);
}

function applyProperty(control: SingleSelector, name: string, choice: ItemChoice): void {
  if (!isSetByModel(control, name)) control._applyChoice(choice);
  else if (!control._isChoosing?.()) withoutModelWrites(control, () => control._applyChoice(choice));
}

/** Mixin that gives a class the `SingleSelectionMethods`. */
export function selectOneItem(prototype: SingleSelector): void {
  Object.assign(prototype, methods);
}

function storeItem(control: Control, choice: ItemChoice, suppressInvalidate?: boolean): void {
  control.setAssociation("selectedItem", choice, suppressInvalidate);
  control.setProperty("selectedItemId", isItem(choice) ? choice.getId() : choice, suppressInvalidate);
}

export function storeSelection(control: Control, choice: ItemChoice, suppressInvalidate?: boolean): void {
  storeItem(control, choice, suppressInvalidate);
  control.setProperty("selectedKey", resolveItem(choice)?.getKey() ?? "", suppressInvalidate);
}

/**
 * Selects and returns the item of a key that was set before it came. While there is none, a bound control selects
 * nothing: the item that it still names belongs to other data.
 */
export function resolveHeldKey(control: SingleSelector): Item | null {
  const key = String(control.getSelectedKey());
  const item = key ? control.getItemByKey(key) : null;
  const isStale = control.getSelectedItem() && (control.isBound("selectedKey") || control.isBound("items"));
  if (item || isStale) withoutModelWrites(control, () => storeItem(control, item, true));
  return item;
}

/** Points a clone at its own counterpart of the selected item. While it has none, it holds the key. */
export function copySelection(source: SingleSelector, clone: SingleSelector): void {
  const position = positionOf(source.getItems(), source.getSelectedItem());
  withoutModelWrites(clone, () => storeItem(clone, clone.getItems()[position] ?? null, true));
  if (!clone.isBound("selectedKey")) clone.setProperty("selectedKey", source.getSelectedKey(), true);
}
