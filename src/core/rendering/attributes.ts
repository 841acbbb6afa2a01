// Attributes and styles that many renderers write in the same way. Call these functions inside an open tag.

import type Element from "../Element";
import type { TextAlign, TextDirection } from "../enums";
import Renderer from "./Renderer";
import type { RenderWriter } from "./RenderManager";

/** Writes `title` if the element's tooltip is a plain text. */
export function writeTooltip(rm: RenderWriter, element: Element): void {
  const tooltip = element.getTooltip_AsString();
  if (tooltip) rm.writeAttributeEscaped("title", tooltip);
}

/** Writes `dir` unless the direction is inherited. */
export function writeTextDirection(rm: RenderWriter, direction: TextDirection): void {
  if (direction !== "Inherit") rm.writeAttribute("dir", direction.toLowerCase());
}

/** Collects `text-align` unless the alignment is left to the style sheet. */
export function addTextAlign(rm: RenderWriter, align: TextAlign, direction?: TextDirection): void {
  rm.addStyle("text-align", Renderer.getTextAlign(align, direction) || null);
}

/** Collects `width`, or without a width the class that stands in for it. */
export function addWidth(rm: RenderWriter, width: string, fallbackClass?: string): void {
  if (width) rm.addStyle("width", width);
  else rm.addClass(fallbackClass);
}
