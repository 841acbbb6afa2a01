/** iOS does not say whether content is still gliding, so that is guessed from the pace of its scroll events. */
import { log } from "../../../kit/log";
import type { DomEvent } from "../../../platform/dom";
import { NO_TAP } from "../../../platform/marks";

export interface IosScroll {
  /** When the finger last drove the content. */
  iTimeStamp: number;
  bMomentum: boolean;
  /** Where the gesture began: 1 at the top edge, -1 at the bottom edge, else 0. */
  iTopDown?: number;
}

/** Pixels; a shorter step is too slow for a glide. */
const GLIDING_STEP = 10;
/** Milliseconds after the finger's last move. */
const GLIDING_TIME = 120;

export function noteScroll(ios: IosScroll, step: number, event: DomEvent): void {
  const isSlow = step !== 0 && Math.abs(step) < GLIDING_STEP;
  if (!ios.bMomentum || (!isSlow && event.timeStamp - ios.iTimeStamp <= GLIDING_TIME)) return;
  log.debug("IOS Momentum Scrolling is OFF");
  ios.bMomentum = false;
}

/** A touch that stops a glide is no tap. */
export function noteTouchStart(ios: IosScroll, event: DomEvent): void {
  if (!ios.bMomentum) return;
  log.debug("IOS Momentum Scrolling: prevent tap event");
  event.stopPropagation();
  event.setMarked(NO_TAP);
  ios.bMomentum = false;
}

export function noteVerticalMove(ios: IosScroll, distance: number, event: DomEvent): void {
  if (Math.abs(distance) < GLIDING_STEP) return;
  ios.bMomentum = true;
  ios.iTimeStamp = event.timeStamp;
}

export function noteTouchEnd(ios: IosScroll, event: DomEvent): void {
  if (ios.bMomentum) ios.iTimeStamp = event.timeStamp;
}

export function edgeOf({ scrollTop, scrollHeight, clientHeight }: HTMLElement): number {
  if (scrollTop === 0) return 1;
  return scrollTop === scrollHeight - clientHeight ? -1 : 0;
}
