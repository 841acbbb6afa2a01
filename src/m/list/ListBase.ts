import { declareClass, isA, type Optional, published, typed } from "../../base/classes";
import { isMovingAlong } from "../../base/managed/movedRecords";
import { settingsFirst } from "../../base/managed/settings";
import type { default as ManagedObject, AggregationBindingInfo, Group, Reference } from "../../base/ManagedObject";
import Control from "../../core/Control";
import type ItemNavigation from "../../core/delegate/ItemNavigation";
import type { FocusInfo } from "../../core/Element";
import { getCore } from "../../kit/core";
import { focus } from "../../kit/dom";
import type { ControlEvent } from "../../kit/events";
import { load } from "../../kit/load";
import { delayedCall, type TimerId } from "../../kit/timers";
import ChangeReason from "../../model/ChangeReason";
import type Context from "../../model/Context";
import type ListBinding from "../../model/ListBinding";
import { leaveSecondTapOut } from "../../platform/gestures/secondTap";
import { type BackgroundDesign, ListMode, type ListSeparators, ListType, type SwipeDirection } from "../enums";
import { libraryText } from "../shared/texts";
import { dropStalePaths, showBoundSelection } from "./boundSelection";
import type GrowingEnablement from "./growing/GrowingEnablement";
import type ListItemBase from "./items/ListItemBase";
import { destroyItemNavigation, followRenderedRow, keyboardMethods, type KeyboardMethods } from "./keyboard";
import { recoverFocus } from "./rowGap";
import * as selection from "./selection";
import * as swipe from "./swipe";
import * as updateCycle from "./updateCycle";

/** How many entries a list shows, and how many there are. */
export interface GrowingInfo {
  actual: number;
  total: number;
}

const ITEM = { type: "qel.m.ListItemBase" };
const COUNTS = { actual: { type: "int" }, total: { type: "int" } };
const UPDATE = { reason: { type: "string" }, ...COUNTS };

export default interface ListBase extends KeyboardMethods {}

