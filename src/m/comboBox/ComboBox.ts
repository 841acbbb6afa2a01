import { declareClass, type EventOf, type Optional, published, typed } from "../../base/classes";
import { isSetByModel, staysOnRecord, updateModelProperty, withoutWriteBack } from "../../base/managed/valueFlow";
import type { ValueState } from "../../core/enums";
import type { FocusLeaveEvent } from "../../core/FocusHandler";
import type Item from "../../core/items/Item";
import Device from "../../kit/Device";
import { containsOrEquals } from "../../kit/dom";
import type { ControlEvent } from "../../kit/events";
import { KeyCodes } from "../../kit/keyCodes";
import { clearDelayedCall, delayedCall, type TimerId } from "../../kit/timers";
import type { DomEvent } from "../../platform/dom";
import type Dialog from "../dialog/Dialog";
import type { TextFocusInfo } from "../input/InputBase";
import { nearestTo, neighbourOf, PAGE_SIZE, positionOf, resolveItem } from "../shared/itemLookup";
import * as pickers from "../shared/picker";
import * as selection from "../shared/singleSelection";
import type { ItemChoice, SingleSelectionMethods } from "../shared/singleSelection";
import ComboBoxBase from "./ComboBoxBase";
import { fnHandleKeyboardNavigation, selectByUser, showSelectedRow, typeAhead } from "./completion";
import { PRESSED, stateClasses } from "./names";
import { chosenItem, createPickerList } from "./rows";

export interface SelectionOptions {
  suppressInvalidate?: boolean;
  /** The list holds the new selection already. */
  listItemUpdated?: boolean;
}

export default interface ComboBox extends SingleSelectionMethods {}

/**
 * A text field that completes what is typed from a list of items, and also takes any other text. The selection follows
 * each step of the user at once; `value` is committed like that of any field.
 */
