/** iOS does not say whether content is still gliding, so that is guessed from the pace of its scroll events. */
import { log } from "../../../kit/log";
import type { DomEvent } from "../../../platform/dom";
import { NO_TAP } from "../../../platform/marks";

export interface IosScroll {
  /** When the content last moved fast, under the finger or by itself. */
  iTimeStamp: number;
  bMomentum: boolean;
  /** Where the gesture began: 1 at the top edge, -1 at the bottom edge, else 0. */
  iTopDown?: number;
}

/** Pixels; a shorter step is too slow for a glide. */
const GLIDING_STEP = 10;
/** Milliseconds; content that has not moved for longer has come to rest. */
const GLIDING_TIME = 120;

const isGliding = (ios: IosScroll, event: DomEvent) =>
  ios.bMomentum && event.timeStamp - ios.iTimeStamp <= GLIDING_TIME;

export function noteScroll(ios: IosScroll, step: number, event: DomEvent): void {
  const isSlow = step !== 0 && Math.abs(step) < GLIDING_STEP;
  if (isGliding(ios, event) && !isSlow) {
    ios.iTimeStamp = event.timeStamp;
  } else if (ios.bMomentum) {
    log.debug("IOS Momentum Scrolling is OFF");
    ios.bMomentum = false;
  }
}

/** Keeps a touch that stops a glide from becoming a tap. */
export function noteTouchStart(ios: IosScroll, event: DomEvent): void {
  if (isGliding(ios, event)) {
    log.debug("IOS Momentum Scrolling: prevent tap event");
    event.stopPropagation();
    event.setMarked(NO_TAP);
  }
  ios.bMomentum = false;
}

export function noteVerticalMove(ios: IosScroll, distance: number, event: DomEvent): void {
  if (Math.abs(distance) < GLIDING_STEP) return;
  ios.bMomentum = true;
  ios.iTimeStamp = event.timeStamp;
}

/** Notes whether the content glides on. It does not if the finger rested before it was lifted. */
export function noteTouchEnd(ios: IosScroll, event: DomEvent): void {
  ios.bMomentum = isGliding(ios, event);
  if (ios.bMomentum) ios.iTimeStamp = event.timeStamp;
}

export function edgeOf({ scrollTop, scrollHeight, clientHeight }: HTMLElement): number {
  if (scrollTop === 0) return 1;
  return scrollTop === scrollHeight - clientHeight ? -1 : 0;
}
