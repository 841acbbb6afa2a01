/*
 * Writes the markup of a tile container: a scroll area that holds the tiles, then the blind, the
 * pager, an edge marker and a scroll button for both sides and, if allowed, the button for adding.
 * Page layout is not decided here. The code that measures, drags and handles keys finds these
 * elements later by the id suffixes written here, so a suffix has to change in both places.
 */
import { writeTooltip } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import { libraryText } from "../shared/texts";
import type TileContainer from "./TileContainer";

const TileContainerRenderer = {
  render(rm: RenderWriter, container: TileContainer): void {
    const id = container.getId();
    rm.write("<div").writeControlData(container).addClass("qelMTC").writeClasses();
    rm.addStyle("width", container.getWidth() || null).addStyle("height", container.getHeight() || null);
    rm.writeStyles().writeAccessibilityState({ role: "group" });
    writeTooltip(rm, container);
    rm.write(">");

    this.renderTiles(rm, container);
    rm.write(`<div id="${id}-blind" class="qelMTCBlind"></div>`);
    rm.write(`<div id="${id}-pager" class="qelMTCPager"></div>`);
    this.renderSide(rm, id, "Left");
    this.renderSide(rm, id, "Right");
    if (container.getAllowAdd()) this.renderAddButton(rm, id);
    rm.write("</div>");
  },

  renderTiles(rm: RenderWriter, container: TileContainer): void {
    const id = container.getId();
    rm.write(`<div id="${id}-scrl" class="qelMTCScrl"><div id="${id}-cnt" class="qelMTCCnt"`);
    rm.writeAccessibilityState({ role: "listbox", label: libraryText("TILECONTAINER_ARIA_LABEL") }).write(">");
    // Tiles must be direct children of the content node and in their order, because the end of a
    // drag compares child nodes with tiles by index.
    for (const tile of container.getTiles()) rm.renderControl(tile);
    rm.write("</div></div>");
  },

  /**
   * Writes one side's edge marker and scroll button. The button is for the mouse alone, since the keys turn the pages.
   */
  renderSide(rm: RenderWriter, id: string, side: "Left" | "Right"): void {
    // For "Left" the ids end in -leftedge and -leftscroller, while the classes keep the capital,
    // as in qelMTCEdgeLeft.
    const prefix = `${id}-${side.toLowerCase()}`;
    rm.write(`<div id="${prefix}edge" class="qelMTCEdge${side}"></div>`);
    rm.write(`<div id="${prefix}scroller" class="qelMTCScroller qelMTC${side}" aria-hidden="true"`);
    // The same hidden state that updatePager gives a button with no page on its side.
    rm.write(` style="display: none; ${side.toLowerCase()}: -100px"><div class="qelMTCInner"></div></div>`);
  },

  renderAddButton(rm: RenderWriter, id: string): void {
    rm.write(`<button id="${id}-add" type="button" class="qelMTCAdd">`);
    rm.writeEscaped(libraryText("TILECONTAINER_ADD")).write("</button>");
  },
};

export default TileContainerRenderer;
