import { clearDelayedCall, delayedCall, type TimerId } from "../../kit/timers";
import type { ElementSet } from "../../platform/dom";

const STEP_PX = 60;
const STEP_MS = 50;
const BAND_WIDTH_PX = 500;

/** Moves the busy indicator's band by timer, for browsers without keyframe animations. */
export class SteppedBand {
  private readonly _iPageWidth = document.body.offsetWidth;
  private _iLeft = 0;
  private _iTimer?: TimerId;
  private _$Indicator?: ElementSet;

  step(indicator?: ElementSet): void {
    this._$Indicator ??= indicator;
    clearDelayedCall(this._iTimer);
    this._iLeft += STEP_PX;
    if (this._iLeft > this._iPageWidth) this._iLeft = -BAND_WIDTH_PX;
    if (!this._$Indicator) return;

    this._$Indicator.css("background-position", `${this._iLeft}px 0px`);
    this._iTimer = delayedCall(STEP_MS, this, "step");
  }

  /** Stops the band at its next step. */
  release(): void {
    this._$Indicator = undefined;
  }
}
