/*
 * Leaves formatting, parsing and validation to `DateTimeBase`, and adds only a name and a choice
 * of constraints.
 */
import { declareClass, published } from "../../../base/classes";
import type { DateFormatOptions } from "../../../core/format/DateFormat";
import type { ODataConstraints } from "./constraints";
import DateTimeBase from "./DateTimeBase";

/** Edm.DateTimeOffset: a point in time, shown in local time. */
@published
export default class DateTimeOffset extends declareClass(DateTimeBase, "qel.ui.model.odata.type.DateTimeOffset") {
  constructor(formatOptions?: DateFormatOptions, constraints?: ODataConstraints) {
    // Only `nullable` is passed on, so anything else in `constraints` is dropped before the base
    // sees it.
    super(formatOptions, { nullable: constraints?.nullable });
  }

  override getName(): string {
    return "qel.ui.model.odata.type.DateTimeOffset";
  }
}
