import { log } from "../../kit/log";
import { daysInMonth, utcDay } from "../../platform/dates";
import { clamp } from "../../platform/numbers";
import { type FieldType, isNumeric, type PatternPart } from "./datePattern";
import { type DateSyntax, fieldsOf, namesDayByWeek } from "./dateWriter";
import { dayInWeek, weekOf } from "./weeks";

export interface DateReaderSyntax extends DateSyntax {
  aFormatArray: readonly PatternPart[];
  oRequiredParts: ReadonlySet<PatternPart["sType"]>;
}

/** The fields found in a text; months and quarters count from 0. */
interface Reading {
  year?: number;
  quarter?: number;
  week?: number;
  month?: number;
  day?: number;
  hours?: number;
  minutes?: number;
  seconds?: number;
  milliseconds?: number;
  /** What a day-period marker said. */
  afterNoon?: boolean;
  /** Whether the hour was 12 on the twelve-hour clock, which without a marker is noon. */
  twelve?: boolean;
  minutesEastOfUtc?: number;
}

type CalendarDay = Record<"year" | "month" | "day", number>;

type Outcome = "read" | "missing" | "outOfRange";

export interface DateReading {
  utc: boolean;
  /** Whether fields out of range are refused instead of carrying over. Only a text exactly in the pattern may do that. */
  strict: boolean;
  /** The date that the text replaces. It tells the century of a year with two digits. */
  known?: Date;
  /** Has the parts of the day that the text does not mention; `known` by default. */
  rest?: Date | null;
}

const BETWEEN_DAY_FIELDS = /\s*[-./,]\s*|\s+/y;
const BEFORE_TIME = /\s*,\s*|\s+|T/y;

/** Chinese names the field that ends. */
const BEHIND: Partial<Record<PatternPart["sType"], RegExp>> = {
  year: /\s*年\s*/y,
  month: /\s*月\s*/y,
  monthStandalone: /\s*月\s*/y,
};

/** What a user may type before a field, in place of the pattern's own text. */
const SEPARATORS: Partial<Record<FieldType, RegExp>> = {
  year: BETWEEN_DAY_FIELDS,
  weekYear: BETWEEN_DAY_FIELDS,
  month: BETWEEN_DAY_FIELDS,
  monthStandalone: BETWEEN_DAY_FIELDS,
  day: BETWEEN_DAY_FIELDS,
  hour0_23: BEFORE_TIME,
  hour1_24: BEFORE_TIME,
  hour0_11: BEFORE_TIME,
  hour1_12: BEFORE_TIME,
  minute: /[.:h](?=\d\d)/y,
  second: /[.:](?=\d\d)/y,
};

/** Replaces every kind of blank by the plain one. Mails and web pages write others before "PM", and patterns have them too. */
export const withPlainBlanks = (text: string): string => text.replace(/\s/g, " ");

/** Tells whether a character can be part of a text that `readDate` takes. */
export function isInDates(character: string, { aFormatArray: parts, ...names }: DateReaderSyntax): boolean {
  const isIn = (texts: readonly string[]) => texts.some((text) => text.includes(character));
  return parts.some((part) => {
    if (part.sType === "text") return part.sValue.includes(character);
    const isSeparator = [SEPARATORS[part.sType], BEHIND[part.sType]].some(
      (usual) => usual && matchesAt(usual, character),
    );
    if (isSeparator || (isNumericPart(part) ? /\d/.test(character) : !part.sType.startsWith("month"))) return true;
    return isIn([...names.aMonthsWide, ...names.aMonthsWideSt, ...names.aMonthsAbbrev, ...names.aMonthsAbbrevSt]);
  });
}

function matchesAt(sticky: RegExp, text: string, position = 0): boolean {
  sticky.lastIndex = position;
  return sticky.test(text);
}

/** Reads the whole text as a date by the pattern, or gives null. Its blanks are plain. */
export function readDate(text: string, syntax: DateReaderSyntax, options: DateReading): Date | null {
  const reader = new DateReader(text, syntax, options);
  const reading = reader.readAll();
  return reading && buildDate(reading, syntax, options, options.strict || !reader.isExact);
}

/** Walks once over a text, part by part. Each run of digits is one field, unless the pattern itself joins fields. */
class DateReader {
  /** Whether the text has the pattern's own separators. */
  isExact = true;
  private position = 0;
  private isOutOfRange = false;
  /** Whether the pattern asks for an hour of the twelve-hour clock, and the text has one beyond it. */
  private isOn24HourClock = false;
  /** Whether the time is written without separators: "730". */
  private isBareTime = false;
  private readonly reading: Reading = {};

  constructor(
    private readonly text: string,
    private readonly syntax: DateReaderSyntax,
    private readonly options: DateReading,
  ) {}

