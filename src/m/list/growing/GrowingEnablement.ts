import { declareClass, published } from "../../../base/classes";
import { getGroup } from "../../../base/managed/aggregationBinding";
import { moveToEntry } from "../../../base/managed/keptChildren";
import { createForEntry } from "../../../base/managed/listChildren";
import type { Group, ListBindingInfo } from "../../../base/ManagedObject";
import BaseObject from "../../../base/Object";
import type ScrollEnablement from "../../../core/delegate/ScrollEnablement";
import { renderControlsInto } from "../../../core/rendering/inPlace";
import { isUnfocused } from "../../../core/rendering/keptFocus";
import { findOldNode, type InsertPosition } from "../../../core/rendering/markup";
import type { RenderFacade, RenderWriter } from "../../../core/rendering/RenderManager";
import { getCore } from "../../../kit/core";
import Device from "../../../kit/Device";
import { domById } from "../../../kit/dom";
import { delayedCall } from "../../../kit/timers";
import ChangeReason from "../../../model/ChangeReason";
import type Context from "../../../model/Context";
import type { ContextList } from "../../../model/ListBinding";
import { listDiff } from "../../../model/listDiff";
import BusyIndicator from "../../busyIndicator/BusyIndicator";
import { getScrollDelegate } from "../../shared/scrolling";
import { libraryText } from "../../shared/texts";
import type CustomListItem from "../items/CustomListItem";
import type ListItemBase from "../items/ListItemBase";
import type { default as ListBase, GrowingInfo } from "../ListBase";
import { focusGap } from "../rowGap";
import * as swipe from "../swipe";
import { createLoadingRow, createTrigger } from "./actionRows";
import { type Entry, keepAround, type KeptRows, ShownRows } from "./shownRows";

type ItemsInfo = ListBindingInfo<ListItemBase>;

const RESET_REASONS: unknown[] = [ChangeReason.Sort, ChangeReason.Filter, ChangeReason.Context, ChangeReason.Refresh];
const BUSY_CLASS = "qelMGrowingListBusyIndicatorVisible";

/** For each scroll delegate, the function that takes it from the list that it serves. It serves one at a time. */
const releasers = new WeakMap<ScrollEnablement, () => void>();

/**
 * Shows the entries of a list's items binding page by page. It takes over the list's updates, and writes new items
 * straight into the page, so that the items already there are not rendered again. An edited entry keeps its item.
 */
@published
export default class GrowingEnablement extends declareClass(BaseObject, "qel.m.GrowingEnablement") {
  /** The list, or null once this delegate is destroyed. */
  _oControl: ListBase | null;
  /** The items in the list, without group headers. */
  _iRenderedDataItems: number;
  /** How many entries are asked of the binding. */
  _iItemCount: number;
  /** True from the report of a page's start to that of its end. */
  _bLoading = false;
  /** Whether the binding has sent a request, whose answer belongs to the page that is loading. */
  _bDataRequested = false;

  private _bRebuilding = false;
  /** The last rebuild that was asked for during another. */
  private _fnRebuildQ: (() => void) | null = null;
  /** The path by which the last update was grouped. */
  private _sGroupingPath = "";
  private readonly _oShown: ShownRows;
  /** The reasons of the update that runs, and of those that its new items have caused by writing to the model. */
  private _aUpdates: (string | undefined)[] = [];
  /** The element that holds the items; null except during an update. */
  private _oContainerDomRef: HTMLElement | null = null;
  /** Collects a run of new items while a diff is applied. */
  private _oRenderManager: RenderFacade | null = null;

  private _oTrigger?: CustomListItem;
  private _oLoading?: CustomListItem;
  private _oBusyIndicator?: BusyIndicator;
  private _oScrollDelegate: ScrollEnablement | null = null;
  private readonly _oResizes = new ResizeObserver(() => delayedCall(0, this, this._offerTriggerIfNeeded));
  /** The position of the first item of the page that was last asked for. */
  private _iPageStart = 0;
  /** Whether the loading row stands below the items, and not the trigger. Undefined before the first rendering. */
  private _bShowsLoading?: boolean;

  constructor(list: ListBase) {
    super();
    this._oControl = list;
    this._iRenderedDataItems = this._iItemCount = list.getItems().length;
    list.bUseExtendedChangeDetection = true;
    this._oShown = new ShownRows(list);
    list.addDelegate(this);
  }

