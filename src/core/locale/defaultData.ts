/*
 * Builds the built-in locale data in the flat key layout of `LocaleFile`. The names are derived
 * from short word lists when the module loads, and a helper enters them for both contexts, while
 * patterns, symbols and week settings are literals. Keys share their arrays, so a change to one
 * array in place would show under several keys.
 */
import type { LocaleFile, NameWidth } from "./localeFile";

/**
 * The order counts: the narrow names are the index plus 1, so January gets "1" and December "12".
 */
const MONTHS = "January February March April May June July August September October November December".split(" ");
/**
 * Sunday comes first, so an index equals `Date.getDay()`. The week settings below count alike: the
 * weekend runs from 6, Saturday, to 0, Sunday.
 */
const DAYS = "Sunday Monday Tuesday Wednesday Thursday Friday Saturday".split(" ");
const DAY_PERIODS = ["AM", "PM"];

/**
 * For the kind "days", the width "wide" yields `days-format-wide` and `days-standAlone-wide`, both
 * with the same array.
 */
function inBothContexts(kind: string, namesByWidth: Record<NameWidth, string[]>): Record<string, string[]> {
  return Object.fromEntries(
    Object.entries(namesByWidth).flatMap(([width, names]) => [
      [`${kind}-format-${width}`, names],
      [`${kind}-standAlone-${width}`, names],
    ]),
  );
}

/** English data for locales without a file. It has no relative texts, compact numbers or currencies. */
export const M_DEFAULT_DATA: LocaleFile = {
  orientation: "left-to-right",
  languages: {},
  scripts: {},
  territories: {},
  "dateFormat-full": "EEEE, MMMM d, y",
  "dateFormat-long": "MMMM d, y",
  "dateFormat-medium": "MMM d, y",
  "dateFormat-short": "M/d/yy",
  "timeFormat-full": "h:mm:ss a zzzz",
  "timeFormat-long": "h:mm:ss a z",
  "timeFormat-medium": "h:mm:ss a",
  "timeFormat-short": "h:mm a",
  "dateTimeFormat-full": "{1} 'at' {0}",
  "dateTimeFormat-long": "{1} 'at' {0}",
  "dateTimeFormat-medium": "{1}, {0}",
  "dateTimeFormat-short": "{1}, {0}",
  intervalFormatFallback: "{0} – {1}",
  ...inBothContexts("months", {
    narrow: MONTHS.map((_, index) => String(index + 1)),
    abbreviated: MONTHS.map((name) => name.slice(0, 3)),
    wide: MONTHS,
  }),
  ...inBothContexts("days", {
    narrow: DAYS.map((name) => name[0]),
    abbreviated: DAYS.map((name) => name.slice(0, 3)),
    wide: DAYS,
  }),
  ...inBothContexts("quarters", {
    narrow: ["1", "2", "3", "4"],
    abbreviated: ["Q1", "Q2", "Q3", "Q4"],
    wide: ["1st quarter", "2nd quarter", "3rd quarter", "4th quarter"],
  }),
  "dayPeriods-format-narrow": DAY_PERIODS,
  "dayPeriods-format-abbreviated": DAY_PERIODS,
  "dayPeriods-format-wide": DAY_PERIODS,
  decimalFormat: { standard: "#,##0.###" },
  currencyFormat: { standard: "¤#,##0.00" },
  percentFormat: { standard: "#,##0%" },
  "symbols-latn-decimal": ".",
  "symbols-latn-group": ",",
  "symbols-latn-plusSign": "+",
  "symbols-latn-minusSign": "-",
  "symbols-latn-percentSign": "%",
  "weekData-minDays": 4,
  "weekData-firstDay": 1,
  "weekData-weekendStart": 6,
  "weekData-weekendEnd": 0,
};
