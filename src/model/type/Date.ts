import { declareClass, published } from "../../base/classes";
import type DateFormat from "../../core/format/DateFormat";
import type { DateFormatOptions } from "../../core/format/DateFormat";
import { load } from "../../kit/load";
import { isEmptyObject } from "../../kit/objects";
import { isDateObject } from "../../platform/dates";
import FormatException from "../FormatException";
import ParseException from "../ParseException";
import SimpleType from "../SimpleType";
import { findDateBehind, keepHiddenTime, localToUtc, utcToLocal } from "./fieldDates";
import { coreText, unsupportedSource, unsupportedTarget, wrongFormat } from "./failures";
import { checkRange, type RangeConstraints, toNumber } from "./range";

export interface DateTypeOptions extends DateFormatOptions {
  /** The format in which the model holds the date as a text. The pattern "timestamp" means milliseconds since 1970. */
  source?: DateFormatOptions;
}

export type DateConstraints = RangeConstraints<ModelDate>;

type ModelDate = Date | number | string;

type DateFormatFactory = "getInstance" | "getDateTimeInstance" | "getTimeInstance";

/** Dates. The model holds a date or, with the format option `source`, a text or a timestamp. */
@published
export default class DateType extends declareClass(SimpleType, "qel.ui.model.type.Date") {
  declare oFormatOptions: DateTypeOptions;
  oOutputFormat!: DateFormat;
  oInputFormat?: DateFormat;

  constructor(formatOptions?: DateTypeOptions, constraints?: DateConstraints) {
    super(formatOptions, constraints);
    this.sName = "Date";
  }

  override formatValue(value: ModelDate | null | undefined, internalType: string): string {
    const primitiveType = this.getPrimitiveType(internalType);
    if (primitiveType !== "string" && primitiveType !== "any") throw unsupportedTarget("Date", internalType);
    if (value == null || value === "") return "";

    const date = this._holdsTimestamps() ? dateOfTimestamp(value) : this._readSourceText(value);
    if (!date || typeof date !== "object") throw wrongFormat("date", value);
    return this.oOutputFormat.format(date);
  }

  /**
   * Reads a date, and refuses one that does not exist unless the format options say otherwise. The model's value
   * `present` tells the century of a year with two digits, and what the text does not show, such as the time of day.
   */
  override parseValue(text: string, internalType: string, present?: unknown): ModelDate | null {
    if (this.getPrimitiveType(internalType) !== "string") throw unsupportedSource("Date", internalType);
    if (text === "") return null;

    const known = this._dateOf(present);
    const { UTC: utc, strictParsing: strict = true } = this.oFormatOptions;
    const behind = findDateBehind(this);
    const entered = behind ? this._fromLocalDate(behind) : this.oOutputFormat._parseEntry(text, utc, strict, known);
    if (!entered) throw new ParseException(coreText(`${this.sName}.Invalid`));
    const date = this._keepHidden(entered, known);
    if (this._holdsTimestamps()) return date.getTime();
    return this.oInputFormat ? String(this.oInputFormat.format(date)) : date;
  }

  /** Checks a date against the constraints. Null, from an emptied field, always passes. */
  override validateValue(value: ModelDate | null): void {
    checkRange(this.sName, toNumber(this._readSourceText(value)), this.oConstraints, (constraint) => {
      const limit = this._readSourceText(constraint);
      return { value: toNumber(limit), shown: limit instanceof Date ? this.oOutputFormat.format(limit) : limit };
    });
  }

  /** Returns the pattern that the control's text follows: the given one, or that of the style in the current locale. */
  getOutputPattern(): string {
    return this.oOutputFormat.oFormatOptions.pattern;
  }

  /** @internal */
  _toLocalDate(modelValue: unknown): Date | null {
    const date = this._dateOf(modelValue);
    if (!date) return null;
    return this.oFormatOptions.UTC ? utcToLocal(date) : new Date(date);
  }

  private _fromLocalDate(date: Date): Date {
    return this.oFormatOptions.UTC ? localToUtc(date) : new Date(date);
  }

  /** Returns an entered date with what the field does not show of the one that the model has so far. @internal */
  protected _keepHidden(entered: Date, present?: Date): Date {
    return keepHiddenTime(entered, present, this.oOutputFormat);
  }

  protected override _createFormats(): void {
    const { source } = this.oFormatOptions;
    this._createFormatsBy("getInstance", source && isEmptyObject(source) ? { pattern: "yyyy-MM-dd" } : source);
  }

  /** @internal */
  protected _createFormatsBy(factory: DateFormatFactory, source = this.oFormatOptions.source): void {
    const formats = load("qel/ui/core/format/DateFormat");
    this.oOutputFormat = formats[factory](this.oFormatOptions);
    this.oInputFormat = source && formats[factory](source);
  }

  private _holdsTimestamps(): boolean {
    return this.oFormatOptions.source?.pattern === "timestamp";
  }

  private _dateOf(modelValue: unknown): Date | undefined {
    const date = this._holdsTimestamps() ? new Date(Number(modelValue ?? NaN)) : this._readSourceText(modelValue);
    return isDateObject(date) && !Number.isNaN(date.getTime()) ? date : undefined;
  }

  /** Reads a value with the source format, if the model holds texts; any other value stays as it is. */
  private _readSourceText<Value>(value: Value): Value | Date | null {
    if (!this.oInputFormat || this._holdsTimestamps() || value == null) return value;
    return this.oInputFormat.parse(String(value));
  }
}

function dateOfTimestamp(value: ModelDate): Date {
  const date = new Date(Math.trunc(Number(value)));
  if (Number.isNaN(date.getTime())) throw new FormatException(`Cannot format date: ${value} is not a valid Timestamp`);
  return date;
}
