import type LocaleData from "../LocaleData";
import type { DateStyle } from "../LocaleData";
import { HOUR_TYPES, type PatternPart } from "./datePattern";

export interface DateFormatOptions {
  /** A pattern in the notation of UTS #35. It wins over `style`. */
  pattern?: string;
  /** "medium" by default. */
  style?: DateStyle;
  /** Refuses fields out of range and dates that do not exist, instead of carrying over. */
  strictParsing?: boolean;
  /** Writes dates near today as "tomorrow" or "in 3 days". For dates without a time only. */
  relative?: boolean;
  /** The first and last day, counted from today, that is written relatively; -6 and 6 by default. */
  relativeRange?: readonly [first: number, last: number];
  /** Writes and reads the fields in UTC instead of local time. */
  UTC?: boolean;
}

/** What sets the date, date-time and time formats apart. */
export interface DateKind {
  oDefaultFormatOptions: { style: DateStyle };
  /** What parsing tries, in this order, when the format's own pattern does not fit. */
  aFallbackFormatOptions: readonly DateFormatOptions[];
  /** Whether parsing then also tries the fields of the short pattern without separators. */
  bShortFallbackFormatOptions: boolean;
  /** The parts that a text must contain if the pattern has them. */
  oRequiredParts: ReadonlySet<PatternPart["sType"]>;
  bSupportRelative: boolean;
  getPattern(data: LocaleData, style: DateStyle): string | undefined;
}

const STYLE_FALLBACKS = [{ style: "short" }, { style: "medium" }] as const;
/** A month's name tells the day and the year apart in any order. */
const WITH_MONTH_NAME = [{ pattern: "d MMMM y" }, { pattern: "MMMM d y" }];
const DAY_TYPES = ["year", "weekYear", "month", "day"] as const;

export const DATE: DateKind = {
  oDefaultFormatOptions: { style: "medium" },
  aFallbackFormatOptions: [...STYLE_FALLBACKS, { pattern: "yyyy-MM-dd" }, { pattern: "yyyyMMdd", strictParsing: true }],
  bShortFallbackFormatOptions: true,
  oRequiredParts: new Set(["text", ...DAY_TYPES]),
  bSupportRelative: true,
  getPattern: (data, style) => data.getDatePattern(style),
};

export const DATE_TIME: DateKind = {
  oDefaultFormatOptions: { style: "medium" },
  aFallbackFormatOptions: [...STYLE_FALLBACKS, { pattern: "yyyy-MM-dd'T'HH:mm:ss" }, { pattern: "yyyyMMdd HHmmss" }],
  bShortFallbackFormatOptions: false,
  oRequiredParts: new Set(["text", ...DAY_TYPES, ...HOUR_TYPES]),
  bSupportRelative: false,
  getPattern(data, style) {
    const joiner: string | undefined = data.getDateTimePattern(style);
    return joiner?.replace("{1}", () => data.getDatePattern(style)).replace("{0}", () => data.getTimePattern(style));
  },
};

export const TIME: DateKind = {
  oDefaultFormatOptions: { style: "medium" },
  aFallbackFormatOptions: [...STYLE_FALLBACKS, { pattern: "HH:mm:ss" }, { pattern: "HHmmss" }],
  bShortFallbackFormatOptions: false,
  oRequiredParts: new Set(["text", ...HOUR_TYPES]),
  bSupportRelative: false,
  getPattern: (data, style) => data.getTimePattern(style),
};

/** Returns the options of all fallback formats of a kind in one locale. */
export function fallbackOptions(kind: DateKind, data: LocaleData): readonly DateFormatOptions[] {
  if (!kind.bShortFallbackFormatOptions) return kind.aFallbackFormatOptions;
  const fields = data
    .getDatePattern("short")
    .replace(/[^dMyU]/g, "")
    .replace(/d+/g, "dd")
    .replace(/M+/g, "MM");
  const digitsOnly = ["yyyy", "yy"].map((year) => ({ pattern: fields.replace(/[yU]+/g, year), strictParsing: true }));
  return [...kind.aFallbackFormatOptions, ...digitsOnly, { style: "long" }, ...WITH_MONTH_NAME];
}
