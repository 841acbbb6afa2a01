// Where the items' `selected` is bound, the model holds the selection and the list only shows it.

import { isA } from "../../base/classes";
import type { PropertyBindingInfo } from "../../base/managed/bindingInfo";
import { areModelsSpared, sparingModels } from "../../base/managed/sparedModels";
import { withoutWriteBack } from "../../base/managed/valueFlow";
import type { ListBindingInfo } from "../../base/ManagedObject";
import BindingMode from "../../model/BindingMode";
import type Context from "../../model/Context";
import type ListBinding from "../../model/ListBinding";
import type PropertyBinding from "../../model/PropertyBinding";
import type ListItemBase from "./items/ListItemBase";
import type ListBase from "./ListBase";

/**
 * For each list and context path, the function that writes a selected entry's `selected`, even while it is filtered
 * out.
 */
const selectedEntries = new WeakMap<ListBase, Map<string, SelectionWriter | undefined>>();

export const hasBoundSelection = (item: ListItemBase): boolean => item.isBound("selected");

/** Deselects the bound items, and leaves their entries as they are. */
export function hideBoundSelection(list: ListBase): void {
  selectedEntries.delete(list);
  for (const item of list.getItems().filter(hasBoundSelection)) {
    withoutWriteBack(item, "selected", () => item.setSelected(false, true));
  }
}

/** Selects the bound items whose entries say so. */
export function showBoundSelection(list: ListBase): void {
  for (const item of list.getItems().filter(hasBoundSelection)) {
    sparingModels(() => item.updateProperty("selected"));
    list._updateSelectedPaths(item);
  }
}

/** Notes whether a bound item's entry is selected, so that it can be deselected when it has no item. */
export function trackEntry(list: ListBase, path: string, item: ListItemBase, selected: boolean): void {
  const entries = selectedEntries.get(list) ?? new Map<string, SelectionWriter | undefined>();
  selectedEntries.set(list, entries);
  if (selected) entries.set(path, createSelectionWriter(list, item));
  else entries.delete(path);
}

/** Deselects in the model the entries that were selected when the list last showed them. */
export function deselectTrackedEntries(list: ListBase): void {
  const entries = selectedEntries.get(list);
  selectedEntries.delete(list);
  if (areModelsSpared()) return;
  for (const write of entries?.values() ?? []) write?.(false);
}

/** Deselects in an in-memory model the entries on the pages that a growing list has not shown yet. */
export function deselectUnshownEntries(list: ListBase): void {
  const binding = list.getBinding("items");
  const shown = list.getGrowingInfo()?.actual;
  if (!shown || areModelsSpared() || !isA(binding, "qel.ui.model.ClientListBinding")) return;

  // A shown item tells how an entry holds its selection.
  const sample = list.getItems().findLast(hasBoundSelection)?.getBinding<PropertyBinding>("selected");
  if (!sample?.isRelative() || sample.getBindingMode() !== BindingMode.TwoWay) return;
  if (sample.getModel() !== binding.getModel()) return;
  for (const context of binding._getContexts(shown, binding.getLength())) {
    if (context.getProperty(sample.getPath()) === true) writeSelection(sample, context, false);
  }
}

/** Forgets the remembered paths whose entries are gone, or are not selected in the model. */
export function dropStalePaths(list: ListBase): void {
  const { model: modelName, template } = list.getBindingInfo<ListBindingInfo<ListItemBase>>("items") ?? {};
  const sample = template ?? list._peekAggregation<ListItemBase>("items").at(-1);
  const info = sample?.getBindingInfo<PropertyBindingInfo>("selected");
  const model = list.getModel(modelName);
  if (!info || !model) return;

  // What a formatter or a type makes of a value is only known to an item.
  const [part] = info.parts;
  const isConverted = info.parts.length > 1 || info.formatter || info.type || part.formatter || part.type;
  const canRead = template && !isConverted && part.model === modelName;
  for (const path of list._oSelectedPaths) {
    const isGone = model.getProperty(path) == null;
    if (isGone || (canRead && !model.getProperty(part.path, model.getContext(path)))) list._oSelectedPaths.delete(path);
  }
}

/** Writes the `selected` of one entry, and returns whether that entry was still there. */
export type SelectionWriter = (selected: boolean) => boolean;

/**
 * Returns a function that writes the item's `selected` to its entry, even after the item is gone. Returns undefined
 * unless the binding is two-way.
 */
export function createSelectionWriter(list: ListBase, item: ListItemBase): SelectionWriter | undefined {
  const binding = item.getBinding<PropertyBinding>("selected");
  if (binding?.getBindingMode() !== BindingMode.TwoWay) return undefined;
  const context = binding.getContext();
  if (!context) return undefined;

  const identify = () => list.getBinding<ListBinding>("items")?._identifyEntry(context);
  const identity = identify();
  return (selected) => {
    if (identify() !== identity) return false;
    writeSelection(binding, context, selected);
    return true;
  };
}

/** Writes to the entry at `context` what the binding would write to its own. */
function writeSelection(binding: PropertyBinding, context: Context, selected: boolean): void {
  const own = context.getModel().bindProperty(binding.getPath(), context);
  own.setType(binding.getType(), "boolean");
  own.setValue(own.getType()?.parseValue(selected, "boolean") ?? selected);
  own.destroy();
}
