// The toolbar's layout in browsers that lack the current flexible box model.

import { isShown } from "../../core/rendering/whenShown";
import { $, type ElementSet } from "../../platform/dom";
import { getOrigWidth, SHRINK_CLASS } from "./shrinking";
import ToolbarSpacer from "./ToolbarSpacer";

/** An item that gives up some of its width. All sizes are pixels. */
interface ShrinkingItem {
  el: HTMLElement;
  /** Its unshrunk content width, relative to the toolbar's. */
  percent: number;
  /** What padding and border add to the width that has to be set. */
  boxSizing: number;
  minWidth: number;
  maxWidth?: number;
}

interface Survey {
  flexible: HTMLElement[];
  shrinking: ShrinkingItem[];
  /** Items that keep their width, and the margins, paddings and borders of the others. */
  fixedWidth: number;
}

const overflows = (root: HTMLElement) => root.scrollWidth > root.clientWidth;

function setWidth(element: HTMLElement, pixels: number): void {
  element.style.width = `${pixels}px`;
}

/**
 * Marks the toolbar while its items do not fit. They flex only then, since the old box model would also stretch them.
 */
export function markOverflow(toolbar: ElementSet): void {
  if (toolbar.length === 0) return;
  toolbar.removeClass("qelMTBOverflow");
  toolbar.toggleClass("qelMTBOverflow", overflows(toolbar[0]));
}

/** Gives all items their unshrunk widths back, and tells whether they then exceed the toolbar. */
export function checkOverflow(toolbar: ElementSet): boolean {
  if (toolbar.length === 0) return false;
  for (const child of toolbar.children()) child.style.width = getOrigWidth(child.id);
  return overflows(toolbar[0]);
}

/** Measures an item that may shrink. Returns undefined if it is at its minimum width already. */
function measureShrinking(el: HTMLElement, toolbar: ElementSet): ShrinkingItem | undefined {
  const style = getComputedStyle(el);
  const minWidth = parseFloat(style.minWidth) || 0;
  if ((parseFloat(style.width) || 0) === minWidth) return undefined;

  const width = $(el).width()!;
  const maximum = parseFloat(style.maxWidth) || undefined;
  const isPercentage = maximum && style.maxWidth.indexOf("%") > 0;
  return {
    el,
    percent: (width * 100) / toolbar.width()!,
    boxSizing: style.boxSizing === "border-box" ? $(el).outerWidth()! - width : 0,
    minWidth,
    maxWidth: isPercentage ? Math.ceil((maximum * toolbar.outerWidth()!) / 100) : maximum,
  };
}

/** Sorts the items by how they take part in the layout. Flexible ones are collapsed, to be sized last. */
function surveyItems(toolbar: ElementSet, flexClass: string, shrinkClass: string): Survey {
  const isTooNarrow = checkOverflow(toolbar);
  const survey: Survey = { flexible: [], shrinking: [], fixedWidth: 0 };

  for (const el of toolbar.children()) {
    if (el.classList.contains(flexClass) && ["", "auto", "inherit"].includes(el.style.width)) {
      survey.flexible.push(el);
      setWidth(el, 0);
    } else if (isShown(el)) {
      const item = isTooNarrow && el.classList.contains(shrinkClass) && measureShrinking(el, toolbar);
      if (item) survey.shrinking.push(item);
      survey.fixedWidth += $(el).outerWidth(true)! - (item ? $(el).width()! : 0);
    }
  }
  return survey;
}

/** Returns the item's minimum or maximum width if `width` lies beyond it. */
function findBound({ minWidth, maxWidth }: ShrinkingItem, width: number): number | undefined {
  if (width < minWidth) return minWidth;
  return maxWidth && maxWidth > minWidth && width > maxWidth ? maxWidth : undefined;
}

/** Shares a width among the items in proportion to their unshrunk widths, and returns what is left of it. */
function shrinkInto(width: number, items: ShrinkingItem[]): number {
  let freeWidth = width;
  let totalPercent = items.reduce((sum, item) => sum + item.percent, 0);
  const shareOf = (item: ShrinkingItem) => (freeWidth * Math.min(100, (item.percent * 100) / totalPercent)) / 100;

  const unbounded: ShrinkingItem[] = [];
  for (const item of items) {
    const bound = findBound(item, item.boxSizing + Math.floor(shareOf(item)));
    if (bound === undefined) {
      unbounded.push(item);
    } else {
      setWidth(item.el, bound);
      freeWidth -= bound - item.boxSizing;
      totalPercent -= item.percent;
    }
  }

  let usedWidth = 0;
  for (const item of unbounded) {
    const itemWidth = item.boxSizing + shareOf(item);
    setWidth(item.el, itemWidth);
    usedWidth += itemWidth;
  }
  return freeWidth - usedWidth;
}

/** Does by script what a flexible box would: shrinks the marked items, or shares the free width among the spacers. */
export function distributeWidths(
  toolbar: ElementSet,
  flexClass = ToolbarSpacer.flexClass,
  shrinkClass = SHRINK_CLASS,
): void {
  const width = toolbar.width();
  if (!width) return;

  const { flexible, shrinking, fixedWidth } = surveyItems(toolbar, flexClass, shrinkClass);
  const rest = shrinkInto(Math.max(width - fixedWidth, 0), shrinking);
  if (rest > 1) for (const spacer of flexible) setWidth(spacer, rest / flexible.length);
}
