/*
 * Lets the browser scroll a container and keeps the delegate's remembered position in step with
 * it. Before a rendering, the position is saved from the old container; afterwards the new one
 * gets its overflow style, that position and the event handlers. From then on, scroll events
 * update the position and trigger the callbacks for loading and tab bars, while the gesture
 * handlers mixed in from the other module share the same fields. A hidden container reports no
 * usable position, so the remembered one is kept and a resize listener restores it later.
 */
import { isPageRTL } from "../../../kit/core";
import Device from "../../../kit/Device";
import { byId } from "../../../kit/dom";
import type { DomEvent, ElementSet } from "../../../platform/dom";
import { isShown } from "../../rendering/whenShown";
import ResizeHandler from "../../ResizeHandler";
import type { PullDown, ScrollStrategy } from "../ScrollEnablement";
import { contentBox } from "./contentBox";
import { noteScroll } from "./iosMomentum";
import { type GestureHandlers, type GestureHost, nativeGestures } from "./nativeGestures";

interface NativeOperations extends GestureHandlers {
  _setOverflow(): void;
  _readActualScrollPosition(): void;
  _onScroll(event: DomEvent): void;
}

interface Host extends GestureHost, NativeOperations {
  _sResizeListenerId?: string | null;
}

/** A growing list loads more when fewer pixels than this are left below the visible area. */
const LOAD_DISTANCE = 100;
/** Beyond the right end of the content; the browser limits it. */
const FAR_RIGHT = 9999;
const EVENT_NAMESPACE = ".qelScrolling";

/** The strategy in which the browser scrolls the container. Positions are the browser's own, right-to-left too. */
export const nativeScrolling: ScrollStrategy & NativeOperations & ThisType<Host> = {
  ...nativeGestures,

  _init(settings) {
    // Only exactly true turns dragging on; another value, such as "scrollbar", keeps the
    // scrollbars.
    this._bDragScroll = settings.nonTouchScrolling === true;
    if (isPageRTL()) {
      this._scrollX = FAR_RIGHT;
      this._bFlipX = Device.browser.internet_explorer;
    }
    if (Device.os.ios) this._oIOSScroll = { iTimeStamp: 0, bMomentum: false };
  },

  getMaxScrollTop() {
    const container = this._$Container?.get(0);
    return container ? container.scrollHeight - contentBox(container).height : -1;
  },

  onBeforeRendering() {
    // This comes first because it stops a running animation, so the position read below is final.
    this._cleanup();
    const container = this._$Container?.get(0);
    if (container && contentBox(container).height > 0) {
      this._scrollX = container.scrollLeft;
      this._scrollY = container.scrollTop;
    }
    this._$Container?.off();
  },

  onAfterRendering() {
    this._cleanup();
    this._$Container = this._sContainerId ? byId(this._sContainerId) : byId(this._sContentId).parent();
    const container = this._$Container.get(0);
    if (!container) return;

    // A box with visible overflow takes no scroll position, so the style must be set before the
    // position.
    this._setOverflow();
    // Without a time, this also reads the position back, so a remembered 5000 becomes 800 where
    // that is the limit.
    this._scrollTo(this._scrollX, this._scrollY);
    this._refresh();
    const isHidden = !isShown(container);
    if (isHidden || this._oPullDown || needsWatching(this)) {
      // Registered after the refresh above, which drops the listener of a visible container that
      // needs no lasting watch.
      this._sResizeListenerId = ResizeHandler.register(container, () => this._refresh());
    }
    listen(this, this._$Container);
  },

  _applyDirections() {
    this._setOverflow();
  },

  _setOverflow() {
    const style = this._$Container?.get(0)?.style;
    if (!style) return;

    let scrolling = this._bDragScroll ? "hidden" : "auto";
    if (Device.os.ios) {
      // This replaces the choice above, so on iOS dragged content gets "scroll" too.
      scrolling = "scroll";
      style.setProperty("-webkit-overflow-scrolling", "touch");
    }
    style.overflowX = this._bHorizontal ? scrolling : "hidden";
    style.overflowY = this._bVertical ? scrolling : "hidden";
  },

  _refresh() {
    const container = this._$Container?.get(0);
    // Returning here keeps both the position and the listener until the container has a height.
    if (!container || contentBox(container).height === 0) return;

    if (this._oPullDown?._bTouchMode) placePullDown(this._oPullDown);
    if (container.scrollTop !== this._scrollY) container.scrollTop = this._scrollY;
    if (!needsWatching(this)) stopWatching(this);
  },

  _cleanup() {
    stopWatching(this);
    this._$Container?.stop().off(EVENT_NAMESPACE);
  },

  _scrollTo(x, y, time = 0) {
    // Stopping first keeps an earlier animation from pulling against the new target.
    const container = this._$Container?.stop();
    if (time > 0) {
      container?.animate({ scrollTop: y, scrollLeft: x }, time, () => this._readActualScrollPosition());
    } else {
      container?.scrollTop(y).scrollLeft(x);
      this._readActualScrollPosition();
    }
  },

  /** Reads the position back from the container. For a hidden one, keeps the position that was asked for. */
  _readActualScrollPosition() {
    const container = this._$Container?.get(0);
    if (!container) return;
    // Each axis is checked by itself, so a box without width but with height still updates its
    // vertical position.
    const { width, height } = contentBox(container);
    if (width > 0) this._scrollX = container.scrollLeft;
    if (height > 0) this._scrollY = container.scrollTop;
  },

  _onScroll(event) {
    const container = this._$Container?.get(0);
    if (!container) return;

    // The step must be taken before the position is overwritten. It is zero after an immediate
    // `_scrollTo`, which has already stored the new position, so such a call loads nothing.
    const step = container.scrollTop - this._scrollY;
    if (this._oIOSScroll) noteScroll(this._oIOSScroll, step, event);
    this._scrollX = container.scrollLeft;
    this._scrollY = container.scrollTop;

    // With a maximum of 800, scrolling down to 740 leaves 60 and loads, while 700 leaves exactly
    // 100 and does not.
    if (this._fnScrollLoadCallback && step > 0 && this.getMaxScrollTop() - this._scrollY < LOAD_DISTANCE) {
      this._fnScrollLoadCallback();
    }
    if (this._oIconTabBar) this._fnScrollEndCallback?.();
  },
};

