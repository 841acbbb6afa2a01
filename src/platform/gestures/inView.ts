export type Box = Pick<DOMRect, "left" | "top" | "right" | "bottom">;

export interface Point {
  x: number;
  y: number;
}

export const contains = (box: Box, { x, y }: Point): boolean =>
  x >= box.left && x <= box.right && y >= box.top && y <= box.bottom;

/** Something that can be seen on the page. */
export interface Sight {
  node: Element;
  /** The part of it that is in view. */
  box: Box;
  /** Its upper left corner, in view or not. */
  corner: Point;
  /** Its place in the stack of popups, which set it as an inline `z-index`. What lies over other parts of the page has a fraction. */
  layer: number;
}

/** Lists the matching nodes that can be seen. Whatever is scrolled away is skipped at once, with all that it holds. */
export function findInView(selector: string): Sight[] {
  const found: Sight[] = [];
  lookInto(document.body, { left: 0, top: 0, right: innerWidth, bottom: innerHeight }, 0);
  return found;

  function lookInto(parent: Element, frame: Box, outerLayer: number): void {
    for (const node of parent.children as HTMLCollectionOf<HTMLElement>) {
      const rect = node.getBoundingClientRect();
      const isFlat = rect.width === 0 || rect.height === 0;
      if (isFlat && getComputedStyle(node).display === "none") continue;
      const box = overlapOf(rect, frame);
      if (!isFlat && !box) continue;

      const raised = box && Number(getComputedStyle(node).zIndex) > 0 ? 0.001 : 0;
      const layer = Number(node.style.zIndex) || outerLayer + raised;
      if (box && node.matches(selector)) found.push({ node, box, corner: rect, layer });
      if (node.firstElementChild) lookInto(node, box && cutsOff(node) ? box : frame, layer);
    }
  }
}

export function overlapOf(one: Box, other: Box): Box | undefined {
  const [left, top] = [Math.max(one.left, other.left), Math.max(one.top, other.top)];
  const [right, bottom] = [Math.min(one.right, other.right), Math.min(one.bottom, other.bottom)];
  return right > left && bottom > top ? { left, top, right, bottom } : undefined;
}

const cutsOff = (node: Element) =>
  (node.scrollHeight > node.clientHeight || node.scrollWidth > node.clientWidth) &&
  getComputedStyle(node).overflow !== "visible";
