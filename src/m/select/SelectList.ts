/*
 * Shows items and keeps one of them selected, either standing alone or serving an owner set in
 * `_oOwner`. A tap, Enter or Space ends in `_pick`, which stores the item and then fires
 * `selectionChange`; a selection made by code fires nothing here. Arrow keys, Home and End move
 * only the focus. With an owner, the list leaves to it the synchronizing before a rendering and
 * the choice after a removal.
 */
import { declareClass, type Optional, published } from "../../base/classes";
import type ManagedObject from "../../base/ManagedObject";
import Control from "../../core/Control";
import type Item from "../../core/items/Item";
import { claim, type ControlEvent } from "../../kit/events";
import { firstWithKey, isEnabled, isItem, isSeparator, neighbourOf } from "../shared/itemLookup";
import * as selection from "../shared/singleSelection";
import type { ItemChoice, SingleSelectionMethods } from "../shared/singleSelection";

const PRESSED = "qelMSelectListItemPressed";

/**
 * Adds types only and no code, so the call of `selectOneItem` on the prototype below has to come
 * with it.
 */
export default interface SelectList extends SingleSelectionMethods {}

/** A plain list of items, one of which is selected. It is what a select opens, and also stands on its own. */
@published
export default class SelectList extends declareClass(Control, "qel.m.SelectList", {
  library: "qel.m",
  properties: {
    enabled: { type: "boolean", group: "Behavior", defaultValue: true },
    width: { type: "qel.ui.core.CSSSize", group: "Dimension", defaultValue: "auto" },
    maxWidth: { type: "qel.ui.core.CSSSize", group: "Dimension", defaultValue: "100%" },
    /** The key of the selected item. A key that no item has is held until such an item comes. */
    selectedKey: { type: "string", group: "Data", defaultValue: "" },
    selectedItemId: { type: "string", group: "Misc", defaultValue: "" },
  },
  defaultAggregation: "items",
  aggregations: {
    items: { type: "qel.ui.core.Item", multiple: true, singularName: "item", bindable: true },
  },
  associations: {
    selectedItem: { type: "qel.ui.core.Item", multiple: false, resolved: true },
    ariaLabelledBy: { type: "qel.ui.core.Control", multiple: true, singularName: "ariaLabelledBy" },
  },
  events: {
    /** The user has picked another item. */
    selectionChange: { parameters: { selectedItem: { type: "qel.ui.core.Item" } } },
  },
}) {
  /** The control that keeps its items here and decides on the selection. @internal */
  _oOwner?: Control;

  override onBeforeRendering(): void {
    // An owner synchronizes by its own rules: `Select` may choose a default item, which this list
    // does not do.
    if (!this._oOwner) this.synchronizeSelection();
  }

  /** Invalidates the owner as well, since it shows the items too. */
  override invalidate(origin?: ManagedObject): void {
    super.invalidate(origin);
    this._oOwner?.invalidate(this);
  }

  override clone(...args: Parameters<Control["clone"]>): this {
    const clone = super.clone(...args);
    selection.copySelection(this, clone);
    return clone;
  }

  // Items

  getItemByKey(key: string): Item | null {
    return firstWithKey(this._peekAggregation<Item>("items"), key);
  }

  /** Returns the first item whose property has the value. */
  findItem(property: string, value: unknown): Item | null {
    // Compares strictly, so the number 1 does not find an item whose property is the string "1".
    return this._peekAggregation<Item>("items").find((item) => item.prop(property) === value) ?? null;
  }

  getEnabledItems(items = this.getItems()): Item[] {
    return items.filter(isEnabled);
  }

  getSelectableItems(): Item[] {
    return this.getItems().filter(isSelectable);
  }

  getVisibleItems(): Item[] {
    return this.getItems();
  }

  override removeItem(which: Item | string | number): Item | null {
    const item = super.removeItem(which);
    // An owner settles this after the call returns: `Select` then takes its first enabled item, or
    // none if no items are left.
    if (!this._oOwner && this.isItemSelected(item)) this.clearSelection();
    return item;
  }

  override removeAllItems(): Item[] {
    // Comes before the removal because `_markSelectedEntry` skips an item whose parent is no
    // longer this list.
    this.clearSelection();
    return super.removeAllItems();
  }

  // Selection

  /** @internal */
  _applyChoice(choice: ItemChoice): void {
    this.setSelection(choice);
  }

  /** Selects an item, or none, and updates a rendered list in place. */
  setSelection(choice: ItemChoice): void {
    selection.storeSelection(this, choice, true);
  }

  synchronizeSelection(): void {
    if (!this.isSelectionSynchronized()) selection.resolveHeldKey(this);
  }

  override setAssociation(name: string, target?: ManagedObject | string | null, suppressInvalidate?: boolean): this {
    if (name !== "selectedItem") return super.setAssociation(name, target, suppressInvalidate);
    // Has to run before the association changes, as the entry is looked up through the current
    // selection. Going from A to B, this call unmarks A and the later one marks B; without it both
    // would look selected.
    this._markSelectedEntry(false);
    super.setAssociation(name, target, suppressInvalidate);
    this._markSelectedEntry(true);
    return this;
  }

  private _markSelectedEntry(selected: boolean): void {
    const item = this.getSelectedItem();
    const entry = item?.getParent() === this ? item.getDomRef() : null;
    entry?.classList.toggle("qelMSelectListItemSelected", selected);
    // Updates the attribute only where the entry already has it, and does not add it.
    if (entry?.hasAttribute("aria-selected")) entry.setAttribute("aria-selected", String(selected));
  }

  // Mouse, finger and keys

  private _selectableItemAt({ srcControl: source }: ControlEvent): Item | null {
    // Yields null for a disabled list, a disabled item, a separator or a source that is no item.
    return this.getEnabled() && isItem(source) && isSelectable(source) ? source : null;
  }

  private _pick(event: ControlEvent): void {
    const item = this._selectableItemAt(event);
    if (!item) return;
    event.setMarked();
    // Picking the selected item again uses up the event but reports no change. `Select` still
    // closes then, through its own tap delegate.
    if (this.isItemSelected(item)) return;
    // Stored before the event fires, so listeners already find the new item. A `Select` disabled
    // in the meantime sets the list back to its own item.
    this.setSelection(item);
    this.fireSelectionChange({ selectedItem: item });
  }

  ontouchstart(event: ControlEvent): void {
    const item = this._selectableItemAt(event);
    if (item) event.setMarked();
    item?.$().addClass(PRESSED);
  }

  ontouchmove(): void {
    this.ontouchend();
  }

  ontouchcancel(): void {
    this.ontouchend();
  }

  ontouchend(): void {
    // Searches the children instead of using the event's item, so the look also ends when the
    // finger has moved elsewhere.
    this.$().children(`.${PRESSED}`).removeClass(PRESSED);
  }

  ontap(event: ControlEvent): void {
    this._pick(event);
  }

  onqelenter(event: ControlEvent): void {
    this._pick(event);
  }

  onqelspace(event: ControlEvent): void {
    // Keeps the browser from scrolling the page, even when there is nothing to pick.
    event.preventDefault();
    this._pick(event);
  }

  onqeldown(event: ControlEvent): void {
    moveFocus(event, neighbourOf(this.getSelectableItems(), this._selectableItemAt(event), 1));
  }

  onqelup(event: ControlEvent): void {
    moveFocus(event, neighbourOf(this.getSelectableItems(), this._selectableItemAt(event), -1));
  }

  onqelhome(event: ControlEvent): void {
    // With a separator, a disabled item and an enabled one, in this order, the focus goes to the
    // third.
    moveFocus(event, this.getSelectableItems().at(0));
  }

  onqelend(event: ControlEvent): void {
    moveFocus(event, this.getSelectableItems().at(-1));
  }
}

selection.selectOneItem(SelectList.prototype);

function isSelectable(item: Item): boolean {
  return item.getEnabled() && !isSeparator(item);
}

function moveFocus(event: ControlEvent, item: Optional<Item>): void {
  // The key is claimed even if there is no item to move to.
  claim(event);
  item?.focus();
}
