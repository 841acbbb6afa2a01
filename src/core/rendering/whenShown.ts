const waiting = new WeakMap<Element, ResizeObserver>();

/**
 * Runs `measure` now if the node is laid out, and otherwise as soon as it is, before the browser paints it. A later call
 * for the same node replaces the one that waits. Nothing has to be released: the wait ends with the node. The node must
 * not be an inline one.
 */
export function whenShown(node: Element | null | undefined, measure: () => void): void {
  if (!node) return;
  waiting.get(node)?.disconnect();
  if (isShown(node)) return measure();

  const observer = new ResizeObserver(() => isShown(node) && whenShown(node, measure));
  waiting.set(node, observer);
  observer.observe(node, { box: "border-box" });
}

/** Returns whether a node is laid out: it is in the page, and neither it nor an ancestor has `display: none`. */
export const isShown = (node: Element): boolean => node.getClientRects().length > 0;
