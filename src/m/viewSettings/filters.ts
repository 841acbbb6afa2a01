// The state of the detail filters, which lives in the `selected` properties of their items.

import { getOwn } from "../../kit/objects";
import ViewSettingsCustomItem from "./ViewSettingsCustomItem";
import ViewSettingsFilterItem from "./ViewSettingsFilterItem";
import type ViewSettingsItem from "./ViewSettingsItem";

/**
 * True for each selected value or custom filter, under its key. Where filters share a key it is qualified, as in
 * "colour/other", and an item that even so has no name of its own goes by its id.
 */
export type FilterKeys = Record<string, boolean>;

const isSelected = (item: ViewSettingsItem) => item.getSelected();

/** Returns what can be selected of a filter: its values, or else the filter itself. */
function choicesOf(filter: ViewSettingsItem): ViewSettingsItem[] {
  return filter instanceof ViewSettingsFilterItem ? filter.getItems() : [filter];
}

function nameChoices(filters: ViewSettingsItem[]): [name: string, item: ViewSettingsItem][] {
  const choices = filters.flatMap((filter) =>
    choicesOf(filter).map((item) => {
      const key = item.getKey();
      return { item, names: key ? [key, `${filter.getKey()}/${key}`] : [] };
    }),
  );
  const uses = new Map<string, number>();
  for (const name of choices.flatMap(({ names }) => names)) uses.set(name, (uses.get(name) ?? 0) + 1);
  return choices.map(({ item, names }) => [names.find((name) => uses.get(name) === 1) ?? item.getId(), item]);
}

export function selectedItems(filters: ViewSettingsItem[]): ViewSettingsItem[] {
  return filters.flatMap(choicesOf).filter(isSelected);
}

export function selectedKeys(filters: ViewSettingsItem[]): FilterKeys {
  const selected = nameChoices(filters).filter(([, item]) => item.getSelected());
  return Object.fromEntries(selected.map(([name]) => [name, true]));
}

/** Returns the key of every value and custom filter, with whether it is selected. */
export function allKeys(filters: ViewSettingsItem[]): FilterKeys {
  return Object.fromEntries(nameChoices(filters).map(([name, item]) => [name, item.getSelected()]));
}

export function selectByKeys(filters: ViewSettingsItem[], keys: FilterKeys): void {
  for (const [name, item] of nameChoices(filters)) item.setSelected(Boolean(getOwn(keys, name)));
}

export function clear(filters: ViewSettingsItem[]): void {
  for (const item of [...filters, ...filters.flatMap(choicesOf)]) item.setSelected(false);
}

export function countConditions(filter: ViewSettingsItem | undefined): number {
  if (filter instanceof ViewSettingsCustomItem) return filter.getFilterCount();
  return filter instanceof ViewSettingsFilterItem ? filter.getItems().filter(isSelected).length : 0;
}

/** Describes the filters in force, as in "Colour (Red, Blue), Price". */
export function describe(filters: ViewSettingsItem[]): string {
  return filters.flatMap(describeFilter).join(", ");
}

function describeFilter(filter: ViewSettingsItem): string[] {
  if (!(filter instanceof ViewSettingsFilterItem)) {
    return filter.getSelected() || countConditions(filter) > 0 ? [filter.getText()] : [];
  }
  const values = selectedItems([filter]).map((item) => item.getText());
  return values.length > 0 ? [`${filter.getText()} (${values.join(", ")})`] : [];
}
