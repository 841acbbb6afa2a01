import { TAP_TOLERANCE } from "../gestures/press";
import { Axis } from "./axis";
import { type Vector, VelocityTracker } from "./velocity";

/** A glide slows down along this curve, so it begins at three times its mean speed. */
const easeOut = (progress: number) => 1 - (1 - progress) ** 3;
const START_SPEED_FACTOR = 3;
/** The same curve for a style sheet. */
export const EASE_OUT = "cubic-bezier(0.333, 1, 0.667, 1)";

/** Pixels per millisecond. */
const FLING_SPEED = { min: 0.2, max: 5 };
/** A fling covers what it would in this many milliseconds at its first speed. */
const FLING_REACH = 400;
const SETTLE_DURATION = 300;

export interface MotionListener {
  /** The position has changed. */
  onStep(): void;
  /** A glide begins; its steps follow. */
  onGlide?(target: Vector, duration: number): void;
  /** The content has come to rest within its range. */
  onRest?(): void;
}

interface Drag {
  travel: Vector;
  velocity: VelocityTracker;
  /** The pointer has caught gliding content. */
  interrupts: boolean;
  /** The directions that the drag moves, once it has begun. */
  axes?: (keyof Vector)[];
}

/** How scrolled content follows a pointer, coasts and settles. It knows positions only, not the page. */
export class Motion {
  readonly x = new Axis();
  readonly y = new Axis();
  bounces = false;
  hasMomentum = true;
  private drag?: Drag;
  private frame?: number;

  constructor(private readonly listener: MotionListener) {}

  isGliding(): boolean {
    return this.frame !== undefined;
  }

  press(): void {
    const interrupts = this.isGliding() || Boolean(this.drag?.axes);
    this.stop();
    this.drag = { travel: { x: 0, y: 0 }, velocity: new VelocityTracker(), interrupts };
    this.x.direction = this.y.direction = 0;
  }

  /** Follows the pointer by a distance, and returns whether it has moved far enough to count as a drag. */
  dragBy(distance: Vector, time: number): boolean {
    const { drag } = this;
    if (!drag) return false;
    drag.travel = { x: drag.travel.x + distance.x, y: drag.travel.y + distance.y };
    drag.velocity.add(drag.travel, time);
    if (!drag.axes && Math.hypot(drag.travel.x, drag.travel.y) < TAP_TOLERANCE) return false;

    const step = drag.axes ? distance : drag.travel;
    drag.axes ??= this.axesFor(drag.travel);
    for (const name of drag.axes) this[name].drag(step[name], this.bounces);
    this.listener.onStep();
    return drag.axes.some((name) => this[name].isEnabled);
  }

  /** Returns the axes that a drag moves: both if the content scrolls both ways, else the one in which it began. */
  private axesFor({ x, y }: Vector): (keyof Vector)[] {
    if (this.x.canScroll() && this.y.canScroll()) return ["x", "y"];
    return [Math.abs(x) > Math.abs(y) ? "x" : "y"];
  }

  release(time: number): void {
    const { drag } = this;
    this.drag = undefined;
    if (drag?.axes && this.hasMomentum) this.fling(drag.velocity.at(time), drag.axes);
    else if (drag?.axes || drag?.interrupts) this.settle();
  }

  private fling(velocity: Vector, axes: (keyof Vector)[]): void {
    const fullSpeed = Math.hypot(...axes.map((name) => velocity[name]));
    if (fullSpeed < FLING_SPEED.min) return this.settle();

    const speed = Math.min(fullSpeed, FLING_SPEED.max);
    const target = this.position();
    for (const name of axes) {
      target[name] = this[name].landing((velocity[name] / fullSpeed) * speed * FLING_REACH, this.bounces);
    }
    const distance = Math.hypot(target.x - this.x.position, target.y - this.y.position);
    this.glide(target, (START_SPEED_FACTOR * distance) / speed, () => this.settle());
  }

  /** Moves to the nearest place at which the content may rest. */
  moveTo({ x, y }: Vector, duration = 0): void {
    const target = { x: this.x.restFor(x), y: this.y.restFor(y) };
    this.x.direction = Math.sign(target.x - this.x.position);
    this.y.direction = Math.sign(target.y - this.y.position);
    this.glide(target, duration, () => this.settle());
  }

  /** Brings resting content back into its range, after a change of the sizes. */
  fit(): void {
    if (!this.drag && !this.isGliding() && !this.isInRange()) this.moveTo(this.position());
  }

  /** Ends a glide where it stands, without telling the listener. */
  stop(): void {
    if (this.frame !== undefined) cancelAnimationFrame(this.frame);
    this.frame = undefined;
  }

  position(): Vector {
    return { x: this.x.position, y: this.y.position };
  }

  private restingPlace(): Vector {
    return { x: this.x.restFor(this.x.position), y: this.y.restFor(this.y.position) };
  }

  private isInRange(): boolean {
    const { x, y } = this.restingPlace();
    return x === this.x.position && y === this.y.position;
  }

  private settle(): void {
    if (this.isInRange()) this.listener.onRest?.();
    else this.glide(this.restingPlace(), SETTLE_DURATION, () => this.settle());
  }

  private glide(target: Vector, duration: number, onArrival: () => void): void {
    const origin = this.position();
    const startTime = performance.now();
    const step = () => {
      const progress = duration > 0 ? Math.min((performance.now() - startTime) / duration, 1) : 1;
      const remaining = 1 - easeOut(progress);
      this.x.position = target.x - (target.x - origin.x) * remaining;
      this.y.position = target.y - (target.y - origin.y) * remaining;
      this.frame = progress < 1 ? requestAnimationFrame(step) : undefined;
      this.listener.onStep();
      if (progress === 1) onArrival();
    };

    this.stop();
    if (duration > 0) this.listener.onGlide?.(target, duration);
    step();
  }
}
