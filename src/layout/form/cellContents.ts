import type Control from "../../core/Control";
import { isNarrow } from "../shared/stretching";
import FieldLine from "./FieldLine";
import type FormElement from "./FormElement";

/** Returns the line in which all fields of an element stand, where they share one cell. */
export const lineOf = (element: FormElement): FieldLine =>
  (element._oLine ??= new FieldLine().setParent(element, null, true));

/**
 * Returns what gets a cell of its own: each field, or their line if one that others follow would leave a gap in its cell.
 * Fields that the application has arranged keep their cells.
 */
export function cellContents(
  element: FormElement,
  isArranged: (field: Control) => boolean,
  ignoresWidths = false,
): Control[] {
  const fields = element.getFields();
  const shown = fields.filter((field) => field.getVisible());
  const leavesGap = shown.slice(0, -1).some((field) => isNarrow(field, ignoresWidths));
  return leavesGap && !fields.some(isArranged) ? [lineOf(element)] : fields;
}
