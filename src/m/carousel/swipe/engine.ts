import { redockSoon } from "../../../core/popup/anchoring";
import { log } from "../../../kit/log";
import { lacksTransitions } from "../../../kit/oldBrowsers";
import { $, type DomEvent, type ElementSet } from "../../../platform/dom";
import { clamp } from "../../../platform/numbers";
import { Drag } from "./drag";
import { UI } from "./namespace";
import { Utils } from "./utils";

const CLASS_NAMES = {
  outer: "qelMCrsl",
  inner: "qelMCrslInner",
  item: "qelMCrslItem",
  center: "qelMCrslCenter",
  touch: "has-touch",
  dragging: "dragging",
  active: "qelMCrslActive",
};

type Role = keyof typeof CLASS_NAMES;
type DragHandler = (event: DomEvent) => void;

export interface SwipeOptions {
  /** A press has to move further than this many pixels to count as a drag, sideways or not. */
  dragRadius: number;
  /** A drag of more than this many pixels changes the slide. */
  moveRadius: number;
  classPrefix?: string;
  /** The class name of each role. A role that is left out keeps its default name. */
  classNames: Partial<Record<Role, string>>;
}

/** A class for the strip that turns its next move into a jump. */
const NO_TRANSITION = "qelMCrslNoTransition";
const HIDE_NON_ACTIVE = "qelMCrslHideNonActive";
const TRANSITION_END = "transitionend webkitTransitionEnd oTransitionEnd MSTransitionEnd";

/** The elements that have an engine. */
const carousels = new WeakSet<Element>();

/**
 * Moves a strip of slides sideways inside a carousel element, and announces each change there with the events
 * "beforeSlide" and "afterSlide". Slides are counted from 1. It gets its touch events from whoever drives it.
 */
export class SwipeEngine {
  static defaults: SwipeOptions = { dragRadius: 10, moveRadius: 20, classPrefix: undefined, classNames: CLASS_NAMES };

  declare options: SwipeOptions;
  element: HTMLElement | null = null;
  private $element: ElementSet = $();
  private $inner: ElementSet = $();
  private $items: ElementSet = $();
  private $start: ElementSet = $();
  private $current: ElementSet = $();

  _index = 1;
  _length = 0;
  /** Slides are aligned at this share of their width. */
  private _alignment = 0;
  /** The translation that shows the current slide, and what a drag adds to it. */
  private _offset = 0;
  _offsetDrag = 0;
  private animating = false;
  private _needsUpdate = false;
  private _bLoop = false;
  private _bRTL = false;

  private readonly _oDrag = new Drag(this);
  private readonly _oSizeObserver = new ResizeObserver(() => this._followSize());
  private _fnStart?: DragHandler;
  private _fnDrag?: DragHandler;
  private _fnEnd?: DragHandler;

  constructor(element: HTMLElement, options?: Partial<SwipeOptions>) {
    this.setOptions(options);
    this.initElements(element);
    this.initOffsets();
    this.initAnimation();
    this.bind();
  }

  /** Applies the options over the defaults. Later calls change only the class names. */
  setOptions(given?: Partial<SwipeOptions> | null): void {
    const options = (this.options ??= $.extend({}, SwipeEngine.defaults, given));
    options.classNames = { ...options.classNames, ...given?.classNames };
    options.classPrefix ||= UI.classPrefix;
  }

  _getClass(role: Role): string {
    return (this.options.classPrefix ?? "") + (this.options.classNames[role] ?? CLASS_NAMES[role]);
  }

  initElements(element: HTMLElement): void {
    carousels.add(element);
    this.element = element;
    this.$element = $(element);
    // Any further strip belongs to a carousel on one of the slides.
    this.$inner = this.$element.find(`.${this._getClass("inner")}`).first();
    this.$items = this.$inner.children();
    this.$start = this.$current = this.$items.first();
    this._index = 1;
    this._length = this.$items.length;
    this._alignment = this.$element.hasClass(this._getClass("center")) ? 0.5 : 0;
  }

  initOffsets(): void {
    this._offset = this._offsetDrag = 0;
  }

