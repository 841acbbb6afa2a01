import type Control from "../../../core/Control";
import { getCore } from "../../../kit/core";
import Grid from "../../grid/Grid";
import { RANGE_NAMES, rangeClass, rangeOfWidth } from "../../grid/ranges";
import { gridDataOf } from "../../shared/layoutData";
import type FormContainer from "../FormContainer";
import { needsPanel, scaled, visibleContainers, visibleElements, withLabel } from "../structure";
import type ResponsiveGridLayout from "./ResponsiveGridLayout";
import { cellDataFor, gridContents } from "./spans";

/** Shows the labels and fields of one form container, which stay children of their elements. */
export interface ContainerGrid extends Grid {
  _oLayout?: ResponsiveGridLayout;
  /**
   * The container's id. It is not the object itself, since a binding replaces a container by another of the same id.
   */
  _sContainerId?: string;
}

/** The settings of a form's grids: no spacing, and a range that follows the grid's own width. */
export const FORM_GRID = { hSpacing: 0, vSpacing: 0, containerQuery: true };

const containerOf = (grid: ContainerGrid) => getCore().byId<FormContainer>(grid._sContainerId);

const replacements = {
  getContent(this: ContainerGrid): Control[] {
    const container = containerOf(this);
    return container ? visibleElements(container).flatMap((element) => withLabel(element, gridContents(element))) : [];
  },

  _getLayoutDataForControl(this: ContainerGrid, control: Control) {
    const container = containerOf(this);
    return this._oLayout && container && cellDataFor(this._oLayout, container, control);
  },

  _onParentResize(this: ContainerGrid): void {
    if (!this.getDomRef()) this._cleanup();
    else if (this._oLayout && this.$().is(":visible")) updateRange(this, this._oLayout);
  },

  _getAccessibleRole(this: ContainerGrid): string | null {
    const container = containerOf(this);
    return container && !needsPanel(container) ? "form" : null;
  },
};

export function _createGrid(layout: ResponsiveGridLayout, container: FormContainer): ContainerGrid {
  const grid = new Grid(`${container.getId()}--Grid`, FORM_GRID).addStyleClass("qelUiFormResGridCont");
  return Object.assign(grid, replacements, { _oLayout: layout, _sContainerId: container.getId() });
}

export function _deleteGrid(grid: ContainerGrid): void {
  grid._oLayout = grid._sContainerId = undefined;
  grid.destroy();
}

/**
 * Decides whose layout data the grid reports. Without a panel the grid is the container's cell, and prefers the
 * container's.
 */
export function _changeGetLayoutDataOfGrid(grid: ContainerGrid, useOwn: boolean): void {
  grid.getLayoutData = useOwn ? Grid.prototype.getLayoutData : getLayoutDataOfCell;
}

function getLayoutDataOfCell(this: ContainerGrid) {
  const container = containerOf(this);
  return (container && gridDataOf(container)) ?? Grid.prototype.getLayoutData.call(this);
}

/** Gives the grid the range of the whole form, so that all containers change together. */
function updateRange(grid: ContainerGrid, layout: ResponsiveGridLayout): void {
  const main = layout._mainGrid;
  if (main?._bInUse) {
    const range = [RANGE_NAMES.S, RANGE_NAMES.M].find((name) => main.$().hasClass(rangeClass(name)));
    grid._toggleClass(range ?? RANGE_NAMES.L);
    return;
  }

  const form = layout._getForm();
  const id = form && visibleContainers(form).at(0)?.getId();
  if (!id || id !== grid._sContainerId || !(id in layout.mContainers)) return;

  const panelNode = layout.mContainers[id][0]?.getDomRef();
  if (panelNode) {
    grid._toggleClass(rangeOfWidth(panelNode.clientWidth, ...breakpoints(layout)));
  } else {
    applyBreakpoints(grid, layout);
    Grid.prototype._onParentResize.call(grid);
  }
}

export function applyBreakpoints(grid: Grid, layout: ResponsiveGridLayout): void {
  const [tablet, desktop] = breakpoints(layout);
  grid._setBreakPointTablet(tablet);
  grid._setBreakPointDesktop(desktop);
}

const breakpoints = (layout: ResponsiveGridLayout): [tablet: number, desktop: number] => [
  scaled(layout.getBreakpointM()),
  scaled(layout.getBreakpointL()),
];
