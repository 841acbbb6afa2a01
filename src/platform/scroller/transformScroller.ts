import { NO_TAP, setMark } from "../marks";
import { EASE_OUT, Motion } from "./motion";
import { type PressEvent, watchPresses } from "./presses";
import { Scrollbar, type ScrollbarSettings } from "./scrollbar";
import type { Vector } from "./velocity";

export interface TransformSettings extends ScrollbarSettings {
  /** The node that moves; by default the wrapper's first child. */
  content?: HTMLElement;
  horizontal?: boolean;
  vertical?: boolean;
  /** Glides by style transitions, which stay smooth while scripts run. */
  transitions?: boolean;
  /** Without transforms, the content is moved by `left` and `top`. */
  transforms?: boolean;
  bounce?: boolean;
  momentum?: boolean;
  /** Sends a click for a touch that did not scroll, for pages that cancel the browser's own. */
  generateClicks?: boolean;
  /** The offsets to start at. */
  x?: number;
  y?: number;
  topOffset?: number;

  onBeforeStart?(event: PressEvent): void;
  onMove?(event: PressEvent): void;
  onEnd?(): void;
  /** Called when the sizes have been measured again. */
  onRefresh?(): void;
}

/** Negates a number without turning 0 into -0. */
const negated = (value: number) => 0 - value;

/**
 * Imitates native scrolling by moving the content inside a fixed wrapper. Offsets are those of the content: 0 at the
 * start, negative further in.
 */
export class TransformScroller {
  readonly wrapper: HTMLElement;
  /** Set by its owner: a scroller around this one scrolls in the same direction. */
  _qelui_isNested?: boolean;

  private content: HTMLElement;
  private readonly children = new MutationObserver(() => this.followContent());
  private readonly motion: Motion;
  private readonly listening = new AbortController();
  private readonly wantsScrollbar = { x: true, y: true };
  private scrollbars: Scrollbar[] = [];
  /** The event that began the current press, until that turns out to be a drag. */
  private undecidedPress?: PressEvent;

  constructor(
    wrapperId: string,
    private readonly settings: TransformSettings,
  ) {
    const wrapper = document.getElementById(wrapperId);
    const content = settings.content ?? wrapper?.firstElementChild;
    if (!wrapper || !(content instanceof HTMLElement)) throw new Error(`Nothing to scroll in '${wrapperId}'`);
    this.wrapper = wrapper;
    this.content = content;

    this.motion = new Motion({
      onStep: () => this.showPosition(),
      onGlide: (target, duration) => settings.transitions && this.startTransition(target, duration),
      onRest: () => this.rest(),
    });
    this.applySettings();
    this.prepareNodes();
    this.measure();
    this.motion.x.position = this.motion.x.restFor(negated(settings.x ?? 0));
    this.motion.y.position = this.motion.y.restFor(negated(settings.y ?? 0));
    this.place(this.motion.position());
    this.rebuildScrollbars();
    this.listen();
  }

  get x(): number {
    return negated(this.motion.x.position);
  }

  get y(): number {
    return negated(this.motion.y.position);
  }

  get maxX(): number {
    return negated(this.motion.x.end());
  }

  get maxY(): number {
    return negated(this.motion.y.end());
  }

  /** The direction of the last step: -1 back toward the start, 1 onward, 0 none. */
  get directionX(): number {
    return this.motion.x.direction;
  }

  get directionY(): number {
    return this.motion.y.direction;
  }

  get wrapperHeight(): number {
    return this.motion.y.viewSize;
  }

  /** Sets how many pixels at the top of the content come into view only while it is pulled down. */
  setTopOffset(offset: number): void {
    this.motion.y.lead = offset;
  }

  setDirections(horizontal: boolean, vertical: boolean): void {
    this.motion.x.isEnabled = horizontal;
    this.motion.y.isEnabled = vertical;
    this.claimDirections();
  }

  setScrollbars(horizontal: boolean, vertical: boolean): void {
    Object.assign(this.wantsScrollbar, { x: horizontal, y: vertical });
    this.rebuildScrollbars();
  }

  /** Measures again, and brings content that has shrunk back into view. */
  refresh(): void {
    this.measure();
    this.settings.onRefresh?.();
    this.rebuildScrollbars();
    this.motion.fit();
  }

  /** Goes to the offsets, or with `relative` moves by them, over `time` milliseconds. */
  scrollTo(x: number, y: number, time = 0, relative = false): void {
    const from = relative ? this.motion.position() : { x: 0, y: 0 };
    this.motion.moveTo({ x: from.x - x, y: from.y - y }, time);
  }

  /** Halts a glide where it stands. The end of the scroll is not reported. */
  stop(): void {
    this.motion.stop();
    this.place(this.motion.position());
  }

  destroy(): void {
    this.motion.stop();
    this.listening.abort();
    this.children.disconnect();
    this.setScrollbars(false, false);
    this.wrapper.style.touchAction = "";
    this.place({ x: 0, y: 0 });
  }

  /** Takes one move of the pointer. An owner may wrap it, to leave some moves to others. */
  step(event: PressEvent, distance: Vector): void {
    if (!this.motion.dragBy(distance, event.timeStamp)) return;
    if (this.undecidedPress) setMark(this.undecidedPress, NO_TAP);
    this.undecidedPress = undefined;
    if (event instanceof MouseEvent) getSelection()?.removeAllRanges();
    this.settings.onMove?.(event);
  }

  private applySettings(): void {
    const { horizontal = true, vertical = true, bounce = false, momentum = true, topOffset = 0 } = this.settings;
    this.setDirections(horizontal, vertical);
    this.setTopOffset(topOffset);
    this.motion.bounces = bounce;
    this.motion.hasMomentum = momentum;
  }

