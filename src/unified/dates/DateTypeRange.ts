import { declareClass, published } from "../../base/classes";
import DateRange from "./DateRange";

/** Days that a calendar marks with the colour of a type, and with the range's tooltip. */
@published
export default class DateTypeRange extends declareClass(DateRange, "qel.ui.unified.DateTypeRange", {
  library: "qel.ui.unified",
  properties: {
    type: { type: "qel.ui.unified.CalendarDayType", group: "Appearance" },
  },
}) {}
