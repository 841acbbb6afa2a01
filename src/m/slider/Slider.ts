import { declareClass, type Optional, published } from "../../base/classes";
import { isSetByModel, staysOnRecord, reapplyModelValue, withoutWriteBack } from "../../base/managed/valueFlow";
import Control from "../../core/Control";
import EnabledPropagator from "../../core/EnabledPropagator";
import { isPageRTL } from "../../kit/core";
import { claim, type ControlEvent } from "../../kit/events";
import { log } from "../../kit/log";
import { clearDelayedCall, delayedCall, type TimerId } from "../../kit/timers";
import { $, type DomEvent } from "../../platform/dom";
import { followPress, type Hold } from "../../platform/gestures/press";

/** Long steps divide the range into this many parts. */
const LONG_STEPS = 10;

/** Rounds to the nearest multiple of the step, upwards in a tie. A step that is not positive leaves the value as it is. */
function snap(value: number, step: number): number {
  if (step <= 0) return value;
  const remainder = value % step < 0 ? (value % step) + step : value % step;
  return 2 * remainder >= step ? value - remainder + step : value - remainder;
}

/** Chooses a number in a range: by dragging the handle, by pressing the track, or by keys. */
@published
export default class Slider extends declareClass(Control, "qel.m.Slider", {
  library: "qel.m",
  properties: {
    width: { type: "qel.ui.core.CSSSize", group: "Appearance", defaultValue: "100%" },
    /** A slider is also disabled while a control around it is. */
    enabled: { type: "boolean", group: "Behavior", defaultValue: true },
    /** With a name, a hidden input carries the value for HTML forms. */
    name: { type: "string", defaultValue: "" },
    min: { type: "float", group: "Data", defaultValue: 0 },
    max: { type: "float", group: "Data", defaultValue: 100 },
    /** The value snaps to multiples of the step, which count from zero and not from `min`. */
    step: { type: "float", group: "Data", defaultValue: 1 },
    /** Whether the track is filled up to the handle. */
    progress: { type: "boolean", defaultValue: true },
    value: { type: "float", group: "Data", defaultValue: 0 },
  },
  associations: {
    ariaLabelledBy: { type: "qel.ui.core.Control", multiple: true, singularName: "ariaLabelledBy" },
  },
  events: {
    /** A press has ended on another value than it began with, or a key has changed the value. */
    change: { parameters: { value: { type: "float" } } },
    /** The user has moved the value, also in the middle of a drag. */
    liveChange: { parameters: { value: { type: "float" } } },
  },
}) {
  /** Where the handle is rendered, as a percentage. */
  declare _sProgressValue?: string;
  declare private _bValidating?: boolean;
  declare private _oHandle?: HTMLElement | null;

  /** The value to which Escape returns. */
  declare private _fInitialFocusValue: number;
  /** The focus is about to come back to the handle, which is no new visit. */
  declare private _bFocusReturns?: boolean;
  declare private _iFocusTimer?: TimerId;

  /** The value at the start of the current press. */
  declare private _fInitialValue: number;
  declare private _fSliderWidth: number;
  declare private _fSliderPaddingLeft: number;
  declare private _fSliderOffsetLeft: number;
  declare private _fHandleWidth: number;
  /** What is taken off a pointer position before it is turned into a value. */
  declare private _fDiffX: number;
  declare private _oHold?: Hold;

  override onBeforeRendering(): void {
    const isInconsistent = this._validateProperties();
    if (!isInconsistent) {
      this._bValidating = true;
      withoutWriteBack(this, "value", () => this._setValue(this.getValue()));
      this._sProgressValue = `${this._getPercentOfValue(this.getValue())}%`;
    }
    this._bFocusReturns = this._hasFocus();
    if (!this._bFocusReturns) this._noteFocusValue();
  }

  override onAfterRendering(): void {
    this._cacheDomRefs();
  }

  override exit(): void {
    this._oHold?.release();
    clearDelayedCall(this._iFocusTimer);
    this._oHandle = undefined;
  }

  override getFocusDomRef(): HTMLElement | null {
    return this.getDomRef("handle");
  }

  _cacheDomRefs(): void {
    this._oHandle = this.getDomRef("handle");
  }

  // The value

  /** Snaps and clamps the value. The very first one is stored as it is, since the settings may bring the range later. */
  override setValue(value: Optional<number>): this {
    const isFromModel = isSetByModel(this, "value");
    const former = this.getValue();
    if (this._bValidating) this._setValue(isFromModel ? (value ?? 0) : value);
    else this.setProperty("value", value, true);
    this._bValidating = true;
    const isRepeated = this.getValue() === former && staysOnRecord(this);
    if (!isFromModel || isRepeated) return this;
    // Neither Escape nor a drag that is broken off must bring back the value of a former record.
    this._noteFocusValue();
    this._fInitialValue = this.getValue();
    return this;
  }

  /** Fits a bound value to a new range or step, since the model may deliver it before them. */
  override setProperty(name: string, value: unknown, suppressInvalidate?: boolean): this {
    super.setProperty(name, value, suppressInvalidate);
    if (name === "min" || name === "max" || name === "step") reapplyModelValue(this, "value");
    return this;
  }

  /** Raises the value by a number of steps, one by default. Fires no event. */
  stepUp(count?: number): this {
    return this.setValue(this.getValue() + this._validateStep(count) * this.getStep());
  }

  /** Lowers the value by a number of steps, one by default. Fires no event. */
  stepDown(count?: number): this {
    return this.setValue(this.getValue() - this._validateStep(count) * this.getStep());
  }

  _setValue(value: unknown): this {
    if (typeof value !== "number" || !Number.isFinite(value)) {
      log.error("Error:", '"fNewValue" needs to be a finite number on ', this.toString());
      return this;
    }

    const previous = this.getValue();
    const snapped = snap(value, this.getStep());
    const clamped = snapped < this.getMin() ? this.getMin() : Math.min(snapped, this.getMax());
    this.setProperty("value", Number(clamped.toFixed(5)) || 0, true);
    if (this.getValue() !== previous) this._setDomValue(this.getValue());
    return this;
  }

  _setDomValue(value: number): void {
    const position = `${this._getPercentOfValue(value)}%`;
    this.$("input").attr("value", value);
    this.$("progress").css("width", position);
    this.$("handle")
      .css(isPageRTL() ? "right" : "left", position)
      .attr({ title: value, "aria-valuenow": value });
  }

  /** Tells whether range and step are inconsistent, and logs why. A step that is not positive is replaced by 1. */
  _validateProperties(): boolean {
    const [min, max] = [this.getMin(), this.getMax()];
    if (min >= max) this._warn(`Property wrong min: ${min} >= max: ${max} on `);
    if (this.getStep() <= 0) {
      this._warn("The step could not be negative on ");
      withoutWriteBack(this, "step", () => this.setProperty("step", 1, true));
    }
    if (min >= max) return true;

    const isStepTooLong = this.getStep() > max - min;
    if (isStepTooLong) this._warn(`Property wrong step: ${this.getStep()} > max: ${max} - min: ${min} on `);
    return isStepTooLong;
  }

  /** Returns the count if it is a whole number, and otherwise logs a warning and returns 0. */
  _validateStep(count: unknown = 1): number {
    if (typeof count === "number" && Number.isInteger(count)) return count;
    this._warn(`"iStep" needs to be ${typeof count === "number" ? "a finite interger" : "a number"}`);
    return 0;
  }

  private _warn(text: string): void {
    log.warning(`Warning: ${text}`, this.toString());
  }

  _getPercentOfValue(value: number): number {
    return ((value - this.getMin()) / (this.getMax() - this.getMin())) * 100;
  }

  _convertValueToRtlMode(value: number): number {
    return this.getMax() - value + this.getMin();
  }

  // Pointer

  ontouchstart(event: ControlEvent): void {
    event.setMarked();
    if (event.targetTouches.length > 1 || !this.getEnabled() || event.button) return;

    const { target, pageX } = event.targetTouches[0];
    const handle = this._getClosestHandle();
    const isOnHandle = handle !== null && target === handle;
    // What is pressed shows now. By the time that a finger has settled its meaning, a rendering may have moved it.
    this._recalculateStyles();
    this._fDiffX = this._fSliderPaddingLeft;
    // A handle that is grabbed off its centre keeps that distance to the pointer.
    if (isOnHandle) this._fDiffX += pageX - ($(handle).offset()?.left ?? 0) - this._fHandleWidth / 2;

    this._oHold?.release();
    this._oHold = followPress({
      axis: "x",
      begin: () => this._grab(isOnHandle ? undefined : pageX),
      move: (move) => this._ontouchmove(move),
      end: (end) => this._ontouchend(end),
      cancel: () => this._letGo(),
    });
  }

  _ontouchmove(event: DomEvent): void {
    claim(event);
    if (this.getEnabled()) this._moveTo((event.targetTouches?.[0] ?? event).pageX);
  }

  _ontouchend(event: DomEvent): void {
    event.setMarked();
    this.$("inner").removeClass("qelMSliderPressed");
    if (this.getEnabled() && this.getValue() !== this._fInitialValue) this.fireChange({ value: this.getValue() });
  }

  /** Takes hold of the handle. A press on the track first brings it to that point. */
  private _grab(trackX?: number): void {
    if (!this._hasFocus()) this._noteFocusValue();
    this._fInitialValue = this.getValue();
    this.$("inner").addClass("qelMSliderPressed");
    if (trackX === undefined) return;
    this._focusSoon();
    this._moveTo(trackX);
  }

  /** Returns to the value from before the press. */
  private _letGo(): void {
    this.$("inner").removeClass("qelMSliderPressed");
    this._setValueByUser(this._fInitialValue);
  }

  _getClosestHandle(): HTMLElement | null {
    return this._oHandle ?? null;
  }

  /** Measures the track and the handle. Runs at every press, since turning the device changes them. */
  _recalculateStyles(): void {
    const root = this.$();
    this._fSliderWidth = root.width() ?? 0;
    this._fSliderPaddingLeft = parseFloat(root.css("padding-left"));
    // In the window, since only the way of the pointer counts if new data lets the page scroll meanwhile.
    this._fSliderOffsetLeft = root[0]?.getBoundingClientRect().left ?? 0;
    this._fHandleWidth = this.$("handle").width() ?? 0;
  }

  private _moveTo(pageX: number): void {
    const x = pageX - window.scrollX;
    const share = (x - this._fDiffX - this._fSliderOffsetLeft) / this._fSliderWidth;
    const value = share * (this.getMax() - this.getMin()) + this.getMin();
    this._setValueByUser(isPageRTL() ? this._convertValueToRtlMode(value) : value);
  }

  private _setValueByUser(value: number): void {
    const previous = this.getValue();
    this.setValue(value);
    if (this.getValue() !== previous) this.fireLiveChange({ value: this.getValue() });
  }

  // Focus

  onfocusin(): void {
    if (!this._bFocusReturns) this._noteFocusValue();
    this._bFocusReturns = false;
  }

  onqeltabnext(): void {
    this._noteFocusValue();
  }

  onqeltabprevious(): void {
    this._noteFocusValue();
  }

  onqelescape(): void {
    this.setValue(this._fInitialFocusValue);
  }

  _hasFocus(): boolean {
    return document.activeElement !== null && document.activeElement === this.getFocusDomRef();
  }

  private _noteFocusValue(): void {
    this._fInitialFocusValue = this.getValue();
  }

  /** Focuses the handle after a press on the track, keeping the value from before the press for Escape. */
  private _focusSoon(): void {
    clearDelayedCall(this._iFocusTimer);
    this._iFocusTimer = delayedCall(0, this, () => {
      this._bFocusReturns = true;
      this.focus();
      this._bFocusReturns = false;
    });
  }

  // Keys

  onqelincrease(event: ControlEvent): void {
    event.preventDefault();
    this.onqelplus(event);
  }

  onqeldecrease(event: ControlEvent): void {
    event.preventDefault();
    this.onqelminus(event);
  }

  onqelplus(event: ControlEvent): void {
    event.setMarked();
    this._changeByKey(1, () => this.stepUp(1));
  }

  onqelminus(event: ControlEvent): void {
    event.setMarked();
    this._changeByKey(-1, () => this.stepDown(1));
  }

  onqelincreasemodifiers(event: ControlEvent): void {
    claim(event);
    this._increaseValueBy(this._getLongStep());
  }

  onqeldecreasemodifiers(event: ControlEvent): void {
    claim(event);
    this._decreaseValueBy(this._getLongStep());
  }

  onqelpageup(event: ControlEvent): void {
    this.onqelincreasemodifiers(event);
  }

  onqelpagedown(event: ControlEvent): void {
    this.onqeldecreasemodifiers(event);
  }

  onqelhome(event: ControlEvent): void {
    claim(event);
    if (this.getValue() > this.getMin()) this._changeByKey(-1, () => this.setValue(this.getMin()));
  }

  onqelend(event: ControlEvent): void {
    claim(event);
    if (this.getValue() < this.getMax()) this._changeByKey(1, () => this.setValue(this.getMax()));
  }

  _getLongStep(): number {
    const range = this.getMax() - this.getMin();
    return range / this.getStep() > LONG_STEPS ? range / LONG_STEPS : this.getStep();
  }

  _increaseValueBy(amount?: number): void {
    this._changeByKey(1, () => this.setValue(this.getValue() + (amount || 1)));
  }

  _decreaseValueBy(amount?: number): void {
    this._changeByKey(-1, () => this.setValue(this.getValue() - (amount || 1)));
  }

  _fireChangeAndLiveChange(parameters: { value: number }): void {
    this.fireChange(parameters);
    this.fireLiveChange(parameters);
  }

  /** Runs a key's change, and reports it only if it has moved the value in the direction meant. */
  private _changeByKey(direction: 1 | -1, change: () => void): void {
    if (!this.getEnabled()) return;
    const previous = this.getValue();
    change();
    const value = this.getValue();
    if (Math.sign(value - previous) === direction) this._fireChangeAndLiveChange({ value });
  }
}

EnabledPropagator.call(Slider.prototype, true);
