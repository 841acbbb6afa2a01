// What a narrow table gives up, so that its words and fields keep their room.

import { findLayoutData } from "../../shared/layoutData";
import type FormContainer from "../FormContainer";
import type FormElement from "../FormElement";
import { CONTAINER_MIN_WIDTH, leastWidth, scaled, visibleContainers, visibleElements } from "../structure";
import type GridLayout from "./GridLayout";
import { fieldWidths, fixedColumns, HALF_COLUMNS, LABEL_COLUMNS, type RowData } from "./rowCells";

const containersOf = (layout: GridLayout) => visibleContainers(layout._getForm()!);

const isHalf = (container: FormContainer) =>
  !!findLayoutData(container, "qel.ui.layout.form.GridContainerData")?.getHalfGrid();

export function lacksRoomForHalves(layout: GridLayout): boolean {
  if (layout.getSingleColumn() || !containersOf(layout).some(isHalf)) return false;
  return layout.getDomRef()!.offsetWidth < scaled(2 * CONTAINER_MIN_WIDTH);
}

const tableColumnsOf = (layout: GridLayout) => (layout._isSingle() ? HALF_COLUMNS : 2 * HALF_COLUMNS);

function columnWidthOf(layout: GridLayout): number {
  const table = layout.getDomRef()!;
  const gap = table.querySelector<HTMLElement>(".qelUiGridSpace")?.offsetWidth ?? 0;
  return (table.offsetWidth - gap) / tableColumnsOf(layout);
}

const rowOf = (layout: GridLayout, container: FormContainer, element: FormElement): RowData => ({
  element,
  fields: element.getFields(),
  isHalved: !!layout._bStacked && !isHalf(container),
  dataOf: (control) => findLayoutData(control, "qel.ui.layout.form.GridElementData"),
});

/** Beside a label, fields need room for more than a few words. */
const FIELDS_MIN_WIDTH = 200;

/** Returns whether a word of a label does not fit into its columns, or the fields beside the labels have little room. */
export function lacksRoomForLabels(layout: GridLayout): boolean {
  const table = layout.getDomRef()!;
  const columnWidth = columnWidthOf(layout);
  const rowColumns = containersOf(layout).some(isHalf) ? HALF_COLUMNS : tableColumnsOf(layout);
  if (columnWidth * (rowColumns - LABEL_COLUMNS) < scaled(FIELDS_MIN_WIDTH)) return true;
  const lacksRoom = (container: FormContainer) =>
    visibleElements(container).some((element) => {
      const label = element.getLabelControl();
      const columns = label && (fixedColumns(rowOf(layout, container, element), label) ?? LABEL_COLUMNS);
      return !!label && (label.getDomRef()?.offsetWidth ?? 0) > columnWidth * columns!;
    });

  table.classList.add("qelUiGridMeasured");
  const result = containersOf(layout).some(lacksRoom);
  table.classList.remove("qelUiGridMeasured");
  return result;
}

/** Returns the ids of the elements with a field that has too few columns. Their fields share one cell. */
export function findCrowded(layout: GridLayout): string[] {
  const tableColumns = tableColumnsOf(layout);
  const columnWidth = columnWidthOf(layout);

  return containersOf(layout).flatMap((container) => {
    const columns = isHalf(container) ? HALF_COLUMNS : tableColumns;
    const isCrowded = (element: FormElement) => {
      const row = rowOf(layout, container, element);
      const label = layout._bLabelsAbove ? null : element.getLabelControl();
      const labelColumns = label ? (fixedColumns(row, label) ?? LABEL_COLUMNS) : 0;
      const widths = fieldWidths(row, columns - labelColumns);
      return widths.some(([field, share]) => field.getVisible() && share * columnWidth < leastWidth(field));
    };
    return visibleElements(container)
      .filter(isCrowded)
      .map((element) => element.getId());
  });
}
