/*
 * Computes a dialog's size from that of the window, and then its place on the page. The width is
 * settled first, because it decides how the buttons wrap and so how much height is left for the
 * content section. Both steps write styles straight to the dialog's elements and share their
 * limits in one `Room`. Centring measures the finished root, so it has to come after the sizing.
 */
import Popup, { type PopupPosition } from "../../core/popup/Popup";
import type { Size } from "../../core/ResizeHandler";
import Device from "../../kit/Device";
import {
  fullHeight,
  isOutOfFlow,
  resolvePercentage,
  sizeByContent,
  sumOfStyles,
  windowHeight,
  windowWidth,
} from "../shared/popups";
import type Dialog from "./Dialog";
import { TITLE_CLASS } from "./header";

const MESSAGE_MAX_WIDTH = 480;
const IOS7_LIFT = 10;

/** The window, and what the dialog may take of it. */
interface Room extends Size {
  maxWidth: number;
  maxHeight: number;
  isStretched: boolean;
}

/** Sizes the root and the content section for a window. */
export function setDimensions(dialog: Dialog, { width, height }: Size): void {
  // A message dialog ignores `stretch`.
  const isStretched = dialog.getStretch() && !dialog._bMessageType;
  const room = { width, height, maxWidth: width - dialog._iHMargin, maxHeight: height - dialog._iVMargin, isStretched };

  const root = dialog.$();
  sizeByContent(root, room.maxWidth, () => {
    // A former `left` would limit the width that the content can claim. Below the page's content, it would need scroll bars.
    root.css({ width: "", height: "", minWidth: "", maxWidth: "", maxHeight: "", left: "", top: 0 });
    dialog._$scrollPane.css("width", "");
    root.toggleClass("qelMDialogStretched", isStretched);
    root.css(Device.system.phone ? phoneBox(room) : wideBox(room, Boolean(dialog._bMessageType)));

    dialog._$content.css({ width: "", height: "", maxHeight: "" });
    setContentWidth(dialog, room);
  });
  // Only now is it known on how many lines the buttons stand.
  const contentMaxHeight = (isStretched ? height : room.maxHeight) - heightAroundContent(dialog);
  // Bars taller than the room would give a negative height: with 300 allowed and 340 taken, the
  // content gets 0.
  setContentHeight(dialog, room, Math.max(contentMaxHeight, 0));
}

function wideBox(
  { width, height, maxWidth, maxHeight, isStretched }: Room,
  isMessage: boolean,
): Record<string, number> {
  if (isStretched) return { right: 0, bottom: -window.scrollY, width, minWidth: width, maxHeight: height };
  return { maxWidth: isMessage ? MESSAGE_MAX_WIDTH : maxWidth, maxHeight };
}

function phoneBox({ width, height, maxWidth, maxHeight, isStretched }: Room): Record<string, number> {
  if (isStretched) return { width, height, maxHeight: height };
  if (Device.orientation.portrait) return { width: maxWidth, maxHeight };
  // In landscape the window's height serves as the least width. In CSS `min-width` beats
  // `max-width`, hence the cap: a height of 360 and a `maxWidth` of 576 give 360.
  return { minWidth: Math.min(height, maxWidth), maxWidth, maxHeight };
}

function heightAroundContent(dialog: Dialog): number {
  const root = dialog.$();
  return (
    fullHeight(root.children(`header.${TITLE_CLASS}`)) +
    fullHeight(dialog.getSubHeader()?.$()) +
    fullHeight(root.children("footer")) +
    sumOfStyles(root, "padding-top", "padding-bottom", "border-top-width", "border-bottom-width")
  );
}

function setContentWidth(dialog: Dialog, room: Room): void {
  const wanted = resolvePercentage(dialog.getContentWidth(), room.width);
  const isUprightPhone = Device.system.phone && Device.orientation.portrait;
  // In these cases the root's box alone governs the width, and `contentWidth` is ignored.
  if (!wanted || isUprightPhone || room.isStretched || dialog._bMessageType) return;

  const root = dialog.$();
  const frame = sumOfStyles(root, "padding-left", "padding-right", "border-left-width", "border-right-width");
  // Applying the value and reading it back turns any CSS unit into whole pixels. 400.6px with a
  // frame of 2 makes the root 402 wide.
  const width = Math.trunc(dialog._$content.css("width", wanted).width() ?? 0);
  // The content follows, also where a limit makes the dialog narrower or wider.
  dialog._$content.css("width", "");
  root.css("width", width + frame);
}

function setContentHeight(dialog: Dialog, room: Room, maxHeight: number): void {
  const { _$content: content, _$scrollPane: pane } = dialog;
  const wanted = resolvePercentage(dialog.getContentHeight(), room.height);

  if (room.isStretched) content.css("height", maxHeight);
  else if (wanted) content.css("height", Math.min(maxHeight, content.css("height", wanted).height() ?? 0));
  else if (isOutOfFlow(pane)) content.css("height", Math.min(maxHeight, fullHeight(pane)));
  else content.css({ maxHeight });
}

/** Puts the sized dialog into the middle of the visible part of the page. */
export function centre(dialog: Dialog, popup: Popup, position: PopupPosition, isIos7Tablet: boolean): void {
  const root = dialog.$();
  // The scroll offset turns window into page coordinates: a 400 wide dialog in a 1000 wide window
  // scrolled by 50 gets a `left` of 350.
  position.at = {
    left: window.scrollX + (windowWidth() - (root.outerWidth() ?? 0)) / 2,
    top: window.scrollY + (windowHeight() - (root.outerHeight() ?? 0)) / 2,
  };
  Popup.prototype._applyPosition.call(popup, position);
  // Has to follow the positioning, whose resulting `top` it reads and corrects.
  if (isIos7Tablet && Device.orientation.landscape) root.css("top", (root.offset()?.top ?? 0) - IOS7_LIFT);
}
