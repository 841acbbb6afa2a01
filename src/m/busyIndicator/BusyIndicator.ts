/*
 * Shows a turning arc or picture with an optional label. The renderer picks the picture if an icon
 * is set, else an SVG that animates itself, else a canvas that this class redraws frame by frame.
 * Setters change the property and then the hidden label or image, which are made on first use, and
 * mostly avoid a new rendering. The canvas loop runs from `_doCanvas` to `_animateCanvas` and
 * back, with `_iFrame` holding the pending request. The picture is turned by style animation, or
 * by a tween where the browser lacks that.
 */
import { declareClass, type Optional, published } from "../../base/classes";
import { callMethod } from "../../base/managed/members";
import Control from "../../core/Control";
import type { TextDirection } from "../../core/enums";
import Parameters from "../../core/theming/Parameters";
import { getCore } from "../../kit/core";
import Device from "../../kit/Device";
import { support } from "../../kit/support";
import { clearDelayedCall, delayedCall, type TimerId } from "../../kit/timers";
import { $, type ElementSet } from "../../platform/dom";
import Image from "../image/Image";
import Label from "../text/Label";
import { drawArc } from "./canvasArc";
import { cancelFrame, requestFrame } from "./frames";

/** Milliseconds between two turns by script. */
const TURN_PAUSE = 10;

