const GERMAN_DAY_PERIODS = ["vorm.", "nachm."];

/** Where Qel's locale files differ from CLDR. A map is merged into CLDR's; any other value replaces it. */
export const LOCALE_OVERRIDES: Record<string, Record<string, string | string[] | Record<string, string>>> = {
  de: {
    "dateTimeFormat-full": "{1} {0}",
    "dateTimeFormat-long": "{1} {0}",
    "dateTimeFormat-medium": "{1} {0}",
    "dateTimeFormat-short": "{1} {0}",
    intervalFormatFallback: "{0} - {1}",
    "dayPeriods-format-abbreviated": GERMAN_DAY_PERIODS,
    "dayPeriods-format-narrow": GERMAN_DAY_PERIODS,
    "dayPeriods-format-wide": GERMAN_DAY_PERIODS,
    "dayPeriods-standAlone-abbreviated": GERMAN_DAY_PERIODS,
    "dayPeriods-standAlone-narrow": GERMAN_DAY_PERIODS,
    "dayPeriods-standAlone-wide": GERMAN_DAY_PERIODS,
    "dateField-day-relative--1": "Gestern",
    "dateField-day-relative-0": "Heute",
    "dateField-day-relative-1": "Morgen",
  },
  pt: {
    intervalFormatFallback: "{0} - {1}",
  },
  zh_CN: {
    "dateFormat-short": "yy/M/d",
    "timeFormat-full": "zzzz ah:mm:ss",
    "timeFormat-long": "z ah:mm:ss",
    "timeFormat-medium": "ah:mm:ss",
    "timeFormat-short": "ah:mm",
    "decimalFormat-short": { "1000-other": "0千" },
    "decimalFormat-long": { "1000-other": "0千" },
  },
  zh_TW: {
    intervalFormatFallback: "{0}至{1}",
  },
};

/** Currency symbols that could not be read back from an amount. Without a symbol the code is written. */
export const SYMBOL_OVERRIDES = new Map([
  ["XCG", ""], // ends in a dot, which would pass for a separator
  ["XOF", "CFA"], // "F CFA" without its space is the symbol of XAF
  ["XXX", ""], // "no currency", whose symbol is the placeholder "¤" itself
]);

/** Rare currencies whose entry in the table of digits would only repeat the default. */
export const UNLISTED_CURRENCIES = new Set(["AMD", "BYN", "GYD", "MNT", "MUR", "SLE", "TZS", "UZS", "VEF"]);

/** Plural categories that a language's compact patterns list although they read like "other". */
export const EXTRA_PLURALS: Record<string, string[] | undefined> = { he: ["two", "many"] };
