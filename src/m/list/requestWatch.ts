import { clearDelayedCall, delayedCall, type TimerId } from "../../kit/timers";
import type Binding from "../../model/Binding";

/** Tells when a binding's last request has ended, however it ended, and no new one has taken its place. */
export class RequestWatch {
  private _oBinding?: Binding;
  private _iOpenRequests = 0;
  private _iTimer?: TimerId;

  constructor(private readonly _fnOnQuiet: () => void) {}

  follow(binding: Binding | undefined): void {
    clearDelayedCall(this._iTimer);
    if (binding === this._oBinding) return;
    this.release();
    this._oBinding = binding;
    binding?.attachDataRequested(this._onRequested, this);
    binding?.attachDataReceived(this._onReceived, this);
  }

  release(): void {
    clearDelayedCall(this._iTimer);
    this._oBinding?.detachDataRequested(this._onRequested, this);
    this._oBinding?.detachDataReceived(this._onReceived, this);
    this._oBinding = undefined;
    this._iOpenRequests = 0;
  }

  private _onRequested(): void {
    clearDelayedCall(this._iTimer);
    this._iOpenRequests++;
  }

  /**
   * Reports the end of the last request after a moment, since a sort or filter aborts one request just before the next.
   */
  private _onReceived(): void {
    clearDelayedCall(this._iTimer);
    this._iOpenRequests = Math.max(this._iOpenRequests - 1, 0);
    if (this._iOpenRequests === 0) this._iTimer = delayedCall(0, this, this._fnOnQuiet);
  }
}
