// What dialogs and popovers have in common.

import { isA, type Optional } from "../../base/classes";
import type { Handler, Operation } from "../../base/managed/forwarding";
import type Control from "../../core/Control";
import ScrollEnablement, { type ScrollSettings } from "../../core/delegate/ScrollEnablement";
import { OpenState } from "../../core/enums";
import type Popup from "../../core/popup/Popup";
import { focusNodeOf } from "../../core/popup/savedFocus";
import { focusReturnsTo } from "../../core/rendering/keptFocus";
import { withoutScrolling } from "../../core/rendering/keptScroll";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import { getCore } from "../../kit/core";
import Device from "../../kit/Device";
import { firstFocusable, focus } from "../../kit/dom";
import { log } from "../../kit/log";
import { $, type ElementSet } from "../../platform/dom";
import type Button from "../button/Button";
import PopupHelper from "./PopupHelper";

export type ButtonPlace = "beginButton" | "endButton";

export const isButtonPlace = (aggregation: string): aggregation is ButtonPlace =>
  aggregation === "beginButton" || aggregation === "endButton";

/** Carries out the generic operations on a begin or end button that is kept elsewhere. */
export function buttonHandlers(
  getButton: () => Control | null,
  setButton: (button: unknown) => void,
): Partial<Record<Operation, Handler>> {
  return {
    getAggregation: (fallback?: unknown) => getButton() ?? fallback ?? null,
    setAggregation: setButton,
    destroyAggregation: () => {
      const button = getButton();
      setButton(null);
      button?.destroy();
    },
  };
}

/** Returns the button, given itself or by id. An id that names no button gives null. */
export function resolveButton(button: Optional<Button | string>): Button | null | undefined {
  if (typeof button !== "string") return button;
  const control = getCore().byId(button);
  return isA(control, "qel.m.Button") ? control : null;
}

// State

export const isOpening = (popup: Popup | null): boolean => popup?.getOpenState() === OpenState.OPENING;

export const isFullyOpen = (popup: Popup | null): boolean => popup?.getOpenState() === OpenState.OPEN;

/** Tells whether the popup is opening or open. Unlike `isOpen`, this ends when the closing begins. */
export const isShown = (popup: Popup | null): boolean => isOpening(popup) || isFullyOpen(popup);

/**
 * Restores the inline styles that place or hide a popup's content, which a rendering loses. They are needed before the
 * focus and the scroll position return, which is earlier than the popup would restore them.
 */
export function placeAfterRendering(control: Control, popup: Popup | null): void {
  if (!isShown(popup)) control.$().css("display", "none");
  else if (popup?.isOpen() && popup._oLastPosition) popup._applyPosition(popup._oLastPosition);
}

const announcing = new WeakSet<Control>();

/** Runs `fireBeforeClose`, unless one of that event's listeners is what closes the control, say by navigating. */
export function announceClosing(control: Control, fireBeforeClose: () => unknown): void {
  if (announcing.has(control)) return;
  announcing.add(control);
  try {
    fireBeforeClose();
  } finally {
    announcing.delete(control);
  }
}

// Sizes

export const windowWidth = (): number => $(window).width() ?? 0;

/** Returns the window's height. `asIos7` takes the inner height in landscape, where Safari on iOS 7 overstates it. */
export function windowHeight(asIos7 = false): number {
  return (asIos7 && Device.orientation.landscape && window.innerHeight) || ($(window).height() ?? 0);
}

/** Returns a part's height with its margins, or 0 if it is not there. */
export const fullHeight = (part: ElementSet | undefined): number => part?.outerHeight(true) ?? 0;

/** Adds up some computed lengths, each in whole pixels. */
export function sumOfStyles(node: ElementSet, ...names: string[]): number {
  return names.reduce((sum, name) => sum + (parseInt(node.css(name), 10) || 0), 0);
}

/** Turns a percentage of `base` into pixels, and leaves any other size as it is. */
export function resolvePercentage(size: string, base: number): string {
  return (size.indexOf("%") > 0 && PopupHelper.calcPercentageSize(size, base)) || size;
}

/** Tells whether the way of scrolling has taken the pane out of the flow, so that it no longer sizes what is around it. */
export const isOutOfFlow = (scrollPane: ElementSet): boolean => scrollPane.css("position") === "absolute";

