/*
 * Writes a month as a grid: an optional header, a row of weekday names and a row for each week.
 * `render` writes the frame and hands over to `renderMonth`, which leaves the day cells to
 * `renderDays`. What the cells have in common is collected once in a `Page` and passed to
 * `renderDay`. The cells refer to the hidden texts, weekday headers and week numbers by id, so an
 * id and the references to it must change together.
 */
import { writeTooltip } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import { libraryText } from "../shared/texts";
import CalendarUtils from "./CalendarUtils";
import { DAY_CLASS, KEY_ATTRIBUTE, OTHER_MONTH_CLASS } from "./dayCells";
import { DAYS_PER_WEEK, isSameDay, isSameMonth, weeksOfMonth } from "./days";
import type Month from "./Month";
import { Selection, SELECTION_CLASSES, type Span, type SpecialSpan } from "./selection";

/** What all cells of one rendering share. */
interface Page {
  month: Month;
  /**
   * Any day of the month on show will do. It decides which cells count as days of another month.
   */
  shownDay: Date;
  /**
   * Held as a UTC day, because `isSameDay` compares exact times.
   */
  today: Date;
  selected: Span[];
  special: SpecialSpan[];
}

const MonthRenderer = {
  render(rm: RenderWriter, month: Month): void {
    const id = month.getId();
    rm.write("<div").writeControlData(month).addClass("qelUiCalMonthView").writeClasses();
    writeTooltip(rm, month);
    rm.writeAccessibilityState(month, {
      role: "grid",
      readonly: true,
      multiselectable: !month.getSingleSelection() || month.getIntervalSelection(),
      labelledby: { value: month.getShowHeader() ? `${id}-Descr ${id}-Head` : `${id}-Descr`, append: true },
    });
    rm.write(`><span id="${id}-Descr" style="display: none;">`).writeEscaped(libraryText("CALENDAR_DIALOG"));
    rm.write("</span>");
    this.renderMonth(rm, month, month._getDate());
    rm.write("</div>");
  },

  renderMonth(rm: RenderWriter, month: Month, day: Date): void {
    const id = month.getId();
    if (month.getShowHeader()) {
      const name = month._getLocaleData().getMonthsStandAlone("wide")[day.getUTCMonth()];
      rm.write(`<div id="${id}-Head" class="qelUiCalMonthHead">`).writeEscaped(name).write("</div>");
    }
    // This hidden text has no place in the visible grid. The day cells and week numbers name it in
    // `describedby`.
    rm.write(`<div id="${id}-CW" style="display: none;"`).writeAccessibilityState({ role: "columnheader" });
    rm.write(">").writeEscaped(libraryText("CALENDAR_WEEK")).write("</div>");
    renderWeekdays(rm, month);
    rm.write(`<div id="${id}-days" class="qelUiCalDays">`);
    this.renderDays(rm, month, day);
    rm.write("</div>");
  },

  renderDays(rm: RenderWriter, month: Month, day: Date): void {
    const data = month._getLocaleData();
    const page: Page = {
      month,
      shownDay: day,
      today: CalendarUtils._createUTCDate(new Date()),
      selected: month._getSelectedSpans(),
      special: month._getSpecialSpans(),
    };
    // The rows are whole weeks, so days of the neighbouring months fill the gaps. With Monday
    // first, March 2015 begins on a Sunday: the lead is (0 - 1 + 7) % 7 = 6, the first row starts
    // on 23 February, and there are six rows.
    for (const week of weeksOfMonth(day, data.getFirstDayOfWeek())) {
      // The row takes its number from its first day, as seen from the year on show. A week at the
      // turn of the year can therefore have two numbers: in en-US the week of 31 December 2014 is
      // 53 in 2014 and 1 in 2015.
      const weekNumber = CalendarUtils.calculateWeekNumber(week[0], day.getUTCFullYear(), month._getLocale(), data);
      rm.write("<div").writeAccessibilityState({ role: "row" }).write(">");
      for (const each of week) renderDay(rm, page, each, weekNumber);
      rm.write("</div>");
    }
  },
};

