/*
 * Renders as its parent renderer does and adds one style class of its own.
 */
import Renderer from "../../core/rendering/Renderer";
import P13nPanelRenderer from "./P13nPanelRenderer";

const P13nSortPanelRenderer = Renderer.extend(P13nPanelRenderer, {
  addClasses(rm) {
    rm.addClass("qelMSortPanelContent");
  },
});

export default P13nSortPanelRenderer;
