// In a table of fixed layout, some old browsers count a cell's padding and border into its width.

import { $ } from "../../platform/dom";

const PROBE_WIDTH = 5;

export function measureContentBoxSupport(): boolean {
  const table = document.createElement("table");
  table.style.cssText = `position: absolute; left: -999px; top: -999px; table-layout: fixed; width: ${PROBE_WIDTH}px`;
  const cell = table.insertRow().insertCell();
  cell.style.cssText = `width: ${PROBE_WIDTH}px; padding: 1px; border: 1px solid transparent`;

  document.documentElement.append(table);
  const width = $(cell).width();
  table.remove();
  return width === PROBE_WIDTH;
}

export function widenByPadding(cell: HTMLElement): void {
  const width = `${2 * ($(cell).outerWidth() ?? 0) - ($(cell).width() ?? 0)}px`;
  cell.setAttribute("data-qel-width", width);
  cell.style.width = width;
}
