import type ManagedObject from "../../../base/ManagedObject";
import { isPageRTL } from "../../../kit/core";
import Device from "../../../kit/Device";
import { domById, focusedField } from "../../../kit/dom";
import type { DomEvent } from "../../../platform/dom";
import { getMark, HANDLED, NO_TAP, SCROLL, setMark } from "../../../platform/marks";
import { TransformScroller } from "../../../platform/scroller/transformScroller";
import ResizeHandler from "../../ResizeHandler";
import type ScrollEnablement from "../ScrollEnablement";
import type { ScrollStrategy } from "../ScrollEnablement";
import { contentBox } from "./contentBox";

interface TransformOperations {
  ontouchmove(event: DomEvent): void;
  _toggleResizeListeners(on: boolean): void;
}

interface Host extends ScrollEnablement, TransformOperations {
  /** The engine, built after each rendering and destroyed before the next. */
  _scroller: TransformScroller | null;
  /** The wrapper's id. */
  _sScrollerId?: string;
  _iTopOffset?: number;
  /** True from the first move until the content rests. */
  _isScrolling?: boolean;
  _bIgnoreScrollEnd?: boolean;
  /** Whether a right-to-left page has been given its starting position at the right end. */
  _bScrollPosInitialized?: boolean;
  _sScrollerResizeListenerId?: string | null;
  _sContentResizeListenerId?: string | null;
}

/** The strategy in which an engine moves the content inside its parent. Positions count from the left, right-to-left too. */
const TransformScrolling: ScrollStrategy & TransformOperations & ThisType<Host> = {
  getMaxScrollTop() {
    return Math.abs(this._scroller?.maxY ?? 0);
  },

  onBeforeRendering() {
    this._cleanup();
  },

  onAfterRendering() {
    const content = domById(this._sContentId);
    const wrapper = content?.parentElement;
    if (!content || !wrapper) return;

    this._sScrollerId = wrapper.id ||= `${this._sContentId}-wrapper`;
    this._iTopOffset = this._oPullDown?.getDomRef()?.offsetHeight ?? 0;
    if (isPageRTL()) prepareRightToLeft(this, content, wrapper);

    const engine = (this._scroller = createEngine(this, content, wrapper));
    if (isNested(this)) engine._qelui_isNested = true;
    shareMoves(engine);
    this._oPullDown?.doRefresh();
    if (isShown(this)) restorePosition(this, engine);
    this._toggleResizeListeners(true);
  },

  ontouchmove(event) {
    if (this._preventTouchMoveDefault) event.preventDefault();
  },

  _applyDirections() {
    this._scroller?.setDirections(this._bHorizontal, this._bVertical);
    this._scroller?.setScrollbars(this._bHorizontal, this._bVertical);
  },

  _scrollTo(x, y, time) {
    this._scroller?.scrollTo(-x, -y, time);
  },

  _refresh() {
    const engine = this._scroller;
    if (!engine || !isShown(this)) return;

    // After a rendering out of sight, the engine may report a position that is not the user's.
    this._bIgnoreScrollEnd = true;
    engine.refresh();
    this._bIgnoreScrollEnd = false;
    // During a scroll, the remembered position is the one at which that began.
    if (!this._isScrolling) restorePosition(this, engine);
    // A soft keyboard scrolls the wrapper itself, and leaves it so.
    if (engine.wrapper.scrollTop) engine.wrapper.scrollTop = 0;
  },

  _cleanup() {
    this._toggleResizeListeners(false);
    const engine = this._scroller;
    if (!engine) return;

    engine.stop();
    this._scrollX = 0 - engine.x;
    if (isShown(this)) this._scrollY = 0 - engine.y;
    engine.destroy();
    this._scroller = null;
    this._isScrolling = false;
  },

  _toggleResizeListeners(on) {
    ResizeHandler.deregister(this._sScrollerResizeListenerId);
    ResizeHandler.deregister(this._sContentResizeListenerId);
    const content = on ? domById(this._sContentId) : null;
    const refresh = () => this._refresh();
    this._sScrollerResizeListenerId = ResizeHandler.register(content?.parentElement, refresh);
    this._sContentResizeListenerId = ResizeHandler.register(content, refresh);
  },
};

export default TransformScrolling;

function isShown(host: Host): boolean {
  return Boolean(domById(host._sScrollerId)?.offsetHeight);
}

function restorePosition({ _scrollX: x, _scrollY: y }: Host, engine: TransformScroller): void {
  if (engine.x !== -x || engine.y !== -y) engine.scrollTo(-x, -y);
}

