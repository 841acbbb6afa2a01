import { loadResource } from "../../kit/loadResource";
import Locale from "../Locale";
import { M_DEFAULT_DATA } from "./defaultData";
import type { LocaleFile } from "./localeFile";

/** Language codes that have been replaced, and Norwegian, whose data is that of Bokmål. */
const CURRENT_LANGUAGES = new Map(Object.entries({ iw: "he", ji: "yi", in: "id", sh: "sr", no: "nb" }));
const CHINESE_REGIONS = new Map(Object.entries({ Hans: "CN", Hant: "TW" }));

const shippedIds: readonly string[] | undefined = Locale._cldrLocales;

/** Holds the ids of loaded files ("de") as well as the ids that they have served ("de_AT"). */
const filesById = new Map<string, LocaleFile>();

/** Returns the data of the locale's language and region, else of its language, else the default data. */
export function findLocaleFile(locale: Locale): LocaleFile {
  const givenLanguage = locale.getLanguage() ?? "";
  const language = CURRENT_LANGUAGES.get(givenLanguage) ?? givenLanguage;
  const impliedRegion = language === "zh" ? CHINESE_REGIONS.get(locale.getScript() ?? "") : undefined;
  const region = locale.getRegion() || impliedRegion || "";
  const id = `${language}_${region}`;

  const file = (language && ((region && lookUp(id)) || lookUp(language))) || M_DEFAULT_DATA;
  filesById.set(id, file);
  return file;
}

function lookUp(id: string): LocaleFile | undefined {
  if (!filesById.has(id) && (shippedIds?.includes(id) ?? true)) {
    const file = loadResource<LocaleFile>(`qel/ui/core/cldr/${id}.json`, { dataType: "json", failOnError: false });
    if (file) filesById.set(id, file);
  }
  return filesById.get(id);
}
