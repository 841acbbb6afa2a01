// What the typing sweep types into, and where.

import type Control from "../../src/core/Control";
import type Dialog from "../../src/m/dialog/Dialog";
import type NavContainer from "../../src/m/navigation/NavContainer";
import type ObjectHeader from "../../src/m/objectHeader/ObjectHeader";
import type SimpleForm from "../../src/layout/form/simple/SimpleForm";
import { next } from "../support/events";
import type { Frame } from "../support/frame";

/** Makes an object in a frame, from its class's name without the leading "qel.". */
export type Make = <Made = Control>(className: string, settings?: object) => Made;

/**
 * Takes the classes from the frame's own module system, so "m.Input" is looked up there as
 * "qel/m/Input". The type `Made` is the caller's claim and is not checked.
 */
export function makerFor({ kit }: Frame): Make {
  return <Made>(className: string, settings?: object) => {
    const Class = kit._requirePath(`qel/${className.replaceAll(".", "/")}`) as new (settings?: object) => Made;
    return new Class(settings);
  };
}

/** What surrounds a field. */
export interface Host {
  /**
   * The outermost control. The sweep places it, renders it at once as a disturbance, and destroys
   * it at the end, so everything else should hang below it.
   */
  root: Control;
  /** What an application might do to it, by name, beyond invalidating. */
  changes?: Record<string, () => unknown>;
  /**
   * Called after the root has been placed and rendered, and before the field gets the focus.
   */
  open?(): Promise<unknown>;
  isOpen?(): boolean;
}

/** All that a field holds in the course of the sweep. */
const TEXTS = Array.from({ length: 10 }, (_, length) => `${"123456789".slice(0, length)}0`);

/**
 * Each value holds the arguments for `make`. The items of the MultiComboBox run from "0", "10" and
 * "120" to "1234567890", which is enough for eight disturbances after the first "1". More of them
 * would need longer texts.
 */
export const FIELDS: Record<string, [className: string, settings?: object]> = {
  ...Object.fromEntries(
    ["Text", "Number", "Email", "Tel", "Url", "Password"].flatMap((type) => [
      [`${type} input`, ["m.Input", { type }]],
      [`live ${type} input`, ["m.Input", { type, valueLiveUpdate: true }]],
    ]),
  ),
  ...Object.fromEntries(
    ["TextArea", "SearchField", "MultiInput", "ComboBox", "DatePicker", "DateRangeSelection", "FeedInput"].map(
      (name) => [name, [`m.${name}`]],
    ),
  ),
  // It refuses a text with which none of its items begins.
  MultiComboBox: ["m.MultiComboBox", { items: TEXTS.map((text) => ({ text })) }],
  "search field without selectOnFocus": ["m.SearchField", { selectOnFocus: false }],
};

type HostOf = (field: Control, make: Make, frame: Frame) => Host;

/** The field inside the first class, inside the second, and so on. Each step names a class and its aggregation. */
function nested(...steps: [className: string, aggregation: string, settings?: object][]): HostOf {
  // Builds from the inside out, as each step wraps the result of the one before. For "app", the
  // field goes into a Page, the page into an App, and the app into a Shell, which becomes the
  // root.
  return (field, make) => ({
    root: steps.reduce((child, [className, name, settings]) => make(className, { ...settings, [name]: child }), field),
  });
}

function inPopup(className: string): HostOf {
  return (field, make) => {
    const popup = make<Dialog & { openBy?(opener: Control): void }>(className, {
      content: [make("m.Button", { text: "First" }), field],
    });
    // As a dependent of the button, the popup is destroyed with it, and the climb from the field
    // through its parents reaches the button too.
    const root = make("m.Button", { text: "Open", dependents: popup });
    return {
      root,
      changes: { "a new title": () => popup.setTitle("New"), "more content": () => popup.addContent(make("m.Text")) },
      async open() {
        // Listens before opening, so that the event is caught even if it fires at once.
        const opened = next(popup, "afterOpen");
        // A popup with `openBy` needs a control to open at, which is the button; a dialog opens
        // without one.
        if (popup.openBy) popup.openBy(root);
        else popup.open();
        await opened;
      },
      isOpen: () => popup.isOpen(),
    };
  };
}

