// What a person's fields stand in: every kind of container whose children can be bound to the records.

import type Control from "../../src/core/Control";
import { make } from "./make";
import { type Act, bySelector, byText, type Person } from "./person";

/** What a container is made of. */
export interface Parts {
  /** Makes a record's name, its field and its button. */
  card(): Control[];
  /** The binding of the children, without their template. */
  records: object;
  /** Notes the control on which a press has acted. */
  report(pressed: Control): void;
}

export interface Container {
  make(parts: Parts): Control;
  /** What leads to a record that is not to be seen at once. */
  reach?(person: Person): Act[];
  /** What can be pressed of a record, besides its button. */
  press?(person: Person): Act[];
  /** The class of a popup that the container is. */
  isPopup?: boolean;
}

const row = ({ card }: Parts) => make("m.HBox", { items: card() });

const boxOf = (className: string, aggregation: string, settings: object = {}): Container => ({
  make: (parts) => make(className, { ...settings, [aggregation]: { ...parts.records, template: row(parts) } }),
});

const pressName = (person: Person) => person.press(() => person.find(byText(person.name)), person.name, 0.5, "Enter");

function pressDelete(person: Person): Act[] {
  const isKey = person.habits.device === "keys";
  const find = isKey ? byText(person.name) : bySelector("li [aria-label=sys-cancel]");
  return person.press(() => person.find(find), `Delete of ${person.name}`, 0.5, "Delete");
}

interface ItemEvent {
  getParameter(name: "listItem"): Control;
}

/** Lists that report a press on a row, or on its delete button. */
const pressable = ({ report }: Parts) => ({
  itemPress: (event: ItemEvent) => report(event.getParameter("listItem")),
  delete: (event: ItemEvent) => report(event.getParameter("listItem")),
});

const listOf = (settings: object, press = pressName): Container => ({
  press,
  make(parts) {
    const template = make("m.CustomListItem", { type: "Active", content: parts.card() });
    return make("m.List", { ...settings, ...pressable(parts), items: { ...parts.records, template } });
  },
});

const tableOf = (settings: object, press = pressName): Container => ({
  press,
  make(parts) {
    const columns = [0, 1, 2].map(() => make("m.Column"));
    const template = make("m.ColumnListItem", { type: "Active", cells: parts.card() });
    return make("m.Table", { ...settings, ...pressable(parts), columns, items: { ...parts.records, template } });
  },
});

const GROWING = { growing: true, growingThreshold: 4 };
const DELETE = { mode: "Delete" };

export const ROWS: Record<string, Container> = {
  List: listOf({}),
  "growing List": listOf(GROWING),
  "List with Delete": listOf(DELETE, pressDelete),
  "growing List with Delete": listOf({ ...GROWING, ...DELETE }, pressDelete),
  Table: tableOf({}),
  "growing Table": tableOf(GROWING),
};

export const BOXES: Record<string, Container> = {
  VBox: boxOf("m.VBox", "items"),
  Panel: boxOf("m.Panel", "content"),
  VerticalLayout: boxOf("ui.layout.VerticalLayout", "content"),
  HorizontalLayout: boxOf("ui.layout.HorizontalLayout", "content"),
  Grid: boxOf("ui.layout.Grid", "content"),
  ResponsiveFlowLayout: boxOf("ui.layout.ResponsiveFlowLayout", "content"),
  FixFlex: boxOf("ui.layout.FixFlex", "fixContent", { minFlexSize: -1 }),
  ScrollContainer: boxOf("m.ScrollContainer", "content", { height: "10rem", vertical: true }),
  Page: {
    make(parts) {
      const pages = make("m.Page", { content: { ...parts.records, template: row(parts) } });
      return make("m.NavContainer", { height: "20rem", pages });
    },
  },
};

const formOf = (layout: string): Container => ({
  make({ card, records }) {
    const [name, ...fields] = card();
    name.destroy();
    const template = make("ui.layout.form.FormElement", { label: "{name}", fields });
    const formContainers = make("ui.layout.form.FormContainer", { formElements: { ...records, template } });
    return make("ui.layout.form.Form", { editable: true, layout: make(`ui.layout.form.${layout}`), formContainers });
  },
});

export const FORMS: Record<string, Container> = {
  "form, ResponsiveLayout": formOf("ResponsiveLayout"),
  "form, ResponsiveGridLayout": formOf("ResponsiveGridLayout"),
  "form, GridLayout": formOf("GridLayout"),
};
