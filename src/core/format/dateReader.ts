import { log } from "../../kit/log";
import type { DateNames, FieldType, PatternPart } from "./datePattern";

export interface DateSyntax extends DateNames {
  aFormatArray: readonly PatternPart[];
  oRequiredParts: ReadonlySet<PatternPart["sType"]>;
}

/** The fields found in a text; months count from 0. */
interface Reading {
  year?: number;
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

type Outcome = "read" | "missing" | "outOfRange";

/** Reads the whole text as a date by the pattern, or gives null. */
export function readDate(text: string, syntax: DateSyntax, utc: boolean, strict: boolean): Date | null {
  const reading = new DateReader(text, syntax).readAll(strict);
  return reading && buildDate(reading, utc, strict);
}

/** Walks once over a text, part by part. */
class DateReader {
  private position = 0;
  private readonly reading: Reading = {};

  constructor(
    private readonly text: string,
    private readonly syntax: DateSyntax,
  ) {}

  readAll(strict: boolean): Reading | null {
    const { aFormatArray: parts, oRequiredParts: required } = this.syntax;
    for (const [index, part] of parts.entries()) {
      if (part.sType === "text") {
        // A separator may be left out together with the optional field behind it: "10:05" for "HH:mm:ss".
        const next = parts.at(index + 1);
        if (!this.skip(part.sValue) && next && required.has(next.sType)) return null;
      } else {
        const outcome = this.readField(part.sType, part.iDigits);
        if (outcome === "missing" && required.has(part.sType)) return null;
        if (outcome === "outOfRange" && strict) return null;
      }
    }
    return this.position < this.text.length ? null : this.reading;
  }

  private readField(type: FieldType, width: number): Outcome {
    const { reading } = this;
    switch (type) {
      case "year":
      case "weekYear":
        return check((reading.year = this.year(width)), Infinity);
      case "quarter":
      case "quarterStandalone":
        return check(this.numberOrName(width, "Quarters"), 3);
      case "month":
      case "monthStandalone":
        return check((reading.month = this.numberOrName(width, "Months")), 11);
      case "day":
        return check((reading.day = this.number(width)), 31);
      case "hour0_23":
        return check((reading.hours = this.number(width)), 23);
      case "hour0_11":
        return check((reading.hours = this.number(width)), 11);
      case "hour1_24":
        return this.readHourFromOne(width, 24);
      case "hour1_12":
        return this.readHourFromOne(width, 12);
      case "minute":
        return check((reading.minutes = this.number(width)), 59);
      case "second":
        return check((reading.seconds = this.number(width)), 59);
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

  private readHourFromOne(width: number, last: 12 | 24): Outcome {
    const hour = this.number(width);
    this.reading.twelve = last === 12 && hour === 12;
    this.reading.hours = hour === last ? 0 : hour;
    return check(this.reading.hours, last - 1);
  }

  private readDayPeriod([beforeNoon, afterNoon]: readonly string[]): void {
    if (this.skip(beforeNoon)) this.reading.afterNoon = false;
    else if (this.skip(afterNoon)) this.reading.afterNoon = true;
  }

  private year(width: number): number | undefined {
    const digits = this.digits(width === 1 ? 4 : width);
    if (!digits) return undefined;
    return digits.length <= 2 ? nearestYearEndingIn(Number(digits)) : Number(digits);
  }

  /** Reads a month or quarter, by number or name, and returns its index from 0. */
  private numberOrName(width: number, kind: "Months" | "Quarters"): number | undefined {
    if (width > 2) return this.name(kind);
    const number = this.number(width);
    return number === undefined ? undefined : number - 1;
  }

  /** Reads a name in any of its forms. The wide ones are tried first, because they begin with the abbreviated ones. */
  private name(kind: "Months" | "Quarters" | "Days"): number | undefined {
    for (const form of ["Wide", "WideSt", "Abbrev", "AbbrevSt"] as const) {
      const index = this.syntax[`a${kind}${form}`].findIndex((name) => this.skip(name));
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

  private number(width: number): number | undefined {
    const digits = this.digits(Math.max(width, 2));
    return digits ? Number(digits) : undefined;
  }

  private digits(limit: number): string {
    const digits = leadingDigits(this.text.slice(this.position, this.position + limit));
    this.position += digits.length;
    return digits;
  }

  private skip(literal: string): boolean {
    const found = this.text.startsWith(literal, this.position);
    if (found) this.position += literal.length;
    return found;
  }
}

function check(value: number | undefined, maximum: number): Outcome {
  if (value === undefined) return "missing";
  return value < 0 || value > maximum ? "outOfRange" : "read";
}

function leadingDigits(text: string): string {
  return text.replace(/\D.*/s, "");
}

/** Completes a two-digit year to one between 70 years back and 29 years ahead. */
function nearestYearEndingIn(lastDigits: number): number {
  const latest = new Date().getFullYear() + 29;
  return latest - ((latest - lastDigits) % 100);
}

/**
 * Builds the date from its fields. Those out of range carry over, unless the reading is strict and that moves the day.
 */
function buildDate(reading: Reading, utc: boolean, strict: boolean): Date | null {
  const { year, month = 0, day = 1, minutes = 0, seconds = 0, milliseconds = 0, minutesEastOfUtc } = reading;
  const zone = utc || minutesEastOfUtc !== undefined ? "UTC" : "";
  const date = zone ? new Date(0) : new Date(1970, 0, 1);
  date[`set${zone}FullYear`](year || 1970, month, day || 1);
  date[`set${zone}Hours`](hoursOfDay(reading), minutes, seconds, milliseconds);
  if (strict && date[`get${zone}Date`]() !== day) return null;

  const instant = new Date(date.getTime() - (minutesEastOfUtc ?? 0) * 60_000);
  return Number.isNaN(instant.getTime()) ? null : instant;
}

function hoursOfDay({ hours = 0, afterNoon, twelve }: Reading): number {
  return (afterNoon ?? twelve) && hours < 12 ? hours + 12 : hours;
}
