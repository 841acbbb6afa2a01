import type LocaleData from "../LocaleData";
import type { NumberFormatOptions } from "./numberOptions";

/** How a number is shortened: it is divided by ten to the `exponent` and put between two texts. */
export interface CompactForm {
  exponent: number;
  prefix: string;
  suffix: string;
}

type Style = NumberFormatOptions["style"];

const LARGEST_POWER = 14;
const PLURALS = ["zero", "one", "two", "few", "many", "other"];

/** Returns the compact form for a value, if the style is a compact one and the locale shortens values of that size. */
export function compactFormOf(value: number, style: Style, data: LocaleData): CompactForm | undefined {
  let power = 0;
  while (power < LARGEST_POWER && Math.abs(value) >= 10 ** (power + 1)) power++;
  return lookUp(power, pluralOf(value / 10 ** power), style, data);
}

/**
 * Takes the unit of a compact form out of a text without white space, and gives the power of ten that it stands for.
 * That is the longest unit directly behind the number, unless a currency stands there: "12KRW" has no unit.
 */
export function removeCompactUnit(text: string, style: Style, data: LocaleData): [text: string, exponent: number] {
  const numberEnd = text.search(/\d\D*$/) + 1;
  const rest = text.slice(numberEnd);
  if (!rest || /^[A-Z]{3}$/.test(rest) || data.getCurrencyCodeBySymbol(rest)) return [text, 0];

  let longest = { unit: "", exponent: 0 };
  for (const { suffix, exponent } of allForms(style, data)) {
    const unit = suffix.replace(/\s/g, "");
    if (unit.length > longest.unit.length && rest.startsWith(unit)) longest = { unit, exponent };
  }
  return [text.slice(0, numberEnd) + rest.slice(longest.unit.length), longest.exponent];
}

function allForms(style: Style, data: LocaleData): CompactForm[] {
  const powers = Array.from({ length: LARGEST_POWER }, (_, index) => index + 1);
  return powers.flatMap((power) => PLURALS.flatMap((plural) => lookUp(power, plural, style, data) ?? []));
}

function lookUp(power: number, plural: string, style: Style, data: LocaleData): CompactForm | undefined {
  if (style !== "short" && style !== "long") return undefined;
  const pattern = data.getDecimalFormat(style, String(10 ** power), plural);
  if (!pattern) return undefined;

  const match = /^([^0]*)(0+)\.*0*(.*)$/s.exec(pattern);
  if (!match || pattern === "0") return { exponent: 0, prefix: "", suffix: "" };
  const [, prefix, zeros, suffix] = match;
  return { exponent: power - (zeros.length - 1), prefix: unquoteDots(prefix), suffix: unquoteDots(suffix) };
}

function pluralOf(quotient: number): string {
  if (quotient === 0 || quotient === 1 || quotient === 2) return PLURALS[quotient];
  if (quotient > 2 && quotient <= 5) return "few";
  return quotient > 5 && quotient <= 10 ? "many" : "other";
}

function unquoteDots(text: string): string {
  return text.replaceAll("'.'", ".");
}
