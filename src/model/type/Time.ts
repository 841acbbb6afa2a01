import { declareClass, published } from "../../base/classes";
import { load } from "../../kit/load";
import DateType, { type DateConstraints, type DateTypeOptions } from "./Date";

/** Times of day. */
@published
export default class Time extends declareClass(DateType, "qel.ui.model.type.Time") {
  constructor(formatOptions?: DateTypeOptions, constraints?: DateConstraints) {
    super(formatOptions, constraints);
    this.sName = "Time";
  }

  protected override _createFormats(): void {
    const formats = load("qel/ui/core/format/DateFormat");
    const { source } = this.oFormatOptions;
    this.oOutputFormat = formats.getTimeInstance(this.oFormatOptions);
    this.oInputFormat = source && formats.getTimeInstance(source);
  }
}
