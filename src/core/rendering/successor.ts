import { domById, firstFocusable } from "../../kit/dom";

/**
 * Notes where a node stands, by the nearest id and the way down from there. The result finds the node again, or the one
 * that a rendering has put in its place.
 */
export function trace(node: HTMLElement): () => HTMLElement | undefined {
  const { id, parentElement: parent } = node;
  const findParent = !id && parent ? trace(parent) : undefined;
  const index = findParent ? Array.prototype.indexOf.call(parent?.children, node) : -1;

  return () => {
    if (node.isConnected) return node;
    const found = findParent ? findParent()?.children[index] : domById(id);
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
