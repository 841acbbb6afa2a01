import DatePicker from "../../../src/m/datePicker/DatePicker";
import DateRangeSelection from "../../../src/m/datePicker/DateRangeSelection";
import { type GalleryPage, screen } from "../scenes";

const dateValue = new Date(2025, 2, 12);
const secondDateValue = new Date(2025, 2, 20);
const width = "18rem";

const openCalendar = (picker: DatePicker) => picker.getDomRef("icon")?.click();

export default {
  "Date picker": () => [
    new DatePicker({ width }),
    new DatePicker({ width, dateValue, displayFormat: "long" }),
    new DatePicker({ width, value: "31 February", valueState: "Error" }),
    new DatePicker({ width, dateValue, editable: false }),
    new DatePicker({ width, dateValue, enabled: false }),
    new DatePicker({ width, dateValue }).addStyleClass("qelUiSizeCompact"),
  ],

  "Range selection": () => [
    new DateRangeSelection({ width }),
    new DateRangeSelection({ width, displayFormat: "dd.MM.yyyy", delimiter: "", dateValue, secondDateValue }),
  ],

  "Picking a date": screen(() => new DatePicker({ width, dateValue }), openCalendar),
  "Picking a range": screen(() => new DateRangeSelection({ width, dateValue, secondDateValue }), openCalendar),
} satisfies GalleryPage;