  override destroy(): void {
    const list = this._oControl;
    if (!list) return;
    for (const control of [this._oBusyIndicator, this._oTrigger, this._oLoading]) control?.destroy();
    this._oBusyIndicator = this._oTrigger = this._oLoading = undefined;
    this._releaseScrollDelegate();

    list.$("triggerList").remove();
    list.bUseExtendedChangeDetection = false;
    list.removeDelegate(this);
    this._sGroupingPath = "";
    this._bLoading = false;
    this._oControl = null;
  }

  private get _oList(): ListBase {
    if (!this._oControl) throw new Error("The growing delegate was destroyed and cannot be used anymore.");
    return this._oControl;
  }

  private _peekItems(): readonly ListItemBase[] {
    return this._oList._peekAggregation<ListItemBase>("items");
  }

  private _getBindingInfo(): ItemsInfo | undefined {
    return this._oList.getBindingInfo<ItemsInfo>("items");
  }

  // Pages

  getInfo(): GrowingInfo {
    return { total: this._oList.getMaxItemsCount(), actual: this._iRenderedDataItems };
  }

  /** Makes the next update start over with the first page. */
  reset(): void {
    this._iItemCount = 0;
  }

  shouldReset(reason?: string): boolean {
    return RESET_REASONS.includes(reason);
  }

  /** Loads the next page. Does nothing while a page is loading, or when there is none left. */
  requestNewPage(): void {
    const list = this._oControl;
    if (!list || this._bLoading || this._iItemCount >= list.getMaxItemsCount()) return;
    this._showIndicator();
    this._iPageStart = this._peekItems().length;
    this._iItemCount += list.getGrowingThreshold();
    this.updateItems("Growing");
  }

  _triggerLoadingByScroll(): void {
    this.requestNewPage();
  }

  /** Makes the binding send its request. The items change with the update that follows the answer. */
  refreshItems(reason?: string): void {
    const list = this._oList;
    if (!this._bDataRequested) {
      this._bDataRequested = true;
      this._onBeforePageLoaded(reason);
    }
    list.getBindingInfo<ItemsInfo>("items")?.binding?.getContexts(0, list.getGrowingThreshold());
  }

  /** Brings the items in line with the binding. An update that is asked for during another runs after it. */
  updateItems(reason?: string): void {
    const updates = this._aUpdates;
    if (updates.length > 1 && updates.at(-1) === reason) return;
    if (updates.push(reason) > 1) return;
    try {
      for (; updates.length > 0 && this._oControl; updates.shift()) this._update(updates[0]);
    } finally {
      updates.length = 0;
    }
  }

  private _update(reason?: string): void {
    const restarts = this._iItemCount === 0 || this.shouldReset(reason) || this._peekItems().length === 0;
    if (restarts) this._iItemCount = this._oList.getGrowingThreshold();
    // Others must not push a row off the page while the user is working in it.
    const places = this._oShown.findPlacesInUse(this._getBindingInfo()?.binding);
    this._iItemCount = Math.max(this._iItemCount, ...places.map((place) => place + 1));
    if (this._bDataRequested) this._bDataRequested = false;
    else this._onBeforePageLoaded(reason);
    // A listener may have switched growing off, or destroyed the list.
    if (!this._oControl) return;

    const info = this._getBindingInfo();
    // A service may have the entry on a later page, which is looked for as far as the model's size limit.
    if (places.includes(-1) && info?.binding?.getContexts().dataRequested) {
      this._bDataRequested = true;
      return this._oShown.skipAnswer();
    }
    const contexts: ContextList = info?.binding?.getContexts(0, this._iItemCount) ?? [];
    if (contexts.dataRequested || info?.binding?._isReadAgain()) {
      this._bDataRequested = true;
      if (contexts.diff?.length === 0) return;
      // After a refresh the first page arrives before the others, whose rows the user may be working in.
      if (!restarts && !this._oShown.isComplete(contexts)) return this._oShown.skipAnswer();
    }
    // What the user works with outlasts a read that has failed.
    const mayLast = info?.binding?._isUnknown() && !this._oShown.isComplete(contexts);
    if (mayLast && this._oShown.isInUse()) this._oShown.skipAnswer();
    else this._showEntries(contexts, info);
    if (!this._bDataRequested) this._onAfterPageLoaded(reason);
  }

