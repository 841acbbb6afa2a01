// What can be pressed, and how to know it again after a rendering.

import { NATIVE_FIELDS } from "./touchToMouse";

/** Notes what a node stands for. The result tells whether another node stands for the same thing later. */
export type Recognise = (node: Element) => (later: Element) => boolean;

export interface Point {
  x: number;
  y: number;
}

export const PRESSABLE = `${NATIVE_FIELDS}, a[href], button, summary, label, [tabindex], [role=button], [role=option]`;

let recogniser: Recognise = (node) => (later) => later === node || (later.id !== "" && later.id === node.id);
let showSameEntry = (_inner: Element, _outer: Element) => true;

/**
 * Lets the layer above say what a node stands for, since a rendering makes new nodes for the same things, and whether two
 * nodes, one in the other, belong to the same entry of a list.
 */
export function recogniseBy(given: Recognise, showSame: typeof showSameEntry): void {
  recogniser = given;
  showSameEntry = showSame;
}

export const recognise: Recognise = (node) => recogniser(node);

/** What a press at the node is meant for: a button rather than the icon on it, but no table or dialog around its entry. */
export function pressableAt(node: Element): Element {
  const pressable = node.closest(PRESSABLE);
  return pressable && showSameEntry(node, pressable) ? pressable : node;
}

export const contains = (box: DOMRect, { x, y }: Point): boolean =>
  x >= box.left && x <= box.right && y >= box.top && y <= box.bottom;
