// Keeps open popups at their anchors while renderings replace, move and remove these.

import { getCore } from "../../kit/core";
import { afterRenderings } from "../rendering/afterRenderings";
import { isShown } from "../rendering/whenShown";
import { shownPopups } from "./stacking";

const followers = new Set<() => void>();
let isScheduled = false;

/** Until the next rendering has ended, what is about to be in it may be missing from the page. */
const isRenderingDue = () => getCore()._sRerenderTimer !== undefined || getCore()._bRendering;

/** Tells whether a node is missing or hidden, with no rendering pending that could bring it back. */
export const isLost = (node: Element | null | undefined): boolean => !(node && isShown(node)) && !isRenderingDue();

/**
 * Docks all open popups again once the running script has ended. By then its renderings have settled, and the scroll
 * positions are back. If another is due, that calls this again. Parents come before their children, since they were opened first.
 */
export function redockSoon(): void {
  if (isScheduled || shownPopups.size + followers.size === 0) return;
  isScheduled = true;
  queueMicrotask(() => {
    try {
      if (isRenderingDue()) return;
      for (const popup of shownPopups) popup._redock();
      for (const follow of followers) follow();
    } finally {
      isScheduled = false;
    }
  });
}

/** Tells whether the popups are about to be docked again. Until then, an anchor that has moved says nothing. */
export const isDockingSoon = (): boolean => isScheduled || isRenderingDue();

/**
 * Calls `follow` whenever an anchor may have moved, for what floats without being a popup. Returns a function that
 * stops this.
 */
export function watchAnchor(follow: () => void): () => void {
  followers.add(follow);
  getCore().attachIntervalTimer(follow);
  return () => {
    followers.delete(follow);
    getCore().detachIntervalTimer(follow);
  };
}

afterRenderings.add(redockSoon);
