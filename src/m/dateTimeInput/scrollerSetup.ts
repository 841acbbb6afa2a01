// What all date-time inputs share. It is read once, when the class is defined.

import IconPool from "../../core/icon/IconPool";
import Parameters from "../../core/theming/Parameters";
import Device from "../../kit/Device";
import { encodeHTML } from "../../kit/encoders";
import { includeStyleSheet } from "../../kit/includes";
import { getModulePath } from "../../kit/modulePaths";
import { charToUpperCase } from "../../kit/strings";
import { $ } from "../../platform/dom";
import Reelpick, { type Language, type Settings } from "../../platform/reelpick/Reelpick";
import { getLocale, getLocaleData } from "../shared/dates";
import { libraryText } from "../shared/texts";
import { defaultPatterns } from "./patterns";

export const THEME_CLASS = "qelMDTICustom";

/**
 * Falls back to English for a locale without a language. The default patterns, the `lang` setting
 * and the key of the text table all use this one value and must agree.
 */
const language = getLocale().getLanguage() ?? "en";

export const DEFAULT_PATTERNS = defaultPatterns(getLocaleData(), language);

function createLanguageTable(): Language {
  const data = getLocaleData();
  const text = (name: string) => encodeHTML(libraryText(`REELPICK_${name}`));
  return {
    setText: text("SET"),
    cancelText: text("CANCEL"),
    monthText: text("MONTH"),
    dayText: text("DAY"),
    yearText: text("YEAR"),
    hourText: text("HOURS"),
    minuteText: text("MINUTES"),
    secText: text("SECONDS"),
    nowText: text("NOW"),
    dayNames: data.getDaysStandAlone("wide"),
    dayNamesShort: data.getDaysStandAlone("abbreviated"),
    monthNames: data.getMonthsStandAlone("wide"),
    monthNamesShort: data.getMonthsStandAlone("abbreviated"),
  };
}

/** Reads the scroller settings that the theme defines. A value for this kind of device wins over the general one. */
function readThemeSettings(): Partial<Settings> {
  const parameters = Parameters.get();
  // Stays empty if no kind of device matches; the loop below then just reads the general parameter
  // twice.
  const device = (["phone", "tablet", "desktop"] as const).find((word) => Device.system[word]) ?? "";
  const settings: Partial<Settings> = {};

  function read<Key extends keyof Settings>(key: Key, convert: (text: string) => Settings[Key]): void {
    // The general parameter is read first, so that the one for the device, if there is one,
    // overwrites it.
    for (const word of ["", device]) {
      const text = parameters[`qelUiDTICustom${charToUpperCase(word)}${charToUpperCase(key)}`];
      // An empty text, or one that gives no number where one is needed, leaves the setting out:
      // "48px" is read as 48, while "auto" is skipped.
      if (text && !Number.isNaN(convert(text))) settings[key] = convert(text);
    }
  }

  const isTrue = (text: string) => text.toLowerCase() === "true";
  for (const key of ["mode", "display"] as const) read(key, String);
  for (const key of ["rows", "width", "height"] as const) read(key, (text) => parseInt(text, 10));
  read("showLabel", isTrue);
  // A theme can only switch the header on or off: "true" gives the scroller's placeholder for the
  // current value, other texts give false.
  read("headerText", (text) => isTrue(text) && "{value}");
  return settings;
}

/**
 * Starts a scroller on an input that is never put into the page, just to read its settings. The
 * result is undefined if no instance comes back.
 */
function readScrollerDefaults(): Settings | undefined {
  const probe = $("<input>");
  probe.reelpick({});
  return probe.reelpick("getInst")?.settings;
}

export const SCROLLER_DEFAULTS = readScrollerDefaults();

/**
 * The theme's settings are spread last, so they replace `mode` and `display` here. The last year
 * is worked out once, at loading.
 */
export const BASE_SETTINGS: Partial<Settings> = {
  endYear: new Date().getFullYear() + 10,
  lang: language,
  mode: "mixed",
  display: "modal",
  theme: THEME_CLASS,
  ...readThemeSettings(),
};

includeStyleSheet(`${getModulePath("qel.ui.thirdparty.reelpick", "/css/")}reelpick-core.css`);
IconPool.insertFontFaceStyle();
// Stored under the same key as `lang` above, by which the scroller finds its texts.
Reelpick.i18n[language] = createLanguageTable();
