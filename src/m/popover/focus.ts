import Popup, { type SavedFocus } from "../../core/popup/Popup";
import { getCore } from "../../kit/core";
import { firstFocusable, focus, lastFocusable } from "../../kit/dom";
import type Popover from "./Popover";

/** Returns the focus to where it was before the opening, and tells whether that moved it. */
export function giveFocusBack(popup: Popup, saved: SavedFocus | null | undefined): boolean {
  if (!saved || !popup.restoreFocus) return false;
  const focusedIds = [getCore().getCurrentFocusedControlId(), document.activeElement?.id];
  if (focusedIds.includes(saved.sFocusId)) return false;
  Popup.applyFocusInfo(saved);
  return true;
}

/** Sends the focus from a sentinel round to the other end of the popover. */
export function wrapFocus(popover: Popover, target: HTMLElement): void {
  const root = popover.getDomRef();
  if (target === popover.getDomRef("firstfe")) focus(lastFocusable(root) ?? root);
  else if (target === popover.getDomRef("lastfe")) focus(firstFocusable(root) ?? root);
}
