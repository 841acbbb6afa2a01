// Moves a docked popover into the window and off its opener, and limits its content to the room that is left.

import type { Size } from "../../core/ResizeHandler";
import { isPageRTL } from "../../kit/core";
import { pixelsPerRem } from "../../kit/dom";
import type { ElementSet } from "../../platform/dom";
import { isOutOfFlow, resolvePercentage, sizeByContent, windowHeight, windowWidth } from "../shared/popups";
import { clearArrow } from "./arrow";
import { barsHeight, boxOf, leastSize, openerBox, TABLES } from "./measuring";
import type Popover from "./Popover";
import type { Side } from "./sides";

/** The part of the page that the popover may cover, by its edges in page coordinates. */
interface Bounds {
  top: number;
  right: number;
  bottom: number;
  left: number;
}

const sumOfLengths = (node: ElementSet, ...names: string[]) =>
  names.reduce((sum, name) => sum + (parseFloat(node.css(name)) || 0), 0);

/** Gives the popover its natural size again, also if it is hidden because it has yet to fade in. */
export function clearStyles(popover: Popover): void {
  const isSizedByContent = popover._arrowOffset !== 0 && !popover.getContentWidth();
  if (!isSizedByContent) return applyNaturalSize(popover);
  const limit = windowWidth() - popover._marginLeft - popover._marginRight;
  sizeByContent(popover.$(), limit, () => applyNaturalSize(popover));
}

function applyNaturalSize(popover: Popover): void {
  const pane = popover.$("scroll");
  popover.$().css("overflow", "");
  const paneSize = isOutOfFlow(pane) ? { width: pane.outerWidth(true), height: pane.outerHeight(true) } : undefined;
  popover.$("cont").css({
    width: resolvePercentage(popover.getContentWidth(), windowWidth()) || (paneSize?.width ?? ""),
    height: resolvePercentage(popover.getContentHeight(), windowHeight()) || (paneSize?.height ?? ""),
    maxWidth: "",
    maxHeight: "",
  });
  popover.$().css({ display: "block", left: "", right: "", top: "", bottom: "", width: "", height: "" });
  popover.$().css("--popup-width", popover.getContentWidth() ? "" : `${titleWidth(popover)}px`);
  pane.css("width", "");
  limitStretching(popover);
  clearArrow(popover);
}

/** In rem. */
const MOST_TO_STRETCH = 40;

/** Forms and texts take any width. Where nothing has been set, they get no more than they need to be read. */
function limitStretching(popover: Popover): void {
  const content = popover.getDomRef("cont");
  const most = MOST_TO_STRETCH * pixelsPerRem();
  const isLimited = popover._arrowOffset === 0 || content?.style.width;
  if (!content || isLimited || content.offsetWidth <= most || content.querySelector(TABLES)) return;
  content.style.width = `${most}px`;
  if (content.scrollWidth > content.clientWidth) content.style.width = "";
}

/** With a pixel for the part of one that measuring rounds off. */
const TITLE_MARGINS = 17;
const MOST_FOR_TITLE = 400;

/** Returns the width at which the title is not cut, unless it is very long. */
function titleWidth(popover: Popover): number {
  const title = popover._headerTitle?.getDomRef();
  if (!title) return 0;
  const areas = popover._internalHeader!.$().children(".qelMBarLeft, .qelMBarRight");
  const besideTitle = areas.get().reduce((sum, area) => sum + area.offsetWidth, TITLE_MARGINS);
  return Math.min(title.scrollWidth + besideTitle, MOST_FOR_TITLE);
}

export function fitIntoWindow(popover: Popover, side: Side, view: Size): void {
  const isRTL = isPageRTL();
  const wholeWindow = windowBounds(popover, view);
  const besideOpener = { ...wholeWindow, ...openerBound(popover, side, isRTL) };
  // An opener that leaves no room on any side is covered.
  const bounds = holds(besideOpener, leastSize(popover)) ? besideOpener : wholeWindow;
  limitWidth(popover, bounds.right - bounds.left);
  moveInto(popover, bounds, view, isRTL);
  limitHeight(popover, bounds.bottom - bounds.top);
}

const holds = ({ top, right, bottom, left }: Bounds, { width, height }: Size) =>
  right - left >= width && bottom - top >= height;

function windowBounds(popover: Popover, view: Size): Bounds {
  const { scrollX, scrollY } = window;
  return {
    top: scrollY + popover._marginTop,
    right: scrollX + view.width - popover._marginRight,
    bottom: scrollY + view.height - popover._marginBottom,
    left: scrollX + popover._marginLeft,
  };
}

/** Returns the limit for the popover's edge that faces the opener. */
function openerBound(popover: Popover, side: Side, isRTL: boolean): Partial<Bounds> {
  const opener = openerBox(popover);
  const gap = popover._arrowOffset;
  const top = opener.top + popover._getOffsetY();
  const left = opener.left + popover._getOffsetX();
  if (side === "Top") return { bottom: top - gap };
  if (side === "Bottom") return { top: top + opener.height + gap };
  return (side === "Left") === isRTL ? { left: left + opener.width + gap } : { right: left - gap };
}

/** Moves the popover into the bounds. If it fits it is held by one edge only, so that it can still grow with its content. */
function moveInto(popover: Popover, bounds: Bounds, view: Size, isRTL: boolean): void {
  const root = popover.$();
  const { top, left } = bounds;
  const right = view.width - bounds.right;
  const bottom = view.height - bounds.bottom;

  const natural = boxOf(popover.getDomRef());
  if (natural.width > bounds.right - left) {
    root.css({ left, right, minWidth: "", "--popup-width": `${bounds.right - left}px` });
  } else if (natural.left < left) root.css(isRTL ? { left, right: "" } : { left });
  else if (natural.left + natural.width > bounds.right) root.css({ left: "", right });

  // Narrower, it may be higher.
  const box = boxOf(popover.getDomRef());
  if (box.height > bounds.bottom - top) root.css({ top, bottom });
  else if (box.top < top) root.css({ top });
  else if (box.top + box.height > bounds.bottom) root.css({ top: "", bottom });
}

/** Comes before the popover is moved, since narrower content may be higher. */
function limitWidth(popover: Popover, room: number): void {
  const [root, content] = [popover.$(), popover.$("cont")];
  const around =
    sumOfLengths(root, "border-left-width", "border-right-width") +
    (isOutOfFlow(popover.$("scroll")) ? sumOfLengths(content, "margin-left", "margin-right") : 0);
  content.css("maxWidth", Math.max(room - around, 0));
}

function limitHeight(popover: Popover, room: number): void {
  const [root, content, pane] = [popover.$(), popover.$("cont"), popover.$("scroll")];
  const around =
    barsHeight(popover) +
    sumOfLengths(root, "border-top-width", "border-bottom-width") +
    sumOfLengths(content, "margin-top", "margin-bottom");
  const maxHeight = Math.max(room - around, 0);

  // Content that fits gets no fixed height: if it grew, a scroll bar would flash until the next positioning.
  const height = content.height() ?? 0;
  const needsHeight = popover.getContentHeight() || isOutOfFlow(pane) || height > maxHeight;
  content.css(needsHeight ? { height: Math.min(height, maxHeight) } : { height: "", maxHeight });
}
