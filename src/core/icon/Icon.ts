import { declareClass, type EventOf, type Optional, published } from "../../base/classes";
import type { AttachArguments, EventHandler } from "../../base/EventProvider";
import { type ControlEvent, isPressKey } from "../../kit/events";
import { isExplorerBefore } from "../../kit/oldBrowsers";
import Control from "../Control";
import { IconColor } from "../enums";
import IconPool, { type IconInfo } from "./IconPool";
import { fontFamilyOf, isSemanticColor } from "./iconStyles";

const ACTIVE_CLASS = "qelUiIconActive";
const COLOR_CLASS_PREFIXES = new Map([
  ["color", "qelUiIconColor"],
  ["background-color", "qelUiIconBGColor"],
]);

/** One glyph of an icon font. It scales with the font size and takes the text colour; changes are made in place. */
@published
export default class Icon extends declareClass(Control, "qel.ui.core.Icon", {
  library: "qel.ui.core",
  properties: {
    /** An icon URI, such as "qel-icon://add". */
    src: { type: "qel.ui.core.URI", group: "Data", defaultValue: null },
    /** The size of the glyph, as a font size. */
    size: { type: "qel.ui.core.CSSSize", group: "Dimension", defaultValue: null },
    /** An `IconColor` or a CSS colour, like all the colours here. Without it the parent's colour is inherited. */
    color: { type: "string", group: "Appearance", defaultValue: null },
    hoverColor: { type: "string", group: "Appearance", defaultValue: null },
    /** The colour while the icon is pressed. */
    activeColor: { type: "string", group: "Appearance", defaultValue: null },
    /** The width of the box around the glyph. */
    width: { type: "qel.ui.core.CSSSize", group: "Dimension", defaultValue: null },
    /** The height of the box around the glyph. */
    height: { type: "qel.ui.core.CSSSize", group: "Dimension", defaultValue: null },
    backgroundColor: { type: "string", group: "Appearance", defaultValue: null },
    hoverBackgroundColor: { type: "string", group: "Appearance", defaultValue: null },
    activeBackgroundColor: { type: "string", group: "Appearance", defaultValue: null },
    /** A decorative icon has no tab stop. */
    decorative: { type: "boolean", group: "Accessibility", defaultValue: true },
  },
  events: {
    /** A tap or a click, or Enter or Space on an icon that is not decorative. */
    press: {},
  },
}) {
  /** Whether the current pointer press has had its `press`: it brings both a tap and a click. */
  private _bPressFired?: boolean;
  /** Whether the next mouse down merely repeats a touch start. */
  private _bTouchStarted?: boolean;
  private _bKeyDown?: boolean;

  ontouchstart(event: ControlEvent): void {
    this._bPressFired = false;
    this._bTouchStarted = true;
    this._onPointerDown(event);
  }

  onmousedown(event: ControlEvent): void {
    if (!this._bTouchStarted) this._bPressFired = false;
    this._bTouchStarted = false;
    this._onPointerDown(event);
  }

  private _onPointerDown(event: ControlEvent): void {
    if (this.hasListeners("press") || this.hasListeners("tap")) event.setMarked();
    const isFirstFinger = !event.targetTouches || event.targetTouches.length === 1;
    if (isFirstFinger && (this.getActiveColor() || this.getActiveBackgroundColor())) this._showPressed();
  }

  onmouseup(event: ControlEvent): void {
    if (!event.targetTouches?.length) this._showReleased();
  }

  ontouchend(event: ControlEvent): void {
    this.onmouseup(event);
  }

  ontouchcancel(event: ControlEvent): void {
    this.onmouseup(event);
  }

  onmouseover(): void {
    this._overlayColors(this.getHoverColor(), this.getHoverBackgroundColor());
  }

  onmouseout(): void {
    this._restoreColors();
  }

  ontap(): void {
    if (this._bPressFired) return;
    this._bPressFired = true;
    this.firePress();
  }

  onclick(event: ControlEvent<MouseEvent>): void {
    this._bTouchStarted = false;
    // The tap before it may have deleted a row, and the next row's icon has taken that one's place and id.
    const beganElsewhere = this._bPressFired === undefined && event.originalEvent?.detail;
    if (!beganElsewhere) this.ontap();
  }

  onkeydown(event: ControlEvent): void {
    if (!isPressKey(event)) return;
    event.preventDefault();
    this._bKeyDown = true;
    this._showPressed();
  }

  /** Ignores a key that went down elsewhere, such as the Enter that closed a dialog and brought the focus back here. */
  onkeyup(event: ControlEvent): void {
    const wentDownElsewhere = !this._bKeyDown && event.originalEvent?.isTrusted;
    if (!isPressKey(event) || wentDownElsewhere) return;
    this._bKeyDown = false;
    this._showReleased();
    this.firePress();
  }

  override attachPress(...registration: AttachArguments<EventOf<"qel.ui.core.Icon", "press">>): this {
    super.attachPress(...registration);
    this.$().css("cursor", "pointer").removeAttr("aria-hidden");
    return this;
  }

  override detachPress(handler: EventHandler<never>, listener?: object | null): this {
    super.detachPress(handler, listener);
    if (!this.hasListeners("press")) this.$().css("cursor", "default");
    return this;
  }

  override setSrc(src: Optional<string>): this {
    const info = IconPool.getIconInfo(src);
    if (info && this.getDomRef()) this._showGlyph(info);
    return this.setProperty("src", src, Boolean(info));
  }

  override setWidth(width: Optional<string>): this {
    this.setProperty("width", width, true);
    this.$().css("width", this.getWidth() ?? "");
    return this;
  }

  override setHeight(height: Optional<string>): this {
    this.setProperty("height", height, true);
    const value = this.getHeight() ?? "";
    this.$().css({ height: value, lineHeight: value });
    return this;
  }

  override setSize(size: Optional<string>): this {
    this.setProperty("size", size, true);
    this.$().css("font-size", this.getSize() ?? "");
    return this;
  }

  override setColor(color: Optional<string>): this {
    this.setProperty("color", color, true);
    this._addColorClass(this.getColor(), "color");
    return this;
  }

  override setBackgroundColor(color: Optional<string>): this {
    this.setProperty("backgroundColor", color, true);
    this._addColorClass(this.getBackgroundColor(), "background-color");
    return this;
  }

  override setHoverColor(color: Optional<string>): this {
    return this.setProperty("hoverColor", color, true);
  }

  override setHoverBackgroundColor(color: Optional<string>): this {
    return this.setProperty("hoverBackgroundColor", color, true);
  }

  override setActiveColor(color: Optional<string>): this {
    return this.setProperty("activeColor", color, true);
  }

  override setActiveBackgroundColor(color: Optional<string>): this {
    return this.setProperty("activeBackgroundColor", color, true);
  }

  private _showGlyph(info: IconInfo): void {
    const root = this.$().css("font-family", fontFamilyOf(info));
    if (needsGlyphAsText()) root.text(info.content);
    else root.attr("data-qel-ui-icon-content", info.content);
    root.attr({ role: "img", "aria-label": this.getTooltip_AsString() || info.name });
    root.toggleClass("qelUiIconMirrorInRTL", !info.suppressMirroring);
  }

  private _showPressed(): void {
    this.$().addClass(ACTIVE_CLASS);
    this._overlayColors(this.getActiveColor(), this.getActiveBackgroundColor());
  }

  private _showReleased(): void {
    this.$().removeClass(ACTIVE_CLASS);
    this._restoreColors();
  }

  private _overlayColors(color: string, backgroundColor: string): void {
    if (color) this._addColorClass(color, "color");
    if (backgroundColor) this._addColorClass(backgroundColor, "background-color");
  }

  private _restoreColors(): void {
    this._addColorClass(this.getColor(), "color");
    this._addColorClass(this.getBackgroundColor(), "background-color");
  }

  /** Shows a semantic colour by a style class and any other inline. An empty colour takes both away. */
  private _addColorClass(color: string, property: string): void {
    const prefix = COLOR_CLASS_PREFIXES.get(property);
    if (!prefix) return;
    for (const semantic of Object.values(IconColor)) this.toggleStyleClass(prefix + semantic, semantic === color);
    this.$().css(property, !color || isSemanticColor(color) ? "" : color);
  }
}

/**
 * Returns whether this is Internet Explorer before version 9, which does not redraw generated content when its
 * attribute changes.
 */
function needsGlyphAsText(): boolean {
  return isExplorerBefore(9);
}
