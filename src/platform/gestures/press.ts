import type { DomEvent, TouchPoint } from "../dom";
import { getMark, HANDLED, NO_TAP, setMark } from "../marks";
import { emit } from "./dispatch";

/** A press that lasts this many milliseconds is no tap. */
export const TAP_HOLD_THRESHOLD = 750;
/** A press that stays within this many pixels has not moved. */
export const TAP_TOLERANCE = 10;

export const CONTROL_ROOT = "[data-qel-ui]";
const SWIPE = { minDistance: 30, maxDuration: 1000 };

export type Position = Omit<TouchPoint, "identifier" | "target">;

export function positionOf({ pageX, pageY, clientX, clientY, screenX, screenY }: Position): Position {
  return { pageX, pageY, clientX, clientY, screenX, screenY };
}

/** Returns whether a click comes from a key or a script. Some browsers count a press for the Enter key on a link. */
export const isWithoutPointer = (click: MouseEvent): boolean =>
  !click.detail || (click as Partial<PointerEvent>).pointerType === "";

/** A control that may be dragged by a press that has begun on it. */
export interface Follower {
  /**
   * Along which the control is dragged, such as "x" for a slider; without one, it goes anywhere. A finger that sets out up
   * or down on the slider scrolls the page, even if it turns aside later.
   */
  axis?: "x" | "y";
  /** The only way along the horizontal axis in which the control goes. */
  towards?: "left" | "right";
  /**
   * The press is meant for the control. The mouse's is at once, for a control that asks; a finger has to move along the
   * axis first, or to be lifted without having moved.
   */
  begin?(): void;
  move?(event: DomEvent): void;
  end?(event: DomEvent): void;
  /** A press that had begun has done nothing after all. What it has moved returns to where it was. */
  cancel?(): void;
}

/** A follower's hold on its press. */
export interface Hold {
  /** Whether the press is meant for the follower, also at its last event. */
  readonly isOurs: boolean;
  /** Stops following, without a call. */
  release(): void;
}

/** The press that has begun last. */
let latest: Press | undefined;

/** Notes a finger or the mouse button that has just gone down, before any control hears of it. */
export function beginPress(start: Event, position: Position): Press {
  return (latest = new Press(start, position));
}

/** What is pressed has gone, such as a button with its row. Wherever the release comes, it is no tap. */
export function dropTap(): void {
  latest?.dropTap();
}

/** What is pressed stays but stands for something else now, such as a slider in a form. A drag of it ends, too. */
export function dropPress(): void {
  latest?.cancelDrag();
  latest?.dropTap();
}

/** Returns whether the pointer has left the place where it went down. A button that moves away under it does not count. */
const hasPressMoved = (): boolean => latest?.hasMoved ?? false;

/** Returns where the pointer has gone. The target of a touch end made from the mouse is always the pressed node. */
export function releasedOver({ originalEvent, target }: Pick<DomEvent, "originalEvent" | "target">): Element {
  const end = originalEvent instanceof MouseEvent && hasPressMoved() ? originalEvent.target : target;
  return end instanceof Element ? end : target;
}

/**
 * Follows the press whose start is being handled. Of several followers, it goes to the innermost one whose axis it takes:
 * on a slider in a carousel, a finger that moves sideways drags the slider.
 * That one hears of its events before anybody else in the page, wherever the pointer is.
 */
export function followPress(follower: Follower): Hold {
  if (latest) return latest.follow(follower);
  // A script has triggered the start.
  follower.begin?.();
  return { isOurs: true, release() {} };
}

/**
 * Finds a pressed part without an id, such as one of five stars, in the node that has replaced the one around it. `path` leads
 * from the part to there. The part has to look as it did, together with all that belongs to it.
 */
function findPart(current: HTMLElement, former: HTMLElement, path: HTMLElement[]): HTMLElement | undefined {
  const steps = path.toReversed();
  const places = steps.map((element) => Array.prototype.indexOf.call(element.parentElement?.children ?? [], element));
  const branch = current.children[places[0]];
  if (steps[0]?.parentElement !== former || !branch?.isEqualNode(steps[0])) return undefined;
  // The control may have taken the part out of there before its own rendering.
  return places.reduce<Element | undefined>((node, place) => node?.children[place], current) as HTMLElement | undefined;
}

/** A finger or the mouse button, from going down until it comes up. */
export class Press {
  /** Whether the pointer has ever left the place where the press began. */
  hasMoved = false;
  private hasSwiped = false;
  private isDropped = false;
  private readonly origin: Position;
  private readonly path: HTMLElement[];
  private readonly controlId?: string;
  /** Who may be dragged by the press, the innermost first, until it is clear for whom it is meant. */
  private candidates: Follower[] = [];
  private holder?: Follower;

