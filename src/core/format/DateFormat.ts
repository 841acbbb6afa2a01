import { log } from "../../kit/log";
import { withDefaults } from "../../kit/objects";
import type Locale from "../Locale";
import LocaleData, { type DateStyle } from "../LocaleData";
import { DATE, DATE_TIME, type DateFormatOptions, type DateKind, fallbackOptions, TIME } from "./dateKinds";
import {
  allowedCharacters,
  type DateNames,
  FIELD_TYPES,
  type PatternLetters,
  type PatternPart,
  tokenizePattern,
} from "./datePattern";
import { type DateReading, isInDates, readDate, withPlainBlanks } from "./dateReader";
import { type AnnotatedDate, writeDate } from "./dateWriter";
import { factoryArguments, withOriginInfo } from "./formatSettings";
import { dateInDays, daysFromToday, isInRelativeDays, readRelativeDays, writeRelativeDays } from "./relativeDays";

export type { DateFormatOptions };

const DEFAULT_RELATIVE_RANGE = [-6, 6] as const;

/** Per kind and locale, so that "03042015" is read in the order of the asking format's own locale. */
const fallbackCache = new Map<DateKind, Map<string, DateFormat[]>>();

/** Writes dates as text and reads them back, by a pattern or by a style of the locale. Instances never change. */
export default class DateFormat implements DateNames {
  static readonly oDateInfo = DATE;
  static readonly oDateTimeInfo = DATE_TIME;
  static readonly oTimeInfo = TIME;

  /** The type of part that each pattern letter stands for. All instances share it. */
  declare oStates: PatternLetters;
  oLocale!: Locale;
  oLocaleData!: LocaleData;
  oFormatOptions!: DateFormatOptions & { pattern: string; style: DateStyle };
  aFormatArray!: PatternPart[];
  /** The characters that a typed value may contain; the empty text allows all. */
  sAllowedCharacters!: string;
  oRequiredParts!: DateKind["oRequiredParts"];
  bSupportRelative!: boolean;
  aFallbackFormats!: readonly DateFormat[];
  bIsFallback?: boolean;

  aMonthsAbbrev!: readonly string[];
  aMonthsWide!: readonly string[];
  aMonthsAbbrevSt!: readonly string[];
  aMonthsWideSt!: readonly string[];
  aDaysAbbrev!: readonly string[];
  aDaysWide!: readonly string[];
  aDaysAbbrevSt!: readonly string[];
  aDaysWideSt!: readonly string[];
  aQuartersAbbrev!: readonly string[];
  aQuartersWide!: readonly string[];
  aQuartersAbbrevSt!: readonly string[];
  aQuartersWideSt!: readonly string[];
  aDayPeriods!: readonly string[];

  private constructor() {
    throw new Error(
      "DateFormat has no public constructor: use getDateInstance, getDateTimeInstance or getTimeInstance",
    );
  }

  static getInstance(options?: DateFormatOptions | Locale, locale?: Locale): DateFormat {
    return DateFormat.getDateInstance(options, locale);
  }

  /** Creates a format for dates. Without a locale, this and the other factories use the configured format locale. */
  static getDateInstance(options?: DateFormatOptions | Locale, locale?: Locale): DateFormat {
    return DateFormat.createInstance(options, locale, DATE);
  }

  static getDateTimeInstance(options?: DateFormatOptions | Locale, locale?: Locale): DateFormat {
    return DateFormat.createInstance(options, locale, DATE_TIME);
  }

  static getTimeInstance(options?: DateFormatOptions | Locale, locale?: Locale): DateFormat {
    return DateFormat.createInstance(options, locale, TIME);
  }

  static createInstance(
    options: DateFormatOptions | Locale | undefined,
    locale: Locale | undefined,
    kind: DateKind,
  ): DateFormat {
    const format = DateFormat._create(kind, ...factoryArguments(options, locale));
    format.aFallbackFormats = DateFormat._getFallbacks(kind, format);
    return format;
  }

  private static _create(kind: DateKind, options: DateFormatOptions | undefined, locale: Locale): DateFormat {
    const format: DateFormat = Object.create(DateFormat.prototype);
    const data = LocaleData.getInstance(locale);
    const merged = withDefaults(options, kind.oDefaultFormatOptions);
    format.oLocale = locale;
    format.oLocaleData = data;
    format.oFormatOptions = { ...merged, pattern: merged.pattern || (kind.getPattern(data, merged.style) ?? "") };
    format.oRequiredParts = kind.oRequiredParts;
    format.bSupportRelative = kind.bSupportRelative;
    format.init();
    return format;
  }

  private static _getFallbacks(kind: DateKind, { oLocale: locale, oLocaleData: data }: DateFormat): DateFormat[] {
    const byLocale = fallbackCache.get(kind) ?? new Map<string, DateFormat[]>();
    fallbackCache.set(kind, byLocale);

    // The format settings can change the patterns without changing the locale's tag.
    const key = [locale.toString(), kind.getPattern(data, "short"), kind.getPattern(data, "medium")].join("\n");
    const known = byLocale.get(key);
    if (known) return known;

    const fallbacks = fallbackOptions(kind, data).map((options) => DateFormat._create(kind, options, locale));
    for (const fallback of fallbacks) Object.assign(fallback, { bIsFallback: true, aFallbackFormats: fallbacks });
    byLocale.set(key, fallbacks);
    return fallbacks;
  }

