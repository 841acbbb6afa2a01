import type Control from "../../../core/Control";
import type Item from "../../../core/items/Item";
import { startsWithIgnoreCase } from "../../../kit/strings";
import type ColumnListItem from "../../table/ColumnListItem";

/** Tells whether to show a suggestion. A filter may expect just the kind that its input has, items or rows. */
export type SuggestionFilter = {
  accepts(typed: string, suggestion: Item | ColumnListItem): unknown;
}["accepts"];

export type RowResult = (row: ColumnListItem) => string;

type TextCell = Control & { getText(): string };

const findTextCell = (row: ColumnListItem) => row.getCells().find((cell): cell is TextCell => "getText" in cell);

export const filterItem = (typed: string, item: Item): boolean => startsWithIgnoreCase(item.getText(), typed);

export function filterRow(typed: string, row: ColumnListItem): boolean {
  const cell = findTextCell(row);
  return cell !== undefined && startsWithIgnoreCase(cell.getText(), typed);
}

export const firstTextOf: RowResult = (row) => findTextCell(row)?.getText() ?? "";
