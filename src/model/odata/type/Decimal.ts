import { declareClass, published } from "../../../base/classes";
import type NumberFormat from "../../../core/format/NumberFormat";
import type { NumberFormatOptions } from "../../../core/format/NumberFormat";
import { refuseDecimalsBeyond } from "../../type/numeric";
import { type DecimalConstraints, readCount, type StoredConstraints, warnIllegal } from "./constraints";
import { createNumberFormat, toModelText } from "./numberFormats";
import { ExactNumberType } from "./numberType";

const VARIABLE_SCALE = Infinity;
/** No zero can match in two places, or refusing a long run of them would take quadratic time. */
const SIGNIFICANT_DIGITS = /^(?=\.?\d)0*([1-9]\d*)?(?:\.(\d*[1-9])?0*)?$/;
const MODEL_TEXT = /^[+-]?(\d+)(?:\.(\d+))?$/;

/** Edm.Decimal, limited by `precision` and `scale`. The model holds a decimal text, so that no digit is lost. */
@published
export default class Decimal extends declareClass(ExactNumberType, "qel.ui.model.odata.type.Decimal") {
  constructor(formatOptions?: NumberFormatOptions, constraints?: DecimalConstraints) {
    super(formatOptions);
    this._storeConstraints(constraints, readDigitLimits(this.getName(), constraints ?? {}));
  }

  override getName(): string {
    return "qel.ui.model.odata.type.Decimal";
  }

  override validateValue(value: unknown): void {
    if (this._isAllowedNull(value)) return;
    const match = typeof value === "string" && MODEL_TEXT.exec(value);
    if (!match) throw this._invalid("EnterNumber");

    const [, integer, fraction = ""] = match;
    const { precision = Infinity, scale = 0 } = this.oConstraints ?? {};
    if (scale === VARIABLE_SCALE) {
      if (integer.length + fraction.length > precision) throw this._invalid("EnterNumberPrecision", precision);
      return;
    }

    const integerTooLong = integer.length > precision - scale;
    if (fraction.length > scale) {
      if (scale === 0) throw this._invalid("EnterInt");
      if (integerTooLong) throw this._invalid("EnterNumberIntegerFraction", precision - scale, scale);
      throw this._invalid("EnterNumberFraction", scale);
    }
    if (integerTooLong) throw this._invalid("EnterNumberInteger", precision - scale);
  }

  protected override _fromText(text: string): string {
    const digits = this._parseDigits(text, SIGNIFICANT_DIGITS, "EnterNumber");
    const limit = this._getFormat()._findExceededDecimals(text);
    const [, fraction = ""] = digits.split(".");
    // Validation tells more about a longer fraction. Here, only its zeros are in doubt: "2,000" may be a group.
    if (limit !== undefined && fraction.length <= limit) refuseDecimalsBeyond(limit);
    return digits;
  }

  protected override _fromNumber(number: number): string {
    return toModelText("Float", number);
  }

  protected override _createFormat(): NumberFormat {
    const scale = this.oConstraints?.scale ?? 0;
    return createNumberFormat("Float", this.oFormatOptions, {
      maxIntegerDigits: Infinity,
      ...(scale !== VARIABLE_SCALE && { minFractionDigits: scale, maxFractionDigits: scale }),
    });
  }
}

/** Reads `precision` and `scale`. A limit that has its default (unlimited, and 0) is left unset. */
function readDigitLimits(typeName: string, given: DecimalConstraints): StoredConstraints {
  const scale = given.scale === "variable" ? VARIABLE_SCALE : readCount(typeName, "scale", given.scale, 0) || undefined;
  const precision = readCount(typeName, "precision", given.precision, 1) ?? Infinity;
  if (precision === Infinity) return { scale };
  if (!scale || scale === VARIABLE_SCALE || scale < precision) return { precision, scale };

  warnIllegal(typeName, "scale", `must be less than precision (precision=${given.precision}, scale=${given.scale})`);
  return { precision, scale: VARIABLE_SCALE };
}