  private prepareNodes(): void {
    this.wrapper.style.overflow = "hidden";
    for (const node of [this.wrapper, this.content]) {
      if (getComputedStyle(node).position === "static") node.style.position = "relative";
    }
  }

  private measure(): void {
    const { wrapper, content, motion } = this;
    const width = content.offsetLeft + Math.max(content.offsetWidth, content.scrollWidth);
    const height = content.offsetTop + Math.max(content.offsetHeight, content.scrollHeight);
    // Unlike a transform, `left` and `top` count into the content's own offsets.
    const { left, top } = content.style;
    Object.assign(motion.x, { viewSize: wrapper.clientWidth, contentSize: width - (parseFloat(left) || 0) });
    Object.assign(motion.y, { viewSize: wrapper.clientHeight, contentSize: height - (parseFloat(top) || 0) });
    this.claimDirections();
  }

  /** Keeps the browser from panning the page along with the content. */
  private claimDirections(): void {
    const { x, y } = this.motion;
    const allowed = [!x.canScroll() && "pan-x", !y.canScroll() && "pan-y", "pinch-zoom"];
    this.wrapper.style.touchAction = allowed.filter(Boolean).join(" ");
  }

  private rebuildScrollbars(): void {
    for (const scrollbar of this.scrollbars) scrollbar.remove();
    this.scrollbars = (["x", "y"] as const)
      .filter((name) => this.wantsScrollbar[name] && this.motion[name].canScroll())
      .map((name) => new Scrollbar(this.wrapper, this.motion[name], name === "y", this.settings));
  }

  private listen(): void {
    const { signal } = this.listening;
    watchPresses(
      this.wrapper,
      {
        onPress: (event) => this.press(event),
        onMove: (event, distance) => this.step(event, distance),
        onRelease: (event) => this.release(event),
      },
      signal,
    );
    this.wrapper.addEventListener("wheel", (event) => this.turnWheel(event), { signal, passive: false });
    this.wrapper.addEventListener("scroll", () => this.takeOverNativeScroll(), { signal });
    this.wrapper.addEventListener("focusin", (event) => this.scrollBackToFocus(event), { signal });
    this.children.observe(this.wrapper, { childList: true });
  }

  /** Goes on with the node that has replaced the content, if one has. */
  private followContent(): void {
    const successor = document.getElementById(this.content.id);
    if (successor === this.content || successor?.parentElement !== this.wrapper) return;
    successor.dir ||= this.content.dir;
    this.content = successor;
    this.prepareNodes();
    this.place(this.motion.position());
    this.refresh();
  }

  /** Shows a node before the view when the focus moves to it. The browser can only scroll onward. */
  private scrollBackToFocus({ target, relatedTarget }: FocusEvent): void {
    // A focus that comes from nowhere is only returning, as after a rendering.
    if (!relatedTarget || !(target instanceof Element)) return;
    const [node, view] = [target.getBoundingClientRect(), this.wrapper.getBoundingClientRect()];
    const x = node.right <= view.left ? view.left - node.left : 0;
    const y = node.bottom <= view.top ? view.top - node.top : 0;
    if (x || y) this.scrollTo(x, y, 0, true);
  }

  /** Moves the content by what the browser has scrolled the wrapper, to show the focus. No drag could take that back. */
  private takeOverNativeScroll(): void {
    const { scrollLeft, scrollTop } = this.wrapper;
    if (!scrollLeft && !scrollTop) return;
    this.wrapper.scrollTo(0, 0);
    this.scrollTo(-scrollLeft, -scrollTop, 0, true);
  }

  private press(event: PressEvent): void {
    this.settings.onBeforeStart?.(event);
    this.undecidedPress = event;
    this.motion.press();
    this.stop();
  }

  private release(event: Event): void {
    const clicks = this.settings.generateClicks && this.undecidedPress && event.type === "touchend";
    this.undecidedPress = undefined;
    this.motion.release(event.timeStamp);
    if (clicks) event.target?.dispatchEvent(new MouseEvent("click", { bubbles: true, cancelable: true }));
  }

  private turnWheel(event: WheelEvent): void {
    if (event.defaultPrevented || event.ctrlKey) return;
    const { x, y } = this;
    this.scrollTo(this.motion.x.isEnabled ? -event.deltaX : 0, this.motion.y.isEnabled ? -event.deltaY : 0, 0, true);
    if (this.x !== x || this.y !== y) event.preventDefault();
  }

  private showPosition(): void {
    const isLeftToTransition = this.settings.transitions && this.motion.isGliding();
    if (!isLeftToTransition) this.place(this.motion.position());
    for (const scrollbar of this.scrollbars) scrollbar.update(true);
  }

  private rest(): void {
    for (const scrollbar of this.scrollbars) scrollbar.update(false);
    this.settings.onEnd?.();
  }

  private startTransition(target: Vector, duration: number): void {
    this.place(this.motion.position());
    // Measuring makes the browser start from here, rather than from what it painted last.
    this.content.getBoundingClientRect();
    this.place(target, duration);
  }

  private place({ x, y }: Vector, duration = 0): void {
    const { style } = this.content;
    const moved = this.settings.transforms ? ["transform"] : ["left", "top"];
    style.transition = duration ? moved.map((name) => `${name} ${duration}ms ${EASE_OUT}`).join() : "";
    if (this.settings.transforms) style.transform = `translate(${-x}px, ${-y}px)`;
    else Object.assign(style, { left: `${-x}px`, top: `${-y}px` });
  }
}

// Code that must not load the engine tells by this global whether anybody uses it.
Object.assign(window, { TransformScroller });
