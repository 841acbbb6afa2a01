// Tells the object model what has the focus, what is pressed and where popups are open, so that an update of bound controls
// leaves those alone.

import { isA } from "../../base/classes";
import { type InUse, isMeantFor, reportFocusAndPress } from "../../base/managed/atWork";
import { withAncestors } from "../../base/managed/children";
import { holdRecords } from "../../base/managed/heldRecords";
import type ManagedObject from "../../base/ManagedObject";
import { findCore } from "../../kit/core";
import { owningControl } from "../../kit/dom";
import { delayedCall } from "../../kit/timers";
import { dropPress, dropTap } from "../../platform/gestures/press";
import type Element from "../Element";
import type Popup from "../popup/Popup";
import { OpenState } from "../enums";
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

/** What is known of a popup that is opening, open or closing. */
interface Showing {
  /** What the user had in hand when it opened. */
  openers: ManagedObject[];
  /** What was around the openers and shows another record since. */
  moved: ManagedObject[];
}

const popups = new Map<Popup, Showing>();

export function noteOpening(popup: Popup): void {
  const openers = findFocusAndPress().map(({ object }) => object);
  popups.set(popup, { openers, moved: [...popups.values()].flatMap(({ moved }) => moved) });
}

/** Lets a choice count as made in the popup until whoever has awaited its closing has taken it. */
export function noteClosed(popup: Popup): void {
  const showing = popups.get(popup);
  delayedCall(0, null, () => {
    if (popups.get(popup) === showing) popups.delete(popup);
  });
}

/**
 * Finds the popups, the controls at which they stand, and those from which they were opened. A popup would otherwise close or
 * go on with a neighbour, and what is chosen in a dialog would go to whatever has taken the record's place.
 */
const findPopups = () =>
  [...popups].flatMap(([popup, { openers }]) => {
    const anchor = popup._getOfDom(popup._oPosition.of);
    const owner = anchor instanceof HTMLElement && ownerOf(anchor);
    const content = popup.getContent();
    // Nothing is chosen in a mere message.
    const chosen = isA(content, "qel.ui.core.Element") ? [content, ...openers] : [];
    // The focus is about to go to something inside.
    const inside = popup.getOpenState() === "OPENING" ? (chosen[0]?.findAggregatedObjects(true) ?? []) : [];
    return [
      ...[owner, ...chosen].flatMap((object) => (object ? [{ object }] : [])),
      ...inside.map((object) => ({ object, isIdle: true })),
    ];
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

/** Returns the control with which the user has brought about what is running now. */
function findActor(): Element | null | undefined {
  const { event } = window;
  return findPressedOwner() ?? (event instanceof UIEvent && event.target ? owningControl(event.target) : undefined);
}

/**
 * Returns whether what is running now was chosen in the popup. One that leaves the user free to work beside it does not count,
 * since the choice may be for what is there by now.
 */
function isChosenIn(popup: Popup): boolean {
  if (!popup.getModal() && !popup.getAutoClose()) return false;
  const actor = findActor();
  return actor
    ? withAncestors(actor).some((object) => object === popup.getContent())
    : popup.getOpenState() === OpenState.CLOSED;
}

reportFocusAndPress({
  find: findFocusAndPress,
  isForFormerRecord(object) {
    const left = [...popups].filter(([, { moved }]) => moved.length > 0);
    if (left.length === 0) return false;
    const line = withAncestors(object);
    // A dialog may belong to the form from which it was opened, but its own fields stay its own.
    const end = line.findIndex((each) => [...popups.keys()].some((popup) => popup.getContent() === each));
    const around = end < 0 ? line : line.slice(0, end + 1);
    return left.some(([popup, { moved }]) => moved.some((root) => around.includes(root)) && isChosenIn(popup));
  },
  forget(gone) {
    findCore()?.oFocusHandler?._forget(gone);
    forgetFocus(gone);
    const pressed = findPressedOwner();
    if (pressed && isMeantFor(pressed, gone)) dropTap();
  },
  takeFrom(root, begun) {
    const [pressed, node] = [findPressedOwner(), findUsersFocus()];
    if (pressed && withAncestors(pressed).includes(root)) dropPress();
    for (const { openers, moved } of popups.values())
      if (openers.some((opener) => withAncestors(opener).includes(root))) moved.push(root);
    const focused = node && ownerOf(node);
    const around = focused ? withAncestors(focused) : [];
    if (around.includes(root) && (!begun || around.some((object) => begun.includes(object)))) node?.blur();
  },
});
