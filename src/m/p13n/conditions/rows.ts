// The controls of a condition's row.

import type Control from "../../../core/Control";
import Grid from "../../../layout/grid/Grid";
import GridData from "../../../layout/grid/GridData";
import HorizontalLayout from "../../../layout/stack/HorizontalLayout";
import Button from "../../button/Button";
import CheckBox from "../../checkbox/CheckBox";
import type InputBase from "../../input/InputBase";
import Select from "../../select/Select";
import { spokenTextId } from "../../shared/spokenText";
import { libraryText } from "../../shared/texts";
import Label from "../../text/Label";
import { setLiteralData } from "../literalData";
import { selectDefault, selectFirst } from "./choices";
import { type Field, type FieldId, fieldOf } from "./fieldTable";
import type P13nConditionPanel from "./P13nConditionPanel";
import type { Condition, KeyField } from "./records";
import { revive, showValue, type ValueFormatter } from "./valueFields";

/** A grid that knows its controls by name. */
export interface ConditionRow extends Grid {
  /** Never shown. It is selected and enabled while the row holds a stored condition. */
  select: CheckBox;
  /**
   * The labels are made even when the panel shows none, because the loop over the field table in
   * `buildRow` adds a control for each name.
   */
  keyFieldLabel: Label;
  keyField: Select;
  operationLabel: Label;
  operation: Select;
  value1: InputBase;
  value2: InputBase;
  showIfGrouped: CheckBox;
  buttonContainer: HorizontalLayout;
  remove: Button;
  add: Button;
  /** Whether the row shows "None" until it has a condition. */
  startsWithNone: boolean;
  /** The key field for which the value fields and their formatter were made. */
  valuesKeyField?: KeyField;
  /**
   * Without one, values are shown and read back as plain text.
   */
  formatter?: ValueFormatter;
}

/** What a new row starts from. */
export interface RowSeed {
  condition?: Condition;
  /**
   * Counts only if the panel reuses previous settings and the seed has no condition.
   */
  above?: ConditionRow;
  /** Whether the add button of the row above asked for it. */
  isAdded?: boolean;
}

export const FULL_WIDTH = { width: "100%", defaultSpan: "L12 M12 S12", vSpacing: 0 };

/**
 * The cast holds as long as nothing but rows from `buildRow` is put into the root grid.
 */
export const rowsOf = (root: Grid) => root.getContent() as ConditionRow[];

/**
 * The order matters: placeholders are matched to the fields by index, so for "BT" the lower end
 * has to come first.
 */
export const valueFieldsOf = (row: ConditionRow): InputBase[] => [row.value1, row.value2];

/**
 * The code that later widens or narrows a control casts its layout data to `GridData`, so a
 * control has to pass through here before its span can be changed.
 */
export function withSpan<Cell extends Control>(control: Cell, span: string): Cell {
  return control.setLayoutData(new GridData({ span }));
}

export function keyOfRow(row: ConditionRow): string | undefined {
  const key = row.data("_key");
  return typeof key === "string" ? key : undefined;
}

/**
 * Null or undefined removes the entry, and `keyOfRow` then returns undefined.
 */
export function setKeyOfRow(row: ConditionRow, key: string | null | undefined): void {
  setLiteralData(row, "_key", key);
}

/**
 * Setting items are found by counting these rows. If the first of three rows is empty and the
 * third changes, one stored row precedes it, so its item is the second.
 */
export const isStored = (row: ConditionRow): boolean => row.select.getSelected();

export function markAsStored(row: ConditionRow, stored: boolean): void {
  row.select.setSelected(stored).setEnabled(stored);
}

