/*
 * Shows action sheets opened from another control, one with a title, icons and a disabled entry,
 * and one with nothing but texts.
 */
import ActionSheet from "../../../src/m/actionSheet/ActionSheet";
import Button from "../../../src/m/button/Button";
import { opened } from "../popups";
import type { GalleryPage } from "../scenes";

/**
 * Buttons come from a function, so building the scene again makes new ones instead of taking them
 * from an earlier sheet.
 */
function sheet(title: string, buttons: () => Button[]) {
  return opened(
    () => new ActionSheet({ title, buttons: buttons() }),
    (popup, opener) => popup.openBy(opener),
  );
}

export default {
  "With a title and icons": sheet("Order 4711", () => [
    new Button({ text: "Edit", icon: "qel-icon://edit" }),
    new Button({ text: "Print", icon: "qel-icon://print", enabled: false }),
    new Button({ text: "Move to the archive" }),
    new Button({ text: "Approve", icon: "qel-icon://accept", type: "Accept" }),
  ]),

  Plain: sheet("", () => [new Button({ text: "Take a photo" }), new Button({ text: "Choose a file" })]),
} satisfies GalleryPage;
