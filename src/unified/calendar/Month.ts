import { declareClass, isA, type Optional, published, typed } from "../../base/classes";
import type ManagedObject from "../../base/ManagedObject";
import { isSetByModel } from "../../base/managed/valueFlow";
import Control from "../../core/Control";
import type ItemNavigation from "../../core/delegate/ItemNavigation";
import type { NavigationParameters } from "../../core/delegate/ItemNavigation";
import DateFormat from "../../core/format/DateFormat";
import Locale from "../../core/Locale";
import type LocaleData from "../../core/LocaleData";
import type { NameWidth } from "../../core/LocaleData";
import { withRenderManager } from "../../core/rendering/inPlace";
import { containsOrEquals, focus } from "../../kit/dom";
import { consume, type ControlEvent } from "../../kit/events";
import { clearDelayedCall, delayedCall, type TimerId } from "../../kit/timers";
import { checkDateObject } from "../../platform/dates";
import { $, type DomEvent } from "../../platform/dom";
import { followPress } from "../../platform/gestures/press";
import DateRange from "../dates/DateRange";
import type DateTypeRange from "../dates/DateTypeRange";
import type { CalendarDayType } from "../enums";
import CalendarUtils from "./CalendarUtils";
import { cellAt, DAY_CLASS, type DayCell, readCell } from "./dayCells";
import * as days from "./days";
import { addGridNavigation, cellsOf, isPress, isTooNarrow, keepPopupOpen, stepOf } from "./grid";
import { InheritedLocale } from "./locale";
import MonthRenderer from "./MonthRenderer";
import { covers, markCell, Selection, selectionIn, type Span, spanOf, type SpecialSpan } from "./selection";

/** Holds the selected and the special dates. */
type DateOwner = Control & { getSelectedDates(): DateRange[]; getSpecialDates?(): DateTypeRange[] };

export interface DayType {
  type: CalendarDayType | undefined;
  tooltip: string | undefined;
}

/**
 * The days of one month in a calendar. It never turns to another month by itself, but asks its parent to with `focus`.
 * `date` and the ranges hold local dates; all other days are UTC days.
 */
