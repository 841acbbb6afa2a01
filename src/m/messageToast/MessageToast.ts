import Popup, { type Duration, type PopupPosition } from "../../core/popup/Popup";
import Device from "../../kit/Device";
import { support } from "../../kit/support";
import { clearDelayedCall, delayedCall, type TimerId } from "../../kit/timers";
import { $, type DomEvent, type ElementSet } from "../../platform/dom";
import InstanceManager from "../instanceManager/InstanceManager";
import { TRANSITION_END, whenEnded } from "../shared/endEvents";
import {
  completeSettings,
  DEFAULT_SETTINGS,
  type ToastOptions,
  type ToastSettings,
  validateSettings,
} from "./settings";

export type { ToastOptions };

/** The popups of the open toasts. Each keeps its index, so one that has closed leaves a gap. */
type Slots = (Popup | null)[];

const TOAST_CLASS = "qelMMessageToast";
/** How much longer than its duration the end of a fade-out is waited for. */
const TRANSITION_GRACE_MS = 100;

const isHandheld = () => Device.system.phone || Device.system.tablet;

/** Shows short messages that go away by themselves. Any number of them can be open at a time. */
const MessageToast = {
  _mSettings: DEFAULT_SETTINGS,
  _aPopups: [] as Slots,
  /** The number of open toasts, including those that are fading out. */
  _iOpenedPopups: 0,
  /** Whether the listeners that all toasts share are registered. */
  _bBoundedEvents: false,

  /** Shows the message as plain text, by default near the lower edge of the window. */
  show(message: string, options?: ToastOptions | null): void {
    const settings = completeSettings(MessageToast._mSettings, options ?? {});
    MessageToast._validateSettings(settings);

    const toast = createToast(message, settings.width);
    const popup = createPopup(toast, settings);
    const slot = MessageToast._aPopups.push(popup) - 1;
    if (settings.closeOnBrowserNavigation) InstanceManager.addPopoverInstance(popup);
    setListening(true);
    popup.open();
    MessageToast._iOpenedPopups++;

    const cancelTimer = closeWhenLeftAlone(popup, toast, settings.duration);
    const { onClose } = settings;
    popup.attachEventOnce("closed", () => {
      cancelTimer();
      InstanceManager.removePopoverInstance(popup);
      toast.remove();
      popup.destroy();
      freeSlot(slot);
      if (typeof onClose === "function") onClose();
    });
  },

  toString(): string {
    return "qel.m.MessageToast";
  },

  _validateSettings: validateSettings,

  _setCloseAnimation(toast: ElementSet, _duration: Duration, done: () => void, settings: ToastSettings): void {
    const { animationTimingFunction, animationDuration } = settings;
    if (!(animationDuration > 0)) return done();

    // No transition ends with an invalid timing function, or on an element that was never painted.
    whenEnded(toast, TRANSITION_END, Number(animationDuration) + TRANSITION_GRACE_MS, done);
    const transition = `opacity ${animationTimingFunction} ${animationDuration}ms`;
    toast.css({ webkitTransition: transition, transition, opacity: 0 });
  },

  _handleMouseDownEvent(event: DomEvent): void {
    const isOnToast = $(event.target).hasClass(TOAST_CLASS);
    if (isOnToast || event.isMarked("delayedMouseEvent")) return;
    for (const popup of popupsIn(MessageToast._aPopups)) {
      if (popup.getAutoClose()) popup.close();
    }
  },

  _handleResizeEvent(): void {
    if (isHandheld()) MessageToast._resetPosition(MessageToast._aPopups);
    delayedCall(0, MessageToast, "_applyPositions", [MessageToast._aPopups]);
  },

  /** Hides the toasts and moves them to the left edge. After a turn to portrait they would keep the page too wide. */
  _resetPosition(slots: Slots): void {
    for (const popup of popupsIn(slots)) popup._$().css({ visibility: "hidden", left: 0 });
  },

  _applyPositions(slots: Slots): void {
    for (const popup of popupsIn(slots)) {
      if (isHandheld()) delayedCall(0, MessageToast, "_applyPosition", [popup, popup._oPosition]);
      else MessageToast._applyPosition(popup, popup._oPosition);
    }
  },

  _applyPosition(popup: Popup, { my, at, of, offset }: PopupPosition): void {
    popup.setPosition(my, at, of, offset)._$().css("visibility", "visible");
  },
};

function popupsIn(slots: Slots): Popup[] {
  return slots.filter((popup) => popup !== null);
}

function createToast(message: string, width: string): ElementSet {
  const node = document.createElement("div");
  node.style.width = width;
  node.className = `${TOAST_CLASS} qelUiSelectable`;
  node.setAttribute("role", "alert");
  node.append(document.createTextNode(message));
  return $(node);
}

function createPopup(toast: ElementSet, settings: ToastSettings): Popup {
  const { my, at, of, offset, collision, autoClose } = settings;
  const popup = new Popup(toast[0]).setPosition(my, at, of, offset, collision).setShadow(false).setAutoClose(autoClose);
  popup._bTakesSecondTap = false;
  if (support.cssTransitions) {
    popup.setAnimations(
      (_root, _duration, done) => done(),
      (root, duration, done) => MessageToast._setCloseAnimation(root, duration, done, settings),
    );
  }
  return popup;
}

/**
 * Closes the toast after the duration. A touch or the mouse stops the timer, and the mouse leaving restarts it. Returns
 * a function that stops it.
 */
function closeWhenLeftAlone(popup: Popup, toast: ElementSet, duration: number): () => void {
  let timer: TimerId | undefined;
  const cancel = () => clearDelayedCall(timer);
  const start = () => {
    cancel();
    timer = delayedCall(duration, popup, "close");
  };
  start();
  toast.on("touchstart mouseover", cancel);
  if (Device.system.desktop) toast.on("mouseleave", start);
  return cancel;
}

function freeSlot(slot: number): void {
  MessageToast._aPopups[slot] = null;
  if (--MessageToast._iOpenedPopups > 0) return;
  MessageToast._aPopups = [];
  setListening(false);
}

function setListening(listen: boolean): void {
  if (listen === MessageToast._bBoundedEvents) return;
  MessageToast._bBoundedEvents = listen;
  const operation = listen ? "on" : "off";
  $(window)[operation]("resize", MessageToast._handleResizeEvent);
  $(document)[operation]("mousedown", MessageToast._handleMouseDownEvent);
}

export default MessageToast;
