import { declareClass, published } from "../../../base/classes";
import type NumberFormat from "../../../core/format/NumberFormat";
import type { NumberFormatOptions } from "../../../core/format/NumberFormat";
import ParseException from "../../ParseException";
import { unsupportedTarget } from "../../type/failures";
import ValidateException from "../../ValidateException";
import { createNumberFormat } from "./numberFormats";
import ODataType from "./ODataType";

/** Edm.Single, for display only. The model holds a text. */
@published
export default class Single extends declareClass(ODataType, "qel.ui.model.odata.type.Single") {
  declare oFormatOptions: NumberFormatOptions | undefined;
  oFormat?: NumberFormat;

  constructor(formatOptions?: NumberFormatOptions) {
    super();
    this.oFormatOptions = formatOptions;
  }

  override getName(): string {
    return "qel.ui.model.odata.type.Single";
  }

  override formatValue(value: string | null | undefined, targetType: string): string | number | null {
    if (value == null) return null;
    const number = Number.parseFloat(value);
    switch (targetType) {
      case "any":
        return value;
      case "string":
        return this._getFormat().format(number);
      case "int":
        return Math.trunc(number);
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
