import Calendar from "../../../src/unified/dates/Calendar";
import CalendarLegend from "../../../src/unified/dates/CalendarLegend";
import CalendarLegendItem from "../../../src/unified/dates/CalendarLegendItem";
import DateRange from "../../../src/unified/dates/DateRange";
import DateTypeRange from "../../../src/unified/dates/DateTypeRange";
import { CalendarDayType } from "../../../src/unified/enums";
import { type GalleryPage, screen } from "../scenes";

const DAY_TYPES = ["Holiday", "Trip", "Deadline", "Birthday", "Course", "Remote", "On call", "Release", "Fair", "Away"];

/** Counted from the start of this month, so that today is in view. */
const day = (number: number) => new Date(new Date().getFullYear(), new Date().getMonth(), number);

const specialDates = () =>
  Object.values(CalendarDayType).map(
    (type, index) => new DateTypeRange({ type, startDate: day(3 + 8 * index), tooltip: DAY_TYPES[index] }),
  );

const withPicker = (button: string) =>
  screen(
    () => new Calendar(),
    (calendar) => calendar._oHeader.getDomRef(button)?.click(),
  );

export default {
  "A day, several days, compact": () => [
    new Calendar({ selectedDates: [new DateRange({ startDate: day(12) })] }),
    new Calendar({
      singleSelection: false,
      selectedDates: [3, 4, 17].map((number) => new DateRange({ startDate: day(number) })),
      specialDates: specialDates(),
    }),
    new Calendar().addStyleClass("qelUiSizeCompact"),
  ],

  "An interval across three months, with a legend": () => [
    new Calendar({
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
