// The choice of a side, for the placements that leave it to the popover.

import type { Size } from "../../core/ResizeHandler";
import { getCore } from "../../kit/core";
import type { PlacementType } from "../enums";
import { windowHeight, windowWidth } from "../shared/popups";
import { boxOf, openerBox } from "./measuring";
import type Popover from "./Popover";

/** Left and Right swap places in right-to-left mode. */
export type Side = "Top" | "Right" | "Bottom" | "Left";

const SIDES: PlacementType[] = ["Top", "Right", "Bottom", "Left"];

export const isSide = (placement: PlacementType): placement is Side => SIDES.includes(placement);

/** The space on each side of the opener, between it and the popover's margin from the window. */
export interface Room {
  top: number;
  right: number;
  bottom: number;
  left: number;
  popover: Size;
  /** The window without the margins. */
  usable: Size;
  isPortrait: boolean;
  isRTL: boolean;
}

export function measureRoom(popover: Popover): Room {
  const {
    _marginTop: marginTop,
    _marginRight: marginRight,
    _marginBottom: marginBottom,
    _marginLeft: marginLeft,
  } = popover;
  const opener = openerBox(popover);
  const top = opener.top - window.scrollY + popover._getOffsetY();
  const left = opener.left - window.scrollX + popover._getOffsetX();
  const [width, height] = [windowWidth(), windowHeight()];
  return {
    top: top - marginTop,
    right: width - left - opener.width - marginRight,
    bottom: height - top - opener.height - marginBottom,
    left: left - marginLeft,
    popover: boxOf(popover.getDomRef()),
    usable: { width: width - marginLeft - marginRight, height: height - marginTop - marginBottom },
    isPortrait: height > width,
    isRTL: getCore().getConfiguration().getRTL(),
  };
}

/** The name under which the popup will dock at the left, or else at the right. */
const horizontalSide = (isAtLeft: boolean, { isRTL }: Room): Side => (isAtLeft === isRTL ? "Right" : "Left");

export function roomierVertical({ top, bottom }: Room): Side {
  return top > bottom ? "Top" : "Bottom";
}

export function roomierHorizontal(room: Room): Side {
  return horizontalSide(room.left > room.right, room);
}

/** For a popover that fits nowhere: the side that shows the largest area of it. */
export function bestCovered(room: Room): Side {
  const { top, right, bottom, left, popover, usable } = room;
  const beside = Math.min(popover.height, usable.height) * Math.max(left, right);
  const aboveOrBelow = Math.min(popover.width, usable.width) * Math.max(top, bottom);
  const isVertical = beside === aboveOrBelow ? room.isPortrait : aboveOrBelow > beside;
  if (isVertical) return top >= bottom ? "Top" : "Bottom";
  return horizontalSide(left >= right, room);
}
