import { declareClass, published } from "../base/classes";
import BaseObject from "../base/Object";
import { assert } from "../kit/assert";
import { clearDelayedCall, delayedCall, type TimerId } from "../kit/timers";
import EventBus from "./runtime/EventBus";

const TICK = "qelUiIntervalTrigger-event";

/** One repeating timer for any number of listeners. It runs only while it has listeners and a positive interval. */
@published
export default class IntervalTrigger extends declareClass(BaseObject, "qel.ui.core.IntervalTrigger") {
  private _oEventBus? = new EventBus();
  private _iInterval = 0;
  private _delayedCallId: TimerId | null = null;

  constructor(interval?: number) {
    super();
    if (interval) this.setInterval(interval);
  }

  /** Sets the interval in milliseconds. A new one starts with a tick. */
  setInterval(interval: number): void {
    assert(typeof interval === "number", "Interval must be an integer value");
    if (interval === this._iInterval) return;
    this._iInterval = interval;
    this._tick();
  }

  /** Calls all listeners at once and starts the interval anew. */
  addListener(handler: () => unknown, listener?: object): void {
    this._oEventBus?.subscribe(TICK, handler, listener);
    this._tick();
  }

  removeListener(handler: () => unknown, listener?: object): void {
    this._oEventBus?.unsubscribe(TICK, handler, listener);
  }

  override getInterface(): this {
    return this;
  }

  override destroy(): void {
    super.destroy();
    this._disarm();
    this._oEventBus?.destroy();
    this._oEventBus = undefined;
  }

  private _tick(): void {
    this._disarm();
    if (!this._isRunning()) return;
    this._oEventBus?.publish(TICK);

    // A listener may have stopped the trigger, or armed it by adding another listener.
    this._disarm();
    if (this._isRunning()) this._delayedCallId = delayedCall(this._iInterval, this, "_tick");
  }

  private _disarm(): void {
    clearDelayedCall(this._delayedCallId);
    this._delayedCallId = null;
  }

  private _isRunning(): boolean {
    return this._iInterval > 0 && this._oEventBus?._defaultChannel.hasListeners(TICK) === true;
  }
}
