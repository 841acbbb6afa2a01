// A press only reaches what its place showed when the person set out. Somebody double-taps the delete icon of a row, and after
// the first tap the next row moves up under the finger. Or the page is busy with that for a second, and somebody taps another
// row that is about to move.

import { NO_TAP, setMark } from "../marks";
import { swallow } from "./dispatch";
import { type Box, findInView, type Sight } from "./inView";
import { TAP_TOLERANCE } from "./press";
import { NATIVE_FIELDS } from "./touchToMouse";

/** Notes what a node stands for. The result finds the node that stands for the same thing later. */
export type Recognise = (node: Element) => () => Element | undefined;

/** How many milliseconds after a press has shown its effects the next one may still be a second tap. */
const DOUBLE_TAP_MS = 500;
/** How far from the first tap the second one may land. */
const REACH = 30;
/** The first tap also notes what lies this far to each side of it, say a button beside the pressed one. */
const SIDE_DISTANCE = 20;
/** How far from such a point the second tap may land on what was seen there. */
const SIDE_REACH = 22;
const SIDES = [
  [-SIDE_DISTANCE, 0],
  [SIDE_DISTANCE, 0],
  [0, -SIDE_DISTANCE],
  [0, SIDE_DISTANCE],
];

/**
 * While the root has this attribute, frames leave presses to what holds them, since the page cannot see the ones that a
 * frame gets.
 */
const SHIELDED = "data-qel-ui-shielded";

const PRESSABLE = `${NATIVE_FIELDS}, a[href], button, summary, label, [tabindex], [role=button], [role=option]`;
const POPUP = "[role=dialog][tabindex]";
const STOPPED_EVENTS = [
  ...["pointerup", "touchstart", "touchmove", "touchend", "touchcancel"],
  ...["mousedown", "mouseup", "click", "dblclick"],
];

interface Point {
  x: number;
  y: number;
}

/** A thing that was there at the first tap: the pressed one, or one beside it that was seen at a point. */
interface Thing {
  box: Box;
  seenAt?: Point;
  find: () => Element | undefined;
}

interface FirstTap extends Point {
  things: Thing[];
  hasLeft: boolean;
  /** A press made before then may be the second tap. A busy page hears of it later. */
  until: number;
}

/** A thing that was there before a change, and the popup in which it was. */
interface FormerThing extends Sight, Pick<Thing, "find"> {
  popup?: HTMLElement | null;
}

/** What the page showed before a change. */
interface FormerView {
  things: FormerThing[];
  /** When the change could be seen. */
  until: number;
}

/** A busy page may hear of a press only after several changes, so it keeps a view for each, the first one first. */
const formerViews: FormerView[] = [];

/** The last press, for as long as the next one may be the second tap of a double tap. */
let firstTap: FirstTap | undefined;
/** Whether the current press is a second tap that hits something else. */
let isRefused = false;
let refusedTouch: TouchEvent | undefined;

let recognise: Recognise = (node) => () => (node.isConnected ? node : (document.getElementById(node.id) ?? undefined));
let showSameEntry = (_inner: Element, _outer: Element) => true;

/**
 * Lets the layer above say what a node stands for, since a rendering makes new nodes for the same things, and whether two
 * nodes, one in the other, belong to the same entry of a list.
 */
export function recogniseBy(given: Recognise, showSame: typeof showSameEntry): void {
  recognise = given;
  showSameEntry = showSame;
}

/**
 * Reports that something has opened or closed, is being removed, or has moved on to another page. If a press has led to that,
 * the second tap of a double tap does nothing, even if what was pressed is still there.
 */
export function leaveSecondTapOut(): void {
  if (!firstTap) return;
  firstTap.hasLeft = true;
  document.documentElement.setAttribute(SHIELDED, "");
  const { until } = firstTap;
  if (until < Infinity) endWhenSeen(firstTap, (now) => Math.max(now, until));
}

/**
 * Notes what the page shows, before a change. A press that was made while it did reaches nothing else. What is seen for the first
 * time may be pressed at once.
 */
