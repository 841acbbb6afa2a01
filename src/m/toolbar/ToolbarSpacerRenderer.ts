/*
 * Renders a spacer as an empty div with either its set width as an inline style or the class that
 * marks it flexible.
 */
import type { RenderWriter } from "../../core/rendering/RenderManager";
import ToolbarSpacer from "./ToolbarSpacer";

const ToolbarSpacerRenderer = {
  render(rm: RenderWriter, spacer: ToolbarSpacer): void {
    const width = spacer.getWidth();
    rm.write("<div").writeControlData(spacer).addClass("qelMTBSpacer");
    if (width) rm.addStyle("width", width);
    else rm.addClass(ToolbarSpacer.flexClass);
    rm.writeStyles().writeClasses().write("></div>");
  },
};

export default ToolbarSpacerRenderer;
