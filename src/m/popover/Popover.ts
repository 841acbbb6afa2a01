import { declareClass, type Optional, published, typed } from "../../base/classes";
import { cloneForwardedChildren } from "../../base/managed/forwardedClone";
import { handleAggregations } from "../../base/managed/forwarding";
import type ManagedObject from "../../base/ManagedObject";
import type { CloneOptions, LocalIds } from "../../base/ManagedObject";
import Control from "../../core/Control";
import type ScrollEnablement from "../../core/delegate/ScrollEnablement";
import type Element from "../../core/Element";
import { OpenState } from "../../core/enums";
import { asScrollHandler } from "../../core/popup/following";
import Popup, { type FollowOfInfo, type PopupPosition, type SavedFocus } from "../../core/popup/Popup";
import { focusNodeOf } from "../../core/popup/savedFocus";
import ResizeHandler, { type Size } from "../../core/ResizeHandler";
import { getCore, isPageRTL } from "../../kit/core";
import Device from "../../kit/Device";
import { containsOrEquals, focus } from "../../kit/dom";
import { consume, type ControlEvent } from "../../kit/events";
import { KeyCodes } from "../../kit/keyCodes";
import { isExplorerBefore } from "../../kit/oldBrowsers";
import { clearDelayedCall, delayedCall, type TimerId } from "../../kit/timers";
import type Bar from "../bar/Bar";
import type Button from "../button/Button";
import type { PlacementType } from "../enums";
import InstanceManager from "../instanceManager/InstanceManager";
import { isIos7Safari } from "../shared/environment";
import * as popups from "../shared/popups";
import type Title from "../text/Title";
import { pointArrow } from "./arrow";
import { fadeIn, fadeOut } from "./fades";
import { clearStyles, fitIntoWindow } from "./fitting";
import { giveFocusBack, wrapFocus } from "./focus";
import * as header from "./header";
import { outerWidth, width } from "./measuring";
import * as positioning from "./positioning";
import { isSide, type Side, sideChoice, type SideChoiceMethods, sideInView } from "./sides";
import { PageWatch, singleContentQueries, type SingleContentMethods } from "./singleContent";

/** What a popover points at. */
export type Opener = Element | HTMLElement;

/** The arguments of the popup's `close`, or true if `beforeClose` has been fired already. */
type CloseArguments = Parameters<Popup["close"]> | [announced: boolean];

/** What the popover replaces on its popup. */
interface PopupHooks {
  _applyPosition(position: PopupPosition, isResize?: boolean): void;
  close(...args: CloseArguments): void;
}

type PopoverPopup = Popup & PopupHooks;

const OPEN_RETRY_MS = 150;
const OPENER = { openBy: { type: typed<Opener>("qel.ui.core.Control") } };

export default interface Popover extends SideChoiceMethods, SingleContentMethods {}

/**
 * Shows content next to a control or node, with an arrow that points at it. Unless it is modal, it closes when the user
 * leaves it. The margins, dock points and offsets are read at each use, so an owner may replace them on its instance.
 */
