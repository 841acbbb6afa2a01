import { isA } from "../../../base/classes";
import type Item from "../../../core/items/Item";
import type ListItemBase from "../../list/items/ListItemBase";
import type ColumnListItem from "../../table/ColumnListItem";
import type Input from "../Input";
import { firstTextOf } from "./filters";

/** A row of the table, or a list item together with the suggestion item that it shows. */
export type Entry = ListItemBase & { _oItem?: Item };

export type Suggestion = Item | ColumnListItem;

export const entriesOf = (input: Input): readonly Entry[] => input._oList?._peekAggregation<Entry>("items") ?? [];

export const suggestionOf = (entry: Entry | undefined): Suggestion | undefined =>
  isA(entry, "qel.m.ColumnListItem") ? entry : entry?._oItem;

/** Tells whether the user can choose the entry. A row's type is ignored, since a bound row has that of its template. */
export const isSelectable = (entry: Entry): boolean =>
  entry.getVisible() && (isA(entry, "qel.m.ColumnListItem") || entry.getType() !== "Inactive");

/** Returns the text that choosing the entry puts into the field. */
export function textOf(input: Input, entry: Entry): string {
  if (isA(entry, "qel.m.ColumnListItem")) return (input._fnRowResultFilter ?? firstTextOf)(entry);
  if (isA(entry, "qel.m.DisplayListItem")) return entry.getLabel();
  return isA(entry, "qel.m.StandardListItem") ? entry.getTitle() : "";
}
