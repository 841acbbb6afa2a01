/*
 * Reuses the rendering of ShellLayout as it stands, with no overrides.
 */
import Renderer from "../../core/rendering/Renderer";
import ShellLayoutRenderer from "./ShellLayoutRenderer";

export default Renderer.extend(ShellLayoutRenderer, {});
