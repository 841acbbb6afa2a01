import { clamp } from "../numbers";
import { VelocityTracker } from "../scroller/velocity";
import { createNode } from "./nodes";
import type { Settings } from "./settings";

/** What a wheel chooses from: consecutive whole numbers. */
export interface WheelModel {
  /** Markup. */
  label: string;
  /** Whether the first value follows the last. */
  loops: boolean;
  range(): [first: number, last: number];
  text(value: number): string;
  get(): number;
  set(value: number): void;
}

const KEY_STEPS: Partial<Record<string, number>> = { ArrowUp: -1, ArrowDown: 1, PageUp: -5, PageDown: 5 };
/** A press that travels fewer pixels than this is a tap on a row. */
const TAP_TOLERANCE = 6;
/** A flung wheel goes as far as it would in this many milliseconds at the speed of its release. */
const FLING_TIME = 220;
/** In this many milliseconds a wheel covers about two thirds of the way to its value. */
const SETTLE_TIME = 70;

/**
 * One column of the dialog, turned by dragging, tapping a row, the mouse wheel, keys or its arrows. Its value changes
 * at once and the picture follows. Only the rows in view exist.
 */
export default class Wheel {
  readonly node = createNode("reelColumn");
  private readonly list = createNode("reelWheel");
  /** By how many rows the picture is past the value. */
  private offset = 0;
  private frame = 0;
  /** Mouse wheel travel that has not added up to a row yet. */
  private scrolled = 0;
  private drag?: { pointerId: number; startY: number; lastY: number; hasMoved: boolean; speed: VelocityTracker };

  constructor(
    id: string,
    private readonly model: WheelModel,
    private readonly settings: Settings,
    private readonly onChange: () => void,
  ) {
    const { list } = this;
    const label = Object.assign(createNode("reelLabel", model.label), { hidden: !settings.showLabel });
    Object.assign(list, { id, tabIndex: 0, role: "listbox", ariaLabel: label.textContent });
    Object.assign(list.style, { minWidth: `${settings.width}px`, height: `${settings.rows * settings.height}px` });
    this.node.append(label, list);
    if (settings.mode !== "scroller") {
      list.before(this.createArrow("reelUp", -1));
      list.after(this.createArrow("reelDown", 1));
    }

    list.addEventListener("keydown", (event) => this.onKey(event));
    list.addEventListener("wheel", (event) => this.onMouseWheel(event), { passive: false });
    if (settings.mode !== "buttons") this.listenToDrags();
  }

  destroy(): void {
    cancelAnimationFrame(this.frame);
  }

  /** Shows what the model says now. */
  draw(): void {
    const { rows, height } = this.settings;
    const reach = Math.ceil(rows / 2);
    const nearest = Math.round(this.offset);
    const inView = Array.from({ length: 2 * reach + 1 }, (_, index) => nearest - reach + index);
    const items: HTMLElement[] = [];
    // Assistive technology needs the value's row even before it has come into view.
    for (const distance of new Set([...inView, 0])) {
      const value = this.valueAt(distance);
      if (value === undefined) continue;
      const item = Object.assign(createNode(distance === nearest ? "reelItem reelCurrent" : "reelItem"), {
        id: `${this.list.id}-${distance}`,
        role: "option",
        ariaSelected: String(distance === 0),
        textContent: this.model.text(value),
      });
      item.style.translate = `0 ${(distance - this.offset) * height}px`;
      items.push(item);
    }
    this.list.replaceChildren(...items, this.createSizer());
    this.list.setAttribute("aria-activedescendant", `${this.list.id}-0`);
  }

  /** Holds all texts out of sight, so that the wheel is as wide as the widest whichever rows are in view. */
  private createSizer(): HTMLElement {
    const [first, last] = this.model.range();
    const texts = Array.from({ length: Math.min(last - first + 1, 12) }, (_, index) => this.model.text(last - index));
    const sizer = Object.assign(createNode("reelSizer"), { ariaHidden: "true" });
    sizer.dataset.texts = texts.join("\n");
    return sizer;
  }