  constructor(
    private readonly start: Event,
    position: Position,
  ) {
    this.origin = positionOf(position);
    this.path = start.composedPath().filter((node): node is HTMLElement => node instanceof Element);
    this.controlId = this.target.closest(CONTROL_ROOT)?.id;
  }

  /** The pressed element or, after a rendering has replaced it, the closest thing to it that is in the page. */
  get target(): HTMLElement {
    for (const [depth, element] of this.path.entries()) {
      if (element.isConnected) return element;
      const current = document.getElementById(element.id);
      if (current) return findPart(current, element, this.path.slice(0, depth)) ?? current;
    }
    return document.documentElement;
  }

  /** Whether the pressed element has left the page. */
  get isReplaced(): boolean {
    return this.target !== this.path[0];
  }

  /** Whether the pressed control has left the page, so that `target` is something around it. */
  get isGone(): boolean {
    return this.target.closest(CONTROL_ROOT)?.id !== this.controlId;
  }

  /** Whether what was pressed has gone, is just fading out, or stands for something else now. */
  get hasLostTarget(): boolean {
    return this.isDropped || this.target.closest("[inert]") !== null;
  }

  /** Whether the press is no tap even at rest: it has stopped content that was gliding, or has lost its target. */
  get isNoTap(): boolean {
    return Boolean(getMark(this.start, NO_TAP)) || this.hasLostTarget;
  }

  /** Whether the pointer has stayed where it went down, so that its release may be a tap. */
  get isAtRest(): boolean {
    return !this.hasMoved && !this.isNoTap;
  }

  /** Whether a follower is being dragged. */
  get isDrag(): boolean {
    return this.hasMoved && this.holder !== undefined;
  }

  follow(follower: Follower): Hold {
    if (!this.hasMoved) this.candidates.push(follower);
    if (this.start instanceof MouseEvent && follower.begin && !this.holder) this.giveTo(follower);

    const isHolder = () => this.holder === follower;
    return {
      get isOurs() {
        return isHolder();
      },
      release: () => {
        this.candidates = this.candidates.filter((other) => other !== follower);
        if (isHolder()) this.holder = undefined;
      },
    };
  }

  private giveTo(follower: Follower | undefined): void {
    this.candidates = [];
    this.holder = follower;
    follower?.begin?.();
  }

  /** Follows the pointer, and sends the swipe as soon as it is one. `move` is what the followers get. */
  moveTo(position: Position, event: Event, move?: DomEvent): void {
    const right = position.clientX - this.origin.clientX;
    const across = Math.abs(right);
    const along = Math.abs(position.clientY - this.origin.clientY);
    if (!this.hasMoved && Math.max(across, along) >= TAP_TOLERANCE) {
      this.hasMoved = true;
      const axis = across > along ? "x" : "y";
      const towards = right > 0 ? "right" : "left";
      const isGoing = (follower: Follower) =>
        (follower.axis ?? axis) === axis && (follower.towards ?? towards) === towards;
      if (!this.holder) this.giveTo(this.candidates.find(isGoing));
    }
    if (move && this.holder) this.dragBy(move);

    if (across >= SWIPE.minDistance && across > 2 * along && this.maySwipe(event)) {
      this.hasSwiped = true;
      emit(right > 0 ? "swiperight" : "swipeleft", this.target, event, positionOf(position));
    }
  }

  private dragBy(move: DomEvent): void {
    setMark(move.originalEvent ?? move, HANDLED);
    move.preventDefault();
    this.holder?.move?.(move);
  }

  /** Ends the press where it is. */
  end(release: DomEvent): void {
    if (this.isAtRest && !this.holder) this.giveTo(this.candidates[0]);
    this.holder?.end?.(release);
    setTimeout(() => (latest = latest === this ? undefined : latest));
  }

  /** Ends the press as if it had not been. */
  cancel(): void {
    this.hasMoved = this.hasSwiped = true;
    this.cancelDrag();
  }

  cancelDrag(): void {
    const { holder } = this;
    this.giveTo(undefined);
    holder?.cancel?.();
  }

  dropTap(): void {
    this.isDropped = true;
  }

  /** Returns whether a release at the time of `event` comes soon enough, and after no other gesture. */
  mayTap(event: Event): boolean {
    return !this.hasSwiped && !this.isNoTap && event.timeStamp - this.start.timeStamp < TAP_HOLD_THRESHOLD;
  }

  tap(release: Event, position: Position, target = this.target): DomEvent {
    return emit("tap", target, release, positionOf(position));
  }

  private maySwipe(event: Event): boolean {
    const inTime = event.timeStamp - this.start.timeStamp < SWIPE.maxDuration;
    return inTime && !this.hasSwiped && !getMark(this.start, "swipestartHandled");
  }
}
