import { resources, type ResourceBundle } from "../../kit/resources";
import { resourceUrl } from "./resourceUrl";

/** The bundles that most of the framework's libraries ship: the English base and German. Asking for others would fail. */
const SHIPPED_LOCALES = ["", "de"];

// prettier-ignore
const LAYOUT_LOCALES = [
  "", "ar", "bg", "ca", "cs", "da", "de", "el", "en", "es", "et", "fi", "fr", "hi", "hr", "hu", "id", "it", "iw", "ja",
  "ko", "lt", "lv", "ms", "nl", "no", "pl", "pt", "ro", "ru", "sh", "sk", "sl", "sv", "th", "tr", "uk", "vi", "zh_CN",
  "zh_TW",
];

/**
 * Returns the locales for which a library ships texts; undefined for an application's library, whose files are not
 * known.
 */
function localesOf(library: string): string[] | undefined {
  if (library === "qel.ui.layout") return LAYOUT_LOCALES;
  return library.startsWith("qel.") ? SHIPPED_LOCALES : undefined;
}

export function loadLibraryTexts(library: string, locale: string, includeInfo: boolean): ResourceBundle {
  const url = resourceUrl(library, "messagebundle.properties");
  return resources({ url, locale, includeInfo, supportedLocales: localesOf(library) });
}
