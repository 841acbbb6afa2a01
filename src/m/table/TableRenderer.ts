/*
 * Writes a table's markup from start to end: the opening tag, the header row, the body's opening
 * tag, and at last the footer row. Header and footer share one path, in which a small record of
 * the row is passed from cell to cell and counts those written. The header pass also stores the
 * column order, the cell count and the pop-in, footer and hidden-header flags on the table. The
 * no-data row and the footer read them, so the header has to be written first.
 */
import Renderer from "../../core/rendering/Renderer";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import { ListMode } from "../enums";
import ListBaseRenderer from "../list/ListBaseRenderer";
import type Column from "./Column";
import type Table from "./Table";

type RowType = "Head" | "Foot";

const ROW_KINDS = {
  Head: { group: "thead", cell: "th", role: "columnheader", name: "Header" },
  Foot: { group: "tfoot", cell: "td", role: "gridcell", name: "Footer" },
} as const;

/** The header or footer row while it is being written. */
interface Row {
  rm: RenderWriter;
  table: Table;
  type: RowType;
  /** Whether none of the displayed columns has a header. */
  isHidden: boolean;
  /** Whether only one column is displayed, which then takes the whole width. */
  isSingle: boolean;
  /** The cells written so far. */
  cellCount: number;
}

const TableRenderer = Renderer.extend(ListBaseRenderer, {
  renderContainerAttributes(rm: RenderWriter): void {
    rm.addClass("qelMListTblCnt");
  },

  renderListStartAttributes(rm: RenderWriter, table: Table): void {
    rm.write("<table").addClass("qelMListTbl");
    // Only sets the state at rendering time. When the first such row comes or the last one goes
    // later, the table toggles this class itself.
    if (table._iItemNeedsColumn) rm.addClass("qelMListTblHasNav");
    if (!table.getFixedLayout()) rm.addStyle("table-layout", "auto");
  },

  getAriaRole(): string {
    return "grid";
  },

  renderListHeadAttributes(rm: RenderWriter, table: Table): void {
    // Has to precede the body, because rows follow the column order and the counts that this call
    // stores on the table.
    this.renderColumns(rm, table, "Head");
    rm.write(`<tbody id="${table.addNavSection(table.getId("tblBody"))}">`);
  },

  renderListEndAttributes(rm: RenderWriter, table: Table): void {
    rm.write("</tbody>");
    // The flag was set by the header pass of this same rendering, so it reflects the present
    // columns.
    if (table._hasFooter) this.renderColumns(rm, table, "Foot");
    rm.write("</table>");
  },

  renderNoData(rm: RenderWriter, table: Table): void {
    // The separator line is left out only if a title or toolbar stands directly above this row,
    // with no visible header row between them.
    const followsTitle = table._headerHidden && (table.getHeaderText() || table.getHeaderToolbar());
    rm.write(`<tr role="row" tabindex="-1" id="${table.getId("nodata")}"`);
    rm.addClass("qelMLIB").addClass("qelMListTblRow").addClass("qelMLIBTypeInactive");
    rm.addClass(!followsTitle && "qelMLIBShowSeparator").writeClasses();
    // Unlike a group header's title, this cell spans the type cell too. With two displayed columns
    // and no selection cell, that makes 3.
    rm.write(`><td role="gridcell" id="${table.getId("nodata-text")}" colspan="${table.getColCount()}"`);
    rm.write(' class="qelMListTblCell qelMListTblCellNoData">').writeEscaped(table.getNoDataText());
    rm.write("</td></tr>");
  },

  /** Writes the header or the footer row. The header settles the layout that all other rows follow. */
  renderColumns(rm: RenderWriter, table: Table, type: RowType): void {
    const columns = arrangeColumns(table);
    // A column that is only hidden at the present width is still written, so that it can be shown
    // again in place. Pop-in columns and those that can never be visible get no cell at all.
    const written = columns.filter((column) => column.getVisible() && !column.isPopin() && !column.isNeverVisible());
    const displayed = written.filter((column) => !column.isHidden());
    const isHead = type === "Head";
    // A header on a column that is hidden at this width does not keep the header row visible.
    const isHidden = isHead && !displayed.some((column) => column.getHeader());
    const row: Row = { rm, table, type, isHidden, isSingle: isHead && displayed.length === 1, cellCount: 0 };

    renderRow(row, written);
    // The footer pass stops here, since the rows already rendered rely on what the header pass has
    // stored.
    if (!isHead) return;
    table._aRenderedColumns = columns;
    table._hasPopin = columns.some((column) => column.getVisible() && column.isPopin());
    // Leaves out the cells that are written but hidden. Three columns and the type cell make 4
    // cells, and with two of the columns hidden the count is 2.
    table._colCount = row.cellCount - (written.length - displayed.length);
    table._hasFooter = written.some((column) => column.getFooter());
    table._headerHidden = isHidden;
  },
});

