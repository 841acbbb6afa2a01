// Keeps open popups at their anchors while renderings replace, move and remove these.

import { getCore } from "../../kit/core";
import { afterRenderings } from "../rendering/afterRenderings";
import { isShown } from "../rendering/whenShown";
import { shownPopups } from "./stacking";

const followers = new Set<() => void>();
let isScheduled = false;

/** Tells whether a node is missing or hidden, with no rendering pending that could bring it back. */
export function isLost(node: Element | null | undefined): boolean {
  return !(node && isShown(node)) && getCore()._sRerenderTimer === undefined;
}

/**
 * Docks all open popups again once the running script has ended. By then its renderings have settled, and the scroll
 * positions are back. Parents come before their children, since they were opened first.
 */
export function redockSoon(): void {
  if (isScheduled || shownPopups.size + followers.size === 0) return;
  isScheduled = true;
  queueMicrotask(() => {
    try {
      for (const popup of shownPopups) popup._redock();
      for (const follow of followers) follow();
    } finally {
      isScheduled = false;
    }
  });
}

/** Tells whether the popups are about to be docked again. Until then, an anchor that has moved says nothing. */
export const isDockingSoon = (): boolean => isScheduled;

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
