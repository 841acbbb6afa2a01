import type P13nColumnsItem from "../items/P13nColumnsItem";
import type P13nItem from "../items/P13nItem";
import { type ColumnRow, keyOfRow, widthOfRow } from "./rows";

/** The state of a column at one moment. */
export interface ColumnRecord {
  columnKey?: string;
  index?: number;
  visible?: boolean;
  width?: string;
}

export interface ColumnsPayload {
  tableItems: ColumnRecord[];
  /** Whether the rows differ from what the first rendering showed. */
  tableItemsChanged: boolean;
  selectedItems: Pick<ColumnRecord, "columnKey">[];
}

export type Keyed = ColumnRecord | ColumnRow | { getColumnKey(): string };

export function keyOf(keyed: Keyed): string | undefined {
  if ("getColumnKey" in keyed) return keyed.getColumnKey();
  return "getCells" in keyed ? keyOfRow(keyed) : keyed.columnKey;
}

export function recordOfRow(row: ColumnRow, index: number): ColumnRecord {
  return { columnKey: keyOfRow(row), index, visible: row.getSelected(), width: widthOfRow(row) };
}

export function recordOfItem(item: P13nColumnsItem): ColumnRecord {
  return { columnKey: item.getColumnKey(), index: item.getIndex(), visible: item.getVisible(), width: item.getWidth() };
}

/** Returns all that a row takes from its item. */
export function describeColumn(item: P13nItem) {
  return {
    columnKey: item.getColumnKey(),
    text: item.getText(),
    tooltip: item.getTooltip_Text(),
    visible: item.getVisible(),
    width: item.getWidth(),
  };
}
