import { declareClass, type Optional, published, typed } from "../../base/classes";
import Element from "../../core/Element";
import { checkCalendarDate } from "../calendar/days";

/** A day or an interval in a calendar. It keeps the local dates that it is given, and ignores their time of day. */
@published
export default class DateRange extends declareClass(Element, "qel.ui.unified.DateRange", {
  library: "qel.ui.unified",
  properties: {
    /** The single day, or the first day of the interval. */
    startDate: { type: typed<Date>("object"), group: "Misc" },
    /** The last day of the interval; none for a single day. */
    endDate: { type: typed<Date>("object"), group: "Misc" },
  },
}) {
  override setStartDate(date: Optional<Date>): this {
    if (date) checkCalendarDate(date, this);
    return super.setStartDate(date);
  }

  override setEndDate(date: Optional<Date>): this {
    if (date) checkCalendarDate(date, this);
    return super.setEndDate(date);
  }
}
