// A person's hands, in the page. The browser's own protocol takes tens of milliseconds for each event, which would leave
// no time for thousands of sessions, so these send the events that a browser sends, and do what it does by default.

import type { Point } from "../support/commands";
import { finger as realFinger, keys, mouse as realMouse } from "../support/input";

interface Pointer {
  down(point: Point): Promise<void> | void;
  move(point: Point): Promise<void> | void;
  up(point: Point): Promise<void> | void;
}

export interface Hands {
  pressKey(key: string, modifiers?: { ctrlKey?: boolean }): Promise<void> | void;
  mouse: Pointer;
  finger: Pointer;
}

const FOCUSABLE = "a[href], button, input, select, textarea, [tabindex], [contenteditable=true]";

const KEY_CODES: Record<string, number> = {
  Backspace: 8,
  Tab: 9,
  Enter: 13,
  Escape: 27,
  " ": 32,
  End: 35,
  Home: 36,
  ArrowLeft: 37,
  ArrowUp: 38,
  ArrowRight: 39,
  ArrowDown: 40,
  Delete: 46,
  F4: 115,
  ".": 190,
  ",": 188,
  "-": 189,
};

type TextField = HTMLInputElement | HTMLTextAreaElement;

const isText = (node: Element): node is TextField =>
  node.matches("textarea, input:not([type=checkbox], [type=radio], [type=button], [type=submit], [type=range])");

const canFocus = (node: HTMLElement) =>
  node.checkVisibility({ visibilityProperty: true }) && !node.matches(":disabled");

const focused = () => (document.activeElement ?? document.body) as HTMLElement;

export const nodeAt = ({ x, y }: Point) => (document.elementFromPoint(x, y) ?? document.body) as HTMLElement;

// Keys

function sendKey(type: string, key: string, modifiers: KeyboardEventInit): boolean {
  const code = type === "keypress" ? key.charCodeAt(0) : (KEY_CODES[key] ?? key.toUpperCase().charCodeAt(0));
  const event = new KeyboardEvent(type, {
    key,
    keyCode: type === "keypress" && key === "Enter" ? 13 : code,
    charCode: type === "keypress" ? code : 0,
    bubbles: true,
    cancelable: true,
    composed: true,
    ...modifiers,
  });
  return focused().dispatchEvent(event);
}

/** Presses and releases a key, which goes to whatever has the focus. */
function pressKey(key: string, modifiers: KeyboardEventInit = {}): void {
  const isCharacter = key.length === 1 && !modifiers.ctrlKey && !modifiers.altKey;
  let goesOn = sendKey("keydown", key, modifiers);
  if (goesOn && (isCharacter || key === "Enter")) goesOn = sendKey("keypress", key, modifiers);
  if (goesOn) actByDefault(key, isCharacter, modifiers);
  const wasReleased = sendKey("keyup", key, modifiers);
  if (goesOn && wasReleased && key === " " && focused().matches("button, input[type=checkbox]")) focused().click();
}

function actByDefault(key: string, isCharacter: boolean, { ctrlKey, shiftKey }: KeyboardEventInit): void {
  const node = focused();
  if (key === "Tab") return moveFocus(shiftKey ? -1 : 1);
  if (key === "Enter" && node.matches("button, a[href]")) return node.click();
  if (!isText(node) || node.readOnly) return;
  node.scrollIntoView({ block: "nearest", inline: "nearest" });
  if (isCharacter) document.execCommand("insertText", false, key);
  else if (key === "a" && ctrlKey) node.select();
  else if (key === "Backspace") document.execCommand("delete");
}

/** Moves the focus as the Tab key does. From a node without a place in the order, it goes on from where that stands. */
function moveFocus(step: 1 | -1): void {
  const from = focused();
  const stops = [...document.querySelectorAll<HTMLElement>(FOCUSABLE)].filter(
    (node) => node === from || (node.tabIndex >= 0 && canFocus(node)),
  );
  const position = stops.indexOf(from);
  const next = stops[(position + step + stops.length) % stops.length];
  next?.focus();
  if (next && isText(next)) next.select();
}

// The mouse and the finger

