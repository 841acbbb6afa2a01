// Which of a row's controls are shown, how wide they are, and where its buttons stand.

import type Control from "../../../core/Control";
import type GridData from "../../../layout/grid/GridData";
import { libraryText } from "../../shared/texts";
import type P13nConditionPanel from "./P13nConditionPanel";
import { type ConditionRow, valueFieldsOf } from "./rows";

const cellOf = (control: Control) => control.getLayoutData() as GridData;

/** Shows the controls that the row's operation needs. A later operation resets only the value fields. */
export function showOperation(panel: P13nConditionPanel, row: ConditionRow): void {
  switch (row.operation.getSelectedKey()) {
    case "":
      return;
    case "BT":
      return showValueFields(row, ["CONDITIONPANEL_LABELFROM", "CONDITIONPANEL_LABELTO"]);
    case "Initial":
      return showValueFields(row, []);
    case "GroupAscending":
    case "GroupDescending":
      return showGrouping(panel, row);
    case "Ascending":
    case "Descending":
    case "Total":
    case "Average":
    case "Minimum":
    case "Maximum":
      return showSelectsOnly(panel, row);
    default:
      return showValueFields(row, ["CONDITIONPANEL_LABELVALUE"]);
  }
}

/** Shows as many value fields as there are placeholders. */
function showValueFields(row: ConditionRow, placeholderKeys: string[]): void {
  valueFieldsOf(row).forEach((field, index) => {
    const key = placeholderKeys.at(index);
    field.setVisible(key !== undefined);
    if (key) field.setPlaceholder(libraryText(key));
  });
}

function showGrouping(panel: P13nConditionPanel, row: ConditionRow): void {
  showValueFields(row, []);
  widenSelects(row);
  row.operation.setVisible(false);
  row.showIfGrouped.setVisible(panel._getMaxConditionsAsNumber() !== 1);
  cellOf(row.showIfGrouped).setSpan("L4 M4 S4");
}

function showSelectsOnly(panel: P13nConditionPanel, row: ConditionRow): void {
  showValueFields(row, []);
  if (panel.getLayoutMode() === "Desktop") return widenSelects(row);

  const columns = panel.getShowLabel() ? 4 : 5;
  cellOf(row.keyField).setSpanL(columns);
  cellOf(row.operation).setSpanL(columns - 1);
}

function widenSelects(row: ConditionRow): void {
  cellOf(row.keyField).setSpan("L5 M5 S5");
  cellOf(row.operation).setSpan("L4 M4 S4");
}

/** Places a row's buttons. On a phone or tablet they end its first line, and a lone add button gets a line below. */
export function placeButtons(row: ConditionRow, range: string, keepsAddInContainer: boolean): void {
  const { buttonContainer, add } = row;
  const isNarrow = range === "Tablet" || range === "Phone";
  const predecessor = range === "Phone" ? row.keyField : range === "Tablet" ? row.operation : row.showIfGrouped;
  if (row.indexOfContent(buttonContainer) !== row.indexOfContent(predecessor) + 1) {
    row.removeContent(buttonContainer);
    row.insertContent(buttonContainer, row.indexOfContent(predecessor) + 1);
  }

  const home = isNarrow ? row : buttonContainer;
  if (!keepsAddInContainer && add.getParent() !== home) home.addContent(add);
}