@published
export default class ComboBox extends declareClass(ComboBoxBase, "qel.m.ComboBox", {
  library: "qel.m",
  properties: {
    /** The key of the selected item. A key that no item has is held until such an item comes. */
    selectedKey: { type: "string", group: "Data", defaultValue: "" },
    selectedItemId: { type: "string", group: "Misc", defaultValue: "" },
  },
  associations: {
    selectedItem: { type: "qel.ui.core.Item", multiple: false, resolved: true },
  },
  events: {
    /** The user has selected another item, or none. */
    selectionChange: { parameters: { selectedItem: { type: typed<Item | null>("qel.ui.core.Item") } } },
  },
}) {
  /** Whether the next input is completed: not after text was removed. */
  _bDoTypeAhead?: boolean;
  /** The text as of the last selection or held key. While the field still shows it, it follows the selected item. */
  private _sValue?: string;
  /** The focus is on its way from the arrow to the field. */
  bCanNotOpenMessage?: boolean;
  /** The range that `selectText` was last given. */
  textSelectionStart?: number;
  textSelectionEnd?: number;
  /** The item that was selected when the text was last committed or set. */
  private _oCommittedItem?: Item | null;
  private _iTextSelectionTimer?: TimerId;

  /** A free text belongs to the present record, even if only the key is bound. */
  protected override _getOtherValues(): readonly string[] {
    return ["selectedKey"];
  }

  override exit(): void {
    clearDelayedCall(this._iTextSelectionTimer);
    super.exit();
  }

  override onBeforeRendering(): void {
    super.onBeforeRendering();
    this.synchronizeSelection();
    this._fillList(this.getItems());
  }

  override onAfterRendering(): void {
    super.onAfterRendering();
    if (!pickers.isPickerShown(this)) return;
    this._announceList();
    this._announceSelectedRow();
  }

  override clone(...args: Parameters<ComboBoxBase["clone"]>): this {
    const clone = super.clone(...args);
    selection.copySelection(this, clone);
    // Applying the selection has replaced a text that is no item's.
    if (!this.isBound("value")) clone.setValue(this.getProperty<string>("value"));
    clone._sValue = this._sValue;
    return clone;
  }

  override setValue(value: Optional<string | number>): this {
    this._oCommittedItem = this.getSelectedItem();
    return super.setValue(value);
  }

  override setValueState(state: Optional<ValueState>): this {
    const before = this.getValueState();
    super.setValueState(state);
    this.$().removeClass(stateClasses(before)).addClass(stateClasses(this.getValueState()));
    return this;
  }

  override selectText(start: number, end: number): this {
    this.textSelectionStart = start;
    this.textSelectionEnd = end;
    return super.selectText(start, end);
  }

  private _putCaretAtEnd(): void {
    const { length } = this.getValue();
    this.selectText(length, length);
  }

  /** Runs `select` on a desktop, after the browser has placed the caret for the current event. */
  private _selectTextLaterOnDesktop(select: () => void): void {
    clearDelayedCall(this._iTextSelectionTimer);
    if (Device.system.desktop) this._iTextSelectionTimer = delayedCall(0, this, select);
  }

  // Selection

  /** Returns null, since a combo box may be without a selection. */
  getDefaultSelectedItem(): Item | null {
    return null;
  }

  /** What the user is typing for the same record outlasts the news, and replaces them in the end. @internal */
  _isChoosing(): boolean {
    return this._oText.isTyped() && !this._oText.isStray();
  }

  /** @internal */
  _applyChoice(choice: ItemChoice): void {
    const isRepeated = !choice && !this.getSelectedKey() && isSetByModel(this, "selectedKey") && staysOnRecord(this);
    // A free text belongs to the record that still has no key, and goes when another one comes.
    if (isRepeated) return this._oText.hold();
    this._oText.close();
    this.setSelection(choice ?? this.getDefaultSelectedItem(), { suppressInvalidate: true });
    const item = this.getSelectedItem();
    // A record without a key may well have a text.
    if (!item && isSetByModel(this, "value")) this.updateProperty("value");
    else this.setValue(item?.getText());
  }

  /** Commits the choice along with the text, since the model may have got another key while the user was typing. */
  override onChange(event?: DomEvent): boolean | void {
    if (this._acceptsInput() && this._isChoosing()) {
      // A chosen item that is not on offer any more has left its key.
      const key = this.getSelectedItem()?.getKey() ?? this.getSelectedKey();
      updateModelProperty(this, "selectedKey", key, key);
    }
    const hasChanged = super.onChange(event);
    if (!this._hasNewText()) this._oText.settle();
    return hasChanged;
  }

  /** Completes the typed text. The next key may go on otherwise, so it counts as typed even if it is the committed one. @internal */
  _complete(text: string): void {
    this.updateDomValue(text);
    this._oText.open();
  }

  /** @internal */
  _onKeyHeld(): void {
    this._sValue = this.getValue();
    this._oList?.getSelectedItem()?.setSelected(false);
  }

  /** Selects an item, or none, and leaves the text in the field as it is. */
  setSelection(choice: ItemChoice, { suppressInvalidate, listItemUpdated }: SelectionOptions = {}): void {
    selection.storeSelection(this, choice, suppressInvalidate);
    this._sValue = this.getSelectedItem()?.getText();
    this._announceSelectedRow();
    if (listItemUpdated) return;

    const listItem = this.getListItem(resolveItem(choice)) ?? this.getListItem(this.getDefaultSelectedItem());
    if (listItem?.getParent() === this._oList) this._oList?.setSelectedItem(listItem, true);
    else this._oList?.getSelectedItem()?.setSelected(false);
  }

  /** Selects the item of a held key. Shows the selected item's text, unless the field's has been changed meanwhile. */
  synchronizeSelection(): void {
    const item = this.isSelectionSynchronized() ? this.getSelectedItem() : selection.resolveHeldKey(this);
    const shown = this.getValue();
    if (shown !== this._sValue || !(item || this._showsTextOfLostItem())) return;
    this._sValue = item?.getText() ?? "";
    if (this._sValue !== shown) withoutWriteBack(this, "value", () => this.setValue(this._sValue));
  }

  /** Tells whether the text came only from a bound key's item, and not from a model or from typing that is still going on. */
  private _showsTextOfLostItem(): boolean {
    return this.isBound("selectedKey") && !this.isBound("value") && this.getValue() === this.getProperty("value");
  }

  /** Removes an item. If it was selected, the selection is cleared but its text stays in the field. */
  override removeItem(which: Item | string | number): Item | null {
    const item = super.removeItem(which);
    const value = this.getValue();
    if (!this.hasContent()) {
      this.clearSelection();
    } else if (this.isItemSelected(item)) {
      this.setSelection(null);
      this.setValue(value);
    }
    return item;
  }

  // The list

  override createList(): void {
    this._oList = createPickerList({ mode: "SingleSelectMaster" });
    this._oList.attachSelectionChange(this.onSelectionChange, this).attachItemPress(this.onItemPress, this);
  }

  isFiltered(): boolean {
    return this.getVisibleItems().length !== this.getItems().length;
  }

  onSelectionChange(event: EventOf<"qel.m.ListBase", "selectionChange">): void {
    const item = this._acceptsInput() && chosenItem(this, event.getParameter("listItem"));
    if (!item) return;
    this.updateDomValue(item.getText());
    this.setSelection(item, { suppressInvalidate: true, listItemUpdated: true });
    this.fireSelectionChange({ selectedItem: this.getSelectedItem() });
    this._selectTextLaterOnDesktop(() => this._putCaretAtEnd());
  }

  onItemPress(): void {
    this.close();
  }

  private _announceList(): void {
    this.$("inner").attr("aria-owns", this._oList?.getId() ?? null);
  }

  private _announceSelectedRow(): void {
    const row = this.isOpen() ? this.getListItem(this.getSelectedItem())?.getDomRef() : null;
    this.$("inner").attr("aria-activedescendant", row?.id ?? null);
  }

  // The picker

  override _createDialog(): Dialog {
    const dialog = super._createDialog();
    pickers.headerFieldOf(dialog)?.setValue(this.getSelectedItem()?.getText());
    return dialog;
  }

  override onBeforeRenderingPicker(): void {
    pickers.callTypeHook(this, "onBeforeRendering");
  }

  override onAfterRenderingPicker(): void {
    pickers.callTypeHook(this, "onAfterRendering");
  }

  onAfterRenderingPopover(): void {
    pickers.alignPopover(pickers.popoverOf(this));
  }

  override onBeforeOpen(): void {
    this.addStyleClass(PRESSED);
    this._announceList();
    this.addContent();
    pickers.callTypeHook(this, "onBeforeOpen");
  }

  onBeforeOpenPopover(): void {
    this._matchPopoverWidth();
  }

  onBeforeOpenDialog(): void {
    pickers.headerFieldOf(pickers.pickerOf(this))?.setValue(this.getSelectedItem()?.getText());
  }

  override onAfterOpen(): void {
    this.$("inner").attr("aria-expanded", "true");
    this._announceSelectedRow();
    this.closeValueStateMessage();
    showSelectedRow(this);
  }

  override onBeforeClose(): void {
    this.$("inner").removeAttr("aria-owns aria-activedescendant");
    this.removeStyleClass(PRESSED);
  }

  /** Clears the filter, only now so that the list does not change while it can be seen. */
  override onAfterClose(): void {
    this.$("inner").attr("aria-expanded", "false");
    if (!pickers.isReopening(this)) this.clearFilter();
    if (this._hasFocus()) this.openValueStateMessage();
    else this._commitChoiceByFinger();
  }

  /** Commits a chosen text away from the desktop, where the field does not get the focus back and so is never left. */
  private _commitChoiceByFinger(): void {
    if (!Device.system.desktop) this.onChange();
  }

  // Keys

  override onkeydown(event: ControlEvent): void {
    super.onkeydown(event);
    if (!this._claim(event)) return;
    this._bDoTypeAhead = event.which !== KeyCodes.BACKSPACE && event.which !== KeyCodes.DELETE;
  }

  override oncut(event?: ControlEvent): void {
    super.oncut(event);
    this._bDoTypeAhead = false;
  }

  override oninput(event?: ControlEvent): void {
    super.oninput(event);
    clearDelayedCall(this._iTextSelectionTimer);
    // Some browsers send input events to read-only fields.
    if (this.getEditable()) typeAhead(this);
  }

  /** Brings the selection back in line with the restored text. A bound key is what the model has without the typing. */
  override onValueRevertedByEscape(value: string): void {
    if (this.isBound("selectedKey")) {
      const before = this.getSelectedItem();
      this._oText.withdrawUnfinished();
      for (const name of ["selectedKey", "value"]) this.updateProperty(name);
      const selectedItem = this.getSelectedItem();
      if (selectedItem !== before) this.fireSelectionChange({ selectedItem });
    } else {
      const matches = this.getItems().filter((item) => item.getText() === value);
      selectByUser(this, matches.find((item) => item === this._oCommittedItem) ?? matches.at(0) ?? null);
    }
    super.onValueRevertedByEscape(value);
  }

  override onqelenter(event: ControlEvent): void {
    super.onqelenter(event);
    event.setMarked();
    if (this._acceptsInput()) this._putCaretAtEnd();
    if (this.isOpen()) this.close();
  }

  private _navigate(event: ControlEvent, findTarget: (items: Item[]) => Item | null | undefined): void {
    if (!this._claim(event)) return;
    event.preventDefault();
    fnHandleKeyboardNavigation(this, findTarget(this.getSelectableItems()));
  }

  onqeldown(event: ControlEvent): void {
    this._navigate(event, (items) => neighbourOf(items, this.getSelectedItem(), 1));
  }

  onqelup(event: ControlEvent): void {
    this._navigate(event, (items) => neighbourOf(items, this.getSelectedItem(), -1));
  }

  onqelhome(event: ControlEvent): void {
    this._navigate(event, (items) => items.at(0));
  }

  onqelend(event: ControlEvent): void {
    this._navigate(event, (items) => this.findLastEnabledItem(items));
  }

  onqelpagedown(event: ControlEvent): void {
    this._navigate(event, (items) => nearestTo(items, positionOf(items, this.getSelectedItem()) + PAGE_SIZE));
  }

  onqelpageup(event: ControlEvent): void {
    this._navigate(event, (items) => nearestTo(items, positionOf(items, this.getSelectedItem()) - PAGE_SIZE));
  }

  // Focus

  override _isPartOfField(node: Element): boolean {
    return [this, this.getPicker()].some((part) => containsOrEquals(part?.getDomRef(), node));
  }

  override onfocusin(event: ControlEvent): void {
    this.$().addClass("qelMComboBoxFocused");
    if (this.isOpenArea(event.target)) {
      this.bCanNotOpenMessage = true;
      if (Device.system.desktop) this.focus();
      return;
    }
    this._watchOutsideTaps();
    this._selectTextLaterOnDesktop(() => this._selectAllIfFocused());
    if (!this.isOpen() && !this.bCanNotOpenMessage) this.openValueStateMessage();
    this.bCanNotOpenMessage = false;
  }

  /** Restores focus and caret after a rendering, without selecting the whole text as a new visit does. */
  override applyFocusInfo(info: Partial<TextFocusInfo>): this {
    super.applyFocusInfo(info);
    clearDelayedCall(this._iTextSelectionTimer);
    return this;
  }

  private _selectAllIfFocused(): void {
    if (this._hasFocus()) this.selectText(0, this.getValue().length);
  }

  onqelfocusleave(event: FocusLeaveEvent): void {
    if (event.relatedControlId !== this.getId()) this.$().removeClass("qelMComboBoxFocused");
    pickers.keepFocusInField(this, event);
  }
}

selection.selectOneItem(ComboBox.prototype);
