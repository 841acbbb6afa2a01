// The dialog's lists. An entry holds what it stands for as the custom data "item"; a "None" entry holds nothing.

import { showsItem } from "../../base/managed/atWork";
import { ListMode, ListType } from "../enums";
import type ListItemBase from "../list/items/ListItemBase";
import StandardListItem from "../list/items/StandardListItem";
import List from "../list/List";
import { libraryText } from "../shared/texts";
import type ViewSettingsFilterItem from "./ViewSettingsFilterItem";
import { successorOf } from "./refills";
import ViewSettingsItem from "./ViewSettingsItem";

/** Sets a list apart from the one below it. */
export const UPPER_LIST_CLASS = "qelMVSDUpperList";

/** An item, an order (true for descending), or none. */
export type Choice = ViewSettingsItem | boolean | null | undefined;

export function itemOf(entry: ListItemBase): ViewSettingsItem | undefined {
  const item = entry.data("item");
  return item instanceof ViewSettingsItem ? item : undefined;
}

export function createEntry(item: ViewSettingsItem): StandardListItem {
  return showItem(new StandardListItem({ type: ListType.Active, selected: item.getSelected() }), item);
}

function showItem(entry: StandardListItem, item: ViewSettingsItem): StandardListItem {
  showsItem(entry, item);
  return entry.setTitle(item.getText()).data("item", item);
}

/**
 * Gives a list one entry for each item, ahead of its "None". An item or its successor keeps its entry, and so the focus
 * or the press that is on it.
 */
export function showItems(list: List, items: ViewSettingsItem[], create = createEntry): void {
  const former = (list.getItems() as StandardListItem[]).filter(itemOf);
  const entries = new Map(former.map((entry) => [successorOf(itemOf(entry), items), entry]));
  const kept = items.map((item) => entries.get(item));
  for (const entry of former) if (!kept.includes(entry)) entry.destroy();
  items.forEach((item, index) => {
    const entry = kept[index];
    if (!entry) list.insertItem(create(item), index);
    else if (list.indexOfItem(showItem(entry, item)) !== index) list.insertItem(list.removeItem(entry), index);
  });
}

const modeFor = (filter: ViewSettingsFilterItem) =>
  filter.getMultiSelect() ? ListMode.MultiSelect : ListMode.SingleSelectLeft;

/** Brings a detail list in line with a filter, in place. */
export function showValues(list: List, filter: ViewSettingsFilterItem): void {
  showItems(list.setMode(modeFor(filter)), filter.getItems());
  for (const entry of list.getItems()) entry.setSelected(itemOf(entry)?.getSelected());
}

export function createNoneEntry(type?: ListType): StandardListItem {
  return new StandardListItem().setType(type).setTitle(libraryText("VIEWSETTINGS_NONE_ITEM"));
}

function createSingleList(id: string, onSelect: (entry: ListItemBase) => void): List {
  return new List(id, {
    mode: ListMode.SingleSelectLeft,
    includeItemInSelection: true,
    selectionChange: (event) => onSelect(event.getParameter("listItem")),
  });
}

export function createChoiceList(id: string, onChoose: (item: ViewSettingsItem | undefined) => void): List {
  return createSingleList(id, (entry) => onChoose(itemOf(entry)));
}

export function createOrderList(id: string, onChoose: (descending: boolean) => void): List {
  const createOrder = (textKey: string, descending: boolean) =>
    new StandardListItem({ selected: !descending }).setTitle(libraryText(textKey)).data("item", descending);
  return createSingleList(id, (entry) => onChoose(entry.data("item") === true))
    .addItem(createOrder("VIEWSETTINGS_ASCENDING_ITEM", false))
    .addItem(createOrder("VIEWSETTINGS_DESCENDING_ITEM", true))
    .addStyleClass(UPPER_LIST_CLASS);
}

/**
 * Lists the values of a filter, which follow the user's choices. `beginChoice` runs first each time, and returns the present
 * values, since a binding may just have made them anew.
 */
export function createDetailList(filter: ViewSettingsFilterItem, beginChoice: () => ViewSettingsItem[]): List {
  return new List({
    mode: modeFor(filter),
    includeItemInSelection: true,
    items: filter.getItems().map(createEntry),
    selectionChange: (event) => {
      const values = beginChoice();
      const list = event.getSource();
      const changed = event.getParameter("listItems") ?? [event.getParameter("listItem")];
      const entries = list.getMode() === ListMode.MultiSelect ? changed : list.getItems();
      for (const entry of entries) successorOf(itemOf(entry), values)?.setSelected(entry.getSelected());
    },
  });
}

/** Selects the entry for a choice, or else "None", and tells whether the list has either. */
export function showChoice(list: List, choice: Choice): boolean {
  list.removeSelections();
  const entry = list
    .getItems()
    .find((candidate) => candidate.data("item") == null || candidate.data("item") === choice);
  if (entry) list.setSelectedItem(entry, choice instanceof ViewSettingsItem ? choice.getSelected() : true);
  return entry !== undefined;
}
