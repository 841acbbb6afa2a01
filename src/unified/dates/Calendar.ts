import { declareClass, isA, type Optional, published } from "../../base/classes";
import type Event from "../../base/Event";
import type ManagedObject from "../../base/ManagedObject";
import Control from "../../core/Control";
import type Element from "../../core/Element";
import LabelEnablement from "../../core/LabelEnablement";
import type LocaleData from "../../core/LocaleData";
import type { NameWidth } from "../../core/LocaleData";
import type { AccessibilityState } from "../../core/rendering/RenderManager";
import Device from "../../kit/Device";
import { isShown, whenShown } from "../../core/rendering/whenShown";
import { containsOrEquals, focus } from "../../kit/dom";
import { consume, type ControlEvent } from "../../kit/events";
import { equal } from "../../kit/objects";
import CalendarUtils from "../calendar/CalendarUtils";
import { DAY_CLASS } from "../calendar/dayCells";
import * as days from "../calendar/days";
import { cellsOf } from "../calendar/grid";
import Header from "../calendar/Header";
import { InheritedLocale } from "../calendar/locale";
import Month from "../calendar/Month";
import MonthPicker from "../calendar/MonthPicker";
import { MIDDLE, YEARS_PER_PAGE } from "../calendar/yearPages";
import YearPicker from "../calendar/YearPicker";
import { concealPicker, Mode, revealPicker } from "./pickerLayer";

const DAYS_IN_FOUR_WEEKS = 28;

/**
 * One or more months in which the user selects a day, an interval or several days. Applications give and get local
 * dates; inside, all days are UTC days.
 */
