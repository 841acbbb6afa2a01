import { holdRecords } from "../../base/managed/heldRecords";
import { noteAttention } from "../../base/managed/openEntries";
import { type ControlEvent, isPressKey } from "../../kit/events";
import { delayedCall } from "../../kit/timers";
import { PRESSABLE } from "../../platform/gestures/meantPress";
import { NO_PRESS } from "../../platform/marks";
import type Element from "../Element";
import { TEXT_FIELDS } from "../rendering/keptField";

/** What takes keys for itself. Anything else that has the focus loses nothing when it is made anew. */
export const FIELDS = `${TEXT_FIELDS}, [type=file], [contenteditable=true], [role=combobox], [role=slider]`;

/** Questions are alert dialogs. */
const DIALOG = "[role$=dialog]";

let press: { control: Element } | undefined;

/** Follows the press through an event that is about to be dispatched to the control, if there is one at its target. */
export function notePress(event: ControlEvent, control: Element | undefined): void {
  const { type } = event;
  if (type === "touchstart" || type === "keydown") {
    press = control && { control };
    holdRecords();
  }
  if (type === "keydown" || type === "touchend" || type === "touchcancel") endPressAfterHandling();
  const isAttention = type === "focusin" ? !isReturned(event) : type === "keydown" || isRelease(event);
  if (control && isAttention) noteAttention(control, isPress(event));
}

/** Returns whether the focus has come out of a dialog, which gives it back when it closes. */
const isReturned = ({ target, relatedTarget }: ControlEvent): boolean =>
  relatedTarget?.closest(DIALOG)?.contains(target) === false;

/** Returns whether an event ends a press that counts. Tabs and switches act on it, others on the tap that follows. */
const isRelease = (event: ControlEvent): boolean => event.type === "touchend" && !event.isMarked(NO_PRESS);

/** Returns whether an event presses something, such as a button, and not just an empty place or a field in which to type. */
function isPress(event: ControlEvent): boolean {
  const { type, target } = event;
  if (!isRelease(event) && !(type === "keydown" && isPressKey(event))) return false;
  const pressed = target.closest(PRESSABLE);
  // An icon or picture that can be pressed only shows it by the hand.
  if (!pressed || pressed.matches(DIALOG)) return getComputedStyle(target).cursor === "pointer";
  return !pressed.matches(FIELDS);
}

/** Lets the press last until a list row has reported it, which does so after a zero delay that begins later. */
function endPressAfterHandling(): void {
  const ended = press;
  const end = () => {
    if (press === ended) press = undefined;
    holdRecords();
  };
  delayedCall(0, null, () => delayedCall(0, null, end));
}

/** Returns the control on which a finger, the mouse button or a key is down. */
export const findPressed = (): Element | undefined => press?.control;
