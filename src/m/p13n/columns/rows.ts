import { isA } from "../../../base/classes";
import ColumnListItem from "../../table/ColumnListItem";
import type Table from "../../table/Table";
import Text from "../../text/Text";
import type P13nItem from "../items/P13nItem";
import { setLiteralData } from "../literalData";

/** Stands for a column of the application's table. It is ticked while that column is shown. */
export type ColumnRow = ColumnListItem;

const KEY = "P13nColumnKey";
const WIDTH = "P13nColumnWidth";

export function createRow(item: P13nItem): ColumnRow {
  const row = new ColumnListItem({ cells: new Text().setText(item.getText()), type: "Active" });
  setLiteralData(row, KEY, item.getColumnKey());
  setWidthOfRow(row, item.getWidth());
  return row.setSelected(item.getVisible()).setTooltip(item.getTooltip_Text());
}

/** Gives a row the text and the tooltip that its item has now. */
export function relabel(row: ColumnRow, item: P13nItem): void {
  const [cell] = row.getCells();
  if (isA(cell, "qel.m.Text")) cell.setText(item.getText());
  row.setTooltip(item.getTooltip_Text());
}

/** Applies what a setting says, and leaves the rest as it is. */
export function applyTickAndWidth({ visible, width }: { visible?: boolean; width?: string }, row: ColumnRow): void {
  row.setSelected(visible ?? row.getSelected());
  if (width) setWidthOfRow(row, width);
}

function dataOf(row: ColumnRow, name: string): string | undefined {
  const value = row.data(name);
  return typeof value === "string" ? value : undefined;
}

export const keyOfRow = (row: ColumnRow) => dataOf(row, KEY);

export const widthOfRow = (row: ColumnRow) => dataOf(row, WIDTH);

const setWidthOfRow = (row: ColumnRow, width: string) => setLiteralData(row, WIDTH, width);

export function textOfRow(row: ColumnRow): string {
  const [cell] = row.getCells();
  return isA(cell, "qel.m.Text") ? cell.getText() : "";
}

/** Creates a test for rows from a search text: a regular expression, or plain text if it is not a valid one. */
export function rowMatcher(search: string): (row: ColumnRow) => boolean {
  let isFoundIn: (text: string) => boolean;
  try {
    const pattern = new RegExp(search, "im");
    isFoundIn = (text) => pattern.test(text);
  } catch {
    isFoundIn = (text) => text.toLowerCase().includes(search.toLowerCase());
  }
  return (row) => isFoundIn(textOfRow(row)) || isFoundIn(row.getTooltip_Text() || textOfRow(row));
}

/** The rows of the table, with an index by key. */
export class RowList {
  private readonly byKey = new Map<string | undefined, ColumnRow[]>();
  /** The rows that wait to be shown again. */
  private kept?: ColumnRow[];

  constructor(private readonly table: Table) {}

  all(): ColumnRow[] {
    return this.table.getItems() as ColumnRow[];
  }

  ticked(): ColumnRow[] {
    return this.all().filter((row) => row.getSelected());
  }

  /** Returns the first row with the key. An empty key finds none. */
  find(key: string | undefined): ColumnRow | undefined {
    const rows = (key && this.byKey.get(key)) || [];
    return rows.length > 1 ? this.all().find((row) => rows.includes(row)) : rows.at(0);
  }

  /** Inserts a row at the index, or without one appends it. */
  add(row: ColumnRow, index?: number): void {
    const key = keyOfRow(row);
    this.byKey.set(key, [...(this.byKey.get(key) ?? []), row]);
    if (index === undefined) this.table.addItem(row);
    else this.table.insertItem(row, index);
  }

  /** Moves a row to the index. Does nothing if that is greater than the number of rows. */
  move(row: ColumnRow, index: number): void {
    const count = this.table._peekAggregation("items").length;
    if (index > count || index === this.table.indexOfItem(row)) return;
    this.table.removeItem(row);
    this.table.insertItem(row, Math.min(index, count - 1));
  }

  arrange(rows: readonly ColumnRow[]): void {
    if (this.all().every((row, index) => row === rows[index])) return;
    this.table.removeAllItems();
    for (const row of rows) this.table.addItem(row);
  }

  destroy(row: ColumnRow): void {
    const key = keyOfRow(row);
    const namesakes = this.byKey.get(key)?.filter((other) => other !== row);
    this.byKey.set(key, namesakes ?? []);
    row.destroy();
  }

  destroyAll(): void {
    this.byKey.clear();
    if (this.kept) this.kept.push(...(this.table.removeAllItems() as ColumnRow[]));
    else this.table.destroyItems();
  }

  /** Runs `refill`, which destroys all rows and adds others. Until it is done, `takeKept` gives them back. */
  keeping(refill: () => void): void {
    this.kept = [];
    try {
      refill();
    } finally {
      for (const row of this.kept) row.destroy();
      this.kept = undefined;
    }
  }

  takeKept(key: string): ColumnRow | undefined {
    const index = this.kept?.findIndex((row) => keyOfRow(row) === key) ?? -1;
    return index < 0 ? undefined : this.kept?.splice(index, 1)[0];
  }
}