function inSimpleForm(layout: string): HostOf {
  return (field, make) => {
    const [title, label] = [make("ui.core.Title", { text: "Title" }), make("m.Label", { text: "Name" })];
    const [before, after] = [make("m.Input"), make("m.Input")];
    // A flat list, in which a label or a title starts a new group for the fields behind it.
    const content = [make("m.Label", { text: "First" }), before, label, field, after];
    const root = make<SimpleForm>("ui.layout.form.SimpleForm", { layout, editable: true, content });
    // The order matters, as each change works on what the former left. Once `after` is gone, the
    // title goes to index 2, before the label, and is taken out again. Without its label, the
    // field falls to "First" as [First, before, field]. The label then returns to index 2, right
    // before the field.
    const changes = {
      "hiding a field": () => after.setVisible(false),
      "destroying a field": () => after.destroy(),
      "a new title": () => root.insertContent(title, 2),
      "removing the title": () => root.removeContent(title),
      "removing the label": () => root.removeContent(label),
      "a new label": () => root.insertContent(label, 2),
      "another layout": () => root.setLayout(layout === "GridLayout" ? "ResponsiveLayout" : "GridLayout"),
    };
    return { root, changes };
  };
}

function inForm(layout: string): HostOf {
  return (field, make) => {
    // Here the structure is spelled out, and the layout is an object and not a name as in a
    // SimpleForm.
    const formElements = make("ui.layout.form.FormElement", { label: "Name", fields: field });
    const formContainers = make("ui.layout.form.FormContainer", { title: "Title", formElements });
    return { root: make("ui.layout.form.Form", { layout: make(`ui.layout.form.${layout}`), formContainers }) };
  };
}

function inGrowingList(className: string): HostOf {
  return (field, make, { load }) => {
    const isTable = className === "m.Table";
    // Only a table gets a column; spreading `false` adds nothing to the settings of a list.
    const root = make(className, { growing: true, ...(isTable && { columns: make("m.Column") }) });
    const model = new (load("qel/ui/model/json/JSONModel"))({ rows: [{ name: "a" }, { name: "b" }] });
    root.setModel(model).bindAggregation("items", {
      path: "/rows",
      factory: () => {
        // The field goes into the first entry made, and has a parent from then on. Later entries
        // get a text, as one control cannot be in two places.
        const content = field.getParent() ? make("m.Text", { text: "{name}" }) : field;
        return isTable ? make("m.ColumnListItem", { cells: content }) : make("m.CustomListItem", { content });
      },
    });
    // The rows have the indexes 0 and 1, so writing to index 2 appends an entry while the field is
    // in use.
    return { root, changes: { "a new entry": () => model.setProperty("/rows/2", { name: "c" }) } };
  };
}

const inObjectHeader: HostOf = (field, make) => {
  // The field sits in a tab of the bar that the header shows, so a change to the header may render
  // far more than its own text.
  const items = make("m.IconTabFilter", { text: "Tab", content: field });
  const headerContainer = make("m.IconTabBar", { items });
  const root = make<ObjectHeader>("m.ObjectHeader", { title: "Title", responsive: true, headerContainer });
  return { root, changes: { "a new number": () => root.setNumber("7") } };
};

const inXmlView: HostOf = (field, make) => {
  const viewContent = '<mvc:View xmlns:mvc="qel.ui.core.mvc" xmlns="qel.m"><Panel/></mvc:View>';
  const view = make("ui.core.mvc.XMLView", { viewContent });
  // The view's only content is the Panel from the XML, which receives the field. The view must
  // have built its content by the time the constructor returns.
  view.getAggregation<Control[]>("content", [])[0].addAggregation("content", field);
  return { root: make("m.Panel", { content: view }) };
};