export function noteFormerView(): void {
  // The page still shows what was there before the first of several changes.
  if (formerViews.at(-1)?.until === Infinity) return;
  const things = findInView(PRESSABLE).map((sight) => ({
    ...sight,
    find: recognise(sight.node),
    popup: sight.layer > 0 ? sight.node.closest<HTMLElement>(POPUP) : undefined,
  }));
  const view: FormerView = { things, until: Infinity };
  formerViews.push(view);
  whenSeen((now) => {
    view.until = now;
    setTimeout(() => formerViews.splice(0, formerViews.indexOf(view) + 1), DOUBLE_TAP_MS);
  });
}

/** Tells the time at which the page shows what it has come to. */
function whenSeen(tell: (now: number) => void): void {
  requestAnimationFrame(() => setTimeout(() => tell(performance.now())));
}

/** Takes all changes for seen. */
export function forgetFormerView(): void {
  formerViews.length = 0;
}

/** Takes the next press for one of its own, as after a pause. */
export function forgetFirstTap(): void {
  document.documentElement.removeAttribute(SHIELDED);
  firstTap = undefined;
}

export function guardSecondTaps(): void {
  window.addEventListener("pointerdown", onDown, true);
  window.addEventListener("pointerup", onUp, true);
  window.addEventListener("pointercancel", forgetFirstTap, true);
  for (const type of STOPPED_EVENTS) window.addEventListener(type, stop, { capture: true, passive: false });
}

function onDown(event: PointerEvent): void {
  if (!event.isTrusted || !event.isPrimary) return;
  const { clientX: x, clientY: y, target } = event;
  const missed = event.button === 0 ? findMissed(event) : undefined;
  isRefused = missed !== undefined || (event.button === 0 && isWrongSecondTap(event));
  if (isRefused) event.stopImmediatePropagation();
  if (missed) leaveFocused(missed[0]);
  else if (isRefused || event.button !== 0) return;
  forgetFirstTap();
  if (!(target instanceof Element)) return;
  const things = missed ?? lookAround(pressableAt(target), { x, y });
  firstTap = { x, y, things, hasLeft: false, until: Infinity };
}

/**
 * The user goes on typing elsewhere, as it seems. A blank must not press the button that was left, nor a popup close, such as
 * the picker of the field that has the focus.
 */
function leaveFocused(missed?: FormerThing): void {
  const node = document.activeElement as HTMLElement | null;
  const popup = missed?.popup ?? node?.closest<HTMLElement>(POPUP);
  if (popup) popup.focus({ preventScroll: true });
  else node?.blur();
}

/** If the press was made before a change could be seen, and its place shows something else since, returns what was there. */
function findMissed({ clientX: x, clientY: y, target, timeStamp }: PointerEvent): FormerThing[] | undefined {
  const formerView = formerViews.find(({ until }) => timeStamp < until);
  if (!formerView || !(target instanceof Element)) return undefined;
  const node = pressableAt(target);
  const isKnown = (things: Thing[]) => things.some(({ find }) => find() === node);
  // The foremost first: of two in one layer, that is the one that stands later in the page.
  const seen = formerView.things
    .filter(({ box }) => contains(box, { x, y }))
    .toReversed()
    .sort((one, other) => other.layer - one.layer);
  const foremost = seen.slice(0, 1);
  const isStillThere = foremost.every(({ find }) => {
    const box = find()?.getBoundingClientRect();
    return box && contains(box, { x, y });
  });
  // What is new may be pressed at once, unless something else was there. A press beside a popup would close that.
  const isMeant = seen.length > 0 ? isKnown(seen) : !isKnown(formerView.things);
  return isStillThere && (isMeant || !node.matches(PRESSABLE)) ? undefined : foremost;
}

function isWrongSecondTap(event: PointerEvent): boolean {
  const { clientX: x, clientY: y, target } = event;
  if (!(target instanceof Element) || !firstTap || event.timeStamp >= firstTap.until) return false;
  if (Math.hypot(x - firstTap.x, y - firstTap.y) > REACH) return false;
  const node = pressableAt(target);
  if (!wasThere(firstTap, node, { x, y })) return true;
  // In a text, a double tap selects a word.
  return firstTap.hasLeft && !node.matches(NATIVE_FIELDS);
}

