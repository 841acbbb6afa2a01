import type NumberFormat from "../../../core/format/NumberFormat";
import type { NumberFormatOptions } from "../../../core/format/NumberFormat";
import ParseException from "../../ParseException";
import { coreText, unsupportedSource, unsupportedTarget } from "../../type/failures";
import ValidateException from "../../ValidateException";
import { createNumberFormat } from "./numberFormats";
import ODataType from "./ODataType";

/** A number as a model holds it: as a text wherever a double might lose digits. */
export type ModelNumber = string | number;

/**
 * What the numeric types share: their target types, and a number format that is built on first use. Like the two
 * classes below, it has no name or metadata of its own.
 */
abstract class NumberType extends ODataType {
  declare oFormatOptions: NumberFormatOptions | undefined;
  oFormat?: NumberFormat;

  constructor(formatOptions?: NumberFormatOptions) {
    super();
    this.oFormatOptions = formatOptions;
  }

  override formatValue(value: ModelNumber | null | undefined, targetType: string): string | number | null {
    if (value == null) return null;
    switch (targetType) {
      case "any":
        return value;
      case "string":
        return this._toText(value);
      case "int":
        return this._toInteger(value);
      case "float":
        return this._toFloat(value);
      default:
        throw unsupportedTarget(this.getName(), targetType);
    }
  }

  override _handleLocalizationChange(): void {
    this.oFormat = undefined;
  }

  /** @internal */
  protected abstract _createFormat(): NumberFormat;

  /** @internal */
  protected _getFormat(): NumberFormat {
    return (this.oFormat ??= this._createFormat());
  }

  /** @internal */
  protected _toText(value: ModelNumber): string {
    return this._getFormat().format(value);
  }

  /** @internal */
  protected _toInteger(value: ModelNumber): number {
    return Math.floor(this._toFloat(value));
  }

  /** @internal */
  protected _toFloat(value: ModelNumber): number {
    return typeof value === "number" ? value : Number.parseFloat(value);
  }
}

/** The integers and decimals, which a user can enter. */
export abstract class ExactNumberType extends NumberType {
  override parseValue(value: string | number | null, sourceType: string): ModelNumber | null {
    if (value === null || value === "") return null;
    switch (sourceType) {
      case "string":
        return this._fromText(String(value));
      case "int":
      case "float":
        return this._fromNumber(Number(value));
      default:
        throw unsupportedSource(this.getName(), sourceType);
    }
  }

  /** @internal */
  protected abstract _fromText(text: string): ModelNumber;

  /** @internal */
  protected abstract _fromNumber(number: number): ModelNumber;

  /** Turns what the user typed into plain decimal notation, with all its digits. @internal */
  protected _parseDigits(text: string, pattern: RegExp, messageKey: string): string {
    const digits = ODataType.normalizeNumber(this.oFormatOptions, this._getFormat(), text, pattern);
    if (digits === undefined) throw new ParseException(coreText(messageKey));
    return digits;
  }
}

/** The binary floating-point types, which are for display only. */
export abstract class ReadOnlyFloatType extends NumberType {
  override parseValue(_value: unknown, _sourceType: string): never {
    throw new ParseException(this._readOnly());
  }

  override validateValue(_value: unknown): never {
    throw new ValidateException(this._readOnly());
  }

  protected override _createFormat(): NumberFormat {
    return createNumberFormat("Float", this.oFormatOptions);
  }

  private _readOnly(): string {
    return `Unsupported operation: data type ${this.getName()} is read-only.`;
  }
}
