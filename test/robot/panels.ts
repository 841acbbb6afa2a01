// Panels in which a person says by which columns a table is sorted, and which rows it shows.

import type Control from "../../src/core/Control";
import type FacetFilterList from "../../src/m/facetFilter/FacetFilterList";
import type P13nFilterPanel from "../../src/m/p13n/P13nFilterPanel";
import type P13nSortPanel from "../../src/m/p13n/P13nSortPanel";
import { inPage } from "./commands";
import type { Container } from "./containers";
import { make } from "./make";
import { type Act, bySelector, type Person } from "./person";

/**
 * Typed by the person and compared in the filter panel's handler, so both have to use this
 * constant.
 */
const TYPED = "new";

/**
 * Returns a function, because the search has to run when the person acts: the node may not exist
 * yet when the acts are listed. It gives undefined if no match is visible.
 */
const firstOf = (selector: string) => () => bySelector(selector)(document.body).at(0);

const column = firstOf("[role=combobox]");

/**
 * Works because the records themselves serve as the columns: the entry to press in the opened list
 * bears the record's name. A pointer is used even if the person's device is the keys.
 */
export const chooseColumn = (person: Person): Act[] => [
  ...person.withPointer().press(column, "the column"),
  ...person.pressChoice(person.name),
];

/**
 * The id of a record becomes the column key, by which the handlers find the item again.
 */
export const columns = { className: "m.P13nItem", settings: { columnKey: "{id}", text: "{name}" } };

interface Changed {
  getParameter(name: "sortItemData"): { getColumnKey(): string };
  getParameter(name: "filterItemData"): { columnKey: string; value1: unknown };
}

/** The application takes note of each condition, and makes room for the next one. */
const sorting: Container = {
  ...inPage(({ records, report }) => {
    // The event tells only a key, so the item is looked up among the panel's items and reported if
    // found. The handler may refer to the panel before its declaration, since it runs only once
    // the panel exists.
    const note = (changed: Changed) => {
      const key = changed.getParameter("sortItemData").getColumnKey();
      const item = panel.getItems().find((each) => each.getColumnKey() === key);
      if (item) report(item as object as Control);
      // The microtask waits until the running code has ended, so the condition is not removed
      // while the panel is still handling it.
      queueMicrotask(() => panel.removeAllSortItems());
    };
    const items = { ...records, template: make(columns.className, columns.settings) };
    // A choice may arrive as a new condition or as a change of one, and both count alike.
    const panel = make("m.P13nSortPanel", { items, addSortItem: note, updateSortItem: note }) as P13nSortPanel;
    return panel;
  }),
  press: chooseColumn,
};

const filtering: Container = {
  ...inPage(({ records, report }) => {
    const note = (changed: Changed) => {
      const { columnKey, value1 } = changed.getParameter("filterItemData");
      const item = panel.getItems().find((each) => each.getColumnKey() === columnKey);
      // A chosen column alone is not enough: the item is reported only once the condition carries
      // the typed text.
      if (item && value1 === TYPED) report(item as object as Control);
      queueMicrotask(() => panel.removeAllFilterItems());
    };
    const items = { ...records, template: make(columns.className, columns.settings) };
    const panel = make("m.P13nFilterPanel", { items, addFilterItem: note, updateFilterItem: note }) as P13nFilterPanel;
    return panel;
  }),
  // The order matters: the column is chosen and seen to be chosen before the value is typed, and
  // Tab then leaves the field. The check in between returns false, as an act does that cannot be
  // done, if the label shows another name.
  press: (person) => [
    ...chooseColumn(person),
    { words: `sees ${person.name} chosen`, run: () => column()?.querySelector("label")?.textContent === person.name },
    ...person.withPointer().press(firstOf("input[type=text]"), "the value"),
    ...person.type(TYPED),
    person.key("Tab"),
  ],
};

/** A facet of which one value can be chosen. Its list closes by a press beside it. */
const facet: Container = {
  ...inPage(({ records, report }) => {
    const template = make("m.FacetFilterItem", { key: "{id}", text: "{name}" });
    // The selection has to be read before it is cleared. Clearing it lets the next visit start
    // with nothing chosen.
    const listClose = () => {
      for (const item of list.getItems()) if (item.getSelected()) report(item);
      list.removeSelectedKeys();
    };
    const items = { ...records, template };
    const list = make("m.FacetFilterList", { title: "Facet", multiSelect: false, items, listClose }) as FacetFilterList;
    return make("m.FacetFilter", { lists: list });
  }),
  // The button is found by a title that starts with the list's own title, "Facet". The last press,
  // on the text "Trees", is the one beside the list that closes it, and only then is the choice
  // reported.
  press: (person) => [
    ...person.withPointer().press(firstOf("button[title^=Facet]"), "the facet"),
    ...person.pressChoice(person.name),
    ...person.pressAlone("Trees"),
  ],
};

export const PANELS: Record<string, Container> = {
  P13nSortPanel: sorting,
  P13nFilterPanel: filtering,
  FacetFilter: facet,
};
