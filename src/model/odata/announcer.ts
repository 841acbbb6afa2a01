import { clearDelayedCall, delayedCall, type TimerId } from "../../kit/timers";

/** Times the events of a loader. A synchronous load ends before anybody could attach a listener, so its events wait. */
export class Announcer {
  private readonly _aTimers: TimerId[] = [];

  /** Fires at once after an asynchronous load. Otherwise fires from a timer, and returns its id. */
  announce(async: boolean, fire: () => void): TimerId | null {
    if (async) {
      fire();
      return null;
    }
    const timer = delayedCall(0, this, fire);
    this._aTimers.push(timer);
    return timer;
  }

  cancel(): void {
    this._aTimers.splice(0).forEach(clearDelayedCall);
  }
}
