/*
 * Shows the date and time input by type and by state, and then with its wheels open for each of
 * the three types.
 */
import DateTimeInput from "../../../src/m/dateTimeInput/DateTimeInput";
import type { DateTimeInputType } from "../../../src/m/enums";
import { type GalleryPage, screen } from "../scenes";

const common = { width: "16rem", placeholder: "When?" };
/**
 * 12 September 2025, 14:05, as months count from 0. Both halves of the value are set, so it suits
 * all three types.
 */
const dateValue = new Date(2025, 8, 12, 14, 5);

const withWheels = (type: DateTimeInputType) =>
  screen(
    () => new DateTimeInput({ ...common, type, dateValue }),
    (input) => input.getFocusDomRef()?.click(),
  );

export default {
  Types: () => (["Date", "Time", "DateTime"] as const).map((type) => new DateTimeInput({ ...common, type, dateValue })),

  // The first input gets no value, so its placeholder can be seen.
  States: () => [
    new DateTimeInput(common),
    new DateTimeInput({ ...common, dateValue, valueState: "Warning" }),
    new DateTimeInput({ ...common, dateValue, editable: false }),
    new DateTimeInput({ ...common, dateValue, enabled: false }),
  ],

  "Picking a date": withWheels("Date"),
  "Picking a time": withWheels("Time"),
  "Picking both": withWheels("DateTime"),
} satisfies GalleryPage;
