import { declareClass, published } from "../../../base/classes";
import type NumberFormat from "../../../core/format/NumberFormat";
import { unsupportedTarget } from "../../type/failures";
import { ReadOnlyFloatType } from "./numberType";

/** Edm.Double, for display only. The model holds a text. Very large and very small values are shown with an exponent. */
@published
export default class Double extends declareClass(ReadOnlyFloatType, "qel.ui.model.odata.type.Double") {
  override getName(): string {
    return "qel.ui.model.odata.type.Double";
  }

  override formatValue(value: string | null | undefined, targetType: string): string | number | null {
    if (value == null) return null;
    const number = Number.parseFloat(value);
    switch (targetType) {
      case "any":
        return value;
      case "string":
        return needsExponent(number) ? exponentForm(number, this._getFormat()) : this._getFormat().format(value);
      case "int":
        return Math.floor(number);
      case "float":
        return number;
      default:
        throw unsupportedTarget(this.getName(), targetType);
    }
  }
}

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
