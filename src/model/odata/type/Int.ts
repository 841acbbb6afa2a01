/*
 * Parses, formats and checks integers that the model holds as numbers. A subclass supplies the
 * range and the name, and the shared number format both reads the user's text and writes the
 * limits into error messages. Parsing does not look at the range, so a value must also pass
 * `validateValue`.
 */
import { declareClass, published } from "../../../base/classes";
import type NumberFormat from "../../../core/format/NumberFormat";
import type { NumberFormatOptions } from "../../../core/format/NumberFormat";
import ParseException from "../../ParseException";
import { coreText } from "../../type/failures";
import type { ODataConstraints } from "./constraints";
import { createNumberFormat } from "./numberFormats";
import { ExactNumberType } from "./numberType";

export interface IntRange {
  minimum: number;
  maximum: number;
}

/** The base of the integer types that are small enough for the model to hold them as numbers. */
@published
export default abstract class Int extends declareClass(ExactNumberType, "qel.ui.model.odata.type.Int", {
  abstract: true,
}) {
  constructor(formatOptions?: NumberFormatOptions, constraints?: ODataConstraints) {
    super(formatOptions);
    this._storeConstraints(constraints);
  }

  /**
   * Both limits are themselves valid values.
   */
  abstract getRange(): IntRange;

  override validateValue(value: unknown): void {
    if (this._isAllowedNull(value)) return;
    // A numeric text such as "5" is refused too, as are NaN, the infinities and 1.5.
    if (typeof value !== "number" || !Number.isInteger(value)) throw this._invalid("EnterInt");

    const { minimum, maximum } = this.getRange();
    if (value < minimum) throw this._invalid("EnterIntMin", this._getFormat().format(minimum));
    if (value > maximum) throw this._invalid("EnterIntMax", this._getFormat().format(maximum));
  }

  protected override _fromText(text: string): number {
    // `Number` turns whatever the format returns into a number, so that one NaN test covers
    // unreadable text.
    const number = Number(this._getFormat().parse(text));
    if (Number.isNaN(number)) throw new ParseException(coreText("EnterInt"));
    return number;
  }

  protected override _fromNumber(number: number): number {
    // A fraction is kept here: 1.5 from a float source stays 1.5 until `validateValue` refuses it.
    return number;
  }

  protected override _createFormat(): NumberFormat {
    return createNumberFormat("Integer", this.oFormatOptions);
  }
}
