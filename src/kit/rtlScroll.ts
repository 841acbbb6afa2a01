/** One way in which engines count the `scrollLeft` of a right-to-left node. `range` is how far the node can scroll. */
interface Counting {
  /** Returns the distance from the right end. */
  toDistance(scrollLeft: number, range: number): number;
  toScrollLeft(distance: number, range: number): number;
}

const FROM_LEFT: Counting = {
  toDistance: (left, range) => range - left,
  toScrollLeft: (right, range) => range - right,
};
const FROM_RIGHT: Counting = { toDistance: (left) => left, toScrollLeft: (right) => right };
const NEGATIVE: Counting = { toDistance: (left) => 0 - left, toScrollLeft: (right) => 0 - right };

let detected: Counting | undefined;

function counting(): Counting {
  if (detected) return detected;
  const probe = document.createElement("div");
  probe.style.cssText = "position:absolute;top:-99px;width:10px;height:10px;overflow:hidden;direction:rtl";
  probe.appendChild(document.createElement("div")).style.cssText = "width:30px;height:1px";
  document.documentElement.appendChild(probe);
  if (probe.scrollLeft > 0) {
    detected = FROM_LEFT;
  } else {
    probe.scrollLeft = 10;
    detected = probe.scrollLeft > 0 ? FROM_RIGHT : NEGATIVE;
  }
  probe.remove();
  return detected;
}

function rangeOf(node: Element): number {
  return node.scrollWidth - node.clientWidth;
}

export function scrollRightRTL(node: Element): number {
  return counting().toDistance(node.scrollLeft, rangeOf(node));
}

export function scrollLeftRTL(node: Element): number {
  return rangeOf(node) - scrollRightRTL(node);
}

/** Returns the engine's `scrollLeft` for a right-to-left node that is scrolled `distance` from its right end. */
export function denormalizeScrollBeginRTL(distance: number, node: Element): number;
export function denormalizeScrollBeginRTL(distance: number, node?: Element | null): number | undefined;
export function denormalizeScrollBeginRTL(distance: number, node?: Element | null): number | undefined {
  return node ? counting().toScrollLeft(distance, rangeOf(node)) : undefined;
}

/** Returns the engine's `scrollLeft` for a right-to-left node that is scrolled `distance` from its left end. */
export function denormalizeScrollLeftRTL(distance: number, node: Element): number;
export function denormalizeScrollLeftRTL(distance: number, node?: Element | null): number | undefined;
export function denormalizeScrollLeftRTL(distance: number, node?: Element | null): number | undefined {
  return node ? denormalizeScrollBeginRTL(rangeOf(node) - distance, node) : undefined;
}
