// Where the items' `selected` is bound, the model holds the selection and the list only shows it.

import { withoutWriteBack } from "../../base/managed/valueFlow";
import BindingMode from "../../model/BindingMode";
import type ListBinding from "../../model/ListBinding";
import type PropertyBinding from "../../model/PropertyBinding";
import type ListItemBase from "./items/ListItemBase";
import type ListBase from "./ListBase";

export const hasBoundSelection = (item: ListItemBase): boolean => item.isBound("selected");

/** Deselects the bound items, and leaves their entries as they are. */
export function hideBoundSelection(list: ListBase): void {
  for (const item of list.getItems().filter(hasBoundSelection)) {
    withoutWriteBack(item, "selected", () => item.setSelected(false, true));
  }
}

/** Selects the bound items whose entries say so. */
export function showBoundSelection(list: ListBase): void {
  for (const item of list.getItems().filter(hasBoundSelection)) {
    sparingSelectedEntry(list, () => item.updateProperty("selected"));
    list._updateSelectedPaths(item);
  }
}

/** Runs `change`. If the item of a single selection has to give way to another there, its entry stays as it is. */
export function sparingSelectedEntry(list: ListBase, change: () => void): void {
  if (list._oSelectedItem) withoutWriteBack(list._oSelectedItem, "selected", change);
  else change();
}

/** Writes the `selected` of one entry, and answers whether that entry was still there. */
export type SelectionWriter = (selected: boolean) => boolean;

/** Returns a writer that outlives the item, which a filter may take away. Nothing unless the binding is two-way. */
export function createSelectionWriter(list: ListBase, item: ListItemBase): SelectionWriter | undefined {
  const binding = item.getBinding<PropertyBinding>("selected");
  const context = binding?.getContext();
  if (!context || binding?.getBindingMode() !== BindingMode.TwoWay) return undefined;

  const identify = () => list.getBinding<ListBinding>("items")?._identifyEntry(context);
  const identity = identify();
  return (selected) => {
    if (identify() !== identity) return false;
    const own = context.getModel().bindProperty(binding.getPath(), context);
    own.setType(binding.getType(), "boolean");
    own.setValue(own.getType()?.parseValue(selected, "boolean") ?? selected);
    own.destroy();
    return true;
  };
}
