/*
 * Builds one JSON text per locale from the installed CLDR packages and the tables of
 * localeOverrides.ts. buildLocaleData goes through SOURCES, gathers key and value pairs from the
 * functions for names, calendar, numbers, currencies and week, and makes them one flat record. The
 * overrides come last, so they win over what CLDR says. The readers at the end unwrap the CLDR
 * documents; branch and text throw with the path they looked for, so a changed package layout
 * stops the build instead of leaving holes in the data.
 */
import { readFileSync } from "node:fs";
import { createRequire } from "node:module";
import { EXTRA_PLURALS, LOCALE_OVERRIDES, SYMBOL_OVERRIDES, UNLISTED_CURRENCIES } from "./localeOverrides.ts";

/** A CLDR document: nested records with texts at the leaves. */
interface Tree {
  [key: string]: Tree | string;
}

type Entry = [key: string, value: unknown];

/** Per locale file, the CLDR locale it is made from and the territory whose week it follows. */
const SOURCES = {
  de: { locale: "de", territory: "DE" },
  en: { locale: "en", territory: "US" },
  fr: { locale: "fr", territory: "FR" },
  he: { locale: "he", territory: "IL" },
  pt: { locale: "pt", territory: "BR" },
  zh_CN: { locale: "zh", territory: "CN" },
  zh_TW: { locale: "zh-Hant", territory: "TW" },
};

const LICENSE =
  "Derived from the Unicode Common Locale Data Repository (CLDR), copyright Unicode, Inc., " +
  "and used under the Unicode License v3: https://www.unicode.org/license.txt";

const STYLES = ["full", "long", "medium", "short"];
const WIDTHS = ["abbreviated", "narrow", "wide"];
/**
 * The order is part of the output: day names are listed from Sunday on, and weekEntries writes a
 * day as its index here, so "mon" becomes 1.
 */
const WEEKDAYS = ["sun", "mon", "tue", "wed", "thu", "fri", "sat"];
const SYMBOLS = [
  ...["decimal", "group", "list", "percentSign", "plusSign", "minusSign"],
  ...["exponential", "superscriptingExponent", "perMille", "infinity", "nan"],
];

/** The locale files, as a map from resource name to JSON text. */
export function buildLocaleData(): Record<string, string> {
  // Computed once, outside the loop, because these entries do not depend on the locale.
  const currencies = currencyEntries();
  const files = Object.entries(SOURCES).map(([id, { locale, territory }]) => {
    const data = Object.fromEntries([
      ["__license", LICENSE],
      ["orientation", orientationOf(locale)],
      ...displayNameEntries(locale),
      ...calendarEntries(locale),
      ...dateFieldEntries(locale),
      ...numberEntries(locale),
      ...currencies,
      ...weekEntries(territory),
    ]);
    for (const [key, value] of Object.entries(LOCALE_OVERRIDES[id] ?? {})) {
      // A map is merged into a new object, so the currency tables shared by the files stay
      // untouched. For zh_CN, "decimalFormat-short" gets its own "1000-other" and keeps the other
      // powers of ten.
      data[key] = typeof value === "string" || Array.isArray(value) ? value : Object.assign({}, data[key], value);
    }
    return [`qel/ui/core/cldr/${id}.json`, JSON.stringify(data)];
  });
  return Object.fromEntries(files);
}

/**
 * CLDR lists variants of a name beside the name itself. The filter drops a code such as
 * "HK-alt-short" and keeps "HK".
 */
function displayNameEntries(locale: string): Entry[] {
  return ["languages", "scripts", "territories"].map((kind) => {
    const names = texts(readMain("localenames", locale, kind), "localeDisplayNames", kind);
    return [kind, Object.fromEntries(names.filter(([code]) => !/-(alt|menu)-/.test(code)))];
  });
}

function calendarEntries(locale: string): Entry[] {
  const calendar = branch(readMain("dates", locale, "ca-gregorian"), "dates", "calendars", "gregorian");
  // Reads one pattern per style: the key "dateFormat" with the path "dateFormats" gives
  // "dateFormat-full" to "dateFormat-short".
  const patterns = (key: string, ...path: string[]) =>
    STYLES.map((style): Entry => [`${key}-${style}`, datePattern(text(calendar, ...path, style))]);
  return [
    ...patterns("dateFormat", "dateFormats"),
    ...patterns("timeFormat", "timeFormats"),
    ...patterns("dateTimeFormat", "dateTimeFormats-atTime", "standard"),
    ...intervalEntries(branch(calendar, "dateTimeFormats", "intervalFormats")),
    ...nameEntries(calendar, "months", WIDTHS, countTo(12)),
    ...nameEntries(calendar, "days", [...WIDTHS, "short"], WEEKDAYS),
    ...nameEntries(calendar, "quarters", WIDTHS, countTo(4)),
    ...nameEntries(calendar, "dayPeriods", WIDTHS, ["am", "pm"]),
  ];
}

