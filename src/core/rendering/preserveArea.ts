import { getCore } from "../../kit/core";
import { measure } from "../../kit/measure";
import { $, type ElementSet } from "../../platform/dom";
import { expectScrollLoss } from "./keptScroll";
import RenderPrefixes from "./RenderPrefixes";

export const STATIC_AREA_ID = "qel-ui-static";
/** Marks the root node of a UI area. */
export const AREA_ATTRIBUTE = "data-qel-ui-area";

const PRESERVE_AREA_ID = "qel-ui-preserve";
/** Marks DOM that outlives a rendering. Its value is the id of the owning control. */
export const PRESERVE_ATTRIBUTE = "data-qel-ui-preserve";

/** The nodes that have come to the area, by their owners. It is made on demand, and dropped after a run of changes. */
let byOwner: Map<string | null, Set<Element>> | undefined;
const arrivals = new MutationObserver(() => (byOwner = undefined));

/** Returns the hidden node in which DOM waits until its control takes it back. */
export function getPreserveAreaRef(): HTMLElement {
  return document.getElementById(PRESERVE_AREA_ID) ?? createPreserveArea();
}

function createPreserveArea(): HTMLElement {
  const area = document.createElement("div");
  area.id = PRESERVE_AREA_ID;
  area.setAttribute("aria-hidden", "true");
  area.className = "qelUiHidden qelUiForcedHidden";
  area.style.cssText = "width: 0; height: 0; overflow: hidden";
  arrivals.observe(area, { childList: true });
  return document.body.appendChild(area);
}

/**
 * Moves the marked nodes below `root` out of harm's way before `root`'s content is replaced.
 * With `includeRoot` a marked root goes too and leaves a dummy; with `includeIds` every node with an id counts as marked.
 */
export function preserveContent(root: Element, includeRoot = false, includeIds = false): void {
  getCore().getEventBus().publish("qel.ui", "__preserveContent", { domNode: root });
  const area = getPreserveAreaRef();

  function visit(node: Element): void {
    if (node.id === PRESERVE_AREA_ID || node.id === STATIC_AREA_ID) return;

    if (node.hasAttribute(PRESERVE_ATTRIBUTE)) {
      if (node === root) node.before(createDummy(node.id || (node.getAttribute(PRESERVE_ATTRIBUTE) ?? "")));
      expectScrollLoss();
      area.append(node);
    } else if (includeIds && node.id) {
      node.setAttribute(PRESERVE_ATTRIBUTE, node.id);
      area.append(node);
      return;
    }
    if (!node.hasAttribute(AREA_ATTRIBUTE)) visitChildren(node);
  }

  function visitChildren(node: Element): void {
    if (!includeIds && !node.querySelector(`[${PRESERVE_ATTRIBUTE}]`)) return;
    for (const child of Array.from(node.children)) visit(child);
  }

  const measurement = `${root.id}---preserveContent`;
  measure.start(measurement, `preserveContent for ${root.id}`);
  if (includeRoot) visit(root);
  else visitChildren(root);
  measure.end(measurement);
}

/** Creates the hidden node that keeps the place of the control with that id. */
export function createDummy(id: string): HTMLElement {
  const dummy = document.createElement("div");
  dummy.id = RenderPrefixes.Dummy + id;
  dummy.className = "qelUiHidden";
  return dummy;
}

/** Returns the preserved nodes that belong to the control with that id. */
export function findPreservedContent(id: string): ElementSet {
  const arrived = arrivals.takeRecords().flatMap(({ addedNodes }) => Array.from(addedNodes));
  const unknown = byOwner ? arrived : Array.from(getPreserveAreaRef().children);
  byOwner ??= new Map();
  for (const node of unknown) {
    if (!(node instanceof Element)) continue;
    const owner = node.getAttribute(PRESERVE_ATTRIBUTE);
    const nodes = byOwner.get(owner) ?? new Set();
    // A node that comes again is now the last.
    nodes.delete(node);
    byOwner.set(owner, nodes.add(node));
  }
  return $([...(byOwner.get(id) ?? [])].filter(isPreservedContent) as HTMLElement[]);
}

export function markPreservableContent(nodes: ElementSet, id: string): void {
  nodes.attr(PRESERVE_ATTRIBUTE, id);
  if (nodes.is((_, node) => isPreservedContent(node))) byOwner = undefined;
}

export function isPreservedContent(node: Element | null | undefined): boolean {
  return node?.parentElement?.id === PRESERVE_AREA_ID && Boolean(node.getAttribute?.(PRESERVE_ATTRIBUTE));
}
