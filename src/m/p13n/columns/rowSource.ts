// Keeps the rows true to the items and columns items when the application, or its model, changes those.

import { equal } from "../../../kit/objects";
import type P13nItem from "../items/P13nItem";
import { Snapshots } from "../snapshots";
import { placeByIndex } from "./moves";
import type P13nColumnsPanel from "./P13nColumnsPanel";
import { tickedFirst } from "./ordering";
import { type ColumnRecord, describeColumn, recordOfItem } from "./records";
import { applyTickAndWidth, type ColumnRow, createRow, keyOfRow, relabel, type RowList } from "./rows";

type Column = ReturnType<typeof describeColumn>;

/** Knows what the rows were made from, and so what they have to catch up with. */
export class RowSource {
  private readonly columns = new Snapshots<P13nItem, Column>(describeColumn);
  /** By key, the columns as they were before the running refill. */
  private formerColumns = new Map<string, Column | undefined>();
  private hasNewRows = false;
  private isUserActing = false;
  private hasUserActed = false;

  constructor(
    private readonly panel: P13nColumnsPanel,
    private readonly rows: RowList,
  ) {}

  noteNewRow(item: P13nItem): void {
    this.columns.take([item]);
    this.hasNewRows = true;
  }

  /** Whether the rows have been placed for this index already. They may have been sorted since. */
  knowsIndex({ columnKey, index }: ColumnRecord): boolean {
    return this.formerSetting(columnKey)?.index === index;
  }

  /** Runs an action of the user. The rows do not catch up with what it and its listeners do to the items. */
  forUser(action: () => void): void {
    if (this.isUserActing) return action();
    this.isUserActing = this.hasUserActed = true;
    try {
      action();
    } finally {
      this.isUserActing = false;
      this.accept();
    }
  }

  /**
   * Runs a binding's refill of the items. A column that comes back has its row again, with the user's tick. If they all do,
   * the rows keep their order, too.
   */
  refillItems(refill: () => void): void {
    const columnKeys = () => this.panel.getItems().map((item) => item.getColumnKey());
    const [before, order] = [columnKeys(), this.rows.all()];
    const hadNewRows = this.hasNewRows;
    this.formerColumns = new Map(this.panel.getItems().map((item) => [item.getColumnKey(), this.columns.of(item)]));
    this.rows.keeping(refill);
    this.formerColumns.clear();
    if (!equal(before, columnKeys()) || order.some((row) => row.bIsDestroyed)) return;
    this.rows.arrange(order);
    this.hasNewRows = hadNewRows;
  }

  /** Returns the row that the item's column had before a refill, or a new one. */
  provideRow(item: P13nItem): ColumnRow {
    const row = this.rows.takeKept(item.getColumnKey());
    if (!row) return createRow(item);
    relabelAndTick(row, item, this.formerColumns.get(item.getColumnKey()));
    return row;
  }

  catchUp(): void {
    if (this.isUserActing) return;
    const changedItems = this.columns.changedAmong(this.panel.getItems());
    const hasOtherKeys = changedItems.some((item) => item.getColumnKey() !== this.columns.of(item)?.columnKey);
    if (hasOtherKeys || this.hasLostSettings()) {
      this.startAfresh();
    } else {
      for (const item of changedItems) this.followItem(item);
      const news = this.readSettings().filter((setting) => !equal(setting, this.formerSetting(setting.columnKey)));
      this.applyTicksAndWidths(news);
      if (this.hasNewRows || !news.every((setting) => this.knowsIndex(setting))) this.placeRows();
    }
    this.accept();
  }

  /** Applies every columns item to its row. */
  applyAll(): void {
    this.applyTicksAndWidths(this.readSettings());
    this.placeRows();
  }

  private accept(): void {
    this.columns.take(this.panel.getItems());
    this.panel._aExistingColumnsItems = this.panel._extractExistingColumnsItems();
    this.hasNewRows = false;
  }

  private formerSetting(key: string | undefined): ColumnRecord | undefined {
    const former = this.panel._aExistingColumnsItems;
    return former?.[this.panel._getArrayIndexByItemKey(key, former)];
  }

  private readSettings(): ColumnRecord[] {
    return this.panel.getColumnsItems().map(recordOfItem);
  }

  private indexSettings(): Map<string | undefined, ColumnRecord> {
    return new Map(this.readSettings().map((setting) => [setting.columnKey, setting]));
  }

  /**
   * Whether a restore has taken back a position, tick or width. Only the items know the former one. Removing unbound
   * columns items counts as a restore only once the user has changed the rows.
   */
  private hasLostSettings(): boolean {
    if (!this.panel.isBound("columnsItems") && !this.hasUserActed) return false;
    const current = this.indexSettings();
    return (this.panel._aExistingColumnsItems ?? []).some((former) => {
      const now = current.get(former.columnKey);
      return (["index", "visible", "width"] as const).some((name) => isSet(former[name]) && !isSet(now?.[name]));
    });
  }

  /** Rebuilds the rows as a first rendering would show them. */
  private startAfresh(): void {
    this.panel._rebuildRows();
    this.applyAll();
    this.rows.arrange(tickedFirst(this.rows.all()));
  }

  private followItem(item: P13nItem): void {
    const key = item.getColumnKey();
    const row = this.rows.find(key);
    if (!row || !relabelAndTick(row, item, this.columns.of(item))) return;
    applyTickAndWidth(this.indexSettings().get(key) ?? {}, row);
  }

  private applyTicksAndWidths(settings: ColumnRecord[]): void {
    for (const setting of settings) {
      const row = this.rows.find(setting.columnKey);
      if (row) applyTickAndWidth(setting, row);
    }
  }

  private placeRows(): void {
    const settings = this.indexSettings();
    this.rows.arrange(placeByIndex(this.rows.all(), (row) => settings.get(keyOfRow(row))?.index));
  }
}

/** Makes a row follow its item as far as that has changed, and tells whether its tick or width has. */
function relabelAndTick(row: ColumnRow, item: P13nItem, former: Column | undefined): boolean {
  const now = describeColumn(item);
  relabel(row, item);
  if (now.visible === former?.visible && now.width === former?.width) return false;
  applyTickAndWidth(now, row);
  return true;
}

const isSet = (value: unknown) => value !== undefined && value !== "";
