import { declareClass, type Optional, published } from "../../base/classes";
import Control from "../../core/Control";
import type { ControlEvent } from "../../kit/events";
import type { DomEvent } from "../../platform/dom";
import { screenDensity, variantOf } from "./density";

/** A picture from a URL. With a listener it can be pressed, by a tap or, unless it is decorative, by Space and Enter. */
@published
export default class Image extends declareClass(Control, "qel.m.Image", {
  library: "qel.m",
  properties: {
    src: { type: "qel.ui.core.URI", group: "Data", defaultValue: "" },
    width: { type: "qel.ui.core.CSSSize", group: "Dimension", defaultValue: "" },
    height: { type: "qel.ui.core.CSSSize", group: "Dimension", defaultValue: "" },
    /** A decorative image has no alternative text and takes no focus, unless it has an image map. */
    decorative: { type: "boolean", group: "Accessibility", defaultValue: true },
    /** The alternative text; without one the tooltip serves. */
    alt: { type: "string", group: "Accessibility", defaultValue: "" },
    /** The name of an image map of the page. */
    useMap: { type: "string", defaultValue: "" },
    /** Whether a dense screen gets "logo@1.5.png" or "logo@2.png" for "logo.png", where such a file exists. */
    densityAware: { type: "boolean", defaultValue: true },
    /** Shown while the image is held down. */
    activeSrc: { type: "qel.ui.core.URI", group: "Data", defaultValue: "" },
  },
  events: {
    /** @deprecated Use `press`, which keys fire too. */
    tap: { deprecated: true },
    press: {},
  },
}) {
  private _bActive?: boolean;
  /** Density variants that have failed to load. */
  private _oMissingVariants?: Set<string>;

  override init(): void {
    this.attachBrowserEvent("load", this._onLoad);
    this.attachBrowserEvent("error", this._onError);
  }

  override onAfterRendering(): void {
    this._showSource();
  }

  /** Changes a rendered picture in place, so that a press on it goes on. */
  override setSrc(src: Optional<string>): this {
    return this._setSourceProperty("src", src);
  }

  override setActiveSrc(src: Optional<string>): this {
    return this._setSourceProperty("activeSrc", src);
  }

  override setDensityAware(densityAware: Optional<boolean>): this {
    return this._setSourceProperty("densityAware", densityAware);
  }

  /** Hook: the picture has loaded. It may be replaced on a single image. */
  onload(_event?: DomEvent): void {}

  ontouchstart(event: ControlEvent): void {
    if (this._isPressable()) event.setMarked();
    this._showActive(true);
  }

  ontouchend(): void {
    this._showActive(false);
  }

  ontouchcancel(): void {
    this._showActive(false);
  }

  ontap(event: ControlEvent): void {
    if (!this._isPressable()) return;
    event.setMarked();
    this.fireTap();
    this.firePress();
  }

  onqelselect(event: ControlEvent): void {
    if (!this.hasListeners("press")) return;
    event.setMarked();
    event.preventDefault();
    this.firePress();
  }

  /** @internal */
  _isPressable(): boolean {
    return this.hasListeners("press") || this.hasListeners("tap");
  }

  /**
   * Returns the source to show: the variant for the screen's density, unless that is not wanted or known to be missing.
   */
  _getDensityAwareSrc(): string {
    const src = this._getPlainSrc();
    const variant = this.getDensityAware() ? variantOf(src, screenDensity()) : src;
    return this._oMissingVariants?.has(variant) ? src : variant;
  }

  private _getPlainSrc(): string {
    return (this._bActive && this.getActiveSrc()) || this.getSrc();
  }

  private _setSourceProperty(name: string, value: unknown): this {
    this.setProperty(name, value, true);
    this._showSource();
    return this;
  }

  private _showActive(active: boolean): void {
    this._bActive = active;
    this._showSource();
  }

  private _showSource(): void {
    const node = this.getDomRef<HTMLImageElement>();
    if (!node) return;
    const src = this._getDensityAwareSrc();
    if (node.getAttribute("src") !== src) node.src = src;

    // Told the density, the browser draws a variant at the size of the plain picture.
    const srcset = src === this._getPlainSrc() ? "" : `${node.src} ${screenDensity()}x`;
    if (node.srcset !== srcset) this.$().attr("srcset", srcset || null);
  }

  private _onLoad(event: DomEvent): void {
    this.onload(event);
  }

  private _onError(): void {
    const failed = this._getDensityAwareSrc();
    if (failed === this._getPlainSrc()) return;
    (this._oMissingVariants ??= new Set()).add(failed);
    this._showSource();
  }
}
