/**
 * A browser follows a finger's tap with mouse events, but late, not always, and aimed at whatever is under the finger
 * by then. So the tapped element gets copies at once, and the browser's own are marked and kept from the page.
 */
import { setMark } from "../marks";
import { contains } from "./inView";
import { isWithoutPointer, type Position, positionOf, type Press } from "./press";

const TOUCH_EVENTS = ["touchstart", "touchmove", "touchend", "touchcancel"];
const MOUSE_EVENTS = ["mousedown", "mouseup", "click"];
/** How many milliseconds after a touch the browser may still send mouse events for it. */
const LATE_EVENT_WINDOW = 1000;
/** The fields that need the browser's own events, to place the caret or open a keyboard or picker. */
export const NATIVE_FIELDS = "input, textarea, select, [contenteditable]:not([contenteditable=false])";
const FOCUS_TAKERS = `${NATIVE_FIELDS}, a[href], button:enabled, summary, [tabindex]`;

let isEnabled = false;
let lateUntil = -Infinity;
/** Some browsers send no touch events for a finger, and then its mouse events are all there is. */
let hasTouchEvents = false;
let isSendingCopy = false;

/** A touch, and what the page has been sent for it. */
interface Touched {
  start: Event;
  time: number;
  /** It was a tap, and so has had its mouse events. */
  isCopied?: boolean;
  /** The tap, if it was on a field and so is left to the browser. A rendering may replace the field meanwhile. */
  fieldPress?: Press;
}

/** How many touches may wait for the browser's mouse events, on a page that is busy while somebody taps on. */
const MAX_WAITING = 10;
/** The last touches, the latest one first. */
let touches: Touched[] = [];

/** Finds the touch to which an event belongs. When the browser sends its mouse events, the next ones may have begun. */
const touchOf = ({ timeStamp }: Event) => touches.find(({ time }) => time <= timeStamp);

/** Returns whether a touch that has come to its end was a tap on a field, so that the browser's mouse events complete it. */
export const isLeftToBrowser = (release: Event): boolean => touchOf(release)?.fieldPress !== undefined;

function isLate(event: Event): boolean {
  const isPress = event.isTrusted && event instanceof MouseEvent && !isWithoutPointer(event);
  return isPress && !isSendingCopy && event.timeStamp < lateUntil;
}

/** Returns whether a mouse event stands for a touch: one of the browser's late ones, or a copy. */
export function comesFromTouch(event: Event): boolean {
  return isSendingCopy || isLate(event);
}

/** Says that the browser may be about to send mouse events for a touch. */
export function expectLateEvents(): void {
  lateUntil = performance.now() + LATE_EVENT_WINDOW;
}

/** Sends a mouse event for a tap, and returns whether its default action may go ahead. */
function sendCopy(type: string, target: HTMLElement, release: TouchEvent | MouseEvent, position: Position): boolean {
  if (target.closest("button:disabled, input:disabled")) return false;
  const { altKey, ctrlKey, metaKey, shiftKey } = release;
  const init = { ...positionOf(position), altKey, ctrlKey, metaKey, shiftKey, buttons: type === "mousedown" ? 1 : 0 };
  const copy = new MouseEvent(type, {
    ...init,
    bubbles: true,
    cancelable: true,
    composed: true,
    detail: 1,
    view: window,
  });
  isSendingCopy = true;
  const proceeds = target.dispatchEvent(copy);
  isSendingCopy = false;
  return proceeds;
}

/** Moves the focus as a mouse press would. It comes before the tap, whose listeners expect edited fields committed. */
export function moveFocusTo(target: HTMLElement): void {
  const taker = target.closest<HTMLElement>(FOCUS_TAKERS);
  const { activeElement: focused } = document;
  if (!taker) return focused instanceof HTMLElement ? focused.blur() : undefined;
  taker.focus({ preventScroll: true });
  if (taker !== focused && taker.matches(NATIVE_FIELDS)) getSelection()?.modify("move", "forward", "lineboundary");
}

/**
 * Returns whether the target is in a field that the browser's own events will reach. They go to what lies under the finger,
 * from which the field may have moved away while the finger was down.
 */
function isFieldAt(target: HTMLElement, { clientX, clientY }: Position): boolean {
  return target.closest(NATIVE_FIELDS)?.contains(document.elementFromPoint(clientX, clientY)) ?? false;
}

