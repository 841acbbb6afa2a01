import { declareClass, type Optional, published } from "../../base/classes";
import Control from "../../core/Control";
import { isPageRTL } from "../../kit/core";
import Device from "../../kit/Device";
import { cutToHeight, measureLineHeight } from "./clamping";

/** Plain text that wraps, keeps its line breaks, and can be limited to a number of lines. */
@published
export default class Text extends declareClass(Control, "qel.m.Text", {
  library: "qel.m",
  interfaces: ["qel.ui.core.IShrinkable"],
  properties: {
    text: { type: "string", defaultValue: "", bindable: true },
    textDirection: { type: "qel.ui.core.TextDirection", group: "Appearance", defaultValue: "Inherit" },
    /** Whether the text wraps. If not, it is one line that ends in an ellipsis. */
    wrapping: { type: "boolean", group: "Appearance", defaultValue: true },
    textAlign: { type: "qel.ui.core.TextAlign", group: "Appearance", defaultValue: "Begin" },
    width: { type: "qel.ui.core.CSSSize", group: "Dimension" },
    /** The most lines that a wrapping text shows. */
    maxLines: { type: "int", group: "Appearance" },
  },
}) {
  /** Whether the browser can end a text after a number of lines by itself. */
  static hasNativeLineClamp = "webkitLineClamp" in document.documentElement.style;

  /** The multiple of the font size that a line height of "normal" is taken to be. */
  declare normalLineHeight: number;
  /** Whether the line height is measured only once. */
  declare cacheLineHeight: boolean;
  /** What `clampText` puts at the cut. */
  declare ellipsis: string;

  private _fLineHeight?: number;

  override onAfterRendering(): void {
    if (this.getVisible() && this.hasMaxLines() && !this.canUseNativeLineClamp()) this.clampHeight();
  }

  /** Returns the text. With `normalize`, a carriage return before a line feed is left out. */
  override getText(normalize?: boolean): string {
    return normalize ? super.getText().replaceAll("\r\n", "\n") : super.getText();
  }

  /** Changes a rendered text in place. */
  override setText(text: Optional<string>): this {
    this.setProperty("text", text, true);
    const node = this.getTextDomRef();
    if (!node) return this;

    node.textContent = this.getText(true);
    if (this.getWrapping()) this.$().toggleClass("qelMTextBreakWord", this._isSingleWord());
    return this;
  }

  hasMaxLines(): boolean {
    return this.getWrapping() && this.getMaxLines() > 1;
  }

  /** Returns the node that holds the text. */
  getTextDomRef(): HTMLElement | null {
    if (!this.getVisible()) return null;
    return this.hasMaxLines() ? this.getDomRef("inner") : this.getDomRef();
  }

  /** Tells whether the browser can limit the lines. Not for right-to-left text, whose ellipsis it puts on the wrong side. */
  canUseNativeLineClamp(): boolean {
    const direction = this.getTextDirection();
    const isRightToLeft = direction === "Inherit" ? isPageRTL() : direction === "RTL";
    return Text.hasNativeLineClamp && !isRightToLeft;
  }

  /** Returns the line height in pixels, or 0 while the text is not rendered. */
  getLineHeight(node?: HTMLElement | null): number {
    if (this.cacheLineHeight && this._fLineHeight) return this._fLineHeight;
    node ??= this.getTextDomRef();
    if (!node) return 0;

    const exact = measureLineHeight(node, this.normalLineHeight);
    const height = Device.browser.firefox ? exact : Math.floor(exact);
    if (this.cacheLineHeight && height) this._fLineHeight = height;
    return height;
  }

  /** Returns the pixels that `maxLines` lines take. */
  getClampHeight(node?: HTMLElement | null): number {
    return this.getMaxLines() * this.getLineHeight(node);
  }

  /** Hides the lines beyond `maxLines`, without an ellipsis. Returns the height that remains. */
  clampHeight(node?: HTMLElement | null): number {
    node ??= this.getTextDomRef();
    if (!node) return 0;
    const height = this.getClampHeight(node);
    if (height) node.style.maxHeight = `${height}px`;
    return height;
  }

  /**
   * Shortens the shown text until it fits into `maxLines` lines with its ellipsis, looking for the cut between `start`
   * and `end`. Returns the position of the cut, or nothing if the text fits.
   */
  clampText(node?: HTMLElement | null, start?: number, end?: number): number | undefined {
    node ??= this.getTextDomRef();
    if (!node) return undefined;
    const text = this.getText(true);
    return cutToHeight(node, this.getClampHeight(node), {
      text,
      ellipsis: this.ellipsis,
      start: start || 0,
      end: end || text.length,
    });
  }

  /** Tells whether the text is one word, such as a URL, and so can only wrap by breaking it. @internal */
  _isSingleWord(): boolean {
    return /^\S+$/.test(this.getText());
  }
}

// On the prototype, where a subclass or a single text can override them.
Object.assign(Text.prototype, { normalLineHeight: 1.2, cacheLineHeight: true, ellipsis: "…" });
