import type Control from "../../core/Control";
import { getCore } from "../../kit/core";
import Device from "../../kit/Device";
import { firstFocusable, focus, owningControl } from "../../kit/dom";

/** The id of the focused control, if that lies in the page. */
export function findFocusedId(page: Control): string | undefined {
  const { activeElement } = document;
  return page.getDomRef()?.contains(activeElement) ? owningControl(activeElement)?.getId() : undefined;
}

/**
 * Takes the focus along from a page that has just been hidden, unless it has moved elsewhere meanwhile. It goes to where
 * it last was in the new page, or to the first control; not so on a phone, where that could open the keyboard.
 */
export function handFocusOver(from: Control, to: Control, formerlyFocusedId?: string): void {
  if (document.activeElement !== document.body && !findFocusedId(from)) return;

  const control = getCore().byId(formerlyFocusedId);
  if (control) control.focus();
  else if (Device.system.desktop) focus(firstFocusable(to.getDomRef()));
}
