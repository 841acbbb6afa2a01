import { isA } from "../../base/classes";
import type Control from "../../core/Control";
import { getCore } from "../../kit/core";
import Device from "../../kit/Device";
import { firstFocusable, focus, owningControl } from "../../kit/dom";

/** Returns the id of the focused control, if that lies in the page. */
export function findFocusedId(page: Control): string | undefined {
  const { activeElement } = document;
  return page.getDomRef()?.contains(activeElement) ? owningControl(activeElement)?.getId() : undefined;
}

/** Commits the text being typed in a page that is about to be left. A rendering may remove the page without a blur. */
export function commitTypedText(page: Control): void {
  const field = getCore().byId(findFocusedId(page));
  if (isA(field, "qel.m.InputBase")) field.onChange();
}

/**
 * Moves the focus from the page just left into the new one, unless it has gone elsewhere meanwhile. It returns to its
 * last place in the new page. Failing that, a desktop focuses the first control; a phone does not, as that could open
 * the keyboard.
 */
export function handFocusOver(from: Control, to: Control, formerlyFocusedId?: string): void {
  if (document.activeElement !== document.body && !findFocusedId(from)) return;

  getCore().byId(formerlyFocusedId)?.focus();
  if (Device.system.desktop && !findFocusedId(to)) focus(firstFocusable(to.getDomRef()));
}
