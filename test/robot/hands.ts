// A person's hands, in the page. The browser's own protocol takes tens of milliseconds for each event, which would leave
// no time for thousands of sessions, so these send the events that a browser sends, and do what it does by default.

import type { Point } from "../support/commands";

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
export function pressKey(key: string, modifiers: KeyboardEventInit = {}): void {
  const isCharacter = key.length === 1 && !modifiers.ctrlKey && !modifiers.altKey;
  let goesOn = sendKey("keydown", key, modifiers);
  if (goesOn && (isCharacter || key === "Enter")) goesOn = sendKey("keypress", key, modifiers);
  if (goesOn) actByDefault(key, isCharacter, modifiers);
  const wasReleased = sendKey("keyup", key, modifiers);
  if (goesOn && wasReleased && key === " " && focused().matches("button, input[type=checkbox]")) focused().click();
}

function actByDefault(key: string, isCharacter: boolean, { ctrlKey, shiftKey }: KeyboardEventInit): void {
  const node = focused();
  if (key === "Tab") moveFocus(shiftKey ? -1 : 1);
  else if (key === "Enter" && node.matches("button, a[href]")) node.click();
  else if (!isText(node) || node.readOnly) return;
  else if (isCharacter) document.execCommand("insertText", false, key);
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

let pressedNode: HTMLElement | undefined;

function sendMouse(type: string, target: HTMLElement, { x, y }: Point): boolean {
  const buttons = type === "mousedown" || (type === "mousemove" && pressedNode) ? 1 : 0;
  const place = { clientX: x, clientY: y, screenX: x, screenY: y };
  const init = { ...place, buttons, detail: 1, bubbles: true, cancelable: true, composed: true, view: window };
  return target.dispatchEvent(new MouseEvent(type, init));
}

/** Focuses what a press at the node would. */
function focusByPress(node: HTMLElement): void {
  const goal = node.closest<HTMLElement>(FOCUSABLE);
  if (!goal || !canFocus(goal)) return focused().blur();
  goal.focus({ preventScroll: true });
  if (isText(goal) && goal.selectionStart !== null) goal.setSelectionRange(goal.value.length, goal.value.length);
}

export const mouse = {
  down(point: Point): void {
    const target = nodeAt(point);
    pressedNode = target;
    sendMouse("mousemove", target, point);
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
