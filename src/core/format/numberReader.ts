import { escapeRegExp } from "../../kit/strings";
import type LocaleData from "../LocaleData";
import { removeCompactUnit } from "./compactNumbers";
import { shiftText } from "./decimals";
import type { ResolvedNumberOptions } from "./numberOptions";

export interface NumberReading {
  /** In plain decimal notation, with every digit that was given. */
  amount: string;
  currency: string | undefined;
}

const MEASURE = String.raw`[^\d+-]`;
/** How a currency's code or symbol begins. Anything else, such as the point of "5.", is a slip of the finger. */
const CURRENCY_START = /^[\p{L}\p{Sc}]/u;

/** Returns the amount and currency in a text; nothing unless the whole text has the syntax of the format. */
export function readNumber(text: string, options: ResolvedNumberOptions, data: LocaleData): NumberReading | undefined {
  const [plainText, exponent] = removeCompactUnit(text.replace(/\s/g, ""), options.style, data);
  const { number, measure } = matchSyntax(plainText, options, data) ?? {};
  if (!number || (measure && !(options.showMeasure && CURRENCY_START.test(measure)))) return undefined;

  const decimalText = number
    .replaceAll(options.groupingSeparator, "")
    .replace(options.decimalSeparator, ".")
    .replace("%", "")
    .replace(/^\+/, "");
  const amount = shiftText(decimalText, number.includes("%") ? exponent - 2 : exponent);
  if (amount === null) return undefined;
  return { amount, currency: measure ? (data.getCurrencyCodeBySymbol(measure) ?? measure) : undefined };
}

function matchSyntax(text: string, options: ResolvedNumberOptions, data: LocaleData) {
  const number = `(?<number>${numberSyntax(options, data)})`;
  const match = (syntax: string) => new RegExp(`^${syntax}$`).exec(text)?.groups;
  if (options.type !== "currency" || options.isInteger) return match(number);
  // The measure in front is lazy, so that the point of "€.5" belongs to the number.
  return match(`(?<measure>${MEASURE}*?)${number}`) ?? match(`${number}(?<measure>${MEASURE}*)`);
}

function numberSyntax({ groupingSeparator, decimalSeparator, isInteger }: ResolvedNumberOptions, data: LocaleData) {
  const digit = groupingSeparator ? String.raw`(?:\d|${escapeRegExp(groupingSeparator)})` : String.raw`\d`;
  if (isInteger) return `[+-]?${digit}+`;

  const decimal = String.raw`[+-]?(?:${digit}*${escapeRegExp(decimalSeparator)}\d+|${digit}+)(?:[eE][+-]\d+)?`;
  const percentPattern = data.getPercentPattern();
  return (percentPattern.startsWith("%") ? "%?" : "") + decimal + (percentPattern.endsWith("%") ? "%?" : "");
}
