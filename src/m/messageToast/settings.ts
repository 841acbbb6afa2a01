import { isA } from "../../base/classes";
import type Control from "../../core/Control";
import { CSSSize, Dock } from "../../core/dataTypes";
import { log } from "../../kit/log";
import { withDefaults } from "../../kit/objects";
import { type ElementSet, isElementSet } from "../../platform/dom";

export interface ToastSettings {
  /** Milliseconds from the call until the toast starts to fade. */
  duration: number;
  width: string;
  /** The point of the toast that docks. */
  my: string;
  /** The point of `of` at which the toast docks. */
  at: string;
  of: Control | HTMLElement | ElementSet | Window | Document;
  /** The distance from the dock point in pixels, horizontal and vertical. */
  offset: string;
  /** How the toast evades the window's edge. */
  collision: string;
  onClose: (() => unknown) | null;
  /** Whether a press elsewhere closes the toast. */
  autoClose: boolean;
  animationTimingFunction: string;
  /** The duration of the fade-out, in milliseconds. */
  animationDuration: number;
  closeOnBrowserNavigation: boolean;
}

export type ToastOptions = Partial<ToastSettings>;

export const DEFAULT_SETTINGS: ToastSettings = {
  duration: 3000,
  width: "15em",
  my: "center bottom",
  at: "center bottom",
  of: window,
  offset: "0 0",
  collision: "fit fit",
  onClose: null,
  autoClose: true,
  animationTimingFunction: "ease",
  animationDuration: 1000,
  closeOnBrowserNavigation: true,
};

/** The offset of a toast that was given no position. */
const ABOVE_LOWER_EDGE = "0 -64";
const COLLISION = /^(?:(?:fit|flip){2}|(?:fit|flip|none)(?: (?:fit|flip|none))?)$/i;
const TIMING_FUNCTION = /^(?:ease|linear|ease-in|ease-out|ease-in-out)$/i;

export function completeSettings(defaults: ToastSettings, options: ToastOptions): ToastSettings {
  const settings: ToastSettings = withDefaults(options, defaults);
  if ([options.my, options.at, options.of, options.offset].every((value) => value === undefined)) {
    settings.offset = ABOVE_LOWER_EDGE;
  }
  // The visible part of the page is meant, not all of it.
  if (settings.of === document) settings.of = window;
  return settings;
}

/** Logs an error for each invalid setting. The toast is shown all the same. */
export function validateSettings(settings: ToastSettings): void {
  const { width, of, offset, collision, onClose, autoClose, animationTimingFunction } = settings;
  checkDuration(settings.duration);
  check(CSSSize.isValid(width), `${width} is not of type "qel.ui.core.CSSSize" for property "width"`, "_validateWidth");
  for (const dock of [settings.my, settings.at]) {
    check(Dock.isValid(dock), `"${dock}" is not of type "qel.ui.core.Popup.Dock"`, "_validateDockPosition");
  }
  check(
    of === window || of instanceof Element || isElementSet(of) || isA(of, "qel.ui.core.Control"),
    '"of" needs to be an instance of qel.ui.core.Control or an Element or a DOM element set object or the window',
    "_validateOf",
  );
  check(
    typeof offset === "string",
    `${offset} is of type ${typeof offset}, expected "string" for property "offset"`,
    "_validateOffset",
  );
  check(
    COLLISION.test(collision),
    '"collision" needs to be a single value “fit”, “flip”, or “none”, or a pair for horizontal and vertical ' +
      'e.g. "fit flip”, "fit none", "flipfit"',
    "_validateCollision",
  );
  check(
    typeof onClose === "function" || onClose === null,
    '"onClose" should be a function or null',
    "_validateOnClose",
  );
  check(typeof autoClose === "boolean", '"autoClose" should be a boolean', "_validateAutoClose");
  check(
    TIMING_FUNCTION.test(animationTimingFunction),
    '"animationTimingFunction" should be a string, expected values: ease, linear, ease-in, ease-out, ease-in-out',
    "_validateAnimationTimingFunction",
  );
  checkDuration(settings.animationDuration);
}

function checkDuration(duration: number): void {
  const problem = '"iNumber" needs to be a finite positive nonzero integer';
  check(Number.isInteger(duration) && duration > 0, problem, "_isFiniteInteger");
}

function check(isValid: boolean, problem: string, rule: string): void {
  if (!isValid) log.error(`${problem} on qel.m.MessageToast.${rule}`);
}
