/*
 * Writes a grid form as one table with fixed column widths, row by row. Containers are taken in
 * order: a half shares its rows with the next container if that is a visible half too, and one of
 * full size has its rows to itself. The rows are tied together by the list of reserved cells,
 * whose first entry stands for the row to be written next. Each element's cells are worked out
 * from that list, `FULL` in front asks for another row for the same element, and entries that
 * remain at the end become empty rows. The layout's measured flags, such as `_bStacked`, are only
 * read here.
 */
import type Control from "../../../core/Control";
import { writeTooltip } from "../../../core/rendering/attributes";
import Renderer from "../../../core/rendering/Renderer";
import type { RenderWriter } from "../../../core/rendering/RenderManager";
import Device from "../../../kit/Device";
import { cellContents, lineOf } from "../cellContents";
import type Form from "../Form";
import type FormContainer from "../FormContainer";
import type FormElement from "../FormElement";
import FormLayoutRenderer from "../FormLayoutRenderer";
import { isCollapsed, visibleElements } from "../structure";
import { formTitleLevel } from "../titles";
import type GridContainerData from "./GridContainerData";
import type GridElementData from "./GridElementData";
import type GridLayout from "./GridLayout";
import { type Cell, cellsOf, FULL, HALF_COLUMNS, reservationAt, type ReservedCells, type Row } from "./rowCells";

const SEPARATOR_CELL = "<td></td>";

/** One of two containers that stand side by side, while their rows are written. */
interface Side {
  /** The elements that are still to come. */
  elements: FormElement[];
  /**
   * What cells from earlier rows cover in the coming ones, with the next row at index 0. A covered
   * row takes one entry off in `renderSide`; for other rows, `renderElement` hands back the list
   * for the row that follows.
   */
  reserved: ReservedCells;
}

/** The base of the table's steps. Its `renderElement` takes other arguments, and is replaced. */
const BaseRenderer: Omit<typeof FormLayoutRenderer, "renderElement"> = FormLayoutRenderer;

