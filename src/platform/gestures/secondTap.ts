// The second tap of a double tap belongs to the first: it reaches only what was in its place when the first one began.

import { swallow } from "./dispatch";
import { NATIVE_FIELDS } from "./touchToMouse";
import { TAP_TOLERANCE } from "./press";

/** Notes what a node stands for. The result tells whether another node stands for the same thing later. */
export type Recognise = (node: Element) => (later: Element) => boolean;

/** How many milliseconds after a press has shown its effects the next one may still be a second tap. */
const DOUBLE_TAP_MS = 500;
/** How far from the first tap the second one may land, and how far apart the points are that are looked at around it. */
const REACH = 30;
const STEP = 10;

const PRESSABLE = `${NATIVE_FIELDS}, a[href], button, summary, label, [tabindex], [role=button], [role=option]`;
const STOPPED_EVENTS = [
  ...["pointerup", "touchstart", "touchmove", "touchend", "touchcancel"],
  ...["mousedown", "mouseup", "click", "dblclick"],
];

/** A thing near the first tap. */
interface Neighbour {
  box: DOMRect;
  points: { x: number; y: number }[];
  isSame: (later: Element) => boolean;
}

interface FirstTap {
  x: number;
  y: number;
  neighbours: Neighbour[];
  hasLeft: boolean;
}

/** The last press, for as long as the next one may be the second tap of a double tap. */
let firstTap: FirstTap | undefined;
let forgetting: number | undefined;
/** Whether the current press is a second tap that hits something else. */
let isRefused = false;

let recognise: Recognise = (node) => (later) => later === node || (later.id !== "" && later.id === node.id);

/** Lets the layer above say what a node stands for, since a rendering makes new nodes for the same things. */
export function recogniseBy(given: Recognise): void {
  recognise = given;
}

/**
 * Reports that something has opened, closed or moved on to another page. If a press has led to that, the second tap of a
 * double tap does nothing, even if what was pressed is still there.
 */
export function leaveSecondTapOut(): void {
  if (firstTap) firstTap.hasLeft = true;
}

/** Takes the next press for one of its own, as after a pause. */
export function forgetFirstTap(): void {
  clearTimeout(forgetting);
  firstTap = undefined;
}

/** What a press at the node is meant for: a button rather than the icon on it. */
const pressableAt = (node: Element) => node.closest(PRESSABLE) ?? node;

function lookAround(x: number, y: number): Neighbour[] {
  const neighbours = new Map<Element, Neighbour>();
  for (let left = x - REACH; left <= x + REACH; left += STEP) {
    for (let top = y - REACH; top <= y + REACH; top += STEP) {
      const hit = document.elementFromPoint(left, top);
      if (!hit) continue;
      const node = pressableAt(hit);
      const known = neighbours.get(node);
      if (known) known.points.push({ x: left, y: top });
      else {
        const points = [{ x: left, y: top }];
        neighbours.set(node, { box: node.getBoundingClientRect(), points, isSame: recognise(node) });
      }
    }
  }
  return [...neighbours.values()];
}

/** Returns whether the point showed the same thing at the first tap. */
function wasThere({ neighbours }: FirstTap, node: Element, x: number, y: number): boolean {
  return neighbours.some(
    ({ box, points, isSame }) =>
      x >= box.left &&
      x <= box.right &&
      y >= box.top &&
      y <= box.bottom &&
      points.some((point) => Math.hypot(point.x - x, point.y - y) <= STEP) &&
      isSame(node),
  );
}

function isMisplaced(event: PointerEvent): boolean {
  const { clientX: x, clientY: y, target } = event;
  if (!firstTap || !(target instanceof Element)) return false;
  if (Math.max(Math.abs(x - firstTap.x), Math.abs(y - firstTap.y)) > REACH) return false;
  const node = pressableAt(target);
  if (!wasThere(firstTap, node, x, y)) return true;
  // In a text, a double tap selects a word.
  return firstTap.hasLeft && !node.matches(NATIVE_FIELDS);
}

function onDown(event: PointerEvent): void {
  if (!event.isTrusted || !event.isPrimary || event.button !== 0) return;
  isRefused = isMisplaced(event);
  if (isRefused) {
    event.stopImmediatePropagation();
    return;
  }
  const { clientX: x, clientY: y } = event;
  clearTimeout(forgetting);
  firstTap = { x, y, neighbours: lookAround(x, y), hasLeft: false };
}

/** Starts the time once the effects of the press are there to be seen, since opening a popup may take long. */
function onUp(event: PointerEvent): void {
  if (!event.isTrusted || !event.isPrimary || !firstTap) return;
  const { x, y } = firstTap;
  const hasMoved =
    Math.hypot(event.clientX - x, event.clientY - y) >= (isRefused ? REACH + TAP_TOLERANCE : TAP_TOLERANCE);
  if (hasMoved) return forgetFirstTap();
  const tap = firstTap;
  requestAnimationFrame(() => {
    clearTimeout(forgetting);
    if (tap === firstTap) forgetting = window.setTimeout(forgetFirstTap, DOUBLE_TAP_MS);
  });
}

/** A refused press is kept from the page, but may still scroll it. */
function stop(event: Event): void {
  const isByKey = event instanceof MouseEvent && event.type === "click" && !event.detail;
  if (!isRefused || !event.isTrusted || isByKey) return;
  if (event.type.startsWith("pointer") || (event.type.startsWith("touch") && event.type !== "touchend")) {
    event.stopImmediatePropagation();
  } else {
    swallow(event);
  }
}

export function guardSecondTaps(): void {
  window.addEventListener("pointerdown", onDown, true);
  window.addEventListener("pointerup", onUp, true);
  window.addEventListener("pointercancel", forgetFirstTap, true);
  for (const type of STOPPED_EVENTS) window.addEventListener(type, stop, { capture: true, passive: false });
}
