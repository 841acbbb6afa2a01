import Device from "../../kit/Device";
import { isAndroidBefore } from "../../kit/oldBrowsers";
import type { ElementSet } from "../../platform/dom";
import { TRANSITION_END, whenEnded } from "../shared/endEvents";

const TRANSPARENT_CLASS = "qelMPopoverTransparent";
const FADE_TIMEOUT_MS = 300;
/** Firefox starts no transition on a node that it has not painted yet. */
const FIREFOX_PAINT_MS = 50;

const isOldAndroid = () => isAndroidBefore(2.4);

/** Fades the popover in. Gives up, without calling `done`, as soon as the opening is no longer under way. */
export function fadeIn(root: ElementSet, skip: boolean, isUnderWay: () => boolean, done: () => void): void {
  if (skip || isOldAndroid()) return done();

  const unlessGivenUp = (step: () => void) => () => isUnderWay() && step();
  const reveal = unlessGivenUp(() => {
    whenEnded(root, TRANSITION_END, FADE_TIMEOUT_MS, unlessGivenUp(done));
    root.removeClass(TRANSPARENT_CLASS);
  });
  const display = unlessGivenUp(() => {
    // Measuring makes the browser take the transparent state as the start of the transition.
    root.addClass(TRANSPARENT_CLASS).css("display", "block").width();
    setTimeout(reveal, Device.browser.firefox ? FIREFOX_PAINT_MS : 0);
  });
  setTimeout(display, 0);
}

export function fadeOut(root: ElementSet, skip: boolean, done: () => void): void {
  if (skip || isOldAndroid()) return done();

  const complete = () => {
    done();
    root.removeClass(TRANSPARENT_CLASS);
  };
  whenEnded(root, TRANSITION_END, FADE_TIMEOUT_MS, () => setTimeout(complete, 0));
  root.addClass(TRANSPARENT_CLASS);
}
