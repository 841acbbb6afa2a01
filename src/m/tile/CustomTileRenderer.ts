/*
 * Writes a custom tile as a root element that holds the remove mark and a box around the tile's
 * one control. The root's start tag stays open after openTile, so that attributes can follow.
 */
import Renderer from "../../core/rendering/Renderer";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import type CustomTile from "./CustomTile";
import { openTile, optionState, writeRemoveMark } from "./tileMarkup";
import TileRenderer from "./TileRenderer";

const CustomTileRenderer = Renderer.extend(TileRenderer, {
  render(rm: RenderWriter, tile: CustomTile): void {
    openTile(rm, tile, ["qelMCustomTile"]);
    // The option state is written only inside a tile container, and must come before the ">" that
    // ends the start tag.
    if (tile._getContainer()) rm.writeAccessibilityState(optionState(tile));
    rm.write(">");

    writeRemoveMark(rm, tile, true);
    rm.write('<div class="qelMCustomTileContent">');
    this._renderContent(rm, tile);
    rm.write("</div></div>");
  },

  _renderContent(rm: RenderWriter, tile: CustomTile): void {
    rm.renderControl(tile.getContent());
  },
});

export default CustomTileRenderer;
