/*
 * Draws an action row by supplying its class and its text to the rendering that it inherits from
 * the base renderer.
 */
import Renderer from "../../../core/rendering/Renderer";
import type { RenderWriter } from "../../../core/rendering/RenderManager";
import type ActionListItem from "./ActionListItem";
import ListItemBaseRenderer from "./ListItemBaseRenderer";

const ActionListItemRenderer = Renderer.extend(ListItemBaseRenderer, {
  renderLIAttributes(rm: RenderWriter): void {
    rm.addClass("qelMALI");
  },

  renderLIContent(rm: RenderWriter, item: ActionListItem): void {
    // Without a text, not even an empty element is written.
    if (item.getText()) rm.write('<div class="qelMALIText">').writeEscaped(item.getText()).write("</div>");
  },
});

export default ActionListItemRenderer;
