import { CHANNEL, eventIdOf, POPUP_ATTRIBUTE, send } from "../../core/popup/protocol";
import { getCore } from "../../kit/core";
import type { ElementSet } from "../../platform/dom";

/**
 * Makes a node part of the popup around a field, if there is one: that popup lets the node have the focus, and calls
 * `close` when it closes. Returns a function that undoes this.
 */
export function joinEnclosingPopup(field: ElementSet, { id }: HTMLElement, close: () => void): () => void {
  const popupId = field.closest(`[${POPUP_ATTRIBUTE}]`).attr(POPUP_ATTRIBUTE);
  if (!popupId) return () => {};

  const bus = getCore().getEventBus();
  bus.subscribe(CHANNEL, eventIdOf("closePopup", id), close);
  send("addFocusableContent", popupId, { id });
  return () => {
    bus.unsubscribe(CHANNEL, eventIdOf("closePopup", id), close);
    send("removeFocusableContent", popupId, { id });
  };
}
