// How many of a container grid's twelve columns its labels and fields take.

import type Control from "../../../core/Control";
import type Element from "../../../core/Element";
import { clamp } from "../../../platform/numbers";
import type GridData from "../../grid/GridData";
import { COLUMNS, type Size, SIZES } from "../../grid/ranges";
import { gridDataOf } from "../../shared/layoutData";
import { beginsLow } from "../../shared/stretching";
import { cellContents } from "../cellContents";
import type FormContainer from "../FormContainer";
import type FormElement from "../FormElement";
import type ResponsiveGridLayout from "./ResponsiveGridLayout";

const LABEL_CLASS = "qelUiFormResGridLbl";

const SPAN_GETTERS = {
  L: "_getEffectiveSpanLarge",
  M: "_getEffectiveSpanMedium",
  S: "_getEffectiveSpanSmall",
} as const;

/** For a text beside a field. */
const LOW_CLASS = "qelUiFormResGridLow";

const hasGridData = (field: Control) => !!gridDataOf(field);

export const gridContents = (element: FormElement): Control[] => cellContents(element, hasGridData);

const isBesideField = (element: FormElement) =>
  element.getFields().some((field) => field.getVisible() && !beginsLow(field));

const ownSpan = (element: Element, size: Size) => gridDataOf(element)?.[SPAN_GETTERS[size]]();

/** Returns a span such as "L4 M2 S12", with each count limited to 1 to 12. */
export function spanText(spanFor: (size: Size) => number): string {
  return SIZES.map((size) => size + clamp(spanFor(size), 1, COLUMNS)).join(" ");
}

/**
 * Returns the grid data for a label or field. One without its own gets the layout's scratch data, valid until the next
 * call.
 */
export function cellDataFor(layout: ResponsiveGridLayout, container: FormContainer, control: Control): GridData {
  const element = control.getParent<FormElement>()!;
  const label = element.getLabelControl();
  const data = gridDataOf(control) ?? layout.oDummyLayoutData;
  const isScratch = data === layout.oDummyLayoutData;

  const lowClass = beginsLow(control) && isBesideField(element) ? LOW_CLASS : "";
  if (control === label) {
    data._setStylesInternal(`${LABEL_CLASS} ${lowClass}`.trim());
    if (isScratch) data.setSpan(spanText((size) => labelSpan(layout, container, size))).setLinebreak(true);
  } else if (isScratch) {
    const sharing = gridContents(element).filter((field) => !hasGridData(field));
    const isFirst = control === sharing[0];
    const spanFor = (size: Size) => {
      const besideLabel = (label ? ownSpan(label, size) : undefined) ?? labelSpan(layout, container, size);
      if (size === "S" && besideLabel >= COLUMNS) return COLUMNS;
      const free = freeSpan(layout, element, besideLabel, size);
      return Math.floor(free / sharing.length) + (isFirst ? free % sharing.length : 0);
    };
    data.setSpan(spanText(spanFor)).setLinebreak(isFirst && !label);
    data._setStylesInternal(lowClass);
  }
  return data;
}

/**
 * Returns a label's columns: `labelSpanL` where containers stand side by side, `labelSpanM` where they have the full
 * width.
 */
function labelSpan(layout: ResponsiveGridLayout, container: FormContainer, size: Size): number {
  if (size === "S") return layout.getLabelSpanS();
  const isAlwaysAlone =
    ownSpan(container, "L") === COLUMNS ||
    layout._getForm()?.getFormContainers().length === 1 ||
    layout.getColumnsL() === 1;
  const hasNeighbours = !isAlwaysAlone && (size === "L" || layout.getColumnsM() > 1);
  return hasNeighbours ? layout.getLabelSpanL() : layout.getLabelSpanM();
}

/**
 * Returns the columns left for the fields without grid data. A label or field that needs a row of its own takes none
 * away.
 */
function freeSpan(layout: ResponsiveGridLayout, element: FormElement, besideLabel: number, size: Size): number {
  let free = COLUMNS - layout[`getEmptySpan${size}`]();
  if (element.getLabelControl() && besideLabel < COLUMNS) free -= besideLabel;
  for (const field of element.getFields()) {
    const span = ownSpan(field, size);
    if (span && span < free) free -= span;
  }
  return free;
}
