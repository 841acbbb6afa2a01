import Renderer from "../../../core/rendering/Renderer";
import type { RenderWriter } from "../../../core/rendering/RenderManager";
import type CustomListItem from "./CustomListItem";
import ListItemBaseRenderer from "./ListItemBaseRenderer";

const CustomListItemRenderer = Renderer.extend(ListItemBaseRenderer, {
  renderLIAttributes(rm: RenderWriter): void {
    rm.addClass("qelMCLI");
  },

  renderLIContent(rm: RenderWriter, item: CustomListItem): void {
    for (const control of item.getContent()) rm.renderControl(control);
  },
});

export default CustomListItemRenderer;