/** Makes the wrapper left-to-right, the only direction that the engine knows, and starts at the right end. */
function prepareRightToLeft(host: Host, content: HTMLElement, wrapper: HTMLElement): void {
  content.dir = "rtl";
  wrapper.dir = "ltr";
  if (!host._bScrollPosInitialized) host._scrollX = contentBox(content).width - contentBox(wrapper).width;
  host._bScrollPosInitialized = true;
}

/** Returns whether the content has fields that an old Android browser would misplace over transformed content. */
function misplacesFieldsOnOldAndroid(content: HTMLElement): boolean {
  const { os, browser } = Device;
  const isAffected = os.android && !browser.chrome && (os.version === 4 || os.versionStr?.startsWith("2.3.4"));
  return Boolean(isAffected && content.querySelector("input, textarea"));
}

function createEngine(host: Host, content: HTMLElement, wrapper: HTMLElement): TransformScroller {
  return new TransformScroller(wrapper.id, {
    content,
    transitions: true,
    transforms: !misplacesFieldsOnOldAndroid(content),
    hideScrollbars: true,
    fadeScrollbars: true,
    scrollbarClass: host._scrollbarClass,
    bounce: host._bounce ?? Boolean(Device.os.ios),
    momentum: true,
    generateClicks: false,
    horizontal: host._bHorizontal,
    vertical: host._bVertical,
    x: -host.getScrollLeft(),
    y: -host.getScrollTop(),
    topOffset: host._iTopOffset,
    onBeforeStart: (event) => host._isScrolling && preventTap(event),
    onMove: (event) => onScrollMove(host, event),
    onEnd: () => onScrollEnd(host),
    onRefresh() {
      host._oPullDown?.doRefresh();
      // Otherwise content that shrinks and grows back between two polls would leave the engine with the wrong size.
      host._toggleResizeListeners(true);
    },
  });
}

/** Keeps a touch that stops a running scroll from reaching controls and links. */
function preventTap(event: Event): void {
  event.stopPropagation();
  event.preventDefault();
  setMark(event, NO_TAP);
}

function onScrollMove(host: Host, event: Event): void {
  const field = focusedField();
  if (!host._isScrolling && field !== event.target) field?.blur();
  host._isScrolling = true;
  host._oPullDown?.doScrollMove();
  if (host._oIconTabBar) host._fnScrollStartCallback?.();
}

function onScrollEnd(host: Host): void {
  const engine = host._scroller;
  if (engine && !host._bIgnoreScrollEnd) {
    host._scrollX = 0 - engine.x;
    host._scrollY = 0 - engine.y;
  }
  host._oPullDown?.doScrollEnd();
  if (engine && host._oGrowingList && approachesEnd(engine)) host._fnScrollLoadCallback?.();
  if (host._oIconTabBar) host._fnScrollEndCallback?.();
  host._isScrolling = false;
}

function approachesEnd({ directionY, y, maxY, wrapperHeight }: TransformScroller): boolean {
  return directionY > 0 && y - maxY < Math.floor(wrapperHeight / 4);
}

/** Whether a control around this one scrolls in one of its directions. */
function isNested(host: Host): boolean {
  type Ancestor = (ManagedObject & { getScrollDelegate?(): ScrollEnablement | null | undefined }) | null | undefined;
  for (let ancestor: Ancestor = host._oControl?.getParent(); ancestor; ancestor = ancestor.getParent()) {
    const outer = ancestor.getScrollDelegate?.();
    if ((host._bVertical && outer?.getVertical()) || (host._bHorizontal && outer?.getHorizontal())) return true;
  }
  return false;
}

/**
 * Makes the engine ignore moves that something inside it has handled. A nested engine claims them until it is at its
 * end.
 */
function shareMoves(engine: TransformScroller): void {
  const step = engine.step.bind(engine);
  engine.step = (event, distance) => {
    if (getMark(event, HANDLED) && !getMark(event, SCROLL)) return;
    if (engine._qelui_isNested) setMark(event, HANDLED, !isAtEnd(engine));
    step(event, distance);
  };
}

function isAtEnd({ x, y, maxX, maxY, directionX, directionY }: TransformScroller): boolean {
  const endsOn = (direction: number, offset: number, max: number) =>
    (direction < 0 && offset >= 0) || (direction > 0 && offset <= max);
  return endsOn(directionY, y, maxY) || endsOn(directionX, x, maxX);
}