@published
export default class Month extends declareClass(Control, "qel.ui.unified.calendar.Month", {
  library: "qel.ui.unified",
  properties: {
    /** The focused day, whose month is shown. Today, until it is set. */
    date: { type: typed<Date>("object"), group: "Misc" },
    /** Whether the user selects a start and an end day. Needs `singleSelection`. */
    intervalSelection: { type: "boolean", group: "Misc", defaultValue: false },
    /** Whether only the first of the selected dates counts. */
    singleSelection: { type: "boolean", group: "Misc", defaultValue: true },
    /** Whether the month's name stands above the weekdays. */
    showHeader: { type: "boolean", group: "Misc", defaultValue: false },
  },
  aggregations: {
    /** Ignored inside a calendar, whose aggregation of the same name is used instead. */
    selectedDates: { type: "qel.ui.unified.DateRange" },
    /** Ignored inside a calendar, whose aggregation of the same name is used instead. */
    specialDates: { type: "qel.ui.unified.DateTypeRange" },
  },
  associations: {
    ariaLabelledBy: { type: "qel.ui.core.Control", multiple: true, singularName: "ariaLabelledBy" },
  },
  events: {
    /** The user has changed the selection. */
    select: {},
    /** The focus has come to a day, or with `otherMonth` is wanted at a day that the grid does not have. */
    focus: { parameters: { date: { type: typed<Date>("object") }, otherMonth: { type: "boolean" } } },
  },
}) {
  /** Writes the keys by which cells name their days. */
  _oFormatYyyymmdd!: DateFormat;
  _bNamesLengthChecked?: boolean;
  /** Whether the abbreviated weekday names fit. */
  _bLongWeekDays?: boolean;
  /** Set by a calendar that handles theme changes for the grid. */
  _bNoThemeChange?: boolean;

  private _oUTCDate?: Date;
  private _oLocale!: InheritedLocale;
  private _oFormatLong?: DateFormat;
  private _oItemNavigation?: ItemNavigation;
  /** The navigation's items, read once per rendering. */
  private _aCells!: DayCell[];
  private _sRenderMonth?: TimerId;

  private _mouseMoveProxy!: (event: DomEvent) => void;
  private _bMouseMove?: boolean;
  /** The drag has moved the marks since its press. */
  private _bMoveChange?: boolean;
  /** The drag was last over another grid, so even a move to the focused day has to update the marks. */
  private _bDragElsewhere?: boolean;

  override init(): void {
    this._oFormatYyyymmdd = DateFormat.getInstance({ pattern: "yyyyMMdd" });
    this._oLocale = new InheritedLocale(this);
    this._aCells = [];
    this._mouseMoveProxy = (event) => this._handleMouseMove(event);
  }

  override exit(): void {
    this._unbindMousemove();
    this._cancelRenderMonth();
    this._oItemNavigation?.destroy();
    this._aCells = [];
  }

  override onAfterRendering(): void {
    this._cancelRenderMonth();
    this._initItemNavigation();
    this._checkNamesLength();
  }

  /** Renders only the day cells again when a date range has changed, and else the whole grid. */
  override invalidate(origin?: ManagedObject): void {
    if (!isA(origin, "qel.ui.unified.DateRange") || !this.getDomRef()) return super.invalidate(origin);
    const hasFocus = () => containsOrEquals(this.getDomRef(), document.activeElement);
    this._sRenderMonth ??= delayedCall(0, this, () => this._renderMonth(!hasFocus()));
  }

  override getFocusDomRef(): HTMLElement | null {
    return this._oItemNavigation?.getFocusedDomRef() ?? null;
  }

  _getLocale(): string {
    return this._oLocale.getTag();
  }

  _getLocaleData(): LocaleData {
    return this._oLocale.getData();
  }

  _getFormatLong(): DateFormat {
    return (this._oFormatLong ??= DateFormat.getInstance({ style: "long" }, new Locale(this._getLocale())));
  }

  // The focused day

  /** Shows the date's month and focuses its day. A model does not move the focus, and need not hold a date. */
  override setDate(date: Optional<Date>): this {
    if (!isSetByModel(this, "date")) this._changeDate(date, false);
    else if (date) this._changeDate(date, true);
    return this;
  }

  /** Shows the date's month and leaves the focus alone. */
  displayDate(date: Date): this {
    this._changeDate(date, true);
    return this;
  }

  /** Returns the focused UTC day. It is the grid's own object: copy it before changing it. */
  _getDate(): Date {
    return (this._oUTCDate ??= CalendarUtils._createUTCDate(new Date()));
  }

  /** Stores the focused UTC day, without rendering or moving the focus. */
  _setDate(day: Date): void {
    this.setProperty("date", CalendarUtils._createLocalDate(day), true);
    this._oUTCDate = new Date(day);
  }

  private _changeDate(date: unknown, noFocus: boolean): void {
    days.checkCalendarDate(date, this);
    const former = this._getDate();
    const day = CalendarUtils._createUTCDate(date);
    this.setProperty("date", date, true);
    this._oUTCDate = day;

    if (!this.getDomRef()) return;
    if (!days.isSameMonth(day, former)) this._renderMonth(noFocus);
    else if (!noFocus) this._focusDate(day, true);
  }

  private _focusDate(day: Date, noStore = false): void {
    if (!noStore) this.setDate(CalendarUtils._createLocalDate(day));
    this._oItemNavigation?.focusItem(this._indexOf(day));
  }

  private _indexOf(day: Date): number {
    return this._aCells.findIndex((cell) => cell.day && days.isSameDay(cell.day, day));
  }

  /** Replaces the day cells and leaves the rest of the grid standing. */
  private _renderMonth(noFocus: boolean): void {
    this._cancelRenderMonth();
    const container = this.getDomRef("days");
    if (!container) return;

    withRenderManager((rm) => {
      MonthRenderer.renderDays(rm, this, this._getDate());
      rm.flush(container);
    });
    this.$("Head").text(this._getLocaleData().getMonthsStandAlone("wide")[this._getDate().getUTCMonth()]);
    this.fireEvent("_renderMonth", { days: cellsOf(this, DAY_CLASS).length });

    this._initItemNavigation();
    if (!noFocus) this._focusDate(this._getDate(), true);
  }

  private _cancelRenderMonth(): void {
    clearDelayedCall(this._sRenderMonth);
    this._sRenderMonth = undefined;
  }

  // The selection

  private _getOwner(): DateOwner {
    const parent = this.getParent<DateOwner>();
    return typeof parent?.getSelectedDates === "function" ? parent : this;
  }

  /** Returns the selected dates that count in the grid's selection mode, as UTC days. @internal */
  _getSelectedSpans(): Span[] {
    const ranges = this._getOwner().getSelectedDates();
    const spans = (this.getSingleSelection() ? ranges.slice(0, 1) : ranges).flatMap((range) => spanOf(range) ?? []);
    return this.getIntervalSelection() ? spans : spans.map(({ start }) => ({ start }));
  }

  private _getSingleSpan(): Span | undefined {
    return this.getSingleSelection() ? spanOf(this._getOwner().getSelectedDates().at(0)) : undefined;
  }

  /** @internal */
  _getSpecialSpans(): SpecialSpan[] {
    return (this._getOwner().getSpecialDates?.() ?? []).flatMap((range) => {
      const span = spanOf(range);
      return span ? { ...span, range } : [];
    });
  }

  /** Tells which part a day plays in the selection. To check many days, pass the spans, so that they are converted once. */
  _checkDateSelected(day: Date, spans = this._getSelectedSpans()): Selection {
    checkDateObject(day, this, " ");
    return spans.map((span) => selectionIn(span, day)).find(Boolean) ?? Selection.None;
  }

  /** Returns the type and tooltip of the first special date that covers the day. */
  _getDateType(day: Date, spans = this._getSpecialSpans()): DayType | undefined {
    checkDateObject(day, this, " ");
    const range = spans.find((span) => covers(span, day))?.range;
    return range && { type: range.getType(), tooltip: range.getTooltip_AsString() };
  }

  /** Selects a day, or ends the begun interval there. With `move`, during a drag, it only marks the interval. */
  private _selectDay(day: Date, move = false): void {
    if (!this.getSingleSelection()) return this._toggleDay(day);

    const range = this._getOwner().getSelectedDates().at(0) ?? this._addRange();
    const span = spanOf(range);
    const extendsInterval = span && this.getIntervalSelection() && (move || !span.end);
    const [start, end] = extendsInterval ? days.inOrder(span.start, day) : [day];
    this._updateSelection(start, end);
    if (extendsInterval && move) return;

    const keepsStart = extendsInterval && start === span.start;
    if (!keepsStart) range.setProperty("startDate", CalendarUtils._createLocalDate(start), true);
    range.setProperty("endDate", CalendarUtils._createLocalDate(end), true);
  }

  private _toggleDay(day: Date): void {
    if (this.getIntervalSelection()) throw new Error("Calender don't support multiple interval selection");

    const owner = this._getOwner();
    const startsAtDay = (range: DateRange) => spanOf(range)?.start.getTime() === day.getTime();
    const selected = owner.getSelectedDates().find(startsAtDay);
    if (selected) owner.removeAggregation("selectedDates", selected, true);
    else this._addRange(CalendarUtils._createLocalDate(day));
    this._updateSelectedDays();
  }

  private _addRange(startDate?: Date): DateRange {
    const range = new DateRange({ startDate });
    this._getOwner().addAggregation("selectedDates", range, true);
    return range;
  }

  /** Marks a day or an interval; by default the first selected date, if that is the only one to count. */
  _updateSelection(start?: Date, end?: Date): void {
    const span = start ? { start, end } : this._getSingleSpan();
    if (!span) return;
    for (const { node, day, isOtherMonth } of this._aCells) {
      markCell(node, day && (span.end || !isOtherMonth) ? selectionIn(span, day) : Selection.None);
    }
  }

  /** Marks the month's own days in a selection of several. @internal */
  _updateSelectedDays(): void {
    const spans = this._getSelectedSpans();
    for (const { node, day, isOtherMonth } of this._aCells) {
      if (day && !isOtherMonth) markCell(node, this._checkDateSelected(day, spans));
    }
  }

  private _fireSelect(): void {
    if (this._bMouseMove) this._unbindMousemove(true);
    this.fireSelect();
  }

  // Keys and presses

  private _initItemNavigation(): void {
    const nodes = cellsOf(this, DAY_CLASS);
    this._aCells = nodes.map(readCell);
    this._oItemNavigation ??= addGridNavigation(this, {
      AfterFocus: (report) => this._handleAfterFocus(report),
      FocusAgain: (report) => this._handleFocusAgain(report),
      BorderReached: (report) => this._handleBorderReached(report),
    });
    this._oItemNavigation
      .setRootDomRef(this.getDomRef("days"))
      .setItemDomRefs(nodes)
      .setCycling(false)
      .setColumns(days.DAYS_PER_WEEK, true)
      .setFocusedIndex(this._indexOf(this._getDate()))
      .setPageSize(nodes.length);
  }

  private _handleAfterFocus({ index, event }: NavigationParameters): void {
    if (!event) return;
    const former = this._getDate();
    const cell = this._aCells[index];
    const day = this._getWantedDay(cell, event);
    const otherMonth = !day || (cell.isOtherMonth && day === cell.day);

    if (otherMonth) this._focusDate(former);
    else if (day === cell.day) this._setDate(day);
    else this._focusDate(day);
    this.fireFocus({ date: new Date(day ?? former), otherMonth });
    if (isPress(event)) this._handleMousedown(event, selectable(day) ?? former);
  }

  /**
   * Returns the day that a move to the cell should focus. For Ctrl+Home, Ctrl+End and week numbers it is not the
   * cell's.
   */
  private _getWantedDay(cell: DayCell, event: DomEvent): Date | undefined {
    const focused = this._getDate();
    if (!cell.isOtherMonth) return $(event.target).hasClass("qelUiCalWeekNum") ? focused : cell.day;

    const withCtrl = event.ctrlKey || event.metaKey;
    if (withCtrl && event.type === "qelhomemodifiers") return days.firstOfMonth(focused);
    if (withCtrl && event.type === "qelendmodifiers") return days.addDays(days.firstOfMonth(focused, 1), -1);
    return cell.day;
  }

  private _handleFocusAgain({ event }: NavigationParameters): void {
    if (isPress(event)) this._handleMousedown(event, this._getDate());
  }

  private _handleBorderReached({ event }: NavigationParameters): void {
    const step = stepOf(event);
    if (!step) return;
    const day = this._getDate();
    const date =
      step.unit === "page"
        ? days.withMonth(day, day.getUTCMonth() + step.direction)
        : days.addDays(day, step.direction * (step.unit === "row" ? days.DAYS_PER_WEEK : 1));
    this.fireFocus({ date, otherMonth: true });
  }

  private _handleMousedown(event: DomEvent, day: Date): void {
    this._selectDay(day);
    this._fireSelect();
    // A listener may have hidden the calendar.
    if (this.getIntervalSelection() && this.$().is(":visible")) {
      // The same press must not turn the page of a carousel.
      followPress({ begin() {} });
      this._bindMousemove(true);
    }
    keepPopupOpen(event);
  }

  onqelselect(event: ControlEvent): void {
    this._selectDay(this._getDate());
    this._fireSelect();
    consume(event);
  }

  onqelselectmodifiers(event: ControlEvent): void {
    this.onqelselect(event);
  }

  onqelpageupmodifiers(event: ControlEvent): void {
    this._stepYears(-1, event);
  }

  onqelpagedownmodifiers(event: ControlEvent): void {
    this._stepYears(1, event);
  }

  private _stepYears(direction: 1 | -1, event: ControlEvent): void {
    const day = this._getDate();
    const years = event.ctrlKey || event.metaKey ? 10 : 1;
    this.fireFocus({ date: days.withYear(day, day.getUTCFullYear() + direction * years), otherMonth: true });
    event.preventDefault();
  }

  // Dragging an interval

  /** Starts following a drag. With `fire` it tells the calendar, which then starts its other grids. */
  _bindMousemove(fire?: boolean): void {
    $(document).off("mousemove", this._mouseMoveProxy).on("mousemove", this._mouseMoveProxy);
    this._bMouseMove = true;
    this._bMoveChange = false;
    this._bDragElsewhere = !fire;
    if (fire) this.fireEvent("_bindMousemove");
  }

  _unbindMousemove(fire?: boolean): void {
    $(document).off("mousemove", this._mouseMoveProxy);
    this._bMouseMove = false;
    if (fire) this.fireEvent("_unbindMousemove");
  }

  private _handleMouseMove(event: DomEvent): void {
    if (!this.$().is(":visible")) this._unbindMousemove(true);
    const cell = cellAt(event.target);
    if (!cell?.day) return;

    if (!containsOrEquals(this.getDomRef(), cell.node)) {
      this._followDragElsewhere(cell.node, cell.day);
    } else if (cell.isOtherMonth) {
      this.fireFocus({ date: cell.day, otherMonth: true });
    } else if (this._bDragElsewhere || !days.isSameDay(cell.day, this._getDate())) {
      this._setDate(cell.day);
      this._selectDay(cell.day, true);
      this._bMoveChange = true;
      this._bDragElsewhere = false;
    }
  }

  private _followDragElsewhere(node: HTMLElement, day: Date): void {
    const isSameCalendar = node.closest(".qelUiCal") === this.getDomRef()?.closest(".qelUiCal");
    const span = isSameCalendar && this._getSingleSpan();
    if (span) this._updateSelection(...days.inOrder(span.start, day));
    this._bDragElsewhere = true;
  }

  onmouseup(event: ControlEvent): void {
    if (!this._bMouseMove) return;
    this._unbindMousemove(true);
    focus(this._aCells[this._indexOf(this._getDate())]?.node);
    if (!this._bMoveChange) return;

    this._selectDay(selectable(cellAt(event.target)?.day) ?? this._getDate());
    this._bMoveChange = false;
    this._fireSelect();
  }

  // Weekday names

  onThemeChanged(): void {
    if (this._bNoThemeChange) return;
    this._bNamesLengthChecked = this._bLongWeekDays = undefined;
    if (!this.getDomRef()) return;
    this._showWeekdayNames("abbreviated");
    this._checkNamesLength();
  }

  private _checkNamesLength(): void {
    if (this._bNamesLengthChecked) return;
    this._bLongWeekDays = !cellsOf(this, "qelUiCalWH").some(isTooNarrow);
    if (!this._bLongWeekDays) this._showWeekdayNames("narrow");
    this._bNamesLengthChecked = true;
  }

  private _showWeekdayNames(width: NameWidth): void {
    const names = this._getLocaleData().getDaysStandAlone(width);
    names.forEach((name, weekday) => this.$(`WH${weekday}`).text(name));
  }
}

/** Returns the day if a date range can hold it. The first week of the year 1 may begin with days that none can. */
function selectable(day: Date | undefined): Date | undefined {
  return day && days.isSupportedYear(day.getUTCFullYear()) ? day : undefined;
}
