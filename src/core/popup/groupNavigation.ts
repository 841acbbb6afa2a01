import type { FastNavigationSettings } from "../../kit/fastNavigation";
import { $ } from "../../platform/dom";
import type Popup from "./Popup";
import { POPUP_ATTRIBUTE } from "./protocol";

/** What F6 does in a popup: nothing, go on from the anchor, or cycle within the popup. */
export type NavigationMode = "NONE" | "DOCK" | "SCOPE";

export function getNavigationSettings(popup: Popup, mode: NavigationMode | undefined): FastNavigationSettings {
  if (mode === "SCOPE") return { scope: popup._$().get(0) };

  const dock = mode === "DOCK" && !popup.getModal() && popup._getOfDom(popup._oLastPosition?.of);
  if (!(dock instanceof HTMLElement)) return { skip: true };
  return { target: dock, scope: $(dock).parents(`[${POPUP_ATTRIBUTE}]`).get(0) };
}
