// A refill may make items anew. An item is known again by its key, or else by its text.

import { isA } from "../../base/classes";
import { keepingChoicesOf } from "../../base/managed/atWork";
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

/** The name of a selected item; for a filter's value, the filter's name and then its own. */
type Choice = string[];

/**
 * Runs a binding's refill. The items stay with their entries as far as they can, and with them what is selected. One that had
 * to be made anew is selected again by its name, unless its `selected` is bound and follows the model.
 */
export function keepingSelection(owner: ManagedObject, name: string, refill: () => void): void {
  const info = owner.getBindingInfo<AggregationBindingInfo>(name);
  if (info) info.keepsChild ??= () => true;
  const choices = readChoices(owner, name);
  keepingChoicesOf([owner], refill);
  restoreChoices(owner, name, choices);
}

function readChoices(owner: ManagedObject, name: string): Choice[] {
  return owner.getAggregation<ViewSettingsItem[]>(name, []).flatMap((item) => {
    const below = isA(item, "qel.m.ViewSettingsFilterItem") ? readChoices(item, "items") : [];
    return [...(item.getSelected() ? [[]] : []), ...below].map((rest) => [nameOf(item), ...rest]);
  });
}

function restoreChoices(owner: ManagedObject, name: string, choices: Choice[]): void {
  for (const item of owner.getAggregation<ViewSettingsItem[]>(name, [])) {
    const own = choices.filter(([first]) => first === nameOf(item)).map((choice) => choice.slice(1));
    if (own.some((rest) => rest.length === 0) && !item.isBound("selected")) item.setSelected(true);
    if (isA(item, "qel.m.ViewSettingsFilterItem")) restoreChoices(item, "items", own);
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
