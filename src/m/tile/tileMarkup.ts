// What the renderers of tiles write alike.

import type { AccessibilityProperties, RenderWriter } from "../../core/rendering/RenderManager";
import type Tile from "./Tile";

/** Writes the start tag of a tile's root, and leaves it open for more attributes. */
export function openTile(rm: RenderWriter, tile: Tile, styleClasses: string[]): void {
  rm.write('<div tabindex="0"').writeControlData(tile);
  for (const styleClass of styleClasses) rm.addClass(styleClass);
  rm.writeClasses();
  if (tile._invisible) rm.addStyle("visibility", "hidden");
  // Placed later, it would slide there from the corner, over the first tile.
  if (tile._oPosition) rm.addStyle("transform", placeAt(tile._oPosition));
  rm.writeStyles();
}

export const placeAt = ({ x, y }: { x: number; y: number }): string => `translate(${x}px, ${y}px)`;

export function optionState(tile: Tile): AccessibilityProperties {
  return { role: "option", posinset: tile._getTileIndex(), setsize: tile._getTilesCount() };
}

export function writeRemoveMark(rm: RenderWriter, tile: Tile, removable: boolean): void {
  rm.write(`<div id="${tile.getId()}-remove" class="${removable ? "qelMTCRemove" : "qelMTCNoRemove"}"></div>`);
}
