import { $, type ElementSet } from "../../platform/dom";
import type Control from "../Control";
import { getPreserveAreaRef, isPreservedContent } from "./preserveArea";
import RenderPrefixes from "./RenderPrefixes";

/** Where markup goes in its target: after that many children, before a child, at the end (true), or in place of all. */
export type InsertPosition = number | HTMLElement | boolean;

const TEMPLATE_ATTRIBUTE = "data-qel-ui-template";

/** An inline template's node belongs to the page: rendering fills and empties it but never replaces it. */
export function markInlineTemplate(nodes: ElementSet): void {
  nodes.attr(TEMPLATE_ATTRIBUTE, "");
}

export function isInlineTemplate(node: Element | null | undefined): boolean {
  return node?.hasAttribute(TEMPLATE_ATTRIBUTE) ?? false;
}

export function findPlaceholder(control: Control): HTMLElement | null {
  return document.getElementById(RenderPrefixes.Invisible + control.getId());
}

/** The node that holds a control's place in the page: its own, the dummy left for it, or its invisible placeholder. */
export function findOldNode(control: Control): HTMLElement | null {
  const node = control.getDomRef();
  if (!node) return findPlaceholder(control);
  if (!isPreservedContent(node)) return node;
  return document.getElementById(RenderPrefixes.Dummy + control.getId()) ?? findPlaceholder(control) ?? node;
}

/** Discards the control's node or placeholder. A dummy stays: it may be part of other preserved content. */
export function discardOutput(control: Control): void {
  const node = control.getDomRef();
  if (node?.id.startsWith(RenderPrefixes.Dummy) && getPreserveAreaRef().contains(node)) return;
  discard(node && !isPreservedContent(node) ? node : findPlaceholder(control));
}

/** Takes the output of an earlier rendering out of the page, unless it has been preserved. */
export function discard(node: HTMLElement | null): void {
  if (!node || isPreservedContent(node)) return;
  if (isInlineTemplate(node)) $(node).empty();
  else $(node).remove();
}

export function insertMarkup(target: HTMLElement, html: string, position: InsertPosition): void {
  if (position === false) fill(target, html);
  else if (typeof position === "object") position.insertAdjacentHTML("beforebegin", html);
  else if (position === true || position > target.childElementCount) target.insertAdjacentHTML("beforeend", html);
  else if (position > 0) target.children[position - 1].insertAdjacentHTML("afterend", html);
  else target.insertAdjacentHTML("afterbegin", html);
}

/** Puts a control's new markup in place of its old node, or at the end of `target` if that node is not a child of it. */
export function replaceMarkup(control: Control, target: HTMLElement, html: string): void {
  const oldNode = findOldNode(control);

  if (oldNode?.parentElement !== target) {
    discard(oldNode);
    insertMarkup(target, html, true);
  } else if (isInlineTemplate(oldNode)) {
    fill(oldNode, html);
  } else if (html) {
    swap(oldNode, html);
  } else if (!parentKeepsPlace(control, oldNode)) {
    $(oldNode).remove();
  }
}

/** The old node goes first. Once an id has been in the page twice, the browser has to search the whole page for it. */
function swap(oldNode: HTMLElement, html: string): void {
  const place = document.createElement("template");
  oldNode.before(place);
  $(oldNode).remove();
  place.insertAdjacentHTML("afterend", html);
  place.remove();
}

function fill(node: HTMLElement, html: string): void {
  $(node).empty();
  node.insertAdjacentHTML("beforeend", html);
}

/** A parent with this hook may deal with the node of a child that now renders nothing; it then answers true. */
interface PlaceKeeper {
  _onChildRerenderedEmpty?(child: Control, oldNode: HTMLElement): boolean;
}

function parentKeepsPlace(control: Control, oldNode: HTMLElement): boolean {
  const parent = control.getParent() as PlaceKeeper | undefined;
  return parent?._onChildRerenderedEmpty?.(control, oldNode) === true;
}