  readAll(): Reading | null {
    const { aFormatArray: parts, oRequiredParts: required } = this.syntax;
    for (const [index, part] of parts.entries()) {
      const next = parts.at(index + 1);
      if (part.sType === "text") {
        // A separator may be left out together with the optional field behind it: "10:05" for "HH:mm:ss".
        const isSkipped = this.skipSeparator(part.sValue, parts[index - 1]?.sType, next);
        if (!isSkipped && next && required.has(next.sType)) return null;
        if (this.isInsideNumber() && !this.isBareTime) return null;
      } else {
        const isJoined = [parts[index - 1], next].some((each) => each && isNumericPart(each));
        const outcome = this.readField(part.sType, part.iDigits, isJoined);
        if (outcome === "missing" && required.has(part.sType)) return null;
        this.isOutOfRange ||= outcome === "outOfRange";
      }
    }
    this.isOutOfRange ||= this.isOn24HourClock && this.reading.afterNoon !== undefined;
    if (this.isOutOfRange && (this.options.strict || !this.isExact)) return null;
    return this.position < this.text.length ? null : this.reading;
  }

  private skipSeparator(literal: string, former: PatternPart["sType"] | undefined, next?: PatternPart): boolean {
    if (this.skip(literal)) {
      if (next) this.position += /^\s*/.exec(this.text.slice(this.position))?.[0].length ?? 0;
      return true;
    }
    if (!next || next.sType === "text" || this.position === 0) return false;
    const isUsual = [former && BEHIND[former], SEPARATORS[next.sType]].some((usual) => usual && this.skipMatch(usual));
    this.isExact &&= !isUsual;
    return isUsual;
  }

  private skipMatch(sticky: RegExp): boolean {
    const isFound = matchesAt(sticky, this.text, this.position);
    if (isFound) this.position = sticky.lastIndex;
    return isFound;
  }

  private isInsideNumber(): boolean {
    return /^\d\d$/.test(this.text.slice(Math.max(this.position - 1, 0), this.position + 1));
  }

  private readField(type: FieldType, width: number, isJoined: boolean): Outcome {
    const { reading } = this;
    switch (type) {
      case "year":
      case "weekYear":
        return check((reading.year = this.year(width, isJoined)), Infinity);
      case "quarter":
      case "quarterStandalone":
        return check((reading.quarter = this.numberOrName(width, isJoined, "Quarters")), 3);
      case "month":
      case "monthStandalone":
        return check((reading.month = this.numberOrName(width, isJoined, "Months")), 11);
      case "weekInYear":
        return check((reading.week = this.number(width, isJoined)), 54);
      case "day":
        return check((reading.day = this.number(width, isJoined)), 31);
      case "hour0_23":
        return check((reading.hours = this.hour(isJoined)), 23);
      case "hour1_24":
        reading.hours = this.hour(isJoined);
        if (reading.hours === 24) reading.hours = 0;
        return check(reading.hours, 23);
      case "hour0_11":
      case "hour1_12":
        return this.readShortHour(type === "hour1_12", isJoined);
      case "minute":
        return check((reading.minutes = this.sixtieths(width, isJoined)), 59);
      case "second":
        return check((reading.seconds = this.sixtieths(width, isJoined)), 59);
      default:
        this.readOptionalField(type, width);
        return "read";
    }
  }

  /** Reads a field that has no range and that a text may lack. */
  private readOptionalField(type: FieldType, width: number): void {
    const { reading, syntax } = this;
    switch (type) {
      case "millisecond":
        reading.milliseconds = Number(this.digits(Math.max(width, 3)).padEnd(3, "0").slice(0, 3));
        break;
      case "amPmMarker":
        this.readDayPeriod(syntax.aDayPeriods);
        break;
      case "dayNameInWeek":
      case "dayNameInWeekStandalone":
        this.name("Days");
        break;
      case "dayNumberOfWeek":
        this.digits(width);
        break;
      case "timezoneGeneral":
        reading.minutesEastOfUtc = this.namedZone();
        break;
      case "timezoneISO8601":
        reading.minutesEastOfUtc = this.isoOffset();
        break;
      case "timezoneRFC822":
        reading.minutesEastOfUtc = this.offset("");
        break;
    }
  }

  /** Reads an hour of the twelve-hour clock, or of the other one if the text has no day period. */
  private readShortHour(hasTwelve: boolean, isJoined: boolean): Outcome {
    const hour = this.hour(isJoined);
    this.reading.twelve = hasTwelve && hour === 12;
    this.reading.hours = this.reading.twelve ? 0 : hour;
    this.isOn24HourClock = this.reading.hours !== undefined && this.reading.hours > 11;
    return check(this.reading.hours, 23);
  }

