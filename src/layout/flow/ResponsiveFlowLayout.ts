import { declareClass, type Optional, published } from "../../base/classes";
import type Event from "../../base/Event";
import Control from "../../core/Control";
import ResizeHandler from "../../core/ResizeHandler";
import type { Rect } from "../../kit/dom";
import { createLineWriter, type LineWriter, writeLine } from "./lineWriter";
import {
  buildRows,
  checkWrappingDiff,
  getCurrentWrapping,
  getTargetWrapping,
  type Hints,
  hintsOf,
  holdsDestroyedControl,
  type Row,
  type Wrapping,
} from "./wrapping";

/**
 * Places its content side by side and stretches it, so that each line is full. A control's `ResponsiveFlowLayoutData`
 * gives its share and its minimal width. The lines depend on the width, so they are written after the rendering.
 */
@published
export default class ResponsiveFlowLayout extends declareClass(Control, "qel.ui.layout.ResponsiveFlowLayout", {
  library: "qel.ui.layout",
  properties: {
    /** Whether the lines follow changes of the layout's size. */
    responsive: { type: "boolean", group: "Misc", defaultValue: true },
  },
  defaultAggregation: "content",
  aggregations: {
    content: { type: "qel.ui.core.Control", multiple: true, singularName: "content", returnsNothing: true },
  },
}) {
  declare private _aRows: Row[];
  /** The lines as they were last written. */
  declare private _aWritten?: Wrapping[];
  /** The content, hidden controls included, whose visibility the layout follows. */
  declare private _aWatched: Control[];
  declare private _oWriter: LineWriter;
  /** How many lines the current pass has written. */
  declare private _iLineCounter: number;
  declare private _sResizeListenerId?: string | null;
  declare private _bLayoutDataChanged?: boolean;
  declare private _bWriting?: boolean;

  override init(): void {
    this._aRows = [];
    this._aWatched = [];
    this._iLineCounter = 0;
    this._oWriter = createLineWriter();
  }

  override onBeforeRendering(): void {
    this.updateRows();
  }

  override onAfterRendering(): void {
    // The size is watched from here on, since the content may widen the parent as it is written.
    this._followSize(false);
    this._followSize(this.getResponsive() && this._aRows.length > 0);
    this.computeWidths(true);
  }

  override exit(): void {
    this._followSize(false);
    this._oWriter.destroy();
    this._aRows = [];
    this._watch([]);
  }

  /** Arranges the lines anew. Also serves as `onLayoutDataChange`. */
  onThemeChanged(event?: { type: string }): void {
    if (this._bIsBeingDestroyed) return;
    if (event?.type === "LayoutDataChange") this._bLayoutDataChanged = true;
    this._followSize(true);
    this.updateRows();
    this.computeWidths();
  }

  declare onLayoutDataChange: this["onThemeChanged"];

  override addContent(control: Optional<Control>): void {
    this.addAggregation("content", control);
  }

  override insertContent(control: Optional<Control>, index: number): void {
    this.insertAggregation("content", control, index);
  }

  override removeContent(control: Control | string | number): void {
    this.removeAggregation("content", control);
  }

  /** Writes the lines of one row, for a layout that is `width` pixels wide. */
  renderContent(lines: Wrapping, width: number): void {
    for (const line of lines) writeLine(this._oWriter, `${this.getId()}-row${this._iLineCounter++}`, line, width);
  }

  /** Returns the root's ARIA role, by default none. An owner may replace this method on an instance. */
  _getAccessibleRole(): string | null {
    return null;
  }

  /** An owner may replace this method on an instance. @internal */
  _getHints(control: Control): Hints {
    return hintsOf(control);
  }

  /**
   * Groups the content into rows. Skips a control that is being destroyed, which is still content when it reports the
   * loss of its layout data.
   */
  private updateRows(): void {
    const content = this.getContent().filter((control) => !control._bIsBeingDestroyed);
    this._watch(content);
    this._aRows = buildRows(content, (control) => this._getHints(control));
  }

  private _watch(content: Control[]): void {
    for (const control of this._aWatched) control.detachEvent("_change", this._followVisibility, this);
    for (const control of content) control.attachEvent("_change", this._followVisibility, this);
    this._aWatched = content;
  }

  private _followVisibility(event: Event<{ name: string }>): void {
    if (event.getParameter("name") === "visible") this.onLayoutDataChange({ type: "LayoutDataChange" });
  }

  /** Writes all rows anew if one of them is not shown as it should be. Ignores calls made while it is writing. */
  private computeWidths(initial = false): void {
    const root = this.getDomRef();
    if (!root || this._bWriting) return;

    // `destroy(true)` causes no rendering, so the rows may be out of date.
    if (this._aRows.some(holdsDestroyedControl)) this.updateRows();

    const width = root.offsetWidth;
    const targets = this._aRows.map((row) => getTargetWrapping(row, width));
    // The browser may have moved controls to lines of their own, where they still have their share of a common line.
    const isOutdated = (row: Row, index: number) =>
      checkWrappingDiff(this._aWritten?.[index] ?? [], targets[index]) ||
      checkWrappingDiff(getCurrentWrapping(row), targets[index]) ||
      differsInBoth(row.oRect, this._lineRect(index));

    if (initial || this._bLayoutDataChanged || this._aRows.some(isOutdated)) this._write(root, targets, width);
    if (this._aRows.length === 0) this._followSize(false);
  }

  private _write(root: HTMLElement, targets: Wrapping[], width: number): void {
    this._iLineCounter = 0;
    this._bLayoutDataChanged = false;
    this._bWriting = true;
    try {
      for (const lines of targets) this.renderContent(lines, width);
    } finally {
      this._bWriting = false;
    }
    this._oWriter.flush(root);
    this._aWritten = targets;
    this._aRows.forEach((row, index) => (row.oRect = this._lineRect(index)));
  }

  private _lineRect(number: number): Rect | null {
    return this.$(`row${number}`).rect();
  }

  private _followSize(follow: boolean): void {
    if (follow) {
      this._sResizeListenerId ??= ResizeHandler.register(this, () => this.computeWidths());
    } else if (this._sResizeListenerId) {
      ResizeHandler.deregister(this._sResizeListenerId);
      this._sResizeListenerId = null;
    }
  }
}

ResponsiveFlowLayout.prototype.onLayoutDataChange = ResponsiveFlowLayout.prototype.onThemeChanged;

function differsInBoth(before: Optional<Rect>, now: Rect | null): boolean {
  return !!before && !!now && before.width !== now.width && before.height !== now.height;
}