/**
 * Sizes a popup that takes its width from its content. Content that arranges itself by its own width may claim less in a
 * wider popup, and more again in a narrower one. So the popup only widens, as far as `limit` allows, until it is rendered
 * anew. A property of its style sheet tells how wide it has been, so that an application's own least width counts more.
 */
export function sizeByContent(root: ElementSet, limit: number, applySize: () => void): void {
  const former = parseFloat(root.get(0)?.style.getPropertyValue("--popup-width") ?? "") || 0;
  root.css("--popup-width", "");
  applySize();
  root.css("--popup-width", `${Math.max(root.outerWidth() ?? 0, Math.min(former, limit))}px`);
}

/**
 * Notes what a popup's content shows before it is sized, since measuring it at its natural size scrolls it to the top. The
 * function returned shows that again. A field in which somebody types stays in view, though a keyboard has opened below it.
 */
export function noteView(content: HTMLElement | null): () => void {
  if (!content) return () => {};
  const { scrollLeft, scrollTop } = content;
  const { activeElement: focused } = document;
  const isField = focused && FIELD_TAG.test(focused.tagName) && content.contains(focused);
  const cutAtBottom = () => (isField ? bottomOf(focused) - bottomOf(content) : 0);
  const wasInView = cutAtBottom() <= 0;
  return () => {
    if (scrollLeft || scrollTop) content.scrollTo(scrollLeft, scrollTop);
    if (wasInView) content.scrollTop += Math.max(cutAtBottom(), 0);
  };
}

const bottomOf = (node: Element) => node.getBoundingClientRect().bottom;

// Content

/** Returns the content's only control, looking through views, or null if there is not exactly one. */
export function singleContent(content: Control[]): Control | null {
  if (content.length !== 1) return null;
  const [only] = content;
  return isA(only, "qel.ui.core.mvc.View") ? singleContent(only.getAggregation<Control[]>("content", [])) : only;
}

export function logScrollingDisabled(className: string, id: string): void {
  log.info(
    `VerticalScrolling and horizontalScrolling in ${className} with ID ${id} has been disabled because there's scrollable content inside`,
  );
}

export function createContentScroller(control: Control, settings: ScrollSettings): ScrollEnablement {
  return new ScrollEnablement(control, `${control.getId()}-scroll`, {
    ...settings,
    kineticScroll: false,
    preventDefault: false,
    nonTouchScrolling: "scrollbar",
    transformScroll: Device.browser.name === "an" ? "force" : undefined,
  });
}

/** Names a dialog by its title for screen readers. It is for a dialog that leaves the header to its pages. */
export function nameByTitle<Named extends Control & { getTitle(): string }>(dialog: Named): Named {
  return dialog.addDelegate({ onAfterRendering: () => dialog.$().attr("aria-label", dialog.getTitle()) });
}

// Focus

/**
 * Tells an after-rendering hook whether the focus stays in a popup's content, where another hook may have placed it, or in a
 * popup that was opened from it.
 */
export function keepsFocus(control: Control, popup: Popup | null): boolean {
  return focusReturnsTo(control.getDomRef()) || Boolean(popup?._hasFocus() || popup?._hasLentFocus());
}

const FIELD_TAG = /input|textarea|select/i;

/**
 * Focuses a control or node of a popup that has opened. The popup goes on showing the start of its content, unless the
 * application has named the target. Phones and tablets focus the popup in place of a field: a script cannot call up their
 * keyboard, and a date field would open its calendar.
 */
export function focusInitially(popup: Control & { getInitialFocus(): unknown }, id: string): void {
  const node = focusNodeOf(id);
  const target = Device.system.desktop || (node && !FIELD_TAG.test(node.tagName)) ? node : popup.getFocusDomRef();
  if (popup.getInitialFocus()) focus(target);
  else withoutScrolling(target, () => target?.focus({ preventScroll: true }));
}

export function firstVisibleId(controls: (Control | null)[]): string {
  return controls.find((control) => control?.getVisible())?.getId() ?? "";
}

export function firstFocusableContentId(control: Control): string {
  return firstFocusable(control.getDomRef("cont"))?.id ?? "";
}

/** Writes an empty tab stop at either end of a popup, from which the focus is sent round to the other end. */
export function renderSentinel(rm: RenderWriter, control: Control, suffix: "firstfe" | "lastfe"): void {
  rm.write(`<span id="${control.getId()}-${suffix}" tabindex="0"></span>`);
}
