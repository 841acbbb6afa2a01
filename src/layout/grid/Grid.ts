import { declareClass, published } from "../../base/classes";
import Control from "../../core/Control";
import { expectScrollLoss } from "../../core/rendering/keptScroll";
import ResizeHandler from "../../core/ResizeHandler";
import Device from "../../kit/Device";
import type { MediaRange } from "../../kit/device/media";
import { GridPosition } from "../enums";
import { gridDataOf } from "../shared/layoutData";
import type GridData from "./GridData";
import { RANGE_NAMES, rangeClass, rangeOfWidth } from "./ranges";

const STANDARD_RANGES = Device.media.RANGESETS.QEL_STANDARD;

/**
 * Places its content in a flow of twelve columns. How many a control takes depends on its `GridData` and on the grid's
 * range: Phone, Tablet or Desktop. When the range changes, the grid fires "mediaChanged" with the name as `media`.
 *
 * An owner may replace `getContent`, `_getLayoutDataForControl`, `_onParentResize` and `_getAccessibleRole` on an
 * instance.
 */
@published
export default class Grid extends declareClass(Control, "qel.ui.layout.Grid", {
  library: "qel.ui.layout",
  properties: {
    width: { type: "qel.ui.core.CSSSize", group: "Dimension", defaultValue: "100%" },
    /** The space below every cell, in rem: 0, 0.5, 1 or 2. */
    vSpacing: { type: "float", group: "Dimension", defaultValue: 1 },
    /** The space between the cells and at the grid's sides, in rem: 0, 0.5, 1 or 2. */
    hSpacing: { type: "float", group: "Dimension", defaultValue: 1 },
    position: { type: "qel.ui.layout.GridPosition", group: "Dimension", defaultValue: GridPosition.Left },
    /** The span of a cell in every range for which it has none of its own. */
    defaultSpan: { type: "qel.ui.layout.GridSpan", group: "Behavior", defaultValue: "L3 M6 S12" },
    /** The indent of a cell in every range for which it has none of its own. */
    defaultIndent: { type: "qel.ui.layout.GridIndent", group: "Behavior", defaultValue: "L0 M0 S0" },
    /** Whether the grid's own width decides the range, rather than the screen's. */
    containerQuery: { type: "boolean", group: "Behavior", defaultValue: false },
  },
  defaultAggregation: "content",
  aggregations: {
    content: { type: "qel.ui.core.Control", multiple: true, singularName: "content" },
  },
}) {
  /** The largest own width that still counts as Phone. */
  declare _iBreakPointTablet: number;
  /** The largest own width that still counts as Tablet. */
  declare _iBreakPointDesktop: number;
  declare _sContainerResizeListener?: string | null;

  override init(): void {
    [this._iBreakPointTablet, this._iBreakPointDesktop] = Device.media._predefinedRangeSets[STANDARD_RANGES].points;
  }

  override onBeforeRendering(): void {
    this._cleanup();
  }

  override onAfterRendering(): void {
    if (this.getContainerQuery()) {
      this._sContainerResizeListener = ResizeHandler.register(this, this._onParentResize.bind(this));
      // In the range that the renderer has guessed the grid may be shorter, so measuring it can cut scroll positions.
      expectScrollLoss();
      this._onParentResize();
    } else {
      Device.media.attachHandler(this._handleMediaChange, this, STANDARD_RANGES);
    }
  }

  override exit(): void {
    this._cleanup();
  }

  /** Renders the whole grid again, since one cell's data can move every later cell. */
  onLayoutDataChange(): void {
    if (this.getDomRef()) this.invalidate();
  }

  _cleanup(): void {
    if (this._sContainerResizeListener) {
      ResizeHandler.deregister(this._sContainerResizeListener);
      this._sContainerResizeListener = null;
    }
    Device.media.detachHandler(this._handleMediaChange, this, STANDARD_RANGES);
  }

  _setBreakPointTablet(width: number): void {
    this._iBreakPointTablet = width;
  }

  _setBreakPointDesktop(width: number): void {
    this._iBreakPointDesktop = width;
  }

  _handleMediaChange(range: MediaRange): void {
    this._toggleClass(range.name);
  }

  /** Takes the range from the grid's own width. A hidden grid keeps the one it has. */
  _onParentResize(): void {
    const root = this.getDomRef();
    if (!root) {
      this._cleanup();
    } else if (this.$().is(":visible")) {
      this._toggleClass(rangeOfWidth(root.clientWidth, this._iBreakPointTablet, this._iBreakPointDesktop));
    }
  }

  _toggleClass(media: string | undefined): void {
    const classes = this.getDomRef()?.classList;
    if (!classes || classes.contains(rangeClass(media))) return;

    classes.remove(...Object.values(RANGE_NAMES).map(rangeClass));
    classes.add(rangeClass(media));
    this.fireEvent("mediaChanged", { media });
  }

  _getLayoutDataForControl(control: Control): GridData | undefined {
    return gridDataOf(control);
  }

  _getAccessibleRole(): string | null {
    return null;
  }
}
