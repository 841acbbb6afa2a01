// Tells the object model what has the focus, what is pressed and where popups are open, so that an update of bound controls
// leaves those alone.

import { isA } from "../../base/classes";
import { type InUse, isMeantFor, reportFocusAndPress } from "../../base/managed/atWork";
import { withAncestors } from "../../base/managed/children";
import { holdRecords } from "../../base/managed/heldRecords";
import type ManagedObject from "../../base/ManagedObject";
import { findCore } from "../../kit/core";
import { owningControl } from "../../kit/dom";
import { dropPress, dropTap } from "../../platform/gestures/press";
import type Element from "../Element";
import type Popup from "../popup/Popup";
import { findUsersFocus, forgetFocus } from "../rendering/keptFocus";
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

/** The popups that are opening, open or closing, each with what the user had in hand when it opened. */
const popups = new Map<Popup, ManagedObject[]>();

export function noteOpening(popup: Popup): void {
  popups.set(
    popup,
    findFocusAndPress().map(({ object }) => object),
  );
}

export function noteClosed(popup: Popup): void {
  popups.delete(popup);
}

/**
 * Finds the popups, the controls at which they stand, and those from which they were opened. A popup would otherwise close or
 * go on with a neighbour, and what is chosen in a dialog would go to whatever has taken the record's place.
 */
const findPopups = () =>
  [...popups].flatMap(([popup, openers]) => {
    const anchor = popup._getOfDom(popup._oPosition.of);
    const owner = anchor instanceof HTMLElement && ownerOf(anchor);
    const content = popup.getContent();
    // Nothing is chosen in a mere message.
    const chosen = isA(content, "qel.ui.core.Element") ? [content, ...openers] : [];
    return [owner, ...chosen].flatMap((object) => (object ? [{ object }] : []));
  });

/** Some controls make parts for themselves that know no parent, such as a field's icon. Whoever works there works in those. */
function ownerOfPart(part: Element): Element {
  const top = withAncestors(part).at(-1);
  const around = isA(top, "qel.ui.core.Element") && owningControl(top.getDomRef()?.parentElement);
  return around ? ownerOfPart(around) : part;
}

function findPressedOwner(): Element | undefined {
  const pressed = findPressed();
  return pressed && ownerOfPart(pressed);
}

function findFocusAndPress(): InUse[] {
  const node = findUsersFocus();
  const focused = node && ownerOf(node);
  const pressed = findPressedOwner();
  const work: InUse[] = pressed ? [{ object: pressed }, ...findPopups()] : findPopups();
  return focused ? [...work, { object: ownerOfPart(focused), isIdle: !node?.matches(FIELDS) }] : work;
}

reportFocusAndPress({
  find: findFocusAndPress,
  forget(gone) {
    findCore()?.oFocusHandler?._forget(gone);
    forgetFocus(gone);
    const pressed = findPressedOwner();
    if (pressed && isMeantFor(pressed, gone)) dropTap();
  },
  takeFrom(root, begun) {
    const [pressed, node] = [findPressedOwner(), findUsersFocus()];
    if (pressed && withAncestors(pressed).includes(root)) dropPress();
    const focused = node && ownerOf(node);
    const around = focused ? withAncestors(focused) : [];
    if (around.includes(root) && (!begun || around.some((object) => begun.includes(object)))) node?.blur();
  },
});
