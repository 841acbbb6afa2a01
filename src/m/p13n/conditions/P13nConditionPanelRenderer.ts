/*
 * Writes one div that carries the panel's control data and classes, and renders the panel's
 * conditions grid inside it.
 */
import type { RenderWriter } from "../../../core/rendering/RenderManager";
import type P13nConditionPanel from "./P13nConditionPanel";

const P13nConditionPanelRenderer = {
  render(rm: RenderWriter, panel: P13nConditionPanel): void {
    rm.write("<div").writeControlData(panel).writeClasses().write(">");
    rm.renderControl(panel._oConditionsGrid);
    rm.write("</div>");
  },
};

export default P13nConditionPanelRenderer;
