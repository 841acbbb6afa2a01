/*
 * Handles date-and-time values entirely through the inherited conversions and checks; only the
 * format factory and the name that selects the error messages differ from those of the base type.
 */
import { declareClass, published } from "../../base/classes";
import DateType, { type DateConstraints, type DateTypeOptions } from "./Date";

/** Dates with a time of day. */
@published
export default class DateTime extends declareClass(DateType, "qel.ui.model.type.DateTime") {
  constructor(formatOptions?: DateTypeOptions, constraints?: DateConstraints) {
    super(formatOptions, constraints);
    this.sName = "DateTime";
  }

  protected override _createFormats(): void {
    // Without a second argument the `source` option is used as given, so an empty one does not
    // become "yyyy-MM-dd" as it does in the base type.
    this._createFormatsBy("getDateTimeInstance");
  }
}
