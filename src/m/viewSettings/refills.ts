// A binding makes all items anew at each refill. An item is known again by its key, or else by its text.

import { isA } from "../../base/classes";
import type { default as ManagedObject, AggregationBindingInfo } from "../../base/ManagedObject";
import type ViewSettingsItem from "./ViewSettingsItem";

const ITEM_LISTS = ["sortItems", "groupItems", "filterItems", "presetFilterItems"];

const nameOf = (item: ViewSettingsItem) => item.getKey() || item.getText();

/** Returns the item, or the one that a binding has made in its place. */
export function successorOf(
  item: ViewSettingsItem | undefined,
  items: ViewSettingsItem[],
): ViewSettingsItem | undefined {
  return item?.bIsDestroyed ? items.find((other) => nameOf(other) === nameOf(item)) : item;
}

/** Runs a binding's refill, and selects again what was selected. Items whose `selected` is bound follow their model. */
export function keepingSelection(getItems: () => ViewSettingsItem[], refill: () => void): void {
  const selected = new Set(withPaths(getItems()).flatMap(([path, item]) => (item.getSelected() ? path : [])));
  refill();
  for (const [path, item] of withPaths(getItems())) {
    if (selected.has(path) && !item.isBound("selected")) item.setSelected(true);
  }
}

/**
 * Runs a change of model, and withholds the new one from the items that it is about to replace. They would take on the
 * keys of whatever entries stand at their paths there, and be mistaken for those.
 */
export function keepingKeys(dialog: ManagedObject, modelName: string | undefined, setModel: () => void): void {
  const refilled = ITEM_LISTS.filter(
    (name) => dialog.getBinding(name) && dialog.getBindingInfo<AggregationBindingInfo>(name)?.model === modelName,
  );
  for (const name of refilled) dialog.mSkipPropagation[name] = true;
  try {
    setModel();
  } finally {
    for (const name of refilled) delete dialog.mSkipPropagation[name];
  }
}

/** Lists the items and their values, each with a path that tells it from the values of other filters. */
function withPaths(items: ViewSettingsItem[], prefix = ""): [string, ViewSettingsItem][] {
  return items.flatMap((item) => {
    const path = `${prefix}/${nameOf(item)}`;
    return [[path, item], ...withPaths(isA(item, "qel.m.ViewSettingsFilterItem") ? item.getItems() : [], path)];
  });
}
