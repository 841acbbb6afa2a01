/*
 * Turns a number or a decimal text into display text, following options that are already resolved.
 * The value is first scaled by its compact exponent, then shifted for percentages and rounded, and
 * its digits are padded and grouped. Percentages and amounts finally go between the affixes of
 * their pattern. Numbers are rounded while decimal texts are cut, unless a compact form has turned
 * the text into a number.
 */
import type LocaleData from "../LocaleData";
import { compactFormOf } from "./compactNumbers";
import { type Digits, shiftNumber, toDigits } from "./decimals";
import type { GroupingType, ResolvedNumberOptions } from "./numberOptions";
import { round } from "./rounding";

interface FractionDigits {
  min: number;
  max: number;
}

/** Returns the text of a number or decimal text; nothing for a value that has no digits, such as NaN. */
export function writeNumber(
  value: number | string,
  currency: string | undefined,
  options: ResolvedNumberOptions,
  data: LocaleData,
): string | undefined {
  if (!toDigits(String(value))) return undefined;
  const compact = compactFormOf(Number(value), options.style, data);
  // Without a compact form this is not a number, so `decimals` applies below; a `shortDecimals` of
  // 0 still counts.
  const shortDecimals = compact && options.shortDecimals;
  const fractionDigits = fractionDigitsOf(currency, { ...options, decimals: shortDecimals ?? options.decimals }, data);

  // An exponent of 3 turns 1500 into 1.5.
  const scaled = compact ? shiftNumber(Number(value), -compact.exponent) : value;
  const digits = significantDigits(scaled, fractionDigits.max, options);
  // A caller's own rounding function can return NaN, so the digits are tested again.
  if (!digits) return undefined;

  const negative = Number(value) < 0;
  const magnitude = layOut(digits, fractionDigits, options);
  const withSign = (sign: string) => (compact?.prefix ?? "") + sign + magnitude + (compact?.suffix ?? "");
  const signed = withSign(negative ? options.minusSign : "");

  if (options.type === "percent") {
    return fillPattern(options.pattern, signed, (affix) => affix.replace("%", () => options.percentSign));
  }
  if (options.type !== "currency") return signed;

  const patterns = options.pattern.split(";");
  // A second pattern brings its own mark, such as parentheses, so the number then goes in
  // unsigned.
  const ownNegativePattern = negative && patterns.length === 2;
  const measure = measureOf(currency, options, data);
  return fillPattern(patterns[ownNegativePattern ? 1 : 0], ownNegativePattern ? withSign("") : signed, (affix) => {
    const text = negative ? affix.replace("-", () => options.minusSign) : affix;
    // The replacement is a function because a "$" in a plain replacement string can have a special
    // meaning. Without a measure, the blanks around its place go too.
    return measure ? text.replace("¤", () => measure) : text.replace(/\s*¤\s*/, "");
  });
}

export function fractionDigitsOf(
  currency: string | undefined,
  { type, decimals, minFractionDigits, maxFractionDigits }: ResolvedNumberOptions,
  data: LocaleData,
): FractionDigits {
  const defaultDigits = type === "currency" ? data.getCurrencyDigits(currency) : 0;
  return {
    min: Number(decimals ?? minFractionDigits ?? defaultDigits),
    max: Number(decimals ?? maxFractionDigits ?? defaultDigits),
  };
}

/** Returns the digits to write: a number is rounded, while a decimal text keeps all of its own. */
function significantDigits(value: number | string, maxFractionDigits: number, options: ResolvedNumberOptions) {
  // Shifting comes before rounding, so the digits count for the percentage: 0.12345 with one digit
  // gives 12.3.
  const step = options.type === "percent" ? 2 : 0;
  if (typeof value === "string") return toDigits(value, step);
  return toDigits(String(round(shiftNumber(value, step), maxFractionDigits, options.roundingMode)));
}

function layOut(digits: Digits, { min, max }: FractionDigits, options: ResolvedNumberOptions): string {
  const { minIntegerDigits, maxIntegerDigits, groupingType, groupingSeparator, decimalSeparator } = options;
  const integer =
    digits.integer.length > maxIntegerDigits
      ? "?".repeat(maxIntegerDigits)
      : digits.integer.padStart(minIntegerDigits, "0");
  // Only a decimal text can still be too long here: "1.239" with two digits becomes 1.23, not
  // 1.24.
  const fraction = digits.fraction.length < min ? digits.fraction.padEnd(min, "0") : digits.fraction.slice(0, max);
  const groups = options.groupingEnabled ? splitIntoGroups(integer, groupingType) : [integer];
  return groups.join(groupingSeparator) + (fraction && decimalSeparator + fraction);
}

function splitIntoGroups(integer: string, type: GroupingType): string[] {
  const groups: string[] = [];
  for (let end = integer.length; end > 0;) {
    const size = type === "INDIAN" && groups.length > 0 ? 2 : 3;
    // For INDIAN, 1234567 is cut from the end into 567, 34 and 12. Without the lower bound of 0, a
    // negative start would count from the end of the text.
    groups.push(integer.slice(Math.max(end - size, 0), end));
    end -= size;
  }
  return groups.reverse();
}

function measureOf(currency: string | undefined, options: ResolvedNumberOptions, data: LocaleData): string {
  if (!currency || !options.showMeasure) return "";
  return options.currencyCode ? currency : data.getCurrencySymbol(currency);
}

/** Puts the number in place of the pattern's digits, and lets the caller fill the texts before and after them. */
function fillPattern(pattern: string, number: string, fillAffix: (affix: string) => string): string {
  const [, prefix, suffix] = /^([^0#.,]*)[0#.,]*(.*)$/s.exec(pattern) ?? ["", "", ""];
  return fillAffix(prefix) + number + fillAffix(suffix);
}
