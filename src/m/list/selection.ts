import { isA, type Optional } from "../../base/classes";
import { heldEntries } from "../../base/managed/heldEntries";
import { sparingModels } from "../../base/managed/sparedModels";
import { isSetByModel } from "../../base/managed/valueFlow";
import type ManagedObject from "../../base/ManagedObject";
import { log } from "../../kit/log";
import type Context from "../../model/Context";
import { ListMode } from "../enums";
import {
  deselectTrackedEntries,
  deselectUnshownEntries,
  dropStalePaths,
  hasBoundSelection,
  hideBoundSelection,
  showBoundSelection,
  trackEntry,
} from "./boundSelection";
import type ListItemBase from "./items/ListItemBase";
import type ListBase from "./ListBase";

export function isSelectionMode(mode: ListMode): boolean {
  return mode.includes("Select");
}

/**
 * Sets the list's mode. A single selected item stays selected in the next selection mode; any other selection is
 * dropped.
 */
export function changeMode(list: ListBase, mode: ListMode): void {
  const formerMode = list.getMode();
  if (mode === formerMode) return;

  // Only a call of the application's may clear a bound selection in the model, and only one that was shown.
  const keepsData = list.isBound("mode") || !list._bSelectionMode;
  const dropSelection = () => {
    if (keepsData) hideBoundSelection(list);
    list.removeSelections(true);
  };

  // Items can only be deselected while they are still selectable.
  if (!isSelectionMode(mode)) dropSelection();
  list.setProperty("mode", mode);
  list._bSelectionMode = isSelectionMode(mode);
  if (!list._bSelectionMode) return;

  if (list.getSelectedItems().length > 1) dropSelection();
  else if (formerMode === ListMode.MultiSelect) list._oSelectedItem = list.getSelectedItem();
  if (keepsData) showBoundSelection(list);
}

/** Records an item's change of selection. In the single modes, also deselects the item that was selected before. */
export function followItem(list: ListBase, item: ListItemBase, selected: boolean): void {
  if (list.getMode() !== ListMode.MultiSelect) {
    if (selected) {
      list._oSelectedPaths.clear();
      list._oSelectedItem?.setSelected(false, true);
      list._oSelectedItem = item;
      if (item.getParent() === list && !isSetByModel(item, "selected")) {
        deselectTrackedEntries(list);
        deselectUnshownEntries(list);
      }
    } else if (item === list._oSelectedItem) {
      list._oSelectedItem = null;
    }
  }
  list._updateSelectedPaths(item, selected);
}

export function remember(list: ListBase, item: ListItemBase, selected: boolean): void {
  const path = list.getRememberSelections() && pathOf(list, item);
  if (!path) return;
  if (selected) list._oSelectedPaths.add(path);
  else list._oSelectedPaths.delete(path);
  if (hasBoundSelection(item) && list.isBound("items")) trackEntry(list, path, item, selected);
}

/** Moves the remembered paths with their entries, shown or not, since the last update. */
export function followEntries(list: ListBase): void {
  const paths = list._aSelectedPaths;
  const info = list.getBindingInfo("items");
  const findPath = paths.length > 0 && info?.binding && heldEntries(info)?.(info.binding);
  if (findPath) list._aSelectedPaths = paths.flatMap((path) => findPath(path) ?? []);
}

function pathOf(list: ListBase, item: ListItemBase): string | undefined {
  return item.getBindingContextPath(list.getBindingInfo("items")?.model);
}

/** Runs `add`. If that adds an item, the item brings its selection along, or gets the one remembered for its entry. */
export function admit(list: ListBase, name: string, child: Optional<ManagedObject>, add: () => void): void {
  if (name !== "items" || !isA(child, "qel.m.ListItemBase")) return add();

  const join = () => {
    if (!child.getParent() && child.getSelected()) list.onItemSelectedChange(child, true);
    add();
  };
  if (hasBoundSelection(child)) sparingModels(join);
  else join();
  if (!list._bSelectionMode) return;

  if (!child.getSelected()) {
    // A path may have passed to another entry, so the model's word counts where there is one.
    if (hasBoundSelection(child)) remember(list, child, false);
    else if (isRemembered(list, child)) child.setSelected(true);
  } else if (list.getMode() !== ListMode.MultiSelect && child !== list._oSelectedItem) {
    // It has moved here from another position or list.
    list.onItemSelectedChange(child, true);
  }
}

function isRemembered(list: ListBase, item: ListItemBase): boolean {
  const paths = list._oSelectedPaths;
  return paths.size > 0 && list.getRememberSelections() && paths.has(pathOf(list, item) ?? "");
}

/** Drops the selection before the list turns to other entries, for which a growing list may keep some rows. */
export function leaveEntries(list: ListBase): void {
  hideBoundSelection(list);
  deselectAll(list, true);
}

export function selectItem(list: ListBase, item: Optional<ListItemBase>, select: boolean, fireEvent?: boolean): void {
  if (!item || list.indexOfItem(item) < 0) {
    log.warning(`setSelectedItem is called without valid ListItem parameter on ${list.toString()}`);
  } else if (list._bSelectionMode) {
    item.setSelected(select);
    if (fireEvent) list._fireSelectionChangeEvent([item]);
  }
}

export function selectAll(list: ListBase, fireEvent?: boolean): void {
  const changed = list.getItems().filter((item) => item.isSelectable() && !item.getSelected());
  changeSilently(list, changed, true);
  if (fireEvent) list._fireSelectionChangeEvent(changed);
}

export function deselectAll(list: ListBase, forgetAll?: boolean, fireEvent?: boolean): void {
  list._oSelectedItem = null;
  if (forgetAll) list._oSelectedPaths.clear();
  const changed = list.getItems().filter((item) => item.getSelected());
  changeSilently(list, changed, false);
  if (forgetAll) deselectTrackedEntries(list);
  if (fireEvent) list._fireSelectionChangeEvent(changed);
}

function changeSilently(list: ListBase, items: ListItemBase[], selected: boolean): void {
  for (const item of items) {
    item.setSelected(selected, true);
    list._updateSelectedPaths(item, selected);
  }
}

export function getContexts(list: ListBase, all?: boolean): Context[] {
  const info = list.getBindingInfo("items");
  const model = info && list.getModel(info.model);
  if (!model) return [];
  if (all && list.getRememberSelections()) {
    dropStalePaths(list);
    return list._aSelectedPaths.map((path) => model.getContext(path));
  }
  return list.getSelectedItems().flatMap((item) => item.getBindingContext(info.model) ?? []);
}
