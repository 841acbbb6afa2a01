// What the sort, group and filter panels have in common as hosts of condition panels.

import type { EventOf } from "../../base/classes";
import type Control from "../../core/Control";
import type Item from "../../core/items/Item";
import { containsOrEquals } from "../../kit/dom";
import { equal } from "../../kit/objects";
import type P13nConditionPanel from "./conditions/P13nConditionPanel";
import { type Condition, type KeyField, plainText } from "./conditions/records";
import { isStored, rowsOf } from "./conditions/rows";
import type P13nItem from "./items/P13nItem";
import { Snapshots } from "./snapshots";

export type DataChange = EventOf<"qel.m.P13nConditionPanel", "dataChange">;

export function keyFieldOf(item: P13nItem): KeyField {
  return { key: item.getColumnKey(), text: item.getText(), tooltip: item.getTooltip_Text() };
}

/** Runs `fire` and keeps the rows that the user is editing, whatever it does to the panel's setting items. */
export function fireKeepingRows(panel: { _bIgnoreBindCalls: boolean }, fire: () => unknown): void {
  const wasIgnoring = panel._bIgnoreBindCalls;
  panel._bIgnoreBindCalls = true;
  try {
    fire();
  } finally {
    panel._bIgnoreBindCalls = wasIgnoring;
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
  shownConditions(): Condition[];
  showKeyFields(keyFields: KeyField[]): void;
  showConditions(conditions: Condition[]): void;
}

/** Keeps a panel's key fields and conditions true to items that have changed since they were handed on. */
export class ItemMirror<Setting extends Item> {
  /** True while a binding makes the columns anew. The panel then leaves its key fields alone. */
  isRefillingColumns = false;
  private keyFields: KeyField[] = [];
  private readonly settings: Snapshots<Setting, Condition>;

  constructor(
    private readonly panel: Control & { _bIgnoreBindCalls: boolean },
    private readonly host: Host<Setting>,
  ) {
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

  /** Runs a binding's refill of an aggregation. If that brings nothing new, the row that the user is in stays. */
  refill(name: string, refill: () => void): void {
    if (name === "items") return this.refillColumns(refill);
    const isInUse = containsOrEquals(this.panel.getDomRef(), document.activeElement);
    if (!isInUse || this.panel._bIgnoreBindCalls) return refill();
    fireKeepingRows(this.panel, refill);
    if (this.rowsShowSettings()) this.accept();
    else this.showSettings();
  }

  /** Replaces the key fields only if the new columns differ from the former ones. */
  private refillColumns(refill: () => void): void {
    this.isRefillingColumns = true;
    try {
      refill();
    } finally {
      this.isRefillingColumns = false;
    }
    this.followColumns();
  }

  private rowsShowSettings(): boolean {
    const shown = this.host.shownConditions();
    const wanted = this.host.settings().map((setting) => this.host.conditionOf(setting));
    // The rows that exclude come last, in a section of their own.
    wanted.sort((first, second) => Number(first.exclude ?? false) - Number(second.exclude ?? false));
    return shown.length === wanted.length && wanted.every((condition, index) => says(shown[index], condition));
  }

  private followColumns(): void {
    const keyFields = this.host.columns().map((column) => this.host.keyFieldOf(column));
    if (!equal(keyFields, this.keyFields)) this.host.showKeyFields([...(this.keyFields = keyFields)]);
  }

  /** Shows anew the columns and settings whose properties have changed. */
  catchUp(): void {
    this.followColumns();
    if (this.settings.changedAmong(this.host.settings()).length > 0) this.showSettings();
  }
}

/** Whether a row's condition says all that an item's does. An item holds its values as texts, and may have no key. */
function says(shown: Condition, { key, ...wanted }: Condition): boolean {
  const names = Object.keys(wanted) as (keyof typeof wanted)[];
  const textOf = (value: Condition[keyof Condition]) =>
    (typeof value === "boolean" ? String(value) : plainText(value)) ?? "";
  return (!key || key === shown.key) && names.every((name) => textOf(shown[name]) === textOf(wanted[name]));
}
