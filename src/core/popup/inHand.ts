// A popup stays where it is while somebody points at it or presses something in it. Otherwise a press would hit the neighbour
// of the entry for which it is meant.

import { findPressed } from "../control/currentPress";
import type Popup from "./Popup";

/** Where the mouse is, if it is in the window. A finger rests nowhere. */
let mouse: PointerEvent | undefined;

const follow = (event: PointerEvent) => (mouse = event.pointerType === "mouse" ? event : undefined);
addEventListener("pointermove", follow, true);
addEventListener("pointerdown", follow, true);
document.documentElement.addEventListener("pointerleave", () => (mouse = undefined));

function isInHand(popup: Popup): boolean {
  const root = popup._$(false, true)[0] as HTMLElement | undefined;
  if (!root) return false;
  if (root.contains(findPressed()?.getDomRef() ?? null)) return true;
  // A rendering has made a new node, of which the browser can't tell yet whether the mouse is over it.
  const { left, top, right, bottom } = root.getBoundingClientRect();
  return !!mouse && mouse.clientX >= left && mouse.clientX < right && mouse.clientY >= top && mouse.clientY < bottom;
}

/** Has the popup docked where its anchor is now for as long as it is in hand, even if that moves. */
export function holdInHand(popup: Popup): void {
  popup._oHeldOfRect = isInHand(popup) ? (popup._oHeldOfRect ?? popup._oLastOfRect) : null;
}
