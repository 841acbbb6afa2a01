import { declareClass, isA, type Optional, published, typed } from "../../base/classes";
import { cloneForwardedChildren } from "../../base/managed/forwardedClone";
import { handleAggregations } from "../../base/managed/forwarding";
import type ManagedObject from "../../base/ManagedObject";
import type { CloneOptions, LocalIds } from "../../base/ManagedObject";
import Control from "../../core/Control";
import type ScrollEnablement from "../../core/delegate/ScrollEnablement";
import type { ValueState } from "../../core/enums";
import IconPool from "../../core/icon/IconPool";
import Popup, { type Duration } from "../../core/popup/Popup";
import { isUnfocused } from "../../core/rendering/keptFocus";
import ResizeHandler from "../../core/ResizeHandler";
import { getCore } from "../../kit/core";
import Device from "../../kit/Device";
import type { ControlEvent } from "../../kit/events";
import { log } from "../../kit/log";
import { mobile } from "../../kit/mobile";
import { clearDelayedCall, delayedCall, type TimerId } from "../../kit/timers";
import type { ElementSet } from "../../platform/dom";
import type Bar from "../bar/Bar";
import type { IBar } from "../bar/BarInPageEnabler";
import type Button from "../button/Button";
import type { DialogType } from "../enums";
import InstanceManager from "../instanceManager/InstanceManager";
import { closeKeyboard, isIos7Safari } from "../shared/environment";
import type { ImageControl } from "../shared/ImageHelper";
import * as popups from "../shared/popups";
import type Title from "../text/Title";
import type Toolbar from "../toolbar/Toolbar";
import { canZoom, zoomIn, zoomOut } from "./animations";
import { wrapFocus } from "./focus";
import * as footer from "./footer";
import * as header from "./header";
import { centre, setDimensions } from "./sizing";

const REPOSITION_RETRY_MS = 50;

/** The begin or end button that was tapped last, or the control that an owner named as the cause. */
const CLOSING = { origin: { type: typed<Control | null>("qel.m.Button") } };

/**
 * Interrupts the application with content, a header and buttons, centred over a block layer. Closing does not destroy it.
 * Its sizing steps and animations are looked up at each use, so an owner may replace them on its instance.
 */
