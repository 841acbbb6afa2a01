// The master area as an overlay that slides over the detail area.

import Device from "../../kit/Device";
import { TRANSITION_END, whenEnded } from "../shared/endEvents";
import type SplitContainer from "./SplitContainer";

const VISIBLE = "qelMSplitContainerMasterVisible";
const HIDDEN = "qelMSplitContainerMasterHidden";
const SLIDE_MS = 300;
const SLIDE_TIMEOUT_MS = 1000;

export const MASTER_WIDTH = 320;

/** For each container, what stops its running slide. */
const slideCancellers = new WeakMap<SplitContainer, () => void>();

export const applies = (split: SplitContainer): boolean => split._portraitHide() || split._hideMode();

export const isOpen = (split: SplitContainer): boolean => applies(split) && split._bMasterisOpen;

export function slideIn(split: SplitContainer): void {
  const isThere = split._bMasterOpening || (split._bMasterisOpen && !split._bMasterClosing);
  if (isThere || !split._oMasterNav.getDomRef()) return;
  startSlide(split, "0", () => split._afterShowMasterAnimation());
  split._bMasterOpening = true;
  split.fireBeforeMasterOpen();
  split._oMasterNav.$().removeClass(HIDDEN).addClass(VISIBLE);
}

export function slideOut(split: SplitContainer): void {
  if (!split._bMasterisOpen || split._bMasterClosing) return;
  startSlide(split, `-=${MASTER_WIDTH}`, () => split._afterHideMasterAnimation());
  split.fireBeforeMasterClose();
  split._oMasterNav.$().removeClass(VISIBLE).addClass(HIDDEN);
  split._bMasterClosing = true;
}

/** Starts a slide and calls `onEnd` after it. A browser without CSS transitions animates to `left` by script. */
function startSlide(split: SplitContainer, left: string, onEnd: () => void): void {
  endSlide(split);
  const master = split._oMasterNav.$();
  if (split._isMie9) {
    master.animate({ left }, SLIDE_MS, onEnd);
    slideCancellers.set(split, () => master.stop());
  } else {
    // Measuring makes the browser start from the place at rest, even one that it has not painted yet.
    master.get(0)?.getBoundingClientRect();
    slideCancellers.set(split, whenEnded(master, TRANSITION_END, SLIDE_TIMEOUT_MS, onEnd));
  }
}

export function endSlide(split: SplitContainer): void {
  slideCancellers.get(split)?.();
  split._bMasterOpening = split._bMasterClosing = false;
}

/** Puts the master area where the style sheet has it at rest, at once. */
export function clear(split: SplitContainer): void {
  endSlide(split);
  split._oMasterNav.$().removeClass([VISIBLE, HIDDEN]);
}

/** Marks the overlay as closed before the container renders, since a rendering draws it closed. */
export function reset(split: SplitContainer): void {
  if (!applies(split)) return;
  if (split._bMasterisOpen) split._oShowMasterBtn?.removeStyleClass("qelMSplitContainerMasterBtnHidden");
  endSlide(split);
  split._bMasterisOpen = false;
}

/**
 * Restores the overlay's state after the master area has rendered alone, which drops its classes and ends a running
 * slide.
 */
export function restore(split: SplitContainer): void {
  if (!applies(split)) return;
  if (split._bMasterClosing) return split._afterHideMasterAnimation();
  if (split._bMasterisOpen || split._bMasterOpening) split._oMasterNav.$().addClass(VISIBLE);
  if (split._bMasterOpening) split._afterShowMasterAnimation();
}

/** Puts a frame behind the overlay on Internet Explorer, where embedded objects would otherwise show through it. */
export function addBlindLayerOnInternetExplorer(split: SplitContainer): void {
  if (!Device.os.windows || !Device.browser.internet_explorer) return;
  split._oMasterNav.$().append('<iframe class="qelMSplitContainerMasterBlindLayer" src="about:blank"></iframe>');
}
