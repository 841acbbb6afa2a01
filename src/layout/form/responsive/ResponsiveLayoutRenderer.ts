/*
 * Extends the common form layout rendering for nested flow layouts, and renders one control that
 * holds all visible containers.
 */
import Renderer from "../../../core/rendering/Renderer";
import type { RenderWriter } from "../../../core/rendering/RenderManager";
import type Form from "../Form";
import FormLayoutRenderer from "../FormLayoutRenderer";
import { rootOf } from "./entries";
import type ResponsiveLayout from "./ResponsiveLayout";

const ResponsiveLayoutRenderer = Renderer.extend(FormLayoutRenderer, {
  getMainClass: () => "qelUiFormResLayout",

  renderContainers(rm: RenderWriter, layout: ResponsiveLayout, form: Form): void {
    // Needs an entry for each visible container, which the layout's onBeforeRendering creates
    // beforehand.
    rm.renderControl(rootOf(form, layout.mContainers, layout._mainRFLayout));
  },
});

export default ResponsiveLayoutRenderer;
