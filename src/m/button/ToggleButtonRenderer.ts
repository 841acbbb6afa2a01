/*
 * Fills the two hooks of the button renderer, so that a new rendering shows the same pressed state
 * and class that setPressed otherwise changes in place.
 */
import Renderer from "../../core/rendering/Renderer";
import type { AccessibilityProperties, RenderWriter } from "../../core/rendering/RenderManager";
import ButtonRenderer from "./ButtonRenderer";
import type ToggleButton from "./ToggleButton";

export default Renderer.extend(ButtonRenderer, {
  renderAccessibilityAttributes(_rm: RenderWriter, button: ToggleButton, properties: AccessibilityProperties): void {
    properties.pressed = button.getPressed();
  },

  renderButtonAttributes(rm: RenderWriter, button: ToggleButton): void {
    if (button.getPressed()) rm.addClass("qelMToggleBtnPressed");
  },
});