/** The base of all lists and tables: a column of items that can be selected, deleted, swiped and loaded page by page. */
@published
export default class ListBase extends declareClass(Control, "qel.m.ListBase", {
  library: "qel.m",
  properties: {
    /** Whether the list stands apart from the edges of its container, as a card. */
    inset: { type: "boolean", group: "Appearance", defaultValue: false },
    /** The title above the items. A header toolbar replaces it. */
    headerText: { type: "string", group: "Misc", defaultValue: null },
    /** @deprecated Has no effect. */
    headerDesign: { type: "qel.m.ListHeaderDesign", group: "Appearance", defaultValue: "Standard" },
    footerText: { type: "string", group: "Misc", defaultValue: null },
    /** Whether and how items are selected or deleted. */
    mode: { type: "qel.m.ListMode", group: "Behavior", defaultValue: "None" },
    width: { type: "qel.ui.core.CSSSize", group: "Dimension", defaultValue: "100%" },
    /** Whether a tap anywhere on an item selects it, instead of pressing it. */
    includeItemInSelection: { type: "boolean", group: "Behavior", defaultValue: false },
    showUnread: { type: "boolean", group: "Misc", defaultValue: false },
    /** The text of an empty list; "No data" by default. */
    noDataText: { type: "string", group: "Misc", defaultValue: null },
    showNoData: { type: "boolean", group: "Misc", defaultValue: true },
    /** Whether the list is busy while its binding fetches data. */
    enableBusyIndicator: { type: "boolean", group: "Behavior", defaultValue: true },
    /** Whether the items' mode controls slide in after a change of the mode. */
    modeAnimationOn: { type: "boolean", group: "Misc", defaultValue: true },
    showSeparators: { type: "qel.m.ListSeparators", group: "Appearance", defaultValue: "All" },
    /** The swipes that bring in the swipe content. Mirrored on right-to-left pages. */
    swipeDirection: { type: "qel.m.SwipeDirection", group: "Misc", defaultValue: "Both" },
    /** Whether bound items are loaded page by page. */
    growing: { type: "boolean", group: "Behavior", defaultValue: false },
    /** The size of a page, for growing and for Page Up and Page Down. */
    growingThreshold: { type: "int", group: "Misc", defaultValue: 20 },
    /** The text of the row that loads the next page; "More" by default. */
    growingTriggerText: { type: "string", group: "Appearance", defaultValue: null },
    /** Whether scrolling to the end loads the next page. */
    growingScrollToLoad: { type: "boolean", group: "Behavior", defaultValue: false },
    /** Whether the selection of bound items survives sorting, filtering and refreshing. */
    rememberSelections: { type: "boolean", group: "Behavior", defaultValue: true },
  },
  defaultAggregation: "items",
  aggregations: {
    items: { type: "qel.m.ListItemBase", multiple: true, singularName: "item", bindable: "bindable" },
    /** The control that appears over an item when the user swipes it; a delete button, for example. */
    swipeContent: { type: "qel.ui.core.Control", multiple: false },
    headerToolbar: { type: "qel.m.Toolbar", multiple: false },
    /** A toolbar below the header that describes the list's state; its filter, for example. */
    infoToolbar: { type: "qel.m.Toolbar", multiple: false },
  },
  associations: {
    ariaLabelledBy: { type: "qel.ui.core.Control", multiple: true, singularName: "ariaLabelledBy" },
  },
  events: {
    /** The user changed the selection. `listItem` and `selected` describe the first of the changed items. */
    selectionChange: {
      parameters: {
        listItem: ITEM,
        listItems: { type: typed<ListItemBase[]>("qel.m.ListItemBase[]") },
        selected: { type: "boolean" },
      },
    },
    /** @deprecated Use `selectionChange`, right after which this is fired. */
    select: { parameters: { listItem: ITEM } },
    /** The user wants an item deleted. Removing it, or its data, is up to the application. */
    delete: { parameters: { listItem: ITEM } },
    /** The swipe content is about to come in. A listener may replace it, or prevent that. */
    swipe: {
      allowPreventDefault: true,
      parameters: {
        listItem: ITEM,
        swipeContent: { type: "qel.ui.core.Control" },
        srcControl: { type: "qel.ui.core.Element" },
      },
    },
    growingStarted: { parameters: COUNTS },
    growingFinished: { parameters: COUNTS },
    /** The bound items are about to change. */
    updateStarted: { parameters: UPDATE },
    /** The bound items have changed, and the page shows them. */
    updateFinished: { parameters: UPDATE },
    /** An item was pressed; `srcControl` is the control that was hit. Not fired for items of the type Inactive. */
    itemPress: { parameters: { listItem: ITEM, srcControl: { type: "qel.ui.core.Element" } } },
  },
}) {
  /** The class of the elements between which the arrow keys move. */
  declare sNavItemClass: string;

  declare _bSelectionMode: boolean;
  /** The selected item of the single-selection modes. */
  declare _oSelectedItem: ListItemBase | null;
  /** The context paths of the selected entries, shown or not, in the order of their selection. @internal */
  declare _oSelectedPaths: Set<string>;
  declare _sLastMode?: ListMode;

  /** True from `updateStarted` until the rendering that shows the update. */
  declare _bUpdating: boolean;
  /** True from a binding's refresh until the change that answers it. */
  declare _bReceivingData: boolean;
  /** Whether the busy state is the list's own doing, and not the application's. */
  declare _bBusy: boolean;
  declare _sBusyTimer?: TimerId;
  declare _sUpdateReason?: string;
  declare _oGrowingDelegate: GrowingEnablement | null;

  declare _oItemNavigation?: ItemNavigation;
  /** Whether the item navigation has to be started again before it is used. */
  declare _bItemNavigationInvalidated?: boolean;
  /** The ids of the elements between which Alt with an arrow key moves. */
  declare _aNavSections: string[];
  declare _bIgnoreFocusIn?: boolean;
  declare _bRendering: boolean;
  /** The position, among an item's tab stops, to which F7 returns. All items share it. */
  declare _iLastFocusPosOfItem?: number;

  declare _swipedItem?: ListItemBase;
  declare _isSwipeActive?: boolean;
  declare _bRerenderSwipeContent?: boolean;
  /** Whether a control inside the list took the last touch start. */
  declare _eventHandledByControl?: boolean;

  /** Returns the background design. Exists only on subclasses that declare that property. */
  getBackgroundDesign?(): BackgroundDesign;
  /** Hook: returns true if growing may only append items, and has to rebuild them for any other change. */
  checkGrowingFromScratch?(): boolean;

  override init(): void {
    this._bSelectionMode = false;
    this._oSelectedItem = null;
    this._oSelectedPaths = new Set();
    this._bUpdating = this._bReceivingData = this._bBusy = false;
    this._oGrowingDelegate = null;
    this._aNavSections = [];
    this._bRendering = false;
    this.data("qel-ui-fastnavgroup", "true", true);
  }

  override onBeforeRendering(): void {
    this._bRendering = true;
    this._aNavSections = [];
    this.close();
  }

  override onAfterRendering(): void {
    this._bRendering = false;
    this._sLastMode = this.getMode();
    this._endRendering();
  }

  /** Follows a rendering of the list or, in place of that, of its new items alone. */
  _endRendering(): void {
    this._bItemNavigationInvalidated = true;
    recoverFocus(this);
    if (!this._oGrowingDelegate && this.isBound("items")) this._updateFinished();
  }

  override exit(): void {
    this._oSelectedItem = null;
    this._oSelectedPaths.clear();
    this._aNavSections = [];
    updateCycle.release(this);
    destroyItemNavigation(this);
    this.close();
  }

  /** Returns the list's id, or with a suffix the id of that part of its DOM. */
  override getId(suffix?: string): string {
    return suffix ? `${this.sId}-${suffix}` : this.sId;
  }

  /** Hook: returns whether the renderer writes the items. */
  shouldRenderItems(): boolean {
    return true;
  }

  getItemsContainerDomRef(): HTMLElement | null {
    return this.getDomRef("listUl");
  }

  getVisibleItems(): ListItemBase[] {
    return this.getItems().filter((item) => item.getVisible());
  }

  // Settings that change the DOM in place

  override setInset(value: Optional<boolean>): this {
    const inset = this.validateProperty("inset", value);
    if (inset === this.getInset()) return this;
    this.setProperty("inset", inset, true);
    this.$().toggleClass("qelMListInsetBG", inset);
    this.$("listUl").add(this.$("triggerList")).toggleClass("qelMListInset", inset);
    swipe.reposition(this);
    return this;
  }

  override setWidth(width: Optional<string>): this {
    this.setProperty("width", width, true);
    this.$().css("width", this.getWidth());
    return this;
  }

  /** Changes the background in place. A subclass that declares `backgroundDesign` calls it as its setter. */
  setBackgroundDesign(design: Optional<BackgroundDesign>): this {
    return this._setClassProperty("backgroundDesign", design, "qelMListBG");
  }

  override setShowSeparators(separators: Optional<ListSeparators>): this {
    return this._setClassProperty("showSeparators", separators, "qelMListShowSeparators", "listUl");
  }

  private _setClassProperty(name: string, value: unknown, classPrefix: string, part?: string): this {
    const formerClass = classPrefix + this.getProperty<string>(name);
    this.setProperty(name, value, true);
    this.$(part)
      .removeClass(formerClass)
      .addClass(classPrefix + this.getProperty<string>(name));
    return this;
  }

  override setIncludeItemInSelection(value: Optional<boolean>): this {
    const included = this.validateProperty("includeItemInSelection", value);
    if (included === this.getIncludeItemInSelection()) return this;
    this.setProperty("includeItemInSelection", included, true);
    for (const item of this.getItems()) item.$().toggleClass("qelMLIBCursor", item.isClickable());
    return this;
  }

  /** Returns the text of an empty list. With `checkBusy`, that is "" while the list is fetching data. */
  override getNoDataText(checkBusy?: boolean): string {
    if (checkBusy && this._bBusy) return "";
    return super.getNoDataText() || libraryText("LIST_NO_DATA");
  }

  override setNoDataText(text: Optional<string>): this {
    this.setProperty("noDataText", text, true);
    this.$("nodata-text").text(this.getNoDataText());
    return this;
  }

  // Selection

  /** Sets how items are selected or deleted. A single selected item stays selected in the next selection mode. */
  override setMode(mode: Optional<ListMode>): this {
    selection.changeMode(this, this.validateProperty("mode", mode));
    return this;
  }

  /** Returns the mode that the list had at its last rendering. */
  getLastMode(): ListMode | undefined {
    return this._sLastMode;
  }

  /** Returns the first selected item, or null if none is selected. */
  getSelectedItem(): ListItemBase | null {
    return this.getItems().find((item) => item.getSelected()) ?? null;
  }

  getSelectedItems(): ListItemBase[] {
    return this.getItems().filter((item) => item.getSelected());
  }

  /** Selects or deselects one of the list's items. Fires `selectionChange` only with `fireEvent`. */
  setSelectedItem(item: Optional<ListItemBase>, select = true, fireEvent?: boolean): void {
    selection.selectItem(this, item, Boolean(select), fireEvent);
  }

  setSelectedItemById(id: string, select?: boolean): void {
    this.setSelectedItem(getCore().byId<ListItemBase>(id), select);
  }

  /** Returns the selected items' contexts. With `all`, also those of remembered entries that are filtered out. */
  getSelectedContexts(all?: boolean): Context[] {
    return selection.getContexts(this, all);
  }

  /** Deselects every item. With `all`, also the selected entries that have no item at the moment. */
  removeSelections(all?: boolean, fireEvent?: boolean): this {
    selection.deselectAll(this, all, fireEvent);
    return this;
  }

  /** Selects every item. Does nothing unless the mode is MultiSelect. */
  selectAll(fireEvent?: boolean): this {
    if (this.getMode() === ListMode.MultiSelect) selection.selectAll(this, fireEvent);
    return this;
  }

  /** Returns whether the user may select all items at once. @internal */
  _offersSelectAll(): boolean {
    return this.getMode() === ListMode.MultiSelect;
  }

  /** Returns whether every item that can be selected is selected. Returns false for an empty list. */
  isAllSelectableSelected(): boolean {
    const items = this.getItems();
    return items.length > 0 && this.getSelectedItems().length === items.filter((item) => item.isSelectable()).length;
  }

  override setRememberSelections(remember: Optional<boolean>): this {
    this.setProperty("rememberSelections", remember, true);
    if (!this.getRememberSelections()) this._oSelectedPaths.clear();
    return this;
  }

  /** Replaces the remembered paths. They take effect on the items that are added from now on. */
  setSelectedContextPaths(paths?: readonly string[] | null): this {
    this._aSelectedPaths = paths ?? [];
    return this;
  }

  /** Returns the context paths of the remembered selection, including entries that have no item at the moment. */
  getSelectedContextPaths(): string[] {
    return this._aSelectedPaths;
  }

  get _aSelectedPaths(): string[] {
    return Array.from(this._oSelectedPaths);
  }

  set _aSelectedPaths(paths: readonly string[]) {
    this._oSelectedPaths = new Set(paths);
  }

  _updateSelectedPaths(item: ListItemBase, selected = item.getSelected()): void {
    selection.remember(this, item, selected);
  }

  _fireSelectionChangeEvent(listItems: ListItemBase[]): void {
    const listItem = listItems.at(0);
    if (!listItem) return;
    this.fireSelectionChange({ listItem, listItems, selected: listItem.getSelected() });
    this.fireSelect({ listItem });
  }

  override addAggregation(name: string, child: Optional<ManagedObject>, suppress?: boolean): this {
    selection.admit(this, name, child, () => super.addAggregation(name, child, suppress));
    return this;
  }

  override insertAggregation(name: string, child: Optional<ManagedObject>, index?: number, suppress?: boolean): this {
    selection.admit(this, name, child, () => super.insertAggregation(name, child, index, suppress));
    return this;
  }

  override removeAggregation<Child extends ManagedObject = ManagedObject>(
    name: string,
    child: Child | Reference,
    suppress?: boolean,
  ): Child | null {
    const removed = super.removeAggregation<Child>(name, child, suppress);
    if (Object.is(removed, this._oSelectedItem)) this._oSelectedItem = null;
    if (Object.is(removed, this._swipedItem)) this.close();
    return removed;
  }

  override removeAllAggregation<Child extends ManagedObject = ManagedObject>(
    name: string,
    suppress?: boolean,
  ): Child[] {
    if (name === "items") this._oSelectedItem = null;
    return super.removeAllAggregation<Child>(name, suppress);
  }

  override destroyAggregation(name: string, suppress?: boolean): this {
    if (name === "items") this._oSelectedItem = null;
    super.destroyAggregation(name, suppress);
    if (this._swipedItem?.bIsDestroyed) this.close();
    return this;
  }

  // What the items report

  /** Called by an item before its `selected` changes, whether by the user, the application or a binding. */
  onItemSelectedChange(item: ListItemBase, selected: boolean): void {
    selection.followItem(this, item, selected);
  }

  /** Called by an item that the user has selected or deselected. Fires `selectionChange`. */
  onItemSelect(item: ListItemBase, selected: boolean): void {
    const isNews = this.getMode() === ListMode.MultiSelect || (this._bSelectionMode && selected);
    if (isNews) this._fireSelectionChangeEvent([item]);
  }

  onItemPress(listItem: ListItemBase, srcControl: ControlEvent["srcControl"]): void {
    if (listItem.getType() === ListType.Inactive) return;
    delayedCall(0, this, () => listItem.bIsDestroyed || this.fireItemPress({ listItem, srcControl }));
  }

  onItemDelete(listItem: ListItemBase): void {
    leaveSecondTapOut();
    this.fireDelete({ listItem });
  }

  onItemDOMUpdate(_item: ListItemBase): void {
    if (!this._bRendering && !this._oGrowingDelegate?.isPlacingItems()) followRenderedRow(this);
  }

  // Bound items

  override _bindAggregation(name: string, info: AggregationBindingInfo): void {
    if (name === "items") this._resetItemsBinding();
    super._bindAggregation(name, info);
  }

  override setBindingContext(context: Optional<Context>, modelName?: string): this {
    this._resetItemsBinding();
    super.setBindingContext(context, modelName);
    // Items that do not depend on the context are still there.
    showBoundSelection(this);
    return this;
  }

  /** Hands models and contexts to the items. They change over one by one, so their selection is shown afterwards. */
  override propagateProperties(which: string | true | undefined): void {
    super.propagateProperties(which);
    if (!this.isBound("items")) showBoundSelection(this);
  }

  _resetItemsBinding(): void {
    if (this.isBound("items")) updateCycle.reset(this);
  }

  /** Brings the items in line with their binding. Called for every change of that binding. */
  updateItems(reason?: string): this {
    const leavesEntries =
      reason === ChangeReason.Context && !isMovingAlong() && this._peekAggregation("items").length > 0;
    if (leavesEntries) selection.leaveEntries(this);
    else selection.followEntries(this);
    if (this._oGrowingDelegate) this._oGrowingDelegate.updateItems(reason);
    else updateCycle.rebuildItems(this, reason);
    if (leavesEntries) showBoundSelection(this);
    dropStalePaths(this);
    return this;
  }

  /** Shows the busy indicator and makes the items binding fetch its data. Called when that binding is refreshed. */
  refreshItems(reason?: string): this {
    this._showBusyIndicator();
    updateCycle.watchRequests(this);
    if (this._oGrowingDelegate) this._oGrowingDelegate.refreshItems(reason);
    else updateCycle.requestItems(this, reason);
    return this;
  }

  /** Returns the length of the items binding, or without one the number of items. */
  getMaxItemsCount(): number {
    const binding = this.getBinding<ListBinding>("items");
    return binding ? binding.getLength() || 0 : this._peekAggregation("items").length;
  }

  _updateStarted(reason?: string): void {
    if (this._bReceivingData || this._bUpdating) return;
    this._bUpdating = true;
    this._fireUpdateStarted(reason);
  }

  _updateFinished(): void {
    if (this._bReceivingData || !this._bUpdating) return;
    this._fireUpdateFinished();
    this._bUpdating = false;
  }

  _fireUpdateStarted(reason?: string, info?: GrowingInfo): void {
    updateCycle.announceStart(this, reason, info);
  }

  _fireUpdateFinished(info?: GrowingInfo): void {
    // The rows are there. What is pressed or typed before the event must reach them.
    this._hideBusyIndicator();
    delayedCall(0, this, () => updateCycle.announceEnd(this, info));
  }

  override setEnableBusyIndicator(enable: Optional<boolean>): this {
    this.setProperty("enableBusyIndicator", enable, true);
    if (!this.getEnableBusyIndicator()) this._hideBusyIndicator();
    return this;
  }

  _showBusyIndicator(): void {
    if (this.getEnableBusyIndicator() && !this.getBusy() && !this._bBusy) updateCycle.beginBusy(this);
  }

  _hideBusyIndicator(): void {
    if (this._bBusy) updateCycle.endBusy(this);
  }

  /** Appends the header of a group: the given one, or else one that shows the group's text or key. */
  addItemGroup(group: Group, header?: ListItemBase, suppressInvalidate?: boolean): ListItemBase {
    const item = header ?? updateCycle.createGroupHeader(group);
    this.addAggregation("items", item, suppressInvalidate);
    return item;
  }

  /** Destroys all group headers among the items. */
  removeGroupHeaders(suppressInvalidate?: boolean): void {
    for (const item of this.getItems()) {
      if (isA(item, "qel.m.GroupHeaderListItem")) item.destroy(suppressInvalidate);
    }
  }

  // Growing

  /**
   * Applies the paging settings first, since a binding may make the items at once, and has none of the selection's come after
   * the items.
   */
  override applySettings(settings?: object | null, scope?: object): this {
    const names = Object.keys(settings ?? {});
    const beforeItems = names.includes("items") ? names.slice(0, names.indexOf("items")) : names;
    const ordered = settingsFirst(settings, [...beforeItems, "rememberSelections", "mode"]);
    return super.applySettings(settingsFirst(ordered, ["growing", "growingThreshold"]), scope);
  }

  override setGrowing(value: unknown): this {
    const growing = Boolean(value);
    if (growing === this.getGrowing()) return this;
    this.setProperty("growing", growing, !growing);
    this._oGrowingDelegate?.destroy();
    this._oGrowingDelegate = growing ? new (load("qel/m/GrowingEnablement"))(this) : null;
    return this;
  }

  override setGrowingThreshold(threshold: Optional<number>): this {
    this.setProperty("growingThreshold", threshold, true);
    this._oItemNavigation?.setPageSize(this.getGrowingThreshold());
    return this;
  }

  override setGrowingTriggerText(text: Optional<string>): this {
    this.setProperty("growingTriggerText", text, true);
    this._oGrowingDelegate?.setTriggerText(this.getGrowingTriggerText());
    return this;
  }

  /** Tells how many entries are shown and how many there are. Returns null unless the list is growing. */
  getGrowingInfo(): GrowingInfo | null {
    return this._oGrowingDelegate?.getInfo() ?? null;
  }

  onBeforePageLoaded(info: GrowingInfo, reason?: string): void {
    this._fireUpdateStarted(reason, info);
    this.fireGrowingStarted({ ...info });
  }

  onAfterPageLoaded(info: GrowingInfo, _reason?: string): void {
    this._fireUpdateFinished(info);
    this.fireGrowingFinished({ ...info });
  }

  // Focus

  override getFocusDomRef(): HTMLElement | null {
    return this.getNavigationRoot();
  }

  override applyFocusInfo(_info: FocusInfo): this {
    focus(this.getDomRef());
    return this;
  }

  // Swiping

  override setSwipeDirection(direction: Optional<SwipeDirection>): this {
    return this.setProperty("swipeDirection", direction, true);
  }

  override setSwipeContent(content: Optional<Control>): this {
    this.setAggregation("swipeContent", content, !this._isSwipeActive);
    this._bRerenderSwipeContent = true;
    return this.toggleStyleClass("qelMListSwipable", Boolean(content));
  }

  /** Returns the item over which the swipe content is shown, or null while it is not shown. */
  getSwipedItem(): ListItemBase | null {
    return (this._isSwipeActive && this._swipedItem) || null;
  }

  /** Schedules a rendering of the list. If the change came from the swipe content, renders only that. */
  override invalidate(origin?: ManagedObject): void {
    if (origin && origin === this.getSwipeContent()) swipe.contentChanged(this);
    else super.invalidate(origin);
  }

  /** Hides the swipe content, if it is shown. */
  close(): this {
    swipe.swipeOut(this);
    return this;
  }

  ontouchstart(event: ControlEvent): void {
    this._eventHandledByControl = event.isMarked();
    swipe.expectSwipe(this, event);
  }

  onswipeleft(event: ControlEvent): void {
    swipe.handleSwipe(this, event);
  }

  onswiperight(event: ControlEvent): void {
    swipe.handleSwipe(this, event);
  }
}

Object.assign(ListBase.prototype, keyboardMethods, { sNavItemClass: "qelMLIB" });
