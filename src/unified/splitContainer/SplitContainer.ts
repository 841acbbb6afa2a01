/*
 * Lays out a main area and a secondary one that can slide out of view. After a rendering the
 * control fetches the elements of both areas and places them with the styles from `areaStyles`,
 * which the renderer uses too, so both agree. The size and visibility setters store their value
 * and then restyle these elements directly. A timer marks the pane as closed once it has slid out,
 * and restyling or destroying the control cancels it.
 */
import { declareClass, type Optional, published } from "../../base/classes";
import Control from "../../core/Control";
import { isPageRTL } from "../../kit/core";
import { clearDelayedCall, delayedCall, type TimerId } from "../../kit/timers";
import type { ElementSet } from "../../platform/dom";
import { transitionTime } from "../shared/animation";
import { ContentRenderer } from "../shared/contentRenderer";
import { renderByArea } from "../shared/renderByArea";
import { areaStyles } from "./geometry";

/**
 * The renderer writes this class name as a literal of its own, so the two have to change together.
 */
const CLOSED_CLASS = "qelUiUfdSplitContSecondClosed";

/** A main area, and a secondary one that slides in at its side or its top. */
@published
export default class SplitContainer extends declareClass(Control, "qel.ui.unified.SplitContainer", {
  library: "qel.ui.unified",
  properties: {
    showSecondaryContent: { type: "boolean", group: "Appearance" },
    /** The secondary area's width or, with a vertical orientation, its height. */
    secondaryContentSize: { type: "qel.ui.core.CSSSize", group: "Appearance", defaultValue: "250px" },
    /** @deprecated Use `secondaryContentSize`. */
    secondaryContentWidth: {
      type: "qel.ui.core.CSSSize",
      group: "Appearance",
      defaultValue: "250px",
      deprecated: true,
    },
    orientation: { type: "qel.ui.core.Orientation", group: "Appearance", defaultValue: "Horizontal" },
  },
  defaultAggregation: "content",
  aggregations: {
    content: { type: "qel.ui.core.Control", singularName: "content" },
    secondaryContent: { type: "qel.ui.core.Control", singularName: "secondaryContent" },
  },
}) {
  /**
   * `areaStyles` reads this to place a horizontal pane at the right edge instead of the left one.
   */
  declare bRtl: boolean;
  /** Whether the main area makes room for the secondary one, or is covered by it. */
  declare _moveContent: boolean;
  _paneRenderer?: ContentRenderer;
  _canvasRenderer?: ContentRenderer;
  private _contentContainer?: ElementSet;
  private _secondaryContentContainer?: ElementSet;
  private _iClosingTimer?: TimerId;

  override init(): void {
    this.bRtl = isPageRTL();
    // The ids have to match the inner elements that the renderer writes: the area's id, ending in
    // `-pane` or `-canvas`, followed by `cntnt`.
    this._paneRenderer = new ContentRenderer(this, `${this.getId()}-panecntnt`, "secondaryContent");
    this._canvasRenderer = new ContentRenderer(this, `${this.getId()}-canvascntnt`, "content");
    this._moveContent = true;
  }

  override exit(): void {
    // A pending timer would otherwise still fire after the control is gone.
    clearDelayedCall(this._iClosingTimer);
    this._paneRenderer?.destroy();
    this._canvasRenderer?.destroy();
    this._paneRenderer = this._canvasRenderer = undefined;
    this._contentContainer = this._secondaryContentContainer = undefined;
  }

  override onAfterRendering(): void {
    this._contentContainer = this.$("canvas");
    this._secondaryContentContainer = this.$("pane");
    this._applySecondaryContentSize();
  }

  override setShowSecondaryContent(show: Optional<boolean>): this {
    return this._setInPlace("showSecondaryContent", show);
  }

  override setSecondaryContentSize(size: Optional<string>): this {
    return this._setInPlace("secondaryContentSize", size);
  }

  override getSecondaryContentWidth(): string {
    return this.getSecondaryContentSize();
  }

  /**
   * The deprecated property keeps no value of its own. Setting it to `80px` changes
   * `secondaryContentSize`, which is the pane's height with a vertical orientation.
   */
  override setSecondaryContentWidth(width: Optional<string>): this {
    return this.setSecondaryContentSize(width);
  }

  /** Moves the rendered areas to their places. The pane's content stays displayed until it has slid out. */
  _applySecondaryContentSize(): void {
    const pane = this._secondaryContentContainer;
    // Before the first rendering there is nothing to style. The stored value takes effect when the
    // renderer asks for the styles.
    if (!pane) return;
    const styles = areaStyles(this);
    pane.css(styles.pane);
    this._contentContainer?.css(styles.canvas);

    // Cancelled even when the pane is shown, or a pane reopened during its slide would be closed
    // by the old timer.
    clearDelayedCall(this._iClosingTimer);
    if (this.getShowSecondaryContent()) {
      pane.removeClass(CLOSED_CLASS);
    } else if (!pane.hasClass(CLOSED_CLASS)) {
      // A pane that already has the class, such as one rendered hidden, needs no timer.
      const slide = transitionTime("qelUiUfdSplitContAnimationDuration");
      this._iClosingTimer = delayedCall(slide, this, () => pane.addClass(CLOSED_CLASS));
    }
  }

  private _setInPlace(property: string, value: unknown): this {
    // The value is stored first, since `areaStyles` reads it back through the getters.
    this.setProperty(property, value, true);
    this._applySecondaryContentSize();
    return this;
  }
}

renderByArea(SplitContainer.prototype, (container, aggregation) => {
  if (aggregation === "content") return container._canvasRenderer;
  return aggregation === "secondaryContent" ? container._paneRenderer : undefined;
});
