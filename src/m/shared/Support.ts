import { VERSION } from "../../core/runtime/version";
import { getCore } from "../../kit/core";
import Device from "../../kit/Device";
import { load } from "../../kit/load";
import { clearDelayedCall, delayedCall, type TimerId } from "../../kit/timers";
import { libraryText } from "./texts";

const FINGERS = 3;
const HOLD_MS = 3000;

let holdTimer: TimerId | undefined;

/** A phone has no developer tools, so resting three fingers on the screen shows what a fault report needs. */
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

function onFingersChanged({ type, touches }: TouchEvent): void {
  clearDelayedCall(holdTimer);
  if (type === "touchstart" && touches?.length === FINGERS) holdTimer = delayedCall(HOLD_MS, Support, "open");
}

if (Device.support.touch) {
  for (const type of ["touchstart", "touchend", "touchcancel"] as const) {
    window.addEventListener(type, onFingersChanged, { capture: true, passive: true });
  }
}

export default Support;
