/** Measures a node's line height in pixels. `normalFactor` is the multiple of the font size that "normal" stands for. */
export function measureLineHeight(node: HTMLElement, normalFactor: number): number {
  const { lineHeight, fontSize } = getComputedStyle(node);
  if (/px$/i.test(lineHeight)) return parseFloat(lineHeight);
  const factor = /^normal$/i.test(lineHeight) ? normalFactor : parseFloat(lineHeight);
  return parseFloat(fontSize) * factor || 0;
}

interface Cut {
  text: string;
  ellipsis: string;
  /** The positions between which the cut is sought. */
  start: number;
  end: number;
}

/** Fills the node with as much of the text as fits, found by bisection. Returns where it was cut, if it had to be. */
export function cutToHeight(node: HTMLElement, maxHeight: number, cut: Cut): number | undefined {
  const { text, ellipsis } = cut;
  let { start, end } = cut;
  let position: number | undefined;

  const overflows = () => node.scrollHeight > maxHeight;
  const cutAt = (at: number) => {
    position = at;
    node.textContent = text.substring(0, at - ellipsis.length) + ellipsis;
  };

  node.textContent = text.slice(0, end);
  if (!overflows()) return undefined;

  const { height } = node.style;
  node.style.height = `${maxHeight}px`;
  // Neighbouring positions have no middle, so an empty ellipsis must not ask for one.
  while (end - start > Math.max(ellipsis.length, 1)) {
    const middle = Math.floor((start + end) / 2);
    cutAt(middle);
    if (overflows()) end = middle;
    else start = middle;
  }
  if (overflows() && start > 0) cutAt(start);
  node.style.height = height;
  return position;
}
