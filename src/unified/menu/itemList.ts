import { withRenderManager } from "../../core/rendering/inPlace";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import { $ } from "../../platform/dom";
import type MenuItemBase from "./MenuItemBase";

/** With less than some rows beside its anchor, a menu rather covers that. */
const LEAST_ROOM = 160;

export function isShown(item: MenuItemBase): boolean {
  return item.getVisible() && Boolean(item.render);
}

/** The height at which a menu above or below its anchor, or beside it, does not cover that. */
export function roomAt(anchor: unknown, my?: string, at?: unknown): number {
  const sides = [my, at].map((point) => /top|bottom/.exec(String(point))?.[0]);
  if (!(anchor instanceof HTMLElement) || !sides[0] || sides[0] === sides[1]) return Infinity;
  const { top, bottom } = anchor.getBoundingClientRect();
  return Math.max(LEAST_ROOM, Math.floor(Math.max(top, document.documentElement.clientHeight - bottom)));
}

/** Makes the menu scroll if it holds more than `maxItems` rows (0 sets no bound), or more than the room or the window. */
export function limitHeight(menu: HTMLElement, maxItems: number, room: number): void {
  const rows = menu.querySelectorAll<HTMLElement>(":scope > ul > li[data-qel-ui]");
  const lastInView = maxItems > 0 && rows.length > maxItems ? rows[maxItems - 1] : undefined;
  const wanted = lastInView ? lastInView.offsetTop + lastInView.offsetHeight : Infinity;
  const limit = Math.min(wanted, room, document.documentElement.clientHeight);

  const scrolls = menu.scrollHeight > limit;
  menu.classList.toggle("qelUiMnuScroll", scrolls);
  menu.style.maxHeight = scrolls ? `${limit}px` : "";
}

/** Scrolls the menu, and nothing around it, no further than needed. */
export function revealRow(menu: HTMLElement, { offsetTop, offsetHeight }: HTMLElement): void {
  menu.scrollTop = Math.min(offsetTop, Math.max(menu.scrollTop, offsetTop + offsetHeight - menu.clientHeight));
}

/** Puts a new list into the menu. Its label, a busy indicator, the scroll position and the focus all stay. */
export function replaceList(menu: HTMLElement, writeList: (rm: RenderWriter) => void): void {
  const { scrollTop } = menu;
  const hadFocus = menu.contains(document.activeElement);
  const others = $(menu).children(":not(.qelUiMnuLst)").detach();

  withRenderManager((rm) => {
    writeList(rm);
    rm.flush(menu);
  });

  others.appendTo(menu);
  menu.scrollTop = scrollTop;
  if (hadFocus && !menu.contains(document.activeElement)) menu.focus();
}
