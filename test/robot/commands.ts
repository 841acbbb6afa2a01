// What is made of the records for a person to choose from: menus, tabs, tokens and the like.

import type Control from "../../src/core/Control";
import type ActionSheet from "../../src/m/actionSheet/ActionSheet";
import type SelectDialog from "../../src/m/selectDialog/SelectDialog";
import type ViewSettingsDialog from "../../src/m/viewSettings/ViewSettingsDialog";
import type Menu from "../../src/unified/menu/Menu";
import type { Container, Parts } from "./containers";
import { make } from "./make";
import type { Person } from "./person";

export interface Fired {
  getSource(): Control;
  getParameter(name: string): Control | null | undefined;
}

export type Maker = (parts: Parts) => Control;

/** Makes a container with an item for each record, and reports the item that an event of the container names. */
export const containerOf =
  (className: string, items: string, [itemClass, text]: [string, string], event: string, parameter: string): Maker =>
  ({ records, report }) => {
    const template = make(itemClass, { [text]: "{name}" });
    const choose = (fired: Fired) => {
      // An item may go after it was chosen, and before the dialog has closed.
      const item = fired.getParameter(parameter);
      if (item) report(item);
    };
    return make(className, { [items]: { ...records, template }, [event]: choose });
  };

/** Makes a container of items that report themselves. */
export const pressableIn =
  (className: string, items: string, [itemClass, text]: [string, string], settings = {}, itemSettings = {}): Maker =>
  ({ records, report }) => {
    const press = (fired: Fired) => report(fired.getSource());
    const template = make(itemClass, { [text]: "{name}", press, ...itemSettings });
    return make(className, { ...settings, [items]: { ...records, template } });
  };

export const pressName = (person: Person) => person.pressAlone(person.name);

export const inPage = (makeChoice: Maker): Container => ({ only: "pressRow", press: pressName, make: makeChoice });

/** The popup closes at each choice, and the person opens it again. */
export const inPopup = <Popup extends Control>(
  makePopup: Maker,
  open: (popup: Popup, opener: Control) => void,
): Container => ({
  only: "pressRow",
  press: pressName,
  reach: (person) => person.pressAlone("Open"),
  make(parts) {
    const popup = makePopup(parts) as Popup;
    return make("m.Button", {
      text: "Open",
      dependents: popup,
      press: (fired: Fired) => open(popup, fired.getSource()),
    });
  },
});

export const COMMANDS: Record<string, Container> = {
  Menu: inPopup<Menu>(
    containerOf("ui.unified.Menu", "items", ["ui.unified.MenuItem", "text"], "itemSelect", "item"),
    (menu, opener) => menu.open(false, opener.getDomRef(), "begin top", "begin bottom", opener),
  ),
  ActionSheet: inPopup<ActionSheet>(pressableIn("m.ActionSheet", "buttons", ["m.Button", "text"]), (sheet, opener) =>
    sheet.openBy(opener),
  ),
  SelectDialog: {
    ...inPopup(
      containerOf("m.SelectDialog", "items", ["m.StandardListItem", "title"], "confirm", "selectedItem"),
      (dialog: SelectDialog) => dialog.open(),
    ),
    isSelected: true,
  },
  ViewSettingsDialog: {
    ...inPopup(
      containerOf("m.ViewSettingsDialog", "sortItems", ["m.ViewSettingsItem", "text"], "confirm", "sortItem"),
      (dialog: ViewSettingsDialog) => dialog.setSelectedSortItem(null).open(),
    ),
    press: (person) => [...pressName(person), ...person.pressAlone("OK")],
  },
  "tabs alone": inPage(containerOf("m.IconTabBar", "items", ["m.IconTabFilter", "text"], "select", "item")),
  Tokenizer: inPage(pressableIn("m.Tokenizer", "tokens", ["m.Token", "text"])),
  TileContainer: inPage(pressableIn("m.TileContainer", "tiles", ["m.StandardTile", "title"], { height: "60rem" })),
  Links: inPage(pressableIn("ui.layout.HorizontalLayout", "content", ["m.Link", "text"])),
};
