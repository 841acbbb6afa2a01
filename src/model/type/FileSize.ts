/*
 * Converts between a size in bytes and the text of a control, and checks sizes against limits. On
 * the way out, a model value is first reduced to a number of bytes and then passed to the shared
 * number formatting. On the way in, the shared parsing reads the control's value with the output
 * format and writes it in the source format if there is one. Both formats are built from the
 * current options in `_handleLocalizationChange`, which therefore has to run again whenever the
 * options change.
 */
import { declareClass, published } from "../../base/classes";
import type FileSizeFormat from "../../core/format/FileSizeFormat";
import type { FileSizeFormatOptions } from "../../core/format/FileSizeFormat";
import { load } from "../../kit/load";
import { withDefaults } from "../../kit/objects";
import FormatException from "../FormatException";
import SimpleType from "../SimpleType";
import { wrongFormat } from "./failures";
import { formatNumber, parseNumber, PLAIN_SIGNS, type WithSource } from "./numeric";
import { checkRange, type RangeConstraints, toNumber } from "./range";

type Options = WithSource<FileSizeFormatOptions>;

/** File sizes. The model holds a number of bytes or, with the format option `source`, a text such as "1.5 MB". */
@published
export default class FileSize extends declareClass(SimpleType, "qel.ui.model.type.FileSize") {
  declare oFormatOptions: Options;
  oOutputFormat!: FileSizeFormat;
  oInputFormat?: FileSizeFormat;

  constructor(formatOptions?: Options, constraints?: RangeConstraints<number | string>) {
    super(formatOptions, constraints);
    this.sName = "FileSize";
  }

  override formatValue(value: unknown, internalType: string): string | number | null {
    // Null is returned before the target type is looked at, so an unsupported type raises an error
    // only for an actual value.
    return value == null ? null : formatNumber(this, this._bytesToFormat(value), internalType);
  }

  override parseValue(value: string | number | null | undefined, internalType: string): string | number | null {
    return value == null ? null : parseNumber(this, value, internalType);
  }

  /**
   * Checks a size against the constraints. A text without a source format throws a plain error, which no event reports.
   */
  override validateValue(value: number | string | null): void {
    // Without constraints nothing is read, so a text passes here even if there is no source format
    // to read it with.
    if (!this.oConstraints) return;
    // Limits are read like the value, so "1 KiB" is compared as 1024 and a value of "1.1 KB", 1100
    // bytes, exceeds it. The message shows the limit as a number of bytes, not as the text given.
    checkRange(this.sName, this._bytesToCompare(value, ""), this.oConstraints, (constraint, name) => {
      const bytes = this._bytesToCompare(constraint, `Compare value (${name}) `);
      return { value: bytes, shown: bytes };
    });
  }

  override setFormatOptions(formatOptions: Options): void {
    super.setFormatOptions(formatOptions);
    // This must follow the super call, because the formats are built from the options that the
    // call stores.
    this._handleLocalizationChange();
  }

  override _handleLocalizationChange(): void {
    const formats = load("qel/ui/core/format/FileSizeFormat");
    const { source } = this.oFormatOptions;
    this.oOutputFormat = formats.getInstance(this.oFormatOptions);
    this.oInputFormat = source && formats.getInstance(withDefaults(source, PLAIN_SIGNS));
  }

  private _bytesToFormat(value: unknown): number {
    if (typeof value === "number") return value;
    const failure = `Cannot format file size: ${value}`;
    if (typeof value !== "string") throw new FormatException(`${failure} has wrong type: ${typeof value}`);
    // A text can only be understood through the source format; guessing its notation from the
    // output format would make the result depend on the locale.
    if (!this.oInputFormat) throw new FormatException(`${failure} of type string without input/source formatter`);

    const bytes = this.oInputFormat.parse(value);
    if (Number.isNaN(bytes)) throw wrongFormat("file size", value);
    return bytes;
  }

  private _bytesToCompare(value: unknown, label: string): number {
    // Null and undefined become NaN here, so an empty value violates neither limit.
    if (typeof value !== "string") return toNumber(value);
    if (this.oInputFormat) return this.oInputFormat.parse(value);
    throw new Error(
      `No Validation possible: ${label}'${value}' is of type string but not input/source format specified.`,
    );
  }
}
