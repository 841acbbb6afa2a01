import { withDefaults } from "../../kit/objects";
import type LocaleData from "../LocaleData";
import { type RoundingFunction, RoundingMode } from "./rounding";

export type NumberKind = "integer" | "float" | "percent" | "currency";

/** ARABIC makes groups of three; INDIAN one group of three and then groups of two. */
export type GroupingType = "ARABIC" | "INDIAN";

export interface NumberFormatOptions {
  /** The integer part is filled with zeros up to this length. */
  minIntegerDigits?: number;
  /** A longer integer part is written as question marks. May be Infinity. */
  maxIntegerDigits?: number;
  minFractionDigits?: number;
  /** A number is rounded to this many digits; a decimal text is cut. */
  maxFractionDigits?: number;
  /** Stands for both `minFractionDigits` and `maxFractionDigits`. */
  decimals?: number;
  /** Stands for `decimals` when a compact form is written. */
  shortDecimals?: number;
  groupingEnabled?: boolean;
  groupingType?: GroupingType;
  groupingSeparator?: string;
  decimalSeparator?: string;
  plusSign?: string;
  minusSign?: string;
  percentSign?: string;
  /** A pattern such as "¤#,##0.00;(¤#,##0.00)". It frames amounts and percentages, and implies digits and grouping. */
  pattern?: string;
  /** "short" writes 1K and "long" writes 1 thousand. */
  style?: "standard" | "short" | "long";
  /** Whether the currency, or the unit of a file size, is written. A currency is then not accepted either. */
  showMeasure?: boolean;
  /** Writes the currency's code instead of its symbol. */
  currencyCode?: boolean;
  roundingMode?: RoundingMode | RoundingFunction;
  /** Whether reading accepts whole numbers only. */
  isInteger?: boolean;
  /** Reading gives a decimal text, which keeps every digit, instead of a number. */
  parseAsString?: boolean;
}

type Unset = "decimals" | "shortDecimals" | "minFractionDigits" | "maxFractionDigits";

/** The options of an instance. The fraction digits of a currency format stay open until the currency is known. */
export type ResolvedNumberOptions = NumberFormatOptions &
  Required<Omit<NumberFormatOptions, Unset>> & { type: NumberKind };

export type PatternDigits = Required<
  Pick<
    NumberFormatOptions,
    "minIntegerDigits" | "minFractionDigits" | "maxFractionDigits" | "groupingEnabled" | "groupingType"
  >
>;

const MANY_DIGITS = 99;

export function resolveOptions(
  kind: NumberKind,
  options: NumberFormatOptions | undefined,
  data: LocaleData,
): ResolvedNumberOptions {
  const pattern = localePattern(kind, data);
  const defaults = {
    isInteger: kind === "integer",
    minIntegerDigits: 1,
    maxIntegerDigits: MANY_DIGITS,
    minFractionDigits: 0,
    maxFractionDigits: kind === "integer" ? 0 : MANY_DIGITS,
    groupingEnabled: kind === "percent" || kind === "currency",
    groupingType: parseNumberPattern(pattern).groupingType,
    groupingSeparator: data.getNumberSymbol("group"),
    decimalSeparator: data.getNumberSymbol("decimal"),
    plusSign: data.getNumberSymbol("plusSign"),
    minusSign: data.getNumberSymbol("minusSign"),
    percentSign: data.getNumberSymbol("percentSign"),
    pattern,
    style: "standard" as const,
    showMeasure: true,
    currencyCode: false,
    roundingMode: RoundingMode.HALF_AWAY_FROM_ZERO,
    parseAsString: false,
    ...(options?.pattern ? parseNumberPattern(options.pattern) : {}),
    ...(kind === "currency" ? { minFractionDigits: undefined, maxFractionDigits: undefined } : {}),
  };
  const resolved = { ...withDefaults(options, defaults), type: kind };
  return { ...resolved, ...distinctSeparators(resolved, options) };
}

/**
 * Resolves a clash of the two separators, with which "1,5" would be read as 15. The one that the caller left to the
 * locale gives way. If the caller gave both, or no groups are written anyway, there is no grouping separator.
 */
function distinctSeparators(resolved: ResolvedNumberOptions, given: NumberFormatOptions = {}): NumberFormatOptions {
  const { groupingSeparator, decimalSeparator, groupingEnabled, isInteger } = resolved;
  if (isInteger || groupingSeparator !== decimalSeparator) return {};
  if (!groupingEnabled || (given.groupingSeparator && given.decimalSeparator)) return { groupingSeparator: "" };
  const other = decimalSeparator === "." ? "," : ".";
  return given.decimalSeparator ? { groupingSeparator: other } : { decimalSeparator: other };
}

/** Returns the digits and grouping that a pattern such as "#,##0.00#" asks for. */
export function parseNumberPattern(pattern: string): PatternDigits {
  const [positive] = pattern.split(";");
  const [integer, ...afterPoint] = positive.split(".");
  const fraction = afterPoint.join("");
  const separators = count(positive, /,/g);
  return {
    minIntegerDigits: count(integer, /0/g),
    minFractionDigits: count(fraction, /0/g),
    maxFractionDigits: count(fraction, /[0#]/g),
    groupingEnabled: separators > 0,
    groupingType: separators > 1 ? "INDIAN" : "ARABIC",
  };
}

function localePattern(kind: NumberKind, data: LocaleData): string {
  if (kind === "currency") return data.getCurrencyPattern();
  return kind === "percent" ? data.getPercentPattern() : data.getDecimalPattern();
}

function count(text: string, character: RegExp): number {
  return text.match(character)?.length ?? 0;
}
