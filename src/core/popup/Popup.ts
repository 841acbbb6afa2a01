import { declareClass, isA, type Optional, published } from "../../base/classes";
import ManagedObject from "../../base/ManagedObject";
import { assert } from "../../kit/assert";
import Device from "../../kit/Device";
import { containsOrEquals, type Rect } from "../../kit/dom";
import { handleF6GroupNavigation } from "../../kit/fastNavigation";
import { log } from "../../kit/log";
import { mobile } from "../../kit/mobile";
import { delayedCall } from "../../kit/timers";
import { uid } from "../../kit/uid";
import type { DomEvent, ElementSet } from "../../platform/dom";
import { leaveSecondTapOut } from "../../platform/gestures/secondTap";
import { noteClosed, noteOpening } from "../control/focusAndPress";
import { OpenState } from "../enums";
import IntervalTrigger from "../IntervalTrigger";
import type { Size } from "../ResizeHandler";
import type UIArea from "../UIArea";
import { isDockingSoon } from "./anchoring";
import * as checks from "./argumentChecks";
import { isInternetExplorer9 } from "./browsers";
import * as contents from "./content";
import type { PopupContent } from "./content";
import { docking, type DockingMethods } from "./docking";
import { Family } from "./family";
import { AUTO_CLOSE_BLUR, type FocusChange, FocusGuard } from "./focusGuard";
import {
  CLOSE_ON_SCROLL,
  followAnchor,
  keepAtAnchor,
  type FollowOf,
  type FollowOfHandler,
  toFollowing,
} from "./following";
import { getNavigationSettings, type NavigationMode } from "./groupNavigation";
import { holdInHand } from "./inHand";
import { Blind, BlindLayer, blindLayerPool, Layer, ShieldLayer, shieldLayerPool } from "./layers";
import { Lodging } from "./lodging";
import PopupSupport, { type PopupSupportMethods } from "./PopupSupport";
import * as positions from "./positions";
import type { Anchor, PopupPosition, PositionArguments } from "./positions";
import { POPUP_ATTRIBUTE } from "./protocol";
import { applyFocusInfo, dropFocusIn, focusNodeOf, getCurrentFocusInfo, type SavedFocus } from "./savedFocus";
import * as stacking from "./stacking";
import { LayerOffset } from "./stacking";
import { createFades, type Duration, isDuration, type PopupAnimation, Transition } from "./transitions";

export type { FollowOfInfo } from "./following";
export type { Anchor, Duration, FollowOf, PopupAnimation, PopupContent, PopupPosition, SavedFocus };

type OpenArguments = [...position: PositionArguments, followOf?: FollowOf];

/** The press that raises a popup, or the request of a relative. */
type RaiseCause = { type?: string; isFromParentPopup?: boolean };

const SHADOW_CLASS = "qelUiShd";
const DOCK_CHECK_MS = 200;

const PUBLIC_METHODS = [
  ...["open", "close", "isOpen", "getOpenState", "setContent", "getContent", "setPosition", "setShadow"],
  ...["setModal", "getModal", "setAutoClose", "getAutoClose", "setAutoCloseAreas", "setAnimations", "setDurations"],
  ...["attachOpened", "detachOpened", "attachClosed", "detachClosed"],
];

const touchEnabled = Device.support.touch || mobile.simulateMobileOnDesktop;

export default interface Popup extends PopupSupportMethods, DockingMethods {
  /** Whether auto-close reacts to presses rather than to the focus. */
  touchEnabled: boolean;
  /** Whether the focus is saved at opening, for a modal popup to give it back. */
  restoreFocus: boolean;
  oBlindLayerPool: typeof blindLayerPool;
  oShieldLayerPool: typeof shieldLayerPool;
}

/**
 * Shows content in front of the page: docked at an anchor, above earlier popups, and if need be modal or closing by
 * itself when the user leaves it. While open it is an event delegate of its content.
 *
 * An owner may replace `close`, `_applyPosition`, `_showBlockLayer` and `_hideBlockLayer` on its instance.
 */
