/*
 * Writes a tile's root with its tooltip, its remove mark and a content box, and leaves the inside
 * of that box to the _renderContent hook.
 */
import { writeTooltip } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import type Tile from "./Tile";
import { openTile, optionState, writeRemoveMark } from "./tileMarkup";

const TileRenderer = {
  render(rm: RenderWriter, tile: Tile): void {
    openTile(rm, tile, ["qelMTile", "qelMPointer"]);
    writeTooltip(rm, tile);
    // Option state belongs to a tile within a container, whose content node is the listbox.
    if (tile._getContainer()) rm.writeAccessibilityState(tile, optionState(tile));
    rm.write(">");

    writeRemoveMark(rm, tile, tile.getRemovable());
    rm.write('<div class="qelMTileContent">');
    this._renderContent(rm, tile);
    rm.write("</div></div>");
  },

  /** Hook: writes what this kind of tile shows. */
  _renderContent(_rm: RenderWriter, _tile: Tile): void {},
};

export default TileRenderer;
