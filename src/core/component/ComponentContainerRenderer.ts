/*
 * Writes a div around the container's current component, setting width and height only where
 * given. The component renders itself between the tags; without one the div stays empty.
 */
import type { RenderWriter } from "../rendering/RenderManager";
import type ComponentContainer from "./ComponentContainer";

const ComponentContainerRenderer = {
  render(rm: RenderWriter, container: ComponentContainer): void {
    rm.write("<div").writeControlData(container).addClass("qelUiComponentContainer");
    if (container.getWidth()) rm.addStyle("width", container.getWidth());
    if (container.getHeight()) rm.addStyle("height", container.getHeight());
    rm.writeStyles().writeClasses().write(">");
    container.getComponentInstance()?.render(rm);
    rm.write("</div>");
  },
};

export default ComponentContainerRenderer;
