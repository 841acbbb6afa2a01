/*
 * Writes a link as one anchor: attributes, then the collected classes and styles, then the text
 * and the descriptions of its looks. Link's setters later change the same attributes, classes and
 * children in place, so a change to the markup here has to be matched there.
 */
import { addTextAlign, addWidth, writeTextDirection, writeTooltip } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import type Link from "./Link";
import { descriptionMarkup, EMPHASIZED, type Look, SUBTLE } from "./looks";

const looksOf = (link: Link): Look[] => [
  ...(link.getEmphasized() ? [EMPHASIZED] : []),
  ...(link.getSubtle() ? [SUBTLE] : []),
];

const LinkRenderer = {
  render(rm: RenderWriter, link: Link): void {
    const looks = looksOf(link);
    rm.write("<a").writeControlData(link);
    rm.writeAccessibilityState(link, { role: "link", haspopup: !link._hasDestination() });
    writeNavigation(rm, link);
    writeTextDirection(rm, link.getTextDirection());
    writeTooltip(rm, link);

    rm.addClass("qelMLnk");
    for (const look of looks) rm.addClass(look.styleClass);
    if (!link.getEnabled()) rm.addClass("qelMLnkDsbl");
    if (link.getWrapping()) rm.addClass("qelMLnkWrapping");
    addWidth(rm, link.getWidth(), "qelMLnkMaxWidth");
    addTextAlign(rm, link.getTextAlign(), link.getTextDirection());
    rm.writeClasses().writeStyles().write(">").writeEscaped(link.getText());

    // The descriptions follow the bare text as child elements, because setText replaces the text
    // and keeps the elements behind it.
    for (const look of looks) rm.write(descriptionMarkup(link, look));
    rm.write("</a>");
  },
};

/**
 * A link that is disabled or has no destination still gets an `href`, namely the one that leads
 * nowhere. An empty target is left out, as in setTarget.
 */
function writeNavigation(rm: RenderWriter, link: Link): void {
  rm.writeAttributeEscaped("href", link._getRenderedHref());
  if (link.getTarget()) rm.writeAttributeEscaped("target", link.getTarget());
  rm.write(link.getEnabled() ? ' tabindex="0"' : ' disabled="true" tabindex="-1"');
}

export default LinkRenderer;
