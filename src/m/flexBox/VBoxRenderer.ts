/*
 * Renders a column box by passing it unchanged to the renderer that all flex boxes share.
 */
import type { RenderWriter } from "../../core/rendering/RenderManager";
import FlexBoxRenderer from "./FlexBoxRenderer";
import type VBox from "./VBox";

const VBoxRenderer = {
  render(rm: RenderWriter, box: VBox): void {
    FlexBoxRenderer.render(rm, box);
  },
};

export default VBoxRenderer;
