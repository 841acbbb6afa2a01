import { declareClass, type Optional, published } from "../../base/classes";
import { forwardAggregations, type Holder } from "../../base/managed/forwarding";
import Control from "../../core/Control";
import Device from "../../kit/Device";
import type { MediaRange } from "../../kit/device/media";
import { containsOrEquals, focus } from "../../kit/dom";
import type { ControlEvent } from "../../kit/events";
import { firstFocusable, lastFocusable } from "../../kit/focusable";
import { log } from "../../kit/log";
import { clearDelayedCall, delayedCall, type TimerId } from "../../kit/timers";
import library from "../library";
import { isAnimationOn, transitionTime } from "../shared/animation";
import { ContentRenderer } from "../shared/contentRenderer";
import { renderByArea } from "../shared/renderByArea";
import SplitContainer from "../splitContainer/SplitContainer";
import { announceResize, createRepaintSheet, forceLayout } from "./repaint";

type Child = Control | null | undefined;

const STANDARD_RANGES = Device.media.RANGESETS.QEL_STANDARD;
const HEADER_SLIDE_MS = 500;
/**
 * The parts that are raised while the curtain is down, from the bottom up: it lies over the canvas and below the
 * header.
 */
const CURTAIN_LAYERS = ["curt", "hdr", "brand"];
const CURTAIN_LEVEL = 6;

