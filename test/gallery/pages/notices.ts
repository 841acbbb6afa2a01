/*
 * Shows notices that lie over the page: a toast, a rich tooltip and the busy indicator. Each scene
 * builds a button and then brings up its notice in a second step. Toast and busy indicator are
 * global, so their removal is tied to the end of the button.
 */
import type { SettingsOf } from "../../../src/base/classes";
import BusyIndicator from "../../../src/core/busyIndicator/BusyIndicator";
import TooltipBase from "../../../src/core/tooltip/TooltipBase";
import Button from "../../../src/m/button/Button";
import InstanceManager from "../../../src/m/instanceManager/InstanceManager";
import MessageToast from "../../../src/m/messageToast/MessageToast";
import { type GalleryPage, screen } from "../scenes";

/**
 * A press passes no duration, which leaves the property undefined; the scene itself passes a
 * minute.
 */
const showToast = (duration?: number) =>
  MessageToast.show("Your changes have been saved.", { duration, animationDuration: 200 });
const opener = (settings: SettingsOf<"qel.m.Button">) => new Button(settings).addStyleClass("galleryOpener");

/** What belongs to no control has to be taken away when the scene goes. */
function whenDestroyed(button: Button, cleanUp: () => void): void {
  // Bound, because the original is later called without its button. It may be absent, hence the
  // optional calls.
  const exit = button.exit?.bind(button);
  // Replaces exit on this one button, not on its class. The button's own exit runs first, then the
  // cleanup.
  button.exit = () => {
    exit?.();
    cleanUp();
  };
}

export default {
  "Message toast": screen(
    () => opener({ text: "Save", press: () => showToast() }),
    (button) => {
      // It is still there, however long the picture takes.
      showToast(60_000);
      // Closes all open popovers, not only this toast.
      whenDestroyed(button, () => InstanceManager.closeAllPopovers());
    },
  ),

  "Rich tooltip": screen(
    () =>
      opener({
        text: "Archive",
        tooltip: new TooltipBase({
          text: "Moves the order out of this list. You can still search for it.",
          openDuration: 0,
        }),
      }),
    (button) => (button.getTooltip() as TooltipBase).openPopup(button),
  ),

  "Busy page": screen(
    () => opener({ text: "Blocked" }),
    (button) => {
      BusyIndicator.show(0);
      whenDestroyed(button, BusyIndicator.hide);
    },
  ),
} satisfies GalleryPage;
