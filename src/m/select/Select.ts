import { declareClass, type Optional, published } from "../../base/classes";
import type Event from "../../base/Event";
import { cloneForwardedChildren } from "../../base/managed/forwardedClone";
import { invalidateUnlessSuppressed } from "../../base/managed/tree";
import { isSetByModel, staysOnRecord, reapplyModelValue } from "../../base/managed/valueFlow";
import type ManagedObject from "../../base/ManagedObject";
import type { CloneOptions, LocalIds, Reference } from "../../base/ManagedObject";
import Control from "../../core/Control";
import type { FocusInfo } from "../../core/Element";
import type { FocusLeaveEvent } from "../../core/FocusHandler";
import IconPool from "../../core/icon/IconPool";
import type Item from "../../core/items/Item";
import Device from "../../kit/Device";
import { claim, type ControlEvent } from "../../kit/events";
import type Dialog from "../dialog/Dialog";
import type Popover from "../popover/Popover";
import { isEnabled, lastEnabled, nearestTo, positionOf } from "../shared/itemLookup";
import * as pickers from "../shared/picker";
import { type Picker, pickerOf, type PickerType } from "../shared/picker";
import { ownPicker, type PickerMethods } from "../shared/pickerOwner";
import * as selection from "../shared/singleSelection";
import type { ItemChoice, SingleSelectionMethods } from "../shared/singleSelection";
import { toRem } from "../shared/sizes";
import { findByFirstCharacter, fnHandleKeyboardNavigation, moveByItem, moveByPage } from "./keyboard";
import { decorateSelectPopover, type SelectPopover } from "./popover";
import SelectList from "./SelectList";

type AggregationMethod = `${"add" | "get" | "indexOf" | "insert" | "remove" | "removeAll" | "destroy"}Aggregation`;

const PRESSED = "qelMSltPressed";

export default interface Select extends PickerMethods, SingleSelectionMethods {}

/**
 * A field that shows one item and opens a list of all. A pick in the list fires `change` at once; a change by keys
 * shows at once, and is fired when the user confirms it, closes the list or leaves the field.
 */
