/*
 * Shows twenty consecutive years, lets the user pick one and turns to other pages. A cell's year
 * is `_iPageStart` plus its index, and rendering, selection and focus all rely on that sum.
 * Turning a page rewrites the ids and texts of the existing cells and leaves the `year` property
 * as it is. Picking stores the year, moves the mark and fires `select`. Keys that run over the
 * grid's border arrive in `_handleBorderReached`, which works out the page and the cell to go on
 * with.
 */
import { declareClass, type Optional, published } from "../../base/classes";
import { isSetByModel } from "../../base/managed/valueFlow";
import Control from "../../core/Control";
import type ItemNavigation from "../../core/delegate/ItemNavigation";
import type { NavigationParameters } from "../../core/delegate/ItemNavigation";
import type { ControlEvent } from "../../kit/events";
import { isSupportedYear } from "./days";
import { addGridNavigation, cellsOf, isPress, keepPopupOpen, stepOf } from "./grid";
import { MIDDLE, pageStart, startFor, YEARS_PER_PAGE } from "./yearPages";

/** A page of twenty years, which a calendar lays over its days. */
@published
export default class YearPicker extends declareClass(Control, "qel.ui.unified.calendar.YearPicker", {
  library: "qel.ui.unified",
  properties: {
    /** The selected year, from 1 to 9999. */
    year: { type: "int", group: "Misc", defaultValue: 2000, returnsNothing: true },
  },
  events: {
    /** The user has picked a year. */
    select: {},
  },
}) {
  _iColumns!: number;
  /** The first year of the page that is shown. @internal */
  _iPageStart!: number;
  private _oItemNavigation?: ItemNavigation;

  override init(): void {
    this._iColumns = 4;
    // The default year 2000 opens the page from 1990 to 2009, with 2000 at index 10.
    this._iPageStart = startFor(this.getYear());
  }

  override exit(): void {
    this._oItemNavigation?.destroy();
  }

  override onAfterRendering(): void {
    this._initItemNavigation();
  }

  /** Turns to the page around the year, and focuses its cell. A year that comes from a model leaves the focus alone. */
  override setYear(value: Optional<number>): void {
    const year = this.validateProperty("year", value);
    if (!isSupportedYear(year)) throw new Error(`Property year must be between 1 and 9999; ${this.toString()}`);
    if (isSetByModel(this, "year")) {
      // An unchanged year from the model must not turn back a page that the user has moved to.
      if (year === this.getYear()) return;
      this._iPageStart = startFor(year);
      // `_initItemNavigation` prefers the delegate's index to the year, so the index has to match
      // the new page before a rendering.
      this._oItemNavigation?.setFocusedIndex(year - this._iPageStart);
      return void this.setProperty("year", year);
    }
    // Stored first, because `_updateYears` marks the cell that matches the property.
    this.setProperty("year", year, true);
    this._updateYears(year - MIDDLE, MIDDLE);
  }

  nextPage(): this {
    this._updatePage(1, this._getFocusedIndex());
    return this;
  }

  previousPage(): this {
    this._updatePage(-1, this._getFocusedIndex());
    return this;
  }

  override getFocusDomRef(): HTMLElement | null {
    return this._oItemNavigation?.getFocusedDomRef() ?? null;
  }

  onqelselect(event: ControlEvent): void {
    event.preventDefault();
    this._selectYear(this._getFocusedIndex());
    this.fireSelect();
  }

  private _getCells(): HTMLElement[] {
    return cellsOf(this, "qelUiCalYear");
  }

  private _getFocusedIndex(): number {
    return this._oItemNavigation?.getFocusedIndex() ?? MIDDLE;
  }

  private _initItemNavigation(): void {
    // The page survives a rendering, so the focused index still stands for the same year. The
    // selected year only counts when the delegate is new.
    const focused = this._oItemNavigation?.getFocusedIndex();
    const pick = (report: NavigationParameters) => this._pickOnPress(report);
    this._oItemNavigation ??= addGridNavigation(this, {
      AfterFocus: pick,
      FocusAgain: pick,
      BorderReached: (report) => this._handleBorderReached(report),
    });
    this._oItemNavigation
      .setRootDomRef(this.getDomRef())
      .setItemDomRefs(this._getCells())
      .setCycling(false)
      .setColumns(this._iColumns, true)
      .setFocusedIndex(focused ?? this.getYear() - this._iPageStart)
      .setPageSize(YEARS_PER_PAGE);
  }

  private _pickOnPress({ index, event }: NavigationParameters): void {
    if (!isPress(event)) return;
    this._selectYear(index);
    this.fireSelect();
    keepPopupOpen(event);
  }

  private _handleBorderReached({ event }: NavigationParameters): void {
    const step = stepOf(event);
    if (!step) return;
    const years = { cell: 1, row: this._iColumns, page: YEARS_PER_PAGE }[step.unit];
    // Moving on by `years` and turning a page of twenty must add up. Arrow down at index 17 gives
    // 17 + (4 - 20) = 1 on the next page, which is four years later. A page step keeps its index.
    this._updatePage(step.direction, this._getFocusedIndex() + step.direction * (years - YEARS_PER_PAGE));
  }

  private _selectYear(index: number): void {
    this.setProperty("year", this._iPageStart + index, true);
    this._markSelectedYear();
  }

  private _updatePage(direction: 1 | -1, index: number): void {
    this._updateYears(this._iPageStart + direction * YEARS_PER_PAGE, index);
  }

  /** Shows the page that begins at `wantedStart`, and focuses the year `wantedStart + index` if there is one. */
  private _updateYears(wantedStart: number, index: number): void {
    // Near the limits the page starts elsewhere than wanted. For year 5 the wanted start is -5 but
    // the page starts at 1.
    const start = (this._iPageStart = pageStart(wantedStart));
    this._getCells().forEach((cell, offset) => {
      cell.id = `${this.getId()}-y${start + offset}`;
      cell.textContent = String(start + offset);
    });
    this._markSelectedYear();
    // The shift makes up for a moved start: for year 5 the index becomes 10 - 5 - 1 = 4, the cell
    // of year 5. This comes last, when the cells already show their new years.
    this._oItemNavigation?.focusItem(index + wantedStart - start);
  }

  private _markSelectedYear(): void {
    // If the selected year is on another page, this matches no index and all cells lose the mark.
    const selected = this.getYear() - this._iPageStart;
    this._getCells().forEach((cell, index) => cell.classList.toggle("qelUiCalYearSel", index === selected));
  }
}
