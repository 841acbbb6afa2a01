// Screens as teams build them: pages that open from a list, dialogs that all rows share, lists inside of rows.

import type Control from "../../src/core/Control";
import type Dialog from "../../src/m/dialog/Dialog";
import type NavContainer from "../../src/m/navigation/NavContainer";
import type JSONModel from "../../src/model/json/JSONModel";
import Sorter from "../../src/model/Sorter";
import { type Container, listOf, type Parts, ROWS, ticking } from "./containers";
import { FIELDS, type Field } from "./fields";
import { make } from "./make";
import { type Act, Person } from "./person";

/**
 * The optional openBy is tested at run time to tell a popover from a dialog.
 */
type Popup = Dialog & { openBy?(opener: Control): void };
type Press = { getSource(): Control };

/** Opens what shows a record by itself, after the person has left the one before. */
export const open = (person: Person): Act[] => [
  person.pressIfSeen("Back"),
  ...person.pressAlone(`Show ${person.name}`),
];

/**
 * Each row's title is the text that `open` presses for a person. The pressed row hands itself to
 * `show`, which reads the record from its binding context.
 */
const openers = ({ records }: Parts, show: (row: Control) => void): Control => {
  const press = (event: Press) => show(event.getSource());
  return make("m.List", {
    items: { ...records, template: make("m.StandardListItem", { title: "Show {name}", type: "Active", press }) },
  });
};

/**
 * One popup with one card serves all rows and is bound anew at each opening, either to the row's
 * path or to its context.
 */
const sharedPopup = (className: string, isByPath: boolean): Container => ({
  isSingle: true,
  reach: open,
  make(parts) {
    // The handler reads `dialog` only when pressed, so the button can be made before the dialog
    // that holds it.
    const close = make("m.Button", { text: "Back", press: () => dialog.close() });
    const dialog = make(className, { title: "Trees", content: parts.card(), beginButton: close }) as Popup;
    const list = openers(parts, (opener) => {
      const context = opener.getBindingContext()!;
      // A path such as /records/2 names a place in the list, while a context is the object that
      // the row itself holds. Either is set before the opening, so that the card already has its
      // record.
      if (isByPath) dialog.bindElement(context.getPath());
      else dialog.setBindingContext(context);
      if (dialog.openBy) dialog.openBy(opener);
      else dialog.open();
    });
    // As a dependent, the dialog gets the model that the session sets on the root, and it is
    // destroyed along with the list.
    return list.addDependent(dialog);
  },
});

const pages: Container = {
  isSingle: true,
  reach: open,
  make(parts) {
    const back = make("m.Button", { text: "Back", press: () => nav.back() });
    const page = make("m.Page", { title: "Record", content: [...parts.card(), back] });
    const list = openers(parts, (opener) => {
      page.bindElement(opener.getBindingContext()!.getPath());
      nav.to(page.getId());
    });
    // The list's page comes first and is the one shown at the start. Both handlers above read
    // `nav` only on a press, when it exists.
    const nav = make("m.NavContainer", {
      height: "25rem",
      pages: [make("m.Page", { content: list }), page],
    }) as NavContainer;
    return nav;
  },
};

/** Binds what controls say of a record to a model with a name. */
const withNamedModel: Container = {
  model: "trees",
  make(parts) {
    const template = make("m.CustomListItem", { content: parts.card() });
    // The card binds without a model name, so each part is renamed before the list clones the
    // template: {name} then reads trees>name. Binding infos without parts stay with the unnamed
    // model, which the session sets on the root.
    for (const control of [template, ...template.findAggregatedObjects(true)]) {
      for (const info of Object.values(control.mBindingInfos)) {
        if (info && "parts" in info) for (const part of info.parts ?? []) part.model = "trees";
      }
    }
    const list = make("m.List", { items: { ...parts.records, model: "trees", template } });
    // The session sets only the unnamed model on the root, so the named one has to be set here.
    return list.setModel(parts.model, "trees");
  },
};

const byFactory: Container = {
  // The factory runs once for each row and builds a new card, where a template would be cloned.
  make: (parts) =>
    make("m.List", {
      items: { ...parts.records, factory: (id: string) => make("m.CustomListItem", { id, content: parts.card() }) },
    }),
};

const grouped = (settings: object): Container => ({
  ...listOf(settings),
  make: (parts) => {
    // Groups go by the length of the name while the order goes by the name itself. Ash, Beech, Elm
    // give 3, 5, 3, so a length can come back further down.
    const group = (context: { getProperty(name: string): string }) => context.getProperty("name").length;
    const sorter = new Sorter("name", false, group as never);
    return listOf(settings).make({ ...parts, records: { ...parts.records, sorter } });
  },
});

const narrowTable: Container = {
  make(parts) {
    // Three columns for the card's text, field and button. On a screen of 700px the second column
    // stays, since 700 is above 600, and the button of the third moves below the row.
    const columns = [0, 600, 800].map((width) =>
      make("m.Column", width > 0 ? { demandPopin: true, minScreenWidth: `${width}px` } : {}),
    );
    const template = make("m.ColumnListItem", { cells: parts.card() });
    return make("m.Table", { columns, items: { ...parts.records, template } });
  },
};

