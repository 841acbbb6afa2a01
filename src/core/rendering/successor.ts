import { domById } from "../../kit/dom";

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
