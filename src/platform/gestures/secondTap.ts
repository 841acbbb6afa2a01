// Watches what happens between presses, and keeps those from the page that don't count (`meantPress.ts`).

import { NO_TAP, setMark } from "../marks";
import { swallow } from "./dispatch";
import { type Box, contains, findInView, overlapOf, type Point } from "./inView";
import {
  type Attempt,
  type Change,
  DOUBLE_TAP_MS,
  findMeant,
  type FirstTap,
  isSecondTap,
  PRESSABLE,
  type Thing,
  thingsAt,
} from "./meantPress";
import { CONTROL_ROOT, isWithoutPointer, TAP_TOLERANCE } from "./press";
import { comesFromTouch, moveFocusTo } from "./touchToMouse";

/**
 * Notes what a node stands for. The result finds the node that stands for the same thing later. Something that has been pressed may
 * have been replaced by another of its kind.
 */
export type Recognise = (node: Element, isPressed?: boolean) => () => Element | undefined;

/** A press also notes what lies this far to each side of it, say a button beside the pressed one. */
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

const POPUP = "[role=dialog][tabindex]";
const STOPPED_EVENTS = [
  ...["pointerup", "touchstart", "touchmove", "touchend", "touchcancel"],
  ...["mousedown", "mouseup", "click", "dblclick"],
];

/** Something that was there before a change, with its upper left corner and the popup in which it was. */
interface FormerThing extends Thing {
  corner: Point;
  popup?: HTMLElement | null;
}

/** The changes that may not have been seen yet, the first one first. A busy page hears of a press only after several. */
const changes: (Change & { things: FormerThing[] })[] = [];

let firstTap: FirstTap | undefined;
/** Keeps the current press from the node under it: for the one that it is meant for, or for none if it does not count. */
let detour: { to?: Element } | undefined;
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
  awaitEffects(firstTap);
}

/**
 * Notes what the page shows, before a change. A press that was made while it did reaches nothing else. What is seen for the first
 * time may be pressed at once.
 */
export function noteFormerView(): void {
  // The page still shows what was there before the first of several changes.
  if (changes.at(-1)?.seenAt === Infinity) return;
  const sights = findInView(PRESSABLE).sort((one, other) => one.layer - other.layer);
  const things = sights.map(({ node, box, corner, layer }) => ({
    box,
    corner,
    find: recognise(node),
    popup: layer > 0 ? node.closest<HTMLElement>(POPUP) : undefined,
  }));
  const change = { things, seenAt: Infinity };
  changes.push(change);
  whenSeen((now) => {
    change.seenAt = now;
    setTimeout(() => changes.splice(0, changes.indexOf(change) + 1), DOUBLE_TAP_MS);
  });
}

/** Takes all changes for seen. */
export function forgetFormerView(): void {
  changes.length = 0;
}

/** Takes the next press for one of its own, as after a pause. */
export function forgetFirstTap(): void {
  document.documentElement.removeAttribute(SHIELDED);
  firstTap = undefined;
}

export function guardSecondTaps(): void {
  window.addEventListener("pointerdown", onDown, true);
  window.addEventListener("pointerup", onUp, true);
  // Whoever scrolls has seen where things are, and presses the next one.
  for (const type of ["pointercancel", "wheel"]) {
    window.addEventListener(type, forgetFirstTap, { capture: true, passive: true });
  }
  for (const type of STOPPED_EVENTS) window.addEventListener(type, stop, { capture: true, passive: false });
}

function onDown(event: PointerEvent): void {
  if (!event.isTrusted || !event.isPrimary) return;
  detour = undefined;
  if (event.button !== 0 || !(event.target instanceof Element)) return;
  const { clientX: x, clientY: y, timeStamp: time } = event;
  const press = { x, y, time, node: pressableAt(event.target) };
  const change = changes.find(({ seenAt }) => time < seenAt);
  const meant = findMeant(press, firstTap, change);
  let things: Thing[];
  if (meant === press.node) {
    things = lookAround(press, event.target);
  } else {
    event.stopImmediatePropagation();
    detour = {};
    // A refused second tap belongs to the first one. It does not start the time anew.
    if (!change || isSecondTap(press, firstTap)) return;
    const seen = thingsAt(press, change.things).slice(-1);
    detour.to = meant && findSpot(press, seen[0], meant);
    if (!detour.to) leaveFocused(seen[0]);
    things = seen;
  }
  forgetFirstTap();
  firstTap = { x, y, time, things, hasLeft: false, seenAt: time };
}

function onUp({ isTrusted, isPrimary, clientX, clientY }: PointerEvent): void {
  if (!isTrusted || !isPrimary || !firstTap || (detour && !detour.to)) return;
  if (Math.hypot(clientX - firstTap.x, clientY - firstTap.y) >= TAP_TOLERANCE) forgetFirstTap();
  else awaitEffects(firstTap);
}

/** Until the effects of a press can be seen, the next one there is still a second tap. */
function awaitEffects(tap: FirstTap): void {
  tap.seenAt = Infinity;
  whenSeen((now) => {
    tap.seenAt = now;
    const unshield = () => tap === firstTap && document.documentElement.removeAttribute(SHIELDED);
    setTimeout(unshield, tap.time + DOUBLE_TAP_MS - now);
  });
}

