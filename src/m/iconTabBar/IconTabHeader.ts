import { declareClass, isA, type Optional, published, typed } from "../../base/classes";
import { reapplyModelValue, withoutWriteBack } from "../../base/managed/valueFlow";
import type ManagedObject from "../../base/ManagedObject";
import Control from "../../core/Control";
import ItemNavigation from "../../core/delegate/ItemNavigation";
import ScrollEnablement from "../../core/delegate/ScrollEnablement";
import type { FocusInfo } from "../../core/Element";
import EnabledPropagator from "../../core/EnabledPropagator";
import { acceptScrollPosition } from "../../core/rendering/keptScroll";
import { isShown, whenShown } from "../../core/rendering/whenShown";
import ResizeHandler from "../../core/ResizeHandler";
import { getCore, isPageRTL } from "../../kit/core";
import Device from "../../kit/Device";
import type { ControlEvent } from "../../kit/events";
import { log } from "../../kit/log";
import { support } from "../../kit/support";
import { TimerGroup } from "../../kit/timers";
import { $, type ElementSet } from "../../platform/dom";
import { leaveSecondTapOut } from "../../platform/gestures/secondTap";
import { NO_PRESS } from "../../platform/marks";
import ImageHelper, { type ImageControl } from "../shared/ImageHelper";
import type IconTabBar from "./IconTabBar";
import type IconTabFilter from "./IconTabFilter";
import * as overflow from "./overflow";
import { type IconTab, isFilter, markSelected, unmarkSelected } from "./tabs";

type Root = HTMLElement | ElementSet;

const SCROLL_MS = 500;
/** After a rendering, the scroll delegate gets this long to settle. */
const ARROW_DELAY_MS = 350;
const FIRST_SCROLL_DELAY_MS = 1000;

/** Internet Explorer would focus these parts of a tab when they are pressed. */
const TAB_PARTS =
  ".qelMITBFilterIcon, .qelMITBCount, .qelMITBText, .qelMITBTab, .qelMITBContentArrow, .qelMITBSep, .qelMITBSepIcon";

const isWindows8 = () => Boolean(Device.os.windows) && Device.os.version === 8;

