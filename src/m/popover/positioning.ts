// What the popover has its popup do: where to dock, and when to do so again.

import { isA } from "../../base/classes";
import { findPressed } from "../../core/control/currentPress";
import { isWindowResized, keepInSight } from "../../core/popup/following";
import Popup, { type FollowOfInfo, type PopupPosition } from "../../core/popup/Popup";
import Device from "../../kit/Device";
import { domById, owningControl } from "../../kit/dom";
import { log } from "../../kit/log";
import { $ } from "../../platform/dom";
import { isFullyOpen, isShown, windowHeight, windowWidth } from "../shared/popups";
import type Popover from "./Popover";
import { isSide, type Side, sideInView } from "./sides";

const LEAST_TOP_MARGIN = 2;

/** Sets the popup up for the current opener, or logs why the popover cannot open. */
export function prepare(popover: Popover, popup: Popup): boolean {
  const placement = popover.getPlacement();
  if (!popover._placements.includes(placement)) {
    log.error(`${placement}is not a valid value! It can only be top, right, bottom or left`);
    return false;
  }
  const anchor = popover._getOpenByDomRef();
  if (!anchor) {
    log.error(`qel.m.Popover id = ${popover.getId()}: is opened by a control which isn't rendered yet.`);
    return false;
  }

  popover.toggleStyleClass("qelUiSizeCompact", anchor.closest(".qelUiSizeCompact") !== null);
  // A click on a control's anchor may focus a node around it, and another control may stand in for the opener.
  const openers = [popover._oOpenBy, owningControl(anchor)].filter((each) => isA(each, "qel.ui.core.Element"));
  popup.setAutoCloseAreas([anchor, ...openers.map((each) => each.getFocusDomRef())]).setContent(popover);
  if (isSide(placement)) {
    popover._oCalcedPos = placement;
    dockAt(popover, placement);
  }
  // The side is chosen later, but the anchor tells the popup now whether it opens from within another one.
  else popup._oPosition.of = anchor;
  return true;
}

function dockingOf(popover: Popover, side: Side): Pick<PopupPosition, "my" | "at" | "offset"> {
  const index = popover._placements.indexOf(side);
  const offset = popover._calcOffset(popover._offsets[index]);
  return { my: popover._myPositions[index], at: popover._atPositions[index], offset };
}

function dockAt(popover: Popover, side: Side): void {
  const { my, at, offset } = dockingOf(popover, side);
  popover.oPopup?.setPosition(my, at, popover._getOpenByDomRef(), offset, "fit");
}

/** Moves the popover to a side. That sets the popup's position, which leads to `applyPosition` again. */
export function moveTo(popover: Popover, side: Side): void {
  popover._oCalcedPos = side;
  popover._bPosCalced = true;
  dockAt(popover, side);
}

/**
 * Stands in for the popup's `_applyPosition`. Until the popover fits the window, it would give the page scroll bars, and with
 * them another width. A fixed one does not, and has the same coordinates as long as the page is not scrolled.
 */
export function applyPosition(popover: Popover, position: PopupPosition, isResize = false): void {
  if (!isShown(popover.oPopup) || !popover.getDomRef()) return;
  if (!Device.system.desktop || window.scrollX || window.scrollY) return place(popover, position, isResize);
  const root = popover.$().css("position", "fixed");
  place(popover, position, isResize);
  root.css("position", "absolute");
}