  initAnimation(): void {
    this.animating = this._needsUpdate = false;
    this._enableAnimation();
  }

  /** Whether the node belongs to a carousel on one of the slides. @internal */
  _isNested(node: HTMLElement): boolean {
    for (let each: HTMLElement | null = node; each && each !== this.element; each = each.parentElement) {
      if (carousels.has(each)) return true;
    }
    return false;
  }

  setLoop(loop: boolean): void {
    this._bLoop = loop;
  }

  getLoop(): boolean {
    return this._bLoop;
  }

  setRTL(rtl: boolean): void {
    this._bRTL = rtl;
  }

  getRTL(): boolean {
    return this._bRTL;
  }

  // Listeners

  bind(): void {
    const drag = this._oDrag;
    drag.dragLimit = this.$element.width() ?? 0;
    this._fnStart ??= (event) => drag.start(event);
    this._fnDrag ??= (event) => drag.drag(event);
    this._fnEnd ??= (event) => drag.end(event);

    this.$inner.on("click.carousel", (event: DomEvent) => drag.swallowClick(event));
    // A frame keeps the release of the mouse to itself.
    this.$inner.on("mouseout.carousel", (event: DomEvent) => {
      if (event.relatedTarget instanceof HTMLIFrameElement) drag.end(event);
    });
    this.$element.on("click", "[data-slide]", (event: JQuery.ClickEvent) => this._followLink(event));
    this.$element.on("afterSlide", ({ target }: JQuery.TriggeredEvent, before: number, after: number) => {
      if (target === this.element) this._markActive(before, after);
    });

    this.$element.trigger("beforeSlide", [1, 1]).trigger("afterSlide", [1, 1]);
    this.update();
    this._watchSize();
  }

  unbind(): void {
    this.$inner.off();
    this._oSizeObserver.disconnect();
  }

  /** Stops listening, and takes the carousel element out of the page. */
  destroy(): void {
    this.unbind();
    this.$element.trigger("destroy").remove();
    this.element = null;
    this.$element = this.$inner = this.$start = this.$current = $();
  }

  /**
   * Runs the engine's method of that name. An unknown name is ignored.
   * @internal
   */
  _run(operation: string, ...args: unknown[]): void {
    const method: unknown = operation !== "constructor" && Reflect.get(this, operation);
    if (typeof method === "function") method.apply(this, args);
  }

  /** Runs the operation that a clicked arrow names in `data-slide`. A bullet has a number there, and does nothing. */
  private _followLink(event: JQuery.ClickEvent<HTMLElement, unknown, HTMLElement>): void {
    if (this._isNested(event.currentTarget)) return;
    event.preventDefault();
    const value = event.currentTarget.dataset.slide ?? "";
    if (Number.isNaN(parseInt(value, 10))) this._run(value);
  }

  private _markActive(before: number, after: number): void {
    const active = this._getClass("active");
    this._findSlideAndBullet(before).removeClass(active);
    this._findSlideAndBullet(after).addClass(active);
    const slide = this.$items.get(after - 1);
    if (slide) this.$element.attr("aria-activedescendant", slide.id);
  }

  private _findSlideAndBullet(number: number): ElementSet {
    const bullet = this.$element.find(`[data-slide="${number}"]`).filter((_, node) => !this._isNested(node));
    return this.$items.eq(number - 1).add(bullet);
  }

  /** Goes on with a swipe that has begun on the engine whose place this one takes. @internal */
  _goOnFrom(former: SwipeEngine): void {
    this._oDrag.goOnFrom(former._oDrag);
  }

  touchstart(event: DomEvent): void {
    forward(event, this._fnStart, "start");
  }

  touchmove(event: DomEvent): void {
    forward(event, this._fnDrag, "drag");
  }

  touchend(event: DomEvent): void {
    forward(event, this._fnEnd, "end");
  }

  // Transitions

  _enableAnimation(): void {
    this._switchAnimation(true);
  }

  _disableAnimation(): void {
    this._switchAnimation(false);
  }

