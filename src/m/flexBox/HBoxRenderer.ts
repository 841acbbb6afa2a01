/*
 * Passes the box on to `FlexBoxRenderer` unchanged, so both produce the same markup.
 */
import type { RenderWriter } from "../../core/rendering/RenderManager";
import FlexBoxRenderer from "./FlexBoxRenderer";
import type HBox from "./HBox";

const HBoxRenderer = {
  render(rm: RenderWriter, box: HBox): void {
    FlexBoxRenderer.render(rm, box);
  },
};

export default HBoxRenderer;
