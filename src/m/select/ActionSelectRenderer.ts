/*
 * Derives from the renderer of `Select` and changes only the style class; the rest of the output
 * is inherited.
 */
import Renderer from "../../core/rendering/Renderer";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import SelectRenderer from "./SelectRenderer";

const ActionSelectRenderer = Renderer.extend(SelectRenderer, {
  CSS_CLASS: "qelMActionSelect",

  addStyleClass(rm: RenderWriter): void {
    rm.addClass("qelMActionSelect");
  },
});

export default ActionSelectRenderer;
