import { resources, type ResourceBundle } from "../../kit/resources";
import { resourceUrl } from "./resourceUrl";

/** The bundles that the framework's own libraries ship: the English base and German. Asking for others would fail. */
const SHIPPED_LOCALES = ["", "de"];

export function loadLibraryTexts(library: string, locale: string, includeInfo: boolean): ResourceBundle {
  const url = resourceUrl(library, "messagebundle.properties");
  const supportedLocales = library.startsWith("qel.") ? SHIPPED_LOCALES : undefined;
  return resources({ url, locale, includeInfo, supportedLocales });
}