/** Builds a row with all its controls. Its operation is selected by key, and the caller lists the operations. */
export function buildRow(panel: P13nConditionPanel, root: Grid, seed: RowSeed): ConditionRow {
  const { condition } = seed;
  const table = panel._aConditionsFields;
  // A stored condition speaks for itself, so nothing is taken over from the row above when there
  // is one.
  const model = !condition && panel.getUsePrevConditionSetting() ? seed.above : undefined;
  // Narrower than `model`: key field and operation are copied just for a row that the add button
  // asked for, while `showIfGrouped` follows `model` for other new rows too.
  const source = seed.isAdded ? model : undefined;
  // The cast runs ahead of the facts. The named controls are assigned step by step below, and the
  // handlers may use them because they run later.
  const row = new Grid({ ...FULL_WIDTH, hSpacing: 1, containerQuery: panel.getContainerQuery() }) as ConditionRow;

  const cell = <Cell extends Control>(id: FieldId, control: Cell) => withSpan(control, fieldOf(table, id).span);
  const label = (id: FieldId) => cell(id, createLabel(fieldOf(table, id), panel.getShowLabel()));
  const select = (id: FieldId, name: string, change: () => void) =>
    cell(id, new Select({ width: "100%", ariaLabelledBy: spokenTextId(name), change }));

  row.startsWithNone = panel._bStartsWithNone && !condition && !seed.isAdded;
  row.select = cell("select", new CheckBox({ visible: false }));
  markAsStored(row, Boolean(condition));

  row.keyFieldLabel = label("keyFieldLabel");
  row.keyField = select("keyField", "CONDITIONPANEL_COLUMN", () => panel._triggerChangeKeyfield(root, row));
  // The list is filled before the preselection, which chooses among its items.
  panel._fillKeyFieldListItems(row.keyField, panel.getKeyFields());
  preselectKeyField(panel, row.keyField, condition, source);

  row.operationLabel = label("operationLabel");
  row.operation = select("operation", "CONDITIONPANEL_OPTION", () => panel._triggerChangeOperations(root, row));
  row.operation.setSelectedKey(condition?.operation ?? source?.operation.getSelectedKey());

  // This has to follow the preselection, since the fields are made for the key field that is
  // selected. The formatter is read from the row after `_createField` has been given it. In
  // German, a stored "12.5" is revived to the number 12.5 and then shown as "12,5".
  for (const id of ["value1", "value2"] as const) {
    row[id] = panel._createField(panel._getCurrentKeyField(row.keyField), fieldOf(table, id), row);
    showValue(row[id], revive(condition?.[id], row.formatter), row.formatter);
  }

  // `??` lets a stored false stand, where `||` would go on to the row above.
  row.showIfGrouped = cell("showIfGrouped", new CheckBox({ visible: false, select: () => panel._changeField(row) }))
    .setText(fieldOf(table, "showIfGrouped").text)
    .setSelected(Boolean(condition?.showIfGrouped ?? model?.showIfGrouped.getSelected()));

  // The table sets the order of the cells, and each of its IDs must name a control assigned above.
  // The buttons come after them until `placeButtons` moves them.
  for (const { ID } of table) row.addContent(row[ID]);
  addButtons(panel, root, row);
  return row;
}

function createLabel({ text }: Field, visible: boolean): Label {
  return new Label({ text: `${text}:`, visible }).addStyleClass("conditionLabel");
}

/**
 * A stored condition decides first, then the row above, then the panel's defaults.
 */
function preselectKeyField(panel: P13nConditionPanel, select: Select, condition?: Condition, source?: ConditionRow) {
  // A reduced list gets the first key field that is still free, once the row stands among the others.
  const isReduced = panel.getAutoReduceKeyFieldItems();
  if (condition) {
    select.setSelectedKey(condition.keyField);
  } else if (source && !isReduced) {
    select.setSelectedKey(source.keyField.getSelectedKey());
  } else {
    // `selectDefault` comes second so that a default column can replace the first one.
    if (!isReduced) selectFirst(select);
    selectDefault(select, panel.getKeyFields());
  }
}

function addButtons(panel: P13nConditionPanel, root: Grid, row: ConditionRow): void {
  // The add button has a wide span outside the desktop layout because `placeButtons` can move it
  // from the container into the row's own grid. There it takes ten of the twelve columns on medium
  // and small widths.
  const spans =
    panel.getLayoutMode() === "Desktop"
      ? { container: "L2 M2 S2", remove: "L1 M1 S1", add: "L1 M1 S1" }
      : { container: "L1 M2 S2", remove: "L1 M2 S2", add: "L1 M10 S10" };
  const button = (icon: string, tooltipKey: string, press: () => void) =>
    new Button({ type: "Transparent", icon: `qel-icon://${icon}`, press }).setTooltip(libraryText(tooltipKey));

  row.remove = button("sys-cancel", "CONDITIONPANEL_REMOVE_TOOLTIP", () => panel._triggerRemoveCondition(root, row));
  row.add = button("add", "CONDITIONPANEL_ADD_TOOLTIP", () => panel._triggerAddCondition(root, row));
  row.add.addStyleClass("conditionAddBtnFloatRight");
  row.buttonContainer = new HorizontalLayout({
    content: [withSpan(row.remove, spans.remove), withSpan(row.add, spans.add)],
  });
  row.addContent(withSpan(row.buttonContainer, spans.container));
}
