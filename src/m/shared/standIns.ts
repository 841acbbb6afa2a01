// What stands for a control's items, such as the rows of a picker or the segments of a segmented button. It belongs to its
// item for as long as that is there, so that a press or a choice is not lost when others come, go or move.

import { closePicker, openPicker } from "../../base/managed/atWork";
import type Control from "../../core/Control";

/**
 * Gives an inner control these children in this order, and destroys the others. Returns whether that has changed anything, and
 * does not render it.
 */
export function showOnly(parent: Control, name: string, children: readonly Control[]): boolean {
  const present = parent._peekAggregation<Control>(name);
  if (present.length === children.length && present.every((child, index) => child === children[index])) return false;
  const wanted = new Set(children);
  for (const child of parent.removeAllAggregation<Control>(name, true)) if (!wanted.has(child)) child.destroy(true);
  for (const child of children) parent.addAggregation(name, child, true);
  return true;
}

/** Keeps the owner's bound items as they are while this popup offers them, since any of them may be pressed next. */
export function offerItems(owner: Control, popup: Control & { close(): unknown }): void {
  popup.attachEvent("beforeOpen", () => openPicker(owner, popup));
  popup.attachEvent("afterClose", () => closePicker(owner));
}
