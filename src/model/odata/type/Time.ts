/*
 * Converts between a duration text in the model and a time of day on the screen. Both directions
 * go through a `Date` on 1 January 1970 whose UTC fields carry the time, so the local time zone
 * cannot shift it. `readDuration` makes that date for formatting and validation, and
 * `writeDuration` turns a parsed one back into text.
 */
import { declareClass, published } from "../../../base/classes";
import type DateFormat from "../../../core/format/DateFormat";
import type { DateFormatOptions } from "../../../core/format/DateFormat";
import { load } from "../../../kit/load";
import { withDefaults } from "../../../kit/objects";
import FormatException from "../../FormatException";
import ParseException from "../../ParseException";
import { findDateBehind, localToUtc, utcToLocal } from "../../type/fieldDates";
import { coreText, unsupportedSource, unsupportedTarget } from "../../type/failures";
import ValidateException from "../../ValidateException";
import type { ODataConstraints } from "./constraints";
import ODataType from "./ODataType";

const DAY_IN_MS = 86_400_000;
/**
 * Days are accepted only if they are zero. The lookahead demands a digit after the T, so a bare
 * "PT" fails although each part is optional.
 */
const DURATION = /^P(?:0+D)?T(?=\d)(?:(\d+)H)?(?:(\d+)M)?(?:(\d+)(?:\.(\d+))?S)?$/;

/** Edm.Time: a time of day. The model holds it as services send it, as the duration since midnight: "PT13H20M05S". */
@published
export default class Time extends declareClass(ODataType, "qel.ui.model.odata.type.Time") {
  declare oFormatOptions: DateFormatOptions | undefined;
  oFormat?: DateFormat;

  constructor(formatOptions?: DateFormatOptions, constraints?: ODataConstraints) {
    super();
    this.oFormatOptions = formatOptions;
    this._storeConstraints(constraints);
  }

  override getName(): string {
    return "qel.ui.model.odata.type.Time";
  }

  override formatValue(value: string | null | undefined, targetType: string): string | null {
    if (value == null) return null;
    // Returned as it is, even if it is no valid duration.
    if (targetType === "any") return value;
    if (targetType !== "string") throw unsupportedTarget(this.getName(), targetType);

    const time = readDuration(value);
    if (!time) throw new FormatException(this._illegal(value));
    return this._getFormat().format(time, true);
  }

  override parseValue(text: string | null, sourceType: string): string | null {
    if (text === null || text === "") return null;
    if (sourceType !== "string") throw unsupportedSource(this.getName(), sourceType);

    // A date found behind the field takes precedence, and the text is then not parsed at all.
    const behind = findDateBehind(this);
    const time = behind ? localToUtc(behind) : this._getFormat()._parseEntry(text, true);
    if (!time) throw new ParseException(this._askForFormat());
    return writeDuration(time);
  }

  override validateValue(value: unknown): void {
    // An empty-handed `readDuration` covers wrong types, malformed texts and durations of a day or
    // more alike.
    if (this._isAllowedNull(value) || readDuration(value)) return;
    throw new ValidateException(value === null ? this._askForFormat() : this._illegal(value));
  }

  /** @internal */
  _toLocalDate(modelValue: unknown): Date | null {
    const time = readDuration(modelValue);
    return time ? utcToLocal(time) : null;
  }

  override _handleLocalizationChange(): void {
    // The next use builds a format for the new language.
    this.oFormat = undefined;
  }

  private _askForFormat(): string {
    // The sample passes through this type's own format, so the message shows the pattern the user
    // has to follow, such as "11:59:58 PM".
    return coreText("EnterTime", this.formatValue("PT23H59M58S", "string"));
  }

  private _getFormat(): DateFormat {
    return (this.oFormat ??= this._createFormat());
  }

  private _createFormat(): DateFormat {
    const options = withDefaults(this.oFormatOptions, { strictParsing: true });
    return load("qel/ui/core/format/DateFormat").getTimeInstance(options);
  }
}

/** Reads a duration as a date whose UTC fields show it; undefined unless it is a duration of less than a day. */
function readDuration(value: unknown): Date | undefined {
  const match = typeof value === "string" && DURATION.exec(value);
  if (!match) return undefined;
  const [, hours = 0, minutes = 0, seconds = 0, fraction = ""] = match;
  // Padding makes ".5" 500 milliseconds, and cutting makes ".0071234" 7; further digits are lost.
  const milliseconds = Number(fraction.padEnd(3, "0").slice(0, 3));
  const sinceMidnight = Date.UTC(1970, 0, 1, Number(hours), Number(minutes), Number(seconds), milliseconds);
  // The sum counts, not the single parts: "PT90M" is read as 01:30, while "PT24H" reaches
  // 86,400,000 and is refused. A number too large for a date gives NaN, which fails the comparison
  // as well.
  return sinceMidnight < DAY_IN_MS ? new Date(sinceMidnight) : undefined;
}

function writeDuration(time: Date): string {
  // The slice takes "13:20:05.000" from "1970-01-01T13:20:05.000Z". Milliseconds are written only
  // if they are not zero, and each part keeps its two digits: "PT13H20M05S".
  const [hours, minutes, seconds] = time.toISOString().slice(-13, -1).replace(".000", "").split(":");
  return `PT${hours}H${minutes}M${seconds}S`;
}
