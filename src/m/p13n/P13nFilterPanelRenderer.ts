/*
 * Renders like the base panel renderer, adding one CSS class through its `addClasses` hook.
 */
import Renderer from "../../core/rendering/Renderer";
import P13nPanelRenderer from "./P13nPanelRenderer";

const P13nFilterPanelRenderer = Renderer.extend(P13nPanelRenderer, {
  addClasses(rm) {
    rm.addClass("qelMFilterPanelContent");
  },
});

export default P13nFilterPanelRenderer;