@published
export default class Popup extends declareClass(ManagedObject, "qel.ui.core.Popup", {
  library: "qel.ui.core",
  publicMethods: PUBLIC_METHODS,
  associations: {
    /** The ids of what counts as part of the popup: child popups, their root nodes, and auto-close areas. */
    childPopups: { type: "qel.ui.core.Popup", multiple: true, visibility: "hidden" },
  },
  events: { opened: {}, closed: {} },
}) {
  static readonly Dock = positions.Dock;
  /** As `followOf`: close when the anchor moves. */
  static readonly CLOSE_ON_SCROLL = CLOSE_ON_SCROLL;
  /** Ticks while any popup follows its anchor. */
  static readonly DockTrigger = new IntervalTrigger(DOCK_CHECK_MS);
  static readonly Layer = Layer;
  static readonly BlindLayer = BlindLayer;
  static readonly ShieldLayer = ShieldLayer;
  static readonly oBlindLayerPool = blindLayerPool;
  static readonly oShieldLayerPool = shieldLayerPool;
  static readonly blStack = stacking.blockStack;
  static readonly touchEnabled = touchEnabled;
  static readonly restoreFocus = !touchEnabled;

  static _activateBlindLayer = true;
  /** For debugging: keeps every popup open. */
  static _autoCloseDebug = false;
  /** For debugging: warns of content that belongs to another UI area than the static one. */
  static _bEnableUIAreaCheck = false;

  static getLastZIndex = stacking.getLastZIndex;
  static getNextZIndex = stacking.getNextZIndex;
  static getCurrentFocusInfo = getCurrentFocusInfo;
  static applyFocusInfo = applyFocusInfo;

  /** Checks whether the popup's anchor has moved. The dock trigger runs this for each popup that follows its anchor. */
  static checkDocking(this: Popup): void {
    if (this.getOpenState() !== OpenState.OPEN || !this._oLastPosition || isDockingSoon()) return;
    followAnchor(this, this._oLastPosition);
  }

  /** Names the popup on its root node and on the event bus. */
  readonly _popupUID: string;
  readonly _oDefaultPosition: PopupPosition;
  /** The position for every opening that is given none. */
  _oPosition: PopupPosition;
  /** The position applied last; hand it to `_applyPosition` to place the popup again. */
  _oLastPosition?: PopupPosition;
  /** The anchor's rectangle when the last position was applied. @internal */
  _oLastOfRect: Rect | null;
  /** The window's size when the last position was applied. @internal */
  _oPlacedIn?: Size;
  /** Where the anchor was when the popup came into somebody's hand, for as long as it is. @internal */
  _oHeldOfRect: Rect | null;
  /** @internal Finds the node at which the popup was docked last, or the one that a rendering has put in its place. */
  _fnFindAnchor?: () => HTMLElement | undefined;
  /** @internal Lets the owner move the focus on, if the popup has taken it at the end of its opening. */
  _fnMoveFocusOn?: () => void;
  /** @internal */
  _iZIndex: number;
  /** @internal Whether the second tap of the double tap that opens or closes it does nothing. A mere message lets it pass. */
  _bTakesSecondTap: boolean;

  private oContent?: PopupContent | null;
  private bOpen: boolean;
  private eOpenState: OpenState;
  /**
   * Identifies the current opening until its closing is complete, so that a late animation can tell that it is out of
   * date.
   */
  private _oShowing?: object;

  private _bModal: boolean;
  private _sModalCSSClass?: string;
  private _bShadow: boolean;
  private _bAutoClose: boolean;
  private _sInitialFocusId?: string | null;
  private _sF6NavMode?: NavigationMode;
  private _vFollowOf: boolean | FollowOfHandler;

  private _oPreviousFocus: SavedFocus | null;
  private _bBlocksPage: boolean;
  private _iBlockLayerZIndex?: number;
  /** Whether a touch has been handled whose mouse event is still to come. */
  private _bMousedownCalled: boolean;

  private readonly _oOpening: Transition;
  private readonly _oClosing: Transition;
  private readonly _oLodging: Lodging;
  private readonly _oFamily: Family;
  private readonly _oFocusGuard: FocusGuard;
  private readonly _oBlind: Blind;
  private readonly _fnF6Handler: (event: DomEvent) => void;

  constructor(...settings: [content?: PopupContent | null, modal?: boolean, shadow?: boolean, autoClose?: boolean]) {
    super();
    checks.checkConstruction(settings);
    PopupSupport.call(this);

    const [content, modal, shadow, autoClose] = settings;
    this._popupUID = uid();
    this.oContent = content;
    this._bModal = Boolean(modal);
    this._bShadow = shadow !== false;
    this._bAutoClose = Boolean(autoClose);
    this.eOpenState = OpenState.CLOSED;
    this.bOpen = this._bBlocksPage = this._bMousedownCalled = this._vFollowOf = false;
    this._oLastOfRect = this._oHeldOfRect = this._oPreviousFocus = null;
    this._iZIndex = -1;
    this._bTakesSecondTap = true;

    const centre = positions.Dock.CenterCenter;
    this._oDefaultPosition = { my: centre, at: centre, of: document, offset: positions.NO_OFFSET, collision: "flip" };
    this._oPosition = { ...this._oDefaultPosition };

    const { fadeIn, fadeOut } = createFades();
    this._oOpening = new Transition(fadeIn);
    this._oClosing = new Transition(fadeOut);
    this._oLodging = new Lodging();
    this._oFamily = new Family(this);
    this._oFocusGuard = new FocusGuard(this, this._oFamily);
    this._oBlind = new Blind(() => this.onresize());
    this._fnF6Handler = (event) => handleF6GroupNavigation(event, getNavigationSettings(this, this._sF6NavMode));
  }

  /** Closes the popup and lets go of its content, which lives on. Listeners still hear when the closing is complete. */
  override destroy(): void {
    this.bIsDestroyed = true;
    this._oBlind.unwatch();
    this.close();
    this.oContent = null;
    if (this._vFollowOf) this.setFollowOf(null);
    this._oFamily.withdraw();
    this._oFamily.setSubscribed(false);
  }

  // Content

  setContent(content: PopupContent | null): this {
    assert(typeof content === "object", "oContent must be an object");
    this.oContent = content;
    return this;
  }

  getContent(): PopupContent | null | undefined {
    return this.oContent;
  }

  /** Returns the content's root node. A control that has none is rendered first, unless `getOnly` is set. */
  _$(forceRendering?: boolean, getOnly?: boolean): ElementSet {
    const content = this.oContent;
    if (isA(content, "qel.ui.core.Control") && !content.bIsDestroyed) {
      if (forceRendering || (!getOnly && !content.getDomRef())) contents.renderIntoStaticArea(content);
    }
    if (!this.bIsDestroyed) this._oFamily.setSubscribed(true);
    return contents.rootOf(content).attr(POPUP_ATTRIBUTE, this._popupUID);
  }

  setShadow(shadow: boolean): this {
    assert(typeof shadow === "boolean", "bShowShadow must be boolean");
    this._bShadow = Boolean(shadow);
    if (this.eOpenState !== OpenState.CLOSED) this._$().toggleClass(SHADOW_CLASS, this._bShadow);
    return this;
  }

  /**
   * Stops listening to the node that is about to be replaced. Child popups stay open: `_redock` finds their anchors
   * again.
   */
  onBeforeRendering(): void {
    if (this.eOpenState === OpenState.OPEN) holdInHand(this);
    this._oBlind.unwatch();
    this._oFocusGuard.stopListening();
    this._releaseRoot();
  }

  onAfterRendering(): void {
    const root = this._$(false, true).toggleClass(SHADOW_CLASS, this._bShadow).css("position", "absolute");
    if (root.length > 0 && this._oLastPosition && !contents.hasOwnPlace(root[0])) {
      log.debug(`reposition popup content ${root.attr("id")} at ${JSON.stringify(this._oLastPosition.at)}`);
      this._applyPosition(this._oLastPosition);
    }
    root.show().css({ visibility: "visible", zIndex: this._iZIndex });
    if (this._isShown()) this._watchRoot(root);
  }

  private _watchRoot(root: ElementSet): void {
    if (this._bModal || this._bAutoClose) this._addFocusEventListeners();
    root.on("keydown", this._fnF6Handler);
    this._oBlind.watch(root);
  }

  private _releaseRoot(): void {
    if (this._oFocusGuard.isListening()) this._removeFocusEventListeners();
    contents.rootOf(this.oContent).off("keydown", this._fnF6Handler);
  }

  // Opening and closing

  /** Tells whether the popup is opening, open or closing. */
  isOpen(): boolean {
    return this.bOpen;
  }

  getOpenState(): OpenState {
    return this.eOpenState;
  }

  private _isShown(): boolean {
    return this.eOpenState === OpenState.OPENING || this.eOpenState === OpenState.OPEN;
  }

  /** Replaces the fade-in and the fade-out. A missing function leaves that animation as it is. */
  setAnimations(open?: PopupAnimation | null, close?: PopupAnimation | null): this {
    assert(checks.isFunctionOrMissing(open), "fnOpen must be a function");
    assert(checks.isFunctionOrMissing(close), "fnClose must be a function");
    this._oOpening.configure({ animation: open });
    this._oClosing.configure({ animation: close });
    return this;
  }

  /** Sets how many milliseconds the animations last; 0 means no animation. Missing and negative values change nothing. */
  setDurations(open?: number | null, close?: number | null): this {
    assert(checks.isWholeOrMissing(open), "iOpenDuration must be null or an integer");
    assert(checks.isWholeOrMissing(close), "iCloseDuration must be undefined or an integer");
    this._oOpening.configure({ duration: open });
    this._oClosing.configure({ duration: close });
    return this;
  }

  /** Opens a closed popup. A position given here holds for this opening only; the duration may be left out. */
  open(duration?: number | null, ...position: OpenArguments): void;
  open(...position: OpenArguments): void;
  open(...args: unknown[]): void {
    if (this.eOpenState !== OpenState.CLOSED) return;
    const [duration, ...rest] = typeof args[0] === "string" ? [undefined, ...args] : args;
    const [my, at, of, offset, collision, followOf] = rest as OpenArguments;
    const place: PositionArguments = [my, at, of, offset, collision];
    checks.checkOpening(this.oContent, duration, place);

    const staticArea = contents.getStaticArea();
    // A `closed` listener may open the popup again before the last closing has released the page.
    this._updateBlocking();
    this.eOpenState = OpenState.OPENING;
    if (this._bTakesSecondTap) leaveSecondTapOut();
    const showing = (this._oShowing = {});
    this._moveIn(staticArea, of);

    const root = this._$(true);
    this._place(root, staticArea, place);
    if (followOf !== undefined) this.setFollowOf(followOf);

    root.toggleClass(SHADOW_CLASS, this._bShadow).css({ display: "none", visibility: "visible" });
    this._oOpening.play(root, this._oOpening.chooseDuration(duration), () => this._completeOpening(showing));
    // Without an animation, listeners have run by now and may have closed the popup.
    if (this._oShowing === showing && this._isShown()) this._takeOver();
  }

  private _moveIn(staticArea: UIArea, anchor: Optional<Anchor>): void {
    if (isA(this.oContent, "qel.ui.core.Element")) this.oContent.removeDelegate(contents.STAYS_AWAY);
    noteOpening(this);
    this._oLodging.moveIn(this.oContent);
    contents.warnIfUnconnected(this.oContent, Popup._bEnableUIAreaCheck ? staticArea : undefined);
    if (this.restoreFocus) this._oPreviousFocus = Popup.getCurrentFocusInfo();
    const parentId = this._oFamily.findParent(anchor || this._oPosition.of || null);
    if (parentId) this._oFamily.announce(parentId, contents.idOf(this.oContent));
  }

  private _place(root: ElementSet, staticArea: UIArea, place: PositionArguments): void {
    const position = place.some(Boolean) ? this._createPosition(...place) : this._oPosition;
    position.of ||= this._oPosition.of || document;

    if (this._iZIndex !== this.getLastZIndex()) this._iZIndex = this.getNextZIndex();
    stacking.shownPopups.add(this);
    root.css({ position: "absolute", visibility: "hidden", zIndex: this._iZIndex });
    if (!root.parent().is(staticArea.getRootNode())) root.appendTo(staticArea.getRootNode());

    log.debug(`position popup content ${root.attr("id")} at ${JSON.stringify(position.at)}`);
    this._applyPosition(position);
  }

  /** Starts everything that lasts until the closing begins. */
  private _takeOver(): void {
    const root = this._$(false, true);
    if (Popup._activateBlindLayer) this._oBlind.borrowOnInternetExplorer(root, this._iZIndex + LayerOffset.Blind);
    this._updateBlocking();
    if (isA(this.oContent, "qel.ui.core.Element")) this.oContent.addDelegate(this);
    this.bOpen = true;
    this._watchRoot(root);
    this._updatePressWatch();
  }

  /** @internal Completes the opening without waiting for the animation. */
  _hurryOpening(): void {
    this._oOpening.hurry();
  }

  /** Marks the popup as open and fires `opened`. During a closing it only fires the event, and after one it does nothing. */
  private _completeOpening(showing: object): void {
    if (this._oShowing !== showing) return;
    if (this.eOpenState === OpenState.OPENING) this._becomeOpen();

    const report = () => this._oShowing === showing && this.fireOpened();
    if (isInternetExplorer9()) delayedCall(0, this, report);
    else report();
  }

  private _becomeOpen(): void {
    this.bOpen = true;
    this._$(false, true).css("display", "block");
    // Somebody who types fast may be in the next field already.
    const isLeft = this._oFocusGuard.isLeft();
    const isPlaced = isLeft || this._isInUse();
    const takesFocus = !isPlaced && (this._bModal || this._bAutoClose || this._sInitialFocusId);
    if (takesFocus) this._oFocusGuard.focusInitially(this._sInitialFocusId);
    if (this.eOpenState !== OpenState.OPENING) return;

    this.eOpenState = OpenState.OPEN;
    if (this._vFollowOf) Popup.DockTrigger.addListener(Popup.checkDocking, this);
    this._updateBlindLayer();
    if (takesFocus) this._fnMoveFocusOn?.();
    if (isLeft) this.close();
  }

  /** Closes the popup. A duration of 0 is refused while the popup is still opening. */
  close(requestedDuration?: number | null, cause?: typeof AUTO_CLOSE_BLUR): void {
    if (Popup._autoCloseDebug) return;
    assert(checks.isWholeOrMissing(requestedDuration), "iDuration must be empty or an integer");
    const isAccepted = this._acceptsClose(requestedDuration, cause);
    this._oFocusGuard.cancelAutoClose();
    if (!isAccepted) return;

    const duration = this._oClosing.chooseDuration(requestedDuration);
    this.eOpenState = OpenState.CLOSING;
    if (this._bTakesSecondTap) leaveSecondTapOut();
    this._letGo();
    const root = contents.ignoreInput(this._$(), true);
    this._oFamily.setSubscribed(false);

    const showing = this._oShowing;
    this._oClosing.play(root, duration, () => this._oShowing === showing && this._completeClosing(root));
    this._updateBlocking();
  }

  /**
   * Tells whether `close` would act on these arguments, for an owner that announces a closing before it begins.
   * @internal
   */
  _acceptsClose(requestedDuration?: number | null, cause?: typeof AUTO_CLOSE_BLUR): boolean {
    const isImmediate = this._oClosing.chooseDuration(requestedDuration) === 0;
    const isTooEarly = isImmediate && this.eOpenState === OpenState.OPENING && !this.bIsDestroyed;
    const isOutdated = cause === AUTO_CLOSE_BLUR && this._oFocusGuard.hasRegainedFocus();
    return this._isShown() && !isTooEarly && !isOutdated;
  }

  private _letGo(): void {
    this._oHeldOfRect = null;
    stacking.shownPopups.delete(this);
    Popup.DockTrigger.removeListener(Popup.checkDocking, this);
    this._oLodging.moveOut();
    this._releaseRoot();
    this._updatePressWatch();
    if (isA(this.oContent, "qel.ui.core.Element")) this.oContent.removeDelegate(this);
    this._oBlind.unwatch();
    this._oBlind.giveBack();
  }

  private _completeClosing(root: ElementSet): void {
    // The content may have been rendered anew during the animation.
    contents.putAway(contents.ignoreInput(root, false).add(this._$(false, true)));
    const content = this.oContent;
    if (isA(content, "qel.ui.core.Element") && !content.bIsDestroyed) content.addDelegate(contents.STAYS_AWAY, content);
    if (this.restoreFocus) this._returnFocus(root);
    this.bOpen = false;
    this.eOpenState = OpenState.CLOSED;
    this._oShowing = undefined;
    this.fireClosed();
    // A listener may have opened it again.
    if (!this._oShowing) noteClosed(this);
    this._oFamily.closeChildren();
  }

  /**
   * Gives the focus back if the popup would take it along, or is modal and the user has not gone on to something else. If a
   * modal popup was opened from this one, that does so when it closes.
   */
  private _returnFocus(root: ElementSet): void {
    const heir = [...stacking.shownPopups].find(
      (other) => other._bModal && containsOrEquals(root[0], focusNodeOf(other._oPreviousFocus?.sFocusId)),
    );
    const isInside = this._hasFocus() || containsOrEquals(root[0], document.activeElement);
    if (heir) heir._oPreviousFocus = this._oPreviousFocus;
    else if (isInside || (this._bModal && !contents.isFocusPlaced())) {
      // A popup may go with its record while the user types in it, and the next key is not meant for another record.
      Popup.applyFocusInfo(this._oPreviousFocus, this.bIsDestroyed);
    }
    if (this._bModal) dropFocusIn(contents.rootOf(this.oContent)[0]);
    this._oPreviousFocus = null;
    this._oFocusGuard.forgetLastBlurred();
  }

  // Position

  /** Stores the position for later openings, and moves a popup that is not closed. */
  setPosition(...place: PositionArguments): this {
    checks.checkPosition(place);
    this._oPosition = this._createPosition(...place);
    if (this.eOpenState !== OpenState.CLOSED) {
      this._applyPosition(this._oPosition);
      this._updateBlindLayer();
    }
    return this;
  }

  /** Sets what happens when the anchor moves: nothing, the popup moves along (true), it closes, or a handler decides. */
  setFollowOf(followOf: FollowOf): void {
    Popup.DockTrigger.removeListener(Popup.checkDocking, this);
    this._vFollowOf = toFollowing(followOf);
    if (!this._vFollowOf) return;
    if (this._oLastPosition) this._oLastOfRect = this._calcOfRect(this._oLastPosition.of);
    if (this.eOpenState === OpenState.OPEN) Popup.DockTrigger.addListener(Popup.checkDocking, this);
  }

  getFollowOf(): boolean | FollowOfHandler {
    return this._vFollowOf;
  }

  /** @internal Catches up with renderings, which may have replaced, moved or removed the anchor and the auto-close areas. */
  _redock(): void {
    if (this._oFocusGuard.isListening()) this._addFocusEventListeners();
    const isAttached = this._vFollowOf || this._oFamily.hasParent();
    if (isAttached && this._oLastPosition) keepAtAnchor(this, this._oLastPosition);
  }

  // Stacking and modality

  getLastZIndex(): number {
    return Popup.getLastZIndex();
  }

  getNextZIndex(): number {
    return Popup.getNextZIndex();
  }

  /** Sets whether the popup keeps the focus and covers the page with the block layer, which gets `modalClass`. */
  setModal(modal: boolean, modalClass?: string): this {
    assert(typeof modal === "boolean", "bModal must be boolean");
    assert(checks.isTextOrEmpty(modalClass), "sModalCSSClass must be empty or a string");
    this._bModal = Boolean(modal);
    this._sModalCSSClass = modalClass;
    if (this.bOpen) {
      this._updateBlocking();
      this._updatePressWatch();
    }
    return this;
  }

  getModal(): boolean {
    return this._bModal;
  }

  private _updateBlocking(): void {
    const blocksPage = this._bModal && this._isShown();
    if (blocksPage === this._bBlocksPage) return;
    this._bBlocksPage = blocksPage;
    if (blocksPage) this._showBlockLayer();
    else this._hideBlockLayer();
  }

  _showBlockLayer(): void {
    this._iBlockLayerZIndex = this._iZIndex + LayerOffset.Block;
    stacking.showBlockLayer(this._iBlockLayerZIndex, this._sModalCSSClass);
  }

  _hideBlockLayer(): void {
    stacking.hideBlockLayer(this._iBlockLayerZIndex);
  }

  ontouchstart(event: DomEvent): void {
    // One that was made from the mouse is followed by the mouse event itself.
    if (event.originalEvent instanceof MouseEvent) return;
    this.onmousedown(event, true);
    this._bMousedownCalled = true;
  }

  onmousedown(event: DomEvent, isTouch?: boolean): void {
    // A press that a submenu has passed on must not raise its parent over it.
    if (event.target?.isConnected && !containsOrEquals(this._$()[0], event.target)) return;
    if (this._bMousedownCalled && !isTouch) this._bMousedownCalled = false;
    else if (!this._bModal && this._iZIndex !== this.getLastZIndex()) this._increaseMyZIndex("", "mousedown", event);
  }

  /** Brings the popup to the front: alone after a mouse press, and otherwise with its parents and children, eldest first. */
  _increaseMyZIndex(_channel: unknown, _eventId: string, cause: RaiseCause): void {
    if (this.eOpenState === OpenState.CLOSED) return;
    const isMousePress = cause.type === "mousedown";
    const parentId = !isMousePress && !cause.isFromParentPopup && this._oFamily.findParent();
    if (parentId) return this.increaseZIndex(parentId, false);

    this._iZIndex = this.getNextZIndex();
    const root = this._$().css("zIndex", this._iZIndex);
    this._oBlind.update(root, this._iZIndex + LayerOffset.Blind);
    if (!isMousePress) this._oFamily.raiseChildren();
  }

  onresize(): void {
    delayedCall(0, this, () => this.eOpenState !== OpenState.CLOSED && this._updateBlindLayer());
  }

  _updateBlindLayer(): void {
    this._oBlind.update(contents.rootOf(this.oContent));
  }

  // Focus and auto-close

  /** Names the control or node that gets the focus when the popup opens. */
  setInitialFocusId(id: Optional<string>): void {
    assert(checks.isTextOrEmpty(id), "sId must be a string or empty");
    this._sInitialFocusId = id;
  }

  setNavigationMode(mode: NavigationMode): void {
    this._sF6NavMode = mode;
  }

  /** Sets whether the popup closes when the user leaves it. A modal popup never does. */
  setAutoClose(autoClose: boolean): this {
    assert(typeof autoClose === "boolean", "bAutoClose must be boolean");
    this._bAutoClose = autoClose;
    if (this.bOpen) this._updatePressWatch();
    return this;
  }

  getAutoClose(): boolean {
    return this._bAutoClose;
  }

  /** Adds controls or nodes that the user can press or focus without closing the popup. Earlier ones stay, also for null. */
  setAutoCloseAreas(areas: (PopupContent | string | null | undefined)[] | null): this {
    assert(areas === null || Array.isArray(areas), "aAutoCloseAreas must be null or an array");
    for (const area of Array.from(areas ?? [])) {
      if (area) this._oFamily.adopt(typeof area === "string" ? area : contents.idOf(area));
    }
    return this;
  }

  /**
   * Returns the duration of a closing that the popup starts by itself: 0, unless a close duration was set.
   * @internal
   */
  _getAutoCloseDuration(): number {
    return isDuration(this._oClosing.duration) ? this._oClosing.duration : 0;
  }

  private _updatePressWatch(): void {
    this._oFocusGuard.watchPresses(this.touchEnabled && this._bAutoClose && !this._bModal && this._isShown());
  }

  /** Handles a focus or blur event of the browser, or the blur that closed a child popup, which comes over the event bus. */
  onFocusEvent(...args: [event: FocusChange] | [channel: unknown, eventId: string, event: FocusChange]): void {
    this._oFocusGuard.handle(args.length === 1 ? args[0] : args[2]);
  }

  /** @internal Tells whether the focus is in a popup that was opened from this one, or that lies over it. */
  _hasLentFocus(): boolean {
    return !this._hasFocus() && (this._ownsFocus() || this._isBelowFocus());
  }

  /** @internal Tells whether the focus is in the popup or in one that was opened from it, and so closes with it. */
  _ownsFocus(): boolean {
    return this._oFamily.contains(document.activeElement);
  }

  /** Tells whether the user is at work in the popup or in one over it. The root by itself is nobody's aim. */
  private _isInUse(): boolean {
    const isOnRoot = document.activeElement === contents.rootOf(this.oContent)[0];
    return (this._hasFocus() && !isOnRoot) || this._isBelowFocus();
  }

  /** @internal */
  _hasFocus(): boolean {
    return containsOrEquals(contents.rootOf(this.oContent)[0], document.activeElement);
  }

  private _isBelowFocus(): boolean {
    return stacking.isInFront(document.activeElement, this);
  }

  _addFocusEventListeners(): void {
    this._oFocusGuard.listen();
  }

  /** Stops watching the focus, and closes the child popups. */
  _removeFocusEventListeners(): void {
    this._oFocusGuard.stopListening();
    const isRendered = contents.rootOf(this.oContent).length > 0;
    if (isRendered && !Device.browser.internet_explorer) this._oFamily.closeChildren();
  }
}

const { restoreFocus, oBlindLayerPool, oShieldLayerPool } = Popup;
Object.assign(Popup.prototype, docking, { touchEnabled, restoreFocus, oBlindLayerPool, oShieldLayerPool });
