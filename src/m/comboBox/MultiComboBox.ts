import { declareClass, type EventOf, isA, type Optional, published, typed } from "../../base/classes";
import { invalidateUnlessSuppressed, withSuppression } from "../../base/managed/tree";
import { isSetByModel } from "../../base/managed/valueFlow";
import type { EventDelegate } from "../../core/Element";
import type { FocusLeaveEvent } from "../../core/FocusHandler";
import type Item from "../../core/items/Item";
import ResizeHandler from "../../core/ResizeHandler";
import { containsOrEquals } from "../../kit/dom";
import type { ControlEvent } from "../../kit/events";
import { log } from "../../kit/log";
import type { DomEvent } from "../../platform/dom";
import type ListItemBase from "../list/items/ListItemBase";
import type StandardListItem from "../list/items/StandardListItem";
import { noteFocusedRow } from "../list/rowGap";
import { isItem, neighbourOf, resolveItem } from "../shared/itemLookup";
import * as pickers from "../shared/picker";
import { isSelectAll } from "../token/selectAll";
import type Token from "../token/Token";
import type Tokenizer from "../token/Tokenizer";
import ComboBoxBase from "./ComboBoxBase";
import * as rowChoice from "./multi/rowChoice";
import { createEnterDelegate, createLeavingDelegate } from "./multi/rowKeys";
import { SelectedItems } from "./multi/selectedItems";
import * as selectedKeys from "./multi/selectedKeys";
import * as tokens from "./multi/tokens";
import * as typing from "./multi/typing";
import { DATA_PREFIX, PRESSED, TOKEN_KEY } from "./names";
import { createPickerList } from "./rows";

export interface SelectionOptions {
  /** The item to select or deselect. Without one, nothing happens. */
  item: Item | null;
  id: string;
  /** Becomes the token's key. */
  key: string;
  fireChangeEvent?: boolean;
  /** While the picker is open, `selectionFinish` waits for it to close. */
  fireFinishEvent?: boolean;
  suppressInvalidate?: boolean;
  /** The item's row shows the new state already. */
  listItemUpdated?: boolean;
  /** The item's token has left the tokenizer already. */
  tokenUpdated?: boolean;
}

type FlaggedItem = Item & { _bSelectable?: boolean };

const NO_ITEMS_WARNING =
  'Warning: setSelectedItems() "aItems" has to be an array of qel.ui.core.Item instances or an array of valid qel.ui.core.Item Ids';
const FOCUSED = "qelMMultiComboBoxFocused";

/**
 * A text field for selecting any number of items, each of which shows as a token. It refuses text that no item begins
 * with.
 */