  /** Reads "PM", also as "p.m.". */
  private readDayPeriod(periods: readonly string[]): void {
    const index = periods.findIndex((word) =>
      [word, `${Array.from(word).join(".")}.`].some((form) => this.skipIgnoringCase(form)),
    );
    if (index >= 0) this.reading.afterNoon = index === 1;
  }

  private year(width: number, isJoined: boolean): number | undefined {
    const isLeading = this.position === 0;
    const digits = this.digits(isJoined && width > 1 ? width : 4);
    // "5-6-26" is no day of the year 5, whatever the language.
    const isTooShort = isJoined ? digits.length < width : width > 2 && isLeading && digits.length < 4;
    if (!digits || isTooShort || (width === 2 && digits.length === 3)) return undefined;
    // One digit, or three, are a slip, unless the year that they replace is as short.
    this.isOutOfRange ||= digits.length % 2 === 1 && Number(digits) !== this.knownYear();
    const year = digits.length <= 2 ? this.completeYear(Number(digits)) : Number(digits);
    // No calendar has a year 0.
    this.isOutOfRange ||= year === 0;
    return year;
  }

  private knownYear(): number | undefined {
    const { known, utc } = this.options;
    return utc ? known?.getUTCFullYear() : known?.getFullYear();
  }

  private completeYear(lastDigits: number): number {
    const knownYear = this.knownYear();
    return knownYear !== undefined && knownYear % 100 === lastDigits
      ? knownYear
      : nearestYearEndingIn(lastDigits, knownYear);
  }

  /** Reads a month or quarter, by number or name, and returns its index from 0. */
  private numberOrName(width: number, isJoined: boolean, kind: "Months" | "Quarters"): number | undefined {
    if (width > 2) return this.name(kind);
    const number = this.number(width, isJoined);
    return number === undefined ? undefined : number - 1;
  }

  /**
   * Reads a name in any of its forms, an abbreviation also without its dot. The wide ones are tried first, because they
   * begin with the abbreviated ones.
   */
  private name(kind: "Months" | "Quarters" | "Days"): number | undefined {
    for (const form of ["Wide", "WideSt", "Abbrev", "AbbrevSt"] as const) {
      const names = this.syntax[`a${kind}${form}`];
      const index = names.findIndex((name) => this.skip(name) || (name.endsWith(".") && this.skip(name.slice(0, -1))));
      if (index >= 0) return index;
    }
    return undefined;
  }

  private namedZone(): number | undefined {
    if (this.skip("GMT") || this.skip("UTC") || this.skip("UT")) return this.isoOffset();
    if (this.skip("Z")) return 0;
    log.error(
      `${this.text} cannot be parsed correcly by qel.ui.core.format.DateFormat: The given timezone is not supported!`,
    );
    return undefined;
  }

  private isoOffset(): number {
    return this.skip("Z") ? 0 : this.offset(":");
  }

  /** Reads "+0200" or "+02:00" by columns. Missing digits count as 0, which is how UTC itself is written. */
  private offset(separator: string): number {
    const twoDigitsAt = (index: number) => Number(leadingDigits(this.text.slice(index, index + 2)));
    const start = this.position;
    const minutesStart = start + 3 + separator.length;
    const minutes = twoDigitsAt(start + 1) * 60 + twoDigitsAt(minutesStart);
    this.position = minutesStart + 2;
    return this.text[start] === "+" ? minutes : -minutes;
  }

  /** Reads an hour. Without separators it has what the minutes and seconds leave of the digits: "730" is half past seven. */
  private hour(isJoined: boolean): number | undefined {
    const { length } = leadingDigits(this.text.slice(this.position));
    this.isBareTime = length > 2;
    this.isExact &&= !this.isBareTime || isJoined;
    if (length === 5) return undefined;
    const digits = this.digits(length === 3 ? 1 : 2);
    return digits ? Number(digits) : undefined;
  }

  /** Reads a number. Where fields are joined, only their exact width tells them apart. */
  private number(width: number, isJoined: boolean): number | undefined {
    const digits = this.digits(Math.max(width, 2));
    return digits && (!isJoined || digits.length >= width) ? Number(digits) : undefined;
  }

  /** Reads minutes or seconds. "7:3" may be a slip for half past seven. */
  private sixtieths(width: number, isJoined: boolean): number | undefined {
    const start = this.position;
    const value = this.number(width, isJoined);
    this.isOutOfRange ||= value !== undefined && this.position - start < width;
    return value;
  }

  private digits(limit: number): string {
    const digits = leadingDigits(this.text.slice(this.position, this.position + limit));
    this.position += digits.length;
    return digits;
  }

  private skip(literal: string): boolean {
    const found = this.text.startsWith(withPlainBlanks(literal), this.position);
    if (found) this.position += literal.length;
    return found;
  }

  private skipIgnoringCase(word: string): boolean {
    const found = this.text.slice(this.position, this.position + word.length);
    return found.toLowerCase() === word.toLowerCase() && this.skip(found);
  }
}

