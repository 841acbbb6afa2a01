/*
 * Writes a control as one span with the given style class, escaping the text so that markup in it
 * shows literally.
 */
import type Control from "../../../core/Control";
import type { RenderWriter } from "../../../core/rendering/RenderManager";

export function writeText(rm: RenderWriter, control: Control & { getText(): string }, styleClass: string): void {
  rm.write("<span").writeControlData(control).addClass(styleClass).writeClasses();
  rm.write(">").writeEscaped(control.getText()).write("</span>");
}
