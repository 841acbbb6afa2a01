/*
 * Writes a table row as a `tr` with a cell per column and, while the table has pop-ins, a second
 * `tr` for the columns moved below. The inherited `render` does the row itself and calls back into
 * the overrides here for tags, classes and cells; the pop-in is added afterwards. Rendering also
 * leaves traces on the row: the pop-in's id and the header copies, which live until the next
 * rendering or the row's end.
 */
import { isA } from "../../base/classes";
import type Event from "../../base/Event";
import { madeByParent } from "../../base/managed/children";
import type Control from "../../core/Control";
import { TextAlign, VerticalAlign } from "../../core/enums";
import Renderer from "../../core/rendering/Renderer";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import { PopinDisplay } from "../enums";
import ListItemBaseRenderer from "../list/items/ListItemBaseRenderer";
import type Column from "./Column";
import type ColumnListItem from "./ColumnListItem";
import { isDuplicate } from "./merging";
import type Table from "./Table";

const ColumnListItemRenderer = Renderer.extend(ListItemBaseRenderer, {
  render(rm: RenderWriter, row: ColumnListItem): void {
    const table = row.getTable();
    // Without a table there are no columns to say which cells to write, so nothing is written.
    if (!table) return;
    ListItemBaseRenderer.render.call(this, rm, row);
    if (row.getVisible() && table.hasPopin()) this.renderPopin(rm, row, table);
  },

  openItemTag(rm: RenderWriter): void {
    rm.write("<tr");
  },

  closeItemTag(rm: RenderWriter): void {
    rm.write("</tr>");
  },

  handleNoFlex(): boolean {
    return false;
  },

  getAriaRole(): string {
    return "row";
  },

  getAriaLabelledBy(row: ColumnListItem): string | undefined {
    // Uses the computed id, because `_popinId` is set only when the pop-in is written, after the
    // row's own attributes.
    return row.getTable()?.hasPopin() ? `${row.getId()} ${popinIdOf(row)}` : undefined;
  },

  renderLIAttributes(rm: RenderWriter, row: ColumnListItem): void {
    rm.addClass("qelMListTblRow");
    if (row.getVAlign() !== VerticalAlign.Inherit) rm.addClass(`qelMListTblRow${row.getVAlign()}`);
  },

  renderModeContent(rm: RenderWriter, row: ColumnListItem, control: Control): void {
    openCell(rm, row).write(' class="qelMListTblSelCol">');
    ListItemBaseRenderer.renderModeContent.call(this, rm, row, control);
    rm.write("</td>");
  },

  renderLIContentWrapper(rm: RenderWriter, row: ColumnListItem): void {
    const table = row.getTable();
    if (!table) return;
    // Has to come before the pop-in is written, since that registers the new copies in the same
    // list.
    row.destroyClonedHeaders();

    table._getRenderedColumns().forEach((column, position) => {
      // The control is looked up by the column's initial order, so reordering columns moves the
      // cells without touching the row's `cells`.
      const cell = column._hasCells() && row._getCell(column);
      if (!cell) return;
      // Positions count columns without a cell too: if the second of three is a pop-in, the ids
      // end in `_cell0` and `_cell2`.
      openCell(rm, row).writeAttribute("id", row._getCellId(position));
      finishDataCell(rm, column, cell, !table.hasPopin() && column.getMergeDuplicates() && isDuplicate(column, cell));
    });
  },

  renderCounter(): void {},

  renderType(rm: RenderWriter, row: ColumnListItem): void {
    openCell(rm, row).write(' class="qelMListTblNavCol"');
    // A row that needs no type still gets the cell, which keeps its columns in line with the other
    // rows, but screen readers skip it.
    if (!row.needsTypeColumn()) rm.writeAttribute("aria-hidden", true);
    rm.write(">");
    ListItemBaseRenderer.renderType.call(this, rm, row);
    rm.write("</td>");
  },

  renderPopin(rm: RenderWriter, row: ColumnListItem, table: Table): void {
    // From here on `hasPopin()` is true, and `$Popin()` can find the element.
    row._popinId = popinIdOf(row);
    // The pop-in must directly follow its row, because `getItemByPopinEvent` takes the previous
    // sibling for the row.
    rm.write(`<tr class="qelMListTblSubRow" id="${row._popinId}" role="row" aria-owns="${row.getId()}">`);
    rm.write(`<td role="gridcell" colspan="${table.getColCount()}"><div class="qelMListTblSubCnt">`);
    for (const column of table._getRenderedColumns()) {
      if (column.getVisible() && column.isPopin()) renderPopinEntry(rm, row, column);
    }
    rm.write("</div></td></tr>");
  },
});

