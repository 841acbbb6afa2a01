import { holdRecords } from "../../base/managed/heldRecords";
import type { ControlEvent } from "../../kit/events";
import { delayedCall } from "../../kit/timers";
import type Element from "../Element";
import { isUnfocused } from "../rendering/keptFocus";
import { trace } from "../rendering/successor";

interface Press {
  start: ControlEvent;
  control: Element;
  findTarget: () => HTMLElement | undefined;
}

let press: Press | undefined;

/** Follows the press through an event that is about to be dispatched to the control, if there is one at its target. */
export function notePress(event: ControlEvent, control: Element | undefined): void {
  const { type } = event;
  if (type === "touchstart" || type === "keydown") {
    press = control && { start: event, control, findTarget: trace(event.target) };
    holdRecords();
  }
  if (type === "mouseup") focusReplacedTarget();
  if (type === "keydown" || type === "touchend" || type === "touchcancel") endPressAfterHandling();
}

/**
 * Lets the press last until a list row has reported it, which does so after a zero delay that begins later. It may have opened
 * a dialog.
 */
function endPressAfterHandling(): void {
  const ended = press;
  const end = () => {
    if (press === ended) press = undefined;
    holdRecords();
  };
  delayedCall(0, null, () => {
    holdRecords();
    delayedCall(0, null, end);
  });
}

/** Returns the control on which a finger, the mouse button or a key is down. */
export const findPressed = (): Element | undefined => press?.control;

/** Focuses what was pressed. The browser focuses nothing if a rendering replaced the node as the button went down. */
function focusReplacedTarget(): void {
  if (!press || press.start.target.isConnected || !isUnfocused()) return;
  press.findTarget()?.closest<HTMLElement>("[tabindex], input, textarea, button")?.focus({ preventScroll: true });
}