/** Tells the time at which the page shows what it has come to. */
function whenSeen(tell: (now: number) => void): void {
  requestAnimationFrame(() => setTimeout(() => tell(performance.now())));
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

/** Notes what is pressed and what lies beside it. On a long page each look costs milliseconds, so it takes few. */
function lookAround({ x, y, node: pressed }: Attempt, target: Element): Thing[] {
  const box = pressed.getBoundingClientRect();
  const things = [{ box, find: recognise(pressed, true) }, ...noteHandle(target)];
  const parts = Array.from(pressed.querySelectorAll(PRESSABLE), (part) => part.getBoundingClientRect());
  for (const [right, down] of SIDES) {
    const point = { x: x + right, y: y + down };
    if (contains(box, point) && !parts.some((part) => contains(part, point))) continue;
    const hit = document.elementFromPoint(point.x, point.y);
    const node = hit && pressableAt(hit);
    const reach = node && overlapOf(node.getBoundingClientRect(), around(point, SIDE_REACH));
    if (reach && node !== pressed) things.push({ box: reach, find: recognise(node) });
  }
  return things;
}

/** Whoever presses a slider's track has its handle under the finger next. */
function noteHandle(target: Element): Thing[] {
  const control = target.closest(CONTROL_ROOT);
  const part = target.closest(PRESSABLE);
  if (!control || control.contains(part)) return [];
  const findControl = recognise(control);
  const find = () => {
    const present = findControl();
    const handle = present?.querySelector(PRESSABLE) ?? undefined;
    return handle?.closest(CONTROL_ROOT) === present ? handle : undefined;
  };
  return [{ box: control.getBoundingClientRect(), find }];
}

const around = ({ x, y }: Point, distance: number): Box => ({
  left: x - distance,
  top: y - distance,
  right: x + distance,
  bottom: y + distance,
});

/**
 * Finds the part of a thing that the press would have hit, had the thing not moved away. It may be smaller by now, or has to be
 * scrolled into view.
 */
function findSpot(press: Attempt, former: FormerThing, present: Element): Element | undefined {
  const spot = spotIn(press, former, present);
  if (spot) return spot;
  present.scrollIntoView({ block: "nearest", inline: "nearest", behavior: "instant" });
  return spotIn(press, former, present);
}

function spotIn({ x, y }: Attempt, { corner }: FormerThing, present: Element): Element | undefined {
  const { left, top, right, bottom } = present.getBoundingClientRect();
  const across = Math.min(left + x - corner.x, right - 1);
  const spot = document.elementFromPoint(across, Math.min(top + y - corner.y, bottom - 1));
  const isSameControl = spot && pressableAt(spot).closest(CONTROL_ROOT) === present.closest(CONTROL_ROOT);
  return isSameControl ? spot : undefined;
}

/** What a press at the node is meant for: a button rather than the icon on it, but no table or dialog around its entry. */
function pressableAt(node: Element): Element {
  const pressable = node.closest(PRESSABLE);
  return pressable && showSameEntry(node, pressable) ? pressable : node;
}

/** Passes a press on to what it is meant for. One that does not count is kept from the page, but may still scroll it. */
function stop(event: Event): void {
  const isByKey = event.type === "click" && isWithoutPointer(event as MouseEvent);
  // A refused finger gets no mouse events, so these are for the one before it.
  if (!detour || !event.isTrusted || isByKey || comesFromTouch(event)) return;
  if (detour.to && !event.type.startsWith("pointer")) return passOn(event, detour.to);
  if (event.type === "touchstart") refusedTouch = event as TouchEvent;
  if (event.type === "touchmove" && letScroll(event as TouchEvent)) return;
  if (/pointer|touch(start|move)/.test(event.type)) event.stopImmediatePropagation();
  else swallow(event);
}

/** Sends an event to another node, with all that the browser would do on its own. */
function passOn(event: Event, node: Element): void {
  const copy = Reflect.construct(event.constructor, [event.type, event]) as Event;
  // A busy page makes no long press of a short one.
  Object.defineProperty(copy, "timeStamp", { value: event.timeStamp });
  const proceeds = node.dispatchEvent(copy);
  if (event.type === "mousedown" && proceeds) moveFocusTo(node as HTMLElement);
  // Where the finger is, the browser may scroll, but nothing else.
  if (proceeds && /touch(start|move)/.test(event.type)) event.stopImmediatePropagation();
  else swallow(event);
}

/** Returns whether a refused finger has moved, and so is no second tap. From then on it is one that presses nothing. */
function letScroll({ changedTouches: [now] }: TouchEvent): boolean {
  const start = refusedTouch?.changedTouches[0];
  if (!start || Math.hypot(now.clientX - start.clientX, now.clientY - start.clientY) < TAP_TOLERANCE) return false;
  detour = undefined;
  setMark(refusedTouch!, NO_TAP);
  refusedTouch!.target!.dispatchEvent(refusedTouch!);
  return true;
}
