/*
 * Converts between model dates and text, and validates dates, through one format object that is
 * built on first use and kept. `isDateOnly` decides how that format is made, and the format's UTC
 * option in turn decides how dates are shifted between local time and UTC. Parsing needs the
 * present model value to keep what the text doesn't show, and it ends at midnight UTC for a date
 * without time.
 */
import { declareClass, published } from "../../../base/classes";
import type DateFormat from "../../../core/format/DateFormat";
import type { DateFormatOptions } from "../../../core/format/DateFormat";
import { load } from "../../../kit/load";
import { withDefaults } from "../../../kit/objects";
import FormatException from "../../FormatException";
import ParseException from "../../ParseException";
import { findDateBehind, keepHiddenTime, localToUtc, utcToLocal } from "../../type/fieldDates";
import { coreText, unsupportedSource, unsupportedTarget } from "../../type/failures";
import ValidateException from "../../ValidateException";
import ODataType from "./ODataType";

export interface DateTimeConstraints {
  /** Only the date counts, and the model holds it as midnight in UTC, where no time zone can shift it. */
  isDateOnly?: boolean;
  nullable?: boolean | string;
}

/** The base of the types whose model value is a date. They parse strictly unless the format options say otherwise. */
@published
export default abstract class DateTimeBase extends declareClass(ODataType, "qel.ui.model.odata.type.DateTimeBase", {
  abstract: true,
}) {
  declare oFormatOptions: DateFormatOptions | undefined;
  /**
   * Undefined until `_getFormat` first needs it, and again after each localization change.
   */
  oFormat?: DateFormat;

  constructor(formatOptions?: DateFormatOptions, constraints?: DateTimeConstraints) {
    super();
    this.oFormatOptions = formatOptions;
    this._storeConstraints(constraints, { isDateOnly: constraints?.isDateOnly || undefined });
  }

  override formatValue(value: Date | null | undefined, targetType: string): Date | string | null {
    if (value == null) return null;
    if (targetType === "any") return value;
    if (targetType !== "string") throw unsupportedTarget(this.getName(), targetType);
    if (!isValidDate(value)) throw new FormatException(this._illegal(value));
    return this._getFormat().format(value);
  }

  override parseValue(text: string | null, sourceType: string, present?: unknown): Date | null {
    if (text === null || text === "") return null;
    if (sourceType !== "string") throw unsupportedSource(this.getName(), sourceType);

    const behind = findDateBehind(this);
    const known = isValidDate(present) ? present : undefined;
    const format = this._getFormat();
    // A date from `findDateBehind` takes precedence over the text. It counts as local time, so it
    // is shifted when the format works in UTC.
    const entered = behind ? this._fromLocalDate(behind) : format._parseEntry(text, undefined, undefined, known);
    if (!entered) throw new ParseException(this._askForFormat());
    if (!this.oConstraints?.isDateOnly) return keepHiddenTime(entered, known, format);
    // This changes `entered` in place. For a date behind the field it is not that date itself,
    // because `_fromLocalDate` hands over a new one.
    entered.setUTCHours(0, 0, 0, 0);
    return entered;
  }

  override validateValue(value: unknown): void {
    if (this._isAllowedNull(value) || isValidDate(value)) return;
    throw new ValidateException(value === null ? this._askForFormat() : this._illegal(value));
  }

  /** @internal */
  _toLocalDate(modelValue: unknown): Date | null {
    if (!isValidDate(modelValue)) return null;
    // Without a shift the date is still copied, so that changing the result can't alter the
    // model's value.
    return this._isInUtc() ? utcToLocal(modelValue) : new Date(modelValue);
  }

  private _fromLocalDate(date: Date): Date {
    return this._isInUtc() ? localToUtc(date) : new Date(date);
  }

  private _isInUtc(): boolean {
    // Asks the format and not `this.oFormatOptions`, because `_createFormat` adds UTC for a date
    // without time.
    return this._getFormat().oFormatOptions.UTC ?? false;
  }

  override _handleLocalizationChange(): void {
    this.oFormat = undefined;
  }

  /**
   * Returns the message that asks for the right format. Its example is the end of this year, in which no two fields can
   * be confused.
   */
  private _askForFormat(): string {
    const example = new Date(Date.UTC(new Date().getFullYear(), 11, 31, 23, 59, 58));
    const messageKey = this.oConstraints?.isDateOnly ? "EnterDate" : "EnterDateTime";
    return coreText(messageKey, this._getFormat().format(example, true));
  }

  private _getFormat(): DateFormat {
    return (this.oFormat ??= this._createFormat());
  }

  private _createFormat(): DateFormat {
    const formats = load("qel/ui/core/format/DateFormat");
    const options = withDefaults(this.oFormatOptions, { strictParsing: true });
    return this.oConstraints?.isDateOnly
      ? formats.getDateInstance({ ...options, UTC: true })
      : formats.getDateTimeInstance(options);
  }
}

function isValidDate(value: unknown): value is Date {
  // An invalid `Date` is still an instance of `Date`; only its time, NaN, gives it away.
  return value instanceof Date && !Number.isNaN(value.getTime());
}