@published
export default class MultiComboBox extends declareClass(ComboBoxBase, "qel.m.MultiComboBox", {
  library: "qel.m",
  properties: {
    /**
     * The keys of the selected items. A key that no item has is pending until one comes: the getter includes it, and a
     * bound record keeps it.
     */
    selectedKeys: { type: "string[]", group: "Data", defaultValue: null },
  },
  associations: {
    /** The selected items, in the order of their selection. */
    selectedItems: { type: "qel.ui.core.Item", multiple: true, singularName: "selectedItem", resolved: true },
  },
  events: {
    /** The user has selected or deselected an item. */
    selectionChange: { parameters: { changedItem: { type: "qel.ui.core.Item" }, selected: { type: "boolean" } } },
    /** The picker has closed, or the user has changed the selection while it was closed. */
    selectionFinish: { parameters: { selectedItems: { type: typed<Item[]>("qel.ui.core.Item[]") } } },
  },
}) {
  /** The row with a token for each selected item. Null once the control is destroyed. */
  declare _oTokenizer: Tokenizer | null;
  /** @internal */
  declare _oSelection: SelectedItems;
  /** The pending keys. */
  declare _aCustomerKeys: string[];
  /** The item whose text Down or Up has last put into the field. */
  _oTraversalItem?: Item | null;
  /** The text and caret after the last key, to which a refused input returns. */
  _sOldValue?: string;
  _iOldCursorPos?: number;
  /** The text by which the list was last filtered. */
  _sOldInput?: string;
  private _oListItemEnterEventDelegate?: EventDelegate;
  private _sResizeHandlerId?: string | null;

  override init(): void {
    super.init();
    this.setPickerType(pickers.pickerTypeOfDevice());
    this._oTokenizer = this._createTokenizer();
    this._oSelection = new SelectedItems(this);
    this._aCustomerKeys = [];
  }

  override exit(): void {
    super.exit();
    ResizeHandler.deregister(this._sResizeHandlerId);
    this._oTokenizer?.destroy();
    this._oTokenizer = null;
  }

  override onBeforeRendering(): void {
    super.onBeforeRendering();
    ResizeHandler.deregister(this._sResizeHandlerId);
    const filter = (this.getValue() || this._isListInSuggestMode()) && this._sOldInput;
    withSuppression(this, true, () => {
      this._synchronizeSelectedItemAndKey(this.getItems());
      this._clearTokenizer();
      this._fillList(this.getItems());
      if (filter && this.isOpen()) typing.filterRows(this, this.getItems(), filter);
      this.setEditable(this.getEditable());
    });
    tokens.markPresence(this);
  }

  override onAfterRendering(): void {
    super.onAfterRendering();
    this._sResizeHandlerId = ResizeHandler.register(this.getDomRef(), () => this._setContainerSizes());
    this._setContainerSizes();
  }

  override clone(...args: Parameters<ComboBoxBase["clone"]>): this {
    const clone = super.clone(...args);
    if (!this.isBound("selectedKeys"))
      clone._aCustomerKeys = selectedKeys.unselectedAmong(clone, this.getSelectedKeys());
    return clone;
  }

  override getWidth(): string {
    return super.getWidth() || "100%";
  }

  override setEditable(editable: Optional<boolean>): this {
    super.setEditable(editable);
    this._oTokenizer?.setEditable(this.getEditable());
    return this;
  }

  override getDomRefForValueStateMessage(): HTMLElement | null {
    return this.getDomRef("border");
  }

  // The two steps behind every change of the selection

  /** Returns the options for selecting or deselecting an item without rendering the control again. @internal */
  _optionsFor(item: Item | null, options?: Partial<SelectionOptions>): SelectionOptions {
    return { item, id: item?.getId() ?? "", key: item?.getKey() ?? "", suppressInvalidate: true, ...options };
  }

  /** Selects an item. Clears the typed text too, unless the selection comes from a model. */
  setSelection(options: SelectionOptions): void {
    const { item } = options;
    if (!item || this.isItemSelected(item)) return;
    this._oSelection.add(item, options.suppressInvalidate);
    if (!options.listItemUpdated) this._selectRow(item, true);
    tokens.addToken(this, item, options.key);
    tokens.markPresence(this);
    if (!isSetByModel(this, "selectedKeys")) typing.clearText(this);
    this._reportSelection(item, true, options);
  }

  removeSelection(options: SelectionOptions): void {
    const { item } = options;
    if (!item || !this.isItemSelected(item)) return;
    this._oSelection.remove(item, options.suppressInvalidate);
    if (!options.listItemUpdated) this._selectRow(item, false);
    tokens.dropToken(this, item, options.tokenUpdated);
    tokens.markPresence(this);
    this._reportSelection(item, false, options);
  }

  private _selectRow(item: Item, selected: boolean): void {
    const listItem = this.getListItem(item);
    if (listItem?.getParent() === this._oList) this._oList?.setSelectedItem(listItem, selected);
  }

  private _reportSelection(changedItem: Item, selected: boolean, options: SelectionOptions): void {
    if (options.fireChangeEvent) this.fireSelectionChange({ changedItem, selected });
    if (options.fireFinishEvent && !this.isOpen()) this.fireSelectionFinish({ selectedItems: this.getSelectedItems() });
  }

  // Selecting by program, which fires nothing

  override getSelectedItems(): Item[] {
    return this._oSelection.list();
  }

  override isItemSelected(item: Optional<Item>): boolean {
    return isItem(item) && this._oSelection.has(item);
  }

  _getLastSelectedItem(): Item | null {
    return this.getSelectedItems().at(-1) ?? null;
  }

  setSelectedItems(items: readonly (Item | string)[] | null | undefined): this {
    this._oSelection.inBatch(() => {
      this.removeAllSelectedItems();
      if (items && !Array.isArray(items)) return log.warning(NO_ITEMS_WARNING);
      for (const item of items ?? []) {
        if (isItem(item) || typeof item === "string") this.addSelectedItem(item);
        else log.warning(NO_ITEMS_WARNING);
      }
    });
    return this;
  }

  override addSelectedItem(item: Optional<Item | string>): this {
    this.setSelection(this._optionsFor(resolveItem(item)));
    return this;
  }

  override removeSelectedItem(which: Optional<Item | string | number>): Item | null {
    const item = resolveItem(typeof which === "number" ? this.getSelectedItems()[which] : which);
    if (!this.isItemSelected(item)) return null;
    this.removeSelection(this._optionsFor(item));
    return item;
  }

  override removeAllSelectedItems(): string[] {
    const ids = this.getAssociation("selectedItems", []);
    return this._oSelection.inBatch(() => ids.filter((id) => this.removeSelectedItem(id)));
  }

  clearSelection(): void {
    this.removeAllSelectedItems();
  }

  getKeys(items: readonly Item[]): string[] {
    return items.map((item) => item.getKey());
  }

  override getSelectedKeys(): string[] {
    return [...this.getKeys(this.getSelectedItems()), ...this._aCustomerKeys];
  }

  override setSelectedKeys(keys: readonly string[] | string | null | undefined): this {
    // A rendering puts the tokens in the order of the items, as if the keys had been there from the start.
    if (isSetByModel(this, "selectedKeys")) invalidateUnlessSuppressed(this);
    return this._oSelection.inBatch(() => {
      this.removeAllSelectedItems();
      this._aCustomerKeys = [];
      return this.addSelectedKeys(keys);
    });
  }

  protected override _getTargets(): readonly string[] {
    return ["selectedKeys"];
  }

  /** Also closes the list, which offers what the text has left of the items. */
  protected override _dropStrayText(): boolean {
    if (!super._dropStrayText()) return false;
    this._sOldValue = "";
    this.close();
    return true;
  }

  addSelectedKeys(keys: readonly string[] | string | null | undefined): this {
    selectedKeys.add(this, [this.validateProperty("selectedKeys", keys) ?? []].flat());
    return this;
  }

  /** Deselects the keys, pending ones too. Returns their items, whether or not those were selected. */
  removeSelectedKeys(keys: readonly string[] | null | undefined): Item[] {
    return Array.isArray(keys) ? selectedKeys.remove(this, keys) : [];
  }

  _synchronizeSelectedItemAndKey(items: Item[]): void {
    selectedKeys.resolvePending(this, items);
  }

  // Items

  override removeItem(which: Item | string | number): Item | null {
    const item = super.removeItem(which);
    this.removeSelection(this._optionsFor(item, { listItemUpdated: true }));
    return item;
  }

  override removeAllItems(): Item[] {
    const items = super.removeAllItems();
    this.removeAllSelectedItems();
    this._oList?.destroyItems();
    return items;
  }

  override destroyItems(): this {
    for (const item of this.getItems()) {
      this.getListItem(item)?.destroy();
      tokens.dropToken(this, item);
    }
    return super.destroyItems();
  }

  /** Makes the bound items anew. They get their ids by position, so the selection is carried over by key. */
  updateItems(): void {
    if (this._oList) noteFocusedRow(this._oList);
    this._oSelection.carryOver(() => this.updateAggregation("items"));
  }

  getSelectable(item: FlaggedItem): boolean | undefined {
    return item._bSelectable;
  }

  /** Shows or hides the item's row and token, until the next rendering. */
  setSelectable(item: FlaggedItem, selectable: boolean): void {
    if (item.getParent() !== this) return;
    item._bSelectable = selectable;
    this.getListItem(item)?.setVisible(selectable);
    this._getTokenByItem(item)?.setVisible(selectable);
  }

  /** Tells whether the unfiltered list shows the item. @internal */
  _isOffered(item: Item): boolean {
    return item.getEnabled() && this.getSelectable(item) !== false;
  }

  _getItemsStartingText(text: string): Item[] {
    return this.getItems().filter((item) => this._isOffered(item) && typing.beginsWith(item, text));
  }

  _getUnselectedItems(): Item[] {
    const selected = new Set(this.getSelectedItems());
    return this.getSelectableItems().filter((item) => !selected.has(item));
  }

  _getNextUnselectedItemOf(item: Item): Item | null {
    const items = this._getUnselectedItems();
    return items.includes(item) ? neighbourOf(items, item, 1) : null;
  }

  _getPreviousUnselectedItemOf(item: Item): Item | null {
    return neighbourOf(this._getUnselectedItems(), item, -1);
  }

  _getItemBy(value: object, name: "ListItem" | "Token"): Item | null {
    return this.getItems().find((item) => item.data(DATA_PREFIX + name) === value) ?? null;
  }

  _getItemByListItem(listItem: ListItemBase): Item | null {
    return this._getItemBy(listItem, "ListItem");
  }

  _getItemByToken(token: Token): Item | null {
    return this._getItemBy(token, "Token");
  }

  // Tokens

  _createTokenizer(): Tokenizer {
    return tokens.createTokenizer(this);
  }

  _getTokenByItem(item: Optional<Item>): Token | null {
    const token = item?.data(TOKEN_KEY);
    return isA(token, "qel.m.Token") ? token : null;
  }

  _hasTokens(): boolean {
    return Boolean(this._oTokenizer?._peekAggregation("tokens").length);
  }

  _clearTokenizer(): void {
    this._oTokenizer?.destroyAggregation("tokens", true);
  }

  _setContainerSizes(): void {
    tokens.shareWidth(this);
  }

  // The list

  override createList(): void {
    const list = createPickerList({ mode: "MultiSelect", includeItemInSelection: true });
    list.addStyleClass("qelMMultiComboBoxList").attachBrowserEvent("tap", this._handleItemTap, this);
    list.attachSelectionChange(this._handleSelectionLiveChange, this).attachItemPress(this._handleItemPress, this);
    this._oList = list;
  }

  /**
   * Returns an item's row, which is hidden for a disabled item, and makes the token of a selected one. That takes over the
   * id of the one that it replaces, so that the focus returns to it.
   */
  override _mapItemToListItem(item: Optional<Item>): StandardListItem | null {
    if (!item) return null;
    const listItem = this._provideListItem(item);
    if (this.isItemSelected(item)) tokens.addToken(this, item, item.getKey());
    this.setSelectable(item, item.getEnabled());
    return listItem;
  }

  protected override _createListItem(item: Item): StandardListItem {
    const listItem = super._createListItem(item);
    this._oListItemEnterEventDelegate ??= createEnterDelegate();
    listItem.addDelegate(this._oListItemEnterEventDelegate, true, listItem, true);
    this._decorateListItem(listItem);
    return listItem;
  }

  override _fillList(items: Optional<Item[]>): void {
    this._oSelection.inBatch(() => super._fillList(items));
  }

  _decorateListItem(listItem: StandardListItem): void {
    listItem.addDelegate(createLeavingDelegate(this, listItem), true);
  }

  override clearFilter(): void {
    for (const item of this.getItems()) this.getListItem(item)?.setVisible(this._isOffered(item));
  }

  _isListInSuggestMode(): boolean {
    return this.getItems().some((item) => item.getEnabled() && this.getListItem(item)?.getVisible() === false);
  }

  _handleSelectionLiveChange(event: EventOf<"qel.m.ListBase", "selectionChange">): void {
    rowChoice.followRow(this, event.getParameter("listItem"), event.getParameter("selected"));
  }

  _handleItemPress(): void {
    rowChoice.endFiltering(this);
  }

  _handleItemTap(event: DomEvent): void {
    rowChoice.closeByTap(this, event.target);
  }

  // The picker

  override onBeforeRenderingPicker(): void {
    pickers.callTypeHook(this, "_onBeforeRendering");
  }

  override onAfterRenderingPicker(): void {
    pickers.callTypeHook(this, "_onAfterRendering");
  }

  _onAfterRenderingPopover(): void {
    pickers.alignPopover(pickers.popoverOf(this));
  }

  override onBeforeOpen(): void {
    this.addStyleClass(PRESSED);
    this._resetCurrentItem();
    this.addContent();
    pickers.callTypeHook(this, "_onBeforeOpen");
  }

  _resetCurrentItem(): void {
    this._oTraversalItem = null;
  }

  _onBeforeOpenPopover(): void {
    if (this.getWidth() !== "auto") this._matchPopoverWidth();
  }

  _onBeforeOpenDialog(): void {}

  override onAfterOpen(): void {
    this.$("inner").filter("[aria-expanded]").attr("aria-expanded", "true");
    this.closeValueStateMessage();
  }

  override onAfterClose(): void {
    this.$("inner").filter("[aria-expanded]").attr("aria-expanded", "false");
    this.removeStyleClass(PRESSED);
    if (!pickers.isReopening(this)) this.clearFilter();
    this.fireSelectionFinish({ selectedItems: this.getSelectedItems() });
  }

  // Keys

  override oninput(event?: ControlEvent): void {
    super.oninput(event);
    if (this._acceptsInput()) typing.handleInput(this, this.getValue());
  }

  onkeyup(): void {
    if (this._acceptsInput()) this._noteAcceptedText();
  }

  /**
   * Remembers the text and caret to which a refused input returns.
   * @internal
   */
  _noteAcceptedText(): void {
    this._sOldValue = this.getValue();
    this._iOldCursorPos = this.getFocusInfo().cursorPos;
  }

  _showWrongValueVisualEffect(): void {
    typing.flash(this);
  }

  override onqelenter(event: ControlEvent): void {
    super.onqelenter(event);
    if (this._claim(event)) typing.takeOverCandidate(this);
    this.close();
  }

  override onqelescape(event: ControlEvent): void {
    super.onqelescape(event);
    this._setContainerSizes();
  }

  onqeldown(event: ControlEvent): void {
    if (!this._claim(event)) return;
    event.preventDefault();
    const firstRow = this.isOpen() && this.getListItem(this.getSelectableItems().at(0));
    if (firstRow) firstRow.focus();
    else typing.traverse(this, () => this._getNextTraversalItem());
  }

  onqelup(event: ControlEvent): void {
    if (!this._claim(event)) return;
    event.preventDefault();
    typing.traverse(this, () => this._getPreviousTraversalItem());
  }

  _getNextTraversalItem(): Item | null {
    return typing.findTraversalItem(this, 1);
  }

  _getPreviousTraversalItem(): Item | null {
    return typing.findTraversalItem(this, -1);
  }

  override onkeydown(event: ControlEvent): void {
    super.onkeydown(event);
    if (isSelectAll(event)) tokens.selectAll(this, event);
  }

  onqelhome(event: ControlEvent): void {
    this._oTokenizer?.onqelhome(event);
  }

  onqelend(event: ControlEvent): void {
    this._oTokenizer?.onqelend(event);
  }

  onqelbackspace(event: ControlEvent): void {
    if (tokens.isNextToCaret(this, event)) this._oTokenizer?.onqelbackspace(event);
  }

  onqelprevious(event: ControlEvent): void {
    if (tokens.isNextToCaret(this, event)) this._oTokenizer?.onqelprevious(event);
  }

  /** Moves the focus from the last token to the field. The tokenizer leaves that step unmarked. */
  onqelnext(event: ControlEvent): void {
    if (event.isMarked() || !containsOrEquals(this._oTokenizer?.getDomRef(), event.target)) return;
    event.preventDefault();
    this.focus();
  }

  // Focus

  override onfocusin(event: ControlEvent): void {
    this.addStyleClass(FOCUSED);
    if (this.isOpenArea(event.target)) this.focus();
    if (!this.isOpen()) this.openValueStateMessage();
  }

  override onfocusout(event: ControlEvent): void {
    this.removeStyleClass(FOCUSED);
    super.onfocusout(event);
  }

  /** Takes the focus back from the picker, which gets it when the user drags its scroll bar. */
  onqelfocusleave(event: FocusLeaveEvent): void {
    const target = pickers.focusTargetOf(event);
    if (target && target === pickers.popoverOf(this)?.getFocusDomRef()) this.focus();
    this._setContainerSizes();
  }
}
