/*
 * Writes one div with the control data and a style class, and in it the toolbar followed by the
 * scroll container with the table.
 */
import type { RenderWriter } from "../../../core/rendering/RenderManager";
import type P13nColumnsPanel from "./P13nColumnsPanel";

const P13nColumnsPanelRenderer = {
  render(rm: RenderWriter, panel: P13nColumnsPanel): void {
    rm.write("<div").writeControlData(panel).addClass("qelMP13nColumnsPanel").writeClasses().write(">");
    rm.renderControl(panel._oToolbar);
    rm.renderControl(panel._oScrollContainer);
    rm.write("</div>");
  },
};

export default P13nColumnsPanelRenderer;
