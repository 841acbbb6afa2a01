import Device from "../../../kit/Device";
import { focusedField } from "../../../kit/dom";
import type { DomEvent, TouchPoint } from "../../../platform/dom";
import { followPress, type Hold } from "../../../platform/gestures/press";
import { AT_EDGE, SCROLL } from "../../../platform/marks";
import type ScrollEnablement from "../ScrollEnablement";
import type { PullDown } from "../ScrollEnablement";
import { edgeOf, type IosScroll, noteTouchEnd, noteTouchStart, noteVerticalMove } from "./iosMomentum";

type Point = Pick<TouchPoint, "pageX" | "pageY">;

type Handler = "_onStart" | "_onTouchMove" | "_onEnd" | "_onMouseDown" | "_onMouseMove" | "_onMouseUp";
export type GestureHandlers = Record<Handler, (event: DomEvent) => void>;

export interface GestureHost extends ScrollEnablement, GestureHandlers {
  /** Whether the content moves by dragging only, without scrollbars. */
  _bDragScroll?: boolean;
  /** The hold of such content on the press that may drag it. */
  _oHold?: Hold;
  /** Whether the browser counts `scrollLeft` from the right. */
  _bFlipX?: boolean;
  _oIOSScroll?: IosScroll;

  /** Whether the content overflows in each enabled direction. */
  _scrollable?: { vertical: boolean; horizontal: boolean };
  /** Whether the delegate, and not the browser, moves the content in this gesture. */
  _bDoDrag?: boolean;
  /** Whether this gesture pulls the pull-down control. */
  _bPullDown?: boolean;
  _iDirection?: "" | "h" | "v";
  /** The pointer position taken last. */
  _iX: number;
  _iY: number;
  /** Whether the mouse button is held. */
  _bScrolling?: boolean;
}

/** How many pixels a pull may open above the pull-down control. */
const MAX_PULL_MARGIN = 20;

/** What a finger, or a dragging mouse, does to a container that the browser scrolls. */
export const nativeGestures: GestureHandlers & ThisType<GestureHost> = {
  _onStart(event) {
    const container = this._$Container?.get(0);
    if (!container) return;

    this._bDoDrag = Boolean(this._bDragScroll) || isKeyboardOpenOnWindowsPhone();
    this._scrollable = {
      vertical: this._bVertical && container.scrollHeight > container.clientHeight,
      horizontal: this._bHorizontal && container.scrollWidth > container.clientWidth,
    };
    if (this._oIOSScroll) {
      noteTouchStart(this._oIOSScroll, event);
      this._oIOSScroll.iTopDown = this._scrollable.vertical ? edgeOf(container) : 0;
    }
    this._oHold = this._bDragScroll ? followDrag(this._scrollable) : undefined;
    takePoint(this, pointOf(event));
    this._bPullDown = false;
    this._iDirection = "";
  },

  _onTouchMove(event) {
    const container = this._$Container?.get(0);
    if (!container || this._oHold?.isOurs === false) return;

    const point = pointOf(event);
    const [right, down] = [point.pageX - this._iX, point.pageY - this._iY];
    if (!this._iDirection && (right || down)) {
      this._iDirection = Math.abs(down) > Math.abs(right) ? "v" : "h";
      this._bPullDown =
        Boolean(this._oPullDown?._bTouchMode) && down > Math.abs(right) && isAtTop(event.target, container);
    }
    // Dragging past an edge moves nothing, which keeps iOS from bouncing the whole page.
    if (down * (this._oIOSScroll?.iTopDown ?? 0) > 0) this._bDoDrag = true;

    if (this._bPullDown && this._oPullDown) {
      pull(this._oPullDown, down);
      event.preventDefault();
      this._bDoDrag = false;
    }

    if (!this._bDoDrag) {
      leaveToBrowser(this, down, event);
    } else if (dragTo(this, container, point)) {
      event.setMarked();
      event.preventDefault();
    } else {
      event.setMarked(AT_EDGE);
    }
  },

  _onEnd(event) {
    if (this._oIOSScroll) noteTouchEnd(this._oIOSScroll, event);
    if (this._oPullDown?._bTouchMode) {
      this._oPullDown.doScrollEnd();
      this._refresh();
    }
    // The controls under the finger must not take a drag for a tap.
    if (this._bDragScroll && this._iDirection) event.setMarked();
  },

  _onMouseDown(event) {
    if (event.button !== 0) return;
    this._bScrolling = true;
    this._onStart(event);
  },

  _onMouseMove(event) {
    const container = this._$Container?.get(0);
    const isDrag = this._bScrolling && this._oHold?.isOurs && (event.buttons ?? event.which) === 1;
    if (container && isDrag) dragTo(this, container, event);
  },

  _onMouseUp(event) {
    this._bScrolling = false;
    this._onEnd(event);
  },
};

/** Claims a press that sets out in a direction in which there is more to see. */
function followDrag({ horizontal, vertical }: { horizontal: boolean; vertical: boolean }): Hold | undefined {
  if (!horizontal && !vertical) return undefined;
  if (horizontal && vertical) return followPress({});
  return followPress({ axis: horizontal ? "x" : "y" });
}

function isKeyboardOpenOnWindowsPhone(): boolean {
  return Boolean(Device.os.windows_phone && focusedField());
}

function pointOf(event: DomEvent): Point {
  return event.touches?.[0] ?? event;
}

function takePoint(host: GestureHost, { pageX, pageY }: Point): void {
  host._iX = pageX;
  host._iY = pageY;
}

/** Returns whether neither the container nor any box between it and the touched node can be scrolled further up. */
function isAtTop(node: HTMLElement | null, container: HTMLElement): boolean {
  if (!node || node === container) return container.scrollTop <= 1;
  return node.scrollTop <= 1 && isAtTop(node.parentElement, container);
}

function pull(pullDown: PullDown, distance: number): void {
  const node = pullDown.getDomRef();
  if (!node) return;
  const top = Math.min(distance - node.offsetHeight, MAX_PULL_MARGIN);
  node.style.marginTop = `${top}px`;
  pullDown.doPull(top);
}

/** Drags the content along with the pointer, and returns whether it moved. */
function dragTo(host: GestureHost, container: HTMLElement, point: Point): boolean {
  const { scrollLeft, scrollTop } = container;
  if (host._bHorizontal) container.scrollLeft = scrollLeft + (host._iX - point.pageX) * (host._bFlipX ? -1 : 1);
  if (host._bVertical) container.scrollTop = scrollTop + host._iY - point.pageY;
  takePoint(host, point);
  return container.scrollLeft !== scrollLeft || container.scrollTop !== scrollTop;
}

/**
 * Lets the browser scroll, by marking the move: a page that is prepared for phones cancels each move that is not
 * marked.
 */
function leaveToBrowser(host: GestureHost, down: number, event: DomEvent): void {
  const { _oIOSScroll: ios, _scrollable: scrollable, _iDirection: direction } = host;
  if (ios && direction === "v") noteVerticalMove(ios, down, event);
  if (!ios || scrollable?.vertical || (scrollable?.horizontal && direction === "h")) event.setMarked();
  if ("TransformScroller" in window) event.setMarked(SCROLL);
}
