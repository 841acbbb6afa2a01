import type { FocusLeaveEvent } from "../../core/FocusHandler";
import { containsOrEquals, domById } from "../../kit/dom";
import type { DomEvent } from "../../platform/dom";
import type Menu from "./Menu";

export const isPress = ({ type }: DomEvent): boolean => type === "mousedown" || type === "touchstart";

/** Returns the menu, its open submenu, that one's open submenu, and so on. */
function chainFrom(menu: Menu | null): Menu[] {
  return menu ? [menu, ...chainFrom(menu.oOpenedSubMenu)] : [];
}

export function liesInChain(first: Menu | null, node: EventTarget | null): boolean {
  return chainFrom(first).some((menu) => containsOrEquals(menu.getDomRef(), node));
}

/**
 * Returns whether the event shows that the user has left the tree. On touch devices the focus says nothing about that.
 */
export function leavesTree(root: Menu, event: FocusLeaveEvent): boolean {
  const { touchEnabled } = root.getPopup();
  if (isPress(event)) {
    const isExempt = touchEnabled && (event.isMarked("delayedMouseEvent") || event.isMarked("cancelAutoClose"));
    return !isExempt && !liesInChain(root, event.target);
  }
  if (event.type !== "qelfocusleave") return true;

  const id = event.relatedControlId;
  const entersSubmenu = chainFrom(root.oOpenedSubMenu).some((submenu) => submenu.getId() === id);
  return !touchEnabled && !entersSubmenu && !liesInChain(root, domById(id));
}
