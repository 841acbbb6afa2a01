import Popup, { type SavedFocus } from "../../core/popup/Popup";
import { getCore } from "../../kit/core";
import { containsOrEquals, firstFocusable, focus, lastFocusable, owningControl } from "../../kit/dom";
import { keepsFocus } from "../shared/popups";
import type Popover from "./Popover";

/** Creates a delegate that restores the focus after a rendering. Without the focus, the popover would close. */
export function createFocusKeeper(popover: Popover): object {
  let focusedId: string | undefined;
  return {
    onBeforeRendering() {
      focusedId = owningControl(document.activeElement)?.getId();
    },
    onAfterRendering() {
      const hasFocus = containsOrEquals(popover.getDomRef(), document.activeElement);
      if (!hasFocus && !keepsFocus(popover, popover.oPopup)) getCore().byId(focusedId)?.focus();
    },
  };
}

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
