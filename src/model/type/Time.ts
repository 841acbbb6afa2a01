import { declareClass, published } from "../../base/classes";
import { localDate } from "../../platform/dates";
import DateType, { type DateConstraints, type DateTypeOptions } from "./Date";

/** Times of day. */
@published
export default class Time extends declareClass(DateType, "qel.ui.model.type.Time") {
  constructor(formatOptions?: DateTypeOptions, constraints?: DateConstraints) {
    super(formatOptions, constraints);
    this.sName = "Time";
  }

  /** Keeps the day of the present value. A first time has that of the epoch, as a typed one does. */
  protected override _fromLocalDate(date: Date, present?: Date): Date {
    const time = [date.getHours(), date.getMinutes(), date.getSeconds(), date.getMilliseconds()];
    return super._fromLocalDate(present ? date : localDate(1970, 0, 1, ...time));
  }

  protected override _createFormats(): void {
    this._createFormatsBy("getTimeInstance");
  }
}
