import { getCore } from "../../kit/core";

/** The attribute of a popup's root node that holds the id under which the popup can be addressed. */
export const POPUP_ATTRIBUTE = "data-qel-ui-popup";

export const CHANNEL = "qel.ui";

/** What popups can ask of each other over the core's event bus. */
export type PopupRequest =
  | "addFocusableContent"
  | "removeFocusableContent"
  | "closePopup"
  | "onFocusEvent"
  | "increaseZIndex";

export function eventIdOf(request: PopupRequest, popupId: string): string {
  return `qel.ui.core.Popup.${request}-${popupId}`;
}

/** Sends a request to the popup with this id. Does nothing if there is none. */
export function send(request: PopupRequest, popupId: string, payload?: object): void {
  getCore().getEventBus().publish(CHANNEL, eventIdOf(request, popupId), payload);
}
