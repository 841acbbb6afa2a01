/*
 * Probes the window and document for what the browser can do, using the detected browser to
 * overrule two of the answers. The result decides, for example, whether range sets use media
 * queries or measure the width.
 */
import type { BrowserRecord } from "./browser";

export interface Features {
  touch: boolean;
  pointer: boolean;
  matchmedia: boolean;
  /**
   * Without it, range sets listen to window events instead.
   */
  matchmedialistener: boolean;
  orientation: boolean;
  retina: boolean;
  websocket: boolean;
  input: { placeholder: boolean };
}

export function detectFeatures(browser: BrowserRecord): Features {
  const { DocumentTouch, retina } = window as { DocumentTouch?: new () => object; retina?: unknown };
  const touch = "ontouchstart" in window || (!!DocumentTouch && document instanceof DocumentTouch);
  const matchmedia = typeof window.matchMedia === "function";
  // Turns off only the listening to media queries; matchmedia itself stays available.
  const isOldSafari = !!browser.safari && browser.version < 6;
  return {
    touch: touch && !browser.phantomJS,
    pointer: typeof window.PointerEvent === "function",
    matchmedia,
    matchmedialistener: matchmedia && !isOldSafari && !!matchMedia("screen and (max-width:0px)")?.addListener,
    orientation: "orientation" in window && "onorientationchange" in window,
    retina: !!retina || window.devicePixelRatio >= 2,
    websocket: typeof window.WebSocket === "function",
    input: { placeholder: "placeholder" in document.createElement("input") },
  };
}
