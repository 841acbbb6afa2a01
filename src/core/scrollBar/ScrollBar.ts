import { declareClass, type Optional, published } from "../../base/classes";
import { reapplyModelValue, withoutWriteBack } from "../../base/managed/valueFlow";
import { isPageRTL } from "../../kit/core";
import Control from "../Control";
import { whenShown } from "../rendering/whenShown";

/** A scroll bar on its own, for content that the application moves itself. */
@published
export default class ScrollBar extends declareClass(Control, "qel.ui.core.ScrollBar", {
  library: "qel.ui.core",
  properties: {
    vertical: { type: "boolean", group: "Behavior", defaultValue: true },
    /** Pixels from the start of the content. Rendering cuts it to the range that can be scrolled. */
    scrollPosition: { type: "int", group: "Behavior", defaultValue: 0 },
    /** The length of the bar, and so of the content's visible part. Without it the bar fills its container. */
    size: { type: "qel.ui.core.CSSSize", group: "Dimension", defaultValue: null },
    /** The length of the whole content. */
    contentSize: { type: "qel.ui.core.CSSSize", group: "Dimension", defaultValue: null },
  },
  events: {
    /** The user has moved the bar. */
    scroll: { parameters: { scrollPosition: { type: "int" } } },
  },
}) {
  /** Shows the position, cut to the range. A model keeps the uncut value, which may fit once the content has grown. */
  override onAfterRendering(): void {
    reapplyModelValue(this, "scrollPosition");
    withoutWriteBack(this, "scrollPosition", () => this._showPosition());
    this.$().on("scroll", (event) => this._onScroll(event.target));
  }

  override setScrollPosition(position: Optional<number>): this {
    this.setProperty("scrollPosition", position, true);
    this._showPosition();
    return this;
  }

  /** Scrolls the bar to its position. Waits until it is shown, since a hidden bar cannot scroll. */
  private _showPosition(): void {
    const bar = this.getDomRef();
    if (!bar) return;
    whenShown(bar, () => {
      const position = this.getScrollPosition();
      if (this.getVertical()) bar.scrollTop = position;
      else bar.scrollLeft = isPageRTL() ? -position : position;
      this.setProperty("scrollPosition", this._readPosition(bar), true);
    });
  }

  private _readPosition(bar: HTMLElement): number {
    return Math.round(Math.abs(this.getVertical() ? bar.scrollTop : bar.scrollLeft));
  }

  private _onScroll(bar: HTMLElement): void {
    const scrollPosition = this._readPosition(bar);
    if (scrollPosition === this.getScrollPosition()) return;
    this.setProperty("scrollPosition", scrollPosition, true);
    this.fireScroll({ scrollPosition });
  }
}
