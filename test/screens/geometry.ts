// Where nodes are, and what is to be seen of them.

export interface Box {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

export const widthOf = (box: Box) => Math.max(0, box.right - box.left);
export const heightOf = (box: Box) => Math.max(0, box.bottom - box.top);

export const intersect = (one: Box, other: Box): Box => ({
  left: Math.max(one.left, other.left),
  top: Math.max(one.top, other.top),
  right: Math.min(one.right, other.right),
  bottom: Math.min(one.bottom, other.bottom),
});

export const plainBox = ({ left, top, right, bottom }: Box): Box => ({ left, top, right, bottom });

export const windowBox = (): Box => ({ left: 0, top: 0, right: innerWidth, bottom: innerHeight });

export const scrolls = (overflow: string) => overflow === "auto" || overflow === "scroll";

/** Rows that scroll sideways without saying so in their style. */
const STRIPS = ".qelMITBHead, .qelMITBScrollContainer, .qelMTokenizer, .qelMFFHead";

export const scrollsSideways = (box: Element) => scrolls(getComputedStyle(box).overflowX) || box.matches(STRIPS);

/** The boxes around a node that cut it off, from the inside to the outside. */
export function cuttingBoxes(node: Element): HTMLElement[] {
  const boxes: HTMLElement[] = [];
  let { position } = getComputedStyle(node);
  for (let box = node.parentElement; box && box !== document.body; box = box.parentElement) {
    const style = getComputedStyle(box);
    const holds = style.transform !== "none" || (position !== "fixed" && style.position !== "static");
    if ((position === "fixed" || position === "absolute") && !holds) continue;
    if (style.overflow !== "visible") boxes.push(box);
    position = style.position;
  }
  return boxes;
}

/** The same for a text, whose own element may cut it off, too. */
export function boxesAround(text: Text): HTMLElement[] {
  const parent = text.parentElement!;
  return [...(getComputedStyle(parent).overflow === "visible" ? [] : [parent]), ...cuttingBoxes(parent)];
}

/** What is inside of a box's borders. */
export function innerBox(box: HTMLElement): Box {
  const { left, top } = box.getBoundingClientRect();
  const start = { left: left + box.clientLeft, top: top + box.clientTop };
  return { ...start, right: start.left + box.clientWidth, bottom: start.top + box.clientHeight };
}

/** Where a field's text stands. Browsers differ in whether the client width of a field has its padding in it. */
export function contentBox(field: HTMLElement): Box {
  const style = getComputedStyle(field);
  const sum = (...lengths: string[]) => lengths.reduce((total, length) => total + parseFloat(length), 0);
  const { left, top, right, bottom } = field.getBoundingClientRect();
  return {
    left: left + sum(style.borderLeftWidth, style.paddingLeft),
    top: top + sum(style.borderTopWidth),
    right: right - sum(style.borderRightWidth, style.paddingRight),
    bottom: bottom - sum(style.borderBottomWidth),
  };
}

/** The part of an area that a node's surroundings leave to be seen. */
export const visiblePart = (node: Element, area: Box): Box =>
  cuttingBoxes(node).reduce((rest, box) => intersect(rest, innerBox(box)), intersect(area, windowBox()));

/** Scrolls a node's surroundings as a person would who looks for it: never sideways, unless `sideways` allows a box to. */
export function bringIntoSight(node: Element, sideways: (box: Element) => boolean): void {
  const pages = document.scrollingElement as HTMLElement;
  for (const box of [...cuttingBoxes(node), pages]) {
    const { overflowX, overflowY } = getComputedStyle(box);
    const area = node.getBoundingClientRect();
    const frame = box === pages ? windowBox() : innerBox(box);
    const isPage = box === pages;
    if ((isPage || scrolls(overflowY)) && (area.top < frame.top || area.bottom > frame.bottom)) {
      box.scrollTop += (area.top + area.bottom - frame.top - frame.bottom) / 2;
    }
    if (scrolls(overflowX) && !isPage && sideways(box) && (area.left < frame.left || area.right > frame.right)) {
      box.scrollLeft += (area.left + area.right - frame.left - frame.right) / 2;
    }
  }
}

/** The lines of a text node, each in one piece, although a full stop may stand before it on a right-to-left page. */
export function linesOf(text: Text): Box[] {
  const range = document.createRange();
  range.selectNodeContents(text);
  const lines = new Map<number, Box>();
  for (const piece of range.getClientRects()) {
    if (piece.width === 0 || piece.height === 0) continue;
    const { top, bottom, left, right } = lines.get(piece.top) ?? piece;
    lines.set(piece.top, { top, bottom, left: Math.min(left, piece.left), right: Math.max(right, piece.right) });
  }
  return [...lines.values()];
}

export function textsIn(root: Element): Text[] {
  const walker = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  const texts: Text[] = [];
  while (walker.nextNode()) {
    const text = walker.currentNode as Text;
    if (text.data.trim() && text.parentElement!.checkVisibility({ visibilityProperty: true, opacityProperty: true })) {
      texts.push(text);
    }
  }
  return texts;
}
