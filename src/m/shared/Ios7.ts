import { declareClass, published } from "../../base/classes";
import EventProvider from "../../base/EventProvider";
import { getCore } from "../../kit/core";
import Device from "../../kit/Device";
import { isIos7Safari } from "./environment";

const isLandscape = () => Math.abs(window.orientation) === 90;

/** Returns the pixels that the navigation bar or the soft keyboard takes of the window's height. */
const coveredHeight = () => window.outerHeight - window.innerHeight;

const opensKeyboard = (target: EventTarget | null): target is HTMLElement =>
  target instanceof HTMLElement && Ios7._rTagRegex.test(target.tagName);

/**
 * Safari on iOS 7 scrolls a full-screen page away from the top when it shows its navigation bar, and when the device
 * turns with the keyboard open. This scrolls it back, and fires "navigationBarShownInLandscape" (with `barHeight`),
 * "inputOpened" and "inputClosed".
 */
@published
class Ios7 extends declareClass(EventProvider, "qel.m._Ios7") {
  static _rTagRegex = /INPUT|TEXTAREA|SELECT/;

  _bIntervallAttached = false;
  _bInputIsOpen = false;
  _bNavigationBarEventFired = false;
  _iNavigationBarHeight = 0;
  _iPreviousHeight: number | null = null;
  _inputTarget?: HTMLElement;

  constructor() {
    super();
    if (!isIos7Safari()) return;
    if (isLandscape()) this._attachNavigationBarPolling();
    Device.orientation.attachHandler(this._onOrientationChange, this);

    this._onFocusin = this._onFocusin.bind(this);
    this._onFocusout = this._onFocusout.bind(this);
    document.addEventListener("focusin", this._onFocusin, true);
    document.addEventListener("focusout", this._onFocusout, true);
  }

  /** Returns the navigation bar's height in pixels, or 0 until a bar has been detected in the current orientation. */
  getNavigationBarHeight(): number {
    return this._bNavigationBarEventFired ? this._iNavigationBarHeight : 0;
  }

  override destroy(): void {
    super.destroy();
    document.removeEventListener("focusin", this._onFocusin, true);
    document.removeEventListener("focusout", this._onFocusout, true);
  }

  _attachNavigationBarPolling(): void {
    if (!Device.system.phone || this._bIntervallAttached) return;
    // Set first: the timer ticks at once, and that tick may end the polling.
    this._bIntervallAttached = true;
    getCore().attachIntervalTimer(this._detectNavigationBar, this);
  }

  _detachNavigationBarPolling(): void {
    if (!Device.system.phone || !this._bIntervallAttached) return;
    getCore().detachIntervalTimer(this._detectNavigationBar, this);
    this._bIntervallAttached = false;
  }

  /** Reports the bar once the window has had one height for two ticks, and scrolling to the top does not change it. */
  _detectNavigationBar(): void {
    const barHeight = coveredHeight();
    if (barHeight === 0 || this._bInputIsOpen || this._bNavigationBarEventFired) {
      this._iPreviousHeight = null;
    } else if (window.innerHeight !== this._iPreviousHeight) {
      this._iPreviousHeight = window.innerHeight;
    } else {
      window.scrollTo(0, 0);
      if (coveredHeight() === barHeight) this._reportNavigationBar(barHeight);
    }
  }

  private _reportNavigationBar(barHeight: number): void {
    this._iNavigationBarHeight = barHeight;
    this._bNavigationBarEventFired = true;
    this.fireEvent("navigationBarShownInLandscape", { barHeight });
    this._detachNavigationBarPolling();
    this._iPreviousHeight = null;
  }

  _onFocusin({ target }: FocusEvent): void {
    if (!opensKeyboard(target)) return;
    this._inputTarget = target;
    // Scrolling to the top would move the field out of view.
    this._detachNavigationBarPolling();
    this._bInputIsOpen = true;
    this.fireEvent("inputOpened");
  }

  _onFocusout({ target, relatedTarget }: FocusEvent): void {
    const staysOpen = opensKeyboard(relatedTarget) && !relatedTarget.matches("[readonly], [disabled]");
    if (!opensKeyboard(target) || staysOpen) return;
    window.scrollTo(0, 0);
    if (isLandscape()) this._attachNavigationBarPolling();
    this._bInputIsOpen = false;
    this.fireEvent("inputClosed");
  }

  _onOrientationChange({ landscape }: { landscape: boolean }): void {
    window.scrollTo(0, 0);
    this._bNavigationBarEventFired = false;
    if (this._bInputIsOpen && this._inputTarget) this._inputTarget.blur();
    else if (landscape) this._attachNavigationBarPolling();
    else this._detachNavigationBarPolling();
  }
}

export default new Ios7();
