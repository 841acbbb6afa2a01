/*
 * Writes a form container's panel as a root node that holds the title with its expander and, below
 * it, the node of the content. The container supplies title, tooltip and expander, while the panel
 * supplies the class names and the content.
 */
import { writeTooltip } from "../../../core/rendering/attributes";
import type { RenderWriter } from "../../../core/rendering/RenderManager";
import FormLayoutRenderer from "../FormLayoutRenderer";
import { isCollapsed } from "../structure";
import { CONTAINER_TITLE_LEVEL } from "../titles";
import type ContainerPanel from "./ContainerPanel";

const ContainerPanelRenderer = {
  render(rm: RenderWriter, panel: ContainerPanel): void {
    const container = panel._getFormContainer();
    // A panel whose container cannot be found writes no node at all.
    if (!container) return;

    const mainClass = panel._getMainClass();
    rm.write("<div").writeControlData(panel).addClass(mainClass);
    // The content is written even while collapsed, so refreshExpanded only has to toggle this
    // class later.
    if (isCollapsed(container)) rm.addClass(`${mainClass}Coll`);
    writeTooltip(rm, container);
    FormLayoutRenderer.writeAccessibilityStateContainer(rm, container);
    rm.writeClasses().write(">");

    const [title, expandable] = [container.getTitle(), container.getExpandable()];
    const expander = container._oExpandButton;
    FormLayoutRenderer.renderTitle(rm, title, expander, expandable, CONTAINER_TITLE_LEVEL, container.getId());

    rm.write("<div").addClass(`${mainClass}Cont`).writeClasses().write(">").renderControl(panel.getContent());
    rm.write("</div></div>");
  },
};

export default ContainerPanelRenderer;