/** Returns a locale's interval patterns: those of the English list, without those for eras and flexible day periods. */
function intervalEntries(intervals: Tree): Entry[] {
  const path = ["dates", "calendars", "gregorian", "dateTimeFormats", "intervalFormats"];
  const english = branch(readMain("dates", "en", "ca-gregorian"), ...path);
  // The test on the first letter also drops "intervalFormatFallback", which is a text in the same
  // section and would make branch throw below.
  const skeletons = Object.keys(english).filter((skeleton) => /^[dhHMy]/.test(skeleton));
  // Keys come from English but patterns from the locale, so the files have the same interval keys.
  // A locale that lacks one of them stops the build.
  return [
    ["intervalFormatFallback", datePattern(text(intervals, "intervalFormatFallback"))],
    ...skeletons.flatMap((skeleton) =>
      Object.keys(branch(english, skeleton)).map((field): Entry => [
        `intervalFormat-${skeleton}-${field}`,
        datePattern(text(intervals, skeleton, field)),
      ]),
    ),
  ];
}

/**
 * Names become arrays in the order of the keys, so January is at index 0 of "months-format-wide".
 * The output writes "standAlone" where CLDR has "stand-alone".
 */
function nameEntries(calendar: Tree, kind: string, widths: string[], keys: string[]): Entry[] {
  return Object.entries({ format: "format", standAlone: "stand-alone" }).flatMap(([context, source]) =>
    widths.map((width): Entry => {
      const names = keys.map((key) => text(calendar, kind, source, width, key));
      return [`${kind}-${context}-${width}`, names];
    }),
  );
}

function dateFieldEntries(locale: string): Entry[] {
  const fields = branch(readMain("dates", locale, "dateFields"), "dates", "fields");
  return ["year", "month", "day"].flatMap((unit): Entry[] => [
    [`dateField-${unit}-displayName`, capitalize(text(fields, unit, "displayName"))],
    ...[-1, 0, 1].map((n): Entry => [`dateField-${unit}-relative-${n}`, text(fields, unit, `relative-type-${n}`)]),
    ...["past", "future"].map((tense): Entry => [
      `dateField-${unit}-relative-${tense}-other`,
      text(fields, unit, `relativeTime-type-${tense}`, "relativeTimePattern-count-other"),
    ]),
  ]);
}

function numberEntries(locale: string): Entry[] {
  const numbers = branch(readMain("numbers", locale, "numbers"), "numbers");
  const latin = (kind: string) => branch(numbers, `${kind}-numberSystem-latn`);
  const pattern = (kind: string, context = "standard") => numberText(text(latin(`${kind}Formats`), context));
  const standard = pattern("currency");
  const accounting = pattern("currency", "accounting");
  // The accounting pattern is written only where it differs from the standard one. Both have lost
  // their direction marks by then, so a difference in those alone does not count.
  return [
    ...["decimal", "percent", "scientific"].map((kind): Entry => [`${kind}Format`, { standard: pattern(kind) }]),
    ["currencyFormat", accounting === standard ? { standard } : { standard, accounting }],
    ...["short", "long"].map((style): Entry => [
      `decimalFormat-${style}`,
      compactPatterns(branch(latin("decimalFormats"), style, "decimalFormat"), EXTRA_PLURALS[locale]),
    ]),
    ...SYMBOLS.map((name): Entry => [`symbols-latn-${name}`, plainBlanks(text(latin("symbols"), name))]),
  ];
}

/** Returns the compact number patterns, keyed by power of ten and plural category: "1000-one". */
function compactPatterns(formats: Tree, extraPlurals: string[] = []): Record<string, string> {
  const patterns: Record<string, string> = {};
  for (const [key, pattern] of texts(formats)) {
    // "1000-count-one" gives the power "1000" and the plural "one". Powers run from 1000 to a 1
    // with 14 zeros; a key of another form leaves power undefined and is skipped.
    const [, power, plural] = /^(10{3,14})-count-([a-z]+)$/.exec(key) ?? [];
    if (!power) continue;
    // For Hebrew the pattern for "other" also fills "two" and "many". The first pattern stored
    // under a key stays, so one that CLDR lists earlier for "two" is not replaced.
    for (const category of plural === "other" ? [...extraPlurals, plural] : [plural]) {
      patterns[`${power}-${category}`] ??= numberText(pattern);
    }
  }
  return patterns;
}

