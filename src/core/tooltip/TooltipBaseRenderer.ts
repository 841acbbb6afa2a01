/*
 * Writes a tooltip as a div with the matching accessibility role and leaves its inside to a hook,
 * so that a renderer with richer content can keep the frame.
 */
import type { RenderWriter } from "../rendering/RenderManager";
import type TooltipBase from "./TooltipBase";

const TooltipBaseRenderer = {
  render(rm: RenderWriter, tooltip: TooltipBase): void {
    rm.write("<div").writeControlData(tooltip).writeAccessibilityState({ role: "tooltip" });
    rm.addClass("qelUiTooltip").writeClasses().write(">");
    this.renderContent(rm, tooltip);
    rm.write("</div>");
  },

  /** Hook: writes what the tooltip shows. */
  renderContent(rm: RenderWriter, tooltip: TooltipBase): void {
    rm.writeEscaped(tooltip.getText(), true);
  },
};

export default TooltipBaseRenderer;
