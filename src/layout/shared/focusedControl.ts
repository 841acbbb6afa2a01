import type Control from "../../core/Control";
import { notify } from "../../core/element/delegates";
import { containsOrEquals, owningControl } from "../../kit/dom";

/**
 * For a layout whose DOM goes before its content is rendered again. The focused control inside it hears of the rendering
 * now, while it can still read what the user has typed.
 */
export function announceRenderingToFocusedControl(layout: Control): void {
  const node = document.activeElement;
  const control = containsOrEquals(layout.getDomRef(), node) && owningControl(node);
  if (control && control !== layout) notify(control, "BeforeRendering");
}
