import { declareClass, type Optional, published } from "../../base/classes";
import Control from "../../core/Control";
import ResizeHandler from "../../core/ResizeHandler";
import { assert } from "../../kit/assert";
import { isPageRTL } from "../../kit/core";
import Device from "../../kit/Device";
import { containsOrEquals, firstFocusable, focus, lastFocusable } from "../../kit/dom";
import type { ControlEvent } from "../../kit/events";
import { handleF6GroupNavigation } from "../../kit/fastNavigation";
import { KeyCodes } from "../../kit/keyCodes";
import { log } from "../../kit/log";
import { lacksTransitions } from "../../kit/oldBrowsers";
import { delayedCall } from "../../kit/timers";
import { $, createEvent, type ElementSet } from "../../platform/dom";
import { clamp } from "../../platform/numbers";
import { PlacementType } from "../enums";
import type ScrollContainer from "../scrollContainer/ScrollContainer";
import { isEditable } from "../shared/editing";
import { ShownEntry } from "../shared/shownEntry";
import ImageHelper, { type ImageControl } from "../shared/ImageHelper";
import { createPageWrapper } from "./pageWrapper";
import type { SwipeEngine } from "./swipe/engine";
import "./swipe/plugin";
import type { CarouselElement } from "./swipe/plugin";

const BOTTOM_OFFSET = "qelMCrslBottomOffset";
/** How many pages Page Up and Page Down skip, as do the arrow keys with Ctrl. */
const LEAP = 10;
/** By what the key writes, since browsers number these keys differently. Some keyboards have the plus above an equals sign. */
const STEPS_BY_KEY = new Map([
  ["+", 1],
  ["=", 1],
  ["-", -1],
]);

function warnOfDeprecated(name: string): void {
  log.warning(`qel.m.Carousel: Deprecated function '${name}' called. Does nothing.`);
}

function warnOfMissingRendering(name: string): void {
  log.warning(`Unable to execute qel.m.Carousel.${name}: carousel must be rendered first.`);
}

/**
 * Shows one of its pages at a time; a swipe, an arrow or a key leads to the next. Each rendering gets a swipe engine of
 * its own, which counts its slides from 1, while page numbers start at 0.
 */