/**
 * Returns whether the container's size must be polled for good. One that merely was hidden is polled only until it
 * appears.
 */
function needsWatching(host: Host): boolean {
  return Boolean(host._oPullDown?._bTouchMode || host._fnScrollLoadCallback || Device.browser.internet_explorer);
}

function stopWatching(host: Host): void {
  ResizeHandler.deregister(host._sResizeListenerId);
  host._sResizeListenerId = null;
}

/** Moves the pull-down control above the visible area, or into view while it is loading. */
function placePullDown(pullDown: PullDown): void {
  const node = pullDown.getDomRef();
  const isLoading = pullDown._iState === 2;
  // A control 50 px high gets a margin of -50px; an empty margin brings it back to its place in
  // the flow.
  if (node) node.style.marginTop = isLoading ? "" : `${-node.offsetHeight}px`;
}

function listen(host: Host, container: ElementSet): void {
  // The namespace lets `_cleanup` remove just these handlers, and binding gives them the delegate
  // as `this`.
  const on = (type: string, handler: (event: DomEvent) => void) =>
    container.on(type + EVENT_NAMESPACE, handler.bind(host));

  on("scroll", host._onScroll);
  if (Device.support.touch) {
    on("touchstart", host._onStart);
    on("touchmove", host._onTouchMove);
    on("touchend", host._onEnd);
    on("touchcancel", host._onEnd);
  } else if (host._bDragScroll) {
    on("mousedown", host._onMouseDown);
    on("mousemove", host._onMouseMove);
    on("mouseup", host._onMouseUp);
    // A button released outside the container sends it no mouseup, so leaving ends the drag as
    // well.
    on("mouseleave", host._onMouseUp);
  }
}