  /** Ends a page load whose request brought no change, so that the page can be asked for again. */
  stopWaiting(): void {
    if (!this._bDataRequested) return;
    this._bDataRequested = false;
    this._iItemCount = Math.min(this._iItemCount, this._iRenderedDataItems);
    this._onAfterPageLoaded();
  }

  _onBeforePageLoaded(reason?: string): void {
    this._bLoading = true;
    this._oList.onBeforePageLoaded(this.getInfo(), reason);
  }

  _onAfterPageLoaded(reason?: string): void {
    this._hideIndicator();
    this._updateTrigger();
    this._bLoading = false;
    this._oList.onAfterPageLoaded(this.getInfo(), reason);
  }

  // Items

  /**
   * Returns whether an update is putting items into the page. The list is told once when that is over, not by each
   * item.
   */
  isPlacingItems(): boolean {
    return this._oContainerDomRef !== null;
  }

  private _showEntries(contexts: ContextList, info: ItemsInfo | undefined): void {
    const list = this._oList;
    const entries = contexts.map((context) => ({ context, group: groupAt(context, info) }));
    const swiped = list.getSwipedItem();
    const focusedRow = isUnfocused() ? undefined : this._oShown.getRowsInUse().keys().next().value;
    const formerIndex = focusedRow ? list.indexOfItem(focusedRow) : -1;
    const focusedPath = this._oShown.findPathOf(focusedRow, info?.binding);

    this._oContainerDomRef = list.getItemsContainerDomRef();
    try {
      if (info && contexts.length > 0) this._changeItems(entries, contexts, info);
      else this.destroyListItems();
    } finally {
      this._oContainerDomRef = null;
    }

    this._oShown.record(entries, info);
    this._sGroupingPath = groupingPathOf(info);
    list._startItemNavigation(true);
    if (focusedRow?.bIsDestroyed && isUnfocused()) {
      const heir = list.getItems().find((row) => row.getBindingContextPath(info?.model) === focusedPath);
      if (heir && focusedPath) this._passFocusTo(list.indexOfItem(heir));
      else focusGap(list, formerIndex);
    }

    // The swipe content was meant for one entry, and must not act on the next.
    if (swiped && !swiped.bIsDestroyed) swipe.reposition(list);
    else list.close();
  }

  /** Focuses a row, or the list while that has no node. */
  private _passFocusTo(index: number): void {
    const rows = this._peekItems();
    const node = (rows.at(index) ?? rows.at(-1))?.getDomRef();
    if (node) node.focus({ preventScroll: true });
    else focusGap(this._oList, index);
  }

  private _changeItems(entries: Entry[], contexts: ContextList, info: ItemsInfo): void {
    if (!this._oContainerDomRef) return this.rebuildListItems(contexts, info, true);

    const inUse = this._oShown.getRowsInUse();
    const kept = this._oShown.match(entries, contexts.diff, info);
    // Group headers and merged cells depend on the rows around them.
    const merges = this._oList.checkGrowingFromScratch?.();

    if (!kept) {
      this.rebuildListItems(contexts, info, false);
    } else if (!merges && !info.binding?.isGrouped()) {
      this._patchItems(kept, contexts, info, inUse);
    } else if (groupingPathOf(info) === this._sGroupingPath && this._oShown.isContinuedBy(entries, kept)) {
      this.addListItems(contexts.slice(this._iRenderedDataItems), info, true);
      if (merges && contexts.diff?.some(({ type }) => type === "delete") !== false) this._oList.invalidate();
    } else if (kept.some((row) => row && inUse.has(row))) {
      this._patchItems(kept, contexts, info, inUse);
      this._insertGroupHeaders(entries, info);
      this._oList.invalidate();
    } else {
      this.rebuildListItems(contexts, info, false);
    }
  }

