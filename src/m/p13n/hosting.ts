// What the sort, group and filter panels have in common as hosts of condition panels.

import type { EventOf } from "../../base/classes";
import type { KeyField } from "./conditions/records";
import type P13nItem from "./items/P13nItem";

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
