// Makes the lists of the main page, and keeps their entries true to the dialog's items.

import { destroyWith } from "../../base/managed/destroy";
import { ListType } from "../enums";
import List from "../list/List";
import * as lists from "./lists";
import { own } from "./parts";
import type ViewSettingsDialog from "./ViewSettingsDialog";
import type ViewSettingsItem from "./ViewSettingsItem";

/**
 * Makes the two lists of the sort page. Their callbacks write each choice straight to the dialog,
 * which holds the state. `fillLists` and `updateLists` reach the lists through the dialog's fields
 * and pass over any that has not been made.
 */
export function createSortLists(owner: ViewSettingsDialog): void {
  const id = owner.getId();
  const orders = lists.createOrderList(`${id}-sortorderlist`, (down) => owner.setSortDescending(down));
  const fields = lists.createChoiceList(`${id}-sortlist`, (item) => owner.setSelectedSortItem(item));
  owner._sortOrderList = own(owner, orders);
  owner._sortList = own(owner, fields);
}

export function createGroupLists(owner: ViewSettingsDialog): void {
  const id = owner.getId();
  const orders = lists.createOrderList(`${id}-grouporderlist`, (down) => owner.setGroupDescending(down));
  const fields = lists.createChoiceList(`${id}-grouplist`, (item) => owner.setSelectedGroupItem(item));
  owner._groupOrderList = own(owner, orders);
  owner._groupList = own(owner, fields);
}

export function createFilterLists(owner: ViewSettingsDialog): void {
  // Choosing a predefined filter also clears the detail filters. So does choosing "None", which
  // arrives here as undefined.
  const presets = lists.createChoiceList(`${owner.getId()}-predefinedfilterlist`, (item) => {
    owner.setSelectedPresetFilterItem(item)._clearSelectedFilters();
  });
  owner._presetFilterList = own(owner, presets.addStyleClass(lists.UPPER_LIST_CLASS));
  // A plain list, without a selection handler: its entries are pressed to open a detail page.
  owner._filterList = own(owner, new List(`${owner.getId()}-filterlist`));
}

/** Gives the lists new entries. */
export function fillLists(owner: ViewSettingsDialog): void {
  for (const list of [owner._sortList, owner._groupList, owner._presetFilterList, owner._filterList]) {
    // Entries taken out of a list have lost their parent, so they are handed to the dialog for
    // destruction.
    destroyWith(owner, list?.removeAllItems() ?? []);
  }
  // "None" ends up last although it is added first, because `showItems` inserts by index: two
  // group fields go to 0 and 1 and push it to 2.
  owner._groupList?.addItem(lists.createNoneEntry(ListType.Active));
  if (owner.getPresetFilterItems().length > 0) owner._presetFilterList?.addItem(lists.createNoneEntry());
  updateLists(owner);
}

/** Brings the entries in line with the items, in place. */
export function updateLists(owner: ViewSettingsDialog): void {
  const createFilterEntry = (item: ViewSettingsItem) => {
    // `createEntry` copies the item's `selected`, which is undone here, as this entry leads to a
    // page and is no choice itself. `showItems` calls this for items without an entry, so a kept
    // entry does not get a second press handler.
    const entry = lists.createEntry(item).setSelected(false);
    return entry.attachPress(() => owner._enterDetailPage(entry));
  };
  if (owner._sortList) lists.showItems(owner._sortList, owner.getSortItems());
  if (owner._groupList) lists.showItems(owner._groupList, owner.getGroupItems());
  if (owner._presetFilterList) lists.showItems(owner._presetFilterList, owner.getPresetFilterItems());
  if (owner._filterList) lists.showItems(owner._filterList, owner.getFilterItems(), createFilterEntry);
}

/** Tells which kinds of items the dialog has. They decide on its tabs and on the lists that these show. */
export function kindsOfItems(owner: ViewSettingsDialog): boolean[] {
  // Callers depend on this order. A dialog with nothing but sort items gives [true, false, false,
  // false].
  const all = [owner.getSortItems(), owner.getGroupItems(), owner.getPresetFilterItems(), owner.getFilterItems()];
  return all.map((items) => items.length > 0);
}
