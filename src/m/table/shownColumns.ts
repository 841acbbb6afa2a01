// What has to follow when columns are shown or hidden without a rendering. The theme's media rules have a say in that,
// so it is the header cells in the page that are asked.

import { $ } from "../../platform/dom";
import { ListMode } from "../enums";
import type Table from "./Table";

function findShownHeaderCells(table: Table): HTMLElement[] {
  const cells = table.$("tblHeader").children().toArray();
  return cells.filter((cell) => getComputedStyle(cell).display !== "none");
}

export function fitSpanningCells(table: Table): void {
  const count = findShownHeaderCells(table).length;
  if (count === 0 || count === table._colCount) return;

  table._colCount = count;
  const rows = table.$("tblBody").children();
  rows.filter(".qelMListTblSubRow").add(table.$("nodata")).children().attr("colspan", count);
  rows.children(".qelMGHLICell").attr("colspan", table.getColSpan());
}

/**
 * Fits the header to the shown columns: a single column takes the whole width, and a row without headers takes no
 * height.
 */
export function fitHeader(table: Table): void {
  if (!table.getTableDomRef()) return;
  const cells = findShownHeaderCells(table).filter((cell) => cell.classList.contains("qelMListTblCell"));
  for (const cell of cells) cell.style.width = cells.length > 1 ? ($(cell).attr("data-qel-width") ?? "") : "";

  const hidden = cells.every((cell) => cell.childElementCount === 0);
  if (hidden !== table._headerHidden) switchHeader(table, hidden);
}

function switchHeader(table: Table, hidden: boolean): void {
  table._headerHidden = hidden;
  const row = table.$("tblHeader");
  row.toggleClass("qelMListTblHeaderNone", hidden).toggleClass("qelMListTblRow qelMListTblHeader", !hidden);
  table._startItemNavigation(true);

  // A header that was rendered hidden has no select-all check box.
  const lacksBox = table.getMode() === ListMode.MultiSelect && !table._selectAllCheckBox?.getDomRef();
  if (!hidden && lacksBox) table.invalidate();
}
