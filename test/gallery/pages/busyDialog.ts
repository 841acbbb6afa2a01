/*
 * Shows the busy dialog at its two extremes, with title, text and cancel button, and with no
 * settings at all. Both are opened by script.
 */
import BusyDialog from "../../../src/m/busyDialog/BusyDialog";
import { opened } from "../popups";
import type { GalleryPage } from "../scenes";

export default {
  "With texts and a cancel button": opened(
    () =>
      new BusyDialog({
        title: "Synchronising",
        text: "Your changes are being sent to the server.",
        showCancelButton: true,
      }),
    (dialog) => dialog.open(),
  ),

  "The indicator alone": opened(
    () => new BusyDialog(),
    (dialog) => dialog.open(),
  ),
} satisfies GalleryPage;
