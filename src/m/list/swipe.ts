import { closePicker, openPicker, showsItem } from "../../base/managed/atWork";
import type ManagedObject from "../../base/ManagedObject";
import type Control from "../../core/Control";
import { watchAnchor } from "../../core/popup/anchoring";
import { renderControlsInto } from "../../core/rendering/inPlace";
import { isPageRTL } from "../../kit/core";
import Device from "../../kit/Device";
import type { ControlEvent } from "../../kit/events";
import { load } from "../../kit/load";
import { delayedCall } from "../../kit/timers";
import { $, type DomEvent } from "../../platform/dom";
import { followPress, type Hold } from "../../platform/gestures/press";
import { noteFormerView } from "../../platform/gestures/secondTap";
import { SwipeDirection } from "../enums";
import type ListItemBase from "./items/ListItemBase";
import type ListBase from "./ListBase";

const FADE_MS = 200;

/** The boxes of the lists that show their swipe content. */
const containers = new WeakMap<ListBase, SwipeContainer>();

/** The hold of each list on the last press in it that may become a swipe. */
const holds = new WeakMap<ListBase, Hold>();

/** Claims a press for a list in case it becomes a swipe, so that nothing around the list is dragged too. */
export function expectSwipe(list: ListBase, event: ControlEvent): void {
  holds.delete(list);
  if (!findSwipeItem(list, event)) return;
  const direction = list.getSwipeDirection();
  const isForward = direction === SwipeDirection.LeftToRight;
  const towards = isForward !== isPageRTL() ? "right" : "left";
  holds.set(list, followPress({ axis: "x", towards: direction === SwipeDirection.Both ? undefined : towards }));
}

/** Returns the item over which the swipe content would come in. */
function findSwipeItem(list: ListBase, { srcControl }: ControlEvent): ListItemBase | undefined {
  const isReady = list.getSwipeContent() && !list._isSwipeActive && !list._eventHandledByControl && canSwipe();
  return isReady && srcControl !== list ? findItem(list, srcControl) : undefined;
}

export function handleSwipe(list: ListBase, event: ControlEvent): void {
  const listItem = findSwipeItem(list, event);
  const swipeContent = list.getSwipeContent();
  if (!listItem || !swipeContent || !holds.get(list)?.isOurs) return;
  event.stopPropagation();
  list._swipedItem = listItem;
  if (list.fireSwipe({ listItem, swipeContent, srcControl: event.srcControl }, true)) swipeIn(list, listItem);
}

/**
 * Returns whether the device may have a touch screen. From version 8 on, Windows has some that its browsers do not
 * report.
 */
function canSwipe(): boolean {
  return Device.support.touch || (Boolean(Device.os.windows) && Device.os.version >= 8);
}

/** Returns the item of the list that is or contains the object. The growing trigger does not count as an item. */
export function findItem(list: ListBase, object: ManagedObject | undefined): ListItemBase | undefined {
  if (object && object.getParent() !== list) return findItem(list, object.getParent());
  return list.getItems().find((item) => item === object);
}

function swipeIn(list: ListBase, listItem: ListItemBase): void {
  // A listener of `swipe` may have taken the content or the list away.
  const root = list.getDomRef();
  const content = list.getSwipeContent();
  if (!root || !content) return;

  list._isSwipeActive = true;
  openPicker(listItem, list);
  showsItem(content, listItem);
  const stopFollowing = watchAnchor(() => reposition(list));
  containers.set(list, new SwipeContainer(root, () => list.close(), stopFollowing));
  contentChanged(list);
  reposition(list);
  load("qel/m/InstanceManager").addPopoverInstance(list);
}

export function swipeOut(list: ListBase): void {
  if (!list._isSwipeActive) return;
  noteFormerView();
  list._isSwipeActive = false;
  if (list._swipedItem) closePicker(list._swipedItem);
  containers.get(list)?.fadeOut();
  containers.delete(list);
  load("qel/m/InstanceManager").removePopoverInstance(list);
}

export function contentChanged(list: ListBase): void {
  containers.get(list)?.fill(list.getSwipeContent());
  list._bRerenderSwipeContent = !containers.has(list);
}

export function reposition(list: ListBase): void {
  const row = list._swipedItem?.getDomRef();
  if (row) containers.get(list)?.alignWith(row);
}

/** The box in which the swipe content lies over a row. A tap anywhere else dismisses it. */
class SwipeContainer {
  private readonly _oNode = document.createElement("div");

  constructor(
    private readonly _oRoot: HTMLElement,
    private readonly _fnDismiss: () => void,
    private readonly _fnStopFollowing: () => void,
  ) {
    $(_oRoot).children(".qelMListSwp").remove();
    this._oNode.id = `${_oRoot.id}-swp`;
    this._oNode.className = "qelMListSwp qelMListSwpInAnim";
    _oRoot.append(this._oNode);
    $([_oRoot, document]).on("tap", this._onTap);
  }

  fill(content: Control | null): void {
    renderControlsInto(this._oNode, content ? [content] : []);
  }

  alignWith(row: HTMLElement): void {
    const { top, height } = row.getBoundingClientRect();
    $(this._oNode).css({ top: top - this._oRoot.getBoundingClientRect().top, height });
  }

  fadeOut(): void {
    this._fnStopFollowing();
    $([this._oRoot, document]).off("tap", this._onTap);
    // A tap during the fade would act on a row that is gone. The box itself still takes it, so that no row beneath does.
    for (const content of this._oNode.children) (content as HTMLElement).inert = true;
    this._oNode.classList.replace("qelMListSwpInAnim", "qelMListSwpOutAnim");
    delayedCall(FADE_MS, this, () => $(this._oNode).remove());
  }

  /** Dismisses the box at a tap outside it. Swallows a tap inside the list, so that no row is pressed. */
  private readonly _onTap = (event: DomEvent): void => {
    if (this._oNode.contains(event.target)) return;
    if (this._oRoot.contains(event.target)) {
      event.stopPropagation();
      event.preventDefault();
    }
    this._fnDismiss();
  };
}
