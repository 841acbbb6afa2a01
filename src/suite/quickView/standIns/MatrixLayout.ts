/*
 * Turns a tree of rows and cells into one HTML table in a single pass. Rows and cells are elements
 * without a renderer, so the layout's renderer writes their tags too and goes back to the render
 * manager only for the controls inside the cells.
 */
import { declareClass, published } from "../../../base/classes";
import Control from "../../../core/Control";
import type { RenderWriter } from "../../../core/rendering/RenderManager";
import type MatrixLayoutCell from "./MatrixLayoutCell";

/** Rows of cells, whose columns line up. */
@published
export default class MatrixLayout extends declareClass(Control, "qel.ui.brallow.layout.MatrixLayout", {
  properties: {
    /** The widths of the columns, from the first on. */
    widths: { type: "qel.ui.core.CSSSize[]" },
  },
  defaultAggregation: "rows",
  aggregations: { rows: { type: "qel.ui.brallow.layout.MatrixLayoutRow", multiple: true } },
  renderer: render,
}) {}

function render(rm: RenderWriter, layout: MatrixLayout): void {
  rm.write('<table role="presentation"').writeControlData(layout).addClass("qelUiQvMatrix").writeClasses();
  rm.write("><colgroup>");
  // Widths apply by position: a single width sizes the first column and leaves the others to the
  // browser. Without widths the column group stays empty.
  for (const width of layout.getWidths() ?? []) rm.write("<col").addStyle("width", width).writeStyles().write(">");
  rm.write("</colgroup><tbody>");
  for (const row of layout.getRows()) {
    rm.write("<tr").writeElementData(row).write(">");
    for (const cell of row.getCells()) renderCell(rm, cell);
    rm.write("</tr>");
  }
  rm.write("</tbody></table>");
}

function renderCell(rm: RenderWriter, cell: MatrixLayoutCell): void {
  rm.write("<td").writeElementData(cell).writeClasses(cell);
  // Lower-cases the property for the HTML attribute, so the default "Middle" becomes "middle".
  rm.writeAttributeEscaped("valign", cell.getVAlign().toLowerCase()).write(">");
  for (const control of cell.getContent()) rm.renderControl(control);
  rm.write("</td>");
}
