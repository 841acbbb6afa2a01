import type Element from "../core/Element";
import { $, type DomEvent, extendEvents } from "../platform/dom";
import { installGestures } from "../platform/gestures/install";
import { getMark, HANDLED, setMark } from "../platform/marks";
import Device from "./Device";
import { containsOrEquals } from "./dom";
import { installFastNavigation } from "./fastNavigation";
import { KeyCodes } from "./keyCodes";

export { disableTouchToMouseHandling } from "../platform/gestures/touchToMouse";
export { hasModifier, type PseudoEvent, type PseudoEventName, PseudoEvents } from "./pseudoEvents";

declare module "../platform/dom" {
  interface DomEvent {
    /** The control that owns the target, once a UI area has dispatched the event. */
    srcControl?: Element;
    /** Marks the event for all its later handlers; without a key, as dealt with by a control. */
    setMarked(key?: string): void;
    setMark(key?: string, value?: unknown): void;
    getMark(key?: string): unknown;
    isMarked(key?: string): boolean;
    /** Returns whether `stopImmediatePropagation(true)` was called. */
    isImmediateHandlerPropagationStopped(): boolean;
  }
}

/** What the `on…` handlers of controls and their delegates receive. */
export interface ControlEvent<Native extends Event = Event> extends DomEvent<Native> {
  srcControl: Element;
}

const TOUCH_EVENTS = ["touchstart", "touchend", "touchmove", "touchcancel"];

/** The browser events that UI areas hand to controls. */
export const ControlEvents = [
  "click",
  "dblclick",
  "contextmenu",
  "focusin",
  "focusout",
  "keydown",
  "keypress",
  "keyup",
  "mousedown",
  "mouseout",
  "mouseover",
  "mouseup",
  "select",
  "selectstart",
  "dragstart",
  "dragenter",
  "dragover",
  "dragleave",
  "dragend",
  "drop",
  "paste",
  "cut",
  "input",
  ...(Device.support.touch ? TOUCH_EVENTS : []),
];

/** Everything a UI area listens to, with `on` of its element set: the browser's events and the gesture layer's. */
export const DispatchedEvents = [...new Set([...ControlEvents, ...TOUCH_EVENTS, "tap", "swipeleft", "swiperight"])];

/** Calls `handler` for every user event that reaches the document. */
export function bindAnyEvent<Received extends DomEvent>(handler: (event: Received) => unknown): void {
  $(document).on(DispatchedEvents.join(" "), handler);
}

export function unbindAnyEvent<Received extends DomEvent>(handler: ((event: Received) => unknown) | undefined): void {
  if (handler) $(document).off(DispatchedEvents.join(" "), handler);
}

/** Returns whether the key is Space or Enter, with any modifiers. */
export function isPressKey({ which }: DomEvent): boolean {
  return which === KeyCodes.SPACE || which === KeyCodes.ENTER;
}

/** Keeps the event from the browser and from enclosing controls. */
export function consume(event: DomEvent): void {
  event.preventDefault();
  event.stopPropagation();
}

/** Keeps the event from the browser. Enclosing controls still get it, marked as handled. */
export function claim(event: DomEvent): void {
  event.setMarked();
  event.preventDefault();
}

/** Returns whether a mouseover or mouseout crosses the border of `node`, rather than moving between its descendants. */
export function checkMouseEnterOrLeave(event: DomEvent, node: Node | null | undefined): boolean {
  return (event.type === "mouseover" || event.type === "mouseout") && !containsOrEquals(node, event.relatedTarget);
}

const stoppedForHandlers = new WeakSet<DomEvent>();

const inherited = extendEvents({
  setMarked(key) {
    this.setMark(key);
  },
  setMark(key = HANDLED, value) {
    setMark(this.originalEvent ?? this, key, value);
  },
  getMark(key = HANDLED) {
    return getMark(this.originalEvent ?? this, key);
  },
  isMarked(key) {
    return Boolean(this.getMark(key));
  },
  /** Leaves the browser alone when it scrolls already. It would log the attempt to prevent that as an error. */
  preventDefault() {
    if (this.originalEvent?.cancelable === false) this.isDefaultPrevented = () => true;
    else inherited.preventDefault.call(this);
  },
  stopImmediatePropagation(skipHandlers) {
    inherited.stopImmediatePropagation.call(this);
    if (skipHandlers) stoppedForHandlers.add(this);
  },
  isImmediateHandlerPropagationStopped() {
    return stoppedForHandlers.has(this);
  },
});

installGestures();
installFastNavigation();
