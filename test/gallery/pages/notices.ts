import BusyIndicator from "../../../src/core/busyIndicator/BusyIndicator";
import TooltipBase from "../../../src/core/tooltip/TooltipBase";
import Button from "../../../src/m/button/Button";
import InstanceManager from "../../../src/m/instanceManager/InstanceManager";
import MessageToast from "../../../src/m/messageToast/MessageToast";
import { type GalleryPage, screen } from "../scenes";

const showToast = () => MessageToast.show("Your changes have been saved.", { animationDuration: 200 });

/** What belongs to no control has to be taken away when the scene goes. */
function whenDestroyed(button: Button, cleanUp: () => void): void {
  const exit = button.exit?.bind(button);
  button.exit = () => {
    exit?.();
    cleanUp();
  };
}

export default {
  "Message toast": screen(
    () => new Button({ text: "Save", press: showToast }),
    (button) => {
      showToast();
      whenDestroyed(button, () => InstanceManager.closeAllPopovers());
    },
  ),

  "Rich tooltip": screen(
    () =>
      new Button({
        text: "Archive",
        tooltip: new TooltipBase({
          text: "Moves the order out of this list. You can still search for it.",
          openDuration: 0,
        }),
      }),
    (button) => (button.getTooltip() as TooltipBase).openPopup(button),
  ),

  "Busy page": screen(
    () => new Button({ text: "Blocked" }),
    (button) => {
      BusyIndicator.show(0);
      whenDestroyed(button, BusyIndicator.hide);
    },
  ),
} satisfies GalleryPage;
