// Tells the object model what has the focus, what is pressed and where popups are open, so that an update of bound controls
// leaves those alone.

import { isA } from "../../base/classes";
import { type FocusAndPress, focusAndPress, type InUse, isMeantFor, sharesRecord } from "../../base/managed/atWork";
import { isGivenByApplication, withAncestors } from "../../base/managed/children";
import { holdRecords } from "../../base/managed/heldRecords";
import type ManagedObject from "../../base/ManagedObject";
import { getCore } from "../../kit/core";
import { owningControl } from "../../kit/dom";
import { delayedCall } from "../../kit/timers";
import { isAnsweringUser } from "../../kit/userEvent";
import { dropPress, dropTap } from "../../platform/gestures/press";
import { noteFormerView } from "../../platform/gestures/secondTap";
import type Element from "../Element";
import type Popup from "../popup/Popup";
import { OpenState } from "../enums";
import { TEXT_FIELDS } from "../rendering/keptField";
import { findUsersFocus, forgetFocus } from "../rendering/keptFocus";
import { findPressed } from "./currentPress";

/** What takes keys for itself. Anything else that has the focus loses nothing when it is made anew. */
const FIELDS = `${TEXT_FIELDS}, [type=file], [contenteditable=true], [role=combobox], [role=slider]`;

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
  /** Each tells which objects have been given another record since, with openers among them. */
  moves: ((object: ManagedObject) => boolean)[];
  /** Each lets the popup's content go on to the record that is around it by now. */
  releases: (() => void)[];
}

const popups = new Map<Popup, Showing>();

export function noteOpening(popup: Popup): void {
  endShowing(popup);
  const openers = findFocusAndPress().map(({ object }) => object);
  popups.set(popup, { openers, moves: [...popups.values()].flatMap(({ moves }) => moves), releases: [] });
  // The opener may go on to say what the popup shows. New data can come before any timer.
  queueMicrotask(holdRecords);
}

/** Lets a choice count as made in the popup until whoever has awaited its closing has taken it. */
export function noteClosed(popup: Popup): void {
  const showing = popups.get(popup);
  delayedCall(0, null, () => {
    if (popups.get(popup) === showing) endShowing(popup);
  });
}

function endShowing(popup: Popup): void {
  const releases = popups.get(popup)?.releases ?? [];
  popups.delete(popup);
  for (const release of releases) release();
}

/** Returns whether the user can do nothing else than to work in the popup or to leave it. */
const isExclusive = (popup: Popup) => popup.getModal() || popup.getAutoClose();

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
 * Returns whether what is running now was chosen in the popup. If the user could work beside it meanwhile, the choice may be
 * for what is there by now.
 */
function isChosenIn(popup: Popup): boolean {
  if (!isExclusive(popup)) return false;
  const actor = findActor();
  return actor
    ? withAncestors(actor).some((object) => object === popup.getContent())
    : popup.getOpenState() === OpenState.CLOSED;
}

/** Finds what the application has given to a control, in which a popup's content lies: a dialog, say. */
function findDependent(popup: Popup): ManagedObject | undefined {
  const content = popup.getContent();
  const line = isA(content, "qel.ui.core.Element") ? withAncestors(content) : [];
  return line.find((each) => each.sParentAggregationName === "dependents" && isGivenByApplication(each));
}

Object.assign(focusAndPress, {
  find: findFocusAndPress,
  isForFormerRecord: (object) =>
    [...popups].some(([popup, { moves }]) => moves.some((isConcerned) => isConcerned(object)) && isChosenIn(popup)),
  keepDialogs(root, modelName) {
    for (const [popup, { releases }] of popups) {
      const dialog = isExclusive(popup) && findDependent(popup);
      if (!dialog || dialog === root || !sharesRecord(dialog, root, modelName)) continue;
      dialog.setBindingContext(dialog.getBindingContext(modelName), modelName);
      releases.push(() => dialog.bIsDestroyed || dialog.setBindingContext(undefined, modelName));
    }
  },
  noteChildren() {
    noteFormerView();
    // A press that has waited for the update would come before any timer, and find a list without its rows. What a press itself
    // has changed is rendered after that (`renderAfterPresses`).
    if (!isAnsweringUser()) queueMicrotask(() => getCore().getUIDirty() && getCore().applyChanges());
  },
  forget(gone) {
    for (const { object } of findFocusAndPress()) if (isMeantFor(object, gone)) forgetFocus(object);
    const pressed = findPressedOwner();
    if (pressed && isMeantFor(pressed, gone)) dropTap();
  },
  takeFrom(isConcerned, begun) {
    const [pressed, node] = [findPressedOwner(), findUsersFocus()];
    if (pressed && isConcerned(pressed)) dropPress();
    for (const { openers, moves } of popups.values()) if (openers.some(isConcerned)) moves.push(isConcerned);
    const focused = node && ownerOf(node);
    if (!focused || !isConcerned(focused)) return;
    if (begun && !withAncestors(focused).some((object) => begun.includes(object))) return;
    node.blur();
    // A mouse that is down would go on selecting text there, with which the focus comes back.
    getSelection()?.removeAllRanges();
  },
} satisfies FocusAndPress);
