/*
 * Writes a div with a wrapper for each control of the content, in their order.
 */
import { writeTooltip } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import type HorizontalLayout from "./HorizontalLayout";

const HorizontalLayoutRenderer = {
  render(rm: RenderWriter, layout: HorizontalLayout): void {
    rm.write("<div").writeControlData(layout);
    writeTooltip(rm, layout);
    // The class that keeps the content on one line is set unless wrapping is allowed, which it is
    // not by default.
    rm.addClass("qelUiHLayout").addClass(!layout.getAllowWrapping() && "qelUiHLayoutNoWrap");
    rm.writeClasses().write(">");
    for (const control of layout.getContent()) {
      rm.write('<div class="qelUiHLayoutChildWrapper">').renderControl(control);
      rm.write("</div>");
    }
    rm.write("</div>");
  },
};

export default HorizontalLayoutRenderer;
