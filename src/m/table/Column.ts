import { declareClass, type Optional, published } from "../../base/classes";
import { withoutWriteBack } from "../../base/managed/valueFlow";
import type ManagedObject from "../../base/ManagedObject";
import type Control from "../../core/Control";
import Element from "../../core/Element";
import { TextAlign } from "../../core/enums";
import Renderer from "../../core/rendering/Renderer";
import Device from "../../kit/Device";
import type { MediaRange } from "../../kit/device/media";
import { clearDelayedCall, delayedCall, type TimerId } from "../../kit/timers";
import type { ElementSet } from "../../platform/dom";
import { measureContentBoxSupport, widenByPadding } from "./contentBox";
import { isScreenWidth, parseScreenWidth, toPixels } from "./screenWidth";
import type Table from "./Table";

/** The side of its minimum width on which a column finds the screen. */
export interface ColumnRange extends MediaRange {
  /** Whether the screen is wide enough for the column. */
  matches: boolean;
  /** Whether the range set has sent its first notification. */
  triggered: boolean;
}

const RELATIVE_WIDTH = /^(?:|auto|inherit|[-+]?\d+(?:\.\d+)?%)$/i;

/** A column of a table: its header and footer, the look of its cells, and what becomes of them on a narrow screen. */
@published
export default class Column extends declareClass(Element, "qel.m.Column", {
  library: "qel.m",
  properties: {
    /** Without a width, the column takes the space that remains. */
    width: { type: "qel.ui.core.CSSSize", group: "Dimension", defaultValue: null },
    /** Aligns header, cells and footer, and those controls in them that have a `textAlign`. */
    hAlign: { type: "qel.ui.core.TextAlign", group: "Appearance", defaultValue: "Begin" },
    /** Aligns the data cells. */
    vAlign: { type: "qel.ui.core.VerticalAlign", group: "Appearance", defaultValue: "Inherit" },
    /** A CSS class for all cells of the column, and for its entries in the pop-ins. */
    styleClass: { type: "string", group: "Appearance", defaultValue: null },
    visible: { type: "boolean", group: "Appearance", defaultValue: true },
    /** A size in px, em or rem, or the name of a `ScreenSize`. On a narrower screen the column is hidden. */
    minScreenWidth: { type: "string", group: "Behavior", defaultValue: null },
    /** Whether the column moves into a block below each row, the pop-in, instead of being hidden. */
    demandPopin: { type: "boolean", group: "Behavior", defaultValue: false },
    /** @deprecated Has no effect. */
    popinHAlign: { type: "qel.ui.core.TextAlign", group: "Appearance", defaultValue: "Begin" },
    popinDisplay: { type: "qel.m.PopinDisplay", group: "Appearance", defaultValue: "Block" },
    /** Whether a cell is left blank when it repeats the one above. Not while the table has pop-ins. */
    mergeDuplicates: { type: "boolean", group: "Behavior", defaultValue: false },
    /** The method that gives a cell's value for merging. An argument may follow after "#", as in "data#key". */
    mergeFunctionName: { type: "string", group: "Misc", defaultValue: "getText" },
  },
  defaultAggregation: "header",
  aggregations: {
    header: { type: "qel.ui.core.Control", multiple: false },
    footer: { type: "qel.ui.core.Control", multiple: false },
  },
}) {
  /** Whether the browser keeps a cell's padding out of its width. Measured once for all columns. */
  declare bContentBoxSupport: boolean;

  /** The position of the column's cell in the rendered header row, or -1 without one. */
  declare _index: number;
  private _order?: number;
  private _initialOrder?: number;
  /** The key in `ScreenSizes` that the minimum width names or equals. */
  declare _screen: string;
  declare _minWidth: string | 0;
  declare _media: ColumnRange | null;
  private _iResizeTimer?: TimerId;
  private _lastValue?: unknown;
  declare private _isNeverVisible: boolean;

  override init(): void {
    this._index = -1;
    this._isNeverVisible = false;
    this._stopWatchingScreen();
  }

  override exit(): void {
    clearDelayedCall(this._iResizeTimer);
    this._stopWatchingScreen();
  }

  /** Returns the parent, which need not be a table and so may lack any of a table's members. */
  private _getTable(): Partial<Table> | undefined {
    return this.getParent<ManagedObject & Partial<Table>>();
  }

  // The width of the screen

  override setMinScreenWidth(width: Optional<string>): this {
    if (width === this.getMinScreenWidth()) return this;
    this._validateScreenWidth(width);

    const lowerCased = width?.toLowerCase();
    this._stopWatchingScreen();
    if (lowerCased) this._watchScreen(lowerCased);
    return this.setProperty("minScreenWidth", lowerCased);
  }

  private _validateScreenWidth(width: unknown): void {
    if (width === "" || width == null) return;
    const subject = `for property "minScreenWidth" of ${this.toString()}`;
    if (typeof width !== "string") throw new Error(`expected string ${subject}`);
    if (!isScreenWidth(width)) {
      throw new Error(`invalid CSS size("px", "em", "rem" required) or qel.m.ScreenSize enumeration ${subject}`);
    }
  }

  private _watchScreen(minWidth: string): void {
    const { size, screen } = parseScreenWidth(minWidth);
    this._minWidth = size;
    this._screen = screen;

    Device.media.initRangeSet(this.getId(), [toPixels(size)]);
    Device.media.attachHandler(this._onRangeEntered, this, this.getId());
    const range = Device.media.getCurrentRange(this.getId());
    this._media = range && { ...range, matches: range.from > 0, triggered: false };
  }

  private _stopWatchingScreen(): void {
    if (this._minWidth) {
      Device.media.detachHandler(this._onRangeEntered, this, this.getId());
      Device.media.removeRangeSet(this.getId());
    }
    this._media = null;
    this._minWidth = 0;
    this._screen = "";
  }

  private _onRangeEntered(range: MediaRange): void {
    const matches = range.from > 0;
    // A new range set begins by reporting where it stands.
    const isKnown = this._media?.triggered === false && this._media.matches === matches;
    this._media = { ...range, matches, triggered: true };
    if (isKnown) return;

    // By then all columns have heard of the new width.
    this._iResizeTimer = delayedCall(0, this, () => {
      this.fireEvent("media", this);
      this._getTable()?.onColumnResize?.(this);
    });
  }

  override setDemandPopin(demand: Optional<boolean>): this {
    return this.setProperty("demandPopin", demand, !this.getMinScreenWidth());
  }

  private _isOutOfRange(): boolean {
    return this._media?.matches === false;
  }

  /** Returns whether the column is shown below the rows at the present screen width. */
  isPopin(): boolean {
    return this.getDemandPopin() && this._isOutOfRange();
  }

  /** Whether the screen is narrower than the minimum width. */
  isHidden(): boolean {
    if (this._media) return !this._media.matches;
    return Boolean(this._screen && this._minWidth && toPixels(this._minWidth) > window.innerWidth);
  }

  /**
   * Returns whether the screen is too narrow for the column in both orientations. With `useCache`, repeats the last
   * answer.
   */
  isNeverVisible(useCache?: boolean): boolean {
    if (!useCache) {
      const longerSide = Math.max(window.screen.width, window.screen.height);
      this._isNeverVisible = this._minWidth !== 0 && toPixels(this._minWidth) > longerSide;
    }
    return this._isNeverVisible;
  }

  /** Returns whether a row that is rendered now gets a cell for the column, even if a hidden one. @internal */
  _hasCells(): boolean {
    return this.getVisible() && !this.isNeverVisible(true) && !this.isPopin();
  }

  // The look of the cells

  /** Returns the cells' style class; with `responsive`, also the one that hides them on a narrow screen. */
  override getStyleClass(responsive?: boolean): string {
    const styleClass = super.getStyleClass();
    const hidingClass = responsive ? this._getHidingClass() : "";
    return styleClass && hidingClass ? `${styleClass} ${hidingClass}` : styleClass || hidingClass;
  }

  private _getHidingClass(): string {
    if (this._screen && (!this.getDemandPopin() || !window.matchMedia)) return `qelMSize-${this._screen}`;
    return this._isOutOfRange() ? "qelMListTblNone" : "";
  }

  /** Returns the CSS `text-align` for `align`, by default for `hAlign`. */
  getCssAlign(align?: TextAlign): string {
    return Renderer.getTextAlign(align ?? this.getHAlign());
  }

  /** Passes the alignment on, without a rendering, to a control whose own class declares `textAlign`. */
  applyAlignTo<Content extends Control>(control: Content, align: TextAlign = this.getHAlign()): Content {
    const isAlignable = "textAlign" in control.getMetadata().getProperties();
    if (align === TextAlign.Initial || !isAlignable || control.getProperty("textAlign") === align) return control;

    withoutWriteBack(control, "textAlign", () => control.setProperty("textAlign", align, true));
    control.$().css("text-align", this.getCssAlign(align));
    return control;
  }

  isRelativeWidth(): boolean {
    return RELATIVE_WIDTH.test(this.getWidth());
  }

  /** Corrects an absolute width in browsers that count the padding into it. */
  onColumnRendered(table: ElementSet, autoLayout?: boolean): void {
    if (autoLayout || this.bContentBoxSupport || !this.getVisible()) return;
    if (this.isRelativeWidth() || this.isPopin() || this.isNeverVisible()) return;
    const headerCell = table.find("th").get(this._index);
    if (headerCell) widenByPadding(headerCell);
  }

  // Positions

  setIndex(index: number): void {
    this._index = index;
  }

  /** Sets the position at which the column is shown, from the table's next rendering on. */
  setOrder(order: number): void {
    this._order = order;
  }

  /** Returns the position at which the column is shown. */
  getOrder(): number {
    return this._order ?? this.getInitialOrder();
  }

  setInitialOrder(order: number): void {
    this._initialOrder = order;
  }

  /**
   * Returns the position in the table's `columns`, which is also that of the column's control in each row's `cells`.
   */
  getInitialOrder(): number {
    return this._initialOrder ?? this._getTable()?.indexOfColumn?.(this) ?? -1;
  }

  // Merging

  setLastValue(value: unknown): this {
    if (this.getMergeDuplicates()) this._lastValue = value;
    return this;
  }

  /** Forgets the last cell value, so that the next row is not merged. */
  clearLastValue(): this {
    return this.setLastValue(NaN);
  }

  getLastValue(): unknown {
    return this._lastValue;
  }

  onItemsRemoved(): void {
    this.clearLastValue();
  }

  // Showing and hiding the rendered cells

  /** Shows or hides the column. Where every row has a cell for it, the table is not rendered again. */
  override setVisible(visible: Optional<boolean>): this {
    const table = this._getTable();
    const tableNode = this._index >= 0 && !table?._bCellsMissing && table?.getTableDomRef?.();
    this.setProperty("visible", visible, Boolean(tableNode));
    if (tableNode) this.setDisplay(tableNode, this.getVisible() && (this._followsMediaRules() || !this.isHidden()));
    return this;
  }

  setDisplay(tableNode: Optional<HTMLElement>, display: boolean): void {
    if (!tableNode || this._index < 0) return;
    const ownCells = `:scope > * > tr > .qelMListTblCell:nth-child(${this._index + 1}):not(.qelMListTblCellNoData)`;
    for (const cell of tableNode.querySelectorAll<HTMLElement>(ownCells)) {
      cell.style.display = display ? "table-cell" : "none";
      cell.setAttribute("aria-hidden", String(!display));
    }
    this._getTable()?._fitSpanningCells?.();
    this._reportDisplay(display);
  }

  /** Brings the cells in line with the width of the screen. */
  setDisplayViaMedia(tableNode: Optional<HTMLElement>): void {
    const display = this.getVisible() && this._media?.matches === true;
    if (this._followsMediaRules() && this._getTable()?.setTableHeaderVisibility) this._reportDisplay(display);
    else this.setDisplay(tableNode, display);
  }

  /** Whether it is the theme's media rules that hide the cells on a narrow screen. */
  private _followsMediaRules(): boolean {
    return this._screen !== "" && !this.getDemandPopin();
  }

  private _reportDisplay(display: boolean): void {
    delayedCall(0, this, () => this._getTable()?.setTableHeaderVisibility?.(display));
  }
}

Column.prototype.bContentBoxSupport = measureContentBoxSupport();
