import { domById, type Rect } from "../../kit/dom";
import { log } from "../../kit/log";
import { deepCopy } from "../../kit/objects";
import type Popup from "./Popup";
import { type PopupPosition, rectOfNode } from "./positions";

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

/** Off, on with the default handling, or a handler. */
export function toFollowing(followOf: FollowOf | undefined): boolean | FollowOfHandler {
  if (typeof followOf === "function" || typeof followOf === "boolean") return followOf;
  if (followOf === CLOSE_ON_SCROLL) return closePopup;
  if (followOf !== null) log.error(`Trying to set an invalid type to 'followOf: ${String(followOf)}`);
  return false;
}

function closePopup(this: Popup): void {
  this.close();
}

/** Reacts if the anchor has moved since the popup was placed. An anchor that cannot be found closes the popup. */
export function followAnchor(popup: Popup, position: PopupPosition, lastOfRect: Rect | null): void {
  const rect = popup._calcOfRect(position.of);
  if (!rect) return popup.close();

  const currentOfRect = adoptSuccessor(popup, position, rect) ?? rect;
  if (!lastOfRect || !differ(lastOfRect, currentOfRect)) return;

  const handler = popup.getFollowOf();
  if (typeof handler !== "function") popup._applyPosition(position);
  else handler.call(popup, { lastPosition: deepCopy(position), lastOfRect: { ...lastOfRect }, currentOfRect });
}

/** A node that was rendered anew lives on under its id. Returns the rectangle of the new node if that took over. */
function adoptSuccessor(popup: Popup, position: PopupPosition, formerRect: Rect): Rect | null {
  const node = popup._getOfDom(position.of);
  const successor = node instanceof Element && !node.isConnected ? domById(node.id) : null;
  const rect = rectOfNode(successor);
  if (!rect || !differ(rect, formerRect)) return null;
  position.of = successor;
  return rect;
}

function differ(a: Rect, b: Rect): boolean {
  return RECT_MEMBERS.some((member) => Math.abs(a[member] - b[member]) > TOLERANCE_PX);
}
