/*
 * Translates the constraint `displayFormat` into the `isDateOnly` flag that `DateTimeBase` works
 * with, and leaves formatting, parsing and validation to that class.
 */
import { declareClass, published } from "../../../base/classes";
import type { DateFormatOptions } from "../../../core/format/DateFormat";
import { type DisplayConstraints, warnIllegal } from "./constraints";
import DateTimeBase, { type DateTimeConstraints } from "./DateTimeBase";

const NAME = "qel.ui.model.odata.type.DateTime";

/** Edm.DateTime: a date and time in local time or, with the constraint `displayFormat` "Date", a date in UTC. */
@published
export default class DateTime extends declareClass(DateTimeBase, "qel.ui.model.odata.type.DateTime") {
  constructor(formatOptions?: DateFormatOptions, constraints?: DisplayConstraints) {
    super(formatOptions, constraints ? toBaseConstraints(constraints) : {});
  }

  override getName(): string {
    return NAME;
  }
}

/**
 * `{ displayFormat: "Date", nullable: false }` becomes `{ nullable: false, isDateOnly: true }`.
 * Any other defined `displayFormat` is passed to `warnIllegal` and left out of the result.
 */
function toBaseConstraints({ displayFormat, ...others }: DisplayConstraints): DateTimeConstraints {
  if (displayFormat === "Date") return { ...others, isDateOnly: true };
  if (displayFormat !== undefined) warnIllegal(NAME, "displayFormat", displayFormat);
  return others;
}
