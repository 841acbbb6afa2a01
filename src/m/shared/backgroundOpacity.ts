import type Control from "../../core/Control";
import { log } from "../../kit/log";

/**
 * Sets the background opacity of a container that paints a background, and changes its image layer in place.
 * `className` names the caller in the warning about a value outside 0 to 1.
 */
export function changeBackgroundOpacity(container: Control, className: string, opacity?: number | null): void {
  if (opacity != null && (opacity > 1 || opacity < 0)) {
    log.warning(
      `Invalid value ${opacity} for ${className}.setBackgroundOpacity() ignored. Valid values are: floats between 0 and 1.`,
    );
    return;
  }
  container.setProperty("backgroundOpacity", opacity, true);
  container.$("BG").css("opacity", container.getProperty<number>("backgroundOpacity"));
}
