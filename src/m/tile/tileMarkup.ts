// What the renderers of tiles write alike.

import type { AccessibilityProperties, RenderWriter } from "../../core/rendering/RenderManager";
import type Tile from "./Tile";

/** Writes the start tag of a tile's root, and leaves it open for more attributes. */
export function openTile(rm: RenderWriter, tile: Tile, styleClasses: string[]): void {
  rm.write('<div tabindex="0"').writeControlData(tile);
  for (const styleClass of styleClasses) rm.addClass(styleClass);
  rm.writeClasses();
  if (tile._invisible) rm.addStyle("visibility", "hidden").writeStyles();
}

export function optionState(tile: Tile): AccessibilityProperties {
  return { role: "option", posinset: tile._getTileIndex(), setsize: tile._getTilesCount() };
}

export function writeRemoveMark(rm: RenderWriter, tile: Tile, removable: boolean): void {
  rm.write(`<div id="${tile.getId()}-remove" class="${removable ? "qelMTCRemove" : "qelMTCNoRemove"}"></div>`);
}
