import { $ } from "../../../platform/dom";
import type ItemNavigation from "../ItemNavigation";

/** On a root: its navigation. */
export const ROOT = "qel.INRoot";
/** On an item: true. */
export const ITEM = "qel.INItem";
/** On a root: true in navigation mode, where the arrow keys belong to whatever surrounds it; false in action mode. */
export const NAV_AREA = "qel.InNavArea";

export type MaybeNode = HTMLElement | null | undefined;

export function navigationAt(node: MaybeNode): ItemNavigation | undefined {
  return node ? ($.data(node, ROOT) as ItemNavigation | undefined) : undefined;
}

export function isItem(node: MaybeNode): boolean {
  return !!node && Boolean($.data(node, ITEM));
}

/**
 * Returns true in navigation mode, false in action mode, and undefined for a root that is not nested and has no modes.
 */
export function isInNavigationMode(root: MaybeNode): boolean | undefined {
  return root ? ($.data(root, NAV_AREA) as boolean | undefined) : undefined;
}

export function enclosingRoot(node: HTMLElement): HTMLElement | null {
  let ancestor = node.parentElement;
  while (ancestor && !navigationAt(ancestor)) ancestor = ancestor.parentElement;
  return ancestor;
}
