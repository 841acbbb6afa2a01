// The HTML of an XML view outlives its renderings. From the second one on, the renderer writes only the controls, into
// a dummy; afterwards they move into their slots in the old DOM, and that takes the dummy's place.

import { adoptAttributes, domById } from "../../kit/dom";
import { $, type ElementSet } from "../../platform/dom";
import type Control from "../Control";
import { noteFilledNodes } from "../rendering/filledNodes";
import { createDummy, findPreservedContent, isPreservedContent, preserveContent } from "../rendering/preserveArea";
import type { RenderWriter } from "../rendering/RenderManager";
import RenderPrefixes from "../rendering/RenderPrefixes";
import type { Layout } from "./contentLayout";
import type XMLView from "./XMLView";

/**
 * Returns the texts of the two comments that mark a slot. They can be found even when the slot's controls render
 * nothing.
 */
function slotMarks(view: XMLView, position: number): [start: string, end: string] {
  return [`${view.getId()}[${position}]`, `/${view.getId()}[${position}]`];
}

/** Writes the markup for the first time. The slot at the end gets its marks only when something is in it. */
export function writeWithSlots(rm: RenderWriter, view: XMLView, layout: Layout): void {
  layout.forEach((entry, position) => {
    if (typeof entry === "string") {
      rm.write(entry);
    } else if (entry.length > 0 || position < layout.length - 1) {
      const [start, end] = slotMarks(view, position);
      rm.write(`<!--${start}-->`);
      for (const control of entry) rm.renderControl(control);
      rm.write(`<!--${end}-->`);
    }
  });
}

/** Returns the view's DOM from the last rendering, first moving it to the preserve area if it is still in the page. */
export function reclaimMarkup(view: XMLView): ElementSet {
  const root = view.getDomRef();
  if (!root) return $();

  const isInPage = !isPreservedContent(root);
  preserveContent(root, isInPage);
  if (isInPage) view._oFormerPlace = domById(RenderPrefixes.Dummy + view.getId());
  return findPreservedContent(view.getId());
}

/** Empties the slots of the old DOM, and leaves a dummy in them for each control that is to come. */
export function prepareSlots(view: XMLView, root: HTMLElement, layout: Layout): void {
  const comments = collectComments(root);
  layout.forEach((entry, position) => {
    if (typeof entry === "string") return;
    const marks = slotMarks(view, position);
    if (entry.length === 0 && !comments.has(marks[0])) return;

    const [start, end] = marks.map((mark) => comments.get(mark) ?? root.appendChild(document.createComment(mark)));
    const slot = document.createRange();
    slot.setStartAfter(start);
    slot.setEndBefore(end);
    slot.deleteContents();
    end.before(...entry.map((control) => createDummy(control.getId())));
  });
}

function collectComments(root: HTMLElement): Map<string | null, ChildNode> {
  const comments = new Map<string | null, ChildNode>();
  const walker = document.createTreeWalker(root, NodeFilter.SHOW_COMMENT);
  while (walker.nextNode()) comments.set(walker.currentNode.nodeValue, walker.currentNode as Comment);
  return comments;
}

/** Moves the new nodes of the controls into the old DOM, and that into the page. */
export function restoreMarkup(view: XMLView, root: HTMLElement): void {
  const viewDummy = domById(RenderPrefixes.Dummy + view.getId());
  if (!viewDummy) return;

  const newNodes = indexById(viewDummy.children);
  const dummies = indexById(root.querySelectorAll(`[id^="${RenderPrefixes.Dummy}"]`));
  for (const control of view.getContent()) {
    const node = findNewNode(control, newNodes);
    if (node) dummies.get(RenderPrefixes.Dummy + control.getId())?.replaceWith(node);
  }

  const newRoot = viewDummy.querySelector<HTMLTemplateElement>(":scope > template")?.content.firstElementChild;
  if (newRoot) adoptAttributes(root, newRoot);
  viewDummy.replaceWith(root);
  for (const child of root.children) noteFilledNodes(child);
}

function indexById(elements: Iterable<Element>): Map<string, Element> {
  return new Map(Array.from(elements, (element) => [element.id, element]));
}

/**
 * Finds what a control has just rendered: a dummy if it has preserved DOM, a placeholder if it is invisible, or its
 * node.
 */
function findNewNode(control: Control, newNodes: Map<string, Element>): Element | null {
  const id = control.getId();
  return newNodes.get(RenderPrefixes.Dummy + id) ?? newNodes.get(RenderPrefixes.Invisible + id) ?? control.getDomRef();
}
