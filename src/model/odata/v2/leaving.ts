// An application that removes an entry mostly leaves its page then: at once, when all is saved, or after a message.

import { isA } from "../../../base/classes";
import { focusAndPress } from "../../../base/managed/atWork";
import { withAncestors } from "../../../base/managed/children";
import type ManagedObject from "../../../base/ManagedObject";
import { delayedCall } from "../../../kit/timers";

/** The time in which a page is left, also by a step back in the browser's history. */
const LEAVING_MS = 100;

/** Calls back unless the application leaves the place of an object. As long as a dialog is open, it still may. */
export function unlessLeft(object: ManagedObject, callback: () => void): void {
  delayedCall(LEAVING_MS, null, () => {
    if (isLeft(object)) return;
    const line = withAncestors(object);
    const isAsking = focusAndPress
      .find()
      .some(({ object: other }) => isA(other, "qel.m.Dialog") && !line.includes(other));
    if (isAsking) unlessLeft(object, callback);
    else callback();
  });
}

/** Tells whether an object is hidden, on a page that is no longer the current one, or in a popup that closes. */
function isLeft(object: ManagedObject): boolean {
  const around = isA(object, "qel.ui.core.UIComponent") ? object.oContainer : object.getParent();
  if (isA(around, "qel.m.NavContainer") && around.getCurrentPage() !== object) return true;
  if (isA(object, "qel.ui.core.Control") && !object.getVisible()) return true;
  const isPopup = isA(object, "qel.m.Dialog") || isA(object, "qel.m.Popover");
  if (isPopup && !["OPENING", "OPEN"].includes(object.oPopup?.getOpenState() ?? "")) return true;
  return !!around && isLeft(around);
}
