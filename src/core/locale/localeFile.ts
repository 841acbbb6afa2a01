/**
 * Describes the flat layout of a locale file, where joined keys such as `days-format-wide` are
 * typed by their prefix. The unions name the parts that callers choose from.
 */
export type NameWidth = "narrow" | "abbreviated" | "wide";
export type DateStyle = "short" | "medium" | "long" | "full";
export type NumberSymbol = "decimal" | "group" | "plusSign" | "minusSign" | "percentSign";

/**
 * The explicit `undefined` makes callers deal with a code that has no entry.
 */
type Table<Value> = Readonly<Record<string, Value | undefined>>;

/** The flat keys of a locale file. Those that may be undefined are missing from the built-in default data. */
export interface LocaleFile {
  orientation: "left-to-right" | "right-to-left";
  languages: Table<string>;
  scripts: Table<string>;
  territories: Table<string>;
  [names: `${"months" | "days" | "quarters" | "dayPeriods"}-${string}`]: readonly string[];
  [pattern: `${"date" | "time" | "dateTime"}Format-${string}`]: string;
  intervalFormatFallback: string;
  /**
   * The hyphen keeps `intervalFormatFallback` out of this signature, so that key stays a required
   * string.
   */
  [intervalPattern: `intervalFormat-${string}`]: string | undefined;
  [relativeText: `dateField-${string}`]: string | undefined;
  decimalFormat: { standard: string };
  percentFormat: { standard: string };
  currencyFormat: { standard: string; accounting?: string };
  /**
   * `decimalFormat` itself has no hyphen and is typed on its own above; this covers keys such as
   * `decimalFormat-short`.
   */
  [compactPatterns: `decimalFormat-${string}`]: Table<string> | undefined;
  [symbol: `symbols-latn-${string}`]: string;
  currencyDigits?: Table<number>;
  currencySymbols?: Table<string>;
  [weekSetting: `weekData-${string}`]: number;
}