function renderWeekdays(rm: RenderWriter, month: Month): void {
  const data = month._getLocaleData();
  const names = data.getDaysStandAlone(month._bLongWeekDays || !month._bNamesLengthChecked ? "abbreviated" : "narrow");
  rm.write("<div").writeAccessibilityState({ role: "row" }).write(">");
  for (let column = 0; column < DAYS_PER_WEEK; column++) {
    // Columns start at the locale's first weekday, while names and ids go by weekday number with
    // Sunday as 0. With Monday first, column 6 gives (6 + 1) % 7 = 0.
    const weekday = (column + data.getFirstDayOfWeek()) % DAYS_PER_WEEK;
    rm.write(`<div id="${month.getId()}-WH${weekday}"`);
    rm.addClass("qelUiCalWH").addClass(column === 0 && "qelUiCalFirstWDay");
    rm.writeClasses().writeAccessibilityState({ role: "columnheader", label: data.getDaysStandAlone("wide")[weekday] });
    rm.write(">").writeEscaped(names[weekday]).write("</div>");
  }
  rm.write("</div>");
}

function renderDay(rm: RenderWriter, page: Page, day: Date, weekNumber: number): void {
  const { month } = page;
  const id = month.getId();
  const data = month._getLocaleData();
  // The same key ends the cell's id and fills the attribute from which `readCell` gets the day
  // back, so its form of eight digits must stay.
  const key = month._oFormatYyyymmdd.format(day, true);
  const weekday = day.getUTCDay();
  const startsWeek = weekday === data.getFirstDayOfWeek();
  const isOtherMonth = !isSameMonth(day, page.shownDay);
  const isToday = isSameDay(day, page.today);
  const selection = month._checkDateSelected(day, page.selected);
  const special = month._getDateType(day, page.special);

  // The tabindex of -1 lets a script focus the cell but keeps it out of the tab order.
  rm.write(`<div id="${id}-${key}" tabindex="-1"`).writeAttribute(KEY_ATTRIBUTE, key);
  rm.addClass(DAY_CLASS).addClass(`qelUiCalWDay${weekday}`);
  rm.addClass(startsWeek && "qelUiCalFirstWDay");
  rm.addClass(isOtherMonth && OTHER_MONTH_CLASS);
  rm.addClass(isToday && "qelUiCalDayToday");
  rm.addClass(isWeekend(weekday, data.getWeekendStart(), data.getWeekendEnd()) && "qelUiCalDayWeekEnd");
  // The class is put together from the type's name, so a style sheet needs one class for each
  // type.
  rm.addClass(special?.type && DAY_CLASS + special.type);
  for (const name of SELECTION_CLASSES[selection]) rm.addClass(name);
  rm.writeClasses();
  if (special?.tooltip) rm.writeAttributeEscaped("title", special.tooltip);
  // Every cell of a row refers to the row's week number, although only the first cell contains it.
  rm.writeAccessibilityState({
    role: "gridcell",
    selected: selection !== Selection.None,
    disabled: isOtherMonth || null,
    describedby: `${id}-CW ${id}-WNum-${weekNumber} ${id}-WH${weekday}`,
    label: (isToday ? `${data.getRelativeDay(0)} ` : "") + month._getFormatLong().format(day, true),
  });

  rm.write(`><span class="qelUiCalDayNum">${day.getUTCDate()}</span>`);
  // The number sits inside the day's cell, and `cellAt` leaves it out when it looks for the day
  // under the mouse.
  if (startsWeek) renderWeekNumber(rm, id, weekNumber);
  rm.write("</div>");
}

function renderWeekNumber(rm: RenderWriter, gridId: string, weekNumber: number): void {
  rm.write(`<span id="${gridId}-WNum-${weekNumber}" class="qelUiCalWeekNum"`);
  rm.writeAccessibilityState({ role: "rowheader", describedby: `${gridId}-CW` }).write(`>${weekNumber}</span>`);
}

/** Tells whether a weekday is in the weekend, which may run over the end of the week. */
function isWeekend(weekday: number, start: number, end: number): boolean {
  // A weekend from 5 to 6 is a plain range. One from 6 to 0 wraps: 6 passes the first test, 0
  // passes the second, and 1 passes neither.
  return start <= end ? weekday >= start && weekday <= end : weekday >= start || weekday <= end;
}

export default MonthRenderer;
