import { isA } from "../../base/classes";
import type Control from "../../core/Control";
import type CoreElement from "../../core/Element";
import Device from "../../kit/Device";
import { firstFocusable, focus, owningControl } from "../../kit/dom";

/** Returns the focused control, if that lies in the page. */
export function findFocused(page: Control): CoreElement | undefined {
  const { activeElement } = document;
  return page.getDomRef()?.contains(activeElement) ? owningControl(activeElement) : undefined;
}

/** Commits the text being typed in a page that is about to be left. A rendering may remove the page without a blur. */
export function commitTypedText(page: Control): void {
  const field = findFocused(page);
  if (isA(field, "qel.m.InputBase")) field.onChange();
}

/**
 * Moves the focus from the page just left into the new one, unless it has gone elsewhere meanwhile. It returns to its
 * last place in the new page. Failing that, a desktop focuses the first control; a phone does not, as that could open
 * the keyboard.
 */
export function handFocusOver(from: Control, to: Control, formerlyFocused?: CoreElement): void {
  if (document.activeElement !== document.body && !findFocused(from)) return;

  formerlyFocused?.focus();
  if (Device.system.desktop && !findFocused(to)) focus(firstFocusable(to.getDomRef()));
}
