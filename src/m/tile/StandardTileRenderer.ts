/*
 * Fills a standard tile: a top row with the icon and the figure, then the title and the
 * information line. Each text goes through one helper, which escapes it and gives it an id derived
 * from the tile's.
 */
import Renderer from "../../core/rendering/Renderer";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import type StandardTile from "./StandardTile";
import TileRenderer from "./TileRenderer";

/** A number with more characters than this is set in a smaller type. */
const SHORT_NUMBER_LENGTH = 5;

const StandardTileRenderer = Renderer.extend(TileRenderer, {
  _renderContent(rm: RenderWriter, tile: StandardTile): void {
    rm.write(`<div class="qelMStdTileTopRow qelMStdTileType${tile.getType()}">`);
    rm.renderControl(tile._getImage());
    // The number is a string, so "0" is still shown. Without a number its unit is left out too.
    if (tile.getNumber()) writeFigure(rm, tile);
    rm.write("</div>");

    writeText(rm, `${tile.getId()}-title`, "qelMStdTileTitle", tile.getTitle());
    writeText(rm, `${tile.getId()}-info`, `qelMStdTileInfo qelMStdTileInfo${tile.getInfoState()}`, tile.getInfo());
  },
});

function writeFigure(rm: RenderWriter, tile: StandardTile): void {
  const number = tile.getNumber();
  // Every character counts, separators included: "12345" keeps the normal size, while "12,345" has
  // six and gets the smaller one.
  const numberClass = number.length > SHORT_NUMBER_LENGTH ? "qelMStdTileNum qelMStdTileNumLong" : "qelMStdTileNum";
  rm.write('<div class="qelMStdTileFigure">');
  writeText(rm, `${tile.getId()}-number`, numberClass, number);
  writeText(rm, `${tile.getId()}-numberUnit`, "qelMStdTileNumUnit", tile.getNumberUnit());
  rm.write("</div>");
}

/**
 * An empty text leaves no element behind, so its id is then absent from the page.
 */
function writeText(rm: RenderWriter, id: string, classes: string, text: string): void {
  if (text) rm.write(`<div id="${id}" class="${classes}">`).writeEscaped(text).write("</div>");
}

export default StandardTileRenderer;
