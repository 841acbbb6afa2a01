import type Control from "../../core/Control";
import { isNarrow } from "../shared/stretching";
import FieldLine from "./FieldLine";
import type FormElement from "./FormElement";

/**
 * Returns what gets a cell of its own: each field, or the line in which all of them stand if one that others follow would
 * leave a gap in its cell. Fields that the application has arranged keep their cells.
 */
export function cellContents(
  element: FormElement,
  isArranged: (field: Control) => boolean,
  ignoresWidths = false,
): Control[] {
  const fields = element.getFields();
  const shown = fields.filter((field) => field.getVisible());
  if (fields.some(isArranged) || !shown.slice(0, -1).some((field) => isNarrow(field, ignoresWidths))) return fields;

  element._oLine ??= new FieldLine().setParent(element, null, true);
  element._oLine._bIgnoresWidths = ignoresWidths;
  return [element._oLine];
}

export function labelAndContents(element: FormElement, isArranged: (field: Control) => boolean): Control[] {
  const label = element.getLabelControl();
  const cells = cellContents(element, isArranged);
  return label ? [label, ...cells] : cells;
}
