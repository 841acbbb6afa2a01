// What a person's fields stand in: every kind of container whose children can be bound to the records.

import type Control from "../../src/core/Control";
import type ListBase from "../../src/m/list/ListBase";
import type Model from "../../src/model/Model";
import { make } from "./make";
import { type Act, byText, type Person } from "./person";

/** What a container is made of. */
export interface Parts {
  /** Makes a record's name, its field and its button. */
  card(): Control[];
  /** The binding of the children, without their template. */
  records: object;
  /** Notes the control on which a press has acted. */
  report(pressed: Control): void;
  model: Model;
}

export interface Container {
  make(parts: Parts): Control;
  /** What leads to a record that is not to be seen at once. */
  reach?(person: Person): Act[];
  /** What can be pressed of a record, besides its button. */
  press?(person: Person): Act[];
  /** Ticks a record. */
  tick?(person: Person): Act[];
  /** The container is a popup itself. */
  isPopup?: boolean;
  /** It shows one record at a time, so that a text which that cannot hold goes with it. */
  isSingle?: boolean;
  /** It shows a page of the records. A row on which nobody has begun to work may leave that. */
  isPaged?: boolean;
  /** A press on a row begins with a swipe, and what that brings in may go at any rendering. */
  isSwiped?: boolean;
  /** What is pressed is selected in a list at first, whose selection goes with its model. */
  isSelected?: boolean;
  /** The name of the model to which its records are bound. */
  model?: string;
  /** Its records have neither fields nor buttons, and this is all that can be done with them. */
  only?: "pressRow" | "tick";
}

export const row = ({ card }: Parts) => make("m.HBox", { items: card() });

export const boxOf = (className: string, aggregation: string, settings: object = {}): Container => ({
  make: (parts) => make(className, { ...settings, [aggregation]: { ...parts.records, template: row(parts) } }),
});

const pressName = (person: Person) => person.press(() => person.find(byText(person.name)), person.name, 0.5, "Enter");

const pressDelete = (person: Person) => person.pressInRow("[id$=-imgDel]", `Delete of ${person.name}`, "Delete");

interface ItemEvent {
  getParameter(name: "listItem"): Control;
}

/** Lists that report a press on a row, or on its delete button. */
const pressable = ({ report }: Parts) => ({
  itemPress: (event: ItemEvent) => {
    const item = event.getParameter("listItem");
    // The row by which a list grows is pressed, too.
    if (!item.getId().endsWith("-trigger")) report(item);
  },
  delete: (event: ItemEvent) => report(event.getParameter("listItem")),
});

const paging: Pick<Container, "isPaged" | "reach"> = {
  isPaged: true,
  reach: (person) => [person.showMore(), person.showMore()],
};

export const listOf = (settings: object, press = pressName): Container => ({
  press,
  ...("growing" in settings && paging),
  make(parts) {
    const template = make("m.CustomListItem", { type: "Active", content: parts.card() });
    return make("m.List", { ...settings, ...pressable(parts), items: { ...parts.records, template } });
  },
});

const tableOf = (settings: object, press = pressName): Container => ({
  press,
  ...("growing" in settings && paging),
  make(parts) {
    const columns = [0, 1, 2].map(() => make("m.Column"));
    const template = make("m.ColumnListItem", { type: "Active", cells: parts.card() });
    return make("m.Table", { ...settings, ...pressable(parts), columns, items: { ...parts.records, template } });
  },
});

export const ticking: Pick<Container, "tick"> = {
  tick: (person) => person.pressInRow("[role=checkbox]", `the tick of ${person.name}`, " "),
};

const GROWING = { growing: true, growingThreshold: 4 };
const DELETE = { mode: "Delete" };
const TICKS = { mode: "MultiSelect" };

export const ROWS: Record<string, Container> = {
  List: listOf({}),
  "growing List": listOf(GROWING),
  "List with Delete": listOf(DELETE, pressDelete),
  "growing List with Delete": listOf({ ...GROWING, ...DELETE }, pressDelete),
  Table: tableOf({}),
  "growing Table": tableOf(GROWING),
  "List with ticks": { ...listOf(TICKS), ...ticking },
  "growing List with ticks": { ...listOf({ ...GROWING, ...TICKS }), ...ticking },
  "Table with ticks": { ...tableOf(TICKS), ...ticking },
  "growing Table with ticks": { ...tableOf({ ...GROWING, ...TICKS }), ...ticking },
};

/** A swipe over a row brings in a button that acts on that row. */
const swiped = (settings: object): Container => ({
  ...listOf(settings),
  isSwiped: true,
  press: (person) => [...person.swipe(), ...person.pressAlone("Remove")],
  make(parts) {
    const press = () => {
      parts.report(list.getSwipedItem()!);
      list.close();
    };
    const swipeContent = make("m.Button", { text: "Remove", press });
    const list = listOf({ ...settings, swipeContent }).make(parts) as ListBase;
    return list;
  },
});

export const SWIPED: Record<string, Container> = {
  "List with a swipe": swiped({}),
  "growing List with a swipe": swiped(GROWING),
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

export const popupOf = (className: string): Container => ({
  ...boxOf(className, "content", { title: "Trees" }),
  isPopup: true,
});

const tabs: Container = {
  make: ({ card, records }) =>
    make("m.IconTabBar", {
      expandable: false,
      items: { ...records, template: make("m.IconTabFilter", { key: "{id}", text: "Tab of {name}", content: card() }) },
    }),
  reach: (person) => person.pressAlone(`Tab of ${person.name}`),
};

const carousel: Container = {
  make: (parts) => make("m.Carousel", { height: "10rem", pages: { ...parts.records, template: row(parts) } }),
  reach: (person) => [person.turnPages()],
};

export const PAGES: Record<string, Container> = {
  IconTabBar: tabs,
  Carousel: carousel,
  Toolbar: boxOf("m.Toolbar", "content"),
  Splitter: boxOf("ui.layout.Splitter", "contentAreas", { height: "10rem" }),
  Dialog: popupOf("m.Dialog"),
  Popover: popupOf("m.Popover"),
};

export const formOf = (layout: string): Container => ({
  make({ card, records }) {
    const [name, ...fields] = card();
    name.destroy();
    const template = make("ui.layout.form.FormElement", { label: "{name}", fields });
    const formContainers = make("ui.layout.form.FormContainer", { formElements: { ...records, template } });
    return make("ui.layout.form.Form", { editable: true, layout: make(`ui.layout.form.${layout}`), formContainers });
  },
});

export const FORMS: Record<string, Container> = {
  SimpleForm: {
    make(parts) {
      // A phone would otherwise put three records into a line, where little is left of each.
      const layoutData = make("ui.layout.ResponsiveFlowLayoutData", { minWidth: 300 });
      const template = make("m.HBox", { items: parts.card(), layoutData });
      return make("ui.layout.form.SimpleForm", { editable: true, content: { ...parts.records, template } });
    },
  },
  "form, ResponsiveLayout": formOf("ResponsiveLayout"),
  "form, ResponsiveGridLayout": formOf("ResponsiveGridLayout"),
  "form, GridLayout": formOf("GridLayout"),
};

/** A record has a part of the form to itself. */
export const formContainers: Container = {
  make({ card, records }) {
    const [name, ...fields] = card();
    name.destroy();
    const template = make("ui.layout.form.FormContainer", {
      title: "Record",
      formElements: make("ui.layout.form.FormElement", { label: "{name}", fields }),
    });
    const layout = make("ui.layout.form.ResponsiveGridLayout");
    return make("ui.layout.form.Form", { editable: true, layout, formContainers: { ...records, template } });
  },
};
