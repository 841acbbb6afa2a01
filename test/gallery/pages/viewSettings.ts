/*
 * Scenes of a view settings dialog, each opened from a button and, where needed, taken on to a
 * certain page of the dialog.
 */
import Button from "../../../src/m/button/Button";
import { items, productSettings } from "../../../src/m/viewSettings/fixtures/settings";
import ViewSettingsDialog from "../../../src/m/viewSettings/ViewSettingsDialog";
import { next } from "../../support/events";
import { type GalleryPage, screen } from "../scenes";

/**
 * The variable settings links the two callbacks: the first creates the dialog and makes it a
 * dependent of the button, the second opens it. The second therefore relies on the first having
 * run, which showScene ensures.
 */
function opened(create: () => ViewSettingsDialog, then?: (settings: ViewSettingsDialog) => unknown) {
  let settings: ViewSettingsDialog;
  return screen(
    () => new Button({ text: "View settings", press: () => settings.open() }).addDependent((settings = create())),
    async () => {
      await next(settings.open()._getDialog(), "afterOpen");
      await then?.(settings);
    },
  );
}

const filtered = () => productSettings().setSelectedFilterKeys({ red: true, blue: true });

export default {
  Sorting: opened(productSettings),
  Filters: opened(filtered, (settings) => settings._getFilterButton().firePress()),
  "A filter's values": opened(filtered, (settings) => {
    // The returned promise is awaited by opened, so the scene counts as complete only once the
    // dialog has navigated to the values.
    settings._filterList?.getItems()[0].firePress();
    return next(settings._getNavContainer(), "afterNavigate");
  }),
  "Grouping alone": opened(() => new ViewSettingsDialog({ groupItems: items("Supplier", "Category") })),
} satisfies GalleryPage;
