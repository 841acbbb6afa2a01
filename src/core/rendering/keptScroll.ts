// Carries scroll positions across renderings. A new node starts at 0, and the browser cuts the position of one that
// stays whenever its content is laid out while a part of it is missing.

import { findCore } from "../../kit/core";
import { TEXT_FIELDS } from "./keptField";
import { trace } from "./successor";
import { isShown } from "./whenShown";

type Position = [left: number, top: number];

type Find = () => HTMLElement | undefined;

interface Kept {
  node: HTMLElement;
  position: Position;
  find: Find;
}

/** Every node that is scrolled, with its last position. Listening spares a rendering the search for them. */
const scrolled = new Map<HTMLElement, Position>();
/** The positions from before the running rendering. */
let kept: Kept[] | undefined;
/**
 * Whether content has been missing. If not, a position that differs at the end was changed on purpose, say by a hook that
 * scrolls a chat to its newest message.
 */
let mayBeCut = false;
let hasRecordedBatch = false;
/** The node that has got the focus in the running rendering, but was not scrolled into view by that. */
let focusedInPlace: Element | null = null;

/** The field in which somebody types, as long as it is in view, and where it stands in what is scrolled around it. */
let typing: { findField: Find; findScroller: Find; top: number; offset: number } | undefined;

const positionOf = (node: HTMLElement): Position => [node.scrollLeft, node.scrollTop];
const differs = (a: Position, b: Position): boolean => a[0] !== b[0] || a[1] !== b[1];

function ancestry(nodes: Iterable<Element | null>): Set<HTMLElement> {
  const all = new Set<HTMLElement>();
  for (const start of nodes) {
    for (let node = start as HTMLElement | null; node && !all.has(node); node = node.parentElement) all.add(node);
  }
  return all;
}

/**
 * Records a node's position. A list at 500 px whose rows are destroyed falls to 0 before the new ones are rendered; then the
 * 500 stay recorded.
 */
function record(node: HTMLElement, awaitsRendering: boolean): void {
  const position = positionOf(node);
  const last = scrolled.get(node);
  const isCut = (): boolean => {
    const ends = [node.scrollWidth - node.clientWidth, node.scrollHeight - node.clientHeight];
    return position.some((value, axis) => isNearer(value, last![axis]) && Math.abs(value) >= ends[axis] - 1);
  };
  if (awaitsRendering && last && isCut() && isShown(node)) mayBeCut = true;
  else if (position.some(Boolean)) scrolled.set(node, position);
  else scrolled.delete(node);
}

addEventListener(
  "scroll",
  ({ target }) => {
    const node = target === document ? document.scrollingElement : target;
    const awaitsRendering = findCore()?._sRerenderTimer !== undefined;
    if (node instanceof HTMLElement) record(node, awaitsRendering);
    if (!awaitsRendering) typing = undefined;
  },
  { capture: true, passive: true },
);

/**
 * Notes the positions before `nodes` are replaced, unless an enclosing rendering has. Their ancestors are asked
 * directly, since the browser reports a scroll only with the next frame.
 */
export function noteScrollPositions(nodes: (Element | null)[]): void {
  if (kept || !nodes.some(Boolean)) return;
  noteTyping();
  for (const node of ancestry([...nodes, ...scrolled.keys()])) record(node, true);
  kept = Array.from(scrolled, ([node, position]) => ({ node, position, find: trace(node) }));
  // A rendering that throws does not get to its end.
  queueMicrotask(() => kept && restoreScrollPositions());
}

/** Records the positions around a node that is about to leave. Reading them costs a layout, so a batch does it once. */
export function recordScrollPositionsAround(node: HTMLElement): void {
  if (kept || hasRecordedBatch) return;
  hasRecordedBatch = true;
  queueMicrotask(() => (hasRecordedBatch = false));
  noteTyping();
  for (const ancestor of ancestry([node.parentElement])) record(ancestor, true);
}

/** Says that content is missing for a while, or that nodes are moved, either of which costs scroll positions. */
export function expectScrollLoss(): void {
  mayBeCut ||= kept !== undefined;
}

/** Leaves a node where it has just been scrolled on purpose, even in the middle of a rendering. */
export function acceptScrollPosition(node: HTMLElement): void {
  record(node, false);
  kept = kept?.filter(({ find }) => find() !== node);
}

/** Accepts the positions of all ancestors of `node`, because the node has been brought into view on purpose. */
export function acceptScrollingTo(node: Element | null): void {
  if (node !== focusedInPlace) kept = kept?.filter(({ find }) => !find()?.contains(node));
}

