import type Control from "../../core/Control";
import { leastWidth } from "../shared/leastWidths";
import { isNarrow } from "../shared/stretching";
import FieldLine from "./FieldLine";
import type FormElement from "./FormElement";

/**
 * Returns what gets a cell of its own: each field, or the line in which all of them stand if one that others follow would
 * leave a gap in its cell, or if cells that share `width` pixels would cut one. Fields that the application has arranged
 * keep their cells.
 */
export function cellContents(
  element: FormElement,
  isArranged: (field: Control) => boolean,
  { ignoresWidths = false, width = Infinity } = {},
): Control[] {
  const fields = element.getFields();
  const shown = fields.filter((field) => field.getVisible());
  const leavesGap = shown.slice(0, -1).some((field) => isNarrow(field, ignoresWidths));
  const isCut = shown.length > 1 && shown.some((field) => leastWidth(field) * shown.length > width);
  if (fields.some(isArranged) || !(leavesGap || isCut)) return fields;

  element._oLine ??= new FieldLine().setParent(element, null, true);
  element._oLine._bIgnoresWidths = ignoresWidths;
  return [element._oLine];
}
