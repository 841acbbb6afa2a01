/*
 * Fills the base row frame with an optional label and the item's content controls, rendered in
 * their given order inside one div.
 */
import Renderer from "../../../core/rendering/Renderer";
import type { RenderWriter } from "../../../core/rendering/RenderManager";
import type InputListItem from "./InputListItem";
import ListItemBaseRenderer from "./ListItemBaseRenderer";

const InputListItemRenderer = Renderer.extend(ListItemBaseRenderer, {
  renderLIAttributes(rm: RenderWriter): void {
    rm.addClass("qelMILI");
  },

  renderLIContent(rm: RenderWriter, item: InputListItem): void {
    if (item.getLabel()) {
      // This is the id that the base's `renderLIContentWrapper` gives to the div around the whole
      // content.
      rm.write(`<label for="${item.getId()}-content" class="qelMILILabel">`);
      rm.writeEscaped(item.getLabel()).write("</label>");
    }
    rm.write('<div class="qelMILIDiv qelMILI-CTX">');
    for (const control of item.getContent()) rm.renderControl(control);
    rm.write("</div>");
  },
});

export default InputListItemRenderer;