/** Returns whether the point showed the same thing at the first tap. */
function wasThere({ things }: FirstTap, node: Element, point: Point): boolean {
  const isNear = (seenAt: Point) => Math.hypot(seenAt.x - point.x, seenAt.y - point.y) <= SIDE_REACH;
  return things.some(({ box, seenAt, find }) => contains(box, point) && (!seenAt || isNear(seenAt)) && find() === node);
}

/** Notes what is pressed and what lies beside it. On a long page each look costs milliseconds, so it takes few. */
function lookAround(pressed: Element, { x, y }: Point): Thing[] {
  const note = (node: Element, seenAt?: Point) => ({
    box: node.getBoundingClientRect(),
    seenAt,
    find: recognise(node),
  });
  const things: Thing[] = [note(pressed)];
  const parts = Array.from(pressed.querySelectorAll(PRESSABLE), (part) => part.getBoundingClientRect());
  for (const [right, down] of SIDES) {
    const point = { x: x + right, y: y + down };
    if (contains(things[0].box, point) && !parts.some((part) => contains(part, point))) continue;
    const hit = document.elementFromPoint(point.x, point.y);
    const node = hit && pressableAt(hit);
    if (node && node !== pressed) things.push(note(node, point));
  }
  return things;
}

/** What a press at the node is meant for: a button rather than the icon on it, but no table or dialog around its entry. */
function pressableAt(node: Element): Element {
  const pressable = node.closest(PRESSABLE);
  return pressable && showSameEntry(node, pressable) ? pressable : node;
}

const contains = (box: Box, { x, y }: Point) => x >= box.left && x <= box.right && y >= box.top && y <= box.bottom;

function onUp(event: PointerEvent): void {
  if (!event.isTrusted || !event.isPrimary || !firstTap) return;
  const { x, y } = firstTap;
  const hasMoved =
    Math.hypot(event.clientX - x, event.clientY - y) >= (isRefused ? REACH + TAP_TOLERANCE : TAP_TOLERANCE);
  if (hasMoved) forgetFirstTap();
  else endWhenSeen(firstTap, (now) => now + DOUBLE_TAP_MS);
}

/** Sets the end of the time for a second tap once the effects of the first one are there to be seen. */
function endWhenSeen(tap: FirstTap, endAfter: (now: number) => number): void {
  tap.until = Infinity;
  whenSeen((now) => {
    const until = endAfter(now);
    tap.until = until;
    const isLatest = () => tap === firstTap && tap.until === until;
    setTimeout(() => {
      if (isLatest()) document.documentElement.removeAttribute(SHIELDED);
      // A page that was busy hears of its timers first, and then of the presses.
      setTimeout(() => isLatest() && forgetFirstTap(), DOUBLE_TAP_MS);
    }, DOUBLE_TAP_MS);
  });
}

/** A refused press is kept from the page, but may still scroll it. */
function stop(event: Event): void {
  const isByKey = event instanceof MouseEvent && event.type === "click" && !event.detail;
  if (!isRefused || !event.isTrusted || isByKey) return;
  if (event.type === "touchstart") refusedTouch = event as TouchEvent;
  if (event.type === "touchmove" && letScroll(event as TouchEvent)) return;
  if (event.type.startsWith("pointer") || (event.type.startsWith("touch") && event.type !== "touchend")) {
    event.stopImmediatePropagation();
  } else {
    swallow(event);
  }
}

/** Returns whether a refused finger has moved, and so is no second tap. From then on it is one that presses nothing. */
function letScroll({ changedTouches: [now] }: TouchEvent): boolean {
  const start = refusedTouch?.changedTouches[0];
  if (!start || Math.hypot(now.clientX - start.clientX, now.clientY - start.clientY) < TAP_TOLERANCE) return false;
  isRefused = false;
  setMark(refusedTouch!, NO_TAP);
  refusedTouch!.target!.dispatchEvent(refusedTouch!);
  return true;
}
