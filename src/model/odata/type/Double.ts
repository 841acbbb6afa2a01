import { declareClass, published } from "../../../base/classes";
import type NumberFormat from "../../../core/format/NumberFormat";
import type { NumberFormatOptions } from "../../../core/format/NumberFormat";
import ParseException from "../../ParseException";
import { unsupportedTarget } from "../../type/failures";
import ValidateException from "../../ValidateException";
import { createNumberFormat } from "./numberFormats";
import ODataType from "./ODataType";

/** Edm.Double, for display only. The model holds a text. Very large and very small values are shown with an exponent. */
@published
export default class Double extends declareClass(ODataType, "qel.ui.model.odata.type.Double") {
  declare oFormatOptions: NumberFormatOptions | undefined;
  oFormat?: NumberFormat;

  constructor(formatOptions?: NumberFormatOptions) {
    super();
    this.oFormatOptions = formatOptions;
  }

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

  override parseValue(_value: unknown, _sourceType: string): never {
    throw new ParseException(this._readOnly());
  }

  override validateValue(_value: unknown): never {
    throw new ValidateException(this._readOnly());
  }

  override _handleLocalizationChange(): void {
    this.oFormat = undefined;
  }

  private _getFormat(): NumberFormat {
    return (this.oFormat ??= createNumberFormat("Float", this.oFormatOptions));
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
