/*
 * Shows message boxes, which are opened by a call and not built as part of a scene. Each scene is
 * therefore a button whose press shows the box, and a second step that presses it and waits until
 * the box is open.
 */
import { isA } from "../../../src/base/classes";
import Button from "../../../src/m/button/Button";
import InstanceManager from "../../../src/m/instanceManager/InstanceManager";
import MessageBox from "../../../src/m/messageBox/MessageBox";
import { next } from "../../support/events";
import { type GalleryPage, screen } from "../scenes";

/** The box is hung on its opener, so that it goes with the scene. */
function box(show: () => void) {
  return screen(
    () => new Button({ text: "Open", press: show }).addStyleClass("galleryOpener"),
    (opener) => {
      opener.firePress();
      // The box's call returns no control here, so the dialog is taken as the last of those open.
      // This has to follow the press directly, before another dialog can open.
      const dialog = InstanceManager.getOpenDialogs().at(-1);
      // Besides failing early when nothing has opened, the check narrows the type for the two
      // calls below.
      if (!isA(dialog, "qel.m.Dialog")) throw new Error("No message box has opened");
      opener.addDependent(dialog);
      return next(dialog, "afterOpen");
    },
  );
}

export default {
  Confirmation: box(() => MessageBox.confirm("Delete the three selected orders?")),

  "Error with details": box(() =>
    MessageBox.show("The order could not be saved.", {
      icon: "ERROR",
      title: "Error",
      actions: ["RETRY", "CANCEL"],
      details: '{"status": 409, "message": "The order was changed by another user."}',
    }),
  ),

  "Three actions": box(() =>
    MessageBox.show("Keep your changes?", {
      icon: "WARNING",
      title: "Unsaved changes",
      actions: ["YES", "NO", "CANCEL"],
    }),
  ),
} satisfies GalleryPage;
