/**
 * Returns a node's size without padding, border and scrollbars. It is zero while the node is hidden, whatever its style
 * says.
 */
export function contentBox(node: HTMLElement): { width: number; height: number } {
  const { paddingLeft, paddingRight, paddingTop, paddingBottom } = getComputedStyle(node);
  const inside = (size: number, before: string, after: string) =>
    size && Math.max(size - parseFloat(before) - parseFloat(after), 0);
  return {
    width: inside(node.clientWidth, paddingLeft, paddingRight),
    height: inside(node.clientHeight, paddingTop, paddingBottom),
  };
}
