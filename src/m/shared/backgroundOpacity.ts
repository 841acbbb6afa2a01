import type Control from "../../core/Control";
import { log } from "../../kit/log";

/**
 * The `setBackgroundOpacity` of the containers that paint a background: it changes the image layer in place. `className`
 * names the caller in the warning about a value outside 0 to 1.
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
