// Somebody steps through the rows with the arrow keys, and the focused one goes. The list itself then has the focus, as if it
// stood in the gap: Delete or Enter reaches no other row, and the arrow keys go on from there.

import { findUsersFocus, focusReturnsTo, isUnfocused, redirectFocus } from "../../core/rendering/keptFocus";
import type { ControlEvent } from "../../kit/events";
import { KeyCodes } from "../../kit/keyCodes";
import { clamp } from "../../platform/numbers";
import type ListBase from "./ListBase";

/** For each list, the position of the row that had the focus before the last rebuild. */
const focusedRows = new WeakMap<ListBase, number>();
/** For each list that has the focus in place of a row, the position of that row. */
const gaps = new WeakMap<ListBase, number>();

/** Notes which row has the focus, before a rebuild that may remove it. */
export function noteFocusedRow(list: ListBase): void {
  const focused = findUsersFocus() ?? null;
  const index = list.getItems().findIndex((item) => item.getDomRef()?.contains(focused));
  if (index >= 0) focusedRows.set(list, index);
}

/** Focuses the gap after the rebuild, if the focus has nowhere to return. */
export function recoverFocus(list: ListBase): void {
  const index = focusedRows.get(list);
  focusedRows.delete(list);
  if (index !== undefined && isUnfocused() && !focusReturnsTo(document.body)) focusGap(list, index);
}

/** Focuses the list in place of a row that has gone, or is not rendered yet. */
export function focusGap(list: ListBase, index: number): void {
  redirectFocus(list.getDomRef());
  gaps.set(list, index);
}

/** Handles the arrow keys in a gap, and lets the Tab key go on to the next row. */
export function handleKeyInGap(list: ListBase, event: ControlEvent): void {
  const steps: (number | undefined)[] = [KeyCodes.ARROW_UP, KeyCodes.ARROW_DOWN, KeyCodes.TAB];
  const step = steps.indexOf(event.which);
  const gap = gaps.get(list);
  if (event.target !== list.getDomRef() || step < 0 || gap === undefined) return;
  list._startItemNavigation();
  const navigation = list._oItemNavigation;
  if (event.which === KeyCodes.TAB) return void navigation?.setFocusedIndex(gap);
  const last = (navigation?.getItemDomRefs().length ?? 0) - 1;
  navigation?.focusItem(clamp(gap - 1 + step, 0, last), event);
  event.preventDefault();
}