@published
export default class Carousel extends declareClass(Control, "qel.m.Carousel", {
  library: "qel.m",
  properties: {
    /** The carousel's height. A percentage needs a container with a height of its own. */
    height: { type: "qel.ui.core.CSSSize", group: "Dimension", defaultValue: "100%" },
    width: { type: "qel.ui.core.CSSSize", group: "Dimension", defaultValue: "100%" },
    /** Whether the first page follows the last. The keys stop at the ends all the same. */
    loop: { type: "boolean", group: "Misc", defaultValue: false },
    /** Whether a row of bullets shows the position. */
    showPageIndicator: { type: "boolean", group: "Appearance", defaultValue: true },
    /** Where the bullets stand: Top or Bottom. Any other value counts as Bottom. */
    pageIndicatorPlacement: { type: "qel.m.PlacementType", group: "Appearance", defaultValue: "Bottom" },
    /** @deprecated Has no effect. */
    showBusyIndicator: { type: "boolean", group: "Appearance", defaultValue: true, deprecated: true },
    /** @deprecated Has no effect. */
    busyIndicatorSize: { type: "qel.ui.core.CSSSize", group: "Dimension", defaultValue: "6em", deprecated: true },
  },
  defaultAggregation: "pages",
  aggregations: {
    pages: { type: "qel.ui.core.Control", multiple: true, singularName: "page" },
  },
  associations: {
    /** The page on display. */
    activePage: { type: "qel.ui.core.Control", multiple: false },
  },
  events: {
    /** @deprecated Never fired. */
    loadPage: { deprecated: true, parameters: { pageId: { type: "string" } } },
    /** @deprecated Never fired. */
    unloadPage: { deprecated: true, parameters: { pageId: { type: "string" } } },
    /**
     * Another page is on display. Also fired, with equal ids, by Escape and by a rendering that shows any page but the
     * first.
     */
    pageChanged: { parameters: { oldActivePageId: { type: "string" }, newActivePageId: { type: "string" } } },
  },
}) {
  static readonly _INNER_SELECTOR = ".qelMCrslInner";
  static readonly _PAGE_INDICATOR_SELECTOR = ".qelMCrslBulleted";
  static readonly _HUD_SELECTOR = ".qelMCrslHud";
  static readonly _ITEM_SELECTOR = ".qelMCrslItem";
  static readonly _LEFTMOST_CLASS = "qelMCrslLeftmost";
  static readonly _RIGHTMOST_CLASS = "qelMCrslRightmost";
  static readonly _LATERAL_CLASSES = "qelMCrslLeftmost qelMCrslRightmost";
  static _bIE9 = lacksTransitions();

  private _oPellorinCarousel?: SwipeEngine | null;
  /** The page wrappers of the last rendering. */
  private _aScrollContainers?: ScrollContainer[];
  private _oArrowLeft?: ImageControl;
  private _oArrowRight?: ImageControl;
  private _fnAdjustAfterResize?: () => void;
  declare private _oShownEntry: ShownEntry;
  private _sResizeListenerId?: string | null;

  /** The page that was on display when the focus first arrived. Escape leads back to it. */
  private nFirstActivePageIndex?: number;
  /** Where the focus stood at the last Tab or F6. */
  private _iLastActivePage?: number;
  private _oLastFocusedElement?: HTMLElement;
  private _bIsTabUsed?: boolean;
  private _oLastFocusedElementFromF7?: HTMLElement;

  override init(): void {
    this._aScrollContainers = [];
    this._oShownEntry = new ShownEntry(this, "pages");
    this._fnAdjustAfterResize = () => this._oPellorinCarousel?.resize();
    this.data("qel-ui-fastnavgroup", "true", true);
  }

  override exit(): void {
    this._oPellorinCarousel?.destroy();
    this._oArrowLeft?.destroy();
    this._oArrowRight?.destroy();
    this._oPellorinCarousel = this._oArrowLeft = this._oArrowRight = undefined;
    this._stopWatchingSize();
    this.$().off("afterSlide");
    this._cleanUpScrollContainer();
    this._fnAdjustAfterResize = this._aScrollContainers = undefined;
  }

  // Rendering

  override onBeforeRendering(): void {
    const [first] = this.getPages();
    if (first && !this.getActivePage()) this.setAssociation("activePage", first, true);
    this._stopWatchingSize();
  }

  override onAfterRendering(): void {
    const former = this._oPellorinCarousel;
    former?.destroy();
    // Not before now: the former wrappers take their DOM with them, from which the pages had to read their state.
    this._cleanUpScrollContainer(this._getItems().length);
    const root = this.$().carousel();
    const engine = (this._oPellorinCarousel = this.getDomRef<CarouselElement>()?._carousel);
    if (!engine) return;

    engine.setLoop(this.getLoop());
    engine.setRTL(isPageRTL());
    this._jumpToActivePage(engine);
    if (former) engine._goOnFrom(former);
    root.on("afterSlide", ({ target }: JQuery.TriggeredEvent, _before: number, slide: number) => {
      if (target !== root[0] || slide <= 0) return;
      this._changePage(slide);
      this._takeFocusFromHiddenPage();
    });
    this._watchSize();
  }

  /** Aligns the current page again, since the rendering may have measured it before the style sheet arrived. */
  onThemeChanged(): void {
    this._oPellorinCarousel?.move(this._oPellorinCarousel._index);
  }

  private _jumpToActivePage(engine: SwipeEngine): void {
    const number = this._getCurrentPageNumber();
    const [first] = this.getPages();
    if (number) {
      engine.jump(number + 1);
      this._changePage(number + 1);
    } else if (first) {
      this.setAssociation("activePage", first, true);
      this._adjustHUDVisibility(1);
    }
  }

  private _watchSize(): void {
    const adjust = this._fnAdjustAfterResize;
    if (!adjust) return;
    if (Carousel._bIE9) this._sResizeListenerId = ResizeHandler.register(this._getStrip()[0], adjust);
    else $(window).on("resize", adjust);
  }

  private _stopWatchingSize(): void {
    ResizeHandler.deregister(this._sResizeListenerId);
    this._sResizeListenerId = null;
    if (this._fnAdjustAfterResize) $(window).off("resize", this._fnAdjustAfterResize);
  }

  _createScrollContainer(page: Control): ScrollContainer {
    const wrapper = createPageWrapper(page).setParent(this, null, true);
    this._aScrollContainers?.push(wrapper);
    return wrapper;
  }

  /** Destroys the page wrappers, except for the newest `spared` ones. */
  _cleanUpScrollContainer(spared = 0): void {
    const wrappers = this._aScrollContainers ?? [];
    for (const wrapper of wrappers.splice(0, wrappers.length - spared).reverse()) wrapper.destroy();
  }

  _getNavigationArrow(side: string): ImageControl | undefined {
    const src = `qel-icon://navigation-${side}-arrow`;
    const create = (suffix: string) => ImageHelper.getImageControl(`${this.getId()}-${suffix}`, null, this, { src });
    if (side === "left") return (this._oArrowLeft ??= create("arrowScrollLeft"));
    if (side === "right") return (this._oArrowRight ??= create("arrowScrollRight"));
    return undefined;
  }

  // A page may hold another carousel, so the parts are looked for among children only.

  private _getStrip(): ElementSet {
    return this.$().children(Carousel._INNER_SELECTOR);
  }

  private _getItems(): ElementSet {
    return this._getStrip().children(Carousel._ITEM_SELECTOR);
  }

  private _getActiveItem(): HTMLElement | undefined {
    return this._getItems().filter(".qelMCrslActive").get(0);
  }

  private _getIndicator(): ElementSet {
    return this.$().children(Carousel._PAGE_INDICATOR_SELECTOR);
  }

  private _clearArrowMarkers(): ElementSet {
    return this.$().children(Carousel._HUD_SELECTOR).removeClass(Carousel._LATERAL_CLASSES);
  }

  /** Hides the arrow that leads nowhere. */
  private _adjustHUDVisibility(slide: number): void {
    const count = this.getPages().length;
    if (!Device.system.desktop || this.getLoop() || count <= 1) return;
    const hud = this._clearArrowMarkers();
    if (slide === 1) hud.addClass(Carousel._LEFTMOST_CLASS);
    else if (slide === count) hud.addClass(Carousel._RIGHTMOST_CLASS);
  }

  // Setters that change the carousel in place

  override setHeight(height: Optional<string>): this {
    this.setProperty("height", height, true);
    this.$().css("height", this.getHeight());
    this.$().attr("data-qel-ui-fills-parent", this.getHeight() === "100%" ? "alone" : null);
    return this;
  }

  override setWidth(width: Optional<string>): this {
    this.setProperty("width", width, true);
    this.$().css("width", this.getWidth());
    return this;
  }

  override setLoop(loop: Optional<boolean>): this {
    this.setProperty("loop", loop, true);
    this._oPellorinCarousel?.setLoop(this.getLoop());
    if (this.getLoop()) this._clearArrowMarkers();
    else this._adjustHUDVisibility(this._oPellorinCarousel?._index ?? 1);
    return this;
  }

  /** Shows or hides the bullets in place. Renders again only if the last rendering left them out. */
  override setShowPageIndicator(show: Optional<boolean>): this {
    const shown = this.validateProperty("showPageIndicator", show);
    const indicator = this._getIndicator().toggle(shown);
    this._getItems().toggleClass(BOTTOM_OFFSET, shown && this.getPageIndicatorPlacement() === PlacementType.Bottom);
    const isMissing = shown && indicator.length === 0 && this.getPages().length > 1;
    return this.setProperty("showPageIndicator", shown, !isMissing);
  }

  override setPageIndicatorPlacement(placement: Optional<PlacementType>): this {
    const atTop = placement === PlacementType.Top;
    assert(
      atTop || placement === PlacementType.Bottom,
      `qel.m.Carousel.setPageIndicatorPlacement: invalid value '${placement}'. Using 'Bottom' instead.`,
    );
    this.setProperty("pageIndicatorPlacement", atTop ? PlacementType.Top : PlacementType.Bottom, true);

    const indicator = this._getIndicator();
    if (atTop) this.$().prepend(indicator);
    else this.$().append(indicator);
    indicator.add(this._getItems()).toggleClass(BOTTOM_OFFSET, !atTop);
    return this;
  }

  override setShowBusyIndicator(_show?: boolean | null): this {
    warnOfDeprecated("setShowBusyIndicator");
    return this;
  }

  override getShowBusyIndicator(): boolean {
    warnOfDeprecated("getShowBusyIndicator");
    return false;
  }

  override setBusyIndicatorSize(_size?: string | null): this {
    warnOfDeprecated("setBusyIndicatorSize");
    return this;
  }

  override getBusyIndicatorSize(): string {
    warnOfDeprecated("getBusyIndicatorSize");
    return "";
  }

  // Changing the page

  /**
   * Shows a page, given as a control or an id. A rendered carousel moves at once, and fires `pageChanged` before this
   * returns.
   */
  override setActivePage(page: Optional<Control | string>): this {
    const given: unknown = page instanceof Control ? page.getId() : page;
    const id = typeof given === "string" ? given : null;
    if (id && id === this.getActivePage()) return this;

    const engine = this._oPellorinCarousel;
    const number = this._getPageNumber(id);
    // A page that has just been added has no slide yet; the rendering will go there.
    if (engine && number !== undefined && number < engine._length) {
      engine.move(number + 1);
      // A `pageChanged` listener has chosen yet another page.
      if (engine._index !== number + 1) return this;
    }
    return this.setAssociation("activePage", id, true);
  }

  /** Shows the previous page; with `loop`, the last one before the first. Only warns before the first rendering. */
  previous(): this {
    if (!this._oPellorinCarousel) warnOfMissingRendering("previous");
    else if (this.getDomRef()) this._oPellorinCarousel.prev();
    else this._stepWithoutSlides(-1);
    return this;
  }

  /** Shows the next page; with `loop`, the first one after the last. Only warns before the first rendering. */
  next(): this {
    if (!this._oPellorinCarousel) warnOfMissingRendering("next");
    else if (this.getDomRef()) this._oPellorinCarousel.next();
    else this._stepWithoutSlides(1);
    return this;
  }

  /** Changes the page of a carousel that has left the document, as on a tab that is not selected. */
  private _stepWithoutSlides(step: -1 | 1): void {
    const count = this.getPages().length;
    const wanted = (this._getCurrentPageNumber() ?? 0) + step;
    this._changePage((this.getLoop() ? (wanted + count) % count : wanted) + 1);
  }

  /** Makes the bound pages anew, and goes on showing the same entry. */
  updatePages(): void {
    const page = this._oShownEntry.update(this.getPages()[this._getCurrentPageNumber() ?? -1]);
    if (page) this.setAssociation("activePage", page.getId(), true);
  }

  private _getPageNumber(id: string | null): number | undefined {
    const number = this.getPages().findIndex((page) => page.getId() === id);
    return number < 0 ? undefined : number;
  }

  private _getCurrentPageNumber(): number | undefined {
    return this._getPageNumber(this.getActivePage());
  }

  private _changePage(slide: number): void {
    // Until the next rendering, the engine still has the slides of removed pages.
    const newActivePageId = this.getPages()[slide - 1]?.getId();
    if (!newActivePageId) return;

    const oldActivePageId = this.getActivePage() ?? undefined;
    this._adjustHUDVisibility(slide);
    this.setAssociation("activePage", newActivePageId, true);
    log.debug(`qel.m.Carousel: firing pageChanged event: old page: ${oldActivePageId}, new page: ${newActivePageId}`);
    this.firePageChanged({ oldActivePageId, newActivePageId });
  }

  // Swiping

  ontouchstart(event: ControlEvent): void {
    this._oPellorinCarousel?.touchstart(event);
  }

  ontouchmove(event: ControlEvent): void {
    this._oPellorinCarousel?.touchmove(event);
  }

  ontouchend(event: ControlEvent): void {
    this._oPellorinCarousel?.touchend(event);
  }

  ontouchcancel(event: ControlEvent): void {
    this.ontouchend(event);
  }

  /** A tap in the carousel is none for a tile or a toolbar around it. */
  ontap(event: ControlEvent): void {
    event.setMarked();
  }

  /** The browser's own dragging of an image, a link or a selected text would end a swipe with the mouse. */
  ondragstart(event: ControlEvent): void {
    const { target } = event;
    // A selected text is dragged by its text node.
    const isInField = isEditable(target) || isEditable(target.parentElement ?? undefined);
    if (!isInField && !target.matches?.("[draggable=true i]")) event.preventDefault();
  }

  // Keys that change the page

  /** Moves by `delta` pages, or with 0 to the first. */
  private _fnSkipToIndex(event: ControlEvent, delta: number): void {
    if (isEditable(event.target)) return;
    event.preventDefault();
    if (event.target !== this.getDomRef()) return;
    const slide = delta === 0 ? 1 : (this._getCurrentPageNumber() ?? 0) + 1 + delta;
    this._oPellorinCarousel?.move(clamp(slide, 1, this.getPages().length));
  }

  onkeydown(event: ControlEvent): void {
    const step = STEPS_BY_KEY.get(event.key);
    if (step) this._fnSkipToIndex(event, step);
    else if (event.keyCode === KeyCodes.F7) this._toggleFocusLevel(event);
  }

  onqelright(event: ControlEvent): void {
    this._fnSkipToIndex(event, 1);
  }

  onqelup(event: ControlEvent): void {
    this._fnSkipToIndex(event, 1);
  }

  onqelleft(event: ControlEvent): void {
    this._fnSkipToIndex(event, -1);
  }

  onqeldown(event: ControlEvent): void {
    this._fnSkipToIndex(event, -1);
  }

  onqelhome(event: ControlEvent): void {
    this._fnSkipToIndex(event, 0);
  }

  onqelend(event: ControlEvent): void {
    this._fnSkipToIndex(event, this.getPages().length);
  }

  onqelpageup(event: ControlEvent): void {
    this._fnSkipToIndex(event, LEAP);
  }

  onqelpagedown(event: ControlEvent): void {
    this._fnSkipToIndex(event, -LEAP);
  }

  onqelrightmodifiers(event: ControlEvent): void {
    if (event.ctrlKey) this._fnSkipToIndex(event, LEAP);
  }

  onqelupmodifiers(event: ControlEvent): void {
    this.onqelrightmodifiers(event);
  }

  onqelleftmodifiers(event: ControlEvent): void {
    if (event.ctrlKey) this._fnSkipToIndex(event, -LEAP);
  }

  onqeldownmodifiers(event: ControlEvent): void {
    this.onqelleftmodifiers(event);
  }

  onqelescape(): void {
    const count = this.getPages().length;
    if (this.nFirstActivePageIndex === undefined || count === 0) return;
    const slide = Math.min(this.nFirstActivePageIndex + 1, count);
    this._oPellorinCarousel?.move(slide);
    this._changePage(slide);
  }

  // The focus stays on the page on display

  /** Moves the focus to the root, since a field that is out of view would go on taking keys and never commit its text. */
  private _takeFocusFromHiddenPage(): void {
    const focused = document.activeElement;
    const isOnPage = this._getStrip().get(0)?.contains(focused);
    if (isOnPage && !this._getActiveItem()?.contains(focused)) this.getDomRef()?.focus({ preventScroll: true });
  }

  onfocusin(event: ControlEvent): void {
    this.nFirstActivePageIndex ??= this._getCurrentPageNumber();

    // Shift+Tab from behind the carousel arrives at the end of the whole strip.
    const item = this._getActiveItem();
    if (containsOrEquals(item, event.target) || event.target !== lastFocusable(this.getDomRef())) return;
    event.preventDefault();
    focus(this._getRememberedElement() ?? lastFocusable(item) ?? this.getDomRef());
  }

  onqeltabnext(event: ControlEvent): void {
    this._fnOnTabPress(event, true);
  }

  onqeltabprevious(event: ControlEvent): void {
    this._fnOnTabPress(event, false);
  }

  onqelskipforward(event: ControlEvent): void {
    this._rememberFocus(event);
    this._handleGroupNavigation(event, false);
  }

  onqelskipback(event: ControlEvent): void {
    this._rememberFocus(event);
    this._handleGroupNavigation(event, true);
  }

  private _fnOnTabPress(event: ControlEvent, forward: boolean): void {
    if (event.target === this.getDomRef()) return this._fnOnCarouselEnter(event, forward);

    const item = this._getActiveItem();
    if (forward && event.target === lastFocusable(item)) {
      this._leave();
    } else if (!forward && event.target === firstFocusable(item)) {
      event.preventDefault();
      this.focus();
    }
    this._rememberFocus(event);
  }

  /** Moves the focus from the root into the page on display: to where it last was on that page, else to its start. */
  private _fnOnCarouselEnter(event: ControlEvent, forward: boolean): void {
    const isFirstTime = !this._bIsTabUsed;
    this._bIsTabUsed = true;
    if (!isFirstTime && !forward) return;

    const remembered = isFirstTime ? undefined : this._getRememberedElement();
    const entry = remembered ?? firstFocusable(this._getActiveItem());
    if (entry) {
      event.preventDefault();
      focus(entry);
    } else if (forward) {
      this._leave();
    }
  }

  /** Has the browser's own Tab go on from the end of the carousel, past the pages that are out of view. */
  private _leave(): void {
    const end = $("<span>").attr("tabindex", -1).appendTo(this.$());
    end[0].focus({ preventScroll: true });
    delayedCall(0, end[0], "remove");
  }

  /** Leaves the carousel as F6 would. */
  private _handleGroupNavigation(event: ControlEvent, shiftKey: boolean): void {
    event.preventDefault();
    this.focus();
    handleF6GroupNavigation(createEvent("keydown", { keyCode: KeyCodes.F6, target: event.target, shiftKey }));
  }

  private _rememberFocus({ target }: ControlEvent): void {
    this._iLastActivePage = this._getCurrentPageNumber();
    this._oLastFocusedElement = target;
  }

  /** Returns where the focus last was, unless the page has changed or has been rendered again since. */
  private _getRememberedElement(): HTMLElement | undefined {
    const element = this._oLastFocusedElement;
    const isSamePage = this._iLastActivePage === this._getCurrentPageNumber();
    return isSamePage && containsOrEquals(this._getActiveItem(), element) ? element : undefined;
  }

  /** Moves the focus from an element of the page to the root, and back. */
  private _toggleFocusLevel(event: ControlEvent): void {
    event.preventDefault();
    const element = this._oLastFocusedElementFromF7;
    const goesBack = containsOrEquals(this._getActiveItem(), element);
    this._oLastFocusedElementFromF7 = goesBack ? undefined : event.target;
    focus(goesBack ? element : this.getDomRef());
  }
}
