// What a narrow table gives up, so that its words and fields keep their room.

import { findLayoutData } from "../../shared/layoutData";
import { leastWidth, scaled } from "../../shared/leastWidths";
import type FormContainer from "../FormContainer";
import type FormElement from "../FormElement";
import { CONTAINER_MIN_WIDTH, visibleContainers, visibleElements } from "../structure";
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

const rowDataOf = (layout: GridLayout, container: FormContainer, element: FormElement): RowData => ({
  element,
  isHalved: !!layout._bStacked && !isHalf(container),
  dataOf: (control) => findLayoutData(control, "qel.ui.layout.form.GridElementData"),
});

/** Returns whether a word of a label does not fit into its columns. */
export function lacksRoomForLabels(layout: GridLayout): boolean {
  const table = layout.getDomRef()!;
  const columnWidth = columnWidthOf(layout);
  const lacksRoom = (container: FormContainer) =>
    visibleElements(container).some((element) => {
      const label = element.getLabelControl();
      const columns = label && (fixedColumns(rowDataOf(layout, container, element), label) ?? LABEL_COLUMNS);
      return !!label && (label.getDomRef()?.offsetWidth ?? 0) > columnWidth * columns!;
    });

  table.classList.add("qelUiGridMeasured");
  const result = containersOf(layout).some(lacksRoom);
  table.classList.remove("qelUiGridMeasured");
  return result;
}

/** Room for some letters, which is enough where an application has set the number of columns */
const LETTERS = 64;

/** Returns the ids of the elements whose fields have no room in one row. */
export function crowdedElements(layout: GridLayout): string[] {
  const tableColumns = tableColumnsOf(layout);
  const columnWidth = columnWidthOf(layout);

  return containersOf(layout).flatMap((container) => {
    const columns = isHalf(container) ? HALF_COLUMNS : tableColumns;
    const isCrowded = (element: FormElement) => {
      const row = rowDataOf(layout, container, element);
      const [fields, label] = [element.getFields(), element.getLabelControl()];
      if (fields.length < 2) return false;
      const isArranged = fields.some((field) => row.dataOf(field));
      const labelColumns = label && !layout._bLabelsAbove ? (fixedColumns(row, label) ?? LABEL_COLUMNS) : 0;
      return fieldWidths(row, columns - labelColumns).some(
        ([field, share]) =>
          field.getVisible() && share * columnWidth < (isArranged ? scaled(LETTERS) : leastWidth(field)),
      );
    };
    return visibleElements(container)
      .filter(isCrowded)
      .map((element) => element.getId());
  });
}
