import { $, type ElementSet, isElementSet } from "./dom";
import { wordsOf } from "./words";

/** Where a pointer event happened, in page coordinates. */
export interface PagePoint {
  pageX: number;
  pageY: number;
}

/** A part of the page, in page coordinates. */
export interface PageBox {
  left: number;
  top: number;
  width: number;
  height: number;
}

/** What an element is placed at. A text is an id, never a selector. */
export type PositionAnchor = Element | ElementSet | Window | Document | PagePoint | string;

export interface Placement {
  /** The point of the element: a horizontal and a vertical word, each with an optional offset ("left+10 top-4"). */
  my: string;
  /** The point of the anchor, in the same form. */
  at: string;
  /** The window stands in for an anchor that does not exist. */
  of?: PositionAnchor | PageBox | null;
  /** One strategy, or a horizontal and a vertical one. By default "flip". */
  collision?: string | null;
}

/** A stretch of one axis, in page coordinates. */
export interface Span {
  start: number;
  size: number;
}

/** The place that the element asks for along one axis. */
export interface Proposal extends Span {
  /** Where it would start on the opposite side of the anchor. */
  mirroredStart: number;
  /** The visible part of the page. */
  view: Span;
}

/** Answers with where the element shall start. */
export type CollisionStrategy = (proposal: Proposal) => number;

type Axes<Value> = [horizontal: Value, vertical: Value];

/** A point of a span: 0 is its start, 1 its end. */
interface DockPoint {
  share: number;
  offset: number;
}

const CENTER = 0.5;
const SHARES = new Map(Object.entries({ left: 0, top: 0, right: 1, bottom: 1 }));
const VERTICAL_WORD = /^(?:top|bottom)/;

/** Returns by how many pixels the element would stick out of the view if it started at `start`. */
export function overflowAt(start: number, { size, view }: Proposal): number {
  return Math.max(view.start - start, 0) + Math.max(start + size - view.start - view.size, 0);
}

/** Changes to the opposite side if more of the element is visible there. */
export const flip: CollisionStrategy = (proposal) => {
  const { start, mirroredStart } = proposal;
  return overflowAt(mirroredStart, proposal) < overflowAt(start, proposal) ? mirroredStart : start;
};

/** Pushes the element into the view. One that is too large shows its start. */
export const fit: CollisionStrategy = ({ start, size, view }) =>
  Math.max(view.start, Math.min(start, view.start + view.size - size));

const strategies = new Map<string, CollisionStrategy>([
  ["flip", flip],
  ["fit", fit],
  ["flipfit", (proposal) => fit({ ...proposal, start: flip(proposal) })],
]);

/** Makes a name usable as `collision`. Case plays no part, and an unknown name acts as "none". */
export function registerCollisionStrategy(name: string, strategy: CollisionStrategy): void {
  strategies.set(name.toLowerCase(), strategy);
}

/** Sets `left` and `top` of a displayed, positioned element so that its point `my` meets the anchor's point `at`. */
export function position(element: HTMLElement, { my, at, of, collision }: Placement): void {
  // From the corner it has its natural size, and shows where its coordinates begin.
  Object.assign(element.style, { left: "0px", top: "0px", right: "" });
  const origin = boxOf(element);
  const sizes = [$(element).outerWidth() ?? 0, $(element).outerHeight() ?? 0];
  const [anchor, view] = [anchorBox(of), viewBox()];
  const [myPoints, atPoints] = [parsePoints(my), parsePoints(at)];
  const [first, second = first] = wordsOf(String(collision || "flip").toLowerCase());

  const [left, top] = [first, second].map((name, axis) => {
    const proposal = propose(sizes[axis], myPoints[axis], anchor[axis], atPoints[axis], view[axis]);
    return (strategies.get(name)?.(proposal) ?? proposal.start) - origin[axis].start;
  });
  Object.assign(element.style, { left: `${left}px`, top: `${top}px` });
}

export function isPagePoint(value: unknown): value is PagePoint {
  return typeof value === "object" && value !== null && "pageX" in value;
}

const isPageBox = (value: Placement["of"]): value is PageBox => typeof (value as PageBox | null)?.left === "number";

function propose(size: number, my: DockPoint, anchor: Span, at: DockPoint, view: Span): Proposal {
  const fromAnchor = anchor.size * at.share + at.offset + my.offset - size * my.share;
  const mirroredStart = anchor.start + anchor.size - fromAnchor - size;
  return { start: anchor.start + fromAnchor, size, mirroredStart, view };
}

/** Parses a value of `my` or `at`. A single word names one axis; the other is centred. */
function parsePoints(text: string): Axes<DockPoint> {
  const words = wordsOf(text);
  const [horizontal, vertical = ""] = words.length === 1 && VERTICAL_WORD.test(words[0]) ? ["", ...words] : words;
  return [parsePoint(horizontal), parsePoint(vertical)];
}

function parsePoint(word: string): DockPoint {
  const [side] = word.split(/[+-]/);
  return { share: SHARES.get(side) ?? CENTER, offset: parseFloat(word.slice(side.length)) || 0 };
}

function box(left: number, top: number, width: number, height: number): Axes<Span> {
  return [
    { start: left, size: width },
    { start: top, size: height },
  ];
}

function viewBox(): Axes<Span> {
  const { clientWidth, clientHeight } = document.documentElement;
  return box(scrollX, scrollY, clientWidth, clientHeight);
}

function boxOf(element: Element): Axes<Span> {
  const { left, top, width, height } = element.getBoundingClientRect();
  return box(left + scrollX, top + scrollY, width, height);
}

function anchorBox(anchor: Placement["of"]): Axes<Span> {
  if (typeof anchor === "string") return anchorBox(document.getElementById(anchor));
  if (isElementSet(anchor)) return anchorBox(anchor.get(0));
  if (anchor instanceof Element) return boxOf(anchor);
  if (anchor === document) return box(0, 0, $(document).width() ?? 0, $(document).height() ?? 0);
  if (isPageBox(anchor)) return box(anchor.left, anchor.top, anchor.width, anchor.height);
  return isPagePoint(anchor) ? box(anchor.pageX || 0, anchor.pageY || 0, 0, 0) : viewBox();
}
