// Larger controls in which a person picks one of the records, or does something with it.

import type Control from "../../src/core/Control";
import type MessagePopover from "../../src/m/messagePopover/MessagePopover";
import type TableSelectDialog from "../../src/m/selectDialog/TableSelectDialog";
import type ViewSettingsDialog from "../../src/m/viewSettings/ViewSettingsDialog";
import type Menu from "../../src/unified/menu/Menu";
import { containerOf, type Fired, inPage, inPopup, type Maker, pressableIn, pressName } from "./commands";
import type { Container, Parts } from "./containers";
import { make } from "./make";
import type { Person } from "./person";

/**
 * Written out instead of using containerOf, because the template here needs a cell inside a row,
 * and the dialog needs a column, where containerOf sets just one text property.
 */
const tableDialog: Maker = ({ records, report }) =>
  make("m.TableSelectDialog", {
    columns: make("m.Column"),
    items: { ...records, template: make("m.ColumnListItem", { cells: make("m.Text", { text: "{name}" }) }) },
    confirm: (fired: Fired) => {
      const item = fired.getParameter("selectedItem");
      if (item) report(item);
    },
  });

/** The values of a filter are on a page of their own. */
const filterValues: Container = {
  ...inPopup<ViewSettingsDialog>(
    ({ records, report }) => {
      const template = make("m.ViewSettingsItem", { key: "{id}", text: "{name}" });
      const filter = make("m.ViewSettingsFilterItem", { text: "Kind", items: { ...records, template } });
      // This event names a list of items, unlike the single control that Fired describes, so each
      // one is reported. The keys are cleared at every opening; otherwise an earlier choice would
      // be reported again with the new one.
      const confirm = (fired: { getParameter(name: "filterItems"): Control[] }) => {
        for (const item of fired.getParameter("filterItems")) report(item);
      };
      return make("m.ViewSettingsDialog", { filterItems: filter, confirm });
    },
    (dialog) => dialog.setSelectedFilterKeys({}).open(),
  ),
  // Replaces the press that inPopup supplies: "Kind" leads to the page of values, the name ticks
  // one, and OK confirms.
  press: (person) => [...person.pressAlone("Kind"), ...pressName(person), ...person.pressAlone("OK")],
};

/** The details of a message close when the application has taken note. */
const messages = inPopup<MessagePopover>(
  ({ records, report }) => {
    const template = make("m.MessagePopoverItem", { title: "{name}", description: "{note}" });
    // Closing after the report brings the person back to the Open button, from which the next
    // choice starts.
    const itemSelect = (fired: Fired) => {
      report(fired.getParameter("item")!);
      (fired.getSource() as MessagePopover).close();
    };
    return make("m.MessagePopover", { items: { ...records, template }, itemSelect });
  },
  (popover, opener) => popover.openBy(opener),
);

/**
 * Shared by the acts that type it and the handlers that check for it, so both must use the same
 * text.
 */
const TYPED = "new";

/** A menu with a field for each record. Enter chooses what has been typed. */
const fieldsInMenu: Container = {
  ...inPopup<Menu>(
    ({ records, report }) => {
      const template = make("ui.unified.MenuTextFieldItem", { label: "{name}" });
      // A press is reported only if the whole text has arrived in the field, so an Enter after
      // lost or partial typing counts as no choice.
      const itemSelect = (fired: Fired) => {
        const item = fired.getParameter("item")!;
        if (item.getProperty("value") === TYPED) report(item);
      };
      return make("ui.unified.Menu", { items: { ...records, template }, itemSelect });
    },
    (menu, opener) => menu.open(false, opener.getDomRef(), "begin top", "begin bottom", opener),
  ),
  press: (person) => [...person.withPointer().pressField("input"), ...person.type(TYPED), person.key("Enter")],
};

/**
 * Deletion and renaming differ only in what the person does; the collection reports both, so one
 * maker serves the two.
 */
const files = (press: (person: Person) => ReturnType<Person["press"]>): Container => ({
  only: "pressRow",
  press,
  make({ records, report }: Parts) {
    // One way, so that a new file name stays in the control and does not overwrite the record's
    // name.
    const fileName = { path: "name", mode: "OneWay" };
    const template = make("m.UploadCollectionItem", { fileName, documentId: "{id}" });
    const fileDeleted = (fired: Fired) => report(fired.getParameter("item")!);
    // The order matters: the typed name is compared first and then undone. With a record named
    // "Tea", the item holds "new", is reported, and gets "Tea" back from the model, so that later
    // acts meet the name they expect.
    const fileRenamed = (fired: Fired) => {
      const item = fired.getParameter("item")!;
      if (item.getProperty("fileName") === TYPED) report(item);
      item.setProperty("fileName", item.getBindingContext()!.getProperty("name"));
    };
    return make("m.UploadCollection", { items: { ...records, template }, fileDeleted, fileRenamed });
  },
});

/**
 * Before typing a new file name, the person checks that an input has the focus, since the field
 * appears only after the edit button is pressed.
 */
export const CHOOSERS: Record<string, Container> = {
  TableSelectDialog: {
    ...inPopup<TableSelectDialog>(tableDialog, (dialog) => dialog.open()),
    isSelected: true,
  },
  "filter of a ViewSettingsDialog": filterValues,
  MessagePopover: messages,
  "fields in a Menu": fieldsInMenu,
  "deletion in an UploadCollection": files((person) => [
    ...person.pressField("[id$=-deleteButton]"),
    ...person.pressAlone("OK"),
  ]),
  "renaming in an UploadCollection": files((person) => [
    ...person.pressField("[id$=-editButton]"),
    { words: "sees the field", run: () => !!document.activeElement?.matches("input") },
    ...person.type(TYPED),
    person.key("Enter"),
  ]),
  "ObjectHeader attributes": inPage(
    pressableIn("m.ObjectHeader", "attributes", ["m.ObjectAttribute", "text"], { title: "Header" }, { active: true }),
  ),
  "Buttons in an OverflowToolbar": inPage(pressableIn("m.OverflowToolbar", "content", ["m.Button", "text"])),
  "Buttons in a Bar": inPage(pressableIn("m.Bar", "contentLeft", ["m.Button", "text"])),
  SegmentedButton: inPage(pressableIn("m.SegmentedButton", "items", ["m.SegmentedButtonItem", "text"])),
  "select of a List": inPage(containerOf("m.List", "items", ["m.ActionListItem", "text"], "itemPress", "listItem")),
};
