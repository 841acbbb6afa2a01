import { OpenState, type ValueState } from "../../core/enums";
import Popup from "../../core/popup/Popup";
import { $, type ElementSet } from "../../platform/dom";
import type InputBase from "./InputBase";

export const outerStateClasses = (state: ValueState): string[] =>
  state === "None" ? [] : ["qelMInputBaseState", `qelMInputBase${state}`];

export const innerStateClasses = (state: ValueState): string[] =>
  outerStateClasses(state).map((name) => `${name}Inner`);

export const hasMessage = (state: ValueState): boolean => state === "Warning" || state === "Error";

export function createMessagePopup(input: InputBase): Popup {
  const popup = new Popup(document.createElement("span"), false, false, false);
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
  popup.open(input.iOpenMessagePopupDuration, my, at, anchor, null, null, () => popup.close());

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