/** Scrolls new nodes like those that they replace, early enough for the after-rendering hooks to decide otherwise. */
export function scrollNewNodes(): void {
  for (const entry of kept ?? []) {
    const node = entry.find();
    if (!node || node === entry.node) continue;
    entry.node = node;
    entry.find = trace(node);
    scrollTo(node, entry.position);
    mayBeCut ||= fallsShort(node, entry.position);
  }
}

/**
 * Runs an application's after-rendering hook. What has been cut is given back first, so that the hook sees the true
 * positions, and a position that it changes stays changed.
 */
export function lettingScroll(hook: () => void): void {
  const entries = kept;
  if (!mayBeCut || !entries?.length) return hook();
  const readPositions = () => entries.map(({ find, node }) => positionOf(find() ?? node));

  giveBack(entries);
  const [before, focused] = [readPositions(), document.activeElement];
  mayBeCut = false;
  try {
    hook();
    // Scrolling that comes with a move of the focus is judged later, by where the focus ends.
    if (mayBeCut || document.activeElement !== focused) return;
    for (const [index, position] of readPositions().entries()) {
      if (differs(position, before[index])) entries[index].position = position;
    }
  } finally {
    mayBeCut = true;
  }
}

/** Gives back the positions that a rendering has cut, and ends its bookkeeping. */
export function restoreScrollPositions(): void {
  const entries = mayBeCut ? (kept ?? []) : [];
  kept = undefined;
  mayBeCut = false;
  focusedInPlace = null;
  for (const node of scrolled.keys()) if (!node.isConnected) scrolled.delete(node);
  giveBack(entries);
  followTyping();
}

/** Returns how far down a node stands in the content of a scroller. The root element scrolls along with its own content. */
function offsetIn(scroller: HTMLElement, node: HTMLElement): number {
  const start = scroller === document.scrollingElement ? 0 : scroller.getBoundingClientRect().top;
  return node.getBoundingClientRect().top - start + scroller.scrollTop;
}

function noteTyping(): void {
  const field = document.activeElement as HTMLElement | null;
  if (typing || !field?.matches(TEXT_FIELDS)) return;
  const scroller = [...ancestry([field.parentElement])].find((node) => node.scrollTop > 0);
  if (!scroller) return;
  const [top, offset] = [scroller.scrollTop, offsetIn(scroller, field)];
  const isInView = offset + field.offsetHeight > top && offset < top + scroller.clientHeight;
  if (isInView) typing = { findField: trace(field), findScroller: trace(scroller), top, offset };
}

/** Scrolls along with the field in which somebody types when a rendering has put more or less above it. */
function followTyping(): void {
  const [field, scroller] = [typing?.findField(), typing?.findScroller()];
  const { top = 0, offset = 0 } = typing ?? {};
  typing = undefined;
  // Another position has been chosen on purpose.
  if (!field || field !== document.activeElement || !scroller?.contains(field) || scroller.scrollTop !== top) return;
  const shift = offsetIn(scroller, field) - offset;
  if (Math.abs(shift) >= 1) scrollTo(scroller, [scroller.scrollLeft, top + shift]);
}

function giveBack(entries: Kept[]): void {
  for (const { find, position } of entries) {
    const node = find();
    if (!node || !fallsShort(node, position)) continue;
    scrollTo(node, position);
    // A scroll delegate may have seen the cut position, and must not go back to it before the next frame.
    node.dispatchEvent(new Event("scroll"));
  }
}

/** Runs `work`, such as a move of the focus, and takes back what it has scrolled of `node` and its ancestors. */
export function withoutScrolling(node: HTMLElement | null, work: () => unknown): void {
  const before = Array.from(ancestry([node]), (each) => [each, positionOf(each)] as const);
  work();
  if (kept && document.activeElement === node) focusedInPlace = node;
  for (const [each, position] of before) {
    if (differs(positionOf(each), position)) scrollTo(each, position);
  }
}

function scrollTo(node: HTMLElement, [left, top]: Position): void {
  node.scrollTo({ left, top, behavior: "instant" });
  scrolled.set(node, positionOf(node));
}

/** Returns whether a node is scrolled less far than wanted. */
function fallsShort(node: HTMLElement, wanted: Position): boolean {
  return positionOf(node).some((value, axis) => isNearer(value, wanted[axis]));
}

/** Returns whether a value is nearer to the start. Right to left, horizontal positions are negative. */
function isNearer(value: number, other: number): boolean {
  return Math.abs(value) < Math.abs(other);
}
