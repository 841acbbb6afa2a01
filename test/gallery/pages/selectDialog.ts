/*
 * Opens select dialogs over a list of generated branches, two with list items and one with table
 * rows. A shared wrapper sets the model, filters the items on live change, opens the dialog and
 * makes the scene wait until it has finished opening.
 */
import StandardListItem from "../../../src/m/list/items/StandardListItem";
import type { ChooserOwner } from "../../../src/m/selectDialog/chooser";
import SelectDialog from "../../../src/m/selectDialog/SelectDialog";
import TableSelectDialog from "../../../src/m/selectDialog/TableSelectDialog";
import Column from "../../../src/m/table/Column";
import ColumnListItem from "../../../src/m/table/ColumnListItem";
import Text from "../../../src/m/text/Text";
import Filter from "../../../src/model/Filter";
import JSONModel from "../../../src/model/json/JSONModel";
import { next } from "../../support/events";
import { opened } from "../popups";
import type { GalleryPage, Screen } from "../scenes";

const TOWNS = ["Bath", "Ely", "Hull", "York"];
/**
 * The towns repeat every four entries: index 5 gives Branch 6 in Ely (5 % 4 = 1) with a staff of
 * 8. With 57 entries Bath comes up 15 times and the other towns 14 times.
 */
const branches = () =>
  Array.from({ length: 57 }, (_, index) => ({ name: `Branch ${index + 1}`, town: TOWNS[index % 4], staff: index + 3 }));

/**
 * The builder supplies only the dialog and its item binding; the model is set here, so the
 * bindings have to fit the fields name, town and staff.
 */
function searching(build: () => ChooserOwner): Screen {
  let isOpen: Promise<unknown>;
  const scene = opened(
    () =>
      build()
        .setModel(new JSONModel(branches()))
        .attachLiveChange((event) => {
          // Matches the typed value against the name alone, so typing a town finds nothing.
          // Without an items binding the call is skipped.
          event.getParameter("itemsBinding")?.filter([new Filter("name", "Contains", event.getParameter("value"))]);
        }),
    (dialog) => {
      // Starts listening before open is called below, so the event cannot be missed. The promise
      // is kept outside for act to wait on.
      isOpen = next(dialog._oChooser.oDialog, "afterOpen");
      // Selects the second item before opening, which needs at least two items to exist already.
      // Single-select dialogs start without this selection.
      if (dialog.getMultiSelect()) dialog.getItems()[1].setSelected(true);
      dialog.open();
    },
  );
  // Keeps the scene and replaces only act. isOpen is read inside then, once the wrapped act has
  // settled, because it is assigned only when the opening callback runs. Promise.resolve also
  // covers an act that is absent or returns no promise.
  return { ...scene, act: (controls) => Promise.resolve(scene.act?.(controls)).then(() => isOpen) };
}

/**
 * Creates a new template per call, so the two dialogs using it do not share one, in keeping with
 * templateShareable being false.
 */
const listItems = () => ({
  path: "/",
  template: new StandardListItem({ title: "{name}", info: "{town}" }),
  templateShareable: false,
});

export default {
  Single: searching(() => new SelectDialog({ title: "Choose a branch", items: listItems() })),

  Multiple: searching(() => new SelectDialog({ title: "Branches", multiSelect: true, items: listItems() })),

  Table: searching(
    () =>
      new TableSelectDialog({
        title: "Branches",
        multiSelect: true,
        columns: [
          new Column({ header: new Text({ text: "Name" }) }),
          new Column({ header: new Text({ text: "Town" }), minScreenWidth: "Tablet" }),
          new Column({ header: new Text({ text: "Staff" }), hAlign: "End" }),
        ],
        items: {
          path: "/",
          template: new ColumnListItem({ cells: ["{name}", "{town}", "{staff}"].map((text) => new Text({ text })) }),
          templateShareable: false,
        },
      }),
  ),
} satisfies GalleryPage;
