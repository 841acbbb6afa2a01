import Device from "../../kit/Device";
import { firstFocusable, focus } from "../../kit/dom";
import { log } from "../../kit/log";
import { clearDelayedCall, delayedCall, type TimerId } from "../../kit/timers";
import { $, type DomEvent } from "../../platform/dom";
import { NATIVE_FIELDS } from "../../platform/gestures/touchToMouse";
import { OpenState } from "../enums";
import { withoutScrolling } from "../rendering/keptScroll";
import type { Family } from "./family";
import type Popup from "./Popup";
import { send } from "./protocol";
import { focusNodeOf } from "./savedFocus";
import { isTopmost } from "./stacking";

/** Marks the closing that follows from the focus having left. */
export const AUTO_CLOSE_BLUR = "autocloseBlur";

export type FocusChange = Pick<Event, "type" | "target">;

const PRESS_EVENTS = "touchstart mousedown";
const PRESSING_KEYS = ["Enter", " "];
const FORM_ELEMENTS = "input, select, textarea, button";

/**
 * Watches the user leave a popup. A modal popup pulls the focus back. An auto-close popup closes: on touch devices at a
 * press outside, elsewhere when the focus has gone.
 */
export class FocusGuard {
  private _oLastBlurred: HTMLElement | null = null;
  private _iAutoCloseTimer?: TimerId;
  private _fnStopListening?: () => void;

  constructor(
    private readonly _oPopup: Popup,
    private readonly _oFamily: Family,
  ) {}

  /**
   * Focuses the control or node with the id, or else the first thing in the popup that the Tab key reaches. The page doesn't
   * scroll to the popup itself, whose content may have grown since it was placed.
   */
  focusInitially(id: string | null | undefined): void {
    const root = this._getRoot();
    const node = focusNodeOf(id) ?? firstFocusable(root) ?? null;
    if (node === root) withoutScrolling(node, () => focus(node));
    else focus(node);
  }

  isListening(): boolean {
    return this._fnStopListening !== undefined;
  }

  listen(): void {
    this.stopListening();
    const popup = this._oPopup;
    const nodes = this._oFamily.getNodes();
    const listener = (event: FocusChange) => popup.onFocusEvent(event);
    this._fnStopListening = Device.browser.internet_explorer
      ? listenToActivation(nodes, listener, popup._popupUID)
      : listenToFocus(nodes, listener);
    document.addEventListener("keydown", this._onKeyDown, true);
  }

  stopListening(): void {
    this._fnStopListening?.();
    this._fnStopListening = undefined;
    document.removeEventListener("keydown", this._onKeyDown, true);
  }

  watchPresses(watch: boolean): void {
    $(document).off(PRESS_EVENTS, this._onPress);
    if (watch) $(document).on(PRESS_EVENTS, this._onPress);
  }

  cancelAutoClose(): void {
    clearDelayedCall(this._iAutoCloseTimer);
    this._iAutoCloseTimer = undefined;
  }

  /** Tells whether the user has gone on to something else, so that the popup is about to close. */
  isLeft(): boolean {
    return this._iAutoCloseTimer !== undefined && document.activeElement !== document.body;
  }

  /** Tells whether the focus has come back since the blur that started an auto-close. */
  hasRegainedFocus(): boolean {
    return this.isLeft() && this._oPopup._hasFocus();
  }

  forgetLastBlurred(): void {
    this._oLastBlurred = null;
  }

  handle(event: FocusChange): void {
    const target = event.target as HTMLElement;
    if (event.type === "focus" || event.type === "activate") this._onFocus(target);
    else this._onBlur(target, event);
  }

  private _onFocus(target: HTMLElement): void {
    if (!this._getRoot()) return;
    const isInside = this._oFamily.contains(target);
    log.debug(`focus event on ${target.id}, contains: ${isInside}`);

    if (isInside) this.cancelAutoClose();
    else if (this._oPopup.getModal() && this._mayTakeFocusFrom(target)) this._pullFocusBack();
  }