/** The strip of tabs of an icon tab bar, whose content it switches. Outside a bar it only reports what is selected. */
@published
export default class IconTabHeader extends declareClass(Control, "qel.m.IconTabHeader", {
  library: "qel.m",
  properties: {
    /** @deprecated Has no effect. */
    showSelection: { type: "boolean", group: "Misc", defaultValue: true, deprecated: true },
    /** The key of the selected filter; its id if it has no key. */
    selectedKey: { type: "string", group: "Data", defaultValue: null },
    /** An invisible header leaves nothing in the page. */
    visible: { type: "boolean", group: "Behavior", defaultValue: true },
  },
  aggregations: {
    /** Filters and separators. */
    items: { type: typed<IconTab>("qel.m.IconTab"), multiple: true, singularName: "item", returnsNothing: true },
  },
  events: {
    /** The user has chosen a filter, possibly the selected one. Inside a bar, the bar fires this instead. */
    select: { parameters: { item: { type: "qel.m.IconTabFilter" }, key: { type: "string" } } },
  },
}) {
  /** The pixels that a click on an arrow scrolls. */
  static SCROLL_STEP = 264;
  /** Whether the strip is dragged by a scroll delegate, rather than scrolled by the header itself. */
  static _bDoScroll = !Device.system.desktop || isWindows8();

  declare _bDoScroll: boolean;
  oSelectedItem?: IconTabFilter;
  /** The keys of the filters as they were added, and how often each occurs. */
  declare private _aTabKeys: string[];
  declare private _mKeyCounts: Map<string, number>;

  /** Whether the tabs overflowed at the last test. */
  _scrollable?: boolean;
  declare _bPreviousScrollForward: boolean;
  declare _bPreviousScrollBack: boolean;
  /** Where the header last sent the strip, which may be beyond its ends. */
  declare private _iCurrentScrollLeft: number;
  declare private _scrollAfterRendering: boolean;
  /** Whether the first scroll to the selected filter has been scheduled. */
  declare private _bDoThisOnlyOnce: boolean;
  /** The key of the filter that was last scrolled into view to the end. A rendering reveals any other that is selected. */
  private _sRevealedKey?: string;
  /** The root, while it is marked as scrolling. */
  private _$ScrollingRoot?: ElementSet;
  declare private _bRtl: boolean;
  private _bTextOnly?: boolean;

  private _oArrowLeft?: ImageControl;
  private _oArrowRight?: ImageControl;
  declare private _oItemNavigation: ItemNavigation;
  private _oScroller?: ScrollEnablement;
  private _sResizeListenerId?: string | null;
  private _sResizeListenerNoFlexboxSupportId?: string | null;
  declare private _oTimers: TimerGroup;

  override init(): void {
    this._forgetKeys();
    this._bPreviousScrollForward = this._bPreviousScrollBack = false;
    this._scrollAfterRendering = this._bDoThisOnlyOnce = false;
    this._iCurrentScrollLeft = 0;
    this._bRtl = isPageRTL();
    this._oTimers = new TimerGroup();

    this._oItemNavigation = new ItemNavigation().setCycling(false);
    this.addDelegate(this._oItemNavigation);
    if (this._bDoScroll) {
      const settings = { horizontal: true, vertical: false, nonTouchScrolling: true };
      this._oScroller = new ScrollEnablement(this, `${this.getId()}-head`, settings);
    }
  }

  override exit(): void {
    this._oTimers.cancel();
    this.$("head").stop();
    this.removeDelegate(this._oItemNavigation);
    for (const part of [this._oArrowLeft, this._oArrowRight, this._oItemNavigation, this._oScroller]) part?.destroy();
    this._oArrowLeft = this._oArrowRight = this._oScroller = undefined;
    this._stopWatchingSizes();
    this._forgetKeys();
  }

  private _getBar(): IconTabBar | undefined {
    const parent = this.getParent();
    return isA(parent, "qel.m.IconTabBar") ? parent : undefined;
  }

  // Rendering

  /** Invalidates the bar too, since the header's rendering may select another filter and so change the content. */
  override invalidate(origin?: ManagedObject): void {
    super.invalidate(origin);
    this._getBar()?.invalidate(this);
  }

  /**
   * Invalidates the tabs, and spares the bar's content.
   * @internal
   */
  _invalidateTabs(): void {
    super.invalidate();
  }

  override onBeforeRendering(): void {
    this._stopWatchingSizes();
    if (this._peekAggregation("items").length > 0) this._settleSelection();
  }

  override onAfterRendering(): void {
    const selected = this.oSelectedItem;
    if (selected && this._getBar()?.getExpanded()) markSelected(selected);
    // A rendering of the tabs alone may have selected the filter for a key that had to wait.
    this._getBar()?._followSelection();
    this._restoreScrolling();
    if (selected) this._revealAfterRendering(selected);
    this._setUpKeyboard();
    this._watchSizes();
  }

  private _setUpKeyboard(): void {
    const nodes = this._getFilters().map((filter) => filter.getDomRef());
    for (const node of nodes) node?.setAttribute("tabindex", "-1");
    this._oItemNavigation.setRootDomRef(this.getDomRef("head")).setItemDomRefs(nodes);
    this._oItemNavigation.setSelectedIndex(this._getSelectedIndex());
  }

  private _getSelectedIndex(): number {
    return this._getFilters().findIndex((filter) => filter === this.oSelectedItem);
  }

  /** Makes the selected tab the one at which the focus enters the strip. */
  private _moveTabStop(): void {
    const index = this._getSelectedIndex();
    this._oItemNavigation.setSelectedIndex(index);
    if (!this.getDomRef("head")?.matches(":focus-within")) this._oItemNavigation.setFocusedIndex(index);
  }

  private _watchSizes(): void {
    this._sResizeListenerId = ResizeHandler.register(this.getDomRef(), () => this._fnResize());

    const bar = this._getBar();
    if (support.newFlexBoxLayout || !bar?.getStretchContentHeight()) return;
    const stretch = () => this._fnResizeNoFlexboxSupport();
    this._sResizeListenerNoFlexboxSupportId = ResizeHandler.register(bar.getDomRef(), stretch);
    stretch();
  }

  private _stopWatchingSizes(): void {
    ResizeHandler.deregister(this._sResizeListenerId);
    ResizeHandler.deregister(this._sResizeListenerNoFlexboxSupportId);
    this._sResizeListenerId = this._sResizeListenerNoFlexboxSupportId = null;
  }

  private _fnResize(): void {
    this._checkOverflow(this.getDomRef("head"), this.$());
  }

  /** Gives the bar's content the height that is left below the header. */
  private _fnResizeNoFlexboxSupport(): void {
    const bar = this._getBar();
    const content = bar?.$("containerContent");
    if (!bar || !content?.length) return;
    const frame = content.outerHeight(true)! - content.height()!;
    content.height(bar.$().height()! - content.position().top - frame);
  }

  /** Tells whether no filter has an icon, and remembers that for the arrows. */
  _checkTextOnly(items: readonly IconTab[]): boolean {
    this._bTextOnly = !items.some((item) => isFilter(item) && item.getIcon());
    return this._bTextOnly;
  }

  /** Tells whether no filter has a text. */
  _checkNoText(items: readonly IconTab[]): boolean {
    return !items.some((item) => isFilter(item) && item.getText());
  }

  _getScrollingArrow(side: string): ImageControl | undefined {
    if (side === "left") return this._styleArrow((this._oArrowLeft ??= this._createArrow(side, "Left")), "Left");
    if (side === "right") return this._styleArrow((this._oArrowRight ??= this._createArrow(side, "Right")), "Right");
    return undefined;
  }

  /** Gives an arrow the class for the current filters: it stands higher beside filters without icons. */
  private _styleArrow(arrow: ImageControl | undefined, suffix: string): ImageControl | undefined {
    arrow?.toggleStyleClass(`qelMITBArrowScroll${suffix}`, !this._bTextOnly);
    return arrow?.toggleStyleClass(`qelMITBArrowScroll${suffix}TextOnly`, Boolean(this._bTextOnly));
  }

  private _createArrow(side: string, suffix: string): ImageControl | undefined {
    const src = Device.system.desktop ? `qel-icon://navigation-${side}-arrow` : `qel-icon://slim-arrow-${side}`;
    const classes = ["qelMITBArrowScroll"];
    return ImageHelper.getImageControl(`${this.getId()}-arrowScroll${suffix}`, null, this, { src }, classes);
  }

  /** Returns the element of the given item, by default of the selected filter. */
  override getFocusDomRef(item?: IconTab): HTMLElement | null {
    return (item ?? this.oSelectedItem)?.getDomRef() ?? null;
  }

  override applyFocusInfo(info: FocusInfo & { focusDomRef?: HTMLElement | null }): this {
    info.focusDomRef?.focus();
    return this;
  }

  // Items

  private _getFilters(): IconTabFilter[] {
    return this._peekAggregation("items").filter(isFilter);
  }

  override addItem(item: IconTab): void {
    this._noteKey(item);
    this.addAggregation("items", item);
  }

  override insertItem(item: IconTab, index: number): void {
    this._noteKey(item);
    this.insertAggregation("items", item, index);
  }

  /** Removes an item. If that was the selected filter, the header chooses anew at the next rendering. */
  override removeItem(item: IconTab | string | number): IconTab | null {
    const removed = this.removeAggregation<IconTab>("items", item);
    if (isFilter(removed)) this._forgetKey(removed.getKey());
    if (removed === this.oSelectedItem) this.oSelectedItem = undefined;
    return removed;
  }

  override removeAllItems(): void {
    this.oSelectedItem = undefined;
    this._forgetKeys();
    this.removeAllAggregation("items");
  }

  override destroyItems(): void {
    this.oSelectedItem = undefined;
    this._forgetKeys();
    this.destroyAggregation("items");
  }

  private _noteKey(item: IconTab): void {
    if (!isFilter(item)) return;
    const key = item.getKey();
    const count = this._mKeyCounts.get(key) ?? 0;
    if (count > 0) {
      log.warning(`qel.m.IconTabHeader: duplicate key '${key}' inside the IconTabFilter. Please use unique keys.`);
    }
    this._aTabKeys.push(key);
    this._mKeyCounts.set(key, count + 1);
  }

  private _forgetKey(key: string): void {
    const count = this._mKeyCounts.get(key);
    if (!count) return;
    this._aTabKeys.splice(this._aTabKeys.indexOf(key), 1);
    this._mKeyCounts.set(key, count - 1);
  }

  private _forgetKeys(): void {
    this._aTabKeys = [];
    this._mKeyCounts = new Map();
  }

  // Selection

  private _findByKey(key: Optional<string>): IconTabFilter | undefined {
    return this._getFilters().find((filter) => filter._getNonEmptyKey() === key);
  }

  /**
   * Returns the key to select. The bar's bound key wins over a stand-in filter's, since its own filter may still arrive
   * or become visible.
   */
  private _getWantedKey(): string {
    const bar = this._getBar();
    return bar?.isBound("selectedKey") ? bar.getProperty<string>("selectedKey") : this.getSelectedKey();
  }

  /** Selects the filter with the wanted key. An expanded bar falls back to its first visible filter. */
  private _settleSelection(): void {
    reapplyModelValue(this, "selectedKey");
    const key = this._getWantedKey();
    let selected = this.oSelectedItem;
    if (key && key !== selected?._getNonEmptyKey()) selected = this._findByKey(key) ?? selected;
    if (!selected?.getVisible() && this._getBar()?.getExpanded()) {
      selected = this._getFilters().find((filter) => filter.getVisible()) ?? selected;
    }
    if (selected) withoutWriteBack(this, "selectedKey", () => this._storeSelection(selected));
  }

  /** @internal */
  _storeSelection(filter: IconTabFilter): void {
    this.oSelectedItem = filter;
    this.setProperty("selectedKey", filter._getNonEmptyKey(), true);
  }

  /** Selects the first filter with the key, without an event. What cannot be selected now waits for a rendering. */
  override setSelectedKey(key: Optional<string>): this {
    const filter = this.getDomRef() && this._findByKey(this.validateProperty("selectedKey", key));
    if (filter && filter !== this.oSelectedItem) this.setSelectedItem(filter, true);
    return this.setProperty("selectedKey", key, true);
  }

  /**
   * Selects a filter as a tap does; selecting it again expands or collapses the bar. With `apiChange`, fires no
   * `select`.
   */
  setSelectedItem(item: Optional<IconTabFilter>, apiChange?: boolean): this {
    if (!item?.getEnabled()) return this;

    const bar = this._getBar();
    const previous = this.oSelectedItem;
    if (previous?.getVisible() && (bar?.getExpandable() || previous !== item)) unmarkSelected(previous);
    if (item.getVisible()) {
      if (item !== previous) this._switchTo(item);
      else if (bar?.getExpandable()) bar._toggleExpandCollapse();

      if (item.getDomRef()) this._scrollIntoView(item, SCROLL_MS);
      else this._scrollAfterRendering = true;
    }

    const key = item._getNonEmptyKey();
    this._storeSelection(item);
    bar?.setProperty("selectedKey", key, true);
    if (apiChange) return this;

    // A double tap must not collapse what its first tap has brought.
    if (item !== previous) leaveSecondTapOut();
    const selection = { selectedItem: item, selectedKey: key, item, key };
    if (bar) bar.fireSelect(selection);
    else this.fireSelect(selection);
    return this;
  }

  private _switchTo(item: IconTabFilter): void {
    const bar = this._getBar();
    bar?.$("content").attr("aria-labelledby", item.getId());
    this._storeSelection(item);
    if (item.getDomRef()) this._moveTabStop();
    if (!bar || !(bar.getExpandable() || bar.getExpanded())) return;

    markSelected(item);
    if (bar.getExpanded()) bar._followSelection();
    else bar._toggleExpandCollapse(true);
  }

  // Input

  ontouchstart(event: ControlEvent): void {
    if (Device.browser.internet_explorer && $(event.target).is(TAB_PARTS)) event.preventDefault();
  }

  /** Activates what was pressed, unless the press was cancelled, scrolled the page or dragged the strip. */
  ontouchend(event: ControlEvent): void {
    if (event.type !== "touchcancel" && !event.isMarked(NO_PRESS)) this._handleActivation(event);
  }

  onqelselect(event: ControlEvent): void {
    this._handleActivation(event);
  }

  private _handleActivation(event: ControlEvent): void {
    const { id } = event.target;
    if (id) event.preventDefault();

    if (Device.system.desktop && id === `${this.getId()}-arrowScrollLeft`) {
      this._scrollByArrow(-IconTabHeader.SCROLL_STEP);
    } else if (Device.system.desktop && id === `${this.getId()}-arrowScrollRight`) {
      this._scrollByArrow(IconTabHeader.SCROLL_STEP);
    } else {
      const pressed = event.srcControl;
      const isPicture = isA(pressed, "qel.ui.core.Icon") || isA(pressed, "qel.m.Image");
      const tab = isPicture ? getCore().byId(pressed.getId().replace(/-icon$/, "")) : pressed;
      if (!isFilter(tab)) return;
      event.setMarked();
      this.setSelectedItem(tab, false);
    }
  }

  // Scrolling

  private _restoreScrolling(): void {
    const head = this.getDomRef("head");
    const root = this.$();
    if (this._oScroller) {
      this._oScroller.setIconTabBar<IconTabHeader>(this, this._afterScrollEnd, this._scrollPreparation);
      this._oTimers.after(ARROW_DELAY_MS, () => head?.isConnected && this._checkOverflow(head, root));
    } else {
      // The user may have scrolled the strip without its arrows, and the rendering has kept that.
      if (head && !this._$ScrollingRoot) this._iCurrentScrollLeft = head.scrollLeft;
      this._checkOverflow(head, root);
      if (head && this._iCurrentScrollLeft !== 0) head.scrollLeft = this._iCurrentScrollLeft;
    }
  }

  private _getScrollLeft(): number | undefined {
    return this._oScroller ? this._oScroller.getScrollLeft() : this.getDomRef("head")?.scrollLeft;
  }

  private _revealAfterRendering(selected: IconTabFilter): void {
    if (!this._bDoThisOnlyOnce) {
      this._bDoThisOnlyOnce = true;
      this._sRevealedKey = selected._getNonEmptyKey();
      const start = this._getScrollLeft();
      this._oTimers.after(FIRST_SCROLL_DELAY_MS, () => {
        // The user may be looking at other tabs by now.
        if (this.oSelectedItem && this._getScrollLeft() === start) this._scrollIntoView(this.oSelectedItem, 0);
      });
    } else if (this._scrollAfterRendering || selected._getNonEmptyKey() !== this._sRevealedKey) {
      this._scrollAfterRendering = false;
      this._scrollIntoView(selected, SCROLL_MS);
    }
  }

  /** Tests whether the tabs overflow, and shows a new result on the root. */
  private _checkScrolling(head: HTMLElement | null, root: Root): boolean {
    const scrollable = !!head && this._overflows(head);
    if (scrollable !== this._scrollable) {
      $(root).toggleClass("qelMITBScrollable", scrollable).toggleClass("qelMITBNotScrollable", !scrollable);
      this._scrollable = scrollable;
    }
    return scrollable;
  }

  private _overflows(head: HTMLElement): boolean {
    const viewport = this._oScroller ? this.getDomRef("scrollContainer") : head;
    return !!viewport && viewport.scrollWidth > viewport.clientWidth;
  }

  /** Shows each arrow while more tabs lie in its direction. */
  private _checkOverflow(head: HTMLElement | null, root: Root): void {
    if (!this._checkScrolling(head, root) || !head) {
      this._bPreviousScrollForward = this._bPreviousScrollBack = false;
      return;
    }
    const { back, forward } = this._findHiddenSides(head);
    if (back === this._bPreviousScrollBack && forward === this._bPreviousScrollForward) return;
    this._bPreviousScrollBack = back;
    this._bPreviousScrollForward = forward;
    $(root).toggleClass("qelMITBScrollBack", back).toggleClass("qelMITBNoScrollBack", !back);
    $(root).toggleClass("qelMITBScrollForward", forward).toggleClass("qelMITBNoScrollForward", !forward);
  }

  private _findHiddenSides(head: HTMLElement): overflow.HiddenSides {
    const container = this.getDomRef("scrollContainer");
    if (this._oScroller && container) return overflow.sidesInContainer(container, this._oScroller.getScrollLeft());
    return this._bRtl ? overflow.sidesRightToLeft(head) : overflow.sidesLeftToRight(head, this._iCurrentScrollLeft);
  }

  private _scrollByArrow(delta: number): void {
    if (!this._oScroller) return this._scroll(delta, SCROLL_MS);
    this._scrollDelegateTo(this._oScroller.getScrollLeft() + (this._bRtl ? -delta : delta), SCROLL_MS);
  }

  /** Scrolls the strip by some pixels. A positive distance leads towards the last tab. */
  private _scroll(delta: number, duration: number): void {
    const isMirrored = this._bRtl && !Device.browser.internet_explorer;
    this._scrollHeadBy(isMirrored ? -delta : delta, duration);
  }

  private _scrollIntoView(item: IconTabFilter, duration: number): this {
    const root = this.getDomRef();
    const isHidden = !root || !isShown(root);
    const key = item._getNonEmptyKey();
    this._oTimers.after(duration, () => (this._sRevealedKey = key));
    whenShown(root, () => {
      // A strip that appears gets its arrows first, since they take room, and shows the tab at once.
      if (isHidden) this._checkOverflow(this.getDomRef("head"), this.$());
      this._scrollToTab(item.getDomRef(), isHidden ? 0 : duration);
    });
    return this;
  }

  private _scrollToTab(tab: HTMLElement | null, duration: number): void {
    const viewport = this.getDomRef(this._oScroller ? "scrollContainer" : "head");
    if (!tab || !viewport) return;

    acceptScrollPosition(viewport);
    if (this._oScroller) {
      const position = this._oScroller.getScrollLeft();
      const left = this._bRtl ? viewport.scrollWidth - viewport.clientWidth - Math.abs(position) : position;
      const distance = overflow.distanceIntoView(tab, viewport, left);
      if (distance === 0) return;
      this._scrollDelegateTo(position + distance, duration);
    } else {
      const distance = overflow.distanceIntoView(tab, viewport, 0);
      if (distance !== 0) this._scrollHeadBy(distance, duration);
    }
  }

  private _scrollHeadBy(distance: number, duration: number): void {
    const head = this.$("head");
    const target = (head.scrollLeft() ?? 0) + distance;
    head.stop(true, true);
    this._scrollPreparation();
    this._iCurrentScrollLeft = target;
    head.animate({ scrollLeft: target }, duration, () => this._adjustAndShowArrow());
  }

  /** Scrolls to a position, or as far as the tabs reach. From right to left, the positions count down from 0. */
  private _scrollDelegateTo(target: number, duration: number): void {
    const container = this.getDomRef("scrollContainer")!;
    const end = container.scrollWidth - container.clientWidth;
    const [first, last] = this._bRtl ? [-end, 0] : [0, end];
    const position = Math.max(first, Math.min(target, last));
    this._scrollPreparation();
    this._oTimers.after(0, () => this._oScroller?.scrollTo(position, 0, duration));
    this._oTimers.after(duration, () => this._afterScrollEnd());
  }

  private _scrollPreparation(): void {
    this._$ScrollingRoot ??= this.$().addClass("qelMITBScrolling");
  }

  private _adjustAndShowArrow(): void {
    this._$ScrollingRoot?.removeClass("qelMITBScrolling");
    this._$ScrollingRoot = undefined;
    if (Device.system.desktop) this._checkOverflow(this.getDomRef("head"), this.$());
  }

  private _afterScrollEnd(): void {
    this._checkOverflow(this.getDomRef("head"), this.$());
    this._adjustAndShowArrow();
  }
}

Object.assign(IconTabHeader.prototype, {
  _bDoScroll: IconTabHeader._bDoScroll,
  ontouchcancel: IconTabHeader.prototype.ontouchend,
});
EnabledPropagator.call(IconTabHeader.prototype, true);
