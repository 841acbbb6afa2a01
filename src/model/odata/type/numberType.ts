import type NumberFormat from "../../../core/format/NumberFormat";
import type { NumberFormatOptions } from "../../../core/format/NumberFormat";
import ParseException from "../../ParseException";
import { coreText } from "../../type/failures";
import ValidateException from "../../ValidateException";
import { createNumberFormat } from "./numberFormats";
import ODataType from "./ODataType";

/** What the numeric types share: a number format that is built on first use. It has no name or metadata of its own. */
export abstract class NumberType extends ODataType {
  declare oFormatOptions: NumberFormatOptions | undefined;
  oFormat?: NumberFormat;

  constructor(formatOptions?: NumberFormatOptions) {
    super();
    this.oFormatOptions = formatOptions;
  }

  override _handleLocalizationChange(): void {
    this.oFormat = undefined;
  }

  protected abstract _createFormat(): NumberFormat;

  protected _getFormat(): NumberFormat {
    return (this.oFormat ??= this._createFormat());
  }

  /** A typed number in plain decimal notation, with all its digits. */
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
