import { declareClass, published } from "../../base/classes";
import DateType, { type DateConstraints, type DateTypeOptions } from "./Date";

/** Times of day. */
@published
export default class Time extends declareClass(DateType, "qel.ui.model.type.Time") {
  constructor(formatOptions?: DateTypeOptions, constraints?: DateConstraints) {
    super(formatOptions, constraints);
    this.sName = "Time";
  }

  protected override _createFormats(): void {
    this._createFormatsBy("getTimeInstance");
  }
}
