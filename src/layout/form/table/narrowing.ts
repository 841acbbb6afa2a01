// What a narrow table gives up, so that its words and fields keep their room.

import type Control from "../../../core/Control";
import { pixelsPerRem } from "../../../kit/dom";
import { findLayoutData } from "../../shared/layoutData";
import type FormContainer from "../FormContainer";
import { CONTAINER_MIN_WIDTH, visibleContainers, visibleElements } from "../structure";
import type GridLayout from "./GridLayout";
import { fieldWidths, fixedColumns, HALF_COLUMNS, LABEL_COLUMNS, type RowData } from "./rowCells";

/** The least width in pixels that a label leaves to a field: room for some letters and an icon. */
const FIELD_MIN_WIDTH = 80;

const ENTRY = "input:not([type=checkbox], [type=radio]), textarea";

const containersOf = (layout: GridLayout) => visibleContainers(layout._getForm()!);

const isHalf = (container: FormContainer) =>
  !!findLayoutData(container, "qel.ui.layout.form.GridContainerData")?.getHalfGrid();

/** Converts pixels that are meant for texts of the usual size. Larger ones need as much more room. */
const scaled = (pixels: number) => pixels * Math.max(1, pixelsPerRem() / 16);

export function lacksRoomForHalves(layout: GridLayout): boolean {
  if (layout.getSingleColumn() || !containersOf(layout).some(isHalf)) return false;
  return layout.getDomRef()!.offsetWidth < scaled(2 * CONTAINER_MIN_WIDTH);
}

/** Returns whether a word of a label, or a field beside a label, does not fit into its columns. */
export function lacksRoomForLabels(layout: GridLayout): boolean {
  const table = layout.getDomRef()!;
  const tableColumns = layout._isSingle() ? HALF_COLUMNS : 2 * HALF_COLUMNS;
  const columnWidth = table.offsetWidth / tableColumns;

  const lacksRoom = (container: FormContainer) =>
    visibleElements(container).some((element) => {
      const label = element.getLabelControl();
      if (!label) return false;
      const row: RowData = {
        element,
        isHalved: !!layout._bStacked && !isHalf(container),
        dataOf: (control) => findLayoutData(control, "qel.ui.layout.form.GridElementData"),
      };
      const columns = fixedColumns(row, label) ?? LABEL_COLUMNS;
      const free = (isHalf(container) ? HALF_COLUMNS : tableColumns) - columns;
      return (label.getDomRef()?.offsetWidth ?? 0) > columnWidth * columns || hasNarrowField(row, free, columnWidth);
    });

  table.classList.add("qelUiGridMeasured");
  const result = containersOf(layout).some(lacksRoom);
  table.classList.remove("qelUiGridMeasured");
  return result;
}

/** Looks only at fields that share the free columns. The others would get no wider below their label. */
function hasNarrowField(row: RowData, free: number, columnWidth: number): boolean {
  const isNarrow = ([field, columns]: [Control, number]) =>
    !fixedColumns(row, field) && columns * columnWidth < scaled(FIELD_MIN_WIDTH) && !!field.$().find(ENTRY).length;
  return fieldWidths(row, free).some(isNarrow);
}
