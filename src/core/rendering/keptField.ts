// Keeps the node of a field in which the browser is in the middle of something that it would break off with the node: it composes
// a word, as an on-screen keyboard does with all that is typed there, or selects text with the mouse. With a new node, the
// keyboard would write the whole word again, and what is typed next would be added to the text that was to be replaced.

import { replaceText } from "../../kit/caret";
import { domById, owningControl } from "../../kit/dom";
import { $ } from "../../platform/dom";
import { adoptAttributes } from "./markup";

/** Browsers that can move a node without a loss of its state have this method. */
type Place = ParentNode & { moveBefore?(node: Node, next: Node | null): void };
type Field = HTMLInputElement | HTMLTextAreaElement;

interface Held {
  node: HTMLElement;
  owner: ReturnType<typeof owningControl>;
}

const TEXT_FIELDS = "input:not([type=checkbox], [type=radio], [type=button], [type=file]), textarea";

let composing: Held | undefined;
let selecting: Held | undefined;

const hold = (node: HTMLElement): Held => ({ node, owner: owningControl(node) });

addEventListener("compositionstart", ({ target }) => (composing = hold(target as HTMLElement)), true);
addEventListener("compositionend", () => (composing = undefined), true);

addEventListener(
  "pointerdown",
  ({ target, pointerType }) => {
    const isField = pointerType === "mouse" && target instanceof HTMLElement && target.matches(TEXT_FIELDS);
    selecting = isField ? hold(target) : undefined;
  },
  true,
);
for (const type of ["pointerup", "pointercancel"]) addEventListener(type, () => (selecting = undefined), true);

/**
 * Runs `insert`, which puts new markup into the page. The field that is held then stands in for its new node, and is returned
 * if there is one.
 */
export function keepingField(insert: () => void): HTMLElement | undefined {
  const { node, owner } = composing ?? selecting ?? {};
  const root: Place = document.documentElement;
  if (!node?.isConnected || !node.id || owner?.bIsDestroyed || !root.moveBefore) {
    insert();
    return undefined;
  }

  const { scrollLeft, scrollTop } = node;
  const place = document.createElement("template");
  node.before(place);
  root.moveBefore(node, null);
  try {
    insert();
    return place.isConnected ? undefined : node;
  } finally {
    putBack(node, place);
    // The browser has scrolled to the caret, which would move the text under the mouse.
    node.scrollTo({ left: scrollLeft, top: scrollTop, behavior: "instant" });
  }
}

/** Moves the field back to its place or, if a rendering has replaced that, to the place of its new node. */
function putBack(node: HTMLElement, place: HTMLElement): void {
  const successor = place.isConnected ? place : domById(node.id);
  if (!successor || successor === node) return node.remove();
  if (successor !== place) {
    // The control's hooks will listen to it as to a new node.
    $(node).off();
    if (!composing) adoptNewText(node as Field, successor as Field);
    adoptAttributes(node, successor);
  }
  (successor.parentNode as Place).moveBefore?.(node, successor);
  successor.remove();
}

/** Shows another text than at the last rendering. What has been typed since then is left to the control. */
function adoptNewText(field: Field, successor: Field): void {
  if (field.defaultValue !== successor.defaultValue && field.value !== successor.value)
    replaceText(field, successor.value);
}
