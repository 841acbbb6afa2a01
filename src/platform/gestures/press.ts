import type { DomEvent, TouchPoint } from "../dom";
import { getMark, NO_TAP } from "../marks";
import { emit } from "./dispatch";

/** A press that lasts this many milliseconds is no tap. */
export const TAP_HOLD_THRESHOLD = 750;
/** A press that stays within this many pixels has not moved. */
export const TAP_TOLERANCE = 10;

const SWIPE = { minDistance: 30, maxDuration: 1000 };

export type Position = Omit<TouchPoint, "identifier" | "target">;

export function positionOf({ pageX, pageY, clientX, clientY, screenX, screenY }: Position): Position {
  return { pageX, pageY, clientX, clientY, screenX, screenY };
}

/** A finger or the mouse button, from going down until it comes up. */
export class Press {
  /** Whether the pointer has ever left the place where the press began. */
  hasMoved = false;
  private hasSwiped = false;
  private readonly origin: Position;
  private readonly path: HTMLElement[];

  constructor(
    private readonly start: Event,
    position: Position,
  ) {
    this.origin = positionOf(position);
    this.path = start.composedPath().filter((node): node is HTMLElement => node instanceof Element);
  }

  /** The pressed element or, after a rendering has replaced it, the closest thing to it that is in the page. */
  get target(): HTMLElement {
    for (const element of this.path) {
      const current = element.isConnected ? element : document.getElementById(element.id);
      if (current) return current;
    }
    return document.documentElement;
  }

  /** Whether the pressed element has left the page. */
  get isReplaced(): boolean {
    return this.target !== this.path[0];
  }

  /** Follows the pointer, and sends the swipe as soon as it is one. */
  moveTo(position: Position, event: Event): void {
    const right = position.clientX - this.origin.clientX;
    const across = Math.abs(right);
    const along = Math.abs(position.clientY - this.origin.clientY);
    this.hasMoved ||= Math.max(across, along) >= TAP_TOLERANCE;

    if (across >= SWIPE.minDistance && across > 2 * along && this.maySwipe(event)) {
      this.hasSwiped = true;
      emit(right > 0 ? "swiperight" : "swipeleft", this.target, event, positionOf(position));
    }
  }

  servesScrolling(): boolean {
    return Boolean(getMark(this.start, NO_TAP));
  }

  /** Returns whether a release at the time of `event` comes soon enough, and after no other gesture. */
  mayTap(event: Event): boolean {
    return !this.hasSwiped && !this.servesScrolling() && event.timeStamp - this.start.timeStamp < TAP_HOLD_THRESHOLD;
  }

  tap(release: Event, position: Position, target = this.target): DomEvent {
    return emit("tap", target, release, positionOf(position));
  }

  private maySwipe(event: Event): boolean {
    const inTime = event.timeStamp - this.start.timeStamp < SWIPE.maxDuration;
    return inTime && !this.hasSwiped && !getMark(this.start, "swipestartHandled");
  }
}