  private _switchAnimation(animating: boolean): void {
    if (this.animating === animating) return;
    for (const strip of this.$inner) Utils.setTransitions(strip, animating);
    this.$inner.toggleClass(this._getClass("dragging"), !animating);
    this.animating = animating;
  }

  /** Puts a class on the strip until its next transition has ended, and then calls back. */
  changeAnimation(
    styleClass: string,
    callback?: (...args: never[]) => unknown,
    context?: object,
    args?: unknown[],
  ): void {
    if (lacksTransitions()) return;
    const strip = this.$inner.addClass(styleClass);
    strip.on(TRANSITION_END, function finish() {
      strip.off(TRANSITION_END, finish).removeClass(styleClass);
      if (callback) Reflect.apply(callback, context, args ?? []);
    });
  }

  // The position

  /** Writes the position in the next animation frame, once however often this is called. */
  update(): void {
    if (this._needsUpdate) return;
    this._needsUpdate = true;
    Utils.requestAnimationFrame(() => this._update());
  }

  private _update(): void {
    if (!this._needsUpdate) return;
    for (const strip of this.$inner) {
      Utils.translateX(strip, Math.round(this._offset + this._offsetDrag));
      // A strip that stays where it was has no transition whose end `changeAnimation` could await.
      if (strip.getAnimations().length === 0) $(strip).triggerHandler("transitionend");
    }
    this._needsUpdate = false;
  }

  private _measureOffset(): number {
    const pointOf = (slide?: HTMLElement) => (slide ? slide.offsetLeft + this._alignment * slide.clientWidth : 0);
    return pointOf(this.$start.get(0)) - pointOf(this.$current.get(0));
  }

  private _alignCurrentSlide(): void {
    this._offset = this._measureOffset();
    this.update();
    this._watchSize();
  }

  /**
   * Observes the size afresh. The observer also reports the first size it sees, which corrects a measurement made while
   * hidden.
   */
  private _watchSize(): void {
    this._oSizeObserver.disconnect();
    if (this.element) this._oSizeObserver.observe(this.element);
  }

  /** Jumps to the current slide if the carousel has been shown or resized since the offset was measured. */
  private _followSize(): void {
    if (!this.element?.offsetWidth) return;
    this._oDrag.dragLimit = this.$element.width() ?? 0;
    const offset = this._measureOffset();
    if (offset === this._offset) return;
    this._offset = offset;
    this._moveAtOnce(() => this.update());
    redockSoon();
  }

  /** Brings the current slide back into view after a change of size. */
  resize(): void {
    this.changeAnimation(HIDE_NON_ACTIVE);
    this._alignCurrentSlide();
  }

  /** Moves to a slide. A number beyond either end leads to that end, or in loop mode jumps to the other end. */
  move(wanted: number): void {
    if (this._length === 0) return;

    const before = this._index;
    let index = clamp(wanted, 1, this._length);
    if (this._bLoop && (wanted < 1 || wanted > this._length)) {
      this.changeAnimation(NO_TRANSITION);
      index = wanted < 1 ? this._length : 1;
    }

    if (index !== before) this.$element.trigger("beforeSlide", [before, index]);
    this.$current = this.$items.eq(index - 1);
    this._index = index;
    this._offsetDrag = 0;
    this._alignCurrentSlide();
    if (index !== before) this.$element.trigger("afterSlide", [before, index]);
  }

  jump(wanted: number): void {
    this._moveAtOnce(() => this.move(wanted));
  }

  /** Moves the strip without a transition, so that an open popup finds its anchor in its place at once. */
  private _moveAtOnce(move: () => void): void {
    const wasAnimating = this.animating;
    this._disableAnimation();
    move();
    this._update();
    // Only now is there nothing left to animate.
    this.element?.getBoundingClientRect();
    this._switchAnimation(wasAnimating);
  }

  next(): void {
    this.move(this._index + 1);
  }

  prev(): void {
    this.move(this._index - 1);
  }
}

function forward(event: DomEvent, handler: DragHandler | undefined, name: string): void {
  if (handler) handler(event);
  else log.warning(`Pellorin's '${name}' method not available yet.`);
}
