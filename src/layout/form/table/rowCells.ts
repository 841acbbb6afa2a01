// How the label and the fields of one element share a row of the grid form layout.

import type Control from "../../../core/Control";
import { log } from "../../../kit/log";
import type FormElement from "../FormElement";
import type GridElementData from "./GridElementData";

export const HALF_COLUMNS = 8;
export const LABEL_COLUMNS = 3;

/** What cells from the rows above leave of one row. */
export interface Reservation {
  /** The columns that they cover, plus `labelColumns`. */
  columns: number;
  /** Whether one of them covers the separator column. */
  coversSeparator: boolean;
  /** The width of the label cell beside them. */
  labelColumns: number;
}

/** Marks an element whose label has had its row, so that its full-size field comes next. */
export const FULL = "full";

/**
 * The cells that earlier fields have reserved: the marker `FULL` alone, or a reservation for each of the following
 * rows.
 */
export type ReservedCells = (Reservation | typeof FULL)[];

export interface Cell {
  columns: number;
  rows?: number;
  className?: string;
  control?: Control | null;
}

/** What the widths of a row's fields depend on. */
export interface RowData {
  element: FormElement;
  /** The fields, or the line in which they stand. */
  fields: Control[];
  /** Whether the columns are twice as wide as those that the layout data counts. */
  isHalved: boolean;
  dataOf(control: Control): GridElementData | undefined;
}

export interface Row extends RowData {
  half: boolean;
  columns: number;
  separator: boolean;
  /** Whether every label has a row of its own, above that of its fields. */
  labelsAbove: boolean;
  /** The reservations, which are updated for the next row while the cells are made. */
  reserved: ReservedCells;
}

export const reservationAt = (reserved: ReservedCells, index: number): Reservation | undefined => {
  const entry = reserved.at(index);
  return entry === FULL ? undefined : entry;
};

export function cellsOf(row: Row): Cell[] {
  const { fields } = row;
  const isFullSize = fields.length === 1 && row.dataOf(fields[0])?.getHCells() === FULL;
  return isFullSize || row.labelsAbove ? cellsBelowLabel(row, isFullSize) : sharedCells(row);
}

function cellsBelowLabel(row: Row, isFullSize: boolean): Cell[] {
  const { element, reserved } = row;
  if (reservationAt(reserved, 0)) {
    reportOverflow(element);
    return [];
  }

  const columns = row.columns + Number(row.separator);
  const label = element.getLabelControl();
  if (label && reserved[0] !== FULL) {
    reserved.push(FULL);
    return [{ columns, className: "qelUiGridLabelFull", control: label }];
  }

  reserved.shift();
  if (!isFullSize) return fieldCells(row, row.columns, 0, row.separator);
  const [field] = row.fields;
  const rows = row.half ? rowsOf(row, field) : 1;
  reserve(reserved, rows - 1, { columns, coversSeparator: false, labelColumns: 0 });
  return [{ columns, rows, control: field }];
}

function sharedCells(row: Row): Cell[] {
  const above = reservationAt(row.reserved, 0);
  row.reserved.shift();

  const label = row.element.getLabelControl();
  const labelColumns = above?.labelColumns || (label ? (fixedColumns(row, label) ?? LABEL_COLUMNS) : 0);
  const covered = above ? above.columns - above.labelColumns : 0;
  const separatorIsOpen = row.separator && !row.half && !above?.coversSeparator;
  const cells = fieldCells(row, row.columns - covered - labelColumns, labelColumns, separatorIsOpen);
  return labelColumns ? [{ columns: labelColumns, className: "qelUiGridLabel", control: label }, ...cells] : cells;
}

/**
 * Returns the fields' cells, and an empty one for what is left. The cell that reaches the middle also covers the
 * separator column.
 */
function fieldCells(row: Row, free: number, labelColumns: number, separatorIsOpen: boolean): Cell[] {
  const cells: Cell[] = [];
  let used = 0;
  for (const [field, columns] of fieldWidths(row, free)) {
    if (used + columns > free) {
      reportOverflow(row.element);
      break;
    }
    used += columns;
    const coversSeparator = separatorIsOpen && used >= Math.floor(free / 2);
    if (coversSeparator) separatorIsOpen = false;

    const rows = rowsOf(row, field);
    reserve(row.reserved, rows - 1, { columns, coversSeparator, labelColumns });
    cells.push({ columns: columns + Number(coversSeparator), rows, control: field });
  }
  if (used < free) cells.push({ columns: free - used + Number(separatorIsOpen) });
  return cells;
}

/**
 * Returns the columns of each field. Fields without a number share what the others leave, and the last of them gets the
 * remainder.
 */
export function fieldWidths(row: RowData, free: number): [Control, number][] {
  const { fields } = row;
  const fixed = fields.map((field) => fixedColumns(row, field));
  const autoColumns = fixed.reduce<number>((left, columns) => left - (columns ?? 0), free);
  const autoCount = fixed.filter((columns) => !columns).length;
  const share = Math.max(Math.floor(autoColumns / autoCount), 1);
  const lastShare = Math.max(autoColumns - share * (autoCount - 1), share);
  const lastAuto = fixed.lastIndexOf(undefined);
  return fields.map((field, index) => [field, fixed[index] ?? (index === lastAuto ? lastShare : share)]);
}

/** Enters one cell into the reservations of the next rows. */
function reserve(reserved: ReservedCells, rowCount: number, cell: Reservation): void {
  for (let index = 0; index < rowCount; index++) {
    const earlier = reservationAt(reserved, index);
    reserved[index] = {
      columns: (earlier?.columns ?? cell.labelColumns) + cell.columns,
      coversSeparator: cell.coversSeparator || !!earlier?.coversSeparator,
      labelColumns: cell.labelColumns,
    };
  }
}

export function fixedColumns(row: RowData, control: Control): number | undefined {
  const columns = Number(row.dataOf(control)?.getHCells()) || undefined;
  return columns && row.isHalved ? Math.ceil(columns / 2) : columns;
}

/** Below its label, a field has no rows beside it that it could cover. */
const rowsOf = (row: Row, field: Control) => (row.labelsAbove ? 1 : (row.dataOf(field)?.getVCells() ?? 1));

function reportOverflow(element: FormElement): void {
  log.error(`Element "${element.getId()}" - Too much fields for one row!`, "Renderer", "GridLayout");
}
