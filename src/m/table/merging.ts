import { isA } from "../../base/classes";
import type Event from "../../base/Event";
import { callMethod, hasMethod } from "../../base/managed/members";
import type Control from "../../core/Control";
import { log } from "../../kit/log";
import type ListItemBase from "../list/items/ListItemBase";
import type Column from "./Column";
import type ColumnListItem from "./ColumnListItem";
import type Table from "./Table";

/** Returns whether a cell repeats the one above it. Call it for a column's cells in the order of their rows. */
export function isDuplicate(column: Column, cell: Control): boolean {
  if (!canMerge(column, cell)) {
    log.warning(
      `mergeFunctionName property is defined on ${column.toString()} but this is not function of ${cell.toString()}`,
    );
    return false;
  }
  cell.detachEvent("_change", followCell).attachEvent("_change", followCell);
  const value = readValue(column, cell);
  if (value === column.getLastValue()) return true;
  column.setLastValue(value);
  return false;
}

/** Checks the merging again after a cell has changed, which it may do without its row being rendered. */
function followCell(event: Event): void {
  const row = (event.getSource() as Control).getParent();
  if (!isA(row, "qel.m.ColumnListItem") || !row.getDomRef()) return;
  const table = row.getTable();
  if (!table || table._bRendering) return;
  review(table, row);
  reviewBelow(table, row);
}

/** Makes the columns compare a row that is rendered on its own with the row above, not the one rendered last. */
export function continueAbove(table: Table, row: ColumnListItem): void {
  for (const column of findMergingColumns(table)) column.setLastValue(valueIn(findNeighbour(table, row, -1), column));
}

/** Checks the merging of the row below one that was rendered on its own. */
export function reviewBelow(table: Table, row: ColumnListItem): void {
  const below = findMergingColumns(table).length > 0 && findNeighbour(table, row, 1);
  if (isA(below, "qel.m.ColumnListItem")) review(table, below);
}

/** Invalidates a row whose cells are not merged as their values ask. */
function review(table: Table, row: ColumnListItem): void {
  const above = findNeighbour(table, row, -1);
  const isOutdated = (column: Column) =>
    showsDuplicate(table, row, column) !== (valueIn(above, column) === valueIn(row, column));
  if (findMergingColumns(table).some(isOutdated)) row.invalidate();
}

function findMergingColumns(table: Table): Column[] {
  if (table.hasPopin()) return [];
  return table._getRenderedColumns().filter((column) => column.getMergeDuplicates() && column._hasCells());
}

/**
 * Returns the next visible item in that direction. Looks for `row` from the end, where a growing table adds its rows.
 */
function findNeighbour(table: Table, row: ListItemBase, step: 1 | -1): ListItemBase | undefined {
  const items = table._peekAggregation<ListItemBase>("items");
  let index = items.lastIndexOf(row) + step;
  while (items[index]?.getVisible() === false) index += step;
  return items[index];
}

function showsDuplicate(table: Table, row: ColumnListItem, column: Column): boolean {
  const cellId = row._getCellId(table._getRenderedColumns().indexOf(column));
  return document.getElementById(cellId)?.classList.contains("qelMListTblCellDup") ?? false;
}

/** Returns the item's value in the column, or NaN, which equals nothing, if it has none. */
function valueIn(item: ListItemBase | undefined, column: Column): unknown {
  const cell = isA(item, "qel.m.ColumnListItem") && item._getCell(column);
  return cell && canMerge(column, cell) ? readValue(column, cell) : NaN;
}

function canMerge(column: Column, cell: Control): boolean {
  return hasMethod(cell, column.getMergeFunctionName().split("#")[0]);
}

function readValue(column: Column, cell: Control): unknown {
  const [name, ...argument] = column.getMergeFunctionName().split("#");
  return argument.length > 0 ? callMethod(cell, name, argument.join("#")) : callMethod(cell, name);
}
