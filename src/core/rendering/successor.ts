import { domById, firstFocusable } from "../../kit/dom";

/**
 * Notes where a node stands. The result finds the node again, or the one that a rendering has put in its place: the one with
 * its id or, if it has none, the one at its place below the nearest id. With `byPlace` that also serves a node whose id is gone.
 */
export function trace(node: Element, byPlace = false): () => HTMLElement | undefined {
  const { id, parentElement: parent } = node;
  const findParent = parent && (byPlace || !id) ? trace(parent, byPlace) : undefined;
  const index = findParent ? Array.prototype.indexOf.call(parent?.children, node) : -1;

  return () => {
    const found = node.isConnected ? node : (domById(id) ?? findParent?.()?.children[index]);
    return found?.localName === node.localName ? (found as HTMLElement) : undefined;
  };
}

/**
 * Notes what lies around a node. The result finds the nearest place there that the Tab key reaches, for when the node itself
 * has gone or takes the focus no more.
 */
export function traceSurroundings(node: Element): () => HTMLElement | undefined {
  const ids: string[] = [];
  for (let parent = node.parentElement; parent; parent = parent.parentElement) if (parent.id) ids.push(parent.id);

  return () => {
    for (const id of ids) {
      const found = firstFocusable(domById(id));
      if (found) return found;
    }
    return undefined;
  };
}
