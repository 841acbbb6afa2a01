import { isA } from "../../../base/classes";
import Renderer from "../../../core/rendering/Renderer";
import type { RenderWriter } from "../../../core/rendering/RenderManager";
import type CustomListItem from "./CustomListItem";
import ListItemBaseRenderer from "./ListItemBaseRenderer";

const CustomListItemRenderer = Renderer.extend(ListItemBaseRenderer, {
  renderLIAttributes(rm: RenderWriter): void {
    rm.addClass("qelMCLI");
  },

  /** Names a row that is only a toolbar, whose texts do not count as the row's by themselves. */
  getAriaLabelledBy(item: CustomListItem): string | undefined {
    const content = item.getContent();
    const isOnlyToolbar = content.length === 1 && isA(content[0], "qel.m.Toolbar");
    return isOnlyToolbar ? content[0].getId() : undefined;
  },

  renderLIContent(rm: RenderWriter, item: CustomListItem): void {
    for (const control of item.getContent()) rm.renderControl(control);
  },
});

export default CustomListItemRenderer;
