import { createEvent } from "../dom";
import { NO_PRESS, setMark } from "../marks";
import { afterListeners, emit } from "./dispatch";
import { keepScrolling } from "./lostScroll";
import { beginPress, type Press } from "./press";
import { endLongPress, expectLateEvents, tapNothing, tapWithMouseEvents } from "./touchToMouse";

/** A touch this soon after a scroll step may have landed on content that was still gliding. */
const GLIDE_PAUSE = 100;
const LATER_EVENTS = ["touchmove", "touchend", "touchcancel"] as const;

/** The one finger on the screen. A second one ends the gesture, unless a control is already being dragged. */
let finger: { identifier: number; press: Press } | undefined;
let lastScrollTime = -Infinity;

function onStart(event: TouchEvent): void {
  const touch = event.changedTouches?.[0];
  const stopsGlide = !event.cancelable && event.isTrusted && event.timeStamp - lastScrollTime < GLIDE_PAUSE;
  if (event.touches.length > 1 && finger?.press.isDrag) return;
  finger?.press.cancel();
  finger = undefined;
  if (!touch) return;
  const press = beginPress(event, touch);
  if (event.touches.length > 1) return press.cancel();
  relayAfterRemoval(event, press);
  if (stopsGlide) return press.cancel();
  if (press.isNoTap) press.cancel();
  finger = { identifier: touch.identifier, press };
}

/** Follows the finger, and returns the tap to send if this event completes one. */
function track(event: TouchEvent): (() => void) | undefined {
  const touch = Array.from(event.changedTouches ?? []).find((each) => each.identifier === finger?.identifier);
  if (!finger || !touch) {
    if (event.type === "touchend") setMark(event, NO_PRESS);
    return undefined;
  }
  const { press } = finger;
  if (event.type !== "touchmove") finger = undefined;
  if (event.type === "touchend") return release(press, event, touch);
  if (event.type === "touchmove") press.moveTo(touch, event, createEvent(event));
  else press.cancel();
  return undefined;
}

function release(press: Press, event: TouchEvent, touch: Touch): (() => void) | undefined {
  press.moveTo(touch, event);
  if (!press.isAtRest) setMark(event, NO_PRESS);
  press.end(createEvent(event));
  if (press.hasMoved) return undefined;
  if (press.hasLostTarget) return () => tapNothing(event);
  if (press.isNoTap) return undefined;
  if (!press.mayTap(event)) return () => endLongPress(press, event, touch);
  const id = press.target.closest("[id]")?.id;
  return () => {
    // A listener has taken the release and removed what was pressed, say a token. The tap must not reach the field behind.
    const isUsedUp = event.defaultPrevented && id && !document.getElementById(id);
    if (!isUsedUp) tapWithMouseEvents(press, event, touch);
  };
}

function onLaterEvent(event: TouchEvent): void {
  const tap = track(event);
  if (tap) afterListeners(event, tap);
}

/** Passes on the events of a touch whose element a rendering has removed, since they would bubble to nobody. */
function relayAfterRemoval(start: TouchEvent, press: Press): void {
  const touching = new AbortController();
  const scrollOn = keepScrolling(start, press, touching.signal);
  const relay = (event: Event) => {
    if (event.type === "touchmove") scrollOn(event as TouchEvent);
    else touching.abort();
    if (event.composedPath().includes(window)) return;
    expectLateEvents();
    const tap = track(event as TouchEvent);
    emit(event.type, press.target, event);
    tap?.();
  };
  for (const type of LATER_EVENTS)
    start.target?.addEventListener(type, relay, { signal: touching.signal, passive: false });
}

/** Makes taps and swipes from a finger. Desktop browsers may send touches without declaring touch support. */
export function watchTouch(): void {
  const options = { capture: true, passive: false };
  window.addEventListener("touchstart", onStart, options);
  for (const type of LATER_EVENTS) window.addEventListener(type, onLaterEvent, options);
  window.addEventListener("scroll", (event) => (lastScrollTime = event.timeStamp), true);
}