/** Sends a finger's tap among the events that a mouse would give: mousedown, mouseup, tap, click. */
export function tapWithMouseEvents(press: Press, release: TouchEvent, position: Position): void {
  const touch = touchOf(release);
  if (isEnabled) {
    const keepsFocus = touch?.start.defaultPrevented || release.defaultPrevented;
    const takesFocus = sendCopy("mousedown", press.target, release, position) && !keepsFocus;
    const fieldPress = takesFocus && isFieldAt(press.target, position) ? press : undefined;
    if (touch) Object.assign(touch, { isCopied: true, fieldPress });
    if (takesFocus && !fieldPress) moveFocusTo(press.isGone ? document.body : press.target);
    sendCopy("mouseup", press.target, release, position);
  }
  const target = press.target;
  const clicks = !press.tap(release, position).isDefaultPrevented();
  // When the tap has removed its row, the click must not fall to the list around it.
  const remains = target.isConnected || document.getElementById(target.id);
  if (isEnabled && clicks && remains && !touch?.fieldPress) sendCopy("click", press.target, release, position);
  // The listeners may have held the thread for long, with a prompt.
  expectLateEvents();
}

/** Ends a finger's press on what has gone meanwhile. As on an empty place, the focus leaves the field in which it is. */
export function tapNothing(release: TouchEvent): void {
  focusInstead(release, document.body);
}

/**
 * Ends a finger's press that was too long for a tap. The browser's mouse events are all that comes of it, and if something
 * else lies under the finger by then, they must not reach that.
 */
export function endLongPress(press: Press, release: TouchEvent, { clientX, clientY }: Position): void {
  if (!press.target.contains(document.elementFromPoint(clientX, clientY))) focusInstead(release, press.target);
}

/** Keeps the browser from sending mouse events for a touch, and moves the focus as these would have done at the target. */
function focusInstead(release: TouchEvent, target: HTMLElement): void {
  if (release.cancelable) release.preventDefault();
  moveFocusTo(target);
}

function onTouch(event: Event): void {
  if (event.type !== "touchstart") return;
  touches = [{ start: event, time: event.timeStamp }, ...touches.slice(0, MAX_WAITING - 1)];
}

function onMouse(event: Event): void {
  if (!isLate(event)) return;
  const touch = touchOf(event);
  const field = touch?.fieldPress?.target.closest<HTMLElement>(NATIVE_FIELDS);
  const reachesField = event.target instanceof Node && field?.contains(event.target);
  // A field got no copy of the click, so the browser's is its only one.
  if (reachesField && event.type === "click") return;
  setMark(event, "delayedMouseEvent");
  if (!touch?.isCopied) return;
  event.stopPropagation();
  if (reachesField) return;
  event.preventDefault();
  // A field that is still there is covered by what the tap has opened, such as its wheels, which have the focus now.
  const hasMoved = field && !contains(field.getBoundingClientRect(), event as MouseEvent);
  if (hasMoved) pressMoved(field, event as MouseEvent);
}

/** Does for a field what the browser's mouse event would have done, had the field not moved away since the tap. */
function pressMoved(field: HTMLElement, event: MouseEvent): void {
  if (event.type === "mousedown") moveFocusTo(field);
  if (event.type === "click") sendCopy("click", field, event, event);
}

export function enableTouchToMouseHandling(): void {
  isEnabled = true;
  for (const type of TOUCH_EVENTS) document.addEventListener(type, onTouch, true);
  for (const type of MOUSE_EVENTS) document.addEventListener(type, onMouse, true);

  // Late events are told from a real mouse's even when the handling is off, or a finger would tap twice.
  for (const type of TOUCH_EVENTS) window.addEventListener(type, expectLateEvents, true);
  window.addEventListener("touchstart", () => (hasTouchEvents = true), true);
  window.addEventListener("pointerdown", onPointerDown, true);
}

function onPointerDown({ pointerType }: PointerEvent): void {
  lateUntil = -Infinity;
  // If what lies there is removed before the touch starts, the page hears nothing of it until the browser's click on a neighbour.
  if (pointerType === "touch" && hasTouchEvents) expectLateEvents();
}

/** Leaves the mouse events of a touch to the browser. Taps and swipes go on. */
export function disableTouchToMouseHandling(): void {
  isEnabled = false;
  for (const type of TOUCH_EVENTS) document.removeEventListener(type, onTouch, true);
  for (const type of MOUSE_EVENTS) document.removeEventListener(type, onMouse, true);
}
