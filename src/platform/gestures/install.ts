import { keepFocusRingForKeys } from "./focusRing";
import { watchMouse } from "./mouse";
import { guardSecondTaps } from "./secondTap";
import { watchTouch } from "./touch";
import { enableTouchToMouseHandling } from "./touchToMouse";

/**
 * Makes a mouse and a finger look alike to listeners of element sets. Either gives "touchstart", "touchmove",
 * "touchend", "mousedown", "mouseup", "tap" and "click", once each, and "swipeleft" or "swiperight".
 */
export function installGestures(): void {
  guardSecondTaps();
  watchMouse();
  watchTouch();
  enableTouchToMouseHandling();
  keepFocusRingForKeys();
}
