import { declareClass, isA, type Optional, published } from "../../base/classes";
import { showsItem } from "../../base/managed/atWork";
import type Item from "../../core/items/Item";
import { getCore } from "../../kit/core";
import type { ControlEvent } from "../../kit/events";
import type Dialog from "../dialog/Dialog";
import InputBase, { type TextField } from "../input/InputBase";
import type ListItemBase from "../list/items/ListItemBase";
import StandardListItem from "../list/items/StandardListItem";
import type List from "../list/List";
import type Popover from "../popover/Popover";
import { firstWithKey, lastEnabled } from "../shared/itemLookup";
import * as pickers from "../shared/picker";
import { type Picker, pickerOf, type PickerPopover, type PickerType } from "../shared/picker";
import { ownPicker, type PickerMethods } from "../shared/pickerOwner";
import { toRem } from "../shared/sizes";
import { showOnly } from "../shared/standIns";
import { LIST_ITEM_KEY, PRESSED } from "./names";

export default interface ComboBoxBase extends PickerMethods {}

/**
 * A text field with an arrow that opens a list of its items. Each rendering mirrors the items into that list. A
 * subclass makes the list and owns the selection.
 */
@published
export default class ComboBoxBase extends declareClass(InputBase, "qel.m.ComboBoxBase", {
  abstract: true,
  library: "qel.m",
  properties: {
    maxWidth: { type: "qel.ui.core.CSSSize", group: "Dimension", defaultValue: "100%" },
  },
  defaultAggregation: "items",
  aggregations: {
    items: { type: "qel.ui.core.Item", multiple: true, singularName: "item", bindable: true },
    picker: { type: "qel.ui.core.Control", multiple: false, visibility: "hidden" },
  },
}) {
  /** The picker's list, with a row for each item. Null once the control is destroyed. */
  declare _oList: List | null;

  override init(): void {
    super.init();
    this.setPickerType("Popover");
    this.createList();
  }

  override exit(): void {
    super.exit();
    this._oList?.destroy();
    this._oList = null;
  }

  override onAfterRendering(): void {
    super.onAfterRendering();
    if (!this.isOpen()) return;
    // Its rows have followed the items without being rendered.
    this._oList?.rerender();
  }

  /** Clones the control, and unlinks the cloned items from the rows of the original. */
  override clone(...args: Parameters<InputBase["clone"]>): this {
    const clone = super.clone(...args);
    for (const item of clone.getItems()) item.data(LIST_ITEM_KEY, null);
    return clone;
  }

  /** Returns the text in the field, committed or not. */
  override getValue(): string {
    return this.getDomRef<TextField>("inner")?.value ?? super.getValue();
  }

  // Items

  getItemByKey(key: string): Item | null {
    return firstWithKey(this._peekAggregation<Item>("items"), key);
  }

  /** Returns the items that the typed text has not filtered out. */
  getVisibleItems(): Item[] {
    return this.getItems().filter((item) => this.getListItem(item)?.getVisible());
  }

  getSelectableItems(): Item[] {
    return this.getVisibleItems().filter((item) => item.getEnabled());
  }

  findLastEnabledItem(items = this.getItems()): Item | null {
    return lastEnabled(items);
  }

  /** Hook: tells whether the item is part of the selection. */
  isItemSelected(_item: Optional<Item>): boolean {
    return false;
  }

  override removeItem(which: Item | string | number): Item | null {
    const item = this.removeAggregation<Item>("items", which);
    this.getListItem(item)?.destroy();
    item?.data(LIST_ITEM_KEY, null);
    return item;
  }

  clearFilter(): void {
    for (const item of this.getItems()) this.getListItem(item)?.setVisible(true);
  }

  // The list

  /** Hook: sets `_oList`. */
  createList(): void {
    this._oList = null;
  }

  getList(): List | null {
    return this._oList;
  }

  getListItem(item: Optional<Item>): StandardListItem | null {
    const listItem = item?.data(LIST_ITEM_KEY);
    return isA(listItem, "qel.m.StandardListItem") ? listItem : null;
  }

  _findMappedItem(listItem: ListItemBase | null, items = this.getItems()): Item | null {
    return items.find((item) => listItem && this.getListItem(item) === listItem) ?? null;
  }

  /** Returns the item's row with its present settings. A filter that has hidden the row outlives a rendering. */
  _mapItemToListItem(item: Optional<Item>): StandardListItem | null {
    if (!item) return null;
    const enabled = item.getEnabled();
    return this._provideListItem(item)
      .toggleStyleClass("qelMComboBoxBaseItemEnabled", enabled)
      .toggleStyleClass("qelMComboBoxBaseItemDisabled", !enabled)
      .setType(enabled ? "Active" : "Inactive");
  }

  /** @internal */
  protected _provideListItem(item: Item): StandardListItem {
    const former = this.getListItem(item);
    const listItem = former && former.getParent() === this._oList ? former : this._createListItem(item);
    listItem.setTitle(item.getText()).setTooltip(item.getTooltip_Text());
    return listItem.toggleStyleClass("qelMComboBoxBaseItemSelected", this.isItemSelected(item));
  }

  /** @internal */
  protected _createListItem(item: Item): StandardListItem {
    const id = `${this.getId()}-row-${item.getId()}`;
    getCore().byId(id)?.destroy();
    const listItem = new StandardListItem(id, { type: "Active" }).addStyleClass("qelMComboBoxBaseItem");
    item.data(LIST_ITEM_KEY, listItem);
    showsItem(listItem, item);
    return listItem;
  }

  /** Lists the items' rows. */
  _fillList(items: Optional<Item[]>): void {
    const list = this._oList;
    if (!list) return;
    const selected = new Set(items?.filter((item) => this.isItemSelected(item)));
    const rows = new Map(items?.map((item) => [item, this._mapItemToListItem(item)!]));
    showOnly(list, "items", [...rows.values()]);
    for (const [item, row] of rows)
      if (row.getSelected() !== selected.has(item)) list.setSelectedItem(row, selected.has(item));
  }

  _clearList(): void {
    this._oList?.destroyAggregation("items", true);
  }

  scrollToItem(listItem: Optional<ListItemBase>): void {
    pickers.scrollToEntry(pickerOf(this), listItem);
  }

  // The picker

  createPicker(type: PickerType): Picker {
    return pickerOf(this) ?? pickers.buildPicker(this, type, "qelMComboBoxBasePicker", this._oList);
  }

  _createPopover(): PickerPopover {
    return this._decoratePopover(pickers.createPopover(this));
  }

  /** Docks the popover at the same node as the value state message. */
  _decoratePopover(popover: Popover): PickerPopover {
    const clearStyles = popover._clearCSSStyles.bind(popover);
    // Each positioning starts with this, and the field may have got another width.
    popover._clearCSSStyles = () => {
      if (popover.getContentWidth()) this._matchPopoverWidth();
      clearStyles();
    };
    return pickers.decoratePopover(popover, () => this.getDomRefForValueStateMessage());
  }

  _createDialog(): Dialog {
    return pickers.createDialog("qelMComboBoxBase");
  }

  /** @internal */
  protected _matchPopoverWidth(): void {
    const width = this.$().outerWidth();
    // The popover applies it whenever it is placed.
    if (width !== undefined) pickerOf(this)?.setProperty("contentWidth", toRem(width), true);
  }

  onBeforeRenderingPicker(): void {}

  onAfterRenderingPicker(): void {}

  onBeforeOpen(): void {}

  onAfterOpen(): void {}

  onBeforeClose(): void {}

  onAfterClose(): void {}

  // Opening and closing by the user

  /** Returns the arrow, at which a tap opens and closes the list. */
  getOpenArea(): HTMLElement | null {
    return this.getDomRef("arrow");
  }

  /** Marks the event as handled, unless the control is disabled or read-only. Tells whether it did. @internal */
  protected _claim(event: ControlEvent): boolean {
    if (!this._acceptsInput()) return false;
    event.setMarked();
    return true;
  }

  override ontouchstart(event: ControlEvent): void {
    if (this._claim(event) && this.isOpenArea(event.target)) this.addStyleClass(PRESSED);
  }

  ontouchend(event: ControlEvent): void {
    if (this._claim(event)) pickers.endPress(this, event.target, PRESSED);
  }

  /** Ends the pressed look when the touch turns into scrolling. */
  ontouchcancel(event: ControlEvent): void {
    this.ontouchend(event);
  }

  ontap(event: ControlEvent): void {
    if (this._claim(event)) pickers.toggleByTap(this, event.target, PRESSED);
  }

  onqelshow(event: ControlEvent): void {
    if (!this._claim(event)) return;
    event.preventDefault();
    if (this.isOpen()) return void this.close();
    this.selectText(0, this.getValue().length);
    if (this.hasContent()) this.open();
  }

  onqelhide(event: ControlEvent): void {
    if (!this.isOpen() || !this._claim(event)) return;
    event.preventDefault();
    this.close();
  }

  override onqelescape(event: ControlEvent): void {
    super.onqelescape(event);
    this.onqelhide(event);
  }
}

ownPicker(ComboBoxBase.prototype);
