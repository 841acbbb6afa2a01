import { getOwn } from "../../../kit/objects";
import { libraryText } from "../../shared/texts";

export type ValueFieldId = "value1" | "value2";

export type FieldId =
  | "select"
  | "keyFieldLabel"
  | "keyField"
  | "operationLabel"
  | "operation"
  | ValueFieldId
  | "showIfGrouped";

/** One of the controls that every row has. */
export interface Field {
  ID: FieldId;
  text: string;
  /** For the rows that are built from now on. */
  span: string;
}

const FIXED_COLUMNS: Record<string, Partial<Record<FieldId, number>>> = {
  Desktop: { keyField: 3, operation: 2, value1: 3, value2: 2 },
  Tablet: { keyField: 5, operation: 5, value1: 10, value2: 10 },
};

/** Lists a row's controls in their order, with the spans of the automatic layout. */
export function createFieldTable(): Field[] {
  return [
    { ID: "select", text: "", span: "L1 M1 S1" },
    { ID: "keyFieldLabel", text: "Sort By", span: "L1 M1 S1" },
    { ID: "keyField", text: "", span: "L3 M5 S10" },
    { ID: "operationLabel", text: "Sort Order", span: "L1 M1 S1" },
    { ID: "operation", text: "", span: "L2 M5 S10" },
    { ID: "value1", text: libraryText("CONDITIONPANEL_LABELFROM"), span: "L3 M10 S10" },
    { ID: "value2", text: libraryText("CONDITIONPANEL_LABELTO"), span: "L2 M10 S10" },
    { ID: "showIfGrouped", text: libraryText("CONDITIONPANEL_LABELGROUPING"), span: "L1 M10 S10" },
  ];
}

export function fieldOf(table: readonly Field[], id: FieldId): Field {
  return table.find((field) => field.ID === id)!;
}

/** Gives each field the same span at every width. Does nothing unless the mode is "Desktop" or "Tablet". */
export function fixSpans(table: readonly Field[], layoutMode: string): void {
  const columns = getOwn(FIXED_COLUMNS, layoutMode);
  if (!columns) return;
  for (const field of table) {
    const count = columns[field.ID] ?? 1;
    field.span = `L${count} M${count} S${count}`;
  }
}
