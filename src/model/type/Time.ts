import { declareClass, published } from "../../base/classes";
import { localDate } from "../../platform/dates";
import { joinDayAndTime } from "./fieldDates";
import DateType, { type DateConstraints, type DateTypeOptions } from "./Date";

/** Times of day. */
@published
export default class Time extends declareClass(DateType, "qel.ui.model.type.Time") {
  constructor(formatOptions?: DateTypeOptions, constraints?: DateConstraints) {
    super(formatOptions, constraints);
    this.sName = "Time";
  }

  /** Keeps the day of the present value. A first time has that of the epoch. */
  protected override _keepHidden(entered: Date, present?: Date): Date {
    const { UTC: utc } = this.oFormatOptions;
    return joinDayAndTime(present ?? (utc ? new Date(0) : localDate(1970, 0, 1)), entered, utc);
  }

  protected override _createFormats(): void {
    this._createFormatsBy("getTimeInstance");
  }
}