@published
export default class Popover extends declareClass(Control, "qel.m.Popover", {
  library: "qel.m",
  interfaces: ["qel.ui.core.PopupInterface"],
  properties: {
    /** The side of the opener. With Vertical, Horizontal and Auto the room decides. */
    placement: { type: "qel.m.PlacementType", group: "Behavior", defaultValue: "Right" },
    /** Whether the built-in header is shown. A custom header is shown regardless. */
    showHeader: { type: "boolean", group: "Appearance", defaultValue: true },
    title: { type: "string", group: "Appearance" },
    /** A modal popover blocks the page, and stays open at a tap outside. */
    modal: { type: "boolean", group: "Behavior", defaultValue: false },
    /** Shifts the popover sideways, in pixels; mirrored in right-to-left mode. */
    offsetX: { type: "int", group: "Appearance", defaultValue: 0 },
    offsetY: { type: "int", group: "Appearance", defaultValue: 0 },
    /** The width of the content. A percentage is taken of the window. */
    contentWidth: { type: "qel.ui.core.CSSSize", group: "Dimension" },
    contentHeight: { type: "qel.ui.core.CSSSize", group: "Dimension" },
    /** @deprecated Use `verticalScrolling` and `horizontalScrolling`. */
    enableScrolling: { type: "boolean", defaultValue: true, deprecated: true },
    /** Whether the content scrolls. Unless a direction is set, a single page or container is left to scroll by itself. */
    verticalScrolling: { type: "boolean", defaultValue: true },
    horizontalScrolling: { type: "boolean", defaultValue: true },
    /** Whether the content bounces at its ends. Until it is set, the platform decides. */
    bounce: { type: "boolean", group: "Behavior" },
  },
  defaultAggregation: "content",
  aggregations: {
    content: { type: "qel.ui.core.Control", multiple: true, singularName: "content" },
    /** Takes the place of the built-in header, with its title and buttons. */
    customHeader: { type: "qel.ui.core.Control", multiple: false },
    /** Stands below the header and does not scroll. */
    subHeader: { type: "qel.ui.core.Control", multiple: false },
    footer: { type: "qel.ui.core.Control", multiple: false },
    _internalHeader: { type: "qel.m.Bar", multiple: false, visibility: "hidden" },
    /** Stands in the built-in header, which becomes its parent; so does the end button. */
    beginButton: { type: "qel.ui.core.Control", multiple: false },
    endButton: { type: "qel.ui.core.Control", multiple: false },
  },
  associations: {
    /** @deprecated Use `beginButton`. */
    leftButton: { type: "qel.m.Button", multiple: false, deprecated: true },
    /** @deprecated Use `endButton`. */
    rightButton: { type: "qel.m.Button", multiple: false, deprecated: true },
    /** Gets the focus at opening; by default a header button, or else the first thing in the content that can. */
    initialFocus: { type: "qel.ui.core.Control", multiple: false },
    ariaDescribedBy: { type: "qel.ui.core.Control", multiple: true, singularName: "ariaDescribedBy" },
  },
  events: {
    afterOpen: { parameters: OPENER },
    afterClose: { parameters: OPENER },
    beforeOpen: { parameters: OPENER },
    beforeClose: { parameters: OPENER },
  },
}) {
  /** While true, popovers come and go without fading. Other controls set it around a single call. */
  static _bIE9 = isExplorerBefore(10);
  static _bIOS7 = isIos7Safari();
  static width = width;
  static outerWidth = outerWidth;

  /** The popup that shows the popover; null once the popover is destroyed. */
  declare oPopup: PopoverPopup | null;
  declare _oOpenBy?: Opener;
  /** The opener to go to when the closing at the current one is complete. */
  declare private _oNextOpener?: Opener;
  declare private _sOpenTimeout?: TimerId;

  /** The least distances from the window's edges. The top one is worked out at the first rendering. */
  declare _marginTop: number;
  declare _marginLeft: number;
  declare _marginRight: number;
  declare _marginBottom: number;
  declare _marginTopInit: boolean;
  /** The room for the arrow, and its least distance from the corners. */
  declare _arrowOffset: number;
  declare _arrowOffsetThreshold: number;
  /** How far the opener may move on a desktop before the popover closes rather than follows. */
  declare _followOfTolerance: number;
  declare _initialWindowDimensions: Size;

  /** The four fixed sides come first; the three lists below have an entry for each of them. */
  declare _placements: PlacementType[];
  declare _myPositions: string[];
  declare _atPositions: string[];
  declare _offsets: string[];
  /** The side in use. */
  declare _oCalcedPos?: Side;
  /** Whether a side has been chosen and the positioning at that side is still to come. */
  declare _bPosCalced?: boolean;

  /** Runs after each docking. Owners wrap this; replacing `_setArrowPosition` on an instance has no effect. */
  declare _fnSetArrowPosition: () => void;
  declare private _fnOrientationChange: () => void;
  declare private _fnFollowOf: (info: FollowOfInfo) => void;
  declare private _sResizeListenerId?: string | null;

  declare _internalHeader?: Bar;
  declare _headerTitle?: Title;
  declare _beginButton?: Control | null;
  declare _endButton?: Control | null;

  declare private _oPreviousFocus?: SavedFocus | null;

  /** The classes that scroll by themselves. */
  declare _scrollContentList: string[];
  declare _forceDisableScrolling?: boolean;
  declare _oScroller?: ScrollEnablement;
  declare private _fnRestoreView?: () => void;
  /** Whether the application has set `verticalScrolling`; likewise the next two for their properties. */
  declare private _bVScrollingEnabled?: boolean;
  declare private _bHScrollingEnabled?: boolean;
  declare private _bBounceSet?: boolean;
  declare private _bContentChanged?: boolean;
  declare private _oPageWatch: PageWatch;

  override init(): void {
    this._arrowOffsetThreshold = 4;
    this._marginTopInit = false;
    this._marginTop = 48;
    this._marginLeft = this._marginRight = this._marginBottom = 10;
    this._initialWindowDimensions = { width: popups.windowWidth(), height: popups.windowHeight() };
    this.oPopup = this._createPopup();

    this._placements = ["Top", "Right", "Bottom", "Left", "Vertical", "Horizontal", "Auto"];
    this._myPositions = ["center bottom", "begin center", "center top", "end center"];
    this._atPositions = ["center top", "end center", "center bottom", "begin center"];
    this._offsets = ["0 -18", "18 0", "0 18", "-18 0"];
    this._arrowOffset = 18;
    this._followOfTolerance = 32;
    this._scrollContentList = ["qel.m.NavContainer", "qel.m.Page", "qel.m.ScrollContainer"];

    this._fnSetArrowPosition = this._setArrowPosition.bind(this);
    this._fnOrientationChange = () => this._onOrientationChange();
    this._fnFollowOf = asScrollHandler((info: FollowOfInfo) => positioning.follow(this, info));
    this.setFollowOf(true);
    this._oPageWatch = new PageWatch(this);
  }

  private _createPopup(): PopoverPopup {
    const popup = new Popup().setShadow(true).setAutoClose(true);
    popup.setAnimations(
      (root, _duration, done) => fadeIn(root, Popover._bIE9, () => popups.isShown(this.oPopup), done),
      (root, _duration, done) => fadeOut(root, Popover._bIE9, done),
    );
    popup.attachOpened(this._handleOpened, this).attachClosed(this._handleClosed, this);
    popup._fnMoveFocusOn = () => this._restoreFocus();
    return Object.assign<Popup, PopupHooks>(popup, {
      _applyPosition: (position, isResize) => positioning.applyPosition(this, position, isResize),
      close: (...args) => this._closePopup(popup, args),
    });
  }

  override onBeforeRendering(): void {
    const isScrollingSet = this._bVScrollingEnabled || this._bHScrollingEnabled;
    this._forceDisableScrolling = !isScrollingSet && this._hasSingleScrollableContent();
    if (this._forceDisableScrolling) popups.logScrollingDisabled("qel.m.Popover", this.getId());
    else this._oScroller ??= this._createScroller();

    const only = popups.singleContent(this.getContent());
    if (this._bContentChanged || !this._oPageWatch.isWatching(only)) this._oPageWatch.watch(only);
    this._bContentChanged = false;
  }

  override onAfterRendering(): void {
    if (!this._marginTopInit) {
      this._marginTop = positioning.topMarginAt(this._getOpenByDomRef());
      this._marginTopInit = Boolean(this._oOpenBy);
    }
    popups.placeAfterRendering(this, this.oPopup);
  }

  override exit(): void {
    clearDelayedCall(this._sOpenTimeout);
    this._deregisterContentResizeHandler();
    this._watchWindow(false);
    InstanceManager.removePopoverInstance(this);
    this.oPopup?.detachClosed(this._handleClosed, this).destroy();
    this.oPopup = null;
    this._oPageWatch.release();
    this._oScroller?.destroy();
    this._internalHeader?.destroy();
    this._oScroller = this._internalHeader = this._headerTitle = undefined;
  }

  override clone(idSuffix?: string, localIds?: LocalIds, options?: CloneOptions): this {
    const clone = super.clone(idSuffix, localIds, options);
    return cloneForwardedChildren(this, clone, ["beginButton", "endButton"], localIds, options);
  }

  // Opening and closing

  /**
   * Opens the popover at a control or node, after closing it at any other. With `skipInstanceManager` a navigation
   * leaves it open.
   */
  openBy(opener: Optional<Opener>, skipInstanceManager?: boolean): this {
    if (!opener) return this;
    if (popups.isShown(this.oPopup)) {
      if (opener === this._oOpenBy) return this;
      this._oNextOpener = opener;
      return this.close();
    }

    // This early, because an on-screen keyboard may be going away at this very moment.
    this._watchWindow(true);
    this._oNextOpener = undefined;
    this._oOpenBy = opener;
    this.fireBeforeOpen({ openBy: opener });
    // Not the first thing in the content, to which the browser would scroll.
    this.oPopup?.setInitialFocusId(this.getInitialFocus() || this.getId());
    if (this.oPopup && positioning.prepare(this, this.oPopup)) this._openWhenClosed(this.oPopup, skipInstanceManager);
    return this;
  }

  private _openWhenClosed(popup: Popup, skipInstanceManager?: boolean): void {
    clearDelayedCall(this._sOpenTimeout);
    this._sOpenTimeout = undefined;
    if (popup.getOpenState() === OpenState.CLOSING) {
      this._sOpenTimeout = delayedCall(OPEN_RETRY_MS, this, () => this._openWhenClosed(popup, skipInstanceManager));
      return;
    }

    this._oPreviousFocus = Popup.getCurrentFocusInfo();
    popup.open();
    // Without a fade, listeners have run by now and may have closed the popover.
    if (!popups.isShown(popup)) return;
    this._watchWindow(true);
    if (!skipInstanceManager) InstanceManager.addPopoverInstance(this);
  }

  /** Tells whether the popover, which is closing or has just closed, is about to open again. @internal */
  _isReopening(): boolean {
    return this._sOpenTimeout !== undefined;
  }

  /** Starts to close the popover, and gives the focus back. If it is closing, it does not open again for a former `openBy`. */
  close(): this {
    const popup = this.oPopup;
    if (!popup || !popups.isShown(popup)) {
      clearDelayedCall(this._sOpenTimeout);
      this._sOpenTimeout = this._oNextOpener = undefined;
      return this;
    }
    this._announceClosing();
    // It also closes when its opener is scrolled away, by when the user may be in another field, or in a popup that stays.
    const hasFocus = document.activeElement === document.body || popup._ownsFocus();
    popup.close(true);
    if (hasFocus && giveFocusBack(popup, this._oPreviousFocus)) this._oPreviousFocus = null;
    return this;
  }

  private _announceClosing(): void {
    popups.announceClosing(this, () => this.fireBeforeClose({ openBy: this._oOpenBy }));
  }

  /** Stands in for the popup's `close`, which the popup also calls by itself. */
  private _closePopup(popup: Popup, args: CloseArguments): void {
    const request: Parameters<Popup["close"]> = isAnnouncement(args) ? [] : args;
    if (args[0] !== true && popup._acceptsClose(...request)) this._announceClosing();
    Popup.prototype.close.call(popup, ...request);
    if (popups.isShown(popup)) return;
    this._deregisterContentResizeHandler();
  }

  /** Tells whether the popover is opening, open or closing. */
  isOpen(): boolean {
    return this.oPopup?.isOpen() ?? false;
  }

  private _handleOpened(): void {
    this.fireAfterOpen({ openBy: this._oOpenBy });
  }

  private _handleClosed(): void {
    this._watchWindow(false);
    InstanceManager.removePopoverInstance(this);
    this.fireAfterClose({ openBy: this._oOpenBy });
    if (this.oPopup && this._oNextOpener) this.openBy(this._oNextOpener);
  }

  override setModal(modal: Optional<boolean>): this {
    this.setProperty("modal", modal, true);
    this.oPopup?.setModal(this.getModal(), "qelMPopoverBLayer");
    return this;
  }

  /** Returns the node to point at: the part that the opener names for popups, or else its focus node. */
  _getOpenByDomRef(): HTMLElement | null {
    const opener: Optional<HTMLElement | (Element & { getPopupAnchorDomRef?(): HTMLElement | null })> = this._oOpenBy;
    if (!opener) return null;
    if ("getFocusDomRef" in opener) return opener.getPopupAnchorDomRef?.() || opener.getFocusDomRef();
    const mayBeReplaced = !opener.isConnected && popups.isShown(this.oPopup);
    return (mayBeReplaced && this.oPopup?._fnFindAnchor?.()) || opener;
  }

  _isPopupElement(node: Optional<Node>): boolean {
    return [getCore().getStaticAreaRef(), this._getOpenByDomRef()].some((area) => containsOrEquals(area, node));
  }

  // Placement

  /** Sets the side of the opener at which the popover opens next time. */
  override setPlacement(placement: Optional<PlacementType>): this {
    this.setProperty("placement", placement, true);
    const stored = this.getPlacement();
    if (isSide(stored)) this._oCalcedPos = stored;
    return this;
  }

  /** Sets whether the popover follows, or closes, when its opener moves. */
  setFollowOf(follow: boolean): this {
    this.oPopup?.setFollowOf(follow ? this._fnFollowOf : false);
    return this;
  }

  override setOffsetX(offset: Optional<number>): this {
    return this.setProperty("offsetX", offset, true)._repositionOffset();
  }

  override setOffsetY(offset: Optional<number>): this {
    return this.setProperty("offsetY", offset, true)._repositionOffset();
  }

  _getOffsetX(): number {
    return isPageRTL() ? 0 - this.getOffsetX() : this.getOffsetX();
  }

  _getOffsetY(): number {
    return this.getOffsetY();
  }

  /** Adds the popover's own offsets to a pair such as "0 -18". */
  _calcOffset(base: string): string {
    const [x, y] = base.split(" ").map((part) => parseInt(part, 10));
    return `${x + this._getOffsetX()} ${y + this._getOffsetY()}`;
  }

  _repositionOffset(): this {
    if (popups.isFullyOpen(this.oPopup)) positioning.applyOffsets(this);
    return this;
  }

  _calcPlacement(): void {
    const placement = this.getPlacement();
    if (placement === "Auto") this._calcAuto();
    else if (placement === "Vertical") this._calcVertical();
    else if (placement === "Horizontal") this._calcHorizontal();
    positioning.moveTo(this, sideInView(this, this._oCalcedPos!));
  }

  /** Keeps the docked popover inside the window and off its opener, and points the arrow. */
  _setArrowPosition(): void {
    const side = this._oCalcedPos ?? this.getPlacement();
    if (!popups.isShown(this.oPopup) || !isSide(side)) return;
    fitIntoWindow(this, side, { width: popups.windowWidth(), height: popups.windowHeight(Popover._bIOS7) });
    pointArrow(this, side);
  }

  _clearCSSStyles(): void {
    clearStyles(this);
  }

  _onOrientationChange(): void {
    positioning.reapplyPosition(this, true);
  }

  private _watchWindow(watch: boolean): void {
    Device.resize.detachHandler(this._fnOrientationChange);
    if (watch) Device.resize.attachHandler(this._fnOrientationChange);
  }

  _registerContentResizeHandler(): void {
    this._sResizeListenerId ??= ResizeHandler.register(this.getDomRef("scroll"), this._fnOrientationChange);
  }

  _deregisterContentResizeHandler(): void {
    ResizeHandler.deregister(this._sResizeListenerId);
    this._sResizeListenerId = null;
  }

  // Content and scrolling

  override addAggregation(name: string, child: Optional<ManagedObject>, suppressInvalidate?: boolean): this {
    if (name === "content") this._bContentChanged = true;
    return super.addAggregation(name, child, suppressInvalidate);
  }

  getScrollDelegate(): ScrollEnablement | undefined {
    return this._oScroller;
  }

  private _createScroller(): ScrollEnablement {
    return popups.createContentScroller(this, {
      horizontal: this.getHorizontalScrolling(),
      vertical: this.getVerticalScrolling(),
      bounce: this._bBounceSet ? this.getBounce() : undefined,
    });
  }

  override setEnableScrolling(scrolls: Optional<boolean>): this {
    return this.setProperty("enableScrolling", scrolls, true)
      .setVerticalScrolling(scrolls)
      .setHorizontalScrolling(scrolls);
  }

  override setVerticalScrolling(scrolls: Optional<boolean>): this {
    super.setVerticalScrolling(scrolls);
    this._bVScrollingEnabled = scrolls != null;
    this._oScroller?.setVertical(this.getVerticalScrolling());
    return this;
  }

  override setHorizontalScrolling(scrolls: Optional<boolean>): this {
    super.setHorizontalScrolling(scrolls);
    this._bHScrollingEnabled = scrolls != null;
    this._oScroller?.setHorizontal(this.getHorizontalScrolling());
    return this;
  }

  override setBounce(bounce: Optional<boolean>): this {
    super.setBounce(bounce);
    this._bBounceSet = bounce != null;
    this._oScroller?.setBounce(this.getBounce());
    return this;
  }

  _storeScrollPosition(): void {
    this._fnRestoreView ??= popups.noteView(this.getDomRef("cont"));
  }

  _restoreScrollPosition(): void {
    this._fnRestoreView?.();
    this._fnRestoreView = undefined;
  }

  // Header

  /** Returns the custom header, or else the built-in one unless that is switched off. */
  _getAnyHeader(): Control | undefined {
    return this.getCustomHeader() ?? (this.getShowHeader() ? header.ensureBar(this) : undefined);
  }

  /** Creates the built-in header if it is missing, and tells whether it was. */
  _createInternalHeader(): boolean {
    const isMissing = !this._internalHeader;
    header.ensureBar(this);
    return isMissing;
  }

  /** Sets the title. An empty one is ignored unless the title is bound, where the former record's title must not stay. */
  override setTitle(title: Optional<string>): this {
    if (title || (this.getTitle() && this.isBound("title")))
      header.showTitle(this.setProperty("title", title, true), this.getTitle());
    return this;
  }

  override setLeftButton(button: Optional<Button | string>): this {
    return this.setBeginButton(popups.resolveButton(button)).setAssociation("leftButton", this.getBeginButton(), true);
  }

  override setRightButton(button: Optional<Button | string>): this {
    return this.setEndButton(popups.resolveButton(button)).setAssociation("rightButton", this.getEndButton(), true);
  }

  // Focus and keys

  _getInitialFocusId(): string {
    return (
      this.getInitialFocus() ||
      this._getFirstVisibleButtonId() ||
      this._getFirstFocusableContentElementId() ||
      this.getId()
    );
  }

  _getFirstVisibleButtonId(): string {
    return popups.firstVisibleId([this.getBeginButton(), this.getEndButton()]);
  }

  _getFirstFocusableContentElementId(): string {
    return popups.firstFocusableContentId(this);
  }

  _restoreFocus(): void {
    if (!popups.isFullyOpen(this.oPopup)) return;
    if (this.getInitialFocus()) focus(focusNodeOf(this.getInitialFocus()));
    else popups.focusInitially(this, this._getInitialFocusId());
  }

  onfocusin(event: ControlEvent): void {
    wrapFocus(this, event.target);
  }

  onkeydown(event: ControlEvent): void {
    const isClosingKey = event.which === KeyCodes.ESCAPE || (event.which === KeyCodes.F4 && event.altKey);
    if (!isClosingKey || event.isMarked()) return;
    this.close();
    consume(event);
  }
}

Object.assign(Popover.prototype, sideChoice, singleContentQueries);
handleAggregations(Popover.prototype, (popover, name, operation) => header.handlersOf(popover, name)?.[operation]);

function isAnnouncement(args: unknown[]): args is [announced: boolean] {
  return typeof args[0] === "boolean";
}