@published
export default class Select extends declareClass(Control, "qel.m.Select", {
  library: "qel.m",
  properties: {
    /** The name under which a form submits the selected text. It has no effect with `autoAdjustWidth`. */
    name: { type: "string", group: "Misc", defaultValue: "" },
    enabled: { type: "boolean", group: "Behavior", defaultValue: true },
    /** With "auto" the widest item fits. */
    width: { type: "qel.ui.core.CSSSize", group: "Dimension", defaultValue: "auto" },
    maxWidth: { type: "qel.ui.core.CSSSize", group: "Dimension", defaultValue: "100%" },
    /** The key of the selected item. A key that no item has is held until such an item comes. */
    selectedKey: { type: "string", group: "Data", defaultValue: "" },
    selectedItemId: { type: "string", group: "Misc", defaultValue: "" },
    /** What the type IconOnly shows: an icon or the URL of an image. */
    icon: { type: "qel.ui.core.URI", group: "Appearance", defaultValue: "" },
    type: { type: "qel.m.SelectType", group: "Appearance", defaultValue: "Default" },
    /** Whether the field is as wide as the selected text, whatever `width` is. */
    autoAdjustWidth: { type: "boolean", group: "Appearance", defaultValue: false },
    textAlign: { type: "qel.ui.core.TextAlign", group: "Appearance", defaultValue: "Initial" },
    textDirection: { type: "qel.ui.core.TextDirection", group: "Appearance", defaultValue: "Inherit" },
  },
  defaultAggregation: "items",
  aggregations: {
    /** The choices. Their parent is the inner list. */
    items: { type: "qel.ui.core.Item", multiple: true, singularName: "item", bindable: true },
    picker: { type: "qel.ui.core.Control", multiple: false, visibility: "hidden" },
  },
  associations: {
    /** The selected item; by default the first enabled one. */
    selectedItem: { type: "qel.ui.core.Item", multiple: false, resolved: true },
    ariaLabelledBy: { type: "qel.ui.core.Control", multiple: true, singularName: "ariaLabelledBy" },
  },
  events: {
    /** The user has changed the selection. */
    change: { parameters: { selectedItem: { type: "qel.ui.core.Item" } } },
  },
}) {
  private _oList?: SelectList;
  /** The selection as of the last focus-in, `change` or key from a model. */
  private _oReportedItem?: Item | null;
  /** The key of the selected item, if the select has picked that by itself. */
  private _sDefaultKey?: string;
  private _bRendering?: boolean;

  override init(): void {
    this.setPickerType(pickers.pickerTypeOfDevice());
    this.createPicker(this.getPickerType());
    this._oReportedItem = null;
  }

  override exit(): void {
    this._oReportedItem = null;
  }

  override onBeforeRendering(): void {
    this._bRendering = true;
    this.synchronizeSelection();
  }

  override onAfterRendering(): void {
    this._bRendering = false;
  }

  override clone(idSuffix?: string, localIds?: LocalIds, options?: CloneOptions): this {
    const clone = cloneForwardedChildren(this, super.clone(idSuffix, localIds, options), ["items"], localIds, options);
    const holdsKey = this.getSelectedKey() !== "" && !this.isSelectionSynchronized();
    selection.copySelection(this, clone);
    if (this.isBound("items") || holdsKey) return clone;
    selection.withoutModelWrites(clone, () => clone.setSelectedIndex(this.getSelectedIndex()));
    return clone;
  }

  _isRequiredSelectElement(): boolean {
    return !this.getAutoAdjustWidth();
  }

  // Items

  getList(): SelectList | undefined {
    return this.bIsDestroyed ? undefined : this._oList;
  }

  override getItems(): Item[] {
    return this.getList()?.getItems() ?? [];
  }

  getItemAt(index: number | string): Item | null {
    return this._peekAggregation<Item>("items")[Number(index)] ?? null;
  }

  getFirstItem(): Item | null {
    return this.getItemAt(0);
  }

  getLastItem(): Item | null {
    return this._peekAggregation<Item>("items").at(-1) ?? null;
  }

  getEnabledItems(items?: Item[]): Item[] {
    return this.getList()?.getEnabledItems(items) ?? [];
  }

  /** Returns the items that keys can reach: those that are enabled and no separators. */
  getSelectableItems(): Item[] {
    return this.getList()?.getSelectableItems() ?? [];
  }

  getVisibleItems(): Item[] {
    return this.getList()?.getVisibleItems() ?? [];
  }

  getItemByKey(key: string): Item | null {
    return this.getList()?.getItemByKey(key) ?? null;
  }

  /** Returns the first item whose property has the value. */
  findItem(property: string, value: unknown): Item | null {
    return this.getList()?.findItem(property, value) ?? null;
  }

  findFirstEnabledItem(items = this.getItems()): Item | null {
    return items.find(isEnabled) ?? null;
  }

  findLastEnabledItem(items = this.getItems()): Item | null {
    return lastEnabled(items);
  }

  findNextItemByFirstCharacter(character: string): Item | null {
    return findByFirstCharacter(this, character);
  }

  /** Removes an item. If it was selected, the first enabled item is selected in its place. */
  override removeItem(which: Item | string | number): Item | null {
    const item = this.getList()?.removeItem(which) ?? null;
    if (!this.getFirstItem()) this.clearSelection();
    else if (this.isItemSelected(item)) this.setSelection(this.findFirstEnabledItem());
    this._showSelectedText();
    return item;
  }

  override removeAllItems(): Item[] {
    const items = this.getList()?.removeAllItems() ?? [];
    this.clearSelection();
    invalidateUnlessSuppressed(this);
    return items;
  }

  /** Destroys all items. The selected key stays, and selects among the items that come next. */
  override destroyItems(): this {
    this.getList()?.destroyItems();
    invalidateUnlessSuppressed(this);
    return this;
  }

  // What is handed on to the list

  /** Runs an operation on the list if it concerns `items`, and otherwise the ordinary one on the select. */
  _callMethodInControl<Result>(method: AggregationMethod, args: [name: string, ...rest: unknown[]]): Result {
    const list = args[0] === "items" ? this.getList() : undefined;
    return Reflect.apply((list ?? Control.prototype)[method], list ?? this, args);
  }

  override getAggregation<Content extends unknown[] = ManagedObject[]>(
    name: string,
    fallback: NoInfer<Content>,
  ): Content;
  override getAggregation<Content = ManagedObject>(name: string, fallback?: Content | null): Content | null;
  override getAggregation(name: string, fallback?: unknown): unknown {
    return this._callMethodInControl("getAggregation", [name, fallback]);
  }

  override _peekAggregation<Child extends ManagedObject = ManagedObject>(name: string): readonly Child[] {
    const list = name === "items" ? this.getList() : undefined;
    return list ? list._peekAggregation(name) : super._peekAggregation(name);
  }

  override indexOfAggregation(...args: Parameters<Control["indexOfAggregation"]>): number {
    return this._callMethodInControl("indexOfAggregation", args);
  }

  override addAggregation(name: string, child: Optional<ManagedObject>, suppress?: boolean): this {
    this._callMethodInControl("addAggregation", [name, child, suppress]);
    if (name === "items" && child) invalidateUnlessSuppressed(this, suppress);
    return this;
  }

  override insertAggregation(...args: Parameters<Control["insertAggregation"]>): this {
    this._callMethodInControl("insertAggregation", args);
    return this;
  }

  override removeAggregation<Child extends ManagedObject>(
    name: string,
    child: Child | Reference,
    suppress?: boolean,
  ): Child | null {
    return this._callMethodInControl("removeAggregation", [name, child, suppress]);
  }

  override removeAllAggregation<Child extends ManagedObject>(name: string, suppress?: boolean): Child[] {
    return this._callMethodInControl("removeAllAggregation", [name, suppress]);
  }

  override destroyAggregation(name: string, suppress?: boolean): this {
    this._callMethodInControl("destroyAggregation", [name, suppress]);
    invalidateUnlessSuppressed(this, suppress);
    return this;
  }

  override findAggregatedObjects(recursive?: boolean): ManagedObject[] {
    return this.getList()?.findAggregatedObjects(recursive) ?? [];
  }

  override setAssociation(name: string, target?: ManagedObject | string | null, suppress?: boolean): this {
    if (name === "selectedItem") this.getList()?.setAssociation(name, target, suppress);
    // An item that arrives for a bound key is no change by the user.
    const isArrival = name === "selectedItem" && !this.getAssociation(name) && isSetByModel(this, "selectedKey");
    super.setAssociation(name, target, suppress);
    if (isArrival) this._noteReportedSelection();
    return this;
  }

  override removeAllAssociation(name: string, suppress?: boolean): string[] {
    if (name === "selectedItem") this.getList()?.removeAllAssociation(name, suppress);
    return super.removeAllAssociation(name, suppress);
  }

  override setProperty(name: string, value: unknown, suppress?: boolean): this {
    if (name === "selectedKey" || name === "selectedItemId") this.getList()?.setProperty(name, value, suppress);
    return super.setProperty(name, value, suppress);
  }

  // Selection

  getDefaultSelectedItem(): Item | null {
    return this.findFirstEnabledItem();
  }

  getSelectedIndex(): number {
    return positionOf(this._peekAggregation<Item>("items"), this.getSelectedItem());
  }

  /** @internal */
  _applyChoice(choice: ItemChoice): void {
    const former = this.getSelectedKey();
    this.setSelection(choice ?? this.getDefaultSelectedItem());
    // A model that only repeats the key leaves a pick by arrow keys to be reported.
    const isRepeated = this.getSelectedKey() === former && staysOnRecord(this);
    if (isSetByModel(this, "selectedKey") && !isRepeated) this._noteReportedSelection();
    this._showSelectedText();
  }

  /** Selects the item at an index, or the first or last for one beyond the ends. Does not change the shown text. */
  setSelectedIndex(index: number, items = this.getItems()): void {
    if (items.length > 0) this.setSelection(nearestTo(items, index));
  }

  /** Selects an item, or none. Neither renders nor changes the shown text. */
  setSelection(choice: ItemChoice): void {
    this._sDefaultKey = undefined;
    this.getList()?.setSelection(choice);
    selection.storeSelection(this, choice, true);
    const native = this.getDomRef<HTMLSelectElement>("select");
    if (native) markOption(native, this.getSelectedIndex());
  }

  /** Selects the item of a held key, or without a key the default item. The key of a former default is not held. */
  synchronizeSelection(): void {
    if (this.isSelectionSynchronized() || selection.resolveHeldKey(this)) return;
    const key = this.getSelectedKey();
    if (key && this.isBound("selectedKey")) return reapplyModelValue(this, "selectedKey");

    const item = (!key || key === this._sDefaultKey) && !this.getSelectedItem() && this.getDefaultSelectedItem();
    if (!item) return;
    this.setSelection(item);
    this._sDefaultKey = item.getKey();
  }

  /** Shows a text in the rendered field. */
  setValue(text: string): void {
    this.$("label").text(text);
  }

  private _showSelectedText(): void {
    this.setValue((this.getSelectedItem() ?? this.getDefaultSelectedItem())?.getText() ?? "");
  }

  override fireChange(parameters: { selectedItem?: Item | null } = {}): this {
    this._oReportedItem = parameters.selectedItem;
    return this.fireEvent("change", parameters);
  }

  _checkSelectionChange(): void {
    const selectedItem = this.getSelectedItem();
    const reported = this._oReportedItem;
    // Items that a binding has made anew, or a bound key that no item has, are no change by the user.
    const isRenewed = reported?.bIsDestroyed && (!selectedItem || selectedItem.getKey() === reported.getKey());
    const isUnknownKey = !selectedItem && this.isBound("selectedKey");
    if (selectedItem !== reported && !isRenewed && !isUnknownKey) this.fireChange({ selectedItem });
  }

  private _noteReportedSelection(): void {
    this._oReportedItem = this.getSelectedItem();
  }

  /** Takes the user's pick from the list, unless the select has been disabled since it opened. */
  onSelectionChange(event: Event<{ selectedItem: Item }>): void {
    const selectedItem = event.getParameter("selectedItem");
    this.close();
    if (!this.getEnabled()) return this.getList()?.setSelection(this.getSelectedItem());
    this.setSelection(selectedItem);
    this.fireChange({ selectedItem });
    // A listener or a binding may have chosen otherwise.
    this._showSelectedText();
  }

  // The picker

  createPicker(type: PickerType): Picker {
    return pickerOf(this) ?? pickers.buildPicker(this, type, "qelMSltPicker", this.createList());
  }

  createList(): SelectList {
    this._oList = new SelectList({ width: "100%" }).attachSelectionChange(this.onSelectionChange, this);
    this._oList._oOwner = this;
    return this._oList.addEventDelegate({ ontap: () => this.close() });
  }

  _createPopover(): SelectPopover {
    return this._decoratePopover(pickers.createPopover(this));
  }

  _decoratePopover(popover: Popover): SelectPopover {
    return decorateSelectPopover(popover, this);
  }

  _createDialog(): Dialog {
    return pickers.createDialog("qelMSlt");
  }

  toggleOpenState(): this {
    if (this.isOpen()) return this.close();
    return this.hasContent() ? this.open() : this;
  }

  scrollToItem(item: Optional<Item>): void {
    pickers.scrollToEntry(pickerOf(this), item);
  }

  onBeforeRenderingPicker(): void {
    pickers.callTypeHook(this, "_onBeforeRendering");
  }

  onAfterRenderingPicker(): void {
    pickers.callTypeHook(this, "_onAfterRendering");
  }

  _onAfterRenderingPopover(): void {
    const popover = pickers.popoverOf<SelectPopover>(this);
    pickers.alignPopover(popover);
    if (Device.system.phone) popover?._setMinWidth("100%");
    else popover?._setWidth(toRem(this.$().outerWidth() ?? 0));
  }

  onBeforeOpen(): void {
    this.addStyleClass(PRESSED);
    this.addContent();
    pickers.callTypeHook(this, "_onBeforeOpen");
  }

  _onBeforeOpenDialog(): void {
    const field = pickers.headerFieldOf(pickerOf(this));
    field?.setValue(this.getSelectedItem()?.getText());
    field?.setTextDirection(this.getTextDirection()).setTextAlign(this.getTextAlign());
  }

  onAfterOpen(): void {
    this.getFocusDomRef()?.setAttribute("aria-expanded", "true");
    this.scrollToItem(this.getSelectedItem());
  }

  onBeforeClose(): void {
    this.removeStyleClass(PRESSED);
  }

  onAfterClose(): void {
    this.getFocusDomRef()?.setAttribute("aria-expanded", "false");
  }

  // Mouse and finger

  getOpenArea(): HTMLElement | null {
    return this.getDomRef();
  }

  ontouchstart(event: ControlEvent): void {
    event.setMarked();
    if (this.getEnabled() && this.isOpenArea(event.target)) this.addStyleClass(PRESSED);
  }

  ontouchend(event: ControlEvent): void {
    event.setMarked();
    if (this.getEnabled()) pickers.endPress(this, event.target, PRESSED);
  }

  /** Ends the pressed look when the touch turns into scrolling. */
  ontouchcancel(event: ControlEvent): void {
    this.ontouchend(event);
  }

  ontap(event: ControlEvent): void {
    event.setMarked();
    if (this.getEnabled()) pickers.toggleByTap(this, event.target, PRESSED);
  }

  // Keys

  onkeypress(event: ControlEvent): void {
    event.setMarked();
    if (!this.getEnabled()) return;
    fnHandleKeyboardNavigation(this, this.findNextItemByFirstCharacter(String.fromCharCode(event.which)));
  }

  onqelshow(event: ControlEvent): void {
    claim(event);
    this.toggleOpenState();
  }

  onqelhide(event: ControlEvent): void {
    this.onqelshow(event);
  }

  /** Confirms like Enter. While closed, the key is left to a popup around the field. */
  onqelescape(event: ControlEvent): void {
    if (this.isOpen()) this.onqelenter(event);
  }

  onqelenter(event: ControlEvent): void {
    event.setMarked();
    this.close();
    this._checkSelectionChange();
  }

  onqelspace(event: ControlEvent): void {
    claim(event);
    if (this.isOpen()) this._checkSelectionChange();
    this.toggleOpenState();
  }

  onqeldown(event: ControlEvent): void {
    claim(event);
    moveByItem(this, 1);
  }

  onqelup(event: ControlEvent): void {
    claim(event);
    moveByItem(this, -1);
  }

  onqelhome(event: ControlEvent): void {
    claim(event);
    fnHandleKeyboardNavigation(this, this.getSelectableItems().at(0));
  }

  onqelend(event: ControlEvent): void {
    claim(event);
    fnHandleKeyboardNavigation(this, this.findLastEnabledItem(this.getSelectableItems()));
  }

  onqelpagedown(event: ControlEvent): void {
    claim(event);
    moveByPage(this, 1);
  }

  onqelpageup(event: ControlEvent): void {
    claim(event);
    moveByPage(this, -1);
  }

  // Focus

  /** Restores the focus after a rendering. A change by keys that is not yet reported stays pending. */
  override applyFocusInfo(info: FocusInfo): this {
    const reported = this._oReportedItem;
    super.applyFocusInfo(info);
    this._oReportedItem = reported;
    return this;
  }

  onfocusin(event: ControlEvent): void {
    this._noteReportedSelection();
    if (event.target !== this.getFocusDomRef()) this.focus();
  }

  onfocusout(): void {
    if (!this._bRendering) this._checkSelectionChange();
  }

  onqelfocusleave(event: FocusLeaveEvent): void {
    pickers.keepFocusInField(this, event);
  }
}

/** Selects a native option, also by attribute so that resetting a form does not bring an earlier one back. */
function markOption(native: HTMLSelectElement, index: number): void {
  native.querySelector("[selected]")?.removeAttribute("selected");
  native.options[index]?.setAttribute("selected", "");
  native.selectedIndex = index;
}

ownPicker(Select.prototype);
selection.selectOneItem(Select.prototype);
IconPool.insertFontFaceStyle();
