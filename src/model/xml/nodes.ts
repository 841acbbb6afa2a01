import { isElement } from "../../kit/dom";

type Nodes = readonly Node[];

export function isPosition(segment: string): boolean {
  return /^\d+$/.test(segment);
}

export function childElementsOf(node: Node): Element[] {
  const elements: Element[] = [];
  for (let child = node.firstChild; child; child = child.nextSibling) if (isElement(child)) elements.push(child);
  return elements;
}

/** Follows the segments of a path from some nodes. */
export function selectNodes(start: Nodes, segments: readonly string[]): Nodes {
  return segments.reduce(step, start);
}

function step(nodes: Nodes, segment: string): Nodes {
  if (isPosition(segment)) return nodes.slice(Number(segment), Number(segment) + 1);
  if (!segment.startsWith("@")) return nodes.length > 0 ? childrenNamed(nodes, segment) : nodes;
  return nodes.filter(isElement).flatMap((node) => node.getAttributeNode(segment.slice(1)) ?? []);
}

/**
 * The children found so far, by their parents and name. Without it, each binding in a list's row would go through all
 * rows to find its own. Applications may change a document directly, so any change of structure empties it.
 */
let found = new WeakMap<Node | Nodes, Map<string, Nodes>>();
const forget = () => void (found = new WeakMap());
const observer = new MutationObserver(forget);

function childrenNamed(parents: Nodes, name: string): Nodes {
  if (observer.takeRecords().length > 0) forget();
  // A list of several parents has come from here too, and so is the same list each time.
  const key = parents.length === 1 ? parents[0] : parents;
  const byName = found.get(key) ?? new Map<string, Nodes>();
  if (!byName.has(name)) {
    observer.observe(parents[0].getRootNode(), { childList: true, subtree: true });
    const children = parents.flatMap(childElementsOf).filter((element) => element.nodeName === name);
    found.set(key, byName.set(name, children));
  }
  return byName.get(name)!;
}

/** Returns a value as the text that a document holds; undefined for null and undefined. */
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
