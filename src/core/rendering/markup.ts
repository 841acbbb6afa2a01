import { $, type ElementSet } from "../../platform/dom";
import type Control from "../Control";
import { afterRenderings } from "./afterRenderings";
import { spareField } from "./keptField";
import { holdingFocus } from "./keptFocus";
import { expectScrollLoss, recordScrollPositionsAround } from "./keptScroll";
import { getPreserveAreaRef, isPreservedContent, PRESERVE_ATTRIBUTE, preserveContent } from "./preserveArea";
import RenderPrefixes from "./RenderPrefixes";

/** Where markup goes in its target: after that many children, before a child, at the end (true), or in place of all. */
export type InsertPosition = number | HTMLElement | boolean;

const TEMPLATE_ATTRIBUTE = "data-qel-ui-template";

/** Marks nodes as inline templates, which belong to the page: rendering fills and empties them but never replaces them. */
export function markInlineTemplate(nodes: ElementSet): void {
  nodes.attr(TEMPLATE_ATTRIBUTE, "");
}

export function isInlineTemplate(node: Element | null | undefined): boolean {
  return node?.hasAttribute(TEMPLATE_ATTRIBUTE) ?? false;
}

export function findPlaceholder(control: Control): HTMLElement | null {
  return document.getElementById(RenderPrefixes.Invisible + control.getId());
}

/** Returns the node that holds a control's place: its own, the dummy left for it, or its invisible placeholder. */
export function findOldNode(control: Control): HTMLElement | null {
  const own = control.getDomRef();
  if (!own) return findPlaceholder(control);
  // In preservable content the id may stand below the root.
  const marked = own.closest<HTMLElement>(`[${PRESERVE_ATTRIBUTE}]`);
  const node = marked?.getAttribute(PRESERVE_ATTRIBUTE) === control.getId() ? marked : own;
  if (!isPreservedContent(node)) return node;
  return document.getElementById(RenderPrefixes.Dummy + control.getId()) ?? findPlaceholder(control);
}

/** Moves what outlives a rendering out of the control's old node. Returns the node that holds the place then. */
function vacate(control: Control): HTMLElement | null {
  const node = findOldNode(control);
  if (!node) return null;
  disturb(node, () => preserveContent(node, true));
  return findOldNode(control);
}

/**
 * Takes the old nodes of controls out of the page, wherever they stand: a control that has moved may be rendered by its
 * new parent before its former one. Whatever holds `target` stays, and so does a dummy inside preserved content.
 */
export function discardOutput(controls: readonly Control[], target?: HTMLElement): void {
  // Parents first, so that most old nodes go with a single removal.
  for (const control of controls.toReversed()) {
    const node = findOldNode(control);
    if (!node || (node.id.startsWith(RenderPrefixes.Dummy) && getPreserveAreaRef().contains(node))) continue;
    if (isInlineTemplate(node)) $(node).empty();
    else if (!node.contains(target ?? null)) dropNode(vacate(control));
  }
}

/** Takes a node out of the page. Controls inside it may live on elsewhere, so their focus and preserved DOM are kept. */
export function removeNode(node: HTMLElement | null | undefined): void {
  if (!node) return;
  expectScrollLoss();
  dropNode(node);
  for (const listener of afterRenderings) listener();
}

/** The node of the outermost element that is being destroyed. */
let leaving: HTMLElement | null = null;

/** Destroys an element and takes its node out of the page, all at once: the nodes of what it owns go along with it. */
export function leavePage(element: Pick<Control, "getDomRef">, destroy: () => void): void {
  const isOutermost = !leaving;
  if (isOutermost) leaving = element.getDomRef();
  try {
    destroy();
  } finally {
    if (isOutermost) leaving = null;
  }
  const node = element.getDomRef();
  // Marked content would be preserved on the way out, for an owner that is gone.
  if (!leaving?.contains(node) || node?.hasAttribute(PRESERVE_ATTRIBUTE)) removeNode(node);
}

/** Removes a node whose successor comes before anything is measured, so that no scroll position is at risk. */
function dropNode(node: HTMLElement | null | undefined): void {
  if (!node) return;
  spareField(node);
  recordScrollPositionsAround(node);
  disturb(node, () => {
    if (node.firstElementChild && node.querySelector(`[${PRESERVE_ATTRIBUTE}]`)) preserveContent(node);
    $(node).remove();
  });
}

function disturb(node: HTMLElement, change: () => void): void {
  if (node.contains(document.activeElement)) holdingFocus(change);
  else change();
}

/**
 * Puts the markup of `controls` into `target`. Their old nodes go first: once an id has been in the page twice, the
 * browser has to search the whole page for it.
 */
export function insertMarkup(controls: Control[], html: string, target: HTMLElement, position: InsertPosition): void {
  if (position === false) $(target).empty();
  discardOutput(controls, target);

  if (typeof position === "object") position.insertAdjacentHTML("beforebegin", html);
  else if (typeof position === "boolean" || position > target.childElementCount) {
    target.insertAdjacentHTML("beforeend", html);
  } else if (position > 0) target.children[position - 1].insertAdjacentHTML("afterend", html);
  else target.insertAdjacentHTML("afterbegin", html);
}

/** Puts the markup of `root` in place of its old node, or at the end of `target` if that node is not a child of it. */
export function replaceMarkup(root: Control, controls: Control[], html: string, target: HTMLElement): void {
  const oldNode = vacate(root);
  if (oldNode?.parentElement !== target) {
    insertMarkup(controls, html, target, true);
  } else if (isInlineTemplate(oldNode)) {
    insertMarkup(controls, html, oldNode, false);
  } else if (html || !parentKeepsPlace(root, oldNode)) {
    const place = document.createElement("template");
    oldNode.before(place);
    dropNode(oldNode);
    insertMarkup(controls, html, target, place);
    place.remove();
  }
}

/** A parent with this hook may deal with the node of a child that now renders nothing; it then answers true. */
interface PlaceKeeper {
  _onChildRerenderedEmpty?(child: Control, oldNode: HTMLElement): boolean;
}

function parentKeepsPlace(control: Control, oldNode: HTMLElement): boolean {
  const parent = control.getParent() as PlaceKeeper | undefined;
  return parent?._onChildRerenderedEmpty?.(control, oldNode) === true;
}
