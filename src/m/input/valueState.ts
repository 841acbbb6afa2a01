import { OpenState, type ValueState } from "../../core/enums";
import Popup from "../../core/popup/Popup";
import { getCore } from "../../kit/core";
import { $, type ElementSet } from "../../platform/dom";
import { describeBy } from "../shared/spokenText";
import type InputBase from "./InputBase";

export const outerStateClasses = (state: ValueState): string[] =>
  state === "None" ? [] : ["qelMInputBaseState", `qelMInputBase${state}`];

export const innerStateClasses = (state: ValueState): string[] =>
  outerStateClasses(state).map((name) => `${name}Inner`);

export const hasMessage = (state: ValueState): boolean => state === "Warning" || state === "Error";

/**
 * Tells screen readers the state of a rendered field: that it is invalid, and the message as part of its description. Call
 * it whenever the field has been rendered, or its state or message may have changed. Returns whether there is a new message.
 */
export function describeState(input: InputBase, text: string): boolean {
  const field = input.getFocusDomRef();
  const id = `${input.getId()}-stateText`;
  const message = hasMessage(input.getValueState()) ? text : "";
  const former = input.$("stateText").text();
  if (!field) return false;

  input.$("stateText").remove();
  if (message) input.$().append($("<span>").attr("id", id).addClass("qelUiInvisibleText").text(message));
  $(field).attr("aria-invalid", input.getValueState() === "Error" ? "true" : null);
  describeBy(field, id, message !== "");
  return message !== "" && message !== former;
}

let announcement: HTMLElement | undefined;

/** Has screen readers read a message aloud, after the name of its field, wherever the focus is. */
export function announceMessage(field: HTMLElement | null, text: string): void {
  const labels = Array.from((field as HTMLInputElement | null)?.labels ?? [], (label) => label.textContent);
  announcement?.remove();
  announcement = document.createElement("div");
  announcement.className = "qelMInputBaseAnnouncement";
  announcement.setAttribute("role", "alert");
  announcement.textContent = [...labels, text].join(" ");
  getCore().getStaticAreaRef().append(announcement);
}

export function createMessagePopup(input: InputBase): Popup {
  const popup = new Popup(document.createElement("span"), false, false, false);
  popup._bTakesSecondTap = false;
  return popup.attachClosed(() => input.$("message").remove());
}

/** Shows the text below the field, or above it where there is no room. Ignored while the popup is fading in or out. */
export function showMessage(popup: Popup, input: InputBase, text: string): void {
  const field = input.getFocusDomRef();
  popup.close(0);
  if (!field || popup.getOpenState() !== OpenState.CLOSED) return;

  const message = createMessage(input, text);
  const { BeginTop, BeginBottom, EndTop, EndBottom } = Popup.Dock;
  const [my, at] = getComputedStyle(field).textAlign === "right" ? [EndTop, EndBottom] : [BeginTop, BeginBottom];
  const anchor = input.getDomRefForValueStateMessage();
  popup.setContent(message[0]);
  popup.open(input.iOpenMessagePopupDuration, my, at, anchor, null, null, Popup.CLOSE_ON_SCROLL);

  const isBelow = field.getBoundingClientRect().top < message[0].getBoundingClientRect().top;
  message.addClass(isBelow ? "qelMInputBaseMessageBottom" : "qelMInputBaseMessageTop");
}

function createMessage(input: InputBase, text: string): ElementSet {
  const id = `${input.getId()}-message`;
  return $("<div>")
    .attr("id", id)
    .addClass(["qelMInputBaseMessage", `qelMInputBaseMessage${input.getValueState()}`])
    .append($("<span>").attr("id", `${id}-text`).addClass("qelMInputBaseMessageText").text(text));
}
