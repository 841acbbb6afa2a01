/*
 * Turns touches into scroll positions for an owner that does the drawing. Each touch becomes a
 * distance for one shared `Motion`, which drags, flings and settles both axes and hands its steps
 * back through `render`. A press has to come before moves, and moves count only until the release.
 */
import type { TouchPoint } from "../dom";
import { Motion } from "./motion";

type Point = Pick<TouchPoint, "pageX" | "pageY">;

export interface KineticSettings {
  horizontal: boolean;
  vertical: boolean;
  bounce: boolean;
}

/** Computes scroll positions from the touches it is given, and leaves showing them to `render`. */
export class KineticScroller {
  /** Milliseconds of an animated `scrollTo`. */
  animationDuration = 250;
  private readonly motion: Motion;
  private finger?: Point;

  constructor(
    private readonly render: (left: number, top: number, zoom: number) => void,
    settings: KineticSettings,
  ) {
    this.motion = new Motion({ onStep: () => this.report() });
    this.motion.bounces = settings.bounce;
    this.setDirections(settings.horizontal, settings.vertical);
  }

  setDirections(horizontal: boolean, vertical: boolean): void {
    this.motion.x.isEnabled = horizontal;
    this.motion.y.isEnabled = vertical;
  }

  setSizes(wrapperWidth: number, wrapperHeight: number, contentWidth: number, contentHeight: number): void {
    Object.assign(this.motion.x, { viewSize: wrapperWidth, contentSize: contentWidth });
    Object.assign(this.motion.y, { viewSize: wrapperHeight, contentSize: contentHeight });
    // Does nothing during a press or a glide; a glide checks the new range when it arrives.
    this.motion.fit();
    // Content that had no size could not show its position.
    this.report();
  }

  getPosition(): { left: number; top: number } {
    return { left: this.motion.x.position, top: this.motion.y.position };
  }

  getMaxTop(): number {
    // Content 300 high in a view of 500 gives 0, not -200.
    return this.motion.y.end();
  }

  scrollTo(left: number, top: number, animated = false): void {
    // With a duration of 0, `render` runs before this returns.
    this.motion.moveTo({ x: left, y: top }, animated ? this.animationDuration : 0);
  }

  stop(): void {
    this.motion.stop();
  }

  touchStart(touches: ArrayLike<Point>, time: number): void {
    // Without this, a second touch would drag the content by its distance from the first.
    this.finger = undefined;
    // Must precede `follow`, because `Motion` ignores distances outside a press.
    this.motion.press();
    this.follow(touches[0], time);
  }

  touchMove(touches: ArrayLike<Point>, time: number): void {
    if (this.finger) this.follow(touches[0], time);
  }

  touchEnd(time: number): void {
    this.finger = undefined;
    this.motion.release(time);
  }

  private report(): void {
    this.render(this.motion.x.position, this.motion.y.position, 1);
  }

  private follow({ pageX, pageY }: Point, time: number): void {
    const from = this.finger ?? { pageX, pageY };
    this.finger = { pageX, pageY };
    // Previous minus current: a finger going from 300 up to 280 gives 20, which scrolls onward.
    this.motion.dragBy({ x: from.pageX - pageX, y: from.pageY - pageY }, time);
  }
}
