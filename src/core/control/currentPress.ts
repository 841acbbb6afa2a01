import { holdRecords } from "../../base/managed/heldRecords";
import type { ControlEvent } from "../../kit/events";
import { delayedCall } from "../../kit/timers";
import type Element from "../Element";

let press: { control: Element } | undefined;

/** Follows the press through an event that is about to be dispatched to the control, if there is one at its target. */
export function notePress({ type }: ControlEvent, control: Element | undefined): void {
  if (type === "touchstart" || type === "keydown") {
    press = control && { control };
    holdRecords();
  }
  if (type === "keydown" || type === "touchend" || type === "touchcancel") endPressAfterHandling();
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
