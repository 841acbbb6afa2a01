// Tells the object model where the user is at work, so that an update of bound controls leaves those alone.

import { type InUse, reportWork } from "../../base/managed/atWork";
import { holdRecords } from "../../base/managed/heldRecords";
import { findCore } from "../../kit/core";
import { owningControl } from "../../kit/dom";
import type Element from "../Element";
import { findUsersFocus, forgetFocus } from "../rendering/keptFocus";
import { dropPress, dropTap } from "../../platform/gestures/press";
import { findPressed } from "./currentPress";

/** What takes keys for itself. Anything else that has the focus loses nothing when it is made anew. */
const FIELDS =
  "input:not([type=checkbox], [type=radio], [type=button]), textarea, [contenteditable=true], [role=combobox], [role=slider]";

/** The controls that rendered the nodes with the focus. By their ids, others might be found until the next rendering. */
const owners = new WeakMap<EventTarget, Element>();

addEventListener(
  "focus",
  ({ target }) => {
    const owner = target && owningControl(target);
    if (owner) owners.set(target, owner);
    holdRecords();
  },
  true,
);

const ownerOf = (node: HTMLElement) => owners.get(node) ?? owningControl(node);

function findFocusAndPress(): InUse[] {
  const node = findUsersFocus();
  const focused = node && ownerOf(node);
  const pressed = findPressed();
  const work: InUse[] = pressed ? [{ object: pressed }] : [];
  return focused ? [...work, { object: focused, isIdle: !node?.matches(FIELDS) }] : work;
}

reportWork({
  find: findFocusAndPress,
  giveUp(object) {
    findCore()?.oFocusHandler?._forget(object);
    forgetFocus(object);
  },
  dropTap(isConcerned) {
    const pressed = findPressed();
    if (pressed && isConcerned(pressed)) dropTap();
  },
  interrupt(isConcerned) {
    const [pressed, node] = [findPressed(), findUsersFocus()];
    if (pressed && isConcerned(pressed)) dropPress();
    const focused = node && ownerOf(node);
    if (focused && isConcerned(focused)) node.blur();
  },
});
