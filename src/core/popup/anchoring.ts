// Keeps open popups at their anchors while renderings replace, move and remove these.

import { getCore } from "../../kit/core";
import { afterRenderings } from "../rendering/afterRenderings";
import { isShown } from "../rendering/whenShown";
import { shownPopups } from "./stacking";

const followers = new Set<() => void>();
let isScheduled = false;

/** Whether a node is missing or hidden, and no rendering is pending that could bring it back. */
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

/** For what floats at an anchor without being a popup: calls `follow` whenever it may have moved. The result stops this. */
export function watchAnchor(follow: () => void): () => void {
  followers.add(follow);
  getCore().attachIntervalTimer(follow);
  return () => {
    followers.delete(follow);
    getCore().detachIntervalTimer(follow);
  };
}

afterRenderings.add(redockSoon);
