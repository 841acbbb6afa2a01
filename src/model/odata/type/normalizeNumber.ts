import type NumberFormat from "../../../core/format/NumberFormat";
import type { NumberFormatOptions } from "../../../core/format/NumberFormat";
import { load } from "../../../kit/load";

/** With no options but these, a number is written with nothing but digits, separators and a sign. */
const PLAIN_OPTIONS = new Set([
  "decimalSeparator",
  "decimals",
  "groupingEnabled",
  "groupingSeparator",
  "maxFractionDigits",
  "maxIntegerDigits",
  "minFractionDigits",
  "minIntegerDigits",
  "minusSign",
  "plusSign",
]);

/**
 * Turns what a user typed into plain decimal notation, without ever passing through a double.
 *
 * @param givenOptions the options that were set explicitly for `format`
 * @param pattern matches the unsigned number, and captures its integer part and its fraction
 * @returns nothing when the text is no number
 */
export function normalizeNumber(
  givenOptions: NumberFormatOptions | undefined,
  format: NumberFormat,
  text: string,
  pattern: RegExp,
): string | undefined {
  const isPlain = Object.keys(givenOptions ?? {}).every((option) => PLAIN_OPTIONS.has(option));
  const [negative, unsigned] = isPlain ? format._readDigits(text) : parseAsText(text, format);
  const match = pattern.exec(unsigned);
  if (!match) return undefined;
  const [, integer, fraction] = match;
  return (negative ? "-" : "") + (integer || "0") + (fraction ? `.${fraction}` : "");
}

function parseAsText(text: string, { oFormatOptions, oLocale }: NumberFormat): [negative: boolean, unsigned: string] {
  const options = { ...oFormatOptions, parseAsString: true };
  const signed = String(load("qel/ui/core/format/NumberFormat").getFloatInstance(options, oLocale).parse(text));
  return [signed.startsWith("-"), signed.replace("-", "")];
}
