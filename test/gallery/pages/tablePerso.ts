/*
 * Shows a table whose columns can be personalised in a dialog, once with default settings and once
 * with grouping. A build step creates the table and its controller, then the scene opens the
 * dialog and waits for it to finish opening.
 */
import type { SettingsOf } from "../../../src/base/classes";
import { destroyWith } from "../../../src/base/managed/destroy";
import Button from "../../../src/m/button/Button";
import Column from "../../../src/m/table/Column";
import Table from "../../../src/m/table/Table";
import TablePersoController from "../../../src/m/tablePerso/TablePersoController";
import Text from "../../../src/m/text/Text";
import Toolbar from "../../../src/m/toolbar/Toolbar";
import { next } from "../../support/events";
import { type GalleryPage, type Screen, screen } from "../scenes";

const CAPTIONS = ["Product", "Supplier", "Delivery", "Weight", "Price"];

function personalised(settings: SettingsOf<"qel.m.TablePersoController">): Screen {
  // Declared outside build because the toolbar button and the scene's action both use it after
  // build has assigned it.
  let controller: TablePersoController;
  const build = () => {
    const table = new Table({
      headerToolbar: new Toolbar({ content: new Button({ text: "Columns", press: () => controller.openDialog() }) }),
      columns: CAPTIONS.map((text) => new Column({ header: new Text({ text }), visible: text !== "Weight" })),
    });
    // The controller needs the finished table, while the table's button needs the controller. The
    // press handler resolves this by reading the variable only when pressed.
    controller = new TablePersoController({ table, ...settings });
    // The controller is not part of the table's settings, so it is tied to the table separately
    // here.
    destroyWith(table, [controller]);
    return table;
  };
  // The inner dialog is reached through the result of openDialog, so listening starts after that
  // call and relies on afterOpen firing later.
  return screen(build, () => next(controller.openDialog().getTablePersoDialog()._oParts.dialog, "afterOpen"));
}

export default {
  Columns: personalised({}),

  Grouped: personalised({
    hasGrouping: true,
    showSelectAll: false,
    showResetAll: false,
    persoService: {
      // This and setPersData do nothing, so no personalisation is stored.
      getPersData() {},
      setPersData() {},
      // Orders 0, 1 and 2 fall under "General", 3 and above under "Measures".
      getGroup: (column) => (column.getInitialOrder() < 3 ? "General" : "Measures"),
    },
  }),
} satisfies GalleryPage;
