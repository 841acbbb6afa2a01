import { comesFromTouch, NATIVE_FIELDS } from "../gestures/touchToMouse";
import type { Vector } from "./velocity";

export type PressEvent = TouchEvent | MouseEvent;

export interface PressListener {
  onPress(event: PressEvent): void;
  /** `distance` is how far the pointer has moved back, that is up or left, since its last event. */
  onMove(event: PressEvent, distance: Vector): void;
  onRelease(event: Event): void;
}

const TOUCH = { move: "touchmove", ends: ["touchend", "touchcancel"] };
const MOUSE = { move: "mousemove", ends: ["mouseup", "dragend"] };

function pointOf(event: PressEvent): Pick<Touch, "pageX" | "pageY"> {
  return "touches" in event ? event.touches[0] : event;
}

function isUsable(event: PressEvent): boolean {
  if ("touches" in event) return event.touches.length === 1;
  // In a field, the mouse selects text.
  const isInField = event.target instanceof Element && event.target.closest(NATIVE_FIELDS);
  return event.button === 0 && !comesFromTouch(event) && !isInField;
}

/**
 * Follows each press of a finger or the mouse that begins in `area`, until `signal` is aborted. Moves are heard at the
 * window, after the controls have had them, and by inner areas before outer ones.
 */
export function watchPresses(area: HTMLElement, listener: PressListener, signal: AbortSignal): void {
  let press: AbortController | undefined;

  const begin = (start: PressEvent, types: typeof TOUCH) => {
    if (!isUsable(start)) return;
    press?.abort();
    press = new AbortController();
    const options = { signal: press.signal, passive: false };
    let { pageX, pageY } = pointOf(start);

    const move = (event: PressEvent) => {
      const point = pointOf(event);
      const distance = { x: pageX - point.pageX, y: pageY - point.pageY };
      ({ pageX, pageY } = point);
      listener.onMove(event, distance);
    };
    const end = (event: Event) => {
      press?.abort();
      listener.onRelease(event);
    };

    window.addEventListener(types.move, (event) => move(event as PressEvent), options);
    for (const type of types.ends) {
      window.addEventListener(type, end, { ...options, capture: true });
      // A touch stays with its node even when a rendering takes that out of the page.
      start.target?.addEventListener(type, end, options);
    }
    listener.onPress(start);
  };

  area.addEventListener("touchstart", (event) => begin(event, TOUCH), { signal, passive: false });
  area.addEventListener("mousedown", (event) => begin(event, MOUSE), { signal });
  signal.addEventListener("abort", () => press?.abort());
}
