import { closePicker } from "../../base/managed/atWork";
import { declareClass, type EventOf, isA, type Optional, published, typed } from "../../base/classes";
import { callMethod, hasMethod } from "../../base/managed/members";
import { inStepWith } from "../../base/managed/valueFlow";
import type { CloneOptions, LocalIds } from "../../base/ManagedObject";
import { getCore } from "../../kit/core";
import { log } from "../../kit/log";
import { isEmptyObject, setOwn } from "../../kit/objects";
import ChangeReason from "../../model/ChangeReason";
import type Context from "../../model/Context";
import type Filter from "../../model/Filter";
import type CheckBox from "../checkbox/CheckBox";
import { ListMode } from "../enums";
import { deselectUnshownEntries, hasBoundSelection } from "../list/boundSelection";
import type ListItemBase from "../list/items/ListItemBase";
import List from "../list/List";
import type SearchField from "../searchField/SearchField";
import { BoundValues } from "./boundValues";
import FacetFilterItem from "./FacetFilterItem";
import { filterItems } from "./search";

/** The texts of selected values by their keys. Either stands in for the other where that is missing. */
export type SelectedKeys = Record<string, string>;

/** The `search` or `liveChange` event of a search field. */
export interface SearchEvent {
  getParameters(): { query?: string; newValue?: string };
}

/**
 * The values of one facet of a `FacetFilter`. Its selection is kept by key, and so outlives the items: a search,
 * page-wise loading and a new binding leave it as it is. Where the items' `selected` is bound, the keys follow the model.
 */
