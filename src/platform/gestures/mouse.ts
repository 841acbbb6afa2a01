import { $, type DomEvent } from "../dom";
import { NO_PRESS, setMark } from "../marks";
import { afterListeners, simulate, swallow } from "./dispatch";
import { beginPress, CONTROL_ROOT, positionOf, type Press } from "./press";
import { comesFromTouch, moveFocusTo } from "./touchToMouse";

const PRIMARY_BUTTON = 0;
const MOUSE_IDENTIFIER = 1;

let press: Press | undefined;
/** A listener has taken the press's moves for a drag of its own. */
let isDrag = false;
let cancelsClick = false;

/**
 * Sends a touch event for the mouse, which `follow` gets first. Like a finger's, it goes to the pressed element wherever
 * the pointer is.
 */
function emitTouch(type: string, press: Press, event: MouseEvent, follow?: (touch: DomEvent) => void): DomEvent {
  const { target } = press;
  const changedTouches = [{ identifier: MOUSE_IDENTIFIER, target, ...positionOf(event) }];
  const touches = type === "touchstart" || type === "touchmove" ? changedTouches : [];
  const touch = simulate(type, target, event, { touches, targetTouches: touches, changedTouches });
  follow?.(touch);
  $(press.target).trigger(touch);
  return touch;
}

function onDown(event: MouseEvent): void {
  cancel(event);
  if (event.button !== PRIMARY_BUTTON) return;
  press = beginPress(event, event);
  isDrag = cancelsClick = false;
  emitTouch("touchstart", press, event);
}

function onMove(event: MouseEvent): void {
  // The button came up where the page could not see it.
  if (event.isTrusted && !event.buttons) cancel(event);
  const moving = press;
  if (!moving) return;
  const touch = emitTouch("touchmove", moving, event, (move) => moving.moveTo(event, event, move));
  if (touch.isDefaultPrevented()) isDrag = true;
}

function onUp(event: MouseEvent): void {
  const released = press;
  if (!released || event.button !== PRIMARY_BUTTON) return;
  press = undefined;
  const sharedTarget = released.hasMoved ? targetAfterMove(released, event) : undefined;
  const hasPressed = released.isAtRest || (!released.isNoTap && !!sharedTarget && !isDrag);
  if (!hasPressed) setMark(event, NO_PRESS);
  if (released.isNoTap) cancelClick();
  const taps = hasPressed && released.mayTap(event);
  const { isReplaced, isGone, hasLostTarget } = released;
  // The browser focuses nothing if a rendering has replaced the pressed node as the button went down.
  if (isReplaced && !isGone && !hasLostTarget && document.activeElement === document.body) moveFocusTo(released.target);
  emitTouch("touchend", released, event, (end) => released.end(end));
  if (!taps) return;
  afterListeners(event, () => {
    const tap = released.tap(event, event, sharedTarget?.isConnected ? sharedTarget : undefined);
    if (tap.isDefaultPrevented()) cancelClick();
    else if (isReplaced || hasShifted(released, event)) clickPressed(released, event);
  });
}

/** Returns whether the pressed element has moved away from under the resting mouse. */
const hasShifted = ({ hasMoved, target }: Press, release: MouseEvent): boolean =>
  !hasMoved && !target.contains(release.target as Node);

/**
 * Clicks the pressed element or its successor, wherever that is now. When a row has moved up under the mouse, the browser
 * would click the list, since both ends of the press lie in that.
 */
function clickPressed(press: Press, release: MouseEvent): void {
  if (press.isGone) return;
  press.target.dispatchEvent(new MouseEvent("click", release));
  cancelClick();
}

function cancelClick(): void {
  cancelsClick = true;
  // No click follows when the pressed element has left the page.
  setTimeout(() => (cancelsClick = false));
}

/** Returns the element to tap after the mouse has wandered, as from a button's icon to its text, but not off the button. */
function targetAfterMove({ target }: Press, release: MouseEvent): HTMLElement | undefined {
  const end = release.target;
  if (end === target) return target;
  const control = target.closest(CONTROL_ROOT);
  if (!control || !(end instanceof Element) || end.closest(CONTROL_ROOT) !== control) return undefined;
  let shared = target;
  while (!shared.contains(end) && shared.parentElement) shared = shared.parentElement;
  return shared;
}

function onClick(event: MouseEvent): void {
  if (cancelsClick) swallow(event);
  cancelsClick = false;
}

function cancel(event: MouseEvent): void {
  const cancelled = press;
  press = undefined;
  if (cancelled) emitTouch("touchcancel", cancelled, event, () => cancelled.cancel());
}

/** Makes touch events, taps and swipes from the primary mouse button. */
export function watchMouse(): void {
  const listeners = {
    mousedown: onDown,
    mousemove: onMove,
    mouseup: onUp,
    click: onClick,
    contextmenu: cancel,
    dragend: cancel,
  };
  for (const [type, listener] of Object.entries(listeners)) {
    window.addEventListener(type, (event) => comesFromTouch(event) || listener(event as MouseEvent), true);
  }

  // Code that follows a drag on the document listens to mouse and touch alike, and must not hear each move twice.
  $(document.documentElement).on("touchstart touchmove touchend touchcancel", (event) => {
    if (event.originalEvent instanceof MouseEvent) event.stopPropagation();
  });
}
