import { declareClass, published } from "../../../base/classes";
import type NumberFormat from "../../../core/format/NumberFormat";
import type { NumberFormatOptions } from "../../../core/format/NumberFormat";
import ParseException from "../../ParseException";
import { coreText, unsupportedSource, unsupportedTarget } from "../../type/failures";
import type { ODataConstraints } from "./constraints";
import { createNumberFormat } from "./numberFormats";
import { NumberType } from "./numberType";

export interface IntRange {
  minimum: number;
  maximum: number;
}

/** The base of the integer types that are small enough for the model to hold them as numbers. */
@published
export default abstract class Int extends declareClass(NumberType, "qel.ui.model.odata.type.Int", { abstract: true }) {
  constructor(formatOptions?: NumberFormatOptions, constraints?: ODataConstraints) {
    super(formatOptions);
    this._storeConstraints(constraints?.nullable);
  }

  abstract getRange(): IntRange;

  override formatValue(value: number | null | undefined, targetType: string): string | number | null {
    if (value == null) return null;
    switch (targetType) {
      case "string":
        return this._getFormat().format(value);
      case "int":
      case "float":
      case "any":
        return value;
      default:
        throw unsupportedTarget(this.getName(), targetType);
    }
  }

  override parseValue(value: string | number | null, sourceType: string): number | null {
    if (value === null || value === "") return null;
    switch (sourceType) {
      case "string": {
        const number = Number(this._getFormat().parse(String(value)));
        if (Number.isNaN(number)) throw new ParseException(coreText("EnterInt"));
        return number;
      }
      case "int":
      case "float":
        return Number(value);
      default:
        throw unsupportedSource(this.getName(), sourceType);
    }
  }

  override validateValue(value: unknown): void {
    if (this._isAllowedNull(value)) return;
    if (typeof value !== "number" || !Number.isInteger(value)) throw this._invalid("EnterInt");

    const { minimum, maximum } = this.getRange();
    if (value < minimum) throw this._invalid("EnterIntMin", this._getFormat().format(minimum));
    if (value > maximum) throw this._invalid("EnterIntMax", this._getFormat().format(maximum));
  }

  protected override _createFormat(): NumberFormat {
    return createNumberFormat("Integer", this.oFormatOptions);
  }
}
