/*
 * Offers animation frames under whichever name the browser knows, with a timer of about 16.7 ms as
 * a substitute. Callers keep the number from `requestFrame` and hand it to `cancelFrame`.
 */
import { charToUpperCase } from "../../kit/strings";

type FrameRequest = (callback: () => void, element?: HTMLElement) => number;
type FrameCancel = (id: number) => void;

const FRAME_DURATION = 1000 / 60;

/** Returns the name under which this browser has one of the functions for animation frames. */
function findName(name: string): string | undefined {
  // For `requestAnimationFrame` this also tries `webkitRequestAnimationFrame` and
  // `mozRequestAnimationFrame`, the standard name first.
  const capitalised = charToUpperCase(name);
  return [name, `webkit${capitalised}`, `moz${capitalised}`].find((form) => Reflect.get(window, form));
}

const requestName = findName("requestAnimationFrame");

export const requestFrame: FrameRequest = requestName
  ? (callback, element) => (Reflect.get(window, requestName) as FrameRequest)(callback, element)
  : (callback) => window.setTimeout(callback, FRAME_DURATION);

export const cancelFrame: FrameCancel = (id) =>
  (Reflect.get(window, findName("cancelAnimationFrame") ?? "clearTimeout") as FrameCancel)(id);
