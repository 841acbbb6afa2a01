import { $, type DomEvent } from "../../platform/dom";
import { TAP_HOLD_THRESHOLD, TAP_TOLERANCE } from "../../platform/gestures/press";
import type InputBase from "./InputBase";

const LATER_EVENTS = "touchmove touchend touchcancel";

/**
 * Commits a field's text when a finger taps anything else. A tap need not move the focus, and yet the tapped control
 * must see the committed value.
 */
export class OutsideTaps {
  private stopFollowing?: () => void;

  constructor(private readonly input: InputBase) {}

  watch(): void {
    $(document).off("touchstart", this.onStart).on("touchstart", this.onStart);
  }

  /** Stops watching for new touches. One that has begun is still followed to its end. */
  unwatch(): void {
    $(document).off("touchstart", this.onStart);
  }

  destroy(): void {
    this.unwatch();
    this.stopFollowing?.();
  }

  private readonly onStart = (start: DomEvent): void => {
    const { target, targetTouches } = start;
    if (this.input._isPartOfField(target) || !targetTouches?.length) return;
    const { pageX, pageY } = targetTouches[0];

    const isStillTap = (event: DomEvent) => {
      const touch = event.changedTouches[0];
      const distance = Math.max(Math.abs(touch.pageX - pageX), Math.abs(touch.pageY - pageY));
      const duration = event.timeStamp - (start.originalEvent?.timeStamp ?? start.timeStamp);
      return distance < TAP_TOLERANCE && duration < TAP_HOLD_THRESHOLD;
    };
    const follow = (event: DomEvent) => {
      const isTap = event.type !== "touchcancel" && isStillTap(event);
      if (isTap && event.type === "touchmove") return;
      this.stopFollowing?.();
      if (isTap) this.input.onChange(event);
    };

    this.stopFollowing?.();
    this.stopFollowing = () => $(target).off(LATER_EVENTS, follow);
    $(target).on(LATER_EVENTS, follow);
  };
}