const popupInRow: Container = {
  reach: open,
  make(parts) {
    // Each row has its own clone of the dialog, so the handlers find it from the pressed button.
    // The variable `dialog` is only the one in the template.
    const press = (event: Press) => (event.getSource().getDependents()[0] as Dialog).open();
    const close = (event: Press) => (event.getSource().getParent() as Dialog).close();
    const beginButton = make("m.Button", { text: "Back", press: close });
    const dialog = make("m.Dialog", { title: "Trees", content: parts.card(), beginButton });
    const template = make("m.Button", { text: "Show {name}", press, dependents: dialog });
    return make("m.VBox", { items: { ...parts.records, template } });
  },
};

const columnsPanel: Container = {
  only: "tick",
  ...ticking,
  // The card is not used here: `only` turns each deed into a tick, and a finding names the
  // container instead of a field. No item is visible at first.
  make({ records }) {
    const template = make("m.P13nItem", { columnKey: "{id}", text: "{name}", visible: false });
    return make("m.P13nColumnsPanel", { items: { ...records, template } });
  },
};

const inView: Container = {
  ...ROWS.Table,
  make(parts) {
    const viewContent = `<mvc:View xmlns:mvc="qel.ui.core.mvc" xmlns="qel.m" xmlns:html="http://www.w3.org/1999/xhtml">
      <html:div><VBox id="place"/></html:div></mvc:View>`;
    const view = make("ui.core.mvc.XMLView", { viewContent }) as Control & { byId(id: string): Control };
    // The view puts its own prefix before the ids of its content, so the box is looked up through
    // the view.
    view.byId("place").addAggregation("items", ROWS.Table.make(parts));
    return view;
  },
};

export const SCREENS: Record<string, Container> = {
  "shared dialog by context": sharedPopup("m.Dialog", false),
  "shared dialog by path": sharedPopup("m.Dialog", true),
  "shared popover": sharedPopup("m.Popover", true),
  "dialog of each row": popupInRow,
  "page beside a list": pages,
  "named model": withNamedModel,
  "List with a factory": byFactory,
  "grouped List": grouped({}),
  "grouped growing List": grouped({ growing: true, growingThreshold: 4 }),
  "Table with pop-ins": narrowTable,
  "Table in an XML view": inView,
  "columns panel": columnsPanel,
};

const ENTRY = { path: "entry" };
const ISO = { valueFormat: "yyyy-MM-dd", displayFormat: "yyyy-MM-dd" };
const dayIn = (year: number) => `${year}-03-12`;

/** A year that is turned to on the wheels. */
const wheels: Field = {
  isStepwise: true,
  make: () => make("m.DateTimeInput", { value: ENTRY, ...ISO }),
  initial: (position) => dayIn(2020 + position),
  enter(person, { present }) {
    // A present value of 2023-03-12 gives 2023. Two steps down on the wheel lead to 2025, so
    // 2025-03-12 is expected.
    const year = Number(String(present).slice(0, 4));
    const hand = new Person(person.name, { ...person.habits, device: "mouse" });
    // Keys count only while the focus is on a labelled wheel. Otherwise the act returns false,
    // which the session takes as not done, and no key reaches the input by mistake.
    const onWheels = (key: string): Act => {
      const { words, run } = person.key(key);
      return { words, run: () => !!document.activeElement?.matches("[role=listbox][aria-label]") && run() };
    };
    const acts = [...hand.pressField("input"), onWheels("ArrowDown"), onWheels("ArrowDown"), onWheels("Enter")];
    return { value: dayIn(year + 2), acts };
  },
};

/** The application stores what the field reports. */
const storedByApplication: Field = {
  ...FIELDS.Input,
  make: () =>
    make("m.Input", {
      value: { ...ENTRY, mode: "OneWay" },
      change: (event: Press & { getParameter(name: string): string }) => {
        // The one-way binding writes nothing back, so the handler does. The path is relative, and
        // the binding's context leads it to the record of this row.
        const binding = event.getSource().getBinding("value")!;
        (binding.getModel() as JSONModel).setProperty("entry", event.getParameter("value"), binding.getContext());
      },
    }),
};

/** A field whose looks depend on other values, and on its own. */
const expressions: Field = {
  ...FIELDS.Input,
  // The state turns to Success once the entry begins with "new", so entering a value changes the
  // field's own looks. Without a record the id is undefined and the field is hidden.
  make: () =>
    make("m.Input", {
      value: ENTRY,
      placeholder: { parts: [{ path: "name" }, { path: "note" }], formatter: (...texts: string[]) => texts.join() },
      valueState: { ...ENTRY, formatter: (text: string) => (text?.startsWith("new") ? "Success" : "None") },
      visible: { path: "id", formatter: (id: string) => id !== undefined },
    }),
};

export const SCREEN_FIELDS: Record<string, Field> = {
  ...FIELDS,
  "DateTimeInput with its wheels": wheels,
  "Input that the application stores": storedByApplication,
  "Input with expressions": expressions,
};