@published
export default class Calendar extends declareClass(Control, "qel.ui.unified.Calendar", {
  library: "qel.ui.unified",
  properties: {
    /** Whether one pick starts an interval and the next ends it. Needs `singleSelection`. */
    intervalSelection: { type: "boolean", group: "Misc", defaultValue: false },
    /** Whether one day or interval is selected at a time, rather than any number of days. */
    singleSelection: { type: "boolean", group: "Misc", defaultValue: true },
    /** How many months stand side by side. A phone always shows one. */
    months: { type: "int", group: "Misc", defaultValue: 1 },
  },
  aggregations: {
    /** The user's picks add, change and remove entries. */
    selectedDates: { type: "qel.ui.unified.DateRange" },
    /** Days to mark with a type. Where ranges overlap, the first counts. */
    specialDates: { type: "qel.ui.unified.DateTypeRange" },
    header: { type: "qel.ui.unified.calendar.Header", multiple: false, visibility: "hidden" },
    month: { type: "qel.ui.unified.calendar.Month", singularName: "month", visibility: "hidden" },
    monthPicker: { type: "qel.ui.unified.calendar.MonthPicker", multiple: false, visibility: "hidden" },
    yearPicker: { type: "qel.ui.unified.calendar.YearPicker", multiple: false, visibility: "hidden" },
  },
  associations: {
    ariaLabelledBy: { type: "qel.ui.core.Control", multiple: true, singularName: "ariaLabelledBy" },
  },
  events: {
    /** The user has picked a day, which is in `selectedDates` now. An interval takes two picks. */
    select: {},
    /** The user wants to leave without a pick. */
    cancel: {},
  },
}) {
  _iMode!: Mode;
  /** @internal */
  _bPopupMode?: boolean;
  /** @internal */
  _oHeader!: Header;
  private _oMonthPicker!: MonthPicker;
  private _oYearPicker!: YearPicker;
  private _oLocale!: InheritedLocale;
  private _oFocusedDate?: Date;
  private _oMinDate!: Date;
  private _oMaxDate!: Date;
  private _bNamesLengthChecked?: boolean;
  /** Whether the wide month names fit. */
  private _bLongMonth?: boolean;

  override init(): void {
    this._iMode = Mode.Days;
    this._oLocale = new InheritedLocale(this);
    this._oMinDate = days.utcDay(days.FIRST_YEAR, 0, 1);
    this._oMaxDate = days.utcDay(days.LAST_YEAR, 11, 31);

    const id = this.getId();
    this._oHeader = new Header(`${id}--Head`, {
      pressPrevious: [this._handlePrevious, this],
      pressNext: [this._handleNext, this],
      pressButton1: [this._handleButton1, this],
      pressButton2: [this._handleButton2, this],
    });
    this._oMonthPicker = new MonthPicker(`${id}--MP`, { select: [this._handleSelectMonth, this] });
    this._oYearPicker = new YearPicker(`${id}--YP`, { select: [this._handleSelectYear, this] });
    this.setAggregation("header", this._oHeader);
    this.setAggregation("monthPicker", this._oMonthPicker);
    this.setAggregation("yearPicker", this._oYearPicker);
    this._updateGrids();
  }

  override onBeforeRendering(): void {
    const root = this.getDomRef();
    // A popup opens with the days.
    if (this._bPopupMode && !(root && isShown(root))) this._iMode = Mode.Days;
    this._takeFocusFromParts();
    this._updateGrids();
    this._moveWindow((grid, day) => grid._setDate(day));
  }

  override onAfterRendering(): void {
    this._coverDays(this._iMode);
    whenShown(this.getDomRef(), () => this._checkNamesLength());
  }

  /** Renders only the grids again when a date range has changed, so that the shown months and an open picker stay. */
  override invalidate(origin?: ManagedObject): void {
    if (!isA(origin, "qel.ui.unified.DateRange") || !this.getDomRef()) return super.invalidate(origin);
    for (const grid of this._getGrids()) grid.invalidate();
  }

  override setIntervalSelection(intervalSelection: Optional<boolean>): this {
    return super.setIntervalSelection(intervalSelection)._updateGrids();
  }

  override setSingleSelection(singleSelection: Optional<boolean>): this {
    return super.setSingleSelection(singleSelection)._updateGrids();
  }

  override setMonths(months: Optional<number>): this {
    return super.setMonths(months)._updateGrids();
  }

  /** Sets the calendar up as a popup's content: it gets the role of a dialog, and the keys that leave it fire `cancel`. */
  setPopupMode(popupMode: boolean): this {
    if (Boolean(this._bPopupMode) !== popupMode) this.invalidate();
    this._bPopupMode = popupMode;
    return this;
  }

  _getLocale(): string {
    return this._oLocale.getTag();
  }

  _getLocaleData(): LocaleData {
    return this._oLocale.getData();
  }

  // The grids

  /** @internal */
  _getGrids(): Month[] {
    return this.getAggregation<Month[]>("month", []);
  }

  private _getMonths(): number {
    return Device.system.phone ? 1 : Math.max(this.getMonths(), 1);
  }

  private _updateGrids(): this {
    const count = this._getMonths();
    for (const surplus of this._getGrids().slice(count)) surplus.destroy(true);
    for (let index = this._getGrids().length; index < count; index++) this._addGrid(index);
    for (const grid of this._getGrids()) {
      grid.setProperty("intervalSelection", this.getIntervalSelection(), true);
      grid.setProperty("singleSelection", this.getSingleSelection(), true);
      grid.setProperty("showHeader", count > 1, true);
    }
    return this;
  }

  private _addGrid(index: number): void {
    const grid = new Month(`${this.getId()}--Month${index}`, {
      focus: (event) => this._handleFocus(event.getParameter("date"), event.getParameter("otherMonth")),
      select: (event) => this._handleSelect(event.getSource()),
    });
    grid.attachEvent("_renderMonth", this._handleRenderMonth, this);
    grid.attachEvent("_bindMousemove", () => this._handleBindMousemove(grid));
    grid.attachEvent("_unbindMousemove", () => this._handleUnbindMousemove(grid));
    this.addAggregation("month", grid, true);
  }

  private _getOtherGrids(grid: Month): Month[] {
    return this._getGrids().filter((other) => other !== grid);
  }

  private _findFocusedGrid(): Month | undefined {
    return this._getGrids().find((grid) => days.isSameMonth(grid._getDate(), this._getFocusedDate()));
  }

  private _handleFocus(day: Date, otherMonth: boolean): void {
    this._moveFocusedDate(day);
    if (otherMonth || !days.isSameDay(day, this._getFocusedDate())) this._renderMonth(true);
  }

  private _handleSelect(source: Month): void {
    for (const grid of this._getOtherGrids(source)) {
      if (this.getSingleSelection()) grid._updateSelection();
      else grid._updateSelectedDays();
    }
    this.fireSelect();
  }

  /** Makes the other grids follow a drag that has begun in one. */
  private _handleBindMousemove(source: Month): void {
    for (const grid of this._getOtherGrids(source)) grid._bindMousemove();
  }

  private _handleUnbindMousemove(source: Month): void {
    for (const grid of this._getOtherGrids(source)) grid._unbindMousemove();
  }

  private _handleRenderMonth(event: Event<{ days: number }>): void {
    this.fireEvent("_renderMonth", { days: event.getParameter("days") });
  }

  /** Names each grid by the calendar's labels. */
  enhanceAccessibilityState(child: Element, state: AccessibilityState): void {
    if (!(child instanceof Month)) return;
    const labels = new Set([...LabelEnablement.getReferencingLabels(this), ...this.getAriaLabelledBy()]);
    state.labelledby = [...labels, state.labelledby].join(" ");
  }

  // The focused day and the window of months

  /** Shows the date's month and focuses its day. */
  focusDate(date?: Date | null): this {
    this._displayDate(date, true);
    return this;
  }

  private _displayDate(date: Optional<Date>, withFocus: boolean): void {
    if (!date) return;
    days.checkCalendarDate(date, this);
    const day = CalendarUtils._createUTCDate(date);
    if (equal(date, this._oFocusedDate) && equal(day, this._oFocusedDate)) return;
    this._setFocusedDate(day);
    if (this.getDomRef() && this._iMode === Mode.Days) this._renderMonth(withFocus);
  }

  _getFocusedDate(): Date {
    return (this._oFocusedDate ??= this._determineFocusedDate());
  }

  _setFocusedDate(day: Date): void {
    this._oFocusedDate = new Date(day);
  }

  private _determineFocusedDate(): Date {
    return CalendarUtils._createUTCDate(this.getSelectedDates().at(0)?.getStartDate() ?? new Date());
  }

  /** Sets the focused day, or the nearest day within the calendar's range. */
  private _moveFocusedDate(day: Date): void {
    this._getFocusedDate().setTime(days.clampDay(day, this._oMinDate, this._oMaxDate).getTime());
  }

  /** Brings the focused day into view. The window of months moves only if it does not hold that day. */
  private _renderMonth(withFocus: boolean): void {
    const focused = this._getFocusedDate();
    const show = (grid: Month, day: Date) => {
      const date = CalendarUtils._createLocalDate(day);
      if (withFocus && day === focused) grid.setDate(date);
      else grid.displayDate(date);
    };
    const grid = this._findFocusedGrid();
    if (grid) show(grid, focused);
    else this._moveWindow(show);
  }

  /** Shows the months from the focused day's on, or from an earlier one if they would run past the end of the range. */
  private _moveWindow(show: (grid: Month, day: Date) => void): void {
    const focused = this._getFocusedDate();
    const grids = this._getGrids();
    const start = days.clampDay(focused, this._oMinDate, days.firstOfMonth(this._oMaxDate, 1 - grids.length));
    grids.forEach((grid, index) => {
      const first = days.firstOfMonth(start, index);
      show(grid, days.isSameMonth(first, focused) ? focused : first);
    });
    this._setHeaderText(start);
    this._togglePrevNext(start, true);
  }

  /** Returns a day of the first month that is shown. */
  private _getWindowStart(): Date {
    return this._getMonths() > 1 ? this._getGrids()[0]._getDate() : this._getFocusedDate();
  }

  // The header

  private _setHeaderText(start: Date): void {
    const wideNamesFit = this._bLongMonth || !this._bNamesLengthChecked;
    this._oHeader.setTextButton1(this._nameMonths(start, wideNamesFit ? "wide" : "abbreviated"));
    // A label from a time when the wide names did not fit must not go on naming other months.
    if (!wideNamesFit || this._oHeader.getAriaLabelButton1()) {
      this._oHeader.setAriaLabelButton1(this._nameMonths(start, "wide"));
    }
    this._oHeader.setTextButton2(String(start.getUTCFullYear()));
  }

  private _nameMonths(start: Date, width: NameWidth): string {
    const data = this._getLocaleData();
    const count = this._getMonths();
    const name = (offset: number) => data.getMonthsStandAlone(width)[(start.getUTCMonth() + offset) % 12];
    const pattern = count > 1 ? data.getIntervalPattern() : "{0}";
    return pattern.replace("{0}", name(0)).replace("{1}", name(count - 1));
  }

  /** Enables each arrow if the range goes on beyond the shown months or, without `byMonths`, beyond the year. */
  private _togglePrevNext(start: Date, byMonths: boolean): void {
    const first = byMonths ? days.firstOfMonth(start) : days.utcDay(start.getUTCFullYear(), 0, 1);
    const beyond = days.firstOfMonth(first, byMonths ? this._getMonths() : 12);
    this._oHeader.setEnabledPrevious(first > this._oMinDate).setEnabledNext(beyond <= this._oMaxDate);
  }

  private _handlePrevious(): void {
    if (this._iMode === Mode.Years) this._oYearPicker.previousPage();
    else if (this._iMode === Mode.Months) this._stepYear(-1);
    else this._showEarlierMonths();
  }

  private _handleNext(): void {
    if (this._iMode === Mode.Years) this._oYearPicker.nextPage();
    else if (this._iMode === Mode.Months) this._stepYear(1);
    else this._showLaterMonths();
  }

  private _showEarlierMonths(): void {
    const start = this._getWindowStart();
    const lastDayBefore = (offset: number) => days.addDays(days.firstOfMonth(start, offset), -1);
    if (this._getMonths() > 1) {
      this._moveFocusedDate(lastDayBefore(1 - this._getMonths()));
      this._renderMonth(false);
    }
    this._moveFocusedDate(lastDayBefore(0));
    this._renderMonth(true);
  }

  private _showLaterMonths(): void {
    this._moveFocusedDate(days.firstOfMonth(this._getWindowStart(), this._getMonths()));
    this._renderMonth(true);
  }

  private _stepYear(direction: 1 | -1): void {
    const focused = this._getFocusedDate();
    this._moveFocusedDate(days.withYear(focused, focused.getUTCFullYear() + direction));
    this._oHeader.setTextButton2(String(focused.getUTCFullYear()));
    this._togglePrevNext(focused, false);
  }

  // The pickers

  private _handleButton1(): void {
    if (this._iMode === Mode.Months) this._hideMonthPicker();
    else this._showMonthPicker();
  }

  private _handleButton2(): void {
    if (this._iMode === Mode.Years) this._hideYearPicker();
    else this._showYearPicker();
  }

  private _showMonthPicker(): void {
    if (this._iMode === Mode.Years) this._hideYearPicker();
    this._coverDays(Mode.Months);
    this._oMonthPicker.setMonth(this._getFocusedDate().getUTCMonth());
    this._togglePrevNext(this._getFocusedDate(), false);
  }

  private _showYearPicker(): void {
    if (this._iMode === Mode.Months) this._hideMonthPicker();
    const [lowest, highest] = [this._oMinDate.getUTCFullYear(), this._oMaxDate.getUTCFullYear()];
    if (highest - lowest <= YEARS_PER_PAGE) return;

    const year = this._getFocusedDate().getUTCFullYear();
    const isOnFirstPage = year < lowest + MIDDLE - 1;
    const isOnLastPage = year > highest - MIDDLE;
    this._oHeader.setEnabledPrevious(!isOnFirstPage).setEnabledNext(!isOnLastPage);
    this._coverDays(Mode.Years);
    this._oYearPicker.setYear(isOnFirstPage ? lowest + MIDDLE : Math.min(year, highest - MIDDLE + 1));
  }

  /** Lays the mode's picker over the days, if it has one. */
  private _coverDays(mode: Mode): void {
    this._iMode = mode;
    const picker = this._getShownPicker();
    if (picker) revealPicker(this, picker);
    this._oYearPicker.$().toggleClass("qelUiCalYearNoTop", cellsOf(this, DAY_CLASS).length === DAYS_IN_FOUR_WEEKS);
  }

  private _hideMonthPicker(): void {
    this._returnToDays(this._oMonthPicker);
  }

  private _hideYearPicker(): void {
    this._returnToDays(this._oYearPicker);
  }

  private _returnToDays(picker: Control): void {
    this._iMode = Mode.Days;
    concealPicker(this, picker);
    this._renderMonth(true);
  }

  private _getShownPicker(): Control | undefined {
    if (this._iMode === Mode.Days) return undefined;
    return this._iMode === Mode.Months ? this._oMonthPicker : this._oYearPicker;
  }

  private _handleSelectMonth(): void {
    this._moveFocusedDate(days.withMonth(this._getFocusedDate(), this._oMonthPicker.getMonth()));
    this._hideMonthPicker();
  }

  private _handleSelectYear(): void {
    this._moveFocusedDate(days.withYear(this._getFocusedDate(), this._oYearPicker.getYear()));
    this._hideYearPicker();
  }

  // Month names

  /** Returns to the day view and measures the names again. Moves the focus only if a picker was open. */
  onThemeChanged(): void {
    if (!this.getDomRef()) return;
    const picker = this._getShownPicker();
    if (picker) this._returnToDays(picker);

    this._bNamesLengthChecked = undefined;
    revealPicker(this, this._oMonthPicker);
    for (const child of [this._oMonthPicker, ...this._getGrids()]) {
      child._bNoThemeChange = false;
      child.onThemeChanged();
      child._bNoThemeChange = true;
    }
    this._checkNamesLength();
  }

  /** Finds out whether the wide month names fit, by rendering the month picker, which measures them. */
  private _checkNamesLength(): void {
    if (this._bNamesLengthChecked) return;
    revealPicker(this, this._oMonthPicker);
    concealPicker(this, this._oMonthPicker);
    this._bLongMonth = this._oMonthPicker._bLongMonth;
    this._bNamesLengthChecked = true;
    this._setHeaderText(this._getWindowStart());
  }

  // Entering and leaving

  override getFocusDomRef(): HTMLElement | null {
    if (!this.getDomRef()) return null;
    return (this._getShownPicker() ?? this._findFocusedGrid())?.getFocusDomRef() ?? this.getDomRef();
  }

  /** Moves the focus to the root before a rendering, which closes the pickers and may give a grid another month. */
  private _takeFocusFromParts(): void {
    if (containsOrEquals(this.getDomRef("content"), document.activeElement)) {
      this.getDomRef()?.focus({ preventScroll: true });
    }
  }

  /** Redirects the focus when Shift+Tab enters at the calendar's end, or when it lands on a day that a picker covers. */
  onfocusin({ target, relatedTarget }: ControlEvent): void {
    const entersBackwards = target === this.getDomRef("end") && !containsOrEquals(this.getDomRef(), relatedTarget);
    if (entersBackwards || (this._getShownPicker() && target.classList.contains(DAY_CLASS))) this.focus();
  }

  /** Makes Tab leave the calendar: the browser goes on from its end, or from the field that a popup belongs to. */
  onqeltabnext(): void {
    if (this._bPopupMode) this.fireCancel();
    else this.getDomRef("end")?.focus({ preventScroll: true });
  }

  onqeltabprevious(event: ControlEvent): void {
    if (this._bPopupMode) this._leavePopup(event);
    else focus(this.getDomRef());
  }

  onqelescape(event: ControlEvent): void {
    const picker = this._getShownPicker();
    if (picker || this._bPopupMode) consume(event);
    if (picker) this._returnToDays(picker);
    else this.fireCancel();
  }

  onqelshow(event: ControlEvent): void {
    if (this._bPopupMode) this._leavePopup(event);
  }

  onqelhide(event: ControlEvent): void {
    this.onqelshow(event);
  }

  onclick(event: ControlEvent): void {
    if (event.target === this.getDomRef("cancel") && !event.isMarked("delayedMouseEvent")) this.fireCancel();
  }

  private _leavePopup(key: ControlEvent): void {
    consume(key);
    this.fireCancel();
  }
}
