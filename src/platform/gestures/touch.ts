import { afterListeners, emit } from "./dispatch";
import { Press } from "./press";
import { tapWithMouseEvents } from "./touchToMouse";

/** A touch this soon after a scroll step may have landed on content that was still gliding. */
const GLIDE_PAUSE = 100;
const LATER_EVENTS = ["touchmove", "touchend", "touchcancel"] as const;

/** The one finger on the screen. A second finger ends the gesture. */
let finger: { identifier: number; press: Press } | undefined;
let lastScrollTime = -Infinity;

function onStart(event: TouchEvent): void {
  const touch = event.changedTouches?.[0];
  const stopsGlide = !event.cancelable && event.isTrusted && event.timeStamp - lastScrollTime < GLIDE_PAUSE;
  finger = undefined;
  if (!touch || event.touches.length > 1 || stopsGlide) return;
  finger = { identifier: touch.identifier, press: new Press(event, touch) };
  relayAfterRemoval(touch.target, finger.press);
}

/** Follows the finger, and returns the tap to send if this event completes one. */
function track(event: TouchEvent): (() => void) | undefined {
  const touch = Array.from(event.changedTouches ?? []).find((each) => each.identifier === finger?.identifier);
  if (!finger || !touch) return undefined;
  const { press } = finger;
  if (event.type !== "touchmove") finger = undefined;
  if (event.type !== "touchcancel") press.moveTo(touch, event);
  const taps = event.type === "touchend" && !press.hasMoved && press.mayTap(event);
  if (!taps) return undefined;
  const id = press.target.closest("[id]")?.id;
  return () => {
    // A listener has taken the release and removed what was pressed. The tap must not fall to what was around it.
    const isUsedUp = event.defaultPrevented && id && !document.getElementById(id);
    if (!isUsedUp) tapWithMouseEvents(press, event, touch);
  };
}

function onLaterEvent(event: TouchEvent): void {
  const tap = track(event);
  if (tap) afterListeners(event, tap);
}

/** Passes on the events of a touch whose element a rendering has removed, since they would bubble to nobody. */
function relayAfterRemoval(element: EventTarget, press: Press): void {
  const touching = new AbortController();
  const relay = (event: Event) => {
    if (event.type !== "touchmove") touching.abort();
    if (event.composedPath().includes(window)) return;
    emit(event.type, press.target, event);
    track(event as TouchEvent)?.();
  };
  for (const type of LATER_EVENTS) element.addEventListener(type, relay, { signal: touching.signal, passive: false });
}

/** Makes taps and swipes from a finger. Desktop browsers may send touches without declaring touch support. */
export function watchTouch(): void {
  const options = { capture: true, passive: false };
  window.addEventListener("touchstart", onStart, options);
  for (const type of LATER_EVENTS) window.addEventListener(type, onLaterEvent, options);
  window.addEventListener("scroll", (event) => (lastScrollTime = event.timeStamp), true);
}
