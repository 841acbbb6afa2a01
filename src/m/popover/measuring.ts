import type { Size } from "../../core/ResizeHandler";
import Device from "../../kit/Device";
import type { Rect } from "../../kit/dom";
import { $ } from "../../platform/dom";
import { fullHeight, sumOfStyles } from "../shared/popups";
import type Popover from "./Popover";

/** Returns a node's width; rounded up in Internet Explorer, where rounding down would make the content wrap. */
export function width(node: HTMLElement): number {
  return Device.browser.internet_explorer
    ? Math.ceil(parseFloat(getComputedStyle(node).width))
    : ($(node).width() ?? 0);
}

export function outerWidth(node: HTMLElement, withMargins?: boolean): number {
  const frame = sumOfStyles($(node), "padding-left", "padding-right", "border-left-width", "border-right-width");
  return width(node) + frame + (withMargins ? sumOfStyles($(node), "margin-left", "margin-right") : 0);
}

/** Returns a node's box without margins, in page coordinates. */
export function boxOf(node: HTMLElement | null): Rect {
  if (!node) return { top: 0, left: 0, width: 0, height: 0 };
  const { top = 0, left = 0 } = $(node).offset() ?? {};
  return { top, left, width: outerWidth(node), height: $(node).outerHeight() ?? 0 };
}

/**
 * Returns the opener's box, or where it was if the popover has to stay there. A node that a rendering has replaced is found
 * again by its id.
 */
export function openerBox(popover: Popover): Rect {
  if (popover.oPopup?._oHeldOfRect) return popover.oPopup._oHeldOfRect;
  const node = popover._getOpenByDomRef();
  return boxOf(node?.isConnected === false ? document.getElementById(node.id) : node);
}

/** Returns the height of the header, the sub-header and the footer together. */
export function barsHeight(popover: Popover): number {
  const bars = ["Header", "SubHeader", "Footer"].map((name) => popover.$().children(`.qelMPopover${name}`));
  return bars.reduce((sum, bar) => sum + fullHeight(bar), 0);
}

const LEAST_WIDTH = 256;
const ROW_HEIGHT = 48;

/** Returns the least size at which a popover can be used: its bars and one row, or less if it is smaller by itself. */
export function leastSize(popover: Popover): Size {
  const { width, height } = boxOf(popover.getDomRef());
  return { width: Math.min(width, LEAST_WIDTH), height: Math.min(height, barsHeight(popover) + ROW_HEIGHT) };
}

/** They scroll by themselves when they are too narrow. */
export const TABLES = ".qelMListTbl";

/** Returns the least size that shows some rows, and at which nothing in the content sticks out at a side. The title may be cut. */
export function uncutSize(popover: Popover): Size {
  const { width } = leastSize(popover);
  const height = Math.min(boxOf(popover.getDomRef()).height, barsHeight(popover) + 3 * ROW_HEIGHT);
  const [root, content] = [popover.getDomRef(), popover.getDomRef("cont")];
  if (!root || !content) return { width, height };
  const tables = [...content.querySelectorAll<HTMLElement>(TABLES)];
  const former = [content.style.width, root.style.minWidth];
  [content.style.width, root.style.minWidth] = [`${width}px`, "0"];
  for (const { style } of tables) style.tableLayout = "auto";
  const excess = tables.map((table) => table.offsetWidth - table.parentElement!.clientWidth);
  const needed = content.scrollWidth + Math.max(0, ...excess);
  for (const { style } of tables) style.tableLayout = "";
  [content.style.width, root.style.minWidth] = former;
  return { width: needed, height };
}
