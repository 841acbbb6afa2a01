import { declareClass, published } from "../base/classes";
import BaseObject from "../base/Object";
import { assert } from "../kit/assert";
import { getCore } from "../kit/core";
import { getOwn } from "../kit/objects";
import type Locale from "./Locale";
import { findLocaleFile } from "./locale/findLocaleFile";
import type { DateStyle, LocaleFile, NameWidth, NumberSymbol } from "./locale/localeFile";

export type { DateStyle, NameWidth };

const WIDTHS = ["narrow", "abbreviated", "wide"];
const STYLES = ["short", "medium", "long", "full"];
const SYMBOLS = ["decimal", "group", "plusSign", "minusSign", "percentSign"];

/** Names, patterns, symbols and week rules of one locale. Instances are cheap: the data behind them is shared. */
@published
export default class LocaleData extends declareClass(BaseObject, "qel.ui.core.LocaleData") {
  protected readonly mData: LocaleFile;

  constructor(locale: Locale) {
    super();
    this.mData = findLocaleFile(locale);
  }

  /** Returns the data of a locale, with the custom format settings laid over it when the locale asks for them. */
  static getInstance(locale: Locale): LocaleData {
    return locale.hasPrivateUseSubtag("qelufmt") ? new CustomLocaleData(locale) : new LocaleData(locale);
  }

  _get<Key extends keyof LocaleFile>(key: Key): LocaleFile[Key] {
    return this.mData[key];
  }

  getOrientation(): LocaleFile["orientation"] {
    return this._get("orientation");
  }

  getLanguages(): LocaleFile["languages"] {
    return this._get("languages");
  }

  getScripts(): LocaleFile["scripts"] {
    return this._get("scripts");
  }

  getTerritories(): LocaleFile["territories"] {
    return this._get("territories");
  }

  /** Returns the month names as they stand inside a date, January first. */
  getMonths(width: NameWidth): readonly string[] {
    return this._get(`months-format-${checkWidth(width)}`);
  }

  getMonthsStandAlone(width: NameWidth): readonly string[] {
    return this._get(`months-standAlone-${checkWidth(width)}`);
  }

  /** Returns the weekday names as they stand inside a date, Sunday first. */
  getDays(width: NameWidth): readonly string[] {
    return this._get(`days-format-${checkWidth(width)}`);
  }

  getDaysStandAlone(width: NameWidth): readonly string[] {
    return this._get(`days-standAlone-${checkWidth(width)}`);
  }

  getQuarters(width: NameWidth): readonly string[] {
    return this._get(`quarters-format-${checkWidth(width)}`);
  }

  getQuartersStandAlone(width: NameWidth): readonly string[] {
    return this._get(`quarters-standAlone-${checkWidth(width)}`);
  }

  /** Returns the words for before noon and after noon. */
  getDayPeriods(width: NameWidth): readonly string[] {
    return this._get(`dayPeriods-format-${checkWidth(width)}`);
  }

  getDatePattern(style: DateStyle): string {
    return this._get(`dateFormat-${checkStyle(style)}`);
  }

  getTimePattern(style: DateStyle): string {
    return this._get(`timeFormat-${checkStyle(style)}`);
  }

  /** Returns the pattern that joins a date pattern, {1}, and a time pattern, {0}. */
  getDateTimePattern(style: DateStyle): string {
    return this._get(`dateTimeFormat-${checkStyle(style)}`);
  }

  /** Returns the interval pattern for an id such as "yMMMd-d", else the general one with {0} and {1}. */
  getIntervalPattern(id?: string): string {
    return (id && this._get(`intervalFormat-${id}`)) || this._get("intervalFormatFallback");
  }

  /** Returns the text for a signed number of days from today. The caller puts the absolute number into {0}. */
  getRelativeDay(difference: number): string | undefined {
    return this._getRelative("day", difference);
  }

  getRelativeMonth(difference: number): string | undefined {
    return this._getRelative("month", difference);
  }

  getRelativeYear(difference: number): string | undefined {
    return this._getRelative("year", difference);
  }

  /** Returns the day on which a week begins. 0 is Sunday, as for the days of the weekend. */
  getFirstDayOfWeek(): number {
    return this._get("weekData-firstDay");
  }

  getWeekendStart(): number {
    return this._get("weekData-weekendStart");
  }

  getWeekendEnd(): number {
    return this._get("weekData-weekendEnd");
  }

  getNumberSymbol(type: NumberSymbol): string {
    assert(SYMBOLS.includes(type), "sType must be decimal, group, plusSign, minusSign or percentSign");
    return this._get(`symbols-latn-${type}`);
  }

  getDecimalPattern(): string {
    return this._get("decimalFormat").standard;
  }

  getPercentPattern(): string {
    return this._get("percentFormat").standard;
  }

  getCurrencyPattern(context: "standard" | "accounting" = "standard"): string {
    const patterns = this._get("currencyFormat");
    return patterns[context] || patterns.standard;
  }

  /** Returns the compact pattern, such as "00K", for a power of ten ("10000") and a plural category ("one"). */
  getDecimalFormat(style: "short" | "long", powerOfTen: string, plural: string): string | undefined {
    const patterns = this._get(style === "long" ? "decimalFormat-long" : "decimalFormat-short");
    return patterns?.[`${powerOfTen}-${plural}`] || patterns?.[`${powerOfTen}-other`];
  }

  /** Returns the number of fraction digits of an ISO 4217 currency. */
  getCurrencyDigits(code = ""): number {
    const digits = this._get("currencyDigits") ?? {};
    return getOwn(digits, code) ?? digits.DEFAULT ?? 2;
  }

  /** Returns the symbol of a currency, or its code when it has none. */
  getCurrencySymbol(code: string): string {
    return getOwn(this._get("currencySymbols") ?? {}, code) || code;
  }

  getCurrencyCodeBySymbol(symbol: string): string | null {
    const symbols = this._get("currencySymbols") ?? {};
    return Object.keys(symbols).find((code) => symbols[code] === symbol) ?? null;
  }

  private _getRelative(unit: "day" | "month" | "year", difference: number): string | undefined {
    const tense = difference < 0 ? "past" : "future";
    return this._get(`dateField-${unit}-relative-${Math.abs(difference) <= 1 ? difference : `${tense}-other`}`);
  }
}

/** Locale data in which the custom values of the format settings replace single keys. */
@published
class CustomLocaleData extends declareClass(LocaleData, "qel.ui.core.CustomLocaleData") {
  private readonly mCustomData: Readonly<Record<string, unknown>>;

  constructor(locale: Locale) {
    super(locale);
    this.mCustomData = getCore().getConfiguration().getFormatSettings().getCustomLocaleData();
  }

  override _get<Key extends keyof LocaleFile>(key: Key): LocaleFile[Key] {
    return (this.mCustomData[key] as LocaleFile[Key]) || super._get(key);
  }
}

function checkWidth(width: NameWidth): NameWidth {
  assert(WIDTHS.includes(width), "sWidth must be narrow, abbreviated or wide");
  return width;
}

function checkStyle(style: DateStyle): DateStyle {
  assert(STYLES.includes(style), "sStyle must be short, medium, long or full");
  return style;
}
