import type Control from "../../../core/Control";
import type { ControlFocusInfo } from "../../../core/FocusHandler";
import { getCore } from "../../../kit/core";
import { containsOrEquals } from "../../../kit/dom";
import { clearDelayedCall, delayedCall, type TimerId } from "../../../kit/timers";

const REVEAL_DELAY = 10;

/** Shows a control that hid itself after its rendering. A hidden field cannot get the focus back, so it gets it then. */
export class Reveal {
  private readonly _oControl: Control;
  private _iTimer?: TimerId;
  private _oFocusInfo?: ControlFocusInfo | null;

  constructor(control: Control) {
    this._oControl = control;
  }

  /** To be called before the control's DOM is replaced. */
  noteFocus(): void {
    if (!containsOrEquals(this._oControl.getDomRef(), document.activeElement)) return;
    this._oFocusInfo = getCore().oFocusHandler?.getControlFocusInfo();
  }

  schedule(): void {
    this.cancel();
    this._iTimer = delayedCall(REVEAL_DELAY, this, this._show);
  }

  cancel(): void {
    clearDelayedCall(this._iTimer);
  }

  private _show(): void {
    this._oControl.$().css("visibility", "");
    const focusInfo = this._oFocusInfo;
    this._oFocusInfo = undefined;
    if (focusInfo && document.activeElement === document.body) getCore().oFocusHandler?.restoreFocus(focusInfo);
  }
}
