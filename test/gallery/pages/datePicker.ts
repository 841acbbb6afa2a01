/*
 * Shows date pickers and range selections with labels, both closed in their various states and
 * opened by a click on the icon. Dates are fixed, so the scenes look the same on any day.
 */
import type Control from "../../../src/core/Control";
import DatePicker from "../../../src/m/datePicker/DatePicker";
import DateRangeSelection from "../../../src/m/datePicker/DateRangeSelection";
import Label from "../../../src/m/text/Label";
import type { GalleryPage, Screen } from "../scenes";

/**
 * Months count from 0, so this is 12 March 2025; the range ends on the 20th.
 */
const dateValue = new Date(2025, 2, 12);
const secondDateValue = new Date(2025, 2, 20);
const width = "18rem";

/**
 * Turns each entry into a label and its picker, in that order, in one flat list. Keys become the
 * label texts, so they must be unique within a scene.
 */
const labelled = (pickers: Record<string, DatePicker>): Control[] =>
  Object.entries(pickers).flatMap(([text, picker]) => [new Label({ text, labelFor: picker, width: "100%" }), picker]);

const opened = (create: () => DatePicker): Screen => ({
  build: () => labelled({ When: create() }),
  // With a single entry the list is label, then picker, so the first place is skipped.
  act: ([, picker]) => picker.getDomRef("icon")?.click(),
});

export default {
  "Date picker": () =>
    labelled({
      Empty: new DatePicker({ width }),
      "Long format": new DatePicker({ width, dateValue, displayFormat: "long" }),
      Rejected: new DatePicker({ width, value: "31 February", valueState: "Error" }),
      "Read-only": new DatePicker({ width, dateValue, editable: false }),
      Disabled: new DatePicker({ width, dateValue, enabled: false }),
      Compact: new DatePicker({ width, dateValue }).addStyleClass("qelUiSizeCompact"),
    }),

  "Range selection": () =>
    labelled({
      Empty: new DateRangeSelection({ width }),
      "The locale's delimiter": new DateRangeSelection({ width, delimiter: "", dateValue, secondDateValue }),
    }),

  "Picking a date": opened(() => new DatePicker({ width, dateValue })),
  "Picking a range": opened(() => new DateRangeSelection({ width, dateValue, secondDateValue })),
} satisfies GalleryPage;
