import { isElement } from "../../kit/dom";

export function isPosition(segment: string): boolean {
  return /^\d+$/.test(segment);
}

export function childElementsOf(node: Node): Element[] {
  const elements: Element[] = [];
  for (let child = node.firstChild; child; child = child.nextSibling) if (isElement(child)) elements.push(child);
  return elements;
}

/** Follows the segments of a path from some nodes. */
export function selectNodes(start: Node[], segments: readonly string[]): Node[] {
  return segments.reduce(step, start);
}

function step(nodes: Node[], segment: string): Node[] {
  if (isPosition(segment)) return nodes.slice(Number(segment), Number(segment) + 1);
  if (segment.startsWith("@"))
    return nodes.filter(isElement).flatMap((node) => node.getAttributeNode(segment.slice(1)) ?? []);
  return nodes.flatMap(childElementsOf).filter((element) => element.nodeName === segment);
}

/** A value as a document holds it. No value has no text. */
export function textOf(value: unknown): string | undefined {
  return value === null || value === undefined ? undefined : String(value as string);
}

/** Stores a value at a path and tells whether it could. No value removes an attribute, and empties an element. */
export function writeText(document: Node, segments: readonly string[], value: unknown): boolean {
  const attribute = segments.at(-1)?.match(/^@(.+)/)?.[1];
  const [element] = selectNodes([document], attribute ? segments.slice(0, -1) : segments);
  if (!isElement(element)) return false;

  const text = textOf(value);
  if (!attribute) {
    if (element.firstElementChild) return false;
    element.textContent = text ?? "";
  } else if (text === undefined) {
    element.removeAttribute(attribute);
  } else {
    element.setAttribute(attribute, text);
  }
  return true;
}