  /** Removes rows first and points the others at their entries, so that no row acts on a path that it has lost. */
  private _patchItems(kept: KeptRows, contexts: Context[], info: ItemsInfo, inUse: Map<ListItemBase, boolean>): void {
    const list = this._oList;
    if (this._sGroupingPath) list.removeGroupHeaders(true);
    const [anchor] = inUse.keys();
    const rows = [...keepAround(anchor, this._peekItems(), kept)];
    const inserts = listDiff(this._peekItems(), rows).filter(({ type }) => type === "insert");
    for (const { index } of inserts) rows[index] = undefined;

    // A row in use that has to pass others is taken out and comes back in its new place.
    const moving = kept.map((row, index) => (row && !rows[index] && inUse.has(row) ? row : undefined));
    const staying = new Set([...rows, ...moving]);
    for (const row of list.getItems()) if (!staying.has(row)) this.deleteListItem(row);
    contexts.forEach((context, index) => {
      const row = rows[index] ?? moving[index];
      if (row) moveToEntry(row, list, context, info.model);
    });
    for (const row of moving) if (row) this._takeOut(row);

    // Each run of consecutive new rows reaches the page at once.
    this._oRenderManager = getCore().createRenderManager();
    try {
      inserts.forEach(({ index }, position) => {
        this.insertListItem(moving[index] ?? createItem(contexts[index], info), index);
        if (inserts.at(position + 1)?.index !== index + 1) this._flushBefore(index + 1);
      });
    } finally {
      this._oRenderManager.destroy();
      this._oRenderManager = null;
    }
    this._iRenderedDataItems = contexts.length;
  }

  private _takeOut(row: ListItemBase): void {
    this._iRenderedDataItems--;
    this._oList.removeAggregation("items", row, true);
  }

  private _insertGroupHeaders(entries: Entry[], info: ItemsInfo): void {
    const list = this._oList;
    let headerCount = 0;
    entries.forEach(({ group }, index) => {
      if (!group || (index > 0 && group.key === entries[index - 1].group?.key)) return;
      const header = list.addItemGroup(group, info.groupHeaderFactory?.(group) as ListItemBase | undefined, true);
      list.removeAggregation("items", header, true);
      list.insertAggregation("items", header, index + headerCount++, true);
    });
  }

  private _flushBefore(index: number): void {
    if (this._oContainerDomRef) this._oRenderManager?.flush(this._oContainerDomRef, false, this._positionBefore(index));
  }

  /**
   * Returns the node of the item at `index`, or true for the end. Counting children would fail, as pop-ins lie among
   * them.
   */
  private _positionBefore(index: number): InsertPosition {
    const item = this._peekItems().at(index);
    const node = item && findOldNode(item);
    return node?.parentElement === this._oContainerDomRef ? node : true;
  }

  /** Replaces all items by new ones for the contexts. A rebuild that is asked for during another runs after it. */
  rebuildListItems(contexts: Context[], info: ItemsInfo, suppressInvalidate?: boolean): void {
    if (this._bRebuilding) {
      this._fnRebuildQ = () => this.rebuildListItems(contexts, info, suppressInvalidate);
      return;
    }
    this._bRebuilding = true;
    try {
      this.destroyListItems();
      this.addListItems(contexts, info, suppressInvalidate);
    } finally {
      this._bRebuilding = false;
    }

    const queued = this._fnRebuildQ;
    this._fnRebuildQ = null;
    queued?.();
  }

  destroyListItems(): void {
    this._oList.destroyAggregation("items");
    this._iRenderedDataItems = 0;
  }

  addListItems(contexts: Context[], info: ItemsInfo, suppressInvalidate?: boolean): void {
    for (const context of contexts) this.addListItem(createItem(context, info), suppressInvalidate);
  }

  /** Appends an item, after a header if it begins a group. Without invalidation it is rendered at once. */
  addListItem(item: ListItemBase, suppressInvalidate?: boolean): void {
    this._iRenderedDataItems++;
    const info = this._getBindingInfo();
    const group = groupOf(item, info);
    const lastItem = this._peekItems().at(-1);
    if (group && (!lastItem || groupOf(lastItem, info)?.key !== group.key)) {
      this.addItemGroup(group, info?.groupHeaderFactory?.(group) as ListItemBase | undefined);
    }

    this._oList.addAggregation("items", item, suppressInvalidate);
    if (suppressInvalidate) this._renderItemIntoContainer(item, false, true);
  }

  addItemGroup(group: Group, header?: ListItemBase): void {
    this._renderItemIntoContainer(this._oList.addItemGroup(group, header, true), false, true);
  }

  insertListItem(item: ListItemBase, index: number): void {
    this._oList.insertAggregation("items", item, index, true);
    this._iRenderedDataItems++;
    this._renderItemIntoContainer(item, false, this._oRenderManager ? true : this._positionBefore(index + 1));
  }

  deleteListItem(item: ListItemBase | undefined): void {
    if (!item) return;
    this._iRenderedDataItems--;
    item.destroy(true);
  }