  private valueAt(distance: number): number | undefined {
    const [first, last] = this.model.range();
    const value = this.model.get() + distance;
    const count = last - first + 1;
    if (this.model.loops) return first + ((((value - first) % count) + count) % count);
    return value >= first && value <= last ? value : undefined;
  }

  /** Shortens a distance from the value to what the wheel can turn. */
  private limit(distance: number): number {
    const [first, last] = this.model.range();
    return this.model.loops ? distance : clamp(distance, first - this.model.get(), last - this.model.get());
  }

  private turn(rows: number): void {
    const distance = this.limit(rows);
    this.model.set(this.valueAt(distance) ?? this.model.get());
    this.offset -= distance;
    this.onChange();
    this.settle(performance.now());
  }

  private settle(lastTime: number): void {
    cancelAnimationFrame(this.frame);
    if (Math.abs(this.offset) < 0.01 || matchMedia("(prefers-reduced-motion: reduce)").matches) this.offset = 0;
    this.draw();
    if (this.offset === 0) return;
    this.frame = requestAnimationFrame(() => {
      const time = performance.now();
      this.offset *= Math.exp((lastTime - time) / SETTLE_TIME);
      this.settle(time);
    });
  }

  private createArrow(className: string, step: number): HTMLElement {
    const arrow = Object.assign(createNode(`reelArrow ${className}`), { ariaHidden: "true" });
    arrow.addEventListener("click", () => {
      this.list.focus();
      this.turn(step);
    });
    return arrow;
  }

  private onKey(event: KeyboardEvent): void {
    const step = KEY_STEPS[event.key];
    if (!step || event.altKey) return;
    event.preventDefault();
    this.turn(step);
  }

  /** Turns one row for each notch of a mouse, however many pixels it reports. A touch pad's small steps add up. */
  private onMouseWheel(event: WheelEvent): void {
    event.preventDefault();
    const isInPixels = event.deltaMode === WheelEvent.DOM_DELTA_PIXEL;
    this.scrolled += event.deltaY * (isInPixels ? 1 : this.settings.height);
    if (Math.abs(this.scrolled) < this.settings.height) return;
    this.turn(Math.sign(this.scrolled));
    this.scrolled = 0;
  }

  private listenToDrags(): void {
    this.list.addEventListener("pointerdown", (event) => this.onPress(event));
    this.list.addEventListener("pointermove", (event) => this.onMove(event));
    this.list.addEventListener("pointerup", (event) => this.onRelease(event));
    this.list.addEventListener("pointercancel", (event) => this.onRelease(event));
  }

  private onPress({ pointerId, button, clientY, isTrusted }: PointerEvent): void {
    if (button !== 0 || this.drag) return;
    cancelAnimationFrame(this.frame);
    if (isTrusted) this.list.setPointerCapture(pointerId);
    this.drag = { pointerId, startY: clientY, lastY: clientY, hasMoved: false, speed: new VelocityTracker() };
  }

  private onMove({ pointerId, clientY, timeStamp }: PointerEvent): void {
    const { drag } = this;
    if (drag?.pointerId !== pointerId) return;
    drag.hasMoved ||= Math.abs(clientY - drag.startY) >= TAP_TOLERANCE;
    drag.speed.add({ x: 0, y: clientY }, timeStamp);
    this.offset = this.limit(this.offset + (drag.lastY - clientY) / this.settings.height);
    drag.lastY = clientY;
    this.draw();
  }

  private onRelease({ type, pointerId, clientY, timeStamp }: PointerEvent): void {
    const { drag } = this;
    if (drag?.pointerId !== pointerId) return;
    this.drag = undefined;
    if (type === "pointercancel") return this.turn(0);

    const { top, height } = this.list.getBoundingClientRect();
    const pixels = drag.hasMoved ? -drag.speed.at(timeStamp).y * FLING_TIME : clientY - top - height / 2;
    this.turn(Math.round(this.offset + pixels / this.settings.height));
  }
}
