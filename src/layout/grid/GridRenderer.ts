/*
 * Writes a grid as one root element with a flat list of cells, piece by piece in document order.
 * Classes are first collected and then put out into the tag that is still open, so each group must
 * be written before the next tag begins. Sizes are expressed almost wholly through class names;
 * only a root width that differs from the natural ones becomes an inline style.
 */
import type { RenderWriter } from "../../core/rendering/RenderManager";
import { isPageRTL } from "../../kit/core";
import Device from "../../kit/Device";
import { includeStyleSheet } from "../../kit/includes";
import { getModulePath } from "../../kit/modulePaths";
import { cellClasses, cellDefaultsOf } from "./cellClasses";
import type Grid from "./Grid";
import { rangeClass, spacingName, SPACINGS } from "./ranges";

/**
 * The keys are in lower case because the position is lowered before the lookup. A position without
 * an entry has no class of its own.
 */
const POSITION_CLASSES: Partial<Record<string, string>> = {
  center: "qelUiRespGridPosCenter",
  right: "qelUiRespGridPosRight",
};

/** The widths that a block has without being told. */
const NATURAL_WIDTHS = ["", "100%", "auto", "inherit"];

/**
 * A spacing that is not in `SPACINGS` counts as 1. The class names and the width both go through
 * here, so they agree on the same number.
 */
const served = (spacing: number) => (SPACINGS.includes(spacing) ? spacing : 1);

/** The library's own sheet computes the cells' widths. */
function linkSheetOfOldBrowsers(): void {
  // Browsers that can compute `calc` leave here and never request the extra sheet.
  if (CSS.supports("width", "calc(1px)")) return;
  const file = `gridWithoutCalc${isPageRTL() ? "-RTL" : ""}.css`;
  includeStyleSheet(getModulePath("qel.ui.layout", `/${file}`), "qelUiRespGridWithoutCalc");
}

const GridRenderer = {
  render(rm: RenderWriter, grid: Grid): void {
    linkSheetOfOldBrowsers();
    rm.write("<div").writeControlData(grid);
    writeRootClasses(rm, grid);
    writeWidth(rm, grid);
    const role = grid._getAccessibleRole();
    // Everything up to the ">" belongs to the root's start tag, so classes, style and role have to
    // come before it.
    rm.writeAccessibilityState(grid, role ? { role } : undefined).write(">");
    renderCells(rm, grid);
    rm.write("</div>");
  },
};

/**
 * Writes the root's classes with the screen's range. A grid that goes by its own width corrects that after the
 * rendering.
 */
function writeRootClasses(rm: RenderWriter, grid: Grid): void {
  const range = Device.media.getCurrentRange(Device.media.RANGESETS.QEL_STANDARD);
  rm.addClass("qelUiRespGrid").addClass(rangeClass(range?.name));
  rm.addClass(`qelUiRespGridHSpace${spacingName(served(grid.getHSpacing()))}`);
  rm.addClass(`qelUiRespGridVSpace${spacingName(served(grid.getVSpacing()))}`);
  rm.addClass(POSITION_CLASSES[grid.getPosition().toLowerCase()]).writeClasses();
}

/** Writes the root's width, less the padding that comes on top of it. */
function writeWidth(rm: RenderWriter, grid: Grid): void {
  const width = grid.getWidth();
  if (NATURAL_WIDTHS.includes(width)) return;

  const spacing = served(grid.getHSpacing());
  const calc = `calc(${width} - ${spacing}rem)`;
  // A width of "50%" with a spacing of 1 becomes "calc(50% - 1rem)". Browsers ignore a declaration
  // that they cannot read, and the unprefixed one comes last so that it wins where both are
  // understood.
  rm.writeAttribute("style", spacing === 0 ? `width: ${width}` : `width: -webkit-${calc}; width: ${calc}; `);
}

function renderCells(rm: RenderWriter, grid: Grid): void {
  // The defaults are parsed once and shared by all cells.
  const defaults = cellDefaultsOf(grid);
  for (const control of grid.getContent()) {
    // Asks the grid rather than the control, so that a method replaced on the instance takes
    // effect. Without data, the cell gets its classes from the defaults alone.
    const data = grid._getLayoutDataForControl(control);
    for (const name of cellClasses(data, defaults)) rm.addClass(name);
    rm.write("<div").addClass(data?._sStylesInternal).writeClasses().write(">").renderControl(control);
    rm.write("</div>");
  }
}

export default GridRenderer;
