import { firstFocusable, focus, lastFocusable } from "../../kit/dom";
import type Dialog from "./Dialog";

/** Sends the focus from a sentinel round to the other end of the dialog. */
export function wrapFocus(dialog: Dialog, target: HTMLElement): void {
  if (target === dialog.getDomRef("firstfe")) focus(regionsOf(dialog).map(lastFocusable).findLast(Boolean));
  else if (target === dialog.getDomRef("lastfe")) focus(regionsOf(dialog).map(firstFocusable).find(Boolean));
}

function regionsOf(dialog: Dialog): (HTMLElement | null | undefined)[] {
  return [
    dialog._getAnyHeader()?.getDomRef(),
    dialog.getSubHeader()?.getDomRef(),
    dialog.getDomRef("cont"),
    dialog.getDomRef("footer"),
  ];
}
