import Device from "../../kit/Device";
import { $, type ElementSet } from "../../platform/dom";

const SPACING = ["marginLeft", "marginRight", "paddingLeft", "paddingRight"] as const;

/** Returns the width including margins; 0 for an empty set. */
export function outerWidth(element: ElementSet): number {
  return element.outerWidth(true) ?? 0;
}

export function horizontalMargins(element: ElementSet): number {
  return (parseInt(element.css("margin-left"), 10) || 0) + (parseInt(element.css("margin-right"), 10) || 0);
}

/** Returns the outer width with its fraction, for browsers whose rounded measures would cut a text off. */
function widthFromComputedStyle(element: ElementSet): number {
  const style = getComputedStyle(element[0]);
  const width = style.width === "auto" ? (element.width() ?? 0) + 1 : parseFloat(style.width);
  return SPACING.reduce((sum, name) => sum + parseFloat(style[name]), width);
}

/** Returns the width that an area needs, which is more than it has when its content is cut off. */
export function measureArea(area: ElementSet | HTMLElement): number {
  const container = $(area);
  if (container.length === 0) return 0;

  const widthOf = Device.browser.webkit || Device.browser.firefox ? outerWidth : widthFromComputedStyle;
  let contentWidth = 0;
  for (const child of container.children()) contentWidth += widthOf($(child));
  return Math.max(widthOf(container), contentWidth);
}

/** Tells whether something in the areas, which are given from left to right, is cut off or covered by another area. */
export function isCrowded(areas: HTMLElement[]): boolean {
  const filled = areas.filter((area) => area.querySelector(":scope > .qelMBarChild"));
  return filled.some((area, index) => {
    if (area.style.visibility) return true;
    const next = filled[index + 1]?.getBoundingClientRect();
    const { left, right } = area.getBoundingClientRect();
    return area.scrollWidth > area.clientWidth || (next && Math.min(right, next.right) - Math.max(left, next.left) > 1);
  });
}
