// The choice of a side, for the placements that leave it to the popover.

import type { Size } from "../../core/ResizeHandler";
import { isPageRTL } from "../../kit/core";
import type { PlacementType } from "../enums";
import { windowHeight, windowWidth } from "../shared/popups";
import { boxOf, leastSize, openerBox, uncutSize } from "./measuring";
import type Popover from "./Popover";

/** Left and Right swap places in right-to-left mode. */
export type Side = "Top" | "Right" | "Bottom" | "Left";

const OPPOSITES: Record<Side, Side> = { Top: "Bottom", Right: "Left", Bottom: "Top", Left: "Right" };
const SIDES = Object.keys(OPPOSITES) as Side[];

export const isSide = (placement: PlacementType): placement is Side => placement in OPPOSITES;

/** The space on each side of the opener, between it and the popover's margin from the window. */
interface Room {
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

/** The methods that choose a side. Those named `_calc…` leave their choice in `_oCalcedPos`. */
export interface SideChoiceMethods {
  /** Chooses any side at which the popover fits, trying the window's longer axis first. */
  _calcAuto(): void;
  _calcVertical(): void;
  _calcHorizontal(): void;
  _calcBestPos(): void;
  /** Tells whether the popover fits beside its opener. */
  _checkHorizontal(): boolean;
  /** Tells whether the popover fits above or below its opener. */
  _checkVertical(): boolean;
}

export const sideChoice: SideChoiceMethods & ThisType<Popover> = {
  _calcAuto() {
    const isWide = windowWidth() > windowHeight();
    if (isWide && this._checkHorizontal()) this._calcHorizontal();
    else if (this._checkVertical()) this._calcVertical();
    else if (!isWide && this._checkHorizontal()) this._calcHorizontal();
    else this._calcBestPos();
  },

  _calcVertical() {
    const { top, bottom } = measureRoom(this);
    this._oCalcedPos = top > bottom ? "Top" : "Bottom";
  },

  _calcHorizontal() {
    const room = measureRoom(this);
    this._oCalcedPos = horizontalSide(room.left > room.right, room);
  },

  _calcBestPos() {
    this._oCalcedPos = bestCovered(measureRoom(this));
  },

  _checkHorizontal() {
    const { popover, left, right } = measureRoom(this);
    return popover.width + this._arrowOffset <= Math.max(left, right);
  },

  _checkVertical() {
    const { popover, top, bottom } = measureRoom(this);
    return popover.height + this._arrowOffset <= Math.max(top, bottom);
  },
};

/**
 * Returns the side that was asked for if the popover can be used there without being cut, or else the opposite one, or else
 * another. If it is cut at each, it takes the one that shows most of it.
 */
export function sideInView(popover: Popover, wanted: Side): Side {
  const room = measureRoom(popover);
  const sizes = new Map(SIDES.map((side) => [side, roomAt(side, room, popover._arrowOffset)]));
  const sizeAt = (side: Side) => sizes.get(side)!;
  if (holds(sizeAt(wanted), room.popover)) return wanted;

  const area = (side: Side, { width, height } = sizeAt(side)) => width * height;
  const shownArea = (side: Side) =>
    Math.min(sizeAt(side).width, room.popover.width) * Math.min(sizeAt(side).height, room.popover.height);
  const roomiest = SIDES.toSorted((one, other) => area(other) - area(one));
  const sides = [wanted, OPPOSITES[wanted], ...roomiest];
  const findAll = (size: Size) => sides.filter((side) => holds(sizeAt(side), size));
  const [uncut] = findAll(uncutSize(popover));
  const [mostShown] = findAll(leastSize(popover)).toSorted((one, other) => shownArea(other) - shownArea(one));
  return uncut ?? mostShown ?? roomiest[0];
}

const holds = (room: Size, { width, height }: Size) => room.width >= width && room.height >= height;

function roomAt(side: Side, { top, right, bottom, left, usable, isRTL }: Room, gap: number): Size {
  if (side === "Top" || side === "Bottom")
    return { width: usable.width, height: (side === "Top" ? top : bottom) - gap };
  return { width: ((side === "Left") === isRTL ? right : left) - gap, height: usable.height };
}

function measureRoom(popover: Popover): Room {
  const { _marginTop, _marginRight, _marginBottom, _marginLeft } = popover;
  const opener = openerBox(popover);
  const top = opener.top - window.scrollY + popover._getOffsetY();
  const left = opener.left - window.scrollX + popover._getOffsetX();
  const [width, height] = [windowWidth(), windowHeight()];
  return {
    top: top - _marginTop,
    right: width - left - opener.width - _marginRight,
    bottom: height - top - opener.height - _marginBottom,
    left: left - _marginLeft,
    popover: boxOf(popover.getDomRef()),
    usable: { width: width - _marginLeft - _marginRight, height: height - _marginTop - _marginBottom },
    isPortrait: height > width,
    isRTL: isPageRTL(),
  };
}

/** Returns the side that docks at the visible left or right; the names swap in right-to-left mode. */
const horizontalSide = (isAtLeft: boolean, { isRTL }: Room): Side => (isAtLeft === isRTL ? "Right" : "Left");

/** Returns the side that shows the largest area of a popover that fits nowhere. */
function bestCovered(room: Room): Side {
  const { top, right, bottom, left, popover, usable } = room;
  const beside = Math.min(popover.height, usable.height) * Math.max(left, right);
  const aboveOrBelow = Math.min(popover.width, usable.width) * Math.max(top, bottom);
  const isVertical = beside === aboveOrBelow ? room.isPortrait : aboveOrBelow > beside;
  if (isVertical) return top >= bottom ? "Top" : "Bottom";
  return horizontalSide(left >= right, room);
}
