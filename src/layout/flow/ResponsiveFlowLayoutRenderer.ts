import { writeTooltip } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import type ResponsiveFlowLayout from "./ResponsiveFlowLayout";

/** Writes the empty root; the layout fills it once it can be measured. */
const ResponsiveFlowLayoutRenderer = {
  render(rm: RenderWriter, layout: ResponsiveFlowLayout): void {
    const role = layout._getAccessibleRole();
    rm.write("<div").writeControlData(layout).addClass("qelUiRFL").writeClasses();
    writeTooltip(rm, layout);
    rm.writeAccessibilityState(layout, role ? { role } : undefined).write("></div>");
  },
};

export default ResponsiveFlowLayoutRenderer;