@published
export default class FacetFilterList extends declareClass(List, "qel.m.FacetFilterList", {
  library: "qel.m",
  properties: {
    /** The facet's name, on its button and in the facet dialog. */
    title: { type: "string", group: "Appearance", defaultValue: null },
    /** Whether long item texts wrap. */
    wordWrap: { type: "boolean", group: "Appearance", defaultValue: false },
    /** @deprecated Use `mode`, which this mirrors. */
    multiSelect: { type: "boolean", group: "Behavior", defaultValue: true, deprecated: true },
    /** Whether the facet has a button in the strip. Selecting a value switches it on. */
    active: { type: "boolean", group: "Behavior", defaultValue: true },
    /** Whether a first-generation OData model searches regardless of case, as the client models always do. */
    enableCaseInsensitiveSearch: { type: "boolean", group: "Behavior", defaultValue: false },
    /** How many objects match when all values are selected. Shown in the facet dialog. */
    allCount: { type: "int", group: "Appearance", defaultValue: null },
    /** The facet's position in the strip, whose buttons stand in ascending sequence. */
    sequence: { type: "int", group: "Behavior", defaultValue: -1 },
    key: { type: "string", group: "Identification", defaultValue: null },
    /** Whether the user may remove the facet, given that the filter allows personalisation. */
    showRemoveFacetIcon: { type: "boolean", group: "Misc", defaultValue: true },
    /** Whether a facet that becomes active again returns to its place, instead of to the end of the strip. */
    retainListSequence: { type: "boolean", group: "Misc", defaultValue: false },
    /** The type of the values. Only lists of the type String can be searched. */
    dataType: { type: "qel.m.FacetFilterListDataType", group: "Misc", defaultValue: "String" },
  },
  events: {
    /** The list is about to be shown, and may still be filled. */
    listOpen: {},
    /** The list is no longer shown. The items are copies, for reading only; `allSelected` says that there are none. */
    listClose: {
      parameters: {
        selectedItems: { type: typed<FacetFilterItem[]>("qel.m.FacetFilterItem[]") },
        allSelected: { type: "boolean" },
        selectedKeys: { type: typed<SelectedKeys>("object") },
      },
    },
  },
}) {
  /** The selected values' texts by key. A key may be any text, such as "constructor", so only own members count. */
  declare _oSelectedKeys: SelectedKeys;
  declare private _searchValue?: string | null;
  /** Whether the next search is to look for a control filter of the application's. */
  declare _firstTime: boolean;
  /** The application's control filter, with which searches are combined. */
  declare _saveBindInfo?: Filter;
  /** Whether the binding is changing the items, for a search or for any other reason. */
  declare private _filtering?: boolean;
  declare private _oBoundValues: BoundValues;
  declare private _allowRemoveSelections: boolean;

  override init(): void {
    this._firstTime = true;
    this._oSelectedKeys = {};
    this._oBoundValues = new BoundValues(this);
    super.init();
    this.setMode(ListMode.MultiSelect).setIncludeItemInSelection(true).setGrowing(true).setRememberSelections(false);
    // A clone copies the listeners. Without a listener object, this one runs on whichever list fires.
    this.attachUpdateFinished(this._onUpdateFinished);
    this._allowRemoveSelections = true;
  }

  /** Names the list by its title for screen readers, although the title is not shown in it. */
  override onAfterRendering(): void {
    super.onAfterRendering();
    if (this.getTitle()) this.$("listUl").attr("aria-label", this.getTitle());
  }

  override clone(idSuffix?: string, localIds?: LocalIds, options?: CloneOptions): this {
    return super.clone(idSuffix, localIds, options).detachUpdateFinished(this._onUpdateFinished, this);
  }

  override setTitle(title: Optional<string>): this {
    this.setProperty("title", title, true);
    const parent = this.getParent();
    if (parent && hasMethod(parent, "_setButtonText")) callMethod(parent, "_setButtonText", this);
    if (isA(parent, "qel.m.FacetFilter")) parent._refreshFacetTexts();
    return this;
  }

  override setMultiSelect(multiSelect: Optional<boolean>): this {
    this.setProperty("multiSelect", multiSelect, true);
    const mode = this.getMultiSelect() ? ListMode.MultiSelect : ListMode.SingleSelectMaster;
    inStepWith(this, "multiSelect", "mode", () => this.setMode(mode));
    return this;
  }

  /** Switches between MultiSelect and SingleSelectMaster. Any other mode is ignored. */
  override setMode(mode: Optional<ListMode>): this {
    if (mode !== ListMode.MultiSelect && mode !== ListMode.SingleSelectMaster) return this;
    super.setMode(mode);
    inStepWith(this, "mode", "multiSelect", () => this.setProperty("multiSelect", mode === ListMode.MultiSelect, true));
    return this;
  }

  // Selection

  /** Returns copies, for reading only: of the selected items, then for the selected keys that have no item now. */
  override getSelectedItems(): FacetFilterItem[] {
    const present = this._getValueItems().filter((item) => item.getSelected());
    const copies = present.map((item) => createCopy(item.getKey(), item.getText()));
    const cached = Object.entries(this._oSelectedKeys);
    if (copies.length >= cached.length) return copies;

    const presentKeys = new Set(present.map(keyOf));
    const absent = cached.filter(([key]) => !presentKeys.has(key));
    return [...copies, ...absent.map(([key, text]) => createCopy(key, text))];
  }

  /** Returns the first selected item itself, or else a copy for the first selected key. */
  override getSelectedItem(): ListItemBase | null {
    const cached = Object.entries(this._oSelectedKeys).at(0);
    return super.getSelectedItem() ?? (cached ? createCopy(...cached) : null);
  }

  /** Deselects the items. With `all`, it also forgets the selected keys. */
  override removeSelections(all?: boolean, fireEvent?: boolean): this {
    if (!this._allowRemoveSelections) return this;
    if (all) this.setSelectedKeys();
    else super.removeSelections(false, fireEvent);
    return this;
  }

  /** Returns the texts of all selected values by their keys, including values that have no item at the moment. */
  getSelectedKeys(): SelectedKeys {
    return { ...this._oSelectedKeys };
  }

  /** Replaces the selection. The items need not exist yet. */
  setSelectedKeys(keys?: Optional<Record<string, Optional<string>>>): void {
    const former = this._oSelectedKeys;
    this._oSelectedKeys = {};
    for (const [key, text] of Object.entries(keys ?? {})) this._addSelectedKey(key, text);
    const wanted = this.getSelectedKeys();
    if (!this._hasSelectedKeys()) deselectUnshownEntries(this);

    if (this._hasSelectedKeys()) {
      this.setActive(true);
      this._selectItemsByKeys();
    } else {
      super.removeSelections();
    }
    this._changeAbsentValues(Object.keys({ ...former, ...wanted }), wanted);
    this._showSelection();
  }

  /** Deselects one value. The text identifies an item that has no key. */
  removeSelectedKey(key: Optional<string>, text?: Optional<string>): void {
    if (!this._removeSelectedKey(key, text)) return;
    const name = key || text || "";
    for (const item of this._getValueItems()) {
      if (keyOf(item) === name) item.setSelected(false);
    }
    this._changeAbsentValues([name]);
    this._showSelection();
  }

  /** Deselects all values, including those that have no item at the moment. */
  removeSelectedKeys(): void {
    const former = Object.keys(this._oSelectedKeys);
    this._oSelectedKeys = {};
    super.removeSelections(true);
    deselectUnshownEntries(this);
    this._changeAbsentValues(former);
    this._showSelection();
  }

  /** Writes the selection of those keys to the model that have no item to write it. */
  private _changeAbsentValues(keys: string[], selected: SelectedKeys = {}): void {
    const present = new Set(this._getValueItems().map(keyOf));
    for (const key of keys) if (!present.has(key)) this._oBoundValues.change(key, Object.hasOwn(selected, key));
  }

  override onItemSelectedChange(item: ListItemBase, selected: boolean): void {
    // A new item may not have its key yet. It is recorded when the update is over.
    if (this._filtering && hasBoundSelection(item)) return super.onItemSelectedChange(item, selected);

    this._recordItem(item, selected);
    super.onItemSelectedChange(item, selected);
    this._updateSelectAllCheckBox(selected);
    this.setActive(this.getActive() || selected);
    this._invalidateOwner();
  }

  /**
   * Fires `selectionChange`, after recording the keys of items that Ctrl+A has changed without `onItemSelectedChange`.
   */
  override _fireSelectionChangeEvent(listItems: ListItemBase[]): void {
    if (this.getMultiSelect()) {
      const unrecorded = listItems.filter(isValue).filter((item) => item.getSelected() !== this._isItemSelected(item));
      for (const item of unrecorded) this.onItemSelectedChange(item, item.getSelected());
    }
    super._fireSelectionChangeEvent(listItems);
  }

  /** @internal */
  _hasSelectedKeys(): boolean {
    return !isEmptyObject(this._oSelectedKeys);
  }

  _isItemSelected(item: FacetFilterItem): boolean {
    return Object.hasOwn(this._oSelectedKeys, keyOf(item));
  }

  _addSelectedKey(key: Optional<string>, text?: Optional<string>): void {
    const name = requireKey(key, text);
    if (!name) return;
    if (this.getMode() === ListMode.SingleSelectMaster) this.removeSelectedKeys();
    setOwn(this._oSelectedKeys, name, text || name);
  }

  /** Forgets a selected key without deselecting its item. Returns false if neither key nor text is given. */
  _removeSelectedKey(key: Optional<string>, text?: Optional<string>): boolean {
    const name = requireKey(key, text);
    if (name) delete this._oSelectedKeys[name];
    return Boolean(name);
  }

  _selectItemsByKeys(items = this._getValueItems()): void {
    // An item that writes to the model causes an update, in which the keys follow the items that are still to come.
    const states = items.map((item) => this._isItemSelected(item));
    items.forEach((item, index) => item.setSelected(states[index]));
  }

  private _selectUnboundItemsByKeys(): void {
    this._selectItemsByKeys(this._getValueItems().filter((item) => !hasBoundSelection(item)));
  }

  /**
   * Applies waiting changes to the items whose `selected` is bound, then updates the selected keys from those items.
   */
  private _followBoundItems(): void {
    const items = this._getValueItems().filter(hasBoundSelection);
    const pending = items.map((item) => this._oBoundValues.meet(keyOf(item), item));
    items.forEach((item, index) => item.setSelected(pending[index] ?? item.getSelected()));

    const changed = items.filter((item) => item.getSelected() !== this._isItemSelected(item));
    for (const item of changed) {
      if (item.getSelected()) setOwn(this._oSelectedKeys, keyOf(item), item.getText() || keyOf(item));
      else delete this._oSelectedKeys[keyOf(item)];
    }
    if (changed.some((item) => item.getSelected()) && !this.isBound("active")) this.setActive(true);
    if (changed.length > 0) this._showSelection();
  }

  /** Forgets the keys of a bound selection when the list turns to other data. */
  private _releaseBoundValues(): void {
    const keys = this._oBoundValues.release();
    for (const key of keys) delete this._oSelectedKeys[key];
    if (keys.length > 0) this._showSelection();
  }

  private _recordItem(item: ListItemBase, selected: boolean): void {
    if (!isValue(item)) return;
    if (selected) this._addSelectedKey(item.getKey(), item.getText());
    else this._removeSelectedKey(item.getKey(), item.getText());
  }

  /** Returns the items without the group headers. */
  private _getValueItems(): FacetFilterItem[] {
    return this.getItems().filter(isValue);
  }

  private _showSelection(): void {
    this._updateSelectAllCheckBox();
    this._invalidateOwner();
  }

  /**
   * Makes the facet filter show the selection in its buttons or summary. Does nothing while the list itself is on
   * screen.
   */
  private _invalidateOwner(): void {
    const parent = this.getParent();
    if (!this.getDomRef() && isA(parent, "qel.ui.core.Element") && parent.getDomRef()) parent.invalidate();
  }

  // Items

  override updateItems(reason?: string): this {
    if (reason === ChangeReason.Context) this._releaseBoundValues();
    this._whileUpdating(() => super.updateItems(reason));
    if (this._filtering) return this;

    this._followBoundItems();
    if (reason === ChangeReason.Filter || !this.getGrowing()) this._selectUnboundItemsByKeys();
    return this;
  }

  /** Hands models and contexts to the items. Fixed items may have bound keys, so the keys are read afterwards. */
  override propagateProperties(which: string | true | undefined): void {
    if (this.isBound("items")) return super.propagateProperties(which);
    this._releaseBoundValues();
    this._whileUpdating(() => super.propagateProperties(which));
    this._followBoundItems();
  }

  private _whileUpdating(update: () => void): void {
    const wasUpdating = this._filtering;
    this._filtering = true;
    try {
      update();
    } finally {
      this._filtering = wasUpdating;
    }
  }

  private _onUpdateFinished(event: EventOf<"qel.m.FacetFilterList", "updateFinished">): void {
    if (event.getParameter("reason")?.toLowerCase() !== ChangeReason.Filter) this._selectUnboundItemsByKeys();
  }

  /** Removes an item. A selected one takes its key along, unless it is the binding that removes it. */
  override removeItem(item: ListItemBase | string | number): ListItemBase | null {
    const removed = super.removeItem(item);
    if (!this._filtering && isValue(removed) && removed.getSelected()) {
      this.removeSelectedKey(removed.getKey(), removed.getText());
    }
    return removed;
  }

  override setBindingContext(context: Optional<Context>, modelName?: string): this {
    super.setBindingContext(context, modelName)._followBoundItems();
    return this;
  }

  override _resetItemsBinding(): void {
    if (!this.isBound("items")) return;
    this._searchValue = undefined;
    this._releaseBoundValues();
    this._allowRemoveSelections = false;
    super._resetItemsBinding();
    this._allowRemoveSelections = true;
  }

  // Search

  _handleSearchEvent(event: SearchEvent): void {
    const { query, newValue } = event.getParameters();
    this._search(query ?? newValue);
    this._updateSelectAllCheckBox();
  }

  _search(value: Optional<string>, force?: boolean): void {
    if (!force && value === this._searchValue) return;
    this._searchValue = value;
    filterItems(this, value ?? "");
  }

  /** Repeats the last search, if there was one. */
  _applySearch(): void {
    if (this._searchValue != null) this._search(this._searchValue, true);
  }

  _getSearchValue(): Optional<string> {
    return this._searchValue;
  }

  // The facet filter's search field and "All" box, which exist only while the list is shown

  /** @internal */
  _getSearchField(): SearchField | undefined {
    return getCore().byId<SearchField>(this.getAssociation<string>("search"));
  }

  private _getSelectAllCheckBox(): CheckBox | undefined {
    return getCore().byId<CheckBox>(this.getAssociation<string>("allcheckbox"));
  }

  _updateSelectAllCheckBox(itemSelected?: boolean): void {
    if (!this.getMultiSelect()) return;
    this._getSelectAllCheckBox()?.setSelected(!itemSelected && !this._hasSelectedKeys() && this.getActive());
  }

  _updateActiveState(): void {
    if (this._hasSelectedKeys() || this._getSelectAllCheckBox()?.getSelected()) this.setActive(true);
  }

  _fireListCloseEvent(): void {
    const selectedItems = this.getSelectedItems();
    this._firstTime = true;
    this.fireListClose({
      selectedItems,
      selectedKeys: this.getSelectedKeys(),
      allSelected: selectedItems.length === 0,
    });
    closePicker(this);
  }

  /** Clears the facet, and takes it out of the strip with the next rendering. @internal */
  _deactivate(): void {
    this.removeSelections(true);
    this.setSelectedKeys();
    this.setProperty("active", false, true);
  }
}

function isValue(item: Optional<ListItemBase>): item is FacetFilterItem {
  return item instanceof FacetFilterItem;
}

function keyOf(item: FacetFilterItem): string {
  return item.getKey() || item.getText();
}

function requireKey(key: Optional<string>, text: Optional<string>): Optional<string> {
  if (!key && !text) log.error("Both sKey and sText are not defined. At least one must be defined.");
  return key || text;
}

/**
 * Creates a selected item for the application to read. It is not registered with the core, since nobody destroys it.
 */
function createCopy(key: string, text: string): FacetFilterItem {
  const copy = new FacetFilterItem({ selected: true }).setKey(key).setText(text);
  copy.deregister();
  return copy;
}
