import { VERSION } from "../../core/runtime/version";
import { getCore } from "../../kit/core";
import { load } from "../../kit/load";
import { libraryText } from "./texts";

/** What a phone shows when three fingers rest on its screen (`restingFingers.ts`). */
const Support = {
  /** Describes the versions, the configuration and the device, a line each. */
  describe(): string {
    const configuration = getCore().getConfiguration();
    return [
      libraryText("SUPPORT_VERSION", [VERSION]),
      libraryText("SUPPORT_LIBRARIES", [Object.keys(getCore().getLoadedLibraries()).join(", ")]),
      libraryText("SUPPORT_THEME", [configuration.getTheme()]),
      libraryText("SUPPORT_LANGUAGE", [configuration.getLanguage()]),
      libraryText("SUPPORT_WINDOW", [window.innerWidth, window.innerHeight, window.devicePixelRatio]),
      libraryText("SUPPORT_BROWSER", [navigator.userAgent]),
    ].join("\n");
  },

  open(): void {
    load("qel/m/MessageBox").show(Support.describe(), { title: libraryText("SUPPORT_TITLE") });
  },
};

export default Support;
