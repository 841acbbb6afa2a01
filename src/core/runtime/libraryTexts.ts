import { resources, type ResourceBundle } from "../../kit/resources";
import { resourceUrl } from "./resourceUrl";

/** What the framework's own libraries are translated into. No file is requested for another language. */
const TRANSLATIONS = ["de"];

export function loadLibraryTexts(library: string, locale: string, includeInfo: boolean): ResourceBundle {
  const url = resourceUrl(library, "messagebundle.properties");
  return resources({ url, locale, includeInfo, supportedLocales: library.startsWith("qel.") ? TRANSLATIONS : [] });
}