const GridLayoutRenderer = Renderer.extend(BaseRenderer, {
  renderForm(rm: RenderWriter, layout: GridLayout, form: Form): void {
    const columns = layout._isSingle() ? HALF_COLUMNS : 2 * HALF_COLUMNS;
    // One half-size container is enough to add the separator column to the whole table, so that
    // full rows then span 17 columns instead of 16. In a single column `isHalfSize` is false for
    // every container, and the table keeps 8.
    const separator = form.getFormContainers().some((container) => this.isHalfSize(layout, container));
    const allColumns = columns + Number(separator);

    openTable(rm, layout, separator);
    if (form.getTitle()) {
      rm.write('<tr class="qelUiGridTitle"><th').writeAttribute("colspan", allColumns).write(">");
      this.renderTitle(rm, form.getTitle(), undefined, false, formTitleLevel(), form.getId());
      rm.write("</th></tr>");
    }
    this.renderContainerRows(rm, layout, form, columns, separator);
    showEveryColumnToInternetExplorer(rm, allColumns);
    rm.write("</tbody></table>");
  },

  renderContainerRows(rm: RenderWriter, layout: GridLayout, form: Form, columns: number, separator: boolean): void {
    const containers = form.getFormContainers();
    for (const container of containers) container._checkProperties();

    for (let container = containers.shift(); container; container = containers.shift()) {
      if (!container.getVisible()) continue;
      if (this.isHalfSize(layout, container)) {
        // Only the direct successor can be a partner, so an invisible container after a half
        // leaves that half alone in its rows. The partner is shifted off here, or else the loop
        // would write it a second time.
        const hasPartner = containers.at(0)?.getVisible() && this.isHalfSize(layout, containers[0]);
        this.renderContainerHalfSize(rm, layout, container, hasPartner ? containers.shift() : undefined, columns);
      } else {
        this.renderContainerFullSize(rm, layout, container, columns, separator);
      }
    }
  },

  renderContainerFullSize(
    rm: RenderWriter,
    layout: GridLayout,
    container: FormContainer,
    columns: number,
    separator: boolean,
  ): void {
    if (container.getTitle()) {
      rm.write("<tr>");
      this.renderHeaderCell(rm, container, columns + Number(separator));
      rm.write("</tr>");
    }
    if (isCollapsed(container)) return;

    let reserved: ReservedCells = [];
    for (const element of visibleElements(container)) {
      // A field of two rows beside a label, "3 13x2", covers the next row entirely. That row must
      // still exist for the rowspan to count, so it is written without cells before the next
      // element begins.
      for (; isCovered(reserved, columns); reserved.shift()) writeEmptyRows(rm, 1);
      do {
        rm.write("<tr");
        // An element with a full-size field takes two rows, first the label and then the field.
        // Only the first gets the element's data, since the same id must not occur twice in the
        // page.
        if (reserved[0] !== FULL) rm.writeElementData(element).addClass("qelUiFormElement").writeClasses();
        rm.write(">");
        reserved = this.renderElement(rm, layout, element, false, columns, separator, reserved);
        rm.write("</tr>");
      } while (reserved[0] === FULL);
    }
    // Gives the last fields the rows that their rowspans still need. Otherwise they would reach
    // into the next container's rows and push its cells aside.
    writeEmptyRows(rm, reserved.length);
  },

  /** Writes containers that take half of the table. `columns` counts the columns of the whole table. */
  renderContainerHalfSize(
    rm: RenderWriter,
    layout: GridLayout,
    first: FormContainer,
    second: FormContainer | null | undefined,
    columns: number,
  ): void {
    const half = columns / 2;
    if (first.getTitle() || second?.getTitle()) {
      rm.write("<tr>");
      this.renderHeaderCell(rm, first, half);
      rm.write(SEPARATOR_CELL);
      this.renderHeaderCell(rm, second, half);
      rm.write("</tr>");
    }

    const sides = [sideOf(first), sideOf(second)];
    while (sides.some(({ elements }) => elements.length > 0)) {
      // A covered side needs a row even if neither side has a visible element next, because its
      // rowspan counts on that row.
      if (sides.some(({ elements, reserved }) => elements.at(0)?.getVisible() || isCovered(reserved, half))) {
        rm.write("<tr>");
        this.renderSide(rm, layout, sides[0], half);
        rm.write(SEPARATOR_CELL);
        this.renderSide(rm, layout, sides[1], half);
        rm.write("</tr>");
      } else {
        // Both sides start with an invisible element or have none left, so these are dropped
        // without a row. This also brings the loop to its end, as `sideOf` keeps invisible
        // elements in the list.
        for (const { elements } of sides) elements.shift();
      }
    }
    // Both sides share the rows, so the longer remainder suffices: with 2 and 1 rows reserved, 2
    // are written.
    writeEmptyRows(rm, Math.max(...sides.map(({ reserved }) => reserved.length)));
  },

  /** Writes one half of a row, and advances that side to its next row. */
  renderSide(rm: RenderWriter, layout: GridLayout, side: Side, columns: number): void {
    if (isCovered(side.reserved, columns)) {
      const labelColumns = reservationAt(side.reserved, 0)?.labelColumns;
      // The covered width includes the label's columns, though the field's cell spans only its
      // own: 3 and 5 make up the 8. The label's part needs a blank cell, or the separator and the
      // other side would slide to the left.
      if (labelColumns) writeCell(rm, { columns: labelColumns });
      side.reserved.shift();
      return;
    }

    const element = side.elements.at(0);
    // A side that has run out, or whose next element is invisible, still fills its half with a
    // blank cell, so that the other side stays in place.
    if (!element?.getVisible()) writeCell(rm, { columns });
    else side.reserved = this.renderElement(rm, layout, element, true, columns, false, side.reserved);
    // While `FULL` is in front, the element stays first in the list, and its field follows in the
    // next row.
    if (side.reserved[0] !== FULL) side.elements.shift();
  },

  renderHeaderCell(rm: RenderWriter, container: FormContainer | null | undefined, columns: number): void {
    rm.write('<td class="qelUiGridHeader"').writeAttribute("colspan", columns);
    if (container) writeTooltip(rm, container);
    rm.write(">");
    if (container) {
      const expander = container._oExpandButton;
      this.renderTitle(rm, container.getTitle(), expander, container.getExpandable(), false, container.getId());
    }
    rm.write("</td>");
  },

  /** Writes the cells of one row, and returns what is reserved in the next rows. */
  renderElement(
    rm: RenderWriter,
    layout: GridLayout,
    element: FormElement,
    half: boolean,
    columns: number,
    separator: boolean,
    reserved: ReservedCells,
  ): ReservedCells {
    const container = element.getParent<FormContainer>()!;
    const dataOf = (control: Control) => this.getElementData(layout, control);
    const isCrowded = !!layout._aCrowded?.includes(element.getId());
    // Sizes in a container of full width are meant for 16 columns. Once halves are stacked there
    // are only 8, so `isHalved` marks them for halving, and 10 cells become 5. Half-size
    // containers had 8 columns all along and keep their numbers.
    const row: Row = {
      element,
      fields: isCrowded ? [lineOf(element)] : cellContents(element, (field) => !!dataOf(field), true),
      isHalved: !!layout._bStacked && !this.getContainerData(layout, container)?.getHalfGrid(),
      dataOf,
      half,
      columns,
      separator,
      reserved,
      labelsAbove: !!layout._bLabelsAbove,
    };
    for (const cell of cellsOf(row)) writeCell(rm, cell);
    // This is the same list that went into `row`, so it is up to date only after the loop has gone
    // through all cells.
    return reserved;
  },

  isHalfSize(layout: GridLayout, container: FormContainer): boolean {
    return !layout._isSingle() && !!this.getContainerData(layout, container)?.getHalfGrid();
  },

  getContainerData(layout: GridLayout, container: FormContainer): GridContainerData | undefined {
    return layout.getLayoutDataForElement(container, "qel.ui.layout.form.GridContainerData");
  },

  getElementData(layout: GridLayout, control: Control): GridElementData | undefined {
    return layout.getLayoutDataForElement(control, "qel.ui.layout.form.GridElementData");
  },
});

