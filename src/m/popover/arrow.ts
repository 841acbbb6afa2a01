/*
 * Places the arrow of a popover along the side that faces the opener and marks it with classes for
 * its direction and for the part of the popover it lies next to. The offset comes from the
 * measured boxes of opener, root and arrow, so the popover must already be in its final place.
 * Pointing only adds classes and sets a single offset, which is why an earlier placement has to be
 * cleared before the arrow is pointed to another side.
 */
import { isA } from "../../base/classes";
import { isPageRTL } from "../../kit/core";
import { clamp } from "../../platform/numbers";
import { fullHeight } from "../shared/popups";
import { boxOf, openerBox } from "./measuring";
import type Popover from "./Popover";
import type { Side } from "./sides";

/**
 * Keyed by the popover's side, while the class tells where the arrow points: a popover above its
 * opener (Top) has an arrow pointing down.
 */
const DIRECTION_CLASSES: Record<Side, string> = {
  Top: "qelMPopoverArrDown",
  Right: "qelMPopoverArrLeft",
  Bottom: "qelMPopoverArrUp",
  Left: "qelMPopoverArrRight",
};

/** What a sideways arrow lies next to, for the style sheet to match its colour. */
const NEIGHBOUR_CLASSES = {
  header: "qelMPopoverHeaderAlignArr",
  edge: "qelMPopoverCrossArr",
  footer: "qelMPopoverFooterAlignArr",
};

export function clearArrow(popover: Popover): void {
  const classes = Object.values({ ...DIRECTION_CLASSES, ...NEIGHBOUR_CLASSES });
  // All three offsets are emptied because the previous side may have used a different one.
  popover.$("arrow").removeClass(classes).css({ left: "", top: "", right: "" });
}

/** Points the arrow at the middle of the opener, as far as the popover's side reaches. */
export function pointArrow(popover: Popover, side: Side): void {
  const arrow = popover.$("arrow");
  const isSideways = side === "Left" || side === "Right";
  arrow.css(offsetAlongSide(popover, isSideways)).addClass(DIRECTION_CLASSES[side]);
  // Needs the offset set above, since the neighbour is found by measuring where the arrow now is.
  if (isSideways) arrow.addClass(neighbourClass(popover));
  popover.$().css("overflow", "visible");
}

function offsetAlongSide(popover: Popover, isSideways: boolean): Record<string, number> {
  const [opener, root, arrow] = [openerBox(popover), boxOf(popover.getDomRef()), boxOf(popover.getDomRef("arrow"))];
  const border = (edge: string) => parseFloat(popover.$().css(`border-${edge}-width`)) || 0;
  const centred = (start: number, extent: "width" | "height") => {
    // Keeps the arrow this far from both ends of the side. With a threshold of 8, a side of 200
    // and an arrow of 20, the range is 8 to 172: an opener of 40 starting at 100 gives 110, one
    // starting at 180 gives 190, cut to 172.
    const least = popover._arrowOffsetThreshold;
    const wanted = start + (opener[extent] - arrow[extent]) / 2;
    return clamp(wanted, least, root[extent] - least - arrow[extent]);
  };

  if (isSideways) return { top: centred(opener.top - root.top - border("top") + popover._getOffsetY(), "height") };
  if (!isPageRTL()) {
    return { left: centred(opener.left - root.left - border("left") + popover._getOffsetX(), "width") };
  }
  // Distance between the right edges: a root ending at 400 and an opener ending at 300 give 100.
  const fromRight = root.left + root.width - (opener.left + opener.width);
  return { right: centred(fromRight + border("right") + popover._getOffsetX(), "width") };
}

function neighbourClass(popover: Popover): string {
  const root = popover.$();
  const arrow = popover.$("arrow");
  const top = arrow.position().top;
  const bottom = top + fullHeight(arrow);
  const ownHeaders =
    fullHeight(root.children(".qelMPopoverHeader")) + fullHeight(root.children(".qelMPopoverSubHeader"));
  const headerEnd = Math.max(ownHeaders, pageHeaderHeight(popover));
  const footer = root.children(".qelMPopoverFooter");
  // Without a footer, Infinity keeps both footer comparisons below from ever matching.
  const footerStart = footer.length > 0 ? footer.position().top : Infinity;

  // With a header ending at 48 and a footer starting at 200, an arrow from 10 to 30 lies at the
  // header, 40 to 60 or 190 to 210 crosses an edge, 210 to 230 lies at the footer, and 100 to 120
  // gets no class.
  if (bottom < headerEnd) return NEIGHBOUR_CLASSES.header;
  if (top < headerEnd || (top < footerStart && bottom > footerStart)) return NEIGHBOUR_CLASSES.edge;
  return top > footerStart ? NEIGHBOUR_CLASSES.footer : "";
}

function pageHeaderHeight(popover: Popover): number {
  const page = popover._getSinglePageContent() ?? popover._getSingleNavContent()?.getCurrentPage();
  return isA(page, "qel.m.Page") && page.getShowHeader() ? (page._getAnyHeader().$().outerHeight() ?? 0) : 0;
}
