/*
 * Renders an app as a navigation container with a background, through two hooks that the inherited
 * `render` calls before it writes the current page.
 */
import Renderer from "../../core/rendering/Renderer";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import BackgroundHelper from "../shared/BackgroundHelper";
import type App from "./App";
import NavContainerRenderer from "./NavContainerRenderer";

const AppRenderer = Renderer.extend(NavContainerRenderer, {
  renderAttributes(rm: RenderWriter, app: App): void {
    BackgroundHelper.addBackgroundColorStyles(rm, app.getBackgroundColor(), app.getBackgroundImage());
  },

  // Runs once the root's opening tag is closed, so only child markup can be written here, no more
  // root styles.
  renderBeforeContent(rm: RenderWriter, app: App): void {
    BackgroundHelper.renderBackgroundImageTag(
      rm,
      app,
      "qelMAppBG",
      app.getBackgroundImage(),
      app.getBackgroundRepeat(),
      app.getBackgroundOpacity(),
    );
  },
});

export default AppRenderer;
