// What the sort, group and filter panels have in common as hosts of condition panels.

import type { EventOf } from "../../base/classes";
import type Item from "../../core/items/Item";
import { equal } from "../../kit/objects";
import type P13nConditionPanel from "./conditions/P13nConditionPanel";
import type { Condition, KeyField } from "./conditions/records";
import { isStored, rowsOf } from "./conditions/rows";
import type P13nItem from "./items/P13nItem";
import { Snapshots } from "./snapshots";

export type DataChange = EventOf<"qel.m.P13nConditionPanel", "dataChange">;

export function keyFieldOf(item: P13nItem): KeyField {
  return { key: item.getColumnKey(), text: item.getText(), tooltip: item.getTooltip_Text() };
}

/** Whatever the listeners of the event do to the panel's setting items, the rows that the user is editing stay. */
export function fireKeepingRows(panel: { _bIgnoreBindCalls: boolean }, fire: () => unknown): void {
  panel._bIgnoreBindCalls = true;
  try {
    fire();
  } finally {
    panel._bIgnoreBindCalls = false;
  }
}

/**
 * Finds the setting item behind a changed condition by its key. If the application has given the item another key or
 * none, goes by the condition's place among the stored ones, since a row without a condition has no item.
 */
export function findSettingItem<Setting extends Item>(items: Setting[], change: DataChange): Setting | undefined {
  const { key, index } = change.getParameters();
  const panel: P13nConditionPanel = change.getSource();
  const place = rowsOf(panel._oConditionsGrid).slice(0, index).filter(isStored).length;
  const isOfAnotherRow = (item?: Setting) => panel.getConditions().some((other) => other.key === item?.getKey());
  return items.find((item) => item.getKey() === key) ?? (isOfAnotherRow(items.at(place)) ? undefined : items.at(place));
}

/** The panel's side of an `ItemMirror`: how it reads its items, and how it shows them anew. */
interface Host<Setting> {
  columns(): P13nItem[];
  settings(): Setting[];
  keyFieldOf(column: P13nItem): KeyField;
  conditionOf(setting: Setting): Condition;
  showKeyFields(keyFields: KeyField[]): void;
  showConditions(conditions: Condition[]): void;
}

/** Keeps a panel's key fields and conditions true to items that have changed since they were handed on. */
export class ItemMirror<Setting extends Item> {
  private keyFields: KeyField[] = [];
  private readonly settings: Snapshots<Setting, Condition>;

  constructor(private readonly host: Host<Setting>) {
    this.settings = new Snapshots((setting) => host.conditionOf(setting));
  }

  /** Returns the key field for a column that the panel is about to offer. */
  addColumn(column: P13nItem): KeyField {
    const keyField = this.host.keyFieldOf(column);
    this.keyFields.push(keyField);
    return keyField;
  }

  clearColumns(): void {
    this.keyFields = [];
  }

  /** Notes that the rows agree with these setting items. */
  accept(settings: Setting[] = this.host.settings()): void {
    this.settings.take(settings);
  }

  /** Replaces the rows by those for the setting items. */
  showSettings(): void {
    this.accept();
    this.host.showConditions(this.host.settings().map((setting) => this.host.conditionOf(setting)));
  }

  catchUp(): void {
    const keyFields = this.host.columns().map((column) => this.host.keyFieldOf(column));
    if (!equal(keyFields, this.keyFields)) this.host.showKeyFields([...(this.keyFields = keyFields)]);
    if (this.settings.changedAmong(this.host.settings()).length > 0) this.showSettings();
  }
}
