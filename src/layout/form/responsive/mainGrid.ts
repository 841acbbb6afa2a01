// Keeps the grids and panels of a responsive grid layout in step with the containers of its form.

import type Control from "../../../core/Control";
import { getCore } from "../../../kit/core";
import Grid from "../../grid/Grid";
import GridData from "../../grid/GridData";
import { COLUMNS, type Size } from "../../grid/ranges";
import { gridDataOf } from "../../shared/layoutData";
import type Form from "../Form";
import type FormContainer from "../FormContainer";
import { needsPanel, visibleContainers } from "../structure";
import {
  _changeGetLayoutDataOfGrid,
  _createGrid,
  _deleteGrid,
  applyBreakpoints,
  type ContainerGrid,
  FORM_GRID,
} from "./containerGrid";
import { _deletePanel, cellsOf, type Entry, fillWith, obsoleteIds } from "./entries";
import type ResponsiveGridLayout from "./ResponsiveGridLayout";
import ResponsiveGridLayoutPanel from "./ResponsiveGridLayoutPanel";
import { spanText } from "./spans";

/** The outer grid, with a cell for each visible container. */
export interface MainGrid extends Grid {
  /** Whether more than one container is visible. */
  _bInUse?: boolean;
}

/**
 * Brings layout.mContainers in line with the form: a kept or new entry for each visible container,
 * fresh line break data on its cell, and no entry for the ids that obsoleteIds reports.
 * _createMainGrid takes its cells from the same map, so this must run first.
 */
export function _createPanels(layout: ResponsiveGridLayout, form: Form): void {
  for (const container of form.getFormContainers()) container._checkProperties();

  const containers = visibleContainers(form);
  containers.forEach((container, index) => {
    const [panel, grid] = (layout.mContainers[container.getId()] = updatedEntry(layout, container));
    // The panel is the cell when there is one, because it holds the grid as its content. Positions
    // count from 1 here, as the remainder tests for line breaks expect.
    _setLayoutDataForLinebreak(layout, panel ?? grid, container, index + 1, containers[index + 1], containers.length);
  });
  for (const id of obsoleteIds(form, layout.mContainers)) _cleanContainer(layout, id);
}

/**
 * Keeps the grid of an existing entry and changes only what is around it: a panel is added when
 * needsPanel starts to hold and dropped when it no longer does.
 */
function updatedEntry(layout: ResponsiveGridLayout, container: FormContainer): Entry<ContainerGrid> {
  const [panel, grid] = layout.mContainers[container.getId()] ?? newEntry(layout, container);
  const framed = needsPanel(container);
  _changeGetLayoutDataOfGrid(grid, framed);
  if (framed) return [panel ?? _createPanel(layout, container, grid), grid];
  _deletePanel(panel);
  return [undefined, grid];
}

/** Creates a container's grid, after taking its ids from the layout that showed the container before. */
function newEntry(layout: ResponsiveGridLayout, container: FormContainer): Entry<ContainerGrid> {
  // This layout has no entry for the container, so the lookup goes by id. The grid found leads to
  // the layout that still holds it, for example after the form was given another layout.
  const formerLayout = getCore().byId<ContainerGrid>(`${container.getId()}--Grid`)?._oLayout;
  if (formerLayout) _cleanContainer(formerLayout, container.getId());
  return [undefined, _createGrid(layout, container)];
}

function _createPanel(layout: ResponsiveGridLayout, container: FormContainer, grid: Grid): ResponsiveGridLayoutPanel {
  return new ResponsiveGridLayoutPanel(`${container.getId()}---Panel`, { container, layout, content: grid });
}

/**
 * The container must have an entry, since destructuring undefined throws.
 */
export function _cleanContainer(layout: ResponsiveGridLayout, containerId: string): void {
  const [panel, grid] = layout.mContainers[containerId];
  _deleteGrid(grid);
  _deletePanel(panel);
  delete layout.mContainers[containerId];
}

/**
 * The minimum of 1 matters for a property set to 0: a remainder by 0 is NaN, and no cell would
 * then start or end a row.
 */
const columnsOf = (layout: ResponsiveGridLayout, size: Size) =>
  size === "S" ? 1 : Math.max(layout[`getColumns${size}`](), 1);

/**
 * Sets the cell's line breaks and row classes; `position` counts from 1. Does nothing if the container has grid data of
 * its own.
 */
function _setLayoutDataForLinebreak(
  layout: ResponsiveGridLayout,
  cell: Control,
  container: FormContainer,
  position: number,
  next: FormContainer | undefined,
  count: number,
): void {
  if (gridDataOf(container)) return;

  const nextData = next && gridDataOf(next);
  // With 5 containers in 2 columns, positions 1, 3 and 5 break the line, 2 and 4 end a row, and
  // only 5 is in the last row, the third. With 1 column the remainder is 0, so nothing breaks; the
  // default span of 12 fills the row instead.
  const [large, medium] = (["L", "M"] as const).map((size) => {
    const columns = columnsOf(layout, size);
    // A following container whose own data breaks the line ends the row early, so this cell is the
    // last of its row but not in the last row.
    const nextBreaks = nextData?.getLinebreak() || nextData?.[`getLinebreak${size}`]();
    const isInLastRow = Math.ceil(position / columns) === Math.ceil(count / columns);
    return {
      breaks: position % columns === 1,
      endClass: (nextBreaks || position % columns === 0) && `qelUiFormResGridLastCont${size}`,
      rowClass: !nextBreaks && isInLastRow && `qelUiFormResGridLastRow${size}`,
    };
  });

  // Data from an earlier run is found on the cell and updated, so the id is not used a second
  // time.
  const data = gridDataOf(cell) ?? new GridData(`${cell.getId()}--LD`);
  data.setLinebreakL(large.breaks).setLinebreakM(medium.breaks);
  data._setStylesInternal([large.endClass, medium.endClass, large.rowClass, medium.rowClass].filter(Boolean).join(" "));
  if (!data.getParent()) cell.setLayoutData(data);
}

/**
 * Puts the cells into the outer grid if there are at least two. Otherwise an existing outer grid
 * is kept for later and only marked as not in use.
 */
export function _createMainGrid(layout: ResponsiveGridLayout, form: Form): void {
  const cells = cellsOf(form, layout.mContainers);
  if (cells.length <= 1) {
    if (layout._mainGrid) layout._mainGrid._bInUse = false;
    // Without a parent, the cell could not be rendered again on its own.
    if (cells.length === 1 && !cells[0].getParent()) cells[0].setParent(layout);
    return;
  }

  const main = (layout._mainGrid ??= newMainGrid(layout, form));
  // Columns of 2 and 1 give "L6 M12 S12". More than 12 columns would round down to 0, which
  // spanText raises to 1.
  main.setDefaultSpan(spanText((size) => Math.floor(COLUMNS / columnsOf(layout, size))));
  applyBreakpoints(main, layout);
  main._bInUse = true;
  fillWith(main, cells);
}

function newMainGrid(layout: ResponsiveGridLayout, form: Form): MainGrid {
  const main = new Grid(`${form.getId()}--Grid`, FORM_GRID).addStyleClass("qelUiFormResGridMain");
  // Passes each resize on to the container grids after the outer grid has handled it. The map is
  // read at the time of the call, so containers added later are included.
  main._onParentResize = () => {
    Grid.prototype._onParentResize.call(main);
    for (const [, grid] of Object.values(layout.mContainers)) grid._onParentResize();
  };
  return main.setParent(layout);
}
