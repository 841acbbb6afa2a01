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

const DIRECTION_MARKS = /[\u200e\u200f\u061c]/g;
const POSSIBLE_NUMBER = /([.,](?=\s*\d)|\d)[\d.,'’\s]*/g;
/**
 * Blanks and apostrophes can only group, whatever the language, and only before the decimal sign. A tab has stood between
 * two cells of a spreadsheet.
 */
const BLANK_OR_APOSTROPHE = /['’\p{Zs}]+/gu;
const GROUPED_BY_THEM = /^\d{1,3}(['’\p{Zs}]+\d{2,3})*['’\p{Zs}]+\d{3}(\s*[.,]\d+)?\s*$/u;

/** Drops what a reader does not see or need, and writes the signs of a number as "+" and "-". "3 50" gives no number. */
export function withPlainSigns(text: string, { minusSign, plusSign }: Separators): string {
  const bare = (part: string) => part.replace(DIRECTION_MARKS, "").replace(/\s/g, "");
  const joined = text.replace(DIRECTION_MARKS, "").replace(POSSIBLE_NUMBER, (number) => {
    if (!/['’\s]\d/.test(number)) return number;
    return GROUPED_BY_THEM.test(number) ? number.replace(BLANK_OR_APOSTROPHE, "") : "?";
  });
  return bare(joined)
    .replace("\u2212", "-")
    .replace(bare(minusSign) || "-", "-")
    .replace(bare(plusSign) || "+", "+");
}

/**
 * Reads digits and separators as a number; undefined if a reader could not be sure of it. Where both separators occur,
 * the last is the decimal sign. One grouping separator alone groups only before three digits: "3.25" has a point in every
 * language.
 */
export function splitAtDecimalSign(digits: string, separators: Separators): PlainDigits | undefined {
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
  const integer = joinGroups(text.slice(0, at), group);
  const fraction = decimal ? text.slice(at + decimal.length) : undefined;
  return integer !== undefined && /^\d*$/.test(integer + (fraction ?? "")) ? { integer, fraction } : undefined;
}

/** Joins groups of three, or of two as Indian readers write them, or single digits: "1,2,3". "31.12.2026" is no number. */
function joinGroups(text: string, sign: string): string | undefined {
  if (!sign || !text.includes(sign)) return text;
  const lengths = text.split(sign).map(({ length }) => length);
  const isGrouped =
    lengths.at(-1) === 3 && lengths.every((length, index) => length <= 3 && length > (index === 0 ? 0 : 1));
  return isGrouped || lengths.every((length) => length === 1) ? text.replaceAll(sign, "") : undefined;
}
