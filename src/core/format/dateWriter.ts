/*
 * Turns a date into text by mapping the parts of a pattern and joining the results. The date is
 * first split into calendar and clock fields, in UTC or local time, then given its week if the
 * pattern has one, and last passed to the writer that a table holds for the type of each field.
 * The week comes before the writers because it may replace the year that they write. The date
 * reader uses the same fields and the same rule for when a week names the day, so both directions
 * agree.
 */
import { utcDay } from "../../platform/dates";
import type Locale from "../Locale";
import type LocaleData from "../LocaleData";
import type { DateNames, FieldType, PatternPart } from "./datePattern";
import { type Week, weekOf } from "./weeks";

/** A date that may know its week number and the names of its time zone, which a plain date does not. */
export interface AnnotatedDate extends Date {
  /**
   * A date with this method supplies its own week number, which wins over the computed one, and
   * keeps its calendar year in `writeDate`.
   */
  getWeek?(): number;
  getTimezoneShort?(): string;
  getTimezoneLong?(): string;
}

/** What a pattern needs to be written or read. */
export interface DateSyntax extends DateNames {
  oLocale: Locale;
  oLocaleData: LocaleData;
}

/** A date as a clock and a calendar in one time zone show it. */
interface DateFields {
  date: AnnotatedDate;
  year: number;
  month: number;
  day: number;
  weekday: number;
  hours: number;
  minutes: number;
  seconds: number;
  milliseconds: number;
  minutesEastOfUtc: number;
  /**
   * Set by `writeDate`, and just for patterns with a week; `fieldsOf` leaves it out.
   */
  week?: Week;
}

type FieldWriter = (fields: DateFields, width: number, syntax: DateSyntax) => string;

const WRITERS: Partial<Record<FieldType, FieldWriter>> = {
  era: () => "AD",
  year: writeYear,
  weekYear: writeYear,
  quarter: ({ month }, width, names) =>
    numberOrName(Math.floor(month / 3), width, names.aQuartersAbbrev, names.aQuartersWide),
  quarterStandalone: ({ month }, width, names) =>
    numberOrName(Math.floor(month / 3), width, names.aQuartersAbbrevSt, names.aQuartersWideSt),
  month: ({ month }, width, names) => numberOrName(month, width, names.aMonthsAbbrev, names.aMonthsWide),
  monthStandalone: ({ month }, width, names) => numberOrName(month, width, names.aMonthsAbbrevSt, names.aMonthsWideSt),
  weekInYear: ({ date, week }, width) => zeroFill(date.getWeek?.() ?? week?.week ?? 0, width),
  day: ({ day }, width) => zeroFill(day, width),
  dayNameInWeek: ({ weekday }, width, names) => (width < 4 ? names.aDaysAbbrev : names.aDaysWide)[weekday],
  dayNameInWeekStandalone: ({ weekday }, width, names) =>
    (width < 4 ? names.aDaysAbbrevSt : names.aDaysWideSt)[weekday],
  dayNumberOfWeek: ({ weekday }) => String(weekday || 7),
  amPmMarker: ({ hours }, _width, names) => names.aDayPeriods[hours < 12 ? 0 : 1],
  hour0_23: ({ hours }, width) => zeroFill(hours, width),
  hour1_24: ({ hours }, width) => zeroFill(hours || 24, width),
  hour0_11: ({ hours }, width) => zeroFill(hours % 12, width),
  // Hours 0 and 12 both leave 0, which this clock writes as 12; 13 becomes 1.
  hour1_12: ({ hours }, width) => zeroFill(hours % 12 || 12, width),
  minute: ({ minutes }, width) => zeroFill(minutes, width),
  second: ({ seconds }, width) => zeroFill(seconds, width),
  // Zeros in front keep the place value and zeros behind fill the rest of the width: 7 with width
  // 5 becomes "00700".
  millisecond: ({ milliseconds }, width) => zeroFill(milliseconds, Math.min(width, 3)).padEnd(width, "0"),
  timezoneGeneral: writeZoneName,
  timezoneRFC822: (fields) => writeOffset(fields, ""),
  timezoneISO8601: writeIsoOffset,
};

