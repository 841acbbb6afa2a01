import { isA } from "../../base/classes";
import { dropTextsIn } from "../../base/managed/fieldText";
import { viewportSize } from "../../kit/device/root";
import type { Rect } from "../../kit/dom";
import { log } from "../../kit/log";
import { deepCopy } from "../../kit/objects";
import { isPagePoint } from "../../platform/position";
import { OpenState } from "../enums";
import { isShown } from "../rendering/whenShown";
import { isLost } from "./anchoring";
import { holdInHand } from "./inHand";
import type Popup from "./Popup";
import { type PopupPosition, rectOfNode } from "./positions";
import { scrollIntoSight } from "./sight";

export const CLOSE_ON_SCROLL = "close_Popup_if_of_is_moved";

export interface FollowOfInfo {
  lastPosition: PopupPosition;
  lastOfRect: Rect;
  currentOfRect: Rect;
}

/** Called at every check for as long as the anchor is away from where it was when the popup was last placed. */
export type FollowOfHandler = (this: Popup, info: FollowOfInfo) => unknown;

export type FollowOf = boolean | FollowOfHandler | typeof CLOSE_ON_SCROLL | null;

const TOLERANCE_PX = 3;
const RECT_MEMBERS = ["left", "top", "width", "height"] as const;

/** Turns a `followOf` argument into false (off), true (move along) or a handler. */
export function toFollowing(followOf: FollowOf | undefined): boolean | FollowOfHandler {
  if (typeof followOf === "function" || typeof followOf === "boolean") return followOf;
  if (followOf === CLOSE_ON_SCROLL) return closePopup;
  if (followOf !== null) log.error(`Trying to set an invalid type to 'followOf: ${String(followOf)}`);
  return false;
}

function closePopup(this: Popup): void {
  this.close();
}

const scrollHandlers = new WeakSet<FollowOfHandler>([closePopup]);

/** Marks a follow handler that reacts to scrolling, and so is not to hear of moves that a rendering causes. */
export function asScrollHandler<Handler extends FollowOfHandler>(handler: Handler): Handler {
  scrollHandlers.add(handler);
  return handler;
}

/** Reacts if the anchor has moved since the popup was placed. An anchor that is gone or hidden closes the popup. */
export function followAnchor(popup: Popup, position: PopupPosition): void {
  if (isPagePoint(position.of)) return popup.close();
  const [lastOfRect, currentOfRect] = [popup._oLastOfRect, measureOrClose(popup, position)];
  if (!lastOfRect || !currentOfRect) return;
  const heldOfRect = popup._oHeldOfRect;
  holdInHand(popup);
  // The popup has been let go, and the anchor had moved meanwhile.
  if (heldOfRect && !popup._oHeldOfRect && differ(heldOfRect, lastOfRect)) return popup._applyPosition(position);
  if (!differ(lastOfRect, currentOfRect)) {
    // One that is held by its right edge has moved instead.
    if (isWindowResized(popup)) popup._applyPosition(position);
    return;
  }

  const handler = popup.getFollowOf();
  if (typeof handler !== "function") popup._applyPosition(position);
  else handler.call(popup, { lastPosition: deepCopy(position), lastOfRect: { ...lastOfRect }, currentOfRect });
}

/** Keeps the popup at its anchor after a rendering. Leaves that to an application's own follow handler, if there is one. */
export function keepAtAnchor(popup: Popup, position: PopupPosition): void {
  const handler = popup.getFollowOf();
  if (isPagePoint(position.of) || (typeof handler === "function" && !scrollHandlers.has(handler))) return;
  const formerAnchor = position.of;
  const formerRects = [popup._oHeldOfRect ?? popup._oLastOfRect, popup._oLastOfRect];
  const rect = measureOrClose(popup, position);
  holdInHand(popup);
  if (!rect) return;
  const hasMoved = formerRects.some((former) => !former || differ(former, rect));
  if (position.of !== formerAnchor || hasMoved) popup._applyPosition(position);
}

/** Returns the anchor's rectangle if it is shown. Closes the popup if the anchor is lost. */
function measureOrClose(popup: Popup, position: PopupPosition): Rect | null {
  adoptSuccessor(popup, position);
  const node = popup._getOfDom(position.of);
  if (node && (!(node instanceof Element) || isShown(node))) return rectOfNode(node);
  if (isLost(node)) leave(popup);
  return null;
}

/** Closes a popup that the user has not left. A text that is being typed there is not finished, so no model gets it. */
function leave(popup: Popup): void {
  const content = popup.getContent();
  if (isA(content, "qel.ui.core.Element")) dropTextsIn(content);
  popup.close();
}

/** Replaces an anchor node that has left the page by the one that was rendered in its place. */
export function adoptSuccessor(popup: Popup, position: PopupPosition): void {
  const node = popup._getOfDom(position.of);
  if (node instanceof Element && !node.isConnected) position.of = popup._fnFindAnchor?.() ?? position.of;
}

/**
 * Scrolls the anchor of an open popup back into sight if the window has got another width, as when a tablet is turned. A new
 * height alone may come from an on-screen keyboard.
 */
export function keepInSight(popup: Popup, { of }: PopupPosition): void {
  const anchor = popup._getOfDom(of);
  const isTurned = popup.getOpenState() === OpenState.OPEN && viewportSize().width !== popup._oPlacedIn?.width;
  if (isTurned && anchor instanceof Element) scrollIntoSight(anchor);
}

/** Tells whether the window has changed its size since the popup was placed. */
export function isWindowResized({ _oPlacedIn: former }: Popup): boolean {
  const { width, height } = viewportSize();
  return width !== former?.width || height !== former.height;
}

function differ(a: Rect, b: Rect): boolean {
  return RECT_MEMBERS.some((member) => Math.abs(a[member] - b[member]) > TOLERANCE_PX);
}