/** Resets the columns' positions for a new rendering, and returns the columns in display order. */
function arrangeColumns(table: Table): Column[] {
  // A column that gets no cell in this pass keeps the index -1, instead of a position from an
  // earlier rendering. The footer pass resets the indexes as well, and then assigns the same ones,
  // because it writes the same sequence of cells.
  table.getColumns().forEach((column, position) => {
    column.setIndex(-1);
    column.setInitialOrder(position);
  });
  return table.getColumns(true);
}

function renderRow(row: Row, columns: Column[]): void {
  const { rm, table } = row;
  const { group, name } = ROW_KINDS[row.type];
  // -1 puts the selection cell before the columns and 1 puts it after them. With any other value
  // there is none.
  const modeOrder = ListBaseRenderer.ModeOrder[table.getMode()];

  rm.write(`<${group}><tr tabindex="-1" role="rowheader" id="${table.addNavSection(table.getId(`tbl${name}`))}"`);
  // A header row without headers is still written with all its cells, so it can be shown later
  // without a new rendering.
  if (row.isHidden) rm.addClass("qelMListTblHeaderNone");
  else rm.addClass("qelMListTblRow").addClass(`qelMListTbl${name}`);
  rm.writeClasses().write(">");

  if (modeOrder === -1) renderSelectionCell(row);
  for (const column of columns) renderColumnCell(row, column);
  renderTypeCell(row);
  if (modeOrder === 1) renderSelectionCell(row);
  rm.write(`</tr></${group}>`);
}

function openCell({ rm, type }: Row): void {
  rm.write(`<${ROW_KINDS[type].cell} role="${ROW_KINDS[type].role}"`);
}

function closeCell(row: Row): void {
  row.rm.write(`</${ROW_KINDS[row.type].cell}>`);
  // Counts selection and type cells too, so the number before a column's cell is written is its
  // true position in the row.
  row.cellCount++;
}

function renderSelectionCell(row: Row): void {
  const { rm, table } = row;
  openCell(row);
  rm.write(' class="qelMListTblSelCol">');
  // The cell itself is written in every case, to keep the columns aligned with those of the rows.
  // Only the box depends on the mode and on a visible header.
  if (row.type === "Head" && !row.isHidden && table.getMode() === ListMode.MultiSelect) {
    rm.write('<div class="qelMLIBSelectM">');
    rm.renderControl(table._getSelectAllCheckbox());
    rm.write("</div>");
  }
  closeCell(row);
}

function renderColumnCell(row: Row, column: Column): void {
  const { rm, table, type } = row;
  const content = type === "Head" ? column.getHeader() : column.getFooter();
  // Has to be read before the cell is closed, which raises the count. The id below uses the same
  // number: the first column is at 0, or at 1 if a selection cell precedes it.
  column.setIndex(row.cellCount);

  openCell(row);
  rm.writeAttribute("id", table.getId(`tbl${type}${row.cellCount}`));
  rm.writeAttributeEscaped("data-qel-width", column.getWidth());
  rm.addClass(column.getStyleClass(true)).addClass("qelMListTblCell");
  rm.addClass(`qelMListTbl${ROW_KINDS[type].name}Cell`);
  // The width is left off a single header cell, but the attribute above still records it.
  if (column.getWidth() && !row.isSingle) rm.addStyle("width", column.getWidth());
  rm.addStyle("text-align", column.getCssAlign() || null);
  rm.writeClasses().writeStyles().write(">");
  if (content) rm.renderControl(column.applyAlignTo(content));
  closeCell(row);
}

function renderTypeCell(row: Row): void {
  const { rm, table, type } = row;
  openCell(row);
  rm.write(` class="qelMListTblNavCol" id="${table.getId(`tbl${type}Nav`)}"`);
  // The cell is written even if no row needs it, and the table then flips only this attribute when
  // that changes.
  if (!table._iItemNeedsColumn) rm.writeAttribute("aria-hidden", true);
  rm.write(">");
  closeCell(row);
}

export default TableRenderer;
