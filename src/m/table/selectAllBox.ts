import { load } from "../../kit/load";
import type CheckBox from "../checkbox/CheckBox";
import type ListItemBase from "../list/items/ListItemBase";
import ListItemBaseRenderer from "../list/items/ListItemBaseRenderer";
import type Table from "./Table";

/** For each table, the index at which an unselected row was last found. */
const lastFinds = new WeakMap<Table, number>();

export function create(table: Table): CheckBox {
  const box = new (load("qel/m/CheckBox"))(table.getId("sa"), { activeHandling: false });
  box.addAriaLabelledBy(ListItemBaseRenderer.getAriaAnnouncement("select_all", "TABLE_SELECT_ALL"));
  box.attachSelect(() => (box.getSelected() ? table.selectAll(true) : table.removeSelections(false, true)));
  return box.setParent(table, null, true);
}

export function followSelection(table: Table): void {
  table._selectAllCheckBox?.setSelected(table.isAllSelectableSelected());
}

/** Updates the check box for a row that is about to be selected or deselected. */
export function followRow(table: Table, row: ListItemBase, selected: boolean): void {
  table._selectAllCheckBox?.setSelected(selected && !hasOtherUnselectedRow(table, row));
}

/**
 * Looks for an unselected row, starting where it last found one, so that selecting all rows one by one takes linear
 * time.
 */
function hasOtherUnselectedRow(table: Table, except: ListItemBase): boolean {
  const rows = table._peekAggregation<ListItemBase>("items");
  for (let step = 0; step < rows.length; step++) {
    const index = ((lastFinds.get(table) ?? 0) + step) % rows.length;
    const row = rows[index];
    if (row !== except && row.isSelectable() && !row.getSelected()) {
      lastFinds.set(table, index);
      return true;
    }
  }
  return false;
}
