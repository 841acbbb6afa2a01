import { declareClass, isA, type Optional, published } from "../../base/classes";
import { handleAggregations, type Operation } from "../../base/managed/forwarding";
import { acceptEntry, refuseEntry } from "../../base/managed/refusedEntry";
import type { default as ManagedObject, CloneOptions, LocalIds, PropertyBindingInfo } from "../../base/ManagedObject";
import type { FocusLeaveEvent } from "../../core/FocusHandler";
import Icon from "../../core/icon/Icon";
import IconPool from "../../core/icon/IconPool";
import InvisibleText from "../../core/invisibleText/InvisibleText";
import type Item from "../../core/items/Item";
import { focusReturnsTo } from "../../core/rendering/keptFocus";
import type { AccessibilityState } from "../../core/rendering/RenderManager";
import ResizeHandler from "../../core/ResizeHandler";
import { assert } from "../../kit/assert";
import { keepingSelection } from "../../kit/caret";
import { getCore } from "../../kit/core";
import Device from "../../kit/Device";
import { containsOrEquals } from "../../kit/dom";
import type { ControlEvent } from "../../kit/events";
import { clearDelayedCall, delayedCall, type TimerId } from "../../kit/timers";
import type PropertyBinding from "../../model/PropertyBinding";
import type { DomEvent } from "../../platform/dom";
import type Button from "../button/Button";
import type { InputType } from "../enums";
import type ListBase from "../list/ListBase";
import { libraryText } from "../shared/texts";
import type ColumnListItem from "../table/ColumnListItem";
import type Table from "../table/Table";
import type Toolbar from "../toolbar/Toolbar";
import InputBase, { type TextField } from "./InputBase";
import {
  keepNumberFromWheel,
  messageFor,
  pasteNumber,
  readField,
  typeDecimalComma,
  typeForField,
} from "./nativeNotation";
import { askAfterPause } from "./suggestions/asking";
import { type Choice, dropKeyboardChoice, fireKeyboardChoice } from "./suggestions/choice";
import { cloneWithSuggestions } from "./suggestions/cloning";
import { createSuggestionPopupContent, createSuggestionTable } from "./suggestions/content";
import * as filters from "./suggestions/filters";
import { forwardToTable } from "./suggestions/forwarding";
import { type Direction, moveChoice } from "./suggestions/keyboard";
import * as popups from "./suggestions/popup";
import { refreshListItems } from "./suggestions/refresh";
import * as showAll from "./suggestions/showAll";
import { UNREADABLE } from "./unreadable";

export type { Choice };
export type { RowResult, SuggestionFilter } from "./suggestions/filters";

const PAGE_STEP = 5;
const OPEN_DIALOG = "click.qelMInput";

export default interface Input {
  /** The id of the hidden text that tells screen readers that F4 opens the value help. */
  _sAriaF4LabelId: string;
}

/**
 * A single-line text field that can offer a value help and suggestions. Suggestions open in a popover at the field, or
 * on a phone in a dialog with a field of its own.
 */