@published
export default class Dialog extends declareClass(Control, "qel.m.Dialog", {
  library: "qel.m",
  interfaces: ["qel.ui.core.PopupInterface"],
  properties: {
    /** The icon in the header. Without one the state's icon is shown, and the getter returns that. */
    icon: { type: "qel.ui.core.URI", group: "Appearance" },
    title: { type: "string", group: "Appearance" },
    /** Whether the built-in header is shown. A custom header is shown regardless. */
    showHeader: { type: "boolean", group: "Appearance", defaultValue: true },
    /** A message dialog is narrow, and ignores `stretch` and `contentWidth`. */
    type: { type: "qel.m.DialogType", group: "Appearance", defaultValue: "Standard" },
    /** Colours the header and gives it an icon. */
    state: { type: "qel.ui.core.ValueState", group: "Appearance", defaultValue: "None" },
    /** @deprecated Use `stretch`. */
    stretchOnPhone: { type: "boolean", group: "Appearance", defaultValue: false, deprecated: true },
    /** Whether the dialog fills the window. */
    stretch: { type: "boolean", group: "Appearance", defaultValue: false },
    /** The preferred width of the content, as far as the window allows. A percentage is taken of the window. */
    contentWidth: { type: "qel.ui.core.CSSSize", group: "Dimension" },
    contentHeight: { type: "qel.ui.core.CSSSize", group: "Dimension" },
    horizontalScrolling: { type: "boolean", group: "Behavior", defaultValue: true },
    verticalScrolling: { type: "boolean", group: "Behavior", defaultValue: true },
  },
  defaultAggregation: "content",
  aggregations: {
    content: { type: "qel.ui.core.Control", multiple: true, singularName: "content" },
    /** Stands below the header and does not scroll. */
    subHeader: { type: typed<IBar>("qel.m.IBar"), multiple: false },
    /** Takes the place of the built-in header, with its title and icon. */
    customHeader: { type: typed<IBar>("qel.m.IBar"), multiple: false },
    beginButton: { type: "qel.m.Button", multiple: false },
    endButton: { type: "qel.m.Button", multiple: false },
    /** The footer's buttons. While there are any, the begin and the end button are not shown. */
    buttons: { type: "qel.m.Button", multiple: true, singularName: "button" },
    _header: { type: "qel.ui.core.Control", multiple: false, visibility: "hidden" },
    _title: { type: "qel.ui.core.Control", multiple: false, visibility: "hidden" },
    _icon: { type: "qel.ui.core.Control", multiple: false, visibility: "hidden" },
    _toolbar: { type: "qel.m.Toolbar", multiple: false, visibility: "hidden" },
  },
  associations: {
    /** @deprecated Use `beginButton`. */
    leftButton: { type: "qel.m.Button", multiple: false, deprecated: true },
    /** @deprecated Use `endButton`. */
    rightButton: { type: "qel.m.Button", multiple: false, deprecated: true },
    /** Gets the focus at opening; by default the first thing in the content that can, or else the first button. */
    initialFocus: { type: "qel.ui.core.Control", multiple: false },
    ariaDescribedBy: { type: "qel.ui.core.Control", multiple: true, singularName: "ariaDescribedBy" },
  },
  events: {
    beforeOpen: {},
    afterOpen: {},
    beforeClose: { parameters: CLOSING },
    afterClose: { parameters: CLOSING },
  },
}) {
  static _bIOS7Tablet = isIos7Safari() && Device.system.tablet;
  static _bPaddingByDefault =
    getCore().getConfiguration().getCompatibilityVersion("qelMDialogWithPadding").compareTo("1.16") < 0;

  static _mStateClasses: Record<ValueState, string> = {
    None: "",
    Success: "qelMDialogSuccess",
    Warning: "qelMDialogWarning",
    Error: "qelMDialogError",
  };

  static _mIcons: Partial<Record<ValueState, string>> = {
    Success: IconPool.getIconURI("message-success"),
    Warning: IconPool.getIconURI("message-warning"),
    Error: IconPool.getIconURI("message-error"),
  };

  /** The popup that shows the dialog; null once the dialog is destroyed. */
  declare oPopup: Popup | null;
  /** The `origin` of the close events. An owner may set it before it closes the dialog. */
  declare _oCloseTrigger?: Control | null;
  declare private _bInitialFocusChanged?: boolean;

  /** The room left free around the dialog, both sides together. */
  declare _iHMargin: number;
  declare _iVMargin: number;
  declare _bMessageType?: boolean;
  declare private _bStretchSet?: boolean;

  declare _header?: Bar;
  declare _headerTitle?: Title;
  declare _iconImage?: ImageControl;
  declare private _externalIcon?: string;

  declare _oToolbar?: Toolbar;
  /** The content of the aggregation `buttons`, in the toolbar's order. */
  declare _aButtons: Button[];
  /** The begin and the end button. On a phone they are kept in plain aggregations instead. */
  declare _oBeginButton?: Button | null;
  declare _oEndButton?: Button | null;
  declare _oButtonDelegate?: object;

  /** The controls of this library that scroll by themselves. */
  declare _scrollContentList: string[];
  declare _forceDisableScrolling?: boolean;
  declare _oScroller?: ScrollEnablement;
  declare _$scrollPane: ElementSet;
  declare _$content: ElementSet;

  declare private _sResizeListenerId: string | null;
  declare private _sFooterListenerId?: string | null;
  declare private _iFooterHeight?: number;
  declare private _iResizeDomWidth?: number;
  declare private _iResizeDomHeight?: number;
  declare private _sResizeTimer?: TimerId | null;
  /** Runs when the window or the content changes size. Replace it only while the dialog is closed. */
  declare _fnOrientationChange: () => void;
  declare private _fnContentResize: () => void;
  declare private _fnRepositionAfterOpen: () => void;

  override init(): void {
    this._sResizeListenerId = null;
    this._iHMargin = Device.system.phone ? 64 : 128;
    this._iVMargin = 16;
    this._aButtons = [];
    this._scrollContentList = ["NavContainer", "Page", "ScrollContainer"];
    this.oPopup = this._createPopup();
    this._fnOrientationChange = () => this._reposition();
    this._fnContentResize = () => this._onResize();
    this._fnRepositionAfterOpen = () => this._repositionAfterOpen();
    if (Dialog._bPaddingByDefault) this.addStyleClass("qelUiPopupWithPadding");
  }

  private _createPopup(): Popup {
    const popup = new Popup().setShadow(true);
    popup.setModal(true, mobile.iphone ? "qelMDialogTransparentBlk" : "qelMDialogBlockLayerInit");
    if (canZoom()) {
      popup.setAnimations(
        (...args) => this._openAnimation(...args),
        (...args) => this._closeAnimation(...args),
      );
    }
    if (Device.system.desktop) Object.assign(popup, { onqelescape: (event: ControlEvent) => this._onEscape(event) });
    popup._applyPosition = (position) => {
      const restoreView = popups.noteView(this.getDomRef("cont"));
      this._setDimensions();
      this._adjustScrollingPane();
      restoreView();
      header.layOutBars(this);
      centre(this, popup, position, Dialog._bIOS7Tablet);
      this._registerResizeHandler();
    };
    popup._fnMoveFocusOn = () => this._setInitialFocus();
    return popup.attachOpened(this._handleOpened, this).attachClosed(this._handleClosed, this);
  }

  override onBeforeRendering(): void {
    this._deregisterResizeHandler();
    this._forceDisableScrolling = this._hasSingleScrollableContent();
    if (this._forceDisableScrolling) return popups.logScrollingDisabled("qel.m.Dialog", this.getId());
    this._oScroller ??= popups.createContentScroller(this, {
      horizontal: this.getHorizontalScrolling(),
      vertical: this.getVerticalScrolling(),
    });
  }

  override onAfterRendering(): void {
    this._$scrollPane = this.$("scroll");
    this._$content = this.$("cont");
    popups.placeAfterRendering(this, this.oPopup);
    if (!popups.isFullyOpen(this.oPopup)) return;
    // When this hook is over the focus returns to where it was, so a new target has to claim it afterwards.
    if (this._bInitialFocusChanged) queueMicrotask(() => popups.isShown(this.oPopup) && this._setInitialFocus());
    if (!this._bInitialFocusChanged && popups.keepsFocus(this, this.oPopup)) return;
    // If what had the focus has gone, the next keys were not meant for another field or button.
    if (!this._bInitialFocusChanged && isUnfocused()) this.focus();
    else this._setInitialFocus();
  }

  override exit(): void {
    this._deregisterResizeHandler();
    Device.resize.detachHandler(this._fnOrientationChange);
    InstanceManager.removeDialogInstance(this);
    this.oPopup?.detachOpened(this._handleOpened, this).detachClosed(this._handleClosed, this).destroy();
    this.oPopup = null;
    for (const part of [this._oScroller, this._header, ...footer.heldButtons(this)]) part?.destroy();
    this._oScroller = this._header = this._headerTitle = this._iconImage = undefined;
    this._oBeginButton = this._oEndButton = null;
  }

  /** Asks for a rendering, unless the dialog is closed: every opening renders it anew. */
  override invalidate(origin?: ManagedObject): void {
    if (this.isOpen()) this.forceInvalidate(origin);
  }

  /** Asks for a rendering even if the dialog is closed. */
  forceInvalidate(origin?: ManagedObject): void {
    super.invalidate(origin);
  }

  override clone(idSuffix?: string, localIds?: LocalIds, options?: CloneOptions): this {
    const clone = super.clone(idSuffix, localIds, options).setIcon(this._externalIcon);
    return cloneForwardedChildren(this, clone, footer.forwardedAggregations(this), localIds, options);
  }

  // Opening and closing

  /** Opens the dialog. Does nothing while it is open or still closing: to open it again, wait for `afterClose`. */
  open(): this {
    // Not the first thing in the content, which might call up the on-screen keyboard.
    this.oPopup?.setInitialFocusId(this.getId());
    if (this.isOpen()) return this;

    this._oCloseTrigger = null;
    this.fireBeforeOpen();
    this.oPopup?.setContent(this).setPosition("center center", "center center", window, "0 0", "fit").open();
    if (this.isOpen()) {
      Device.resize.attachHandler(this._fnOrientationChange);
      InstanceManager.addDialogInstance(this);
    }
    return this;
  }

  /** Starts to close the dialog, which can be opened again after `afterClose`. Does nothing if it is closed or closing. */
  close(): this {
    if (!popups.isShown(this.oPopup)) return this;
    closeKeyboard();
    popups.announceClosing(this, () => this.fireBeforeClose({ origin: this._oCloseTrigger }));
    this._deregisterResizeHandler();
    this.oPopup?.close();
    return this;
  }

  /** Tells whether the dialog is opening, open or closing. */
  isOpen(): boolean {
    return this.oPopup?.isOpen() ?? false;
  }

  private _handleOpened(): void {
    if (popups.isFullyOpen(this.oPopup)) this.fireAfterOpen();
  }

  private _handleClosed(): void {
    Device.resize.detachHandler(this._fnOrientationChange);
    InstanceManager.removeDialogInstance(this);
    this.fireAfterClose({ origin: this._oCloseTrigger });
  }

  _openAnimation(root: ElementSet, _duration: Duration, done: () => void): void {
    zoomIn(root, () => popups.isOpening(this.oPopup) && done());
  }

  _closeAnimation(root: ElementSet, _duration: Duration, done: () => void): void {
    zoomOut(root, done);
  }

  // Size and position

  override setType(type: Optional<DialogType>): this {
    super.setType(type);
    this._bMessageType = this.getType() === "Message";
    return this;
  }

  override setStretch(stretch: Optional<boolean>): this {
    super.setStretch(stretch);
    this._bStretchSet = true;
    return this;
  }

  override setStretchOnPhone(stretch: Optional<boolean>): this {
    if (this._bStretchSet) {
      log.warning(
        "qel.m.Dialog: stretchOnPhone property is deprecated. Setting stretchOnPhone property is ignored when there's already stretch property set.",
      );
      return this;
    }
    return super.setStretchOnPhone(stretch).setProperty("stretch", this.getStretchOnPhone() && Device.system.phone);
  }

  _setDimensions(): void {
    setDimensions(this, { width: popups.windowWidth(), height: popups.windowHeight(Dialog._bIOS7Tablet) });
  }

  _adjustScrollingPane(): void {
    if (popups.isOutOfFlow(this._$scrollPane)) this._$scrollPane.css("width", "100%");
    this._oScroller?.refresh();
  }

  _reposition(): void {
    if (popups.isShown(this.oPopup)) this._fnRepositionAfterOpen();
  }

  _repositionAfterOpen(): void {
    if (popups.isOpening(this.oPopup)) delayedCall(REPOSITION_RETRY_MS, this, this._fnRepositionAfterOpen);
    else if (popups.isFullyOpen(this.oPopup)) this._reapplyPosition();
  }

  _reapplyPosition(): void {
    if (this.oPopup?._oLastPosition) this.oPopup._applyPosition(this.oPopup._oLastPosition);
  }

  _onResize(): void {
    if (!this.getDomRef()) return;
    clearDelayedCall(this._sResizeTimer);
    this._sResizeTimer = delayedCall(0, this, () => {
      const pane = this.getDomRef("scroll");
      const isSame = pane?.offsetWidth === this._iResizeDomWidth && pane?.offsetHeight === this._iResizeDomHeight;
      const hasSameFooter = this.getDomRef("footer")?.offsetHeight === this._iFooterHeight;
      if (pane && !(isSame && hasSameFooter)) this._fnOrientationChange();
      this._sResizeTimer = null;
    });
  }

  /** Notes the sizes for which the dialog has just been placed, and watches for others. */
  _registerResizeHandler(): void {
    const [pane, buttons] = [this.getDomRef("scroll"), this.getDomRef("footer")];
    if (!pane) return;
    this._iResizeDomWidth = pane.offsetWidth;
    this._iResizeDomHeight = pane.offsetHeight;
    this._sResizeListenerId ??= ResizeHandler.register(pane, this._fnContentResize);
    // The footer grows when its buttons need another line.
    this._iFooterHeight = buttons?.offsetHeight;
    ResizeHandler.deregister(this._sFooterListenerId);
    this._sFooterListenerId = buttons && ResizeHandler.register(buttons, this._fnContentResize);
  }

  _deregisterResizeHandler(): void {
    ResizeHandler.deregister(this._sResizeListenerId);
    ResizeHandler.deregister(this._sFooterListenerId);
    this._sResizeListenerId = this._sFooterListenerId = null;
  }

  // Scrolling

  getScrollDelegate(): ScrollEnablement | undefined {
    return this._oScroller;
  }

  override setVerticalScrolling(scrolls: Optional<boolean>): this {
    super.setVerticalScrolling(scrolls);
    this.$().toggleClass("qelMDialogVerScrollDisabled", !this.getVerticalScrolling());
    this._oScroller?.setVertical(this.getVerticalScrolling());
    return this;
  }

  override setHorizontalScrolling(scrolls: Optional<boolean>): this {
    super.setHorizontalScrolling(scrolls);
    this.$().toggleClass("qelMDialogHorScrollDisabled", !this.getHorizontalScrolling());
    this._oScroller?.setHorizontal(this.getHorizontalScrolling());
    return this;
  }

  _hasSingleScrollableContent(): boolean {
    const only = popups.singleContent(this.getContent());
    return this._scrollContentList.some((name) => isA(only, `qel.m.${name}`));
  }

  // Header

  /** Returns the custom header, or else the built-in one unless that is switched off. */
  _getAnyHeader(): IBar | null {
    return this.getCustomHeader() ?? (this.getShowHeader() ? header.ensureBar(this) : null);
  }

  override setCustomHeader(bar: Optional<IBar>): this {
    super.setCustomHeader(bar);
    bar?.addStyleClass(header.TITLE_CLASS);
    return this;
  }

  override setTitle(title: Optional<string>): this {
    this.setProperty("title", title, true);
    header.showTitle(this, this.getTitle());
    return this;
  }

  /** Sets the header's icon. The state's icon, passed with `isInternal`, never replaces one that the application has set. */
  override setIcon(icon: Optional<string>, isInternal?: boolean): this {
    const given = this.validateProperty<string>("icon", icon);
    if (!isInternal) this._externalIcon = given;
    this.setProperty("icon", this._externalIcon || given || Dialog._mIcons[this.getState()], true);
    header.showIcon(this, this.getIcon());
    return this;
  }

  override setState(state: Optional<ValueState>): this {
    this.setProperty("state", state, true);
    this.$().removeClass(Object.values(Dialog._mStateClasses)).addClass(Dialog._mStateClasses[this.getState()]);
    return this.setIcon(Dialog._mIcons[this.getState()], true);
  }

  // Buttons. Except for a phone's begin and end button they live in a toolbar, to which their aggregations are forwarded.

  override setBeginButton(button: Optional<Button>): this {
    footer.setButton(this, "beginButton", button);
    return this;
  }

  override setEndButton(button: Optional<Button>): this {
    footer.setButton(this, "endButton", button);
    return this;
  }

  override setLeftButton(button: Optional<Button | string>): this {
    return this.setBeginButton(popups.resolveButton(button)).setAssociation("leftButton", this.getBeginButton());
  }

  override setRightButton(button: Optional<Button | string>): this {
    return this.setEndButton(popups.resolveButton(button)).setAssociation("rightButton", this.getEndButton());
  }

  override getLeftButton(): string | null {
    return this.getBeginButton()?.getId() ?? null;
  }

  override getRightButton(): string | null {
    return this.getEndButton()?.getId() ?? null;
  }

  // Focus and keys

  /** Names the control that gets the focus at the next opening or rendering. */
  override setInitialFocus(control: Optional<Control | string>): this {
    const former = this.getInitialFocus();
    this.setAssociation("initialFocus", control, true);
    this._bInitialFocusChanged ||= popups.isFullyOpen(this.oPopup) && this.getInitialFocus() !== former;
    return this;
  }

  _getFocusId(): string {
    return (
      this.getInitialFocus() ||
      this._getFirstFocusableContentElementId() ||
      this._getFirstVisibleButtonId() ||
      this.getId()
    );
  }

  _getFirstFocusableContentElementId(): string {
    return popups.firstFocusableContentId(this);
  }

  _getFirstVisibleButtonId(): string {
    return popups.firstVisibleId([this.getBeginButton(), this.getEndButton(), ...this._aButtons]);
  }

  _setInitialFocus(): void {
    this._bInitialFocusChanged = false;
    popups.focusInitially(this, this._getFocusId());
  }

  onfocusin(event: ControlEvent): void {
    wrapFocus(this, event.target);
  }

  private _onEscape(event: ControlEvent): void {
    if (event.isMarked()) return;
    this.close();
    event.stopPropagation();
  }
}

handleAggregations(Dialog.prototype, footer.handlerOf);