/**
 * The suffix must stay the one that `$Popin()` looks up in `ColumnListItem`.
 */
const popinIdOf = (row: ColumnListItem) => `${row.getId()}-sub`;

/**
 * Leaves the tag open, so that the caller can add attributes and must write the closing bracket.
 */
function openCell(rm: RenderWriter, row: ColumnListItem): RenderWriter {
  return rm.write(row.getSelected() ? '<td role="gridcell" aria-selected="true"' : '<td role="gridcell"');
}

/** Writes the rest of a cell. The content of a merged cell is invisible, and is written only for screen readers. */
function finishDataCell(rm: RenderWriter, column: Column, cell: Control, duplicate: boolean): void {
  const header = column.getHeader();
  if (header) rm.writeAttribute("aria-describedby", header.getId());
  rm.addClass("qelMListTblCell").addClass(column.getStyleClass(true));
  rm.addClass(duplicate && "qelMListTblCellDup");
  // Set on the control itself, so it must also be taken off again once the cell no longer repeats
  // the one above.
  cell.toggleStyleClass("qelMListTblCellDupCnt", duplicate);
  if (column.getVAlign() !== VerticalAlign.Inherit) rm.addStyle("vertical-align", column.getVAlign().toLowerCase());
  rm.addStyle("text-align", column.getCssAlign() || null);
  rm.writeClasses().writeStyles().write(">");

  // Applies the column's `hAlign` again, which also undoes the `Begin` that a stay in the pop-in
  // left on the control.
  if (!duplicate || rm.getConfiguration().getAccessibility()) rm.renderControl(column.applyAlignTo(cell));
  rm.write("</td>");
}

function renderPopinEntry(rm: RenderWriter, row: ColumnListItem, column: Column): void {
  const cell = row._getCell(column);
  const header = column.getHeader();
  // A column with neither cell nor header would leave an empty entry.
  if (!cell && !header) return;

  const display = column.getPopinDisplay();
  rm.write("<div").addClass("qelMListTblSubCntRow").addClass(column.getStyleClass()).writeClasses().write(">");
  if (header && display !== PopinDisplay.WithoutHeader) {
    rm.write('<div class="qelMListTblSubCntHdr">');
    rm.renderControl(copyHeader(row, column, header));
    rm.write('</div><div class="qelMListTblSubCntSpr">:</div>');
  }
  if (cell) {
    rm.write(`<div class="qelMListTblSubCntVal qelMListTblSubCntVal${display}">`);
    rm.renderControl(column.applyAlignTo(cell, TextAlign.Begin));
    rm.write("</div>");
  }
  rm.write("</div>");
}

/** Copies a header for a row's pop-in. The copy is a dependent of the column, and so is bound to the header's data. */
function copyHeader(row: ColumnListItem, column: Column, header: Control): Control {
  // Detaching first keeps the listener off the copy and, with the line below, leaves a single one
  // on the header however many rows copy it.
  const copy = header.detachEvent("_change", followHeader).clone();
  header.attachEvent("_change", followHeader);
  column.addDependent(madeByParent(copy));
  row.addClonedHeader(copy);
  return column.applyAlignTo(copy, TextAlign.Begin);
}

/** Renders the copies anew when a pop-in's header changes. The header has no node itself, so it would not see to that. */
function followHeader(event: Event<{ name: string }>): void {
  const header = event.getSource() as Control;
  const column = header.getParent();
  // The listener stays on after the column has left the pop-in, hence the check. Changes to a
  // bound property are skipped, as the copies have the same binding and follow by themselves.
  if (isA(column, "qel.m.Column") && column.isPopin() && !header.isBound(event.getParameter("name"))) {
    column.getParent()?.invalidate();
  }
}

export default ColumnListItemRenderer;
