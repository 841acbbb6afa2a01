/*
 * Shows dialogs that are opened by script: one with long scrolling content, an error message and a
 * stretched one. Settings are passed as functions, so the content and buttons inside them are
 * created along with their dialog and not when the module loads.
 */
import type { SettingsOf } from "../../../src/base/classes";
import Bar from "../../../src/m/bar/Bar";
import Button from "../../../src/m/button/Button";
import Dialog from "../../../src/m/dialog/Dialog";
import List from "../../../src/m/list/List";
import StandardListItem from "../../../src/m/list/items/StandardListItem";
import Text from "../../../src/m/text/Text";
import { opened } from "../popups";
import type { GalleryPage } from "../scenes";

function dialog(settings: () => SettingsOf<"qel.m.Dialog">) {
  return opened(
    () => {
      const created = new Dialog(settings());
      for (const button of [created.getBeginButton(), created.getEndButton(), ...created.getButtons()]) {
        // Gives every button found the same job, closing the dialog, so the scenes needn't attach
        // handlers. A dialog may lack a begin or end button, as the stretched one does, hence the
        // optional call.
        button?.attachPress(() => created.close());
      }
      return created;
    },
    (popup) => popup.open(),
  );
}

/**
 * Thirty rows, "Branch 1" to "Branch 30", give the dialog more content than it is likely to have
 * room for.
 */
const branches = () =>
  new List({
    headerText: "North",
    items: Array.from({ length: 30 }, (_, i) => new StandardListItem({ title: `Branch ${i + 1}` })),
  });

export default {
  "Long content": dialog(() => ({
    title: "Choose a branch",
    subHeader: new Bar({ contentLeft: new Text({ text: "30 branches" }) }),
    content: branches(),
    beginButton: new Button({ text: "OK" }),
    endButton: new Button({ text: "Cancel" }),
  })),

  Error: dialog(() => ({
    type: "Message",
    state: "Error",
    title: "Not saved",
    content: new Text({ text: "The order could not be saved, because somebody else has changed it in the meantime." }),
    buttons: [
      new Button({ text: "Retry" }),
      new Button({ text: "Discard", type: "Reject" }),
      new Button({ text: "Cancel" }),
    ],
  })),

  Stretched: dialog(() => ({
    stretch: true,
    title: "Branches",
    icon: "qel-icon://home",
    content: branches(),
    endButton: new Button({ text: "Close" }),
  })),
} satisfies GalleryPage;
