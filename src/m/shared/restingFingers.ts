import Device from "../../kit/Device";
import { load } from "../../kit/load";
import { clearDelayedCall, delayedCall, type TimerId } from "../../kit/timers";

const FINGERS = 3;
const HOLD_MS = 3000;

let holdTimer: TimerId | undefined;

function onFingersChanged({ type, touches }: TouchEvent): void {
  clearDelayedCall(holdTimer);
  const isResting = type === "touchstart" && touches?.length === FINGERS;
  if (isResting) holdTimer = delayedCall(HOLD_MS, null, () => load("qel/m/Support").open());
}

/** A phone has no developer tools, so resting three fingers on the screen shows what a fault report needs. */
export function watchRestingFingers(): void {
  if (!Device.support.touch) return;
  for (const type of ["touchstart", "touchend", "touchcancel"] as const) {
    window.addEventListener(type, onFingersChanged, { capture: true, passive: true });
  }
}
