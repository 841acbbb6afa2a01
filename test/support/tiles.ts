import type Control from "../../src/core/Control";
import { Box } from "../../src/core/fixtures/controls";
import type LayoutData from "../../src/core/items/LayoutData";

/** A block whose content has an exact size, for a layout to place. */
export function tile(width = 10, height = 10, layoutData?: LayoutData): Box {
  return new Box({ layoutData }).setMarkup(`<div style="width: ${width}px; height: ${height}px"></div>`);
}

/** Left, top, width and height of each child node that is shown, in whole pixels from the control's corner. */
export function placesIn(control: Control, selector = ":scope > *"): number[][] {
  const root = control.getDomRef()!;
  const origin = root.getBoundingClientRect();
  return [...root.querySelectorAll(selector)]
    .filter((node) => node.getClientRects().length > 0)
    .map((node) => node.getBoundingClientRect())
    .map(({ x, y, width, height }) =>
      [x - origin.x, y - origin.y, width, height].map((value) => Math.round(value) + 0),
    );
}
