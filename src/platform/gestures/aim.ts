// Somebody reaches for an entry, and while the finger is on its way, new data puts the next one there. The finger presses
// nothing then: it only reaches what was in its place when it set out.

import { contains, PRESSABLE, recognise } from "./things";

/** How long a finger takes to where somebody has seen what to press. */
const ON_ITS_WAY_MS = 300;
/** How long the page has to rest before somebody looks at it. */
const REST_MS = 50;

/** Something that can be pressed, with the part of it that can be seen. */
interface Thing {
  box: DOMRect;
  isSame: (later: Element) => boolean;
}

/** What the page has shown. */
interface View {
  things: Thing[];
  /** When something else was there to be seen. */
  until: number;
}

/** What the page shows, as long as that is known. */
let things: Thing[] = [];
let views: View[] = [];
let looking: number | undefined;

/** Notes that things may have moved by themselves. */
export function noteMove(): void {
  if (things.length > 0) {
    const view: View = { things, until: Infinity };
    views = [...views.filter(({ until }) => isOnItsWay(until, performance.now())), view];
    requestAnimationFrame(() => (view.until = performance.now()));
  }
  things = [];
  lookAgain();
}

const isOnItsWay = (since: number, now: number) => now - since < ON_ITS_WAY_MS;

/** Forgets where things were, since somebody has scrolled them away or has taken time to look. */
export function forgetViews(): void {
  views = [];
}

/** Returns whether a finger comes down on something else than was there when it set out. */
export function missesItsAim(node: Element, { pointerType, clientX: x, clientY: y, timeStamp }: PointerEvent): boolean {
  const view = pointerType === "touch" ? views.find(({ until }) => isOnItsWay(until, timeStamp)) : undefined;
  const seen = view?.things.findLast(({ box }) => contains(box, { x, y }));
  // In what was seen, something may have come to light.
  for (let around: Element | null = node; seen && around; around = around.parentElement) {
    if (seen.isSame(around)) return false;
  }
  return !!seen;
}

function lookAgain(): void {
  clearTimeout(looking);
  // Only a finger comes from afar.
  if (navigator.maxTouchPoints > 0) looking = window.setTimeout(look, REST_MS);
}

function look(): void {
  const seen = findInView(document.body, new DOMRect(0, 0, innerWidth, innerHeight));
  const texts = seen.map(({ node }) => node.textContent);
  things = seen.map(({ node, box }, index) => {
    const [text, isItself] = [texts[index], recognise(node)];
    // A service may send the same suggestions again.
    const isAlone = text !== "" && texts.indexOf(text) === texts.lastIndexOf(text);
    return { box, isSame: (later) => isItself(later) || (isAlone && later.textContent === text) };
  });
}

/** Finds what can be pressed inside a node, each thing before those that lie in it or on it. */
function findInView(root: Element, frame: DOMRect): { node: Element; box: DOMRect }[] {
  return Array.from(root.children).flatMap((node) => {
    const whole = node.getBoundingClientRect();
    const isHollow = whole.width * whole.height === 0;
    const box = isHollow ? frame : intersect(frame, whole);
    if (box.width <= 0 || box.height <= 0 || (isHollow && node.getClientRects().length === 0)) return [];
    const inner = findInView(node, box);
    return !isHollow && node.matches(PRESSABLE) ? [{ node, box }, ...inner] : inner;
  });
}

function intersect(a: DOMRect, b: DOMRect): DOMRect {
  const [left, top] = [Math.max(a.left, b.left), Math.max(a.top, b.top)];
  return new DOMRect(left, top, Math.min(a.right, b.right) - left, Math.min(a.bottom, b.bottom) - top);
}

for (const type of ["transitionend", "animationend"]) addEventListener(type, lookAgain, true);
addEventListener(
  "scroll",
  () => {
    things = [];
    lookAgain();
  },
  { capture: true, passive: true },
);
