import type { SettingsOf } from "../../base/classes";
import type Item from "../../core/items/Item";
import { assert } from "../../kit/assert";
import type ListItemBase from "../list/items/ListItemBase";
import List from "../list/List";
import type ComboBoxBase from "./ComboBoxBase";

export function createPickerList(settings: SettingsOf<"qel.m.List">): List {
  return new List({ width: "100%", rememberSelections: false, ...settings }).addStyleClass("qelMComboBoxBaseList");
}

/** Returns the item of a row whose selection the list reports, or null for an inactive row. */
export function chosenItem(box: ComboBoxBase, listItem: ListItemBase): Item | null {
  if (listItem.getType() === "Inactive") return null;
  const item = box._findMappedItem(listItem);
  assert(item !== null, `The corresponding mapped item was not found on ${box.toString()}`);
  return item;
}
