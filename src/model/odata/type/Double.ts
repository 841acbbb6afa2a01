/*
 * Shows a double in plain notation or with an exponent, depending on its magnitude; parsing and
 * validation are refused by the base class.
 */
import { declareClass, published } from "../../../base/classes";
import type NumberFormat from "../../../core/format/NumberFormat";
import { type ModelNumber, ReadOnlyFloatType } from "./numberType";

/** Edm.Double, for display only. The model holds a text. Very large and very small values are shown with an exponent. */
@published
export default class Double extends declareClass(ReadOnlyFloatType, "qel.ui.model.odata.type.Double") {
  override getName(): string {
    return "qel.ui.model.odata.type.Double";
  }

  protected override _toText(value: ModelNumber): string {
    const number = this._toFloat(value);
    return needsExponent(number) ? exponentForm(number, this._getFormat()) : super._toText(value);
  }
}

/**
 * Zero and NaN fail both tests and stay in plain notation. So does 0.0001, because the lower bound
 * itself is excluded, while 1e15 already gets an exponent.
 */
function needsExponent(number: number): boolean {
  const magnitude = Math.abs(number);
  return magnitude >= 1e15 || (magnitude > 0 && magnitude < 1e-4);
}

function exponentForm(number: number, { oFormatOptions: symbols }: NumberFormat): string {
  return number
    .toExponential()
    .replace("e", "\u00a0E")
    .replace(".", symbols.decimalSeparator)
    .replace("+", symbols.plusSign)
    .replace("-", symbols.minusSign);
}