function openTable(rm: RenderWriter, layout: GridLayout, separator: boolean): void {
  rm.write('<table role="presentation" cellpadding="0" cellspacing="0"').writeControlData(layout);
  rm.addStyle("border-collapse", "collapse").addStyle("table-layout", "fixed").addStyle("width", "100%");
  rm.addClass("qelUiGrid").writeStyles().writeClasses().write(`><colgroup><col span="${HALF_COLUMNS}">`);
  if (separator) rm.write('<col class="qelUiGridSpace" span="1">');
  if (!layout._isSingle()) rm.write(`<col span="${HALF_COLUMNS}">`);
  rm.write("</colgroup><tbody>");
}

/**
 * A collapsed or absent container yields no elements, so its side shows blank cells beside a
 * partner that has rows.
 */
function sideOf(container: FormContainer | null | undefined): Side {
  return { elements: container && !isCollapsed(container) ? container.getFormElements() : [], reserved: [] };
}

/** Returns whether cells from the rows above cover all of the next row. */
const isCovered = (reserved: ReservedCells, columns: number) => (reservationAt(reserved, 0)?.columns ?? 0) >= columns;

/**
 * Without a control the cell stays empty but still takes up its columns, which is how gaps and the
 * separator's neighbours are filled.
 */
function writeCell(rm: RenderWriter, { columns, rows = 1, className, control }: Cell): void {
  rm.write("<td").addClass(className).writeClasses();
  if (columns > 1) rm.writeAttribute("colspan", columns);
  if (rows > 1) rm.writeAttribute("rowspan", rows);
  rm.write(">").renderControl(control);
  rm.write("</td>");
}

function writeEmptyRows(rm: RenderWriter, count: number): void {
  rm.write("<tr></tr>".repeat(count));
}

/**
 * Helps Internet Explorer, which gives a column of a fixed table its width only if some cell takes exactly that column.
 */
function showEveryColumnToInternetExplorer(rm: RenderWriter, columns: number): void {
  if (!Device.browser.internet_explorer || Device.browser.version < 9) return;
  const cell = '<td style="visibility:hidden;padding:0;height:0"></td>';
  rm.write('<tr style="visibility:hidden">', cell.repeat(columns), "</tr>");
}

export default GridLayoutRenderer;