function place(popover: Popover, position: PopupPosition, isResize: boolean): void {
  keepInSight(popover.oPopup!, position);
  if (isResize || isFullyOpen(popover.oPopup)) popover._storeScrollPosition();
  popover._clearCSSStyles();

  const placement = popover.getPlacement();
  const needsSide = !popover._bPosCalced;
  if (needsSide && !isSide(placement) && popover._getOpenByDomRef()) return popover._calcPlacement();
  popover._bPosCalced = false;

  if (!refreshAnchor(popover, position)) return;
  if (isResize && hasLostSightOfAnchor(popover, position)) return void popover.close();
  const side = needsSide && isSide(placement) ? sideInView(popover, placement) : popover._oCalcedPos;
  if (side && side !== popover._oCalcedPos) return moveTo(popover, side);
  // Some mobile browsers scroll sideways at a resize.
  if (!Device.system.desktop) $(window).scrollLeft(0);

  // The sizes that are set from here on are not to count as a change of the content.
  popover._deregisterContentResizeHandler();
  Popup.prototype._applyPosition.call(popover.oPopup, position);
  popover._fnSetArrowPosition();
  popover._restoreScrollPosition();
  popover._registerContentResizeHandler();
}

/** Points the position at the opener's current node, and tells whether that is in the page. */
function refreshAnchor(popover: Popover, position: PopupPosition): boolean {
  const warn = (problem: string) => {
    log.warning(`qel.m.Popover: in function applyPosition, the openBy element${problem}. ${popover.toString()}`);
    return false;
  };
  if (isA(popover._oOpenBy, "qel.ui.core.Element")) position.of = popover._getOpenByDomRef();
  const anchor = position.of;
  if (!anchor) return warn(" doesn't have any DOM output");
  if (!(anchor instanceof Element) || anchor.isConnected || !anchor.id) return true;

  const successor = domById(anchor.id);
  if (!successor) return warn("'s DOM is already detached from DOM tree and can't be found again by the same id");
  position.of = successor;
  return true;
}

/** Tells whether the opener has left the window. One that an on-screen keyboard may hide (the height has changed) has not. */
function hasLostSightOfAnchor(popover: Popover, { of: anchor }: PopupPosition): boolean {
  if (!(anchor instanceof Element) || windowHeight() !== popover._initialWindowDimensions.height) return false;
  const { top, right, bottom, left } = anchor.getBoundingClientRect();
  return bottom <= 0 || top >= windowHeight() || right <= 0 || left >= windowWidth();
}

export function reapplyPosition({ oPopup: popup }: Popover, isResize = false): void {
  if (popup?._oLastPosition && isShown(popup)) popup._applyPosition(popup._oLastPosition, isResize);
}

export function applyOffsets(popover: Popover): void {
  const placement = popover.getPlacement();
  const position = popover.oPopup?._oLastPosition;
  if (!position || !popover._placements.includes(placement)) return;
  if (!isSide(placement)) return popover._calcPlacement();
  Object.assign(position, dockingOf(popover, popover._oCalcedPos ?? placement));
  reapplyPosition(popover);
}

/**
 * Moves the popover along with its opener. On a desktop it closes if the opener has moved far, as when it is scrolled
 * away, but not if the window has changed its size.
 */
export function follow(popover: Popover, { lastOfRect: last, currentOfRect: current }: FollowOfInfo): void {
  const isNear = (...distances: number[]) => distances.every((moved) => Math.abs(moved) <= popover._followOfTolerance);
  const [x, y] = [current.left - last.left, current.top - last.top];
  const hasStayed = isNear(x, y) || isNear(x + current.width - last.width, y + current.height - last.height);
  const isPressed = popover.getDomRef()?.contains(findPressed()?.getDomRef() ?? null);
  const isScrolledAway = !hasStayed && !isPressed && !isWindowResized(popover.oPopup!);
  if (isScrolledAway && Device.system.desktop) return void popover.close();
  reapplyPosition(popover);
}

/** Returns the top margin that keeps a popover clear of its page's header, unless it was opened from a header. */
export function topMarginAt(anchor: HTMLElement | null): number {
  if (!anchor || anchor.closest("header.qelMIBar")) return LEAST_TOP_MARGIN;
  return LEAST_TOP_MARGIN + ($(anchor).closest(".qelMPage").children("header.qelMIBar").outerHeight() ?? 0);
}