function isNumericPart(part: PatternPart): boolean {
  return part.sType !== "text" && isNumeric(part.sType, part.iDigits);
}

function check(value: number | undefined, maximum: number): Outcome {
  if (value === undefined) return "missing";
  return value < 0 || value > maximum ? "outOfRange" : "read";
}

function leadingDigits(text: string): string {
  return text.replace(/\D.*/s, "");
}

/**
 * Completes a two-digit year to one between 70 years back and 29 years ahead. Those 100 years shift, as far as this year
 * stays among them, to reach 20 years beyond a known one: next to 1949, "50" is 1950.
 */
function nearestYearEndingIn(lastDigits: number, knownYear?: number): number {
  const thisYear = new Date().getFullYear();
  let latest = thisYear + 29;
  if (knownYear !== undefined) {
    latest = clamp(clamp(latest, knownYear + 20, knownYear + 79), thisYear, thisYear + 99);
  }
  return latest - ((latest - lastDigits) % 100);
}

/**
 * Builds the date from its fields. Those out of range carry over, unless the reading is strict and that moves the day.
 */
function buildDate(reading: Reading, syntax: DateReaderSyntax, options: DateReading, strict: boolean): Date | null {
  const { utc } = options;
  const { minutes = 0, seconds = 0, milliseconds = 0 } = reading;
  const minutesEastOfUtc = isLocalTimeOfDay(reading, options) && !utc ? undefined : reading.minutesEastOfUtc;
  const zone = utc || minutesEastOfUtc !== undefined ? "UTC" : "";
  const calendarDay = namesDayByWeek(syntax.aFormatArray)
    ? dayByWeek(reading, syntax, options)
    : dayOf(reading, options);
  if (!calendarDay) return null;
  const { year, month, day } = calendarDay;
  const date = zone ? new Date(0) : new Date(1970, 0, 1);
  date[`set${zone}FullYear`](year || 1970, month, day || 1);
  date[`set${zone}Hours`](hoursOfDay(reading), minutes, seconds, milliseconds);
  if (strict && (date[`get${zone}Date`]() !== day || isSkippedHour(reading, date[`get${zone}Hours`]()))) return null;

  const instant = new Date(date.getTime() - (minutesEastOfUtc ?? 0) * 60_000);
  return Number.isNaN(instant.getTime()) ? null : instant;
}

/** Tells whether the clocks skip the hour of a text on its day. Where they skip midnight, the day begins at one. */
function isSkippedHour(reading: Reading, builtHour: number): boolean {
  const hour = hoursOfDay(reading);
  return hour !== builtHour && (hour !== 0 || !!reading.minutes);
}

/** Completes the day by what the text leaves as it was: next to 31 January, "Feb 2026" is the 28th. */
function dayOf(reading: Reading, { utc, known, rest = known }: DateReading): CalendarDay {
  const former = rest && !isTimeOfDay(reading) ? fieldsOf(rest, utc) : { year: 1970, month: 0, day: 1 };
  const { year = former.year, quarter = Math.floor(former.month / 3) } = reading;
  const { month = quarter * 3 + (former.month % 3) } = reading;
  return { year, month, day: reading.day ?? Math.min(former.day, daysInMonth(year, month)) };
}

/** Returns the day of the text's week that has the former weekday, or the first. */
function dayByWeek(
  reading: Reading,
  { oLocale, oLocaleData: data }: DateReaderSyntax,
  { utc, known, rest = known }: DateReading,
): CalendarDay | undefined {
  const locale = oLocale.toString();
  const fields = rest && fieldsOf(rest, utc);
  const former = fields ? utcDay(fields.year, fields.month, fields.day) : undefined;
  const { week, year = former && weekOf(former, locale, data).year } = reading;
  if (week === undefined || year === undefined) return undefined;
  const day = dayInWeek({ year, week }, former, locale, data);
  return day && { year: day.getUTCFullYear(), month: day.getUTCMonth(), day: day.getUTCDate() };
}

function isTimeOfDay({ year, quarter, month, day }: Reading): boolean {
  return [year, quarter, month, day].every((field) => field === undefined);
}

/** Whether a time without a date names the local zone, whose offset may have been another on 1 January 1970. */
function isLocalTimeOfDay(reading: Reading, { known }: DateReading): boolean {
  const thisYear = new Date().getFullYear();
  const moments = [known ?? new Date(), new Date(thisYear, 0), new Date(thisYear, 6)];
  return isTimeOfDay(reading) && moments.some((date) => -date.getTimezoneOffset() === reading.minutesEastOfUtc);
}

function hoursOfDay({ hours = 0, afterNoon, twelve }: Reading): number {
  return (afterNoon ?? twelve) && hours < 12 ? hours + 12 : hours;
}
