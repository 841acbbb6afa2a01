/*
 * Scrolls by feeding touches to an engine, which calls back with offsets that are written to the
 * content's parent. Scroll events of that parent flow the other way, so that the engine learns of
 * moves it did not make. The methods are copied onto the delegate and run with it as `this`.
 * Around a rendering, the position is saved and the listeners are removed, then both are set up
 * again on the new nodes.
 */
import { byId, domById } from "../../../kit/dom";
import type { DomEvent } from "../../../platform/dom";
import { KineticScroller } from "../../../platform/scroller/kineticScroller";
import ResizeHandler from "../../ResizeHandler";
import type ScrollEnablement from "../ScrollEnablement";
import type { ScrollStrategy } from "../ScrollEnablement";
import { contentBox } from "./contentBox";

type TouchHandlers = Record<`ontouch${"start" | "move" | "end" | "cancel"}`, (event: DomEvent) => void>;
type KineticOperations = TouchHandlers & Pick<ScrollEnablement, "getScrollLeft" | "getScrollTop">;

interface Host extends ScrollEnablement {
  /** The engine, which lives as long as the delegate. */
  _scroller: KineticScroller | null;
  _sContentResizeListenerId?: string | null;
}

/**
 * The namespace lets `off` remove this handler without touching other scroll handlers.
 */
const SCROLL_EVENT = "scroll.qelKinetic";

/**
 * The strategy in which an engine computes the scroll offsets of the content's parent. It supports no pull-down,
 * growing list or tab bar.
 */
const KineticScrolling: ScrollStrategy & KineticOperations & ThisType<Host> = {
  _init() {
    // Looks the node up at each call, since a rendering may replace it. "instant" keeps a smooth
    // scrolling style from animating each step again.
    const render = (left: number, top: number) =>
      domById(this._sContentId)?.parentElement?.scrollTo({ left, top, behavior: "instant" });
    const settings = { horizontal: this._bHorizontal, vertical: this._bVertical, bounce: false };
    this._scroller = new KineticScroller(render, settings);
  },

  getScrollLeft() {
    // The engine holds the current position; the field serves only while there is no engine.
    return this._scroller?.getPosition().left ?? this._scrollX;
  },

  getScrollTop() {
    return this._scroller?.getPosition().top ?? this._scrollY;
  },

  getMaxScrollTop() {
    return this._scroller?.getMaxTop() ?? 0;
  },

  onBeforeRendering() {
    this._cleanup();
  },

  onAfterRendering() {
    // The engine gets the new sizes before the position is restored.
    this._refresh();
    this._scrollTo(this._scrollX, this._scrollY);
    // If the content has gone by the time of a resize, the listener removes itself.
    this._sContentResizeListenerId = ResizeHandler.register(domById(this._sContentId), () =>
      domById(this._sContentId) ? this._refresh() : stopWatching(this),
    );
    byId(this._sContentId)
      .parent()
      .on(SCROLL_EVENT, ({ target }) => followBrowser(this, target));
  },

  ontouchstart({ target, touches, timeStamp }) {
    // A touch that starts in a form field is not passed on, so it starts no scrolling.
    if (!target.matches("input, textarea, select")) this._scroller?.touchStart(touches, timeStamp);
  },

  ontouchmove(event) {
    this._scroller?.touchMove(event.touches, event.timeStamp);
    // Without the setting, the browser keeps its default action, but handlers further up do not
    // see the move.
    if (this._preventTouchMoveDefault) event.preventDefault();
    else event.stopPropagation();
  },

  ontouchend(event) {
    this._scroller?.touchEnd(event.timeStamp);
  },

  ontouchcancel(event) {
    this._scroller?.touchEnd(event.timeStamp);
  },

  _applyDirections() {
    this._scroller?.setDirections(this._bHorizontal, this._bVertical);
  },

  _scrollTo(x, y, time) {
    if (!this._scroller) return;
    // A time of 300 sets the duration and animates; 0 or no time jumps.
    if (typeof time === "number") this._scroller.animationDuration = time;
    this._scroller.scrollTo(x, y, Boolean(time));
  },

  _refresh() {
    const content = domById(this._sContentId);
    // Without content in the page, the engine keeps its last sizes.
    if (!content?.parentElement) return;
    const [outer, inner] = [contentBox(content.parentElement), contentBox(content)];
    this._scroller?.setSizes(outer.width, outer.height, inner.width, inner.height);
  },

  _cleanup() {
    stopWatching(this);
    byId(this._sContentId).parent().off(SCROLL_EVENT);
    // Stopping comes first, so that the position saved for the next rendering is final.
    this._scroller?.stop();
    this._scrollX = this.getScrollLeft();
    this._scrollY = this.getScrollTop();
  },
};

export default KineticScrolling;

/** Tells the engine of a position that it has not set itself, such as the one at which the browser shows the focus. */
function followBrowser(host: Host, { scrollLeft, scrollTop }: HTMLElement): void {
  // If the engine is at 100.4 and the browser reports 100, the distance of 0.4 is ignored; a jump
  // from 0 to 300 is passed on.
  const distance = Math.hypot(scrollLeft - host.getScrollLeft(), scrollTop - host.getScrollTop());
  // The engine knows neither the browser's rounding nor its negative positions from right to left.
  if (distance >= 2 && scrollLeft >= 0) host._scroller?.scrollTo(scrollLeft, scrollTop);
}

function stopWatching(host: Host): void {
  ResizeHandler.deregister(host._sContentResizeListenerId);
  host._sContentResizeListenerId = null;
}
