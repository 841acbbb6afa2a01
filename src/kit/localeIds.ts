/**
 * A locale id names a language in the files of a resource bundle: "de_CH" for the language tag "de-CH".
 * The empty id stands for the raw file, which has no suffix.
 */

const LANGUAGE_TAG = /^([a-z]{2,3})(?:-([a-z]{4}))?(?:-([a-z]{2}|\d{3}))?((?:-[a-z\d]+)*)$/;
const VARIANT = /^(?:-x)?-([a-z\d]{5,8}|\d[a-z\d]{3})\b/;

/** Bundle files go by the older codes of these languages. */
const FILE_LANGUAGES: Record<string, string> = { he: "iw", nb: "no", nn: "no", sr: "sh" };
const TAG_LANGUAGES: Record<string, string> = { iw: "he", sh: "sr-Latn" };

/** Returns the locale id for a language tag or a locale id; "en" when it is neither. */
export function toLocaleId(locale: string): string {
  if (locale === "") return "";
  const match = LANGUAGE_TAG.exec(locale.toLowerCase().replaceAll("_", "-"));
  if (!match) return "en";

  const [, language, script, givenRegion, rest] = match;
  const region = givenRegion ?? (language === "zh" ? chineseRegion(script) : undefined);
  return [FILE_LANGUAGES[language] ?? language, region?.toUpperCase(), VARIANT.exec(rest)?.[1]]
    .filter(Boolean)
    .join("_");
}

function chineseRegion(script: string | undefined): string | undefined {
  return script && (script === "hant" ? "TW" : "CN");
}

export function toLanguageTag(localeId: string): string {
  const [language, ...rest] = localeId.split("_");
  return [TAG_LANGUAGES[language] ?? language, ...rest].join("-");
}

/** Returns the ids under which a text is looked for, from the given one through English to the raw file. */
export function fallbackChain(localeId: string): string[] {
  return localeId === "" ? [""] : [localeId, ...fallbackChain(nextLocaleId(localeId))];
}

function nextLocaleId(localeId: string): string {
  if (localeId === "zh_HK") return "zh_TW";
  const cut = localeId.lastIndexOf("_");
  if (cut > 0) return localeId.slice(0, cut);
  return localeId === "en" ? "" : "en";
}

/** Returns whether a list of language tags or ids admits the id. An empty list admits all. */
export function isSupportedLocale(localeId: string, supported: readonly string[] = []): boolean {
  return supported.length === 0 || supported.some((language) => toLocaleId(language) === localeId);
}

/** The codes that a text bundle service needs for locales that a language header cannot tell apart. */
export const SERVICE_LANGUAGE_CODES: Readonly<Record<string, string>> = {
  en_US_qelpsd: "PSD",
  en_US_qeltrc: "TRC",
  zh_CN: "ZH",
  zh_TW: "ZT",
};
