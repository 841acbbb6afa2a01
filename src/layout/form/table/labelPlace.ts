/*
 * Compares the labels of a rendered table with the columns they get, so the table must already be
 * in the document.
 */
import { visibleElements } from "../structure";
import type GridLayout from "./GridLayout";
import { LABEL_COLUMNS } from "./rowCells";

/** Returns whether a label has a word that does not fit into the label's columns beside the fields. */
export function lacksRoomForLabels(layout: GridLayout): boolean {
  const table = layout.getDomRef()!;
  const half = table.querySelector("col")!;
  // The first `col` stands for several columns: 320 pixels over a span of 8 make 40 each.
  const columnWidth = half.getBoundingClientRect().width / half.span;
  const containers = layout._getForm()?.getFormContainers() ?? [];
  const labels = containers.flatMap(visibleElements).map((element) => element.getLabelControl());

  table.classList.add("qelUiGridMeasured");
  const lacksRoom = labels.some((label) => {
    const data = label && layout.getLayoutDataForElement(label, "qel.ui.layout.form.GridElementData");
    // "auto" is no number and falls back to the usual label width.
    const columns = Number(data?.getHCells()) || LABEL_COLUMNS;
    return (label?.getDomRef()?.offsetWidth ?? 0) > columnWidth * columns;
  });
  table.classList.remove("qelUiGridMeasured");
  return lacksRoom;
}
