/*
 * Writes a panel as one div around the controls of its `content` aggregation. The hook
 * `addClasses` runs before `writeClasses`, so that classes from an extending renderer reach the
 * opening tag.
 */
import type Control from "../../core/Control";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import type P13nPanel from "./P13nPanel";

const P13nPanelRenderer = {
  render(rm: RenderWriter, panel: P13nPanel): void {
    rm.write("<div").writeControlData(panel).addClass("qelMP13nPanel");
    this.addClasses(rm);
    rm.writeClasses().write(">");
    for (const control of panel._peekAggregation<Control>("content")) rm.renderControl(control);
    rm.write("</div>");
  },

  /** Hook: further classes for the root. */
  addClasses(_rm: RenderWriter): void {},
};

export default P13nPanelRenderer;
