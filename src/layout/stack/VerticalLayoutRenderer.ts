/*
 * Writes a div with a cell for each control of the content, in their order.
 */
import { addWidth } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import type VerticalLayout from "./VerticalLayout";

const VerticalLayoutRenderer = {
  render(rm: RenderWriter, layout: VerticalLayout): void {
    // The two class names differ in one capital letter, and class selectors are normally
    // case-sensitive, so neither replaces the other.
    rm.write("<div").writeControlData(layout).addClass("qelUiVlt").addClass("qeluiVlt");
    addWidth(rm, layout.getWidth());
    rm.writeStyles().writeClasses().write(">");
    for (const control of layout.getContent()) {
      rm.write('<div class="qelUiVltCell qeluiVltCell">').renderControl(control);
      rm.write("</div>");
    }
    rm.write("</div>");
  },
};

export default VerticalLayoutRenderer;
