import type Locale from "../Locale";
import type LocaleData from "../LocaleData";
import { removeCompactUnit } from "./compactNumbers";
import { findCurrency } from "./currencySigns";
import { shiftText } from "./decimals";
import type { ResolvedNumberOptions } from "./numberOptions";
import { splitAtDecimalSign, withPlainSigns } from "./separators";

export interface NumberReading {
  /** In plain decimal notation, with every digit that was given. */
  amount: string;
  currency: string | undefined;
}

interface NumberSyntax {
  oFormatOptions: ResolvedNumberOptions;
  oLocale: Locale;
  oLocaleData: LocaleData;
}

/** A text cut into its number and what stands around that. */
interface Pieces {
  negative: boolean;
  /** Digits, separators and an exponent. */
  number: string;
  measure: string;
  isPercentage: boolean;
}

/**
 * Returns the amount and currency in a text; nothing unless all of it can be read. `present` is the currency that the
 * amount has so far.
 */
export function readNumber(text: string, syntax: NumberSyntax, present?: string): NumberReading | undefined {
  const { oFormatOptions: options, oLocaleData: data } = syntax;
  const [plainText, unit] = removeCompactUnit(withPlainSigns(text, options), options.style, data);
  const pieces = takeApart(plainText, options, data);
  if (!pieces) return undefined;

  const [, digits, power] = /^([^e]*)(?:e([+-]\d+))?$/i.exec(pieces.number) ?? [];
  const number = digits && splitAtDecimalSign(digits, options);
  if (!number || number.fraction === "") return undefined;
  const { integer, fraction } = number;
  const isWhole = fraction === undefined && power === undefined && !pieces.isPercentage;
  if (options.isInteger && !isWhole) return undefined;

  const { measure } = pieces;
  if (pieces.isPercentage && options.type === "currency") return undefined;
  if (measure && (options.type !== "currency" || options.isInteger || !options.showMeasure)) return undefined;
  const currency = measure ? findCurrency(measure, syntax.oLocale, data, present) : undefined;
  if (measure && !currency) return undefined;

  const decimalText = `${pieces.negative ? "-" : ""}${integer}${fraction ? `.${fraction}` : ""}${power ? `e${power}` : ""}`;
  const amount = shiftText(decimalText, pieces.isPercentage ? unit - 2 : unit);
  return amount === null ? undefined : { amount, currency };
}

function takeApart(text: string, options: ResolvedNumberOptions, data: LocaleData): Pieces | undefined {
  const unframed = removeNegativeFrame(text, options.pattern);
  const body = unframed ?? text;
  const end = body.search(/\d\D*$/) + 1;
  const start = startOfNumber(body, options);
  const [, sign, before, innerSign] = /^([+-]?)([^+-]*)([+-]?)$/.exec(body.slice(0, start)) ?? [];
  const after = body.slice(end);
  if (end === 0 || before === undefined || (sign && innerSign) || /[+-]/.test(after)) return undefined;
  if (unframed !== undefined && (sign || innerSign)) return undefined;

  const percentPattern = data.getPercentPattern();
  const isPercentage =
    (percentPattern.startsWith("%") && before.endsWith("%")) || (percentPattern.endsWith("%") && after.startsWith("%"));
  const measures = isPercentage ? [before.replace(/%$/, ""), after.replace(/^%/, "")] : [before, after];
  if (measures.every(Boolean)) return undefined;
  return {
    negative: unframed !== undefined || (sign || innerSign) === "-",
    number: body.slice(start, end),
    measure: measures.join(""),
    isPercentage,
  };
}

/** Returns where the digits begin, or the decimal sign of "€.5". A point behind letters abbreviates them: "Fr.5". */
function startOfNumber(text: string, { decimalSeparator, groupingSeparator }: ResolvedNumberOptions): number {
  const digits = text.search(/\d/);
  const before = text.slice(0, Math.max(digits, 0));
  const separator = [decimalSeparator, groupingSeparator, ".", ","].find((each) => each && before.endsWith(each)) ?? "";
  return /\p{L}$/u.test(before.slice(0, before.length - separator.length)) ? digits : digits - separator.length;
}

/** Takes away what a pattern such as "¤0.00;(¤0.00)" puts around negative amounts; undefined if there is nothing. */
function removeNegativeFrame(text: string, pattern: string): string | undefined {
  const [, negative = ""] = pattern.split(";");
  const opening = /^[^¤#0.,\s-]*/.exec(negative)?.[0] ?? "";
  const closing = /[^¤#0.,\s]*$/.exec(negative)?.[0] ?? "";
  if (!opening && !closing) return undefined;
  const isFramed = text.startsWith(opening) && text.endsWith(closing);
  return isFramed ? text.slice(opening.length, text.length - closing.length) : undefined;
}
