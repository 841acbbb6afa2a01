// Keeps the node of a field in which the browser is in the middle of something that it would break off with the node: it composes
// a word, as an on-screen keyboard does with all that is typed there, or selects text with the mouse. With a new node, the
// keyboard would write the whole word again, and what is typed next would be added to the text that was to be replaced.

import { replaceText, selectUpTo } from "../../kit/caret";
import { getCore } from "../../kit/core";
import { adoptAttributes, domById, owningControl } from "../../kit/dom";
import { $ } from "../../platform/dom";

/** Browsers that can move a node without a loss of its state have this method. */
type Place = ParentNode & { moveBefore?(node: Node, next: Node | null): void };
type Field = HTMLInputElement | HTMLTextAreaElement;

interface Held {
  node: HTMLElement;
  owner: ReturnType<typeof owningControl>;
  /** Whether a rendering has moved the node. */
  isMoved?: boolean;
}

export const TEXT_FIELDS = "input:not([type=checkbox], [type=radio], [type=button], [type=file]), textarea";

const root: Place = document.documentElement;

let composing: Held | undefined;
let selecting: Held | undefined;

const isSpared = (node: HTMLElement) => node.parentNode === root;
/** A field that still waits for its rendering is held until then. */
const unlessBack = (held: Held | undefined) => (held && isSpared(held.node) ? held : undefined);

const hold = (node: HTMLElement): Held => ({ node, owner: owningControl(node) });

addEventListener("compositionstart", ({ target }) => (composing = hold(target as HTMLElement)), true);
addEventListener("compositionend", () => (composing = unlessBack(composing)), true);

addEventListener(
  "pointerdown",
  ({ target, pointerType }) => {
    const isField = pointerType === "mouse" && target instanceof HTMLElement && target.matches(TEXT_FIELDS);
    selecting = isField ? hold(target) : undefined;
  },
  true,
);
for (const type of ["pointerup", "pointercancel"])
  addEventListener(type, () => (selecting = unlessBack(selecting)), true);

/** Some browsers stop selecting in a field that is rendered. The mouse then goes on from where the selection began. */
addEventListener(
  "pointermove",
  ({ clientX, clientY }) => {
    const field = selecting && domById(selecting.node.id);
    if (field && (selecting?.isMoved || field !== selecting?.node)) selectUpTo(field as Field, clientX, clientY);
  },
  true,
);

/**
 * Lets "undo" reach the focused field only. The browser forgets with a field's former node what was typed there, and would go
 * on to the last edit of another field, which may be another record's, and take the focus there.
 */
addEventListener(
  "beforeinput",
  (event) => {
    const isForOther = event.target !== document.activeElement && document.activeElement?.matches(TEXT_FIELDS);
    if (event.inputType.startsWith("history") && isForOther) event.preventDefault();
  },
  true,
);

/**
 * Takes the field that is held out of a node that is about to leave the page, as when a form arranges its fields anew before it
 * renders them. It waits outside for that rendering.
 */
export function spareField(leaving: HTMLElement): void {
  const { node, owner } = composing ?? selecting ?? {};
  if (!node?.id || !leaving.contains(node) || owner?.bIsDestroyed || !root.moveBefore) return;
  root.moveBefore(node, null);
  setTimeout(dropUnlessDue, 0, node);
}

/** Drops a spared field that no rendering has put back. */
function dropUnlessDue(node: HTMLElement): void {
  if (!isSpared(node)) return;
  if (getCore()._sRerenderTimer === undefined) node.remove();
  else setTimeout(dropUnlessDue, 0, node);
}

/**
 * Runs `insert`, which puts new markup into the page. The field that is held then stands in for its new node, and is returned
 * if there is one.
 */
export function keepingField(insert: () => void): HTMLElement | undefined {
  const { node, owner } = composing ?? selecting ?? {};
  if (!node?.isConnected || !node.id || owner?.bIsDestroyed || !root.moveBefore) {
    insert();
    return undefined;
  }

  const { scrollLeft, scrollTop } = node;
  const place = document.createElement("template");
  if (!isSpared(node)) node.before(place);
  root.moveBefore(node, null);
  try {
    insert();
    return place.isConnected ? undefined : node;
  } finally {
    const successor = place.isConnected ? place : domById(node.id);
    if (successor && successor !== node) putBack(node, successor, successor === place);
    else setTimeout(dropUnlessDue, 0, node);
    // The browser has scrolled to the caret, which would move the text under the mouse.
    node.scrollTo({ left: scrollLeft, top: scrollTop, behavior: "instant" });
  }
}

/** Moves the field back to its place or, if a rendering has replaced that, to the place of its new node. */
function putBack(node: HTMLElement, successor: HTMLElement, isFormerPlace: boolean): void {
  if (!isFormerPlace) {
    // The control's hooks will listen to it as to a new node.
    $(node).off();
    if (!composing) adoptNewText(node as Field, successor as Field);
    adoptAttributes(node, successor);
  }
  (successor.parentNode as Place).moveBefore?.(node, successor);
  successor.remove();
  if (selecting) selecting.isMoved = true;
}

/** Shows another text than at the last rendering. What has been typed since then is left to the control. */
function adoptNewText(field: Field, successor: Field): void {
  if (field.defaultValue !== successor.defaultValue && field.value !== successor.value)
    replaceText(field, successor.value);
}
