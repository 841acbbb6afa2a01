/*
 * Extends the common form layout rendering with a root class and the choice of the control that
 * shows the containers.
 */
import Renderer from "../../../core/rendering/Renderer";
import type { RenderWriter } from "../../../core/rendering/RenderManager";
import type Form from "../Form";
import FormLayoutRenderer from "../FormLayoutRenderer";
import { rootOf } from "./entries";
import type ResponsiveGridLayout from "./ResponsiveGridLayout";

const ResponsiveGridLayoutRenderer = Renderer.extend(FormLayoutRenderer, {
  getMainClass: () => "qelUiFormResGrid",

  renderContainers(rm: RenderWriter, layout: ResponsiveGridLayout, form: Form): void {
    // Two visible containers give the main grid, a single one its panel or bare grid.
    rm.renderControl(rootOf(form, layout.mContainers, layout._mainGrid));
  },
});

export default ResponsiveGridLayoutRenderer;