  /** Renders an item into the page. While a diff is applied, only adds it to the run that is inserted later. */
  _renderItemIntoContainer(item: ListItemBase, _doNotPreserve: boolean, position: InsertPosition): void {
    if (!this._oContainerDomRef) return;
    if (this._oRenderManager) this._oRenderManager.renderControl(item);
    else renderControlsInto(this._oContainerDomRef, [item], position);
  }

  // The row below the items

  /**
   * Writes the row below the items: the trigger, or the hidden loading row if scrolling loads the pages. The first
   * rendering always has the trigger, since nothing has been measured yet.
   */
  render(rm: RenderWriter): void {
    const list = this._oList;
    const loadsByScrolling = this._loadsByScrolling();

    rm.write("<ul").writeAttribute("id", list.getId("triggerList"));
    rm.writeAccessibilityState({ role: "listbox", label: this._getTriggerText() });
    rm.addClass("qelMListUl").addClass("qelMGrowingList");
    rm.addClass(list.getInset() && "qelMListInset");
    if (list.getBackgroundDesign) rm.addClass(`qelMListBG${list.getBackgroundDesign()}`);
    if (loadsByScrolling) rm.addStyle("display", "none");
    rm.writeClasses(false).writeStyles().write(">");
    rm.renderControl(this._chooseRow(loadsByScrolling));
    rm.write("</ul>");
  }

  onAfterRendering(): void {
    const list = this._oList;
    this._holdScrollDelegate((list.getGrowingScrollToLoad() && getScrollDelegate(list)) || null);
    this._updateTrigger();
    if (this._bShowsLoading && !this._bLoading) this._showIdleRow();
  }

  /** Changes the trigger's text in place. An empty text stands for the default. */
  setTriggerText(text: string): void {
    const title = text || libraryText("LOAD_MORE_DATA");
    this._oTrigger?.$().find(".qelMSLITitle").text(title);
    this._oList.$("triggerList").filter("[aria-label]").attr("aria-label", title);
  }

  private _getTriggerText(): string {
    return this._oList.getGrowingTriggerText() || libraryText("LOAD_MORE_DATA");
  }

  private _chooseRow(loading: boolean): CustomListItem {
    this._bShowsLoading = loading;
    return loading ? this._getLoading() : this._getTrigger();
  }

  private _getTrigger(): CustomListItem {
    const list = this._oList;
    const onShown = (busyContainer: HTMLElement) => {
      this._renderBusyIndicator(busyContainer);
      this.setTriggerText(list.getGrowingTriggerText());
      this._updateItemInfo();
    };
    this._oTrigger ??= createTrigger(list, this._getTriggerText(), onShown, () => this.requestNewPage());
    if (!list._aNavSections.includes(this._oTrigger.getId())) list.addNavSection(this._oTrigger.getId());
    return this._oTrigger;
  }

  private _getLoading(): CustomListItem {
    return (this._oLoading ??= createLoadingRow(this._oList, (container) => this._renderBusyIndicator(container)));
  }

  private _getBusyIndicator(): BusyIndicator {
    return (this._oBusyIndicator ??= new BusyIndicator({ size: "2.0em" }));
  }

  private _renderBusyIndicator(container: HTMLElement): void {
    renderControlsInto(container, [this._getBusyIndicator()]);
  }

  /** Makes sure that the trigger list shows the loading row, or else the trigger. */
  _checkTriggerType(loading: boolean): void {
    if (this._bShowsLoading === !loading) this._switchTriggerWithLoadingIndicator(loading);
  }

  _switchTriggerWithLoadingIndicator(loading: boolean): void {
    const triggerList = this._oList.getDomRef("triggerList");
    if (triggerList) renderControlsInto(triggerList, [this._chooseRow(loading)]);
  }

  /** Hides the trigger list when there is nothing more to load. */
  _updateTrigger(): void {
    const list = this._oList;
    const triggerList = list.getDomRef("triggerList");
    if (!triggerList) return;

    const hasMore = this._peekItems().length > 0 && this._iItemCount > 0 && this._iItemCount < list.getMaxItemsCount();
    if (!hasMore) keepFocusInPopup(triggerList);
    if (!hasMore && triggerList.contains(document.activeElement)) this._passFocusTo(this._iPageStart);
    triggerList.style.display = hasMore ? "block" : "none";
    this._updateItemInfo();
  }

