/*
 * Handles 64-bit integers as decimal texts from the input field to the model, so that no step
 * rounds them. Range checks compare digits instead of numbers. Only the targets "int" and "float"
 * need a real number, and these are refused once a double could no longer tell neighbouring
 * integers apart.
 */
import { declareClass, published } from "../../../base/classes";
import type NumberFormat from "../../../core/format/NumberFormat";
import type { NumberFormatOptions } from "../../../core/format/NumberFormat";
import FormatException from "../../FormatException";
import { coreText } from "../../type/failures";
import ValidateException from "../../ValidateException";
import type { ODataConstraints } from "./constraints";
import { createNumberFormat, toModelText } from "./numberFormats";
import { ExactNumberType, type ModelNumber } from "./numberType";

/**
 * Kept as texts, since a double would round the maximum up to 9223372036854775808.
 */
const RANGE = { minimum: "-9223372036854775808", maximum: "9223372036854775807" };
const EXACT_AS_DOUBLE = { minimum: String(Number.MIN_SAFE_INTEGER), maximum: String(Number.MAX_SAFE_INTEGER) };
/** No zero can match in two places, or refusing a long run of them would take quadratic time. */
const SIGNIFICANT_DIGITS = /^(?=\d)0*([1-9]\d*)?$/;

/** Edm.Int64. The model holds a decimal text, because a number could not keep all 19 digits. */
@published
export default class Int64 extends declareClass(ExactNumberType, "qel.ui.model.odata.type.Int64") {
  constructor(formatOptions?: NumberFormatOptions, constraints?: ODataConstraints) {
    super(formatOptions);
    this._storeConstraints(constraints);
  }

  override getName(): string {
    return "qel.ui.model.odata.type.Int64";
  }

  override validateValue(value: unknown): void {
    if (this._isAllowedNull(value)) return;
    const complaint = typeof value === "string" ? this._checkRange(value, RANGE) : coreText("EnterInt");
    if (complaint) throw new ValidateException(complaint);
  }

  /**
   * Serves "float" directly and "int" through the inherited `_toInteger`. Formatting to a string
   * bypasses it, and so has no such limit.
   */
  protected override _toFloat(value: ModelNumber): number {
    const complaint = this._checkRange(String(value), EXACT_AS_DOUBLE);
    if (complaint) throw new FormatException(complaint);
    return Number(value);
  }

  protected override _fromText(text: string): string {
    return this._parseDigits(text, SIGNIFICANT_DIGITS, "EnterInt");
  }

  protected override _fromNumber(number: number): string {
    return toModelText("Integer", number);
  }

  protected override _createFormat(): NumberFormat {
    return createNumberFormat("Integer", this.oFormatOptions);
  }

  /** Returns an error message if the text is no integer within the range. */
  private _checkRange(text: string, range: typeof RANGE): string | undefined {
    const match = /^([+-]?)(\d+)$/.exec(text);
    if (!match) return coreText("EnterInt");

    const [, sign, digits] = match;
    // A plus sign, or none, selects the maximum. The sign is left out of the comparison, so a
    // negative number exceeds its limit when its digits are larger.
    const [limit, messageKey] = sign === "-" ? [range.minimum, "EnterIntMin"] : [range.maximum, "EnterIntMax"];
    const limitDigits = limit.replace("-", "");
    // Digits of equal length sort as texts just as they do as numbers; otherwise the longer one is
    // larger. For 9007199254740992 against 9007199254740991, both have 16 digits and the last one
    // decides.
    const exceeds = digits.length === limitDigits.length ? digits > limitDigits : digits.length > limitDigits.length;
    return exceeds ? coreText(messageKey, this._getFormat().format(limit)) : undefined;
  }
}
