import { declareClass, type Optional, published } from "../../base/classes";
import BaseObject from "../../base/Object";
import { load } from "../../kit/load";
import type { DomEvent, ElementSet } from "../../platform/dom";
import type Control from "../Control";
import { acceptScrollPosition } from "../rendering/keptScroll";
import { scrollByKey } from "./scroll/keys";
import { nativeScrolling } from "./scroll/nativeScrolling";

export interface ScrollSettings {
  horizontal?: boolean;
  vertical?: boolean;
  /** Scrolls with the kinetic engine. Wins over `transformScroll`. */
  kineticScroll?: boolean;
  /** Scrolls with the transform engine; any text counts as true. */
  transformScroll?: boolean | string;
  /** With an engine: cancels the default action of touch moves. */
  preventDefault?: boolean;
  /** Without an engine: exactly true lets the user drag the content, and hides the scrollbars. */
  nonTouchScrolling?: boolean | string;
  /** Without an engine: the node that scrolls, by default the content's parent. */
  scrollContainerId?: string;
  /** A class for the transform engine's scrollbars. */
  scrollbarClass?: string;
  /** Whether the transform engine bounces at the edges; by default only on iOS. */
  bounce?: boolean | null;
}

/** A control above the content that the user pulls into view. */
export interface PullDown {
  /** Whether it has to be pulled into view, rather than being always shown. */
  _bTouchMode: boolean;
  /** Its state, which is 2 while it loads. */
  _iState: number;
  getDomRef(): HTMLElement | null;
  /** Called when native scrolling has set its top margin to `top` pixels. */
  doPull(top: number): void;
  doScrollEnd(): void;
  /** Called at each move of the content, by the transform engine only. */
  doScrollMove(): void;
  /** Called when the transform engine has measured again. */
  doRefresh(): void;
}

/** One way of scrolling. Its operations and event handlers are copied onto the delegate. */
export interface ScrollStrategy {
  _init?(settings: ScrollSettings): void;
  _applyDirections(): void;
  _scrollTo(x: number, y: number, time?: number): void;
  _refresh(): void;
  _cleanup(): void;
  onBeforeRendering(): void;
  onAfterRendering(): void;
  /** Returns how far down the content can be scrolled, or -1 while native scrolling has no container. */
  getMaxScrollTop(): number;
}

export default interface ScrollEnablement extends ScrollStrategy {}

/**
 * Makes a part of a control scroll, and keeps the position across renderings. It adds itself to the control as a
 * delegate; the control offers it through `getScrollDelegate` and destroys it in `exit`.
 */
@published
export default class ScrollEnablement extends declareClass(BaseObject, "qel.ui.core.delegate.ScrollEnablement") {
  _oControl?: Control;
  _sContentId: string;
  _sContainerId?: string;
  _bHorizontal: boolean;
  _bVertical: boolean;
  _preventTouchMoveDefault: boolean;
  _scrollbarClass: string | false;
  _bounce?: boolean | null;

  /** The position asked for or last seen, in pixels. */
  _scrollX = 0;
  _scrollY = 0;
  /** The share of the visible height that a page step moves. */
  _scrollCoef = 0.9;
  /** The engine, where the strategy has one. */
  _scroller: object | null = null;
  /** The scrolling node, where the browser does the scrolling. */
  _$Container?: ElementSet;

  _oPullDown?: PullDown | null;
  _oGrowingList?: object | null;
  _fnScrollLoadCallback?: () => unknown;
  _oIconTabBar?: object | null;
  _fnScrollEndCallback?: () => unknown;
  _fnScrollStartCallback?: () => unknown;

  /** Attaches the delegate to a control. `contentId` is the id of the node that holds the scrolled content. */
  constructor(control: Control, contentId: string, settings: ScrollSettings = {}) {
    super();
    this._oControl = control;
    this._sContentId = contentId;
    this._sContainerId = settings.scrollContainerId;
    this._bHorizontal = Boolean(settings.horizontal);
    this._bVertical = Boolean(settings.vertical);
    this._preventTouchMoveDefault = Boolean(settings.preventDefault);
    this._scrollbarClass = settings.scrollbarClass || false;
    this._bounce = settings.bounce;

    control.addDelegate(this);
    Object.assign(this, chooseStrategy(settings));
    this._init?.(settings);
  }

  getHorizontal(): boolean {
    return this._bHorizontal;
  }

  setHorizontal(enabled: boolean): void {
    this._bHorizontal = Boolean(enabled);
    this._applyDirections();
  }

  getVertical(): boolean {
    return this._bVertical;
  }

  setVertical(enabled: boolean): void {
    this._bVertical = Boolean(enabled);
    this._applyDirections();
  }

  /** Sets whether the content bounces at its ends, from the next rendering on. */
  setBounce(bounce: boolean): void {
    this._bounce = Boolean(bounce);
  }

  /** Registers the control that the user pulls into view above the content, or with null removes it. */
  setPullDown(control: PullDown | null): this {
    this._oPullDown = control;
    return this;
  }

  /** Registers the one list that grows by scrolling. `onLoad` runs on it at every downward scroll near the end. */
  setGrowingList<List extends object>(list?: List | null, onLoad?: (this: List) => unknown): this {
    this._oGrowingList = list;
    this._fnScrollLoadCallback = bindTo(list, onLoad);
    return this;
  }

  /**
   * Registers a tab bar to be told of scrolling. Native scrolling runs `onEnd` at every scroll event and never
   * `onStart`.
   */
  setIconTabBar<Bar extends object>(
    bar?: Bar | null,
    onEnd?: (this: Bar) => unknown,
    onStart?: (this: Bar) => unknown,
  ): this {
    this._oIconTabBar = bar;
    this._fnScrollEndCallback = bindTo(bar, onEnd);
    this._fnScrollStartCallback = bindTo(bar, onStart);
    return this;
  }

  /**
   * Scrolls to a position, over `time` milliseconds if given. Before the first rendering, keeps the position for then.
   */
  scrollTo(x: number, y: number, time?: number): this {
    this._scrollX = x;
    this._scrollY = y;
    this._scrollTo(x, y, time);
    if (this._$Container?.length) acceptScrollPosition(this._$Container[0]);
    return this;
  }

  getScrollLeft(): number {
    return this._scrollX || 0;
  }

  getScrollTop(): number {
    return this._scrollY || 0;
  }

  /** Measures again, after the content or its container changed size. */
  refresh(): void {
    this._refresh();
  }

  onkeydown(event: DomEvent): void {
    const container = this._$Container?.get(0);
    if (container && !this._scroller && !event.target.isContentEditable) scrollByKey(this, container, event);
  }

  override destroy(): void {
    this._cleanup();
    this._scroller = null;
    this._oControl?.removeDelegate(this);
    this._oControl = undefined;
  }
}

/** Returns the strategy for the settings. The engines are fetched on demand, since few pages use them. */
function chooseStrategy({ kineticScroll, transformScroll }: ScrollSettings): ScrollStrategy {
  if (kineticScroll) return load("qel/ui/core/delegate/KineticScrolling");
  return transformScroll ? load("qel/ui/core/delegate/TransformScrolling") : nativeScrolling;
}

function bindTo(receiver: Optional<object>, callback?: (this: never) => unknown): (() => unknown) | undefined {
  return callback ? () => Reflect.apply(callback, receiver, []) : undefined;
}
