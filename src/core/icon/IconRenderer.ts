import { encodeHTML } from "../../kit/encoders";
import type { RenderWriter } from "../rendering/RenderManager";
import type Icon from "./Icon";
import IconPool, { type IconInfo } from "./IconPool";
import { fontFamilyOf, isSemanticColor } from "./iconStyles";

const IconRenderer = {
  render(rm: RenderWriter, icon: Icon): void {
    const info = IconPool.getIconInfo(icon.getSrc());
    const tooltip = icon.getTooltip_AsString();

    rm.write("<span").writeControlData(icon).addClass("qelUiIcon");
    if (!icon.getDecorative()) rm.writeAttribute("tabindex", 0);
    if (tooltip) rm.writeAttributeEscaped("title", tooltip);
    if (info) writeGlyph(rm, info, tooltip);
    // Without a word of its own it would be read out by the name of its glyph.
    if (info && icon.getDecorative() && !tooltip && !icon.hasListeners("press")) rm.writeAttribute("aria-hidden", true);
    addStyles(rm, icon);
    rm.writeClasses().writeStyles().write("></span>");
  },
};

function writeGlyph(rm: RenderWriter, info: IconInfo, tooltip?: string): void {
  rm.writeAttributeEscaped("data-qel-ui-icon-content", info.content);
  rm.writeAttribute("role", "img").writeAttributeEscaped("aria-label", tooltip || info.name);
  rm.addStyle("font-family", encodeHTML(fontFamilyOf(info)));
  rm.addClass(!info.suppressMirroring && "qelUiIconMirrorInRTL");
}

function addStyles(rm: RenderWriter, icon: Icon): void {
  if (icon.getWidth()) rm.addStyle("width", icon.getWidth());
  if (icon.getHeight()) rm.addStyle("height", icon.getHeight()).addStyle("line-height", icon.getHeight());
  addColor(rm, "color", icon.getColor());
  addColor(rm, "background-color", icon.getBackgroundColor());
  if (icon.getSize()) rm.addStyle("font-size", icon.getSize());
  if (icon.hasListeners("press")) rm.addStyle("cursor", "pointer");
}

/**
 * Writes a CSS colour. Skips a semantic one, which is a style class, and one with a semicolon, which would add a
 * declaration.
 */
function addColor(rm: RenderWriter, property: string, color: string): void {
  if (color && !isSemanticColor(color) && !color.includes(";")) rm.addStyle(property, encodeHTML(color));
}

export default IconRenderer;
