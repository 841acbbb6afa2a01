// The lists of a row's two selects.

import type Item from "../../../core/items/Item";
import ListItem from "../../../core/items/ListItem";
import type Select from "../../select/Select";
import type { KeyField } from "./records";

export type Choice = Pick<KeyField, "key" | "text" | "tooltip">;

const tooltipOf = ({ tooltip, text }: Choice) => tooltip || text || "";

export function addChoice(select: Select, choice: Choice, item: Item = new ListItem()): void {
  select.addItem(item.setKey(choice.key).setText(choice.text).setTooltip(tooltipOf(choice)));
}

/**
 * Replaces the items and clears the selection, unless the select has these very choices already. A choice that stays keeps its
 * item, and so the press that is on it.
 */
export function offerChoices(select: Select, choices: readonly Choice[]): void {
  const items = select.getItems();
  if (items.length === choices.length && items.every((item, index) => shows(item, choices[index]))) return;

  const former = new Map(select.removeAllItems().map((item) => [item.getKey(), item]));
  for (const choice of choices) {
    const key = choice.key ?? "";
    addChoice(select, choice, former.get(key));
    former.delete(key);
  }
  for (const item of former.values()) item.destroy();
}

function shows(item: Item, choice: Choice): boolean {
  return (
    item.getKey() === (choice.key ?? "") &&
    item.getText() === (choice.text ?? "") &&
    (item.getTooltip_AsString() ?? "") === tooltipOf(choice)
  );
}

export function selectFirst(select: Select): void {
  select.setSelectedItem(select.getFirstItem());
}

/** Selects the key field that is marked as the default, the last of several, if the select offers it. */
export function selectDefault(select: Select, keyFields: readonly KeyField[]): void {
  const items = keyFields.flatMap(({ key = "", isDefault }) => (isDefault && select.getItemByKey(key)) || []);
  if (items.length > 0) select.setSelectedItem(items.at(-1));
}

export function showChoiceAsTooltip(select: Select): void {
  const item = select.getSelectedItem();
  if (item) select.setTooltip(item.getTooltip_AsString() || item.getText());
}
