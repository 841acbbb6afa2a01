/*
 * Fills the base row frame with a label and a value, each written only when it is not empty, and
 * ties the label to the value by id.
 */
import { writeTextDirection } from "../../../core/rendering/attributes";
import Renderer from "../../../core/rendering/Renderer";
import type { RenderWriter } from "../../../core/rendering/RenderManager";
import type DisplayListItem from "./DisplayListItem";
import ListItemBaseRenderer from "./ListItemBaseRenderer";

const DisplayListItemRenderer = Renderer.extend(ListItemBaseRenderer, {
  renderLIAttributes(rm: RenderWriter): void {
    rm.addClass("qelMDLI");
  },

  renderLIContent(rm: RenderWriter, item: DisplayListItem): void {
    // For a row with the id "row1" this is "row1-value". The label's `for` and the value's div
    // have to use the same string.
    const valueId = `${item.getId()}-value`;
    if (item.getLabel()) {
      rm.write(`<label for="${valueId}" class="qelMDLILabel">`).writeEscaped(item.getLabel()).write("</label>");
    }
    if (item.getValue()) {
      rm.write(`<div id="${valueId}" class="qelMDLIValue"`);
      writeTextDirection(rm, item.getValueTextDirection());
      rm.write(">").writeEscaped(item.getValue()).write("</div>");
    }
  },
});

export default DisplayListItemRenderer;
