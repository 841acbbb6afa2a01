// Where a strip of tabs stands, and where it has to go. Nothing here changes the DOM.

import { scrollLeftRTL, scrollRightRTL } from "../../kit/rtlScroll";
import { $ } from "../../platform/dom";

/** In which directions more tabs lie. */
export interface HiddenSides {
  back: boolean;
  forward: boolean;
}

/** Finds the hidden sides of tabs that move inside a container. From right to left, positions count down from 0. */
export function sidesInContainer({ scrollWidth, clientWidth }: HTMLElement, position: number): HiddenSides {
  const distance = Math.abs(position);
  return { back: distance > 1, forward: scrollWidth - clientWidth - distance > 1 };
}

/** Finds the hidden sides of a head that scrolls itself. Positions have fractions, widths do not: a pixel is none. */
export function sidesLeftToRight({ scrollWidth, clientWidth }: HTMLElement, position: number): HiddenSides {
  const excess = scrollWidth - clientWidth;
  return { back: position > 0, forward: excess - position > 1 };
}

export function sidesRightToLeft(head: HTMLElement): HiddenSides {
  return { back: scrollRightRTL(head) > 0, forward: scrollLeftRTL(head) > 0 };
}

/**
 * Returns how far to scroll until the tab shows in full between the arrows, or 0. The visible part of the tab's offset
 * parent begins at `left` and is as wide as `viewport`, whose scroll padding is the room for an arrow.
 */
export function distanceIntoView(tab: HTMLElement, viewport: HTMLElement, left: number): number {
  const arrow = parseFloat(getComputedStyle(viewport).scrollPaddingLeft) || 0;
  const start = $(tab).position().left - left - arrow;
  if (start < 0) return start;
  return Math.max(0, start + ($(tab).outerWidth(true) ?? 0) - ($(viewport).width() ?? 0) + 2 * arrow);
}
