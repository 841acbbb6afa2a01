import type Locale from "../Locale";
import LocaleData from "../LocaleData";
import { shiftNumber, shiftText, toDigits, toPlainText } from "./decimals";
import { factoryArguments, withOriginInfo } from "./formatSettings";
import {
  type NumberFormatOptions,
  type NumberKind,
  parseNumberPattern,
  type ResolvedNumberOptions,
  resolveOptions,
} from "./numberOptions";
import { readNumber } from "./numberReader";
import { fractionDigitsOf, writeNumber } from "./numberWriter";
import { RoundingMode } from "./rounding";
import { splitAtDecimalSign, withPlainSigns } from "./separators";

export type { NumberFormatOptions };

/** An amount, which is a decimal text with `parseAsString`, and its ISO 4217 currency code. */
export type Money = [amount: number | string, currency: string | undefined];

export type CurrencyFormat = NumberFormat<Money | null>;

/** Writes numbers for one locale and reads them back. Instances come from the factories and never change. */
export default class NumberFormat<Result = number | string> {
  static readonly RoundingMode = RoundingMode;
  static readonly parseNumberPattern = parseNumberPattern;

  readonly oLocale: Locale;
  readonly oLocaleData: LocaleData;
  readonly oFormatOptions: ResolvedNumberOptions;

  private constructor(kind: NumberKind, optionsOrLocale?: NumberFormatOptions | Locale, givenLocale?: Locale) {
    const [options, locale] = factoryArguments(optionsOrLocale, givenLocale);
    this.oLocale = locale;
    this.oLocaleData = LocaleData.getInstance(locale);
    this.oFormatOptions = resolveOptions(kind, options, this.oLocaleData);
  }

  /**
   * Creates a format for whole numbers. Without a locale, this and the other factories use the configured format
   * locale.
   */
  static getIntegerInstance(options?: NumberFormatOptions | Locale, locale?: Locale): NumberFormat {
    return new NumberFormat("integer", options, locale);
  }

  static getFloatInstance(options?: NumberFormatOptions | Locale, locale?: Locale): NumberFormat {
    return new NumberFormat("float", options, locale);
  }

  static getPercentInstance(options?: NumberFormatOptions | Locale, locale?: Locale): NumberFormat {
    return new NumberFormat("percent", options, locale);
  }

  static getCurrencyInstance(options?: NumberFormatOptions | Locale, locale?: Locale): CurrencyFormat {
    return new NumberFormat("currency", options, locale);
  }

  /** Multiplies a number or a decimal text by a power of ten, exactly. Any other value gives null. */
  static _shiftDecimalPoint(value: unknown, step: unknown): number | string | null {
    if (typeof step !== "number" || Number.isNaN(step)) return NaN;
    if (typeof value === "number") return shiftNumber(value, step);
    return typeof value === "string" ? shiftText(value, step) : null;
  }

  /** Writes a number, or a decimal text digit by digit. Only a currency format looks at the currency. */
  format(value: number | string | Readonly<Money>, currency?: string): string {
    const [amount, code] = isMoney(value) ? value : [value, currency];
    const text = writeNumber(amount, code, this.oFormatOptions, this.oLocaleData);
    if (text !== undefined) return withOriginInfo(text, this.oLocale);
    return typeof amount === "number" ? String(amount) : "NaN";
  }

  /**
   * Reads a number, or gives NaN. A currency format reads amount and currency, or gives null. There, `currency` is the
   * one that the amount has so far, which settles whose "$" is meant.
   */
  parse(text: string, currency?: string): Result;
  parse(text: string, currency?: string): unknown {
    const { type, parseAsString } = this.oFormatOptions;
    const reading = readNumber(text, this, currency);
    if (!reading || !(parseAsString || Number.isFinite(Number(reading.amount)))) {
      return type === "currency" ? null : NaN;
    }
    const amount = parseAsString ? reading.amount : Number(reading.amount);
    return type === "currency" ? [amount, reading.currency] : amount;
  }

  /**
   * Returns the digits of a typed number as they stand in the text, with "." for the decimal sign. "NaN" if there is more
   * than a number. No digits at all give none.
   * @internal
   */
  _readDigits(text: string): [negative: boolean, unsigned: string] {
    const [, sign, digits] = /^([+-]?)(.*)$/.exec(withPlainSigns(text, this.oFormatOptions)) ?? [];
    const number = splitAtDecimalSign(digits, this.oFormatOptions);
    if (!number) return [false, "NaN"];
    return [sign === "-", number.integer + (number.fraction === undefined ? "" : `.${number.fraction}`)];
  }

  /**
   * Returns how many decimal places it writes, if a typed number has more. Zeros count only where they may be a group, as
   * in "2,000". A short style rounds on purpose.
   * @internal
   */
  _findExceededDecimals(text: string, currency?: string): number | undefined {
    const reading = readNumber(text, this, currency);
    const { max } = fractionDigitsOf(reading?.currency ?? currency, this.oFormatOptions, this.oLocaleData);
    const { integer, fraction } = toDigits(reading?.amount ?? "0")!;
    const mayBeGroup = fraction.length === 3 && integer !== "0" && integer.length <= 3;
    const isExceeded = /[1-9]/.test(fraction.slice(max)) || (mayBeGroup && max < 3);
    return this.oFormatOptions.style === "standard" && isExceeded ? max : undefined;
  }

  convertToDecimal(value: number | string): string {
    return toPlainText(value);
  }
}

function isMoney(value: unknown): value is Readonly<Money> {
  return Array.isArray(value);
}
