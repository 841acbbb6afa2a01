/*
 * Renders a separator as a single empty div that carries the control's data, its style class and
 * the separator role for assistive technology.
 */
import type { RenderWriter } from "../../core/rendering/RenderManager";
import type ToolbarSeparator from "./ToolbarSeparator";

const ToolbarSeparatorRenderer = {
  render(rm: RenderWriter, separator: ToolbarSeparator): void {
    rm.write("<div").writeControlData(separator).addClass("qelMTBSeparator");
    rm.writeAccessibilityState(separator, { role: "separator" });
    rm.writeClasses().write("></div>");
  },
};

export default ToolbarSeparatorRenderer;
