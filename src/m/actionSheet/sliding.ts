import type { PopupAnimation } from "../../core/popup/Popup";
import type { ElementSet } from "../../platform/dom";
import type Dialog from "../dialog/Dialog";
import { TRANSITION_END, whenEnded } from "../shared/endEvents";
import { fullHeight, isShown, windowHeight } from "../shared/popups";

const SLIDING_CLASS = "qelMDialogSliding";
const SLIDE_TIMEOUT_MS = 500;

/** Turns a dialog into one that is as wide as the window, and slides up from its lower edge. */
export function makeSliding(dialog: Dialog): void {
  dialog._setDimensions = () => {
    dialog.$().css({ width: "100%", maxHeight: "100%", left: "0px", right: "", bottom: "" });
    dialog.$("cont").css("maxHeight", "");
  };
  dialog._adjustScrollingPane = () => {
    const root = dialog.$();
    dialog.$("cont").css("maxHeight", (root.height() ?? 0) - fullHeight(root.children("header.qelMIBar")));
    dialog.getScrollDelegate()?.refresh();
  };
  dialog._fnOrientationChange = () => {
    if (!isShown(dialog.oPopup)) return;
    dialog._setDimensions();
    shift(dialog.$(), restingOffset(dialog.$()));
    dialog._adjustScrollingPane();
  };
  // A rendering would leave the open dialog in the middle of the window.
  dialog.addDelegate({ onAfterRendering: () => dialog.isOpen() && dialog._fnOrientationChange() });

  dialog._openAnimation = createSlideIn(dialog);
  dialog._closeAnimation = slideOut;
  dialog.oPopup?.setModal(true).setAnimations(dialog._openAnimation, dialog._closeAnimation);
}

const restingOffset = (root: ElementSet) => windowHeight() - (root.outerHeight() ?? 0);

/** Puts the dialog's upper edge this far below that of the window. */
function shift(root: ElementSet, offset: number): void {
  const transform = `translate3d(0px, ${Math.max(offset, 0)}px, 0px)`;
  root.css({ top: window.scrollY, "-webkit-transform": transform, "-moz-transform": transform, transform });
}

function awaitSlide(root: ElementSet, done: () => void): void {
  whenEnded(root, TRANSITION_END, SLIDE_TIMEOUT_MS, () => {
    root.removeClass(SLIDING_CLASS);
    done();
  });
}

function createSlideIn(dialog: Dialog): PopupAnimation {
  return (root, _duration, done) => {
    shift(root, windowHeight());
    awaitSlide(root.css("display", "block"), done);
    // Only after the start position has been taken up is there a way to go.
    setTimeout(() => {
      if (!isShown(dialog.oPopup)) return;
      const offset = restingOffset(root);
      shift(root.addClass(SLIDING_CLASS).removeClass("qelMDialogHidden"), offset);
    }, 0);
  };
}

const slideOut: PopupAnimation = (root, _duration, done) => {
  awaitSlide(root, done);
  shift(root.addClass(SLIDING_CLASS), windowHeight());
};
