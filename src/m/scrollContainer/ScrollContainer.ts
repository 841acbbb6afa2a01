import { declareClass, type Optional, published } from "../../base/classes";
import Control from "../../core/Control";
import ScrollEnablement from "../../core/delegate/ScrollEnablement";

/** A box whose content scrolls sideways, up and down, both ways or not at all. */
@published
export default class ScrollContainer extends declareClass(Control, "qel.m.ScrollContainer", {
  library: "qel.m",
  properties: {
    width: { type: "qel.ui.core.CSSSize", group: "Dimension", defaultValue: "auto" },
    /** The box's height. With "auto" it is as high as its content, and so has nothing to scroll vertically. */
    height: { type: "qel.ui.core.CSSSize", group: "Dimension", defaultValue: "auto" },
    horizontal: { type: "boolean", group: "Behavior", defaultValue: true },
    vertical: { type: "boolean", group: "Behavior", defaultValue: false },
    /** Makes the box a tab stop, so that keys can scroll content that takes no focus itself. */
    focusable: { type: "boolean", group: "Behavior", defaultValue: false },
  },
  defaultAggregation: "content",
  aggregations: {
    content: { type: "qel.ui.core.Control", multiple: true, singularName: "content" },
  },
}) {
  declare private _oScroller: ScrollEnablement;

  override init(): void {
    const directions = { horizontal: this.getHorizontal(), vertical: this.getVertical() };
    this._oScroller = new ScrollEnablement(this, `${this.getId()}-scroll`, directions);
  }

  override exit(): void {
    this._oScroller.destroy();
  }

  getScrollDelegate(): ScrollEnablement {
    return this._oScroller;
  }

  /**
   * Scrolls to a position within `time` milliseconds. A position given before the first rendering is applied after it.
   */
  scrollTo(x: number, y: number, time?: number): this {
    this._oScroller.scrollTo(x, y, time);
    return this;
  }

  override setHorizontal(horizontal: Optional<boolean>): this {
    super.setHorizontal(horizontal);
    this._oScroller.setHorizontal(this.getHorizontal());
    return this;
  }

  override setVertical(vertical: Optional<boolean>): this {
    super.setVertical(vertical);
    this._oScroller.setVertical(this.getVertical());
    return this;
  }

  /** Resizes a rendered box in place, since dialogs do so at every change of their own size. */
  override setHeight(height: Optional<string>): this {
    this.setProperty("height", height, true);
    this.$().css("height", this.getHeight());
    this.$().attr("data-qel-ui-fills-parent", this.getHeight() === "100%" ? "alone" : null);
    return this;
  }
}
