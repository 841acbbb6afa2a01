/*
 * Writes the box as two nested elements: the outer one has the size, classes and tab stop, the
 * inner one holds the content under the id that `ScrollContainer.init` gives to its scroll
 * delegate.
 */
import { addWidth, writeTooltip } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import type ScrollContainer from "./ScrollContainer";

const ScrollContainerRenderer = {
  render(rm: RenderWriter, container: ScrollContainer): void {
    rm.write("<div").writeControlData(container);
    writeTooltip(rm, container);
    if (container.getFocusable()) rm.writeAttribute("tabindex", "0");
    rm.addClass("qelMScrollCont").addClass(container.getVertical() && "qelMScrollContV");
    addWidth(rm, container.getWidth());
    rm.addStyle("height", container.getHeight() || null);
    // `setHeight` sets the same attribute without a rendering, so both places must treat "100%"
    // alike.
    if (container.getHeight() === "100%") rm.writeAttribute("data-qel-ui-fills-parent", "alone");
    rm.writeClasses().writeStyles().write(">");
    renderContent(rm, container);
    rm.write("</div>");
  },
};

function renderContent(rm: RenderWriter, container: ScrollContainer): void {
  rm.write('<div class="qelMScrollContScroll"').writeAttribute("id", `${container.getId()}-scroll`).write(">");
  for (const control of container.getContent()) rm.renderControl(control);
  rm.write("</div>");
}

export default ScrollContainerRenderer;