/** Digits and symbols are the same everywhere; the root locale's symbols are those that name one currency only. */
function currencyEntries(): Entry[] {
  const fractions = readSupplemental("currencyData", "fractions");
  const digits = Object.keys(fractions)
    .filter((code) => !UNLISTED_CURRENCIES.has(code))
    .map((code) => [code, Number(text(fractions, code, "_digits"))]);
  const currencies = branch(readMain("numbers", "und", "currencies"), "numbers", "currencies");
  // An empty override counts as an answer here, since ?? passes over null and undefined only; the
  // filter then drops it, as it drops a symbol that merely repeats the code.
  const symbols = Object.keys(currencies)
    .map((code) => [code, SYMBOL_OVERRIDES.get(code) ?? branch(currencies, code).symbol])
    .filter(([code, symbol]) => symbol && symbol !== code);
  return [
    ["currencyDigits", Object.fromEntries(digits)],
    ["currencySymbols", Object.fromEntries(symbols)],
  ];
}

function weekEntries(territory: string): Entry[] {
  const setting = (name: string) => {
    const byTerritory = readSupplemental("weekData", name);
    // "001" is CLDR's code for the world, whose setting holds for territories without an entry of
    // their own.
    return text(byTerritory, territory in byTerritory ? territory : "001");
  };
  return [
    ["weekData-minDays", Number(setting("minDays"))],
    ...["firstDay", "weekendStart", "weekendEnd"].map((name): Entry => [
      `weekData-${name}`,
      WEEKDAYS.indexOf(setting(name)),
    ]),
  ];
}

function orientationOf(locale: string): string {
  // maximize() adds the likely script: "he" becomes "he-Hebr-IL", and the script table marks Hebr
  // as written from right to left.
  const script = new Intl.Locale(locale).maximize().script ?? "Latn";
  const scripts = branch(readJson("cldr-core/scriptMetadata.json"), "scriptMetadata");
  return text(scripts, script, "rtl") === "YES" ? "right-to-left" : "left-to-right";
}

/** Users type dates with plain blanks, and the date format knows two day periods only. */
function datePattern(pattern: string): string {
  // Turns thin and narrow no-break spaces into plain ones, and the flexible day period into am/pm:
  // "Bh:mm" becomes "ah:mm".
  return pattern.replace(/[\u2009\u202f]/g, " ").replaceAll("B", "a");
}

/** Drops the direction marks. Only the signs keep theirs, so that a Hebrew "-5" does not show as "5-". */
function numberText(source: string): string {
  return plainBlanks(source.replace(/[\u200e\u200f]/g, ""));
}

function plainBlanks(source: string): string {
  // The narrow no-break space, as in French number groups, becomes the ordinary no-break space, so
  // a number still does not wrap.
  return source.replaceAll("\u202f", "\u00a0");
}

function capitalize(word: string): string {
  return word.charAt(0).toUpperCase() + word.slice(1);
}

/**
 * Gives texts because CLDR keys months and quarters that way: countTo(4) is "1", "2", "3", "4".
 */
function countTo(last: number): string[] {
  return Array.from({ length: last }, (_, index) => String(index + 1));
}

function readMain(area: string, locale: string, file: string): Tree {
  return branch(readJson(`cldr-${area}-full/main/${locale}/${file}.json`), "main", locale);
}

function readSupplemental(file: string, section: string): Tree {
  // These documents repeat the file's name as a key, so "weekData" serves for both the path and
  // the section.
  return branch(readJson(`cldr-core/supplemental/${file}.json`), "supplemental", file, section);
}

function readJson(packagePath: string): Tree {
  // Resolves the package from this module's place, not from the working directory. The file is
  // parsed anew on each call.
  return JSON.parse(readFileSync(createRequire(import.meta.url).resolve(packagePath), "utf8"));
}

/**
 * Follows the keys down and returns the tree itself for an empty path. Meeting a text or nothing
 * on the way throws, with the whole path in the message.
 */
function branch(tree: Tree, ...path: string[]): Tree {
  return path.reduce((parent, key) => {
    const child = parent[key];
    if (typeof child !== "object") throw new Error(`CLDR has no section ${path.join("/")}`);
    return child;
  }, tree);
}

/**
 * The last key names the leaf and those before it the section, so at least one key is needed.
 */
function text(tree: Tree, ...path: string[]): string {
  const leaf = branch(tree, ...path.slice(0, -1))[path[path.length - 1]];
  if (typeof leaf !== "string") throw new Error(`CLDR has no text ${path.join("/")}`);
  return leaf;
}

/**
 * Suits flat sections only: a nested section among the children makes text throw.
 */
function texts(tree: Tree, ...path: string[]): [key: string, text: string][] {
  const section = branch(tree, ...path);
  return Object.keys(section).map((key) => [key, text(section, key)]);
}
