import { focusNodeOf } from "../../core/popup/savedFocus";
import Device from "../../kit/Device";
import { firstFocusable, focus, lastFocusable } from "../../kit/dom";
import type Dialog from "./Dialog";

const FIELD_TAG = /input|textarea|select/i;

/**
 * Focuses a control or node. Phones and tablets focus the dialog in place of a field, as a script cannot call up their
 * keyboard.
 */
export function focusInitially(dialog: Dialog, id: string): void {
  const node = focusNodeOf(id);
  if (Device.system.desktop || (node && !FIELD_TAG.test(node.tagName))) focus(node);
  else dialog.focus();
}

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
