/*
 * Renders like the base panel renderer, adding one CSS class through its `addClasses` hook.
 */
import Renderer from "../../core/rendering/Renderer";
import P13nPanelRenderer from "./P13nPanelRenderer";

const P13nGroupPanelRenderer = Renderer.extend(P13nPanelRenderer, {
  addClasses(rm) {
    rm.addClass("qelMGroupPanelContent");
  },
});

export default P13nGroupPanelRenderer;