  init(): void {
    const data = this.oLocaleData;
    this.aMonthsAbbrev = data.getMonths("abbreviated");
    this.aMonthsWide = data.getMonths("wide");
    this.aMonthsAbbrevSt = data.getMonthsStandAlone("abbreviated");
    this.aMonthsWideSt = data.getMonthsStandAlone("wide");
    this.aDaysAbbrev = data.getDays("abbreviated");
    this.aDaysWide = data.getDays("wide");
    this.aDaysAbbrevSt = data.getDaysStandAlone("abbreviated");
    this.aDaysWideSt = data.getDaysStandAlone("wide");
    this.aQuartersAbbrev = data.getQuarters("abbreviated");
    this.aQuartersWide = data.getQuarters("wide");
    this.aQuartersAbbrevSt = data.getQuartersStandAlone("abbreviated");
    this.aQuartersWideSt = data.getQuartersStandAlone("wide");
    this.aDayPeriods = data.getDayPeriods("abbreviated");
    this.aFormatArray = this.parseJavaDateFormat(this.oFormatOptions.pattern);
    this.sAllowedCharacters = this.getAllowedCharacters(this.aFormatArray);
  }

  /** Writes a date as text. An invalid date gives the empty text. */
  format(date: AnnotatedDate, utc = this.oFormatOptions.UTC ?? false): string {
    if (Number.isNaN(date.getTime())) return "";
    const { style, pattern, relativeRange } = this.oFormatOptions;
    const relativeText = this._writesRelative() && this.formatRelative(date, utc, relativeRange);
    return (
      relativeText || withOriginInfo(writeDate(date, utc, this.aFormatArray, this), this.oLocale, { style, pattern })
    );
  }

  /**
   * Reads a text as a relative day, by the pattern, or by one of the fallback formats: the locale's styles, ISO notation
   * and bare digits. Gives null when none of them reads all of it. The date `known`, which the text replaces, tells the
   * century of a year with two digits.
   */
  parse(
    text: string | null | undefined,
    utc = this.oFormatOptions.UTC ?? false,
    strict = this.oFormatOptions.strictParsing ?? false,
    known?: Date,
  ): Date | null {
    return this._read(withPlainBlanks(String(text ?? "").trim()), { utc, strict, known });
  }

  private _read(text: string, reading: DateReading): Date | null {
    if (!text) return null;
    if (this.bIsFallback) return readDate(text, this, { ...reading, strict: true });

    let date = this.bSupportRelative ? this.parseRelative(text, reading.utc) : null;
    date ??= readDate(text, this, reading);
    for (const fallback of this.aFallbackFormats) date ??= fallback._read(text, { ...reading, strict: true });
    return date;
  }

  /**
   * Parses what a user has typed. Gives null for a date of which the format would not show enough to read it back.
   * @internal
   */
  _parseEntry(...[text, utc, strict, known]: Parameters<DateFormat["parse"]>): Date | null {
    const date = this.parse(text, utc, strict, known);
    if (!date) return null;
    const { UTC = false, strictParsing = false } = this.oFormatOptions;
    const reading = { utc: utc ?? UTC, strict: strict ?? strictParsing, known: date, rest: known ?? null };
    const shown = this._read(withPlainBlanks(this.format(date, utc)), reading);
    return shown && shown.getTime() !== date.getTime() ? null : date;
  }

  /** Tells whether a character can be part of a text that `parse` takes. @internal */
  _isInEntries(character: string): boolean {
    const isRelative = this.bSupportRelative && isInRelativeDays(character, this.oLocaleData);
    return isRelative || [this, ...this.aFallbackFormats].some((format) => isInDates(character, format));
  }

  /** Returns the text for a date within a range of days around today, if the locale has one. */
  formatRelative(
    date: Date,
    utc = false,
    [first, last]: readonly [number, number] = DEFAULT_RELATIVE_RANGE,
  ): string | undefined {
    const days = daysFromToday(date, utc, this._now());
    return days < first || days > last ? undefined : writeRelativeDays(days, this.oLocaleData);
  }

  parseRelative(text: string, utc = false): Date | null {
    if (!text) return null;
    try {
      const days = readRelativeDays(text, this.oLocaleData);
      return days === undefined ? null : dateInDays(days, utc, this._now());
    } catch (error) {
      log.warning(`Relative Date parsing not possible: ${String(error)}`);
      return null;
    }
  }

  parseJavaDateFormat(pattern: string): PatternPart[] {
    return tokenizePattern(pattern, this.oStates);
  }

  getAllowedCharacters(parts: readonly PatternPart[]): string {
    return this._writesRelative() ? "" : allowedCharacters(parts);
  }

  /** Returns the present moment, from which relative dates are counted. */
  _now(): Date {
    return new Date();
  }

  private _writesRelative(): boolean {
    return this.bSupportRelative && Boolean(this.oFormatOptions.relative);
  }
}

DateFormat.prototype.oStates = FIELD_TYPES;