  /** Tells whether to pull the focus back. A touch device does so only from form elements, lest the keyboard come and go. */
  private _mayTakeFocusFrom(target: HTMLElement): boolean {
    return isTopmost(this._oPopup) && (!Device.support.touch || $(target).is(FORM_ELEMENTS));
  }

  private _pullFocusBack(): void {
    focus(this._oLastBlurred);
    // That node may have been rendered anew or hidden since.
    if (document.activeElement !== this._oLastBlurred && !this._oPopup._hasFocus()) focus(this._getRoot());
  }

  private _onBlur(target: HTMLElement, event: FocusChange): void {
    log.debug(`blur event on ${target.id}`);
    const popup = this._oPopup;
    if (popup.getModal()) {
      this._oLastBlurred = target;
      return;
    }
    const windowLostFocus = target === document.activeElement;
    if (!popup.getAutoClose() || popup.touchEnabled || windowLostFocus) return;

    // If the focus only moves within the popup, its arrival cancels this.
    const duration = popup._getAutoCloseDuration();
    this._iAutoCloseTimer ??= delayedCall(duration, this, () => {
      // It closes once it is open.
      if (popup.getOpenState() === OpenState.OPENING) return;
      popup.close(duration, AUTO_CLOSE_BLUR);
      const parentId = this._oFamily.findParent();
      if (parentId) send("onFocusEvent", parentId, event);
      this.cancelAutoClose();
    });
  }

  private readonly _onPress = (event: DomEvent): void => {
    if (event.isMarked("delayedMouseEvent") || event.isMarked("cancelAutoClose")) return;
    const isOutside = !this._oFamily.contains(event.target) && !this._oFamily.owns(event.target);
    if (isOutside) this._oPopup.close();
  };

  /**
   * While the popup opens, the focus is still in the page. A key that is meant for the popup doesn't wait for the animation, and
   * the others do not get behind a modal popup. Enter and Space may still belong to the press that opened it, and whoever types
   * in a field may not have expected it.
   */
  private readonly _onKeyDown = (event: KeyboardEvent): void => {
    const popup = this._oPopup;
    if (popup.getOpenState() !== OpenState.OPENING || !isTopmost(popup) || popup._hasFocus()) return;
    const isTyping = document.activeElement?.matches(NATIVE_FIELDS) && event.key !== "Escape";
    if (!isTyping && !PRESSING_KEYS.includes(event.key)) popup._hurryOpening();

    const isTaken = popup._hasFocus();
    if (isTaken ? !handOver(event) : popup.getModal()) event.preventDefault();
    if (popup.getModal() || isTaken) event.stopPropagation();
  };

  private _getRoot(): HTMLElement | undefined {
    return this._oPopup._$(false, true).get(0);
  }
}

/** Gives a key to what has the focus by now, and returns whether the browser is to go on with it. */
const handOver = (event: KeyboardEvent) => document.activeElement!.dispatchEvent(new KeyboardEvent(event.type, event));

function listenToFocus(nodes: HTMLElement[], listener: (event: FocusChange) => void): () => void {
  const onFocus = (event: Event) => {
    const focused = document.activeElement;
    listener(event);
    // If the focus has been pulled back, later listeners must not conclude that it rests on the event's target.
    if (document.activeElement !== focused) event.stopPropagation();
  };
  document.addEventListener("focus", onFocus, true);
  for (const node of nodes) node.addEventListener("blur", listener, true);
  return () => {
    document.removeEventListener("focus", onFocus, true);
    for (const node of nodes) node.removeEventListener("blur", listener, true);
  };
}

/** Listens to activation, which Internet Explorer reports at once, unlike focus changes. */
function listenToActivation(nodes: HTMLElement[], listener: (event: FocusChange) => void, name: string): () => void {
  $(document).on(`activate.${name}`, listener);
  $(nodes).on(`deactivate.${name}`, listener);
  return () => {
    $(document).off(`activate.${name}`, listener);
    $(nodes).off(`deactivate.${name}`, listener);
  };
}
