/*
 * Writes an outer element with the pane first and the canvas after it, each around an inner
 * element that holds the children. The positions come from the same function that the control
 * applies later, so the areas start out where they belong. `finishArea` completes the opening tag
 * that `render` has begun and closes both elements of the area.
 */
import type Control from "../../core/Control";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import { areaStyles, type Styles } from "./geometry";
import type SplitContainer from "./SplitContainer";

const SplitContainerRenderer = {
  render(rm: RenderWriter, container: SplitContainer): void {
    const id = container.getId();
    const { pane, canvas } = areaStyles(container);
    rm.write("<div")
      .writeControlData(container)
      .writeAttribute("data-qel-ui-fills-parent", true)
      .addClass("qelUiUfdSpltCont");
    rm.addClass(container.getOrientation() === "Vertical" ? "qelUiUfdSpltContV" : "qelUiUfdSpltContH");
    rm.addClass(rm.getConfiguration().getAnimation() && "qelUiUfdSpltContAnim");
    rm.writeClasses().write(">");

    rm.write("<div").addClass("qelUiUfdSpltContPane");
    // Without this class on a hidden pane, the control would take it for one that still has to
    // slide out.
    rm.addClass(!container.getShowSecondaryContent() && "qelUiUfdSplitContSecondClosed");
    finishArea(rm, `${id}-pane`, pane, container.getSecondaryContent());

    rm.write("<div").addClass("qelUiUfdSpltContCanvas");
    finishArea(rm, `${id}-canvas`, canvas, container.getContent());
    rm.write("</div>");
  },
};

/**
 * Writes the rest of an area. It gets its size here, since its controls may measure it before the container's
 * `onAfterRendering`.
 */
function finishArea(rm: RenderWriter, id: string, styles: Styles, controls: Control[]): void {
  for (const [name, value] of Object.entries(styles)) rm.addStyle(name, value);
  rm.writeAttribute("id", id).writeClasses().writeStyles().write(">");
  // For the area `x-pane` this gives `x-panecntnt`, the id that the control passes to its content
  // renderer.
  rm.write(`<div id="${id}cntnt" class="qelUiUfdSpltContCntnt">`);
  for (const control of controls) rm.renderControl(control);
  rm.write("</div></div>");
}

export default SplitContainerRenderer;