/** Focuses what a press at the node would. */
function focusByPress(node: HTMLElement): void {
  const goal = node.closest<HTMLElement>(FOCUSABLE);
  if (!goal || !canFocus(goal)) return focused().blur();
  goal.focus({ preventScroll: true });
  if (isText(goal) && goal.selectionStart !== null) goal.setSelectionRange(goal.value.length, goal.value.length);
}

let pressedNode: HTMLElement | undefined;
let time = 0;

/** Sends an event at the person's own pace. On a busy machine, a tap would take as long as a long press. */
function send(target: HTMLElement, event: Event, isStart: boolean): boolean {
  time += isStart ? 1000 : 50;
  return target.dispatchEvent(Object.defineProperty(event, "timeStamp", { value: time }));
}

function sendMouse(type: string, target: HTMLElement, { x, y }: Point): boolean {
  const buttons = type === "mousedown" || (type === "mousemove" && pressedNode) ? 1 : 0;
  const place = { clientX: x, clientY: y, screenX: x, screenY: y };
  const init = { ...place, buttons, detail: 1, bubbles: true, cancelable: true, composed: true, view: window };
  return send(target, new MouseEvent(type, init), type === "mousedown");
}

const mouse = {
  down(point: Point): void {
    const target = nodeAt(point);
    sendMouse("mousemove", target, point);
    pressedNode = target;
    if (sendMouse("mousedown", target, point)) focusByPress(target);
  },

  move(point: Point): void {
    sendMouse("mousemove", nodeAt(point), point);
  },

  up(point: Point): void {
    const target = nodeAt(point);
    const pressed = pressedNode;
    pressedNode = undefined;
    sendMouse("mouseup", target, point);
    clickShared(pressed, target, point);
  },
};

/** A click goes to the closest node that holds both ends of the press, and to none if the pressed one has gone. */
function clickShared(pressed: HTMLElement | undefined, released: HTMLElement, point: Point): void {
  let shared: HTMLElement | null | undefined = pressed?.isConnected ? pressed : null;
  while (shared && !shared.contains(released)) shared = shared.parentElement;
  if (shared) sendMouse("click", shared, point);
}

/** All events of a touch go to the node where it began, even after that has left the page. */
function sendTouch(type: string, target: HTMLElement, { x, y }: Point): boolean {
  const touch = new Touch({
    identifier: 7,
    target,
    clientX: x,
    clientY: y,
    pageX: x + scrollX,
    pageY: y + scrollY,
    screenX: x,
    screenY: y,
  });
  const touches = type === "touchend" ? [] : [touch];
  const init = {
    touches,
    targetTouches: touches,
    changedTouches: [touch],
    bubbles: true,
    cancelable: true,
    composed: true,
  };
  return send(target, new TouchEvent(type, init), type === "touchstart");
}

const finger = {
  down(point: Point): void {
    pressedNode = nodeAt(point);
    sendTouch("touchstart", pressedNode, point);
  },

  move(point: Point): void {
    if (pressedNode) sendTouch("touchmove", pressedNode, point);
  },

  /** The framework makes the mouse events of a tap itself, and leaves only native fields to the browser. */
  up(point: Point): void {
    const pressed = pressedNode;
    pressedNode = undefined;
    if (!pressed || !sendTouch("touchend", pressed, point)) return;
    const target = nodeAt(point);
    if (isText(target) && target.id === pressed.id) focusByPress(target);
  },
};

export const quickHands: Hands = { pressKey, mouse, finger };

/** The test page is a frame of the browser's window. */
function inWindow({ x, y }: Point): Point {
  const { left = 0, top = 0 } = window.frameElement?.getBoundingClientRect() ?? {};
  return { x: x + left, y: y + top };
}

const real = (pointer: typeof realMouse): Pointer => ({
  down: (point) => pointer.down(inWindow(point)),
  move: (point) => pointer.move(inWindow(point)),
  up: () => pointer.up(),
});

/** The browser's own input, by which a failure is confirmed. */
export const realHands: Hands = {
  pressKey: (key, { ctrlKey } = {}) => keys(ctrlKey ? `{Control>}${key}{/Control}` : key.length > 1 ? `{${key}}` : key),
  mouse: real(realMouse),
  finger: real(realFinger),
};
