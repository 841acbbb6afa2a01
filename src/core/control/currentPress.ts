import type { ControlEvent } from "../../kit/events";
import type Element from "../Element";
import { isUnfocused } from "../rendering/keptFocus";
import { trace } from "../rendering/successor";

interface Press {
  start: ControlEvent;
  control: Element;
  findTarget: () => HTMLElement | undefined;
}

let press: Press | undefined;

/** Follows the press through an event that is about to be dispatched to the control, and then to those around it. */
export function notePress(event: ControlEvent, control: Element): void {
  if (event.type === "touchstart") {
    press = { start: event, control, findTarget: trace(event.target) };
  } else if (event.type === "mouseup") {
    focusReplacedTarget();
  } else if (["tap", "touchcancel", "keydown"].includes(event.type)) {
    press = undefined;
  }
}

/** Returns the control on which the finger or the mouse button is down. */
export const findPressed = (): Element | undefined => press?.control;

/** Focuses what was pressed. The browser focuses nothing if a rendering replaced the node as the button went down. */
function focusReplacedTarget(): void {
  if (!press || press.start.target.isConnected || !isUnfocused()) return;
  press.findTarget()?.closest<HTMLElement>("[tabindex], input, textarea, button")?.focus({ preventScroll: true });
}