const inShell: HostOf = (field, make) => {
  const layout = make("ui.layout.VerticalLayout", { content: field });
  const root = make("ui.unified.Shell", { content: layout, showPane: true });
  // The second change takes the field out of the layout and into another aggregation of the same
  // shell.
  const changes = {
    "more content": () => root.addAggregation("content", make("m.Text")),
    "a move to the header": () => root.setAggregation("search", field),
  };
  return { root, changes };
};

const inNavContainer: HostOf = (field, make) => {
  const page = make("m.Page", { content: field });
  // The first container starts with the page, the second empty. The change moves the whole page,
  // so the field changes its place without changing its parent.
  const [from, to] = [page, []].map((pages) => make<NavContainer>("m.NavContainer", { pages, height: "10rem" }));
  return { root: make("m.Panel", { content: [from, to] }), changes: { "a move of its page": () => to.addPage(page) } };
};

/**
 * The label keeps apart entries made from the same names. Both kinds of form use `LAYOUTS`, and
 * without "simple form, " and "form, " the later ones would overwrite the earlier when spread into
 * one object.
 */
const each = (names: string[], hostOf: (name: string) => HostOf, label = "") =>
  Object.fromEntries(names.map((name) => [label + name, hostOf(name)]));

const LAYOUTS = ["ResponsiveLayout", "ResponsiveGridLayout", "GridLayout"];

/**
 * The keys name the faults in the report, and are also those looked up among the exceptions for a
 * phone. Steps of `nested` are listed with the innermost container first.
 */
export const CONTAINERS: Record<string, HostOf> = {
  ...each(["m.Page", "m.Panel", "m.ScrollContainer", "m.Toolbar", "m.OverflowToolbar", "m.IconTabBar"], (name) =>
    nested([name, "content"]),
  ),
  ...each(["Grid", "HorizontalLayout", "VerticalLayout", "ResponsiveFlowLayout"], (name) =>
    nested([`ui.layout.${name}`, "content"]),
  ),
  ...each(["m.Dialog", "m.Popover", "m.ResponsivePopover"], inPopup),
  ...each(LAYOUTS, inSimpleForm, "simple form, "),
  ...each(LAYOUTS, inForm, "form, "),
  ...each(["m.List", "m.Table"], inGrowingList, "growing "),
  bar: nested(["m.Bar", "contentMiddle"], ["m.Page", "subHeader"]),
  "flex box": nested(["m.VBox", "items"]),
  "fix flex": nested(["ui.layout.FixFlex", "flexContent"]),
  splitter: nested(["ui.layout.Splitter", "contentAreas"]),
  carousel: nested(["m.Page", "content"], ["m.Carousel", "pages"]),
  app: nested(["m.Page", "content"], ["m.App", "pages"], ["m.Shell", "app"]),
  "split container": nested(["m.Page", "content"], ["m.SplitContainer", "detailPages"]),
  tab: nested(["m.IconTabFilter", "content", { text: "Tab" }], ["m.IconTabBar", "items"]),
  tile: nested(["m.CustomTile", "content"], ["m.TileContainer", "tiles"]),
  "list row": nested(["m.InputListItem", "content"], ["m.List", "items"]),
  "list header": nested(["m.Toolbar", "content"], ["m.List", "headerToolbar"]),
  "content switcher": nested(["ui.unified.ContentSwitcher", "content1"]),
  "unified split container": nested(["ui.unified.SplitContainer", "content"]),
  "table pop-in": (field, make) => {
    // No ordinary window is 5000px wide, so the second column moves into the pop-in. The field is
    // the second cell and goes there with it.
    const columns = [make("m.Column"), make("m.Column", { demandPopin: true, minScreenWidth: "5000px" })];
    const items = make("m.ColumnListItem", { cells: [make("m.Text"), field] });
    return { root: make("m.Table", { columns, items }) };
  },
  "object header": inObjectHeader,
  "XML view": inXmlView,
  "navigation container": inNavContainer,
  shell: inShell,
};