export function writeDate(
  date: AnnotatedDate,
  utc: boolean,
  parts: readonly PatternPart[],
  syntax: DateSyntax,
): string {
  const fields = fieldsOf(date, utc);
  if (parts.some(({ sType }) => sType === "weekInYear")) {
    // The fields are already in the chosen zone, so the week belongs to the day that is written,
    // not to the UTC day of a local date.
    const day = utcDay(fields.year, fields.month, fields.day);
    fields.week = weekOf(day, syntax.oLocale.toString(), syntax.oLocaleData);
    // Under ISO weeks, 1 January 2027 is in week 53 of 2026, so 2026 is written.
    if (namesDayByWeek(parts) && !date.getWeek) fields.year = fields.week.year;
  }
  return parts
    .map((part) => (part.sType === "text" ? part.sValue : (WRITERS[part.sType]?.(fields, part.iDigits, syntax) ?? "")))
    .join("");
}

/** Returns whether a pattern has a week in place of a month. Its year is then that of the week: 1 January may be in week 53. */
export function namesDayByWeek(parts: readonly PatternPart[]): boolean {
  const types = new Set(parts.map(({ sType }) => sType));
  return types.has("weekInYear") && !types.has("month") && !types.has("monthStandalone");
}

/**
 * The offset changes sign because `getTimezoneOffset` counts west as positive: -120 becomes 120
 * east. A fraction of a minute is dropped.
 */
export function fieldsOf(date: Date, utc: boolean): DateFields {
  return {
    date,
    year: utc ? date.getUTCFullYear() : date.getFullYear(),
    month: utc ? date.getUTCMonth() : date.getMonth(),
    day: utc ? date.getUTCDate() : date.getDate(),
    weekday: utc ? date.getUTCDay() : date.getDay(),
    hours: utc ? date.getUTCHours() : date.getHours(),
    minutes: utc ? date.getUTCMinutes() : date.getMinutes(),
    seconds: utc ? date.getUTCSeconds() : date.getSeconds(),
    milliseconds: date.getMilliseconds(),
    minutesEastOfUtc: utc ? 0 : -Math.trunc(date.getTimezoneOffset()),
  };
}

function writeYear({ year }: DateFields, width: number): string {
  if (width === 2) return zeroFill(year, 2).slice(-2);
  // Written short, an early year would be read back as one of this century.
  return zeroFill(year, width === 1 && year < 100 ? 4 : width);
}

function numberOrName(index: number, width: number, abbreviated: readonly string[], wide: readonly string[]): string {
  if (width <= 2) return zeroFill(index + 1, width);
  return (width === 3 ? abbreviated : wide)[index];
}

/**
 * Tries the long name from width 4, then the short one, then an offset such as "GMT+02:00". An
 * empty name falls through like an absent one.
 */
function writeZoneName(fields: DateFields, width: number): string {
  const { date } = fields;
  return (width >= 4 && date.getTimezoneLong?.()) || date.getTimezoneShort?.() || `GMT${writeIsoOffset(fields)}`;
}

function writeIsoOffset(fields: DateFields): string {
  return writeOffset(fields, ":") || "Z";
}

function writeOffset({ minutesEastOfUtc }: DateFields, separator: string): string {
  if (minutesEastOfUtc === 0) return "";
  const sign = minutesEastOfUtc < 0 ? "-" : "+";
  // Split without its sign, -210 gives 3 and 30; rounded down as a negative, it would give 4
  // hours.
  const minutes = Math.abs(minutesEastOfUtc);
  return sign + zeroFill(Math.floor(minutes / 60), 2) + separator + zeroFill(minutes % 60, 2);
}

function zeroFill(value: number, width: number): string {
  return String(value).padStart(width, "0");
}
