import Device from "../../kit/Device";
import { lacksTransitions } from "../../kit/oldBrowsers";
import type { ElementSet } from "../../platform/dom";
import { ANIMATION_END, whenEnded } from "../shared/endEvents";

const FADE_MS = 200;
const ZOOM_TIMEOUT_MS = 150;

/** Tells whether the browser can play the zoom. The stock browser of Android before 4.1 is left with the popup's fade. */
export function canZoom(): boolean {
  const { android, version } = Device.os;
  return !(android && version < 4.1 && !navigator.userAgent.toLowerCase().includes("chrome"));
}

export function zoomIn(root: ElementSet, done: () => void): void {
  if (!lacksTransitions()) root.css("display", "block");
  if (lacksTransitions() || Device.os.ios) root.hide().fadeIn(FADE_MS, done);
  else {
    play(root, "qelMDialogOpening", () => {
      // What opens at the first field needs to know where that stays.
      root.removeClass("qelMDialogOpening");
      done();
    });
  }
}

export function zoomOut(root: ElementSet, done: () => void): void {
  if (lacksTransitions()) root.fadeOut(FADE_MS, done);
  else play(root, "qelMDialogClosing", done);
}

function play(root: ElementSet, styleClass: string, done: () => void): void {
  whenEnded(root, ANIMATION_END, ZOOM_TIMEOUT_MS, () => {
    done();
    root.removeClass(styleClass);
  });
  root.addClass(styleClass);
}
