/*
 * Shows the personalization dialog once for each of four panel types, opened as part of the scene.
 */
import type { P13nPanelType } from "../../../src/m/enums";
import { productDialog } from "../../../src/m/p13n/fixtures/products";
import { opened } from "../popups";
import type { GalleryPage } from "../scenes";

function showing(type: P13nPanelType) {
  return opened(
    () => {
      const { dialog } = productDialog(type);
      // Ok and Cancel both just close the dialog, and the chained calls hand it on to opened.
      return dialog.attachOk(() => dialog.close()).attachCancel(() => dialog.close());
    },
    (dialog) => dialog.open(),
  );
}

export default {
  Columns: showing("columns"),
  Sort: showing("sort"),
  Filter: showing("filter"),
  Group: showing("group"),
} satisfies GalleryPage;
