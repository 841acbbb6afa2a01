/*
 * Adds a background to the split container's rendering by filling in two of its hooks: the colour
 * goes into the attributes, the image into a layer before the content.
 */
import Renderer from "../../core/rendering/Renderer";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import BackgroundHelper from "../shared/BackgroundHelper";
import type SplitApp from "./SplitApp";
import SplitContainerRenderer from "./SplitContainerRenderer";

const SplitAppRenderer = Renderer.extend(SplitContainerRenderer, {
  renderAttributes(rm: RenderWriter, app: SplitApp): void {
    BackgroundHelper.addBackgroundColorStyles(rm, app.getBackgroundColor(), app.getBackgroundImage());
  },

  renderBeforeContent(rm: RenderWriter, app: SplitApp): void {
    // The order is that of the helper's last parameters; `as const` keeps a tuple, which can be
    // spread into them.
    const layer = [app.getBackgroundImage(), app.getBackgroundRepeat(), app.getBackgroundOpacity()] as const;
    BackgroundHelper.renderBackgroundImageTag(rm, app, "qelMSplitContainerBG", ...layer);
  },
});

export default SplitAppRenderer;