/** An animated sign that work is going on: a turning arc or picture, with an optional text. */
@published
export default class BusyIndicator extends declareClass(Control, "qel.m.BusyIndicator", {
  library: "qel.m",
  properties: {
    text: { type: "string", group: "Data", defaultValue: "" },
    textDirection: { type: "qel.ui.core.TextDirection", group: "Appearance", defaultValue: "Inherit" },
    /** An invisible indicator keeps its DOM and its room, and stands still. */
    visible: { type: "boolean", group: "Appearance", defaultValue: true },
    /** A picture that turns in place of the arc. */
    customIcon: { type: "qel.ui.core.URI", defaultValue: "" },
    /** Milliseconds per turn of the picture; with 0 it stands still. */
    customIconRotationSpeed: { type: "int", group: "Appearance", defaultValue: 1000 },
    customIconDensityAware: { type: "boolean", defaultValue: true },
    customIconWidth: { type: "qel.ui.core.CSSSize", group: "Appearance", defaultValue: "44px" },
    customIconHeight: { type: "qel.ui.core.CSSSize", group: "Appearance", defaultValue: "44px" },
    /** The width and height of the arc. */
    size: { type: "qel.ui.core.CSSSize", group: "Dimension", defaultValue: "" },
    /** "auto", "dark", or "light" for a dark background. */
    design: { type: "string", group: "Appearance", defaultValue: "auto" },
  },
  aggregations: {
    _iconImage: { type: "qel.ui.core.Control", multiple: false, visibility: "hidden" },
    _busyLabel: { type: "qel.ui.core.Control", multiple: false, visibility: "hidden" },
  },
  associations: {
    ariaLabelledBy: { type: "qel.ui.core.Control", multiple: true, singularName: "ariaLabelledBy" },
  },
}) {
  /** Whether the arc is a graphic that animates itself, rather than drawn on a canvas. @internal */
  declare _bUseSvg: boolean;
  /** @internal */
  _oIconImage?: Image;
  /** @internal */
  _oBusyLabel?: Label;
  declare private _sPageColor: string;
  /**
   * Undefined while no frame is pending. `setVisible` relies on this to tell whether the canvas
   * loop has ended.
   */
  private _iFrame?: number;
  private _iIconTimer?: TimerId;
  /** The tween of the turn by script that is under way. */
  private _oTurn?: ElementSet<{ angle: number }>;

  override init(): void {
    const { browser, os } = Device;
    // Android has to be later than 4.1, so 4.1 itself gets the canvas unless the browser is
    // Chrome.
    this._bUseSvg = Boolean(browser.chrome || os.blackberry || (os.android && os.version > 4.1));
    this._sPageColor = Parameters.get("qelUiPageBG") || "rgba(0, 0, 0, 0)";
  }

  /**
   * Frame, timer and tween would each call back into the control later, so all three have to end
   * with it.
   */
  override exit(): void {
    this._cancelAnimation();
    clearDelayedCall(this._iIconTimer);
    this._oTurn?.stop();
  }

  override onBeforeRendering(): void {
    // The pending frame belongs to the loop of the former DOM. Without this, `onAfterRendering`
    // would start a second loop beside it.
    this._cancelAnimation();
  }

  override onAfterRendering(): void {
    if (this._bUseSvg) this._setSvg();
    else this._doCanvas();
  }

  override setText(text: Optional<string>): this {
    this.setProperty("text", text, true);
    this._createLabel("setText", this.getText());
    // The renderer leaves the label out while the text is empty, so the first text needs a
    // rendering. Later texts, an empty one included, go straight to the label.
    if (this.getText() && !this.getDomRef("label")) this.invalidate();
    return this;
  }

  override setTextDirection(direction: Optional<TextDirection>): this {
    this.setProperty("textDirection", direction, true);
    this._createLabel("setTextDirection", this.getTextDirection());
    return this;
  }

  override setCustomIcon(src: Optional<string>): this {
    // The inherited setter is used here because a change between arc and picture takes a new
    // rendering, unlike the changes of size below.
    super.setCustomIcon(src);
    this._createCustomIcon("setSrc", this.getCustomIcon());
    return this;
  }

  override setCustomIconDensityAware(densityAware: Optional<boolean>): this {
    this.setProperty("customIconDensityAware", densityAware, true);
    this._createCustomIcon("setDensityAware", this.getCustomIconDensityAware());
    return this;
  }

  override setCustomIconWidth(width: Optional<string>): this {
    this.setProperty("customIconWidth", width, true);
    this._createCustomIcon("setWidth", this.getCustomIconWidth());
    return this;
  }

  override setCustomIconHeight(height: Optional<string>): this {
    this.setProperty("customIconHeight", height, true);
    this._createCustomIcon("setHeight", this.getCustomIconHeight());
    return this;
  }

  /** Sets the milliseconds per turn of the picture. A negative speed, or one that is no number, counts as 0. */
  override setCustomIconRotationSpeed(speed: Optional<number>): this {
    const former = this.getCustomIconRotationSpeed();
    // `null` is passed on as it is, while -5, `NaN` and `undefined` become 0. A fraction such as
    // 1.5 also passes here and is then refused by the property's type.
    const isUsable = speed === null || (typeof speed === "number" && speed >= 0);
    this.setProperty("customIconRotationSpeed", isUsable ? speed : 0, true);
    // An unchanged speed is left alone, since applying it would start the animation again from the
    // beginning.
    if (this.getCustomIconRotationSpeed() !== former) this._setRotationSpeed();
    return this;
  }

  override setDesign(design: Optional<string>): this {
    this.setProperty("design", design, true);
    this.$()
      .toggleClass("qelMBusyIndicatorLight", this.getDesign() === "light")
      .toggleClass("qelMBusyIndicatorDark", this.getDesign() === "dark");
    return this;
  }

  /** Shows or hides a rendered indicator in place. */
  override setVisible(visible: Optional<boolean>): this {
    const root = this.$();
    // With a root in the page, the lines below do the work and rendering is suppressed. Without
    // one, a rendering is needed, and the renderer writes the same state.
    this.setProperty("visible", visible, root.length > 0);
    if (root.length === 0) return this;

    const isShown = this.getVisible();
    root.css("visibility", isShown ? "visible" : "hidden");
    if (getCore().getConfiguration().getAccessibility()) root.attr("aria-hidden", isShown ? null : "true");
    if (this._bUseSvg) this._setSvg();
    else if (isShown && this._iFrame === undefined) this._animateCanvas();
    return this;
  }

  /**
   * Makes the label on first use, by whichever setter comes first, and then passes the value to
   * the setter of that name.
   */
  _createLabel(setter: "setText" | "setTextDirection", value: string): void {
    if (!this._oBusyLabel) {
      this._oBusyLabel = new Label(`${this.getId()}-label`).setLabelFor(this).addStyleClass("qelMBsyIndLabel");
      this.setAggregation("_busyLabel", this._oBusyLabel);
    }
    callMethod(this._oBusyLabel, setter, value);
  }

  _createCustomIcon(setter: "setSrc" | "setDensityAware" | "setWidth" | "setHeight", value: string | boolean): void {
    if (!this._oIconImage) {
      // The size equals the defaults of `customIconWidth` and `customIconHeight`, whose setters
      // may never run. With only a width of 20px set, the picture is 20 by 44. The delegate
      // applies the speed again after each rendering of the image, whose new node lacks the inline
      // duration.
      this._oIconImage = new Image(`${this.getId()}-icon`, { width: "44px", height: "44px" })
        .addStyleClass("qelMBsyIndIcon")
        .addDelegate({ onAfterRendering: () => this._setRotationSpeed() });
      this.setAggregation("_iconImage", this._oIconImage, true);
    }
    callMethod(this._oIconImage, setter, value);
    this._setRotationSpeed();
  }

  /**
   * Brings the SVG in line with `visible`. A freshly rendered SVG starts to turn at once, so a
   * hidden one has to be paused after each rendering. With a picture or a canvas there is no such
   * node and nothing happens.
   */
  _setSvg(): void {
    const svg: Element | null = this.getDomRef("svg");
    if (!(svg instanceof SVGSVGElement)) return;
    if (this.getVisible()) svg.unpauseAnimations();
    else svg.pauseAnimations();
  }

  _requestAnimation(callback: () => void, element?: HTMLElement): number {
    return requestFrame(callback, element);
  }

  _cancelAnimation(): void {
    if (this._iFrame !== undefined) cancelFrame(this._iFrame);
    this._iFrame = undefined;
  }

  /** Asks for the canvas's next frame. */
  _doCanvas(): void {
    const canvas = this.getDomRef("canvas");
    if (canvas) this._iFrame = this._requestAnimation(() => this._animateCanvas(), canvas);
  }

  /** Draws one frame. The loop ends while there is nothing to see. */
  _animateCanvas(): void {
    // The request has just been used up. Clearing it first means that each early return below
    // leaves the loop marked as ended.
    this._iFrame = undefined;
    const canvas = this.getDomRef<HTMLCanvasElement>("canvas");
    // An arc without a size, for example inside a parent with `display: none`, ends the loop too.
    // It starts again with the next rendering or with `setVisible(true)`.
    if (!canvas || !this.getVisible() || !canvas.clientWidth || !canvas.clientHeight) return;
    drawArc(canvas, this._sPageColor);
    this._doCanvas();
  }

  /**
   * Applies the speed to the rendered picture and does nothing before it has a node; the image's
   * delegate calls again once it has one.
   */
  _setRotationSpeed(): void {
    const style = this._oIconImage?.getDomRef()?.style;
    if (!style) return;
    if (!support.cssAnimations) return this._rotateCustomIcon();

    const duration = `${this.getCustomIconRotationSpeed()}ms`;
    style.setProperty("-webkit-animation-duration", duration);
    style.setProperty("animation-duration", duration);
    // Hiding the picture for a moment starts its animation again.
    style.display = "none";
    // Showing it in the same script run would let the browser miss the change, so it waits for a
    // timer.
    this._callForIcon(0, () => (style.display = "inline"));
  }

  /** Turns the picture by script, for browsers without style animations. */
  _rotateCustomIcon(): void {
    const node = this._oIconImage?.getDomRef();
    const duration = this.getCustomIconRotationSpeed();
    // A turn under way is never doubled. A new speed therefore counts from the next turn, and with
    // 0 the present turn is completed before the picture stands still.
    if (!node?.offsetWidth || duration === 0 || this._oTurn) return;

    const step = (angle: number) => node.style.setProperty("-ms-transform", `rotate(${angle}deg)`);
    const complete = () => {
      // This has to be cleared before the next call, which would otherwise return at once. At 30
      // ms per turn, a new turn starts about every 40 ms.
      this._oTurn = undefined;
      this._callForIcon(TURN_PAUSE, () => this._rotateCustomIcon());
    };
    this._oTurn = $({ angle: 0 });
    this._oTurn.animate({ angle: 360 }, { duration, easing: "linear", step, complete });
  }

  /**
   * Both uses share one timer, so a new call replaces the one that is waiting.
   */
  private _callForIcon(delay: number, callback: () => unknown): void {
    clearDelayedCall(this._iIconTimer);
    this._iIconTimer = delayedCall(delay, this, callback);
  }
}