  private _updateItemInfo(): void {
    const { actual, total } = this.getInfo();
    this._oTrigger?.$("itemInfo").text(`[ ${actual} / ${total} ]`);
  }

  _showIndicator(): void {
    if (this._oScrollDelegate && this._loadsByScrolling()) this._showLoadingRow(this._oScrollDelegate);
    else this._oTrigger?.$("busyIndicator").addClass(BUSY_CLASS);
    this._getBusyIndicator().setVisible(true);
  }

  _hideIndicator(): void {
    delayedCall(0, this, () => {
      if (!this._oControl) return;
      this._getBusyIndicator().setVisible(false);
      this._oTrigger?.$("busyIndicator").removeClass(BUSY_CLASS);
      this._showIdleRow();
    });
  }

  /** Shows what belongs below the items between two loads: nothing if scrolling loads the pages, else the trigger. */
  private _showIdleRow(): void {
    if (this._loadsByScrolling()) {
      this._oList.$("triggerList").css("display", "none");
    } else {
      this._checkTriggerType(false);
      this._updateTrigger();
    }
  }

  // Loading by scrolling

  private _holdScrollDelegate(delegate: ScrollEnablement | null): void {
    this._releaseScrollDelegate();
    if (!delegate) return;

    releasers.get(delegate)?.();
    releasers.set(delegate, () => {
      this._releaseScrollDelegate();
      this._offerTriggerIfNeeded();
    });
    this._oScrollDelegate = delegate.setGrowingList(this._oList, () => this._triggerLoadingByScroll());
    const container = domById(delegate._sContainerId) ?? domById(delegate._sContentId)?.parentElement;
    if (container) for (const node of [container, ...container.children]) this._oResizes.observe(node);
  }

  private _releaseScrollDelegate(): void {
    if (!this._oScrollDelegate) return;
    this._oResizes.disconnect();
    releasers.delete(this._oScrollDelegate);
    this._oScrollDelegate.setGrowingList(null);
    this._oScrollDelegate = null;
  }

  /** Shows the trigger if scrolling can no longer load a page, as after the phone was turned upright. */
  private _offerTriggerIfNeeded(): void {
    if (this._oControl && !this._bLoading && !this._loadsByScrolling()) this._showIdleRow();
  }

  private _loadsByScrolling(): boolean {
    return this._oList.getGrowingScrollToLoad() && this._getHasScrollbars();
  }

  /** Whether there is more to scroll than the trigger list itself. */
  _getHasScrollbars(): boolean {
    return this._oScrollDelegate !== null && this._oScrollDelegate.getMaxScrollTop() > this._getTriggerListHeight();
  }

  private _getTriggerListHeight(): number {
    return this._oList.getDomRef("triggerList")?.offsetHeight ?? 0;
  }

  private _showLoadingRow(scroller: ScrollEnablement): void {
    const distanceToEnd = scroller.getMaxScrollTop() - scroller.getScrollTop();
    this._checkTriggerType(true);
    this._oList.$("triggerList").css("display", "block");

    // A finger stops at the former end, just short of the row that has appeared below it. Anywhere else the rows stay in place.
    if (!Device.support.touch || distanceToEnd > 1) return;
    scroller.refresh();
    scroller.scrollTo(scroller.getScrollLeft(), scroller.getMaxScrollTop());
  }
}

/**
 * Creates the item for a context. Its id is generated, since an id made from the position would clash after an insert.
 */
function createItem(context: Context, info: ItemsInfo): ListItemBase {
  return createForEntry(info, "", context);
}

function groupingPathOf(info: ItemsInfo | undefined): string {
  return info?.binding?.isGrouped() ? info.binding.aSorters[0].sPath : "";
}

function groupOf(item: ListItemBase, info: ItemsInfo | undefined): Group | undefined {
  return groupAt(item.getBindingContext(info?.model), info);
}

function groupAt(context: Context | undefined, info: ItemsInfo | undefined): Group | undefined {
  return context && info?.binding?.isGrouped() ? getGroup(info.binding.aSorters[0], context) : undefined;
}

/** Moves the focus from an element that is about to be hidden to the popup around it, which would otherwise close. */
function keepFocusInPopup(vanishing: HTMLElement): void {
  if (!Device.system.desktop || !vanishing.contains(document.activeElement)) return;
  vanishing.closest<HTMLElement>("[data-qel-ui-popup]")?.focus();
}
