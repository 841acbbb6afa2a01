import { declareClass, type Optional, published } from "../../base/classes";
import { fieldTextOf } from "../../base/managed/fieldText";
import Control from "../../core/Control";
import EnabledPropagator from "../../core/EnabledPropagator";
import IconPool from "../../core/icon/IconPool";
import Parameters from "../../core/theming/Parameters";
import { assert } from "../../kit/assert";
import { getCore, isPageRTL } from "../../kit/core";
import Device from "../../kit/Device";
import { claim, type ControlEvent } from "../../kit/events";
import { TimerGroup } from "../../kit/timers";
import type Context from "../../model/Context";
import { followPress, type Hold } from "../../platform/gestures/press";
import { clamp } from "../../platform/numbers";
import { countContained, find } from "../shared/touch";

/** How many pixels the handle travels under a theme that does not say. */
const DEFAULT_TRAVEL = 32;

/** Reads a theme parameter, or else its variant that ends in the operating system's name. */
function themeParameter(name: string): string | undefined {
  const system = Device.os.name?.toLowerCase();
  return Parameters.get(name) || (system ? Parameters.get(`${name}-${system}`) : undefined);
}

const ON_POSITION = Number(themeParameter("qelMSwitch-ONPOSITION"));
const OFF_POSITION = Number(themeParameter("qelMSwitch-OFFPOSITION"));

