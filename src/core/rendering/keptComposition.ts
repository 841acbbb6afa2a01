// Keeps the word that somebody is composing, as an on-screen keyboard does with all that is typed there. If the field got a new
// node, the letters so far would stay as they are, and the keyboard would write the whole word again behind them.

import { domById } from "../../kit/dom";
import { $ } from "../../platform/dom";
import { adoptAttributes } from "./markup";

/** Browsers that can move a node without a loss of its state have this method. */
type Place = ParentNode & { moveBefore?(node: Node, next: Node | null): void };

let composing: HTMLElement | undefined;

addEventListener("compositionstart", ({ target }) => (composing = target as HTMLElement), true);
addEventListener("compositionend", () => (composing = undefined), true);

/** Runs `insert`, which puts new markup into the page. The field of an unfinished word then stands in for its new node. */
export function keepingComposition(insert: () => void): void {
  const node = composing;
  const root: Place = document.documentElement;
  if (!node?.isConnected || !node.id || !root.moveBefore) return insert();

  const place = document.createElement("template");
  node.before(place);
  root.moveBefore(node, null);
  try {
    insert();
  } finally {
    putBack(node, place);
  }
}

/** Moves the field back to its place or, if a rendering has replaced that, to the place of its new node. */
function putBack(node: HTMLElement, place: HTMLElement): void {
  const successor = place.isConnected ? place : domById(node.id);
  if (!successor || successor === node) return node.remove();
  if (successor !== place) {
    // The control's hooks will listen to it as to a new node.
    $(node).off();
    adoptAttributes(node, successor);
  }
  (successor.parentNode as Place).moveBefore?.(node, successor);
  successor.remove();
}
