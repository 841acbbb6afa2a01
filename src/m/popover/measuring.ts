import Device from "../../kit/Device";
import type { Rect } from "../../kit/dom";
import { $ } from "../../platform/dom";
import { sumOfStyles } from "../shared/popups";
import type Popover from "./Popover";

/** Internet Explorer would round a fraction down, and the content would then wrap. */
export function width(node: HTMLElement): number {
  return Device.browser.internet_explorer
    ? Math.ceil(parseFloat(getComputedStyle(node).width))
    : ($(node).width() ?? 0);
}

export function outerWidth(node: HTMLElement, withMargins?: boolean): number {
  const frame = sumOfStyles($(node), "padding-left", "padding-right", "border-left-width", "border-right-width");
  return width(node) + frame + (withMargins ? sumOfStyles($(node), "margin-left", "margin-right") : 0);
}

/** Without margins, in page coordinates. */
export function boxOf(node: HTMLElement | null): Rect {
  if (!node) return { top: 0, left: 0, width: 0, height: 0 };
  const { top = 0, left = 0 } = $(node).offset() ?? {};
  return { top, left, width: outerWidth(node), height: $(node).outerHeight() ?? 0 };
}

/** A node that was rendered anew lives on under its id. */
export function openerBox(popover: Popover): Rect {
  const node = popover._getOpenByDomRef();
  return boxOf(node?.isConnected === false ? document.getElementById(node.id) : node);
}
