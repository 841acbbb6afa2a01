/*
 * Shows calendars for March 2025 with various kinds of selection, marked days, a legend and open
 * pickers. The calendars come from one helper that fixes the month and the day marked as today, so
 * the pictures don't depend on the date they are taken.
 */
import type { SettingsOf } from "../../../src/base/classes";
import Calendar from "../../../src/unified/dates/Calendar";
import CalendarLegend from "../../../src/unified/dates/CalendarLegend";
import CalendarLegendItem from "../../../src/unified/dates/CalendarLegendItem";
import DateRange from "../../../src/unified/dates/DateRange";
import DateTypeRange from "../../../src/unified/dates/DateTypeRange";
import { CalendarDayType } from "../../../src/unified/enums";
import { type GalleryPage, screen } from "../scenes";

/**
 * Paired with the day types by position: these are the tooltips of the special dates and the texts
 * of the legend, so the order matters in both.
 */
const DAY_TYPES = ["Holiday", "Trip", "Deadline", "Birthday", "Course", "Remote", "On call", "Release", "Fair", "Away"];

/**
 * Months count from 0, so 2 is March. Numbers past 31 run on into April: day(39) is 8 April.
 */
const day = (number: number) => new Date(2025, 2, number);

/** The page is the same whenever it is shown, so one day of its month stands in for today. */
function inMarch(settings: SettingsOf<"qel.ui.unified.Calendar"> = {}): Calendar {
  const calendar = new Calendar(settings).focusDate(day(1));
  const markToday = () => calendar.$().find('[data-qel-day="20250320"]').addClass("qelUiCalDayToday");
  // The class is put on after each rendering, because newly written markup would not have it.
  calendar.addDelegate({ onAfterRendering: markToday });
  return calendar;
}

/**
 * Spreads the types eight days apart: index 0 falls on 3 March, index 1 on 11 March, and index 4
 * on day 35, which is 4 April.
 */
const specialDates = () =>
  Object.values(CalendarDayType).map(
    (type, index) => new DateTypeRange({ type, startDate: day(3 + 8 * index), tooltip: DAY_TYPES[index] }),
  );

/**
 * Clicks a button of the calendar's header once the scene is shown, which needs the header to be
 * in the page; without the element nothing is clicked.
 */
const withPicker = (button: string) => screen(inMarch, (calendar) => calendar._oHeader.getDomRef(button)?.click());

export default {
  "A day, several days, compact": () => [
    inMarch({ selectedDates: [new DateRange({ startDate: day(12) })] }),
    inMarch({
      singleSelection: false,
      selectedDates: [3, 4, 17].map((number) => new DateRange({ startDate: day(number) })),
      specialDates: specialDates(),
    }),
    inMarch().addStyleClass("qelUiSizeCompact"),
  ],

  "An interval across three months, with a legend": () => [
    inMarch({
      months: 3,
      intervalSelection: true,
      selectedDates: [new DateRange({ startDate: day(24), endDate: day(39) })],
      specialDates: specialDates(),
    }),
    new CalendarLegend({ items: DAY_TYPES.map((text) => new CalendarLegendItem({ text })) }),
  ],

  "Month picker": withPicker("B1"),
  "Year picker": withPicker("B2"),
} satisfies GalleryPage;