/** A page frame: a header that can hide itself, a canvas with a side pane, and a curtain that slides over the canvas. */
@published
export default class ShellLayout extends declareClass(Control, "qel.ui.unified.ShellLayout", {
  library: "qel.ui.unified",
  properties: {
    showPane: { type: "boolean", group: "Appearance", defaultValue: false },
    /** Whether the header slides away after a while. The pointer at the top edge, or the focus, brings it back. */
    headerHiding: { type: "boolean", group: "Appearance", defaultValue: false },
    /** Whether there is a header at all. */
    headerVisible: { type: "boolean", group: "Appearance", defaultValue: true },
  },
  defaultAggregation: "content",
  aggregations: {
    content: { type: "qel.ui.core.Control", singularName: "content" },
    paneContent: { type: "qel.ui.core.Control", singularName: "paneContent" },
    header: { type: "qel.ui.core.Control", multiple: false },
    _canvas: { type: "qel.ui.unified.SplitContainer", multiple: false, visibility: "hidden" },
    _curtain: { type: "qel.ui.unified.SplitContainer", multiple: false, visibility: "hidden" },
  },
}) {
  static _HEADER_ALWAYS_VISIBLE = false;
  static _HEADER_AUTO_CLOSE = true;
  /** @internal */
  static _SIDEPANE_WIDTH_PHONE = 208;
  /** @internal */
  static _SIDEPANE_WIDTH_TABLET = 224;
  /** @internal */
  static _SIDEPANE_WIDTH_DESKTOP = 256;

  declare _cont: SplitContainer;
  declare _curtCont: SplitContainer;
  /** @internal */
  declare _headerRenderer: ContentRenderer;
  /** Whether the header is in view now. */
  declare _showHeader: boolean;
  declare _animation: boolean;
  /** The milliseconds after which the header hides itself. With 0 it does not. */
  declare _iHeaderHidingDelay: number;
  _useStrongBG?: boolean;
  private _bCurtainShown?: boolean;
  declare private _headerHidingTimer: TimerId | null;
  declare private _curtainClosedTimer: TimerId | null;
  declare private _cssWorkaroundTimer: TimerId | null;

  override init(): void {
    const id = this.getId();
    this._showHeader = true;
    this._animation = isAnimationOn();
    this._iHeaderHidingDelay = 3000;
    this._headerHidingTimer = this._curtainClosedTimer = this._cssWorkaroundTimer = null;
    this._cont = new SplitContainer(`${id}-container`);
    this._curtCont = new SplitContainer(`${id}-curt-container`);
    this.setAggregation("_canvas", this._cont).setAggregation("_curtain", this._curtCont);
    this._headerRenderer = new ContentRenderer(this, `${id}-hdrcntnt`, (rm) => rm.renderControl(this.getHeader()));
    this._setSidePaneWidth();
    Device.media.attachHandler(this._handleMediaChange, this, STANDARD_RANGES);
    Device.resize.attachHandler(this._handleResizeChange, this);
  }

  override exit(): void {
    Device.media.detachHandler(this._handleMediaChange, this, STANDARD_RANGES);
    Device.resize.detachHandler(this._handleResizeChange, this);
    this._timedHideHeader(true);
    this._timedCurtainClosed(true);
    this._endCSSWorkaround();
    this._headerRenderer.destroy();
  }

  override onBeforeRendering(): void {
    this._setSidePaneWidth();
  }

  override onAfterRendering(): void {
    if (this.getShowCurtain()) this._raiseCurtainLayers();
    this._refreshAfterRendering();
  }

  override setShowPane(show: Optional<boolean>): this {
    this.setProperty("showPane", show, true);
    this._cont.setShowSecondaryContent(this.getShowPane());
    return this;
  }

  override setHeaderHiding(hiding: Optional<boolean>): this {
    return this._mod(
      (rendered) => this.setProperty("headerHiding", hiding, rendered),
      () => this._doShowHeader(true),
    );
  }

  override setHeaderVisible(visible: Optional<boolean>): this {
    return this._mod(
      (rendered) => this.setProperty("headerVisible", visible, rendered),
      () => {
        this.$().toggleClass("qelUiUfdShellNoHead", !this.getHeaderVisible());
        this._doShowHeader(true);
      },
    );
  }

  // The curtain, which the shell makes public

  getShowCurtain(): boolean {
    return Boolean(this._bCurtainShown);
  }

  setShowCurtain(show: Optional<boolean>): this {
    return this._showCurtain(Boolean(show));
  }

  getShowCurtainPane(): boolean {
    return this._curtCont.getShowSecondaryContent();
  }

  setShowCurtainPane(show: Optional<boolean>): this {
    this._curtCont.setShowSecondaryContent(show);
    return this;
  }

  getCurtainContent(): Control[] {
    return this._curtCont.getContent();
  }

  addCurtainContent(control: Child): this {
    return this.addAggregation("curtainContent", control);
  }

  insertCurtainContent(control: Child, index: number): this {
    return this.insertAggregation("curtainContent", control, index);
  }

  removeCurtainContent(control: Control | string | number): Control | null {
    return this._curtCont.removeContent(control);
  }

  removeAllCurtainContent(): Control[] {
    return this._curtCont.removeAllContent();
  }

  destroyCurtainContent(): this {
    return this.destroyAggregation("curtainContent");
  }

  indexOfCurtainContent(control: Control): number {
    return this._curtCont.indexOfContent(control);
  }

  getCurtainPaneContent(): Control[] {
    return this._curtCont.getSecondaryContent();
  }

  addCurtainPaneContent(control: Child): this {
    return this.addAggregation("curtainPaneContent", control);
  }

  insertCurtainPaneContent(control: Child, index: number): this {
    return this.insertAggregation("curtainPaneContent", control, index);
  }

  removeCurtainPaneContent(control: Control | string | number): Control | null {
    return this._curtCont.removeSecondaryContent(control);
  }

  removeAllCurtainPaneContent(): Control[] {
    return this._curtCont.removeAllSecondaryContent();
  }

  destroyCurtainPaneContent(): this {
    this._curtCont.destroySecondaryContent();
    return this;
  }

  indexOfCurtainPaneContent(control: Control): number {
    return this._curtCont.indexOfSecondaryContent(control);
  }

  /** @internal */
  protected _showCurtain(show: boolean): this {
    if (show === Boolean(this._bCurtainShown)) return this;
    this._bCurtainShown = show;
    this._doShowHeader(true);
    if (this.getDomRef()) this._slideCurtain(show);
    return this;
  }

  private _slideCurtain(show: boolean): void {
    const root = this.$().removeClass("qelUiUfdShellCurtainClosed");
    root.toggleClass("qelUiUfdShellCurtainVisible", show).toggleClass("qelUiUfdShellCurtainHidden", !show);
    this.$("main-focusDummyOut").attr("tabindex", show ? 0 : -1);
    this._raiseCurtainLayers();
    this._timedCurtainClosed(show);
  }

  private _raiseCurtainLayers(): void {
    for (const [index, part] of CURTAIN_LAYERS.entries()) this.$(part).css("z-index", CURTAIN_LEVEL + index);
  }

  /** Takes the curtain's content out of the display once it has slid up. */
  _timedCurtainClosed(clearOnly?: boolean): void {
    clearDelayedCall(this._curtainClosedTimer);
    this._curtainClosedTimer = null;
    if (clearOnly) return;
    this._curtainClosedTimer = delayedCall(transitionTime("qelUiUfdShellAnimDuration", this._animation), this, () => {
      this._curtainClosedTimer = null;
      for (const part of CURTAIN_LAYERS) this.$(part).css("z-index", "");
      this.$().addClass("qelUiUfdShellCurtainClosed");
    });
  }

  // The header

  _isHeaderHidingActive(): boolean {
    if (ShellLayout._HEADER_ALWAYS_VISIBLE || library._iNumberOfOpenedShellOverlays > 0) return false;
    return this.getHeaderHiding() && this.getHeaderVisible() && !this.getShowCurtain();
  }

  /** Shows or hides the header. It stays in view while header hiding does not apply. */
  _doShowHeader(show: boolean): void {
    const wasShown = this._showHeader;
    const canHide = this._isHeaderHidingActive();
    const shown = Boolean(show) || !canHide;
    this._showHeader = shown;
    this.$().toggleClass("qelUiUfdShellHeadHidden", !shown).toggleClass("qelUiUfdShellHeadVisible", shown);
    if (shown) this._timedHideHeader();
    if (canHide && shown !== wasShown) delayedCall(HEADER_SLIDE_MS, this, announceResize);
  }

  _timedHideHeader(clearOnly?: boolean): void {
    const hidesItself = () => this._isHeaderHidingActive() && this._iHeaderHidingDelay > 0;
    clearDelayedCall(this._headerHidingTimer);
    this._headerHidingTimer = null;
    if (clearOnly || !ShellLayout._HEADER_AUTO_CLOSE || !hidesItself()) return;
    this._headerHidingTimer = delayedCall(this._iHeaderHidingDelay, this, () => {
      this._headerHidingTimer = null;
      if (hidesItself() && !this._isIn("hdr", document.activeElement)) this._doShowHeader(false);
    });
  }

  onmouseover({ target }: ControlEvent): void {
    if (this._isIn("brand", target) || this._isIn("hdr", target)) this._doShowHeader(true);
  }

  ontap({ target }: ControlEvent): void {
    if (this._isIn("brand", target)) this._doShowHeader(true);
  }

  /** Shows the header when it gets the focus. While the curtain is down, keeps Tab out of the canvas behind it. */
  onfocusin({ target }: ControlEvent): void {
    if (this._isIn("hdr", target)) this._doShowHeader(true);
    const stops = [this.getDomRef("hdr"), this.getDomRef("curtcntnt")];
    if (this._isIn("curt-focusDummyOut", target)) focus(stops.map(firstFocusable).find(Boolean));
    if (this._isIn("main-focusDummyOut", target)) focus(stops.map(lastFocusable).findLast(Boolean));
  }

  onfocusout({ target }: ControlEvent): void {
    if (this._isIn("hdr", target)) this._timedHideHeader();
  }

  private _isIn(part: string, node: Element | null): boolean {
    return containsOrEquals(this.getDomRef(part), node);
  }

  // Size and look

  /** Gives the canvas the theme's strong background colour. Host applications call this. */
  _setStrongBackground(strong: boolean): void {
    this._useStrongBG = Boolean(strong);
    this.$("strgbg").toggleClass("qelMGlobalBackgroundColorStrong", this._useStrongBG);
  }

  /**
   * Gives both side panes the width for a range of the standard set, by default for the current one. A phone has no room
   * for two areas side by side, so there they are above the content.
   */
  _setSidePaneWidth(rangeName?: string): void {
    const range = rangeName || Device.media.getCurrentRange(STANDARD_RANGES)?.name || "Desktop";
    const width = ShellLayout[`_SIDEPANE_WIDTH_${range.toUpperCase() as "PHONE" | "TABLET" | "DESKTOP"}`];
    const isNarrow = range === "Phone";
    for (const container of [this._cont, this._curtCont]) {
      container.setOrientation(isNarrow ? "Vertical" : "Horizontal");
      container.setSecondaryContentSize(isNarrow ? "40%" : `${width}px`);
    }
  }

  _handleMediaChange(range: Pick<MediaRange, "name">): false | undefined {
    if (!this.getDomRef()) return false;
    this._setSidePaneWidth(range.name);
    return undefined;
  }

  /** Hook: called when the window's size has changed. */
  _handleResizeChange(_size?: object): void {}

  /** Returns the width that an overlay should give its search field, or -1 if there is none to match. */
  _getSearchWidth(): number {
    return -1;
  }

  /** Runs `change`. On a rendered shell, `followUp` then updates the DOM in place of a whole rendering. */
  _mod<Result>(
    change: (this: this, rendered: boolean) => Result,
    followUp?: ContentRenderer | ((this: this) => void),
  ): Result {
    const rendered = this.getDomRef() !== null;
    const result = change.call(this, rendered);
    if (rendered && followUp instanceof ContentRenderer) followUp.render();
    else if (rendered && typeof followUp === "function") followUp.call(this);
    return result;
  }

  _refreshAfterRendering(): boolean {
    const root = this.getDomRef();
    if (!root) return false;
    this._repaint(root);
    this._timedHideHeader();
    return true;
  }

  /** Forces a repaint on WebKit, which can leave parts of a newly rendered frame unpainted. */
  _repaint(root: HTMLElement): void {
    if (!Device.browser.webkit) return;
    forceLayout(root);
    this._refreshCSSWorkaround();
  }

  /** Adds and removes a style sheet, which is what makes WebKit on a touch device paint again. */
  _refreshCSSWorkaround(): void {
    if (!Device.browser.webkit || !Device.support.touch) return;
    this._endCSSWorkaround();
    this._cssWorkaroundTimer = delayedCall(10, this, () => {
      log.debug("qel.ui.unified.ShellLayout: CSS Workaround applied.");
      document.head.append(createRepaintSheet(`${this.getId()}-css`));
      this._cssWorkaroundTimer = delayedCall(100, this, () => this._endCSSWorkaround());
    });
  }

  private _endCSSWorkaround(): void {
    clearDelayedCall(this._cssWorkaroundTimer);
    this._cssWorkaroundTimer = null;
    this.getDomRef("css")?.remove();
  }
}

/** Where the children of each area live. */
const PLACES: Record<string, (layout: ShellLayout) => Holder> = {
  content: (layout) => [layout._cont, "content"],
  paneContent: (layout) => [layout._cont, "secondaryContent"],
  curtainContent: (layout) => [layout._curtCont, "content"],
  curtainPaneContent: (layout) => [layout._curtCont, "secondaryContent"],
};

forwardAggregations(ShellLayout.prototype, Object.keys(PLACES), (layout, name) => PLACES[name](layout));
renderByArea(ShellLayout.prototype, (layout, name) => (name === "header" ? layout._headerRenderer : undefined));
