import type { ResolvedNumberOptions } from "./numberOptions";

export type Separators = Pick<
  ResolvedNumberOptions,
  "decimalSeparator" | "groupingSeparator" | "minIntegerDigits" | "minusSign" | "plusSign"
>;

/** The digits of a number without its separators. The fraction is missing, not empty, if there is no decimal sign. */
export interface PlainDigits {
  integer: string;
  fraction?: string;
}

const BLANKS_AND_DIRECTION_MARKS = /[\s\u200e\u200f\u061c]/g;
/** Groups in any language, so nobody can mean anything else by it. */
const APOSTROPHE = /['’](?=\d{3}(?!\d))/g;

/** Drops what a reader does not see or need, and writes the signs of a number as "+" and "-". */
export function withPlainSigns(text: string, { minusSign, plusSign }: Separators): string {
  const bare = (part: string) => part.replace(BLANKS_AND_DIRECTION_MARKS, "");
  return bare(text)
    .replace("\u2212", "-")
    .replace(bare(minusSign) || "-", "-")
    .replace(bare(plusSign) || "+", "+");
}

/**
 * Reads digits and separators as a number; undefined if a reader could not be sure of it. Where both separators occur,
 * the last is the decimal sign. Grouping separators may stand anywhere, but one alone groups only before three digits:
 * "3.25" has a point in every language.
 */
export function splitAtDecimalSign(text: string, separators: Separators): PlainDigits | undefined {
  const digits = text.replace(APOSTROPHE, "");
  const { decimalSeparator: decimal, groupingSeparator } = separators;
  const groupsByBlanks = groupingSeparator !== "" && groupingSeparator.trim() === "";
  // The blanks are gone. A point may still stand in for the decimal comma, and the other way round.
  const group = groupsByBlanks ? (decimal === "," ? "." : ",") : groupingSeparator;

  const lastGroup = group ? digits.lastIndexOf(group) : -1;
  const lastDecimal = decimal === group ? -1 : digits.lastIndexOf(decimal);
  if (lastDecimal > lastGroup) return cut(digits, lastDecimal, decimal, group);
  if (lastGroup < 0) return cut(digits, digits.length, "", "");
  if (lastDecimal >= 0) return cut(digits, lastGroup, group, decimal);
  if (digits.indexOf(group) < lastGroup) return cut(digits, digits.length, "", group);

  const [before, after] = digits.split(group);
  const isPadded = before.length + after.length <= separators.minIntegerDigits;
  if (after.length !== 3 || ((before === "" || before === "0") && !isPadded)) return cut(digits, lastGroup, group, "");
  return before.length > 3 || groupsByBlanks ? undefined : { integer: before + after };
}

function cut(text: string, at: number, decimal: string, group: string): PlainDigits | undefined {
  const integer = text.slice(0, at).replaceAll(group, "");
  const fraction = decimal ? text.slice(at + decimal.length) : undefined;
  return /^\d*$/.test(integer + (fraction ?? "")) ? { integer, fraction } : undefined;
}
