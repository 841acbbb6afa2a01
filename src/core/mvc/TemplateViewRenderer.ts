/*
 * Renders template views as `ViewRenderer` does, with their own `kindClass`.
 */
import Renderer from "../rendering/Renderer";
import ViewRenderer from "./ViewRenderer";

export default Renderer.extend(ViewRenderer, { kindClass: "qelUiTemplateView" });