@published
export default class Input extends declareClass(InputBase, "qel.m.Input", {
  library: "qel.m",
  properties: {
    /** The kind of field, by which a device picks its soft keyboard. */
    type: { type: "qel.m.InputType", group: "Data", defaultValue: "Text" },
    /** 0 means no limit. */
    maxLength: { type: "int", group: "Behavior", defaultValue: 0 },
    /** @deprecated Has no effect. */
    dateFormat: { type: "string", defaultValue: "YYYY-MM-dd", deprecated: true },
    /** Shows an icon that, like F4, fires `valueHelpRequest`. */
    showValueHelp: { type: "boolean", group: "Behavior", defaultValue: false },
    showSuggestion: { type: "boolean", group: "Behavior", defaultValue: false },
    /** With `showValueHelp`: nothing can be typed, and a tap, Enter or Space asks for the value help. */
    valueHelpOnly: { type: "boolean", group: "Behavior", defaultValue: false },
    /** Whether only the suggestions that fit the typed text are shown. */
    filterSuggests: { type: "boolean", group: "Behavior", defaultValue: true },
    /** The width of the popover, which is never narrower than the field. */
    maxSuggestionWidth: { type: "qel.ui.core.CSSSize", group: "Appearance" },
    /** How many characters it takes for `suggest` to fire. With 0, an empty field fires it when it gets the focus. */
    startSuggestion: { type: "int", group: "Behavior", defaultValue: 1 },
    /** Whether tabular suggestions end with a button that asks for the value help. */
    showTableSuggestionValueHelp: { type: "boolean", group: "Behavior", defaultValue: true },
    /** A text after the field, such as a unit. */
    description: { type: "string" },
    /** The field's share of the width while there is a description. */
    fieldWidth: { type: "qel.ui.core.CSSSize", group: "Appearance", defaultValue: "50%" },
    /** Whether the `value` property, and with it a binding, follows every keystroke. */
    valueLiveUpdate: { type: "boolean", group: "Behavior", defaultValue: false },
  },
  defaultAggregation: "suggestionItems",
  aggregations: {
    /** The items to suggest. If the first is a `ListItem`, each is shown with its additional text. */
    suggestionItems: { type: "qel.ui.core.Item", multiple: true, singularName: "suggestionItem" },
    /** The columns of tabular suggestions. If there are any, `suggestionRows` are shown instead of `suggestionItems`. */
    suggestionColumns: { type: "qel.m.Column", multiple: true, singularName: "suggestionColumn", bindable: true },
    suggestionRows: { type: "qel.m.ColumnListItem", multiple: true, singularName: "suggestionRow", bindable: true },
  },
  events: {
    /** The user has changed the text. It is also passed as `newValue`. */
    liveChange: { parameters: { value: { type: "string" } } },
    /** The user asks for the value help. `fromSuggestions` is true for the button below tabular suggestions. */
    valueHelpRequest: { parameters: { fromSuggestions: { type: "boolean" } } },
    /** The user has paused typing. Now is the time to fill the suggestions. */
    suggest: { parameters: { suggestValue: { type: "string" }, suggestionColumns: { type: "qel.m.ListBase" } } },
    /** The user has chosen a suggestion: an item, or a row of tabular suggestions. */
    suggestionItemSelected: {
      parameters: { selectedItem: { type: "qel.ui.core.Item" }, selectedRow: { type: "qel.m.ColumnListItem" } },
    },
  },
}) {
  static readonly _sAriaF4LabelId = new InvisibleText().setText(libraryText("VALUEHELP_ARIA_F4")).toStatic().getId();
  static readonly _DEFAULTFILTER = filters.filterItem;
  static readonly _DEFAULTFILTER_TABULAR = filters.filterRow;
  static readonly _DEFAULTRESULT_TABULAR = filters.firstTextOf;

  /** Whether suggestions open in a dialog, and whether that fills the screen. */
  declare _bUseDialog: boolean;
  declare _bFullScreen: boolean;
  declare private _inputProxy: (event: ControlEvent) => void;
  private _oValueHelpIcon?: Icon | null;
  /** Whether the last entry was refused because the browser can't read it. The value is still the one before. */
  private _bUnreadable?: boolean;
  private _sPopupResizeHandler?: string | null;

  /** The popover or dialog with the suggestions. It exists while `showSuggestion` is on. */
  _oSuggestionPopup?: popups.SuggestionPopup | null;
  /** What the popup shows: a list, or the table. */
  _oList?: ListBase | null;
  /** Holds the columns and rows, and outlives the popup. */
  _oSuggestionTable?: Table | null;
  /** The dialog's own field. */
  _oPopupInput?: Input | null;
  _oShowMoreButton?: Button | null;
  _oButtonToolbar?: Toolbar | null;
  declare _fnFilter: filters.SuggestionFilter;
  _fnRowResultFilter?: filters.RowResult;
  /** The suggestion that the keys have moved to, or -1. */
  declare _iPopupListSelectedIndex: number;
  /** Whether suggestions may open: the user has typed, and has not left since, nor taken or refused one. @internal */
  _bSuggests?: boolean;
  /** Whether suggestions have been bound since the current `suggest` event began. */
  _bBindingUpdated?: boolean;

  _iSuggestDelay?: TimerId | null;
  _iRefreshListTimeout?: TimerId | null;
  _sOpenTimer?: TimerId | null;
  _sCloseTimer?: TimerId | null;

  override init(): void {
    super.init();
    this._inputProxy = (event) => this._onInput(event);
    this._fnFilter = Input._DEFAULTFILTER;
    this._iPopupListSelectedIndex = -1;
    this._bUseDialog = this._bFullScreen = Device.system.phone;
  }

  override exit(): void {
    super.exit();
    this._deregisterEvents();
    popups.destroySuggestionPopup(this);
    for (const part of [this._oValueHelpIcon, this._oSuggestionTable, this._oButtonToolbar, this._oShowMoreButton]) {
      part?.destroy();
    }
    this._oValueHelpIcon = this._oList = this._oSuggestionTable = this._oButtonToolbar = this._oShowMoreButton = null;
  }

  override onBeforeRendering(): void {
    this._followType();
    super.onBeforeRendering();
    this._deregisterEvents();
  }

  /** Writes `value` into the field again after a change of type, since a field of the former type may have dropped it. */
  private _followType(): void {
    const field = this.getDomRef<HTMLInputElement>("inner");
    const type = this.getType().toLowerCase();
    if (!field || field.getAttribute("type") === type || this._bCheckDomValue) return;
    field.type = type;
    field.value = super.getValue();
  }

  override onAfterRendering(): void {
    super.onAfterRendering();
    this.bindToInputEvent(this._inputProxy);
    const field = this.getDomRef<HTMLInputElement>("inner");
    field?.addEventListener("beforeinput", typeDecimalComma);
    field?.addEventListener("wheel", keepNumberFromWheel, { passive: true });
    if (!this._bFullScreen) {
      this._resizePopup();
      this._sPopupResizeHandler = ResizeHandler.register(this.getDomRef(), () => this._resizePopup());
    }
    if (this._bUseDialog) this.$().on(OPEN_DIALOG, (event: DomEvent) => this._openDialogFrom(event.target));
  }

  _deregisterEvents(): void {
    ResizeHandler.deregister(this._sPopupResizeHandler);
    this._sPopupResizeHandler = null;
    this.$().off(OPEN_DIALOG);
  }

  /**
   * Ignores changes of the suggestion popup, which is rendered whenever it opens. Rendering the field would disturb
   * typing.
   */
  override invalidate(origin?: ManagedObject): void {
    if (!origin || origin !== this._oSuggestionPopup) super.invalidate(origin);
  }

  enhanceAccessibilityState(child: ManagedObject, state: AccessibilityState): void {
    if (child !== this._oSuggestionPopup) return;
    state.labelledby = null;
    state.label = libraryText("INPUT_SUGGESTIONS_LABEL");
  }

  override clone(idSuffix?: string, localIds?: LocalIds, options?: CloneOptions): this {
    return cloneWithSuggestions(this, () => super.clone(idSuffix, localIds, options), localIds, options);
  }

  /**
   * Returns the text in the rendered field, committed or not, and otherwise the `value` property. So it does while the browser
   * can't read what is in a native field.
   */
  override getValue(): string {
    const field = this.getDomRef<TextField>("inner");
    const text = field ? readField(field, this._lastValue) : UNREADABLE;
    return text === UNREADABLE ? super.getValue() : text;
  }

  override _getInputValue(value?: string | number | null): string {
    const field = value == null ? this._getField() : undefined;
    return super._getInputValue(field ? readField(field, this._lastValue) : value);
  }

  /** Commits as any field does. A year that was typed as 26 over 2026 changes no value, but is shown in full again, too. */
  override onChange(event?: DomEvent): boolean | void {
    const isNew = super.onChange(event);
    const [stored, field] = [this._lastValue, this._getField()];
    if (field && field.value !== stored && this._getInputValue() === stored) this.updateDomValue(stored);
    return isNew;
  }

  protected override _refuses(text: string): boolean {
    if (text !== UNREADABLE) return super._refuses(text);
    this._oText.shown = undefined;
    this._bUnreadable = true;
    refuseEntry(this, "value", UNREADABLE, messageFor(this.getType()));
    return true;
  }

  /** After an unreadable entry, the value itself is as good as another. What follows may be unreadable, too. */
  override _hasNewText(): boolean {
    if (!this._bUnreadable) return super._hasNewText();
    return this._bCheckDomValue || this._getInputValue() !== UNREADABLE;
  }

  override _resumeTyping(text: string): void {
    if (text !== UNREADABLE) super._resumeTyping(text);
  }

  override getWidth(): string {
    return super.getWidth() || "100%";
  }

  override setWidth(width: Optional<string>): this {
    return super.setWidth(width || "100%");
  }

  override setType(type: Optional<InputType>): this {
    const former = this.getType();
    super.setType(type);
    if (this.getType() !== former) this._followNotation();
    return this;
  }

  override _bindProperty(name: string, info: PropertyBindingInfo): void {
    keepingSelection(this._getField(), () => {
      super._bindProperty(name, info);
      if (name === "value") this._followNotation();
    });
  }

  /** Has the type of a bound value write and read what the native field holds. */
  private _followNotation(): void {
    const binding = this.getBinding<PropertyBinding>("value");
    const type = binding?.getType();
    const nativeType = type && typeForField(type, this.getType());
    if (!binding || !nativeType || nativeType === type) return;
    binding.setType(nativeType, binding.sInternalType);
    this.updateProperty("value");
  }

  // Typing

  onpaste({ originalEvent }: ControlEvent): void {
    const field = this.getDomRef<HTMLInputElement>("inner");
    const isNumber = field?.type === "number" && this._acceptsInput();
    if (isNumber && originalEvent instanceof ClipboardEvent) pasteNumber(originalEvent, field);
  }

  /** Notes a date that is still incomplete, of which the browser fires no input event. */
  onkeyup(_event?: ControlEvent): void {
    if (this._getInputValue() === UNREADABLE && this._hasNewText()) this._noteShownText();
  }

  _onInput(_event?: ControlEvent): void {
    const text = this._enforceMaxLength();
    dropKeyboardChoice(this);
    this._updateLiveValue(text);
    const value = text === UNREADABLE ? this.getValue() : text;
    this._fireLiveChange(value);
    if (this.getShowSuggestion() && !this._bUseDialog) this._triggerSuggest(value);
  }

  override onValueRevertedByEscape(value: string): void {
    if (this._bUnreadable) {
      // No script can write the refused entry again.
      this._withdrawTypedText();
      this.setValue(super.getValue());
    }
    this._updateLiveValue(value);
    super.onValueRevertedByEscape(value);
  }

  private _updateLiveValue(text: string): void {
    if (!this.getValueLiveUpdate()) return;
    if (text === UNREADABLE) this._withdrawTypedText();
    else this._storeTypedText(text);
  }

  /** Shows the value at once, also in a phone's suggestion dialog, and fires no event. */
  override setValue(value: Optional<string | number>): this {
    const replacesUnreadable = this._bUnreadable && !this._isUpdatedWhileTyping();
    if (replacesUnreadable) this._bUnreadable = false;
    super.setValue(value);
    if (replacesUnreadable && !this._oText.isOpen()) acceptEntry(this, "value");
    this._oPopupInput?.setValue(this.getValue());
    return this;
  }

  override onqelenter(event: ControlEvent): void {
    super.onqelenter(event);
    this._cancelSuggest();
    this._bSuggests = false;
    if (!this._oSuggestionPopup?.isOpen()) return;
    this._fireSuggestionItemSelectedEvent();
    popups.dismiss(this);
  }

  /** Closes the suggestions if they are open, and otherwise reverts the text. */
  override onqelescape(event: ControlEvent): void {
    if (!this._oSuggestionPopup?.isOpen()) return super.onqelescape(event);
    event.setMarked();
    this._bSuggests = false;
    popups.dismiss(this);
  }

  /** Focuses the field and selects its text, by default all. Does nothing on touch devices, where it would call up a menu. */
  _doSelect(start?: number, end?: number): this {
    if (Device.support.touch || !this.getDomRef("inner")) return this;
    this.focus();
    return this.selectText(start ?? 0, end || this.getValue().length);
  }

  // Focus

  override onfocusin(event?: ControlEvent): void {
    super.onfocusin(event);
    this.$().addClass("qelMInputFocused");
    // Asking again when the focus is back from a press in the popover would replace the entry under the pointer.
    const isBack = focusReturnsTo(this.getDomRef()) || this._oSuggestionPopup?.isOpen();
    if (this.getStartSuggestion() === 0 && !this.getValue() && !isBack) this._triggerSuggest("");
  }

  /** Drops the focused look. Committing is left to `onqelfocusleave`, which learns where the focus goes. */
  override onfocusout(_event?: DomEvent): void {
    this.$().removeClass("qelMInputFocused");
    if (!this._bRendering) this.closeValueStateMessage();
  }

  onqelfocusleave(event: FocusLeaveEvent): void {
    const isBackAfterRendering = event.relatedControlId === this.getId() && this._hasFocus();
    if (isBackAfterRendering) return;
    if (this._isInPopup(getCore().byId(event.relatedControlId)?.getFocusDomRef())) {
      if (!this._bUseDialog) this.focus();
      return;
    }
    this._bSuggests = false;
    super.onfocusout(event);
  }

  onmousedown(event: ControlEvent): void {
    if (!this._bUseDialog && this._oSuggestionPopup?.isOpen()) event.stopPropagation();
  }

  override _isPartOfField(node: Element): boolean {
    return super._isPartOfField(node) || this._isInPopup(node);
  }

  /** @internal */
  protected _isInPopup(node: Optional<Element>): boolean {
    return containsOrEquals(this._oSuggestionPopup?.getDomRef(), node);
  }

  // The value help

  /** @internal */
  _hasValueHelp(): boolean {
    return this.getShowValueHelp() && this._acceptsInput();
  }

  /** @internal */
  _isValueHelpOnly(): boolean {
    return this.getValueHelpOnly() && this._hasValueHelp();
  }

  _getValueHelpIcon(): Icon {
    return (this._oValueHelpIcon ??= new Icon(`${this.getId()}__vhi`, { src: IconPool.getIconURI("value-help") })
      .setTooltip(libraryText("VALUEHELP_ICON"))
      .addStyleClass("qelMInputValHelpInner")
      .attachPress(() => this._onValueHelpPress()));
  }

  private _onValueHelpPress(): void {
    // The focus comes back here after the choice. On a touch device this would open the keyboard.
    if (Device.system.desktop) this.focus();
    // With `valueHelpOnly`, the tap itself asks.
    if (!this.getValueHelpOnly()) this.fireValueHelpRequest({ fromSuggestions: false });
  }

  _fireValueHelpRequestForValueHelpOnly(): void {
    if (this._isValueHelpOnly()) this.fireValueHelpRequest({ fromSuggestions: false });
  }

  ontap(_event?: ControlEvent): void {
    this._fireValueHelpRequestForValueHelpOnly();
  }

  onqelselect(_event?: ControlEvent): void {
    this._fireValueHelpRequestForValueHelpOnly();
  }

  onqelshow(event: ControlEvent): void {
    if (!this.getEnabled() || !this.getShowValueHelp()) return;
    this.fireValueHelpRequest({ fromSuggestions: false });
    event.preventDefault();
    event.stopPropagation();
  }

  onqelhide(event: ControlEvent): void {
    this.onqelshow(event);
  }

  // The settings of the suggestions

  override setShowSuggestion(show: Optional<boolean>): this {
    this.setProperty("showSuggestion", show, true);
    this._iPopupListSelectedIndex = -1;
    if (this.getShowSuggestion()) this._lazyInitializeSuggestionPopup();
    else popups.destroySuggestionPopup(this);
    this._updateReadonlyForDialog();
    return this;
  }

  /**
   * Makes the field read-only on a phone while it has suggestions, since the user then types in their dialog.
   * @internal
   */
  protected _updateReadonlyForDialog(): void {
    if (!this._bUseDialog || !this.getEditable() || this._isValueHelpOnly()) return;
    this.$("inner").attr("readonly", this.getShowSuggestion() ? "readonly" : null);
  }

  override setShowTableSuggestionValueHelp(show: Optional<boolean>): this {
    this.setProperty("showTableSuggestionValueHelp", show, true);
    if (this.getShowTableSuggestionValueHelp()) this._addShowMoreButton();
    else this._removeShowMoreButton();
    return this;
  }

  /** Sets the function that decides which items or rows fit the typed text. By default, those that begin with it fit. */
  setFilterFunction(filter?: filters.SuggestionFilter | null): this {
    const isValid = filter == null || typeof filter === "function";
    assert(isValid, `Input.setFilterFunction: first argument fnFilter must be a function on ${this.toString()}`);
    this._fnFilter = filter ?? (isA(this._oList, "qel.m.Table") ? Input._DEFAULTFILTER_TABULAR : Input._DEFAULTFILTER);
    return this;
  }

  /** Sets the function that turns a chosen row into the field's text. By default, its first cell with a text gives it. */
  setRowResultFunction(result?: filters.RowResult | null): this {
    const isValid = result == null || typeof result === "function";
    assert(isValid, `Input.setRowResultFunction: first argument fnFilter must be a function on ${this.toString()}`);
    this._fnRowResultFilter = result ?? Input._DEFAULTRESULT_TABULAR;
    return this;
  }

  // The items and rows. No change of them renders the field.

  override addSuggestionItem(item: Optional<Item>): this {
    this.addAggregation("suggestionItems", item, true);
    return this._onSuggestionAdded();
  }

  override insertSuggestionItem(item: Optional<Item>, index: number): this {
    this.insertAggregation("suggestionItems", item, index, true);
    return this._onSuggestionAdded();
  }

  override removeSuggestionItem(item: Item | string | number): Item | null {
    this._refreshItemsDelayed();
    return this.removeAggregation<Item>("suggestionItems", item, true);
  }

  override removeAllSuggestionItems(): Item[] {
    this._refreshItemsDelayed();
    return this.removeAllAggregation<Item>("suggestionItems", true);
  }

  override destroySuggestionItems(): this {
    this._refreshItemsDelayed();
    return this.destroyAggregation("suggestionItems", true);
  }

  updateSuggestionItems(): this {
    this.updateAggregation("suggestionItems");
    return this._refreshItemsDelayed();
  }

  override addSuggestionRow(row: Optional<ColumnListItem>): this {
    this.addAggregation("suggestionRows", row?.setType("Active"));
    return this._onSuggestionAdded(true);
  }

  override insertSuggestionRow(row: Optional<ColumnListItem>, index: number): this {
    this.insertAggregation("suggestionRows", row?.setType("Active"), index);
    return this._onSuggestionAdded(true);
  }

  override removeSuggestionRow(row: ColumnListItem | string | number): ColumnListItem | null {
    this._refreshItemsDelayed();
    return this.removeAggregation<ColumnListItem>("suggestionRows", row);
  }

  override removeAllSuggestionRows(): ColumnListItem[] {
    this._refreshItemsDelayed();
    return this.removeAllAggregation<ColumnListItem>("suggestionRows");
  }

  override destroySuggestionRows(): this {
    this._refreshItemsDelayed();
    return this.destroyAggregation("suggestionRows");
  }

  private _onSuggestionAdded(tabular?: boolean): this {
    createSuggestionPopupContent(this, tabular);
    return this._refreshItemsDelayed();
  }

  /** Runs a generic aggregation operation: on the suggestion table for columns and rows, and otherwise on the input. */
  _callMethodInManagedObject(operation: Operation, name: string, ...args: unknown[]): unknown {
    if (operation === "bindAggregation" && name.startsWith("suggestion")) {
      createSuggestionPopupContent(this, name !== "suggestionItems");
      this._bBindingUpdated = true;
    }
    return forwardToTable(this, operation, name, args);
  }

  _getSuggestionsTable(): Table {
    return (this._oSuggestionTable ??= createSuggestionTable(this));
  }

  _hasTabularSuggestions(): boolean {
    return this._getSuggestionsTable()._peekAggregation("columns").length > 0;
  }

  // Suggesting

  /** Fires `suggest` once the typing pauses. */
  _triggerSuggest(text?: string | null): void {
    askAfterPause(this, text ?? "");
  }

  /** @internal */
  _cancelSuggest(): void {
    clearDelayedCall(this._iSuggestDelay);
    this._iSuggestDelay = null;
  }

  /** Schedules a refresh of the shown suggestions, once for any number of changes in one turn. */
  _refreshItemsDelayed(): this {
    clearDelayedCall(this._iRefreshListTimeout);
    this._iRefreshListTimeout = delayedCall(0, this, () => refreshListItems(this));
    return this;
  }

  _lazyInitializeSuggestionPopup(): void {
    if (!this._oSuggestionPopup) popups.createSuggestionPopup(this, (id) => new Input(id));
  }

  _resizePopup(): void {
    popups.resize(this);
  }

  _addShowMoreButton(forceTabular?: boolean): void {
    showAll.add(this, forceTabular);
  }

  _removeShowMoreButton(): void {
    showAll.remove(this);
  }

  _getShowMoreButton(): Button {
    return (this._oShowMoreButton ??= showAll.createButton(this));
  }

  _getButtonToolbar(): Toolbar {
    return (this._oButtonToolbar ??= showAll.createToolbar(this._getShowMoreButton()));
  }

  // Choosing

  onqelup(event: ControlEvent): void {
    this._onqelarrowkey(event, "up", 1);
  }

  onqeldown(event: ControlEvent): void {
    this._onqelarrowkey(event, "down", 1);
  }

  onqelpageup(event: ControlEvent): void {
    this._onqelarrowkey(event, "up", PAGE_STEP);
  }

  onqelpagedown(event: ControlEvent): void {
    this._onqelarrowkey(event, "down", PAGE_STEP);
  }

  onqelhome(event: ControlEvent): void {
    if (this._oList) this._onqelarrowkey(event, "up", this._oList._peekAggregation("items").length);
  }

  onqelend(event: ControlEvent): void {
    if (this._oList) this._onqelarrowkey(event, "down", this._oList._peekAggregation("items").length);
  }

  _onqelarrowkey(event: ControlEvent, direction: Direction, step: number): void {
    if (!this._acceptsInput() || !this._oSuggestionPopup?.isOpen() || !this._oList) return;
    event.preventDefault();
    event.stopPropagation();
    // The list may still show what fitted before the last letters.
    if (this._iPopupListSelectedIndex < 0) refreshListItems(this);
    moveChoice(this, this._oList, direction, step);
  }

  _fireSuggestionItemSelectedEvent(): void {
    fireKeyboardChoice(this);
  }

  /** Hook: reports a choice by pointer. Returns the value that a listener has set, if one has. @internal */
  _reportChoice(choice: Choice): string | undefined {
    const before = this.getValue();
    this.fireSuggestionItemSelected(choice);
    return this.getValue() === before ? undefined : this.getValue();
  }

  /** Hook: tells whether the popup stays open for further choices. @internal */
  _staysOpenAfterChoice(): boolean {
    return false;
  }

  // The dialog

  /** @internal */
  protected _openDialogFrom(target: Element): void {
    const takesTyping = this._acceptsInput() && !this._isValueHelpOnly();
    if (takesTyping && target.id !== `${this.getId()}__vhi`) this._oSuggestionPopup?.open();
  }

  /** Hook: copies the placeholder, length limit and text to the dialog's field. @internal */
  _onBeforeDialogOpen(field: Input): void {
    // A native field's notation needs another such field.
    field.setType(this.getType()).setPlaceholder(this.getPlaceholder()).setMaxLength(this.getMaxLength());
    field.setValue(this.getValue());
  }

  /** Fires `suggest` as soon as the dialog is open, however short the text is. @internal */
  _onAfterDialogOpen(field: Input): void {
    const suggestValue = this.getValue();
    field.setValue(suggestValue);
    this.fireSuggest({ suggestValue });
    refreshListItems(this);
  }

  /** Hook: commits the text that was typed in the dialog. @internal */
  _onBeforeDialogClose(field: Input): void {
    this.updateDomValue(field.getValue());
    this._changeProxy();
  }

  /**
   * Hook: treats the field as left unless it has the focus back. Moving the focus into the dialog did not count as
   * leaving.
   * @internal
   */
  _onAfterDialogClose(): void {
    if (!this._hasFocus()) super.onfocusout();
  }
}

Input.prototype._sAriaF4LabelId = Input._sAriaF4LabelId;
handleAggregations(Input.prototype, (input, name, operation) =>
  input._callMethodInManagedObject.bind(input, operation, name),
);