/** An on/off control. A tap, a drag of its handle, Enter or Space toggles it. */
@published
export default class Switch extends declareClass(Control, "qel.m.Switch", {
  library: "qel.m",
  properties: {
    /** Whether the switch is on. */
    state: { type: "boolean", defaultValue: false },
    /** Replaces the text "On". There is room for about three letters. */
    customTextOn: { type: "string", defaultValue: "" },
    /** Replaces the text "Off". */
    customTextOff: { type: "string", defaultValue: "" },
    /** A switch is also disabled while a control around it is. */
    enabled: { type: "boolean", group: "Data", defaultValue: true },
    /** With a name, a hidden check box carries the state for HTML forms. */
    name: { type: "string", defaultValue: "" },
    type: { type: "qel.m.SwitchType", group: "Appearance", defaultValue: "Default" },
  },
  associations: {
    ariaLabelledBy: { type: "qel.ui.core.Control", multiple: true, singularName: "ariaLabelledBy" },
  },
  events: {
    /** The user has toggled the switch, and the handle has come to rest. */
    change: { parameters: { state: { type: "boolean" } } },
  },
}) {
  static _getCssParameter = themeParameter;
  static _TRANSITIONTIME = Number(themeParameter("qelMSwitch-TRANSITIONTIME")) || 0;
  static _ONPOSITION = ON_POSITION;
  static _OFFPOSITION = OFF_POSITION;
  static _SWAPPOINT = Math.abs((ON_POSITION - OFF_POSITION) / 2);
  static _oRb = getCore().getLibraryResourceBundle("qel.m");

  declare _sOn: string;
  declare _sOff: string;
  declare private _iActiveTouchId?: number;
  declare private _iStartPressPosX: number;
  /** The inner element's offset when the press began. */
  declare private _iPosition: number;
  declare private _bDragging: boolean;
  /** The state that the current drag stands for. */
  declare private _bTempState: boolean;
  declare private _oTimers: TimerGroup;
  private _oHold?: Hold;
  /** Commits the last tap or drag, for as long as the handle is on its way. */
  private _fnCommit?: () => void;

  override init(): void {
    this._oTimers = new TimerGroup();
  }

  override onBeforeRendering(): void {
    this._sOn = this.getCustomTextOn() || Switch._oRb.getText("SWITCH_ON");
    this._sOff = this.getCustomTextOff() || Switch._oRb.getText("SWITCH_OFF");
  }

  override exit(): void {
    this._oTimers.cancel();
  }

  /** Moves the handle in place, and fires no event. */
  override setState(state: Optional<boolean>): this {
    this.setProperty("state", state, true);
    this._setDomState(this.getState());
    return this;
  }

  ontouchstart(event: ControlEvent): void {
    event.setMarked();
    if (countContained(event.touches, this.getId()) > 1 || !this._takes(event)) return;

    this._fnCommit?.();
    const touch = event.targetTouches[0];
    this.$("switch").addClass("qelMSwtPressed").removeClass("qelMSwtTrans");
    this._iActiveTouchId = touch.identifier;
    this._bTempState = this.getState();
    this._iStartPressPosX = touch.pageX;
    this._iPosition = this.$("inner").position().left;
    this._bDragging = false;
    this._oHold = followPress({ axis: "x", begin: () => this._oTimers.after(0, () => this.focus()) });
  }

  ontouchmove(event: ControlEvent): void {
    if (!this._oHold?.isOurs || !this._takes(event)) return;

    assert(find(event.touches, this._iActiveTouchId), "missing touchend");
    const touch = find(event.changedTouches, this._iActiveTouchId);
    if (!touch || touch.pageX === this._iStartPressPosX) return;

    this._bDragging = true;
    const position = touch.pageX - this._iStartPressPosX + this._iPosition;
    this._slide(isPageRTL() ? -position : position);
  }

  /** Shows the new state at once; the property follows when the handle has come to rest. */
  ontouchend(event: ControlEvent): void {
    event.setMarked();
    if (!this._takes(event)) return;

    assert(this._iActiveTouchId !== undefined, "expect to already be touching");
    if (!find(event.changedTouches, this._iActiveTouchId)) return;
    assert(!find(event.touches, this._iActiveTouchId), "touchend still active");

    this.$("switch").removeClass("qelMSwtPressed");
    if (!this._oHold?.isOurs) return this._setDomState(this.getState());
    this._setDomState(this._getChosenState());
    const context = this._getStateContext();
    const isSameRecord = context?.getModel()._noteRecord(context.getPath());
    const entry = fieldTextOf(this, "state");
    entry.open();
    const commit = () => {
      if (this._fnCommit !== commit) return;
      this._fnCommit = undefined;
      // The tap was not meant for a record that has come since.
      const isForRecord = entry.isHeld("state")
        ? !entry.isLeftBehind("state")
        : this._getStateContext() === context && isSameRecord?.(context!.getModel(), context!.getPath()) !== false;
      entry.release("state");
      if (isForRecord) this._commit();
      else this._setDomState(this.getState());
    };
    this._fnCommit = commit;
    this._oTimers.after(Switch._TRANSITIONTIME, commit);
  }

  declare ontouchcancel: (event: ControlEvent) => void;

  onqelselect(event: ControlEvent): void {
    if (!this.getEnabled()) return;
    claim(event);
    this._fnCommit?.();
    const state = !this.getState();
    this.setState(state);
    this._oTimers.after(Switch._TRANSITIONTIME, () => this.fireChange({ state }));
  }

  private _takes(event: ControlEvent): boolean {
    return this.getEnabled() && !event.button;
  }

  private _getChosenState(): boolean {
    return this._bDragging ? this._bTempState : !this.getState();
  }

  private _getStateContext(): Optional<Context> {
    return this.getBinding("state")?.getContext();
  }

  private _commit(): void {
    const previous = this.getState();
    const state = this.setState(this._getChosenState()).getState();
    if (state !== previous) this.fireChange({ state });
  }

  /** Moves the handle during a drag, and notes the nearer state. The offset is 0 when on, and minus the travel when off. */
  _slide(position: number): void {
    const travel = Switch._SWAPPOINT * 2 || DEFAULT_TRAVEL;
    const offset = clamp(position, -travel, 0);
    this.$("inner").css(isPageRTL() ? "right" : "left", `${offset}px`);
    this._bTempState = offset >= -travel / 2;
  }

  /** Shows a state without touching the property. */
  _setDomState(state: boolean): void {
    const root = this.$();
    const text = state ? this._sOn : this._sOff;
    const [shown, hidden] = state ? ["texton", "textoff"] : ["textoff", "texton"];
    if (root.length === 0) return;

    this.$("handle").attr("data-qel-ui-swt", text);
    this.$("input")
      .prop("checked", state)
      .attr({ checked: state ? "checked" : null, value: text });

    const labels = root.attr("aria-labelledby")?.replace(`${this.getId()}-${hidden}`, `${this.getId()}-${shown}`);
    root.attr({ "aria-checked": String(state), "aria-labelledby": labels ?? null });
    this.$(shown).removeAttr("aria-hidden");
    this.$(hidden).attr("aria-hidden", "true");

    this.$("switch").toggleClass("qelMSwtOn", state).toggleClass("qelMSwtOff", !state).addClass("qelMSwtTrans");
    // Chromium leaves an empty attribute behind unless the styles were last written as one.
    this.$("inner").attr("style", "").removeAttr("style");
  }
}

Switch.prototype.ontouchcancel = Switch.prototype.ontouchend;
EnabledPropagator.call(Switch.prototype);
IconPool.insertFontFaceStyle();
