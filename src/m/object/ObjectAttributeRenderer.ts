/*
 * Writes an attribute as one div, whose content depends on the parent. In an object header, title,
 * colon and text become separate spans; elsewhere the attribute's own text control shows them as
 * one string.
 */
import { writeTextDirection, writeTooltip } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import type ObjectAttribute from "./ObjectAttribute";

const ObjectAttributeRenderer = {
  render(rm: RenderWriter, attribute: ObjectAttribute): void {
    if (attribute._isEmpty()) return;

    rm.write("<div").writeControlData(attribute).addClass("qelMObjectAttributeDiv");
    if (attribute.getActive()) {
      // Makes the root focusable, so that the Enter and Space handlers of an active attribute can
      // be reached by keyboard.
      rm.addClass("qelMObjectAttributeActive").writeAttribute("tabindex", 0);
      rm.writeAccessibilityState(attribute, { role: "link" });
    }
    writeTooltip(rm, attribute);
    rm.writeClasses().write(">");

    if (attribute._isInHeader()) renderSeparately(rm, attribute);
    else rm.renderControl(attribute._getUpdatedTextControl());
    rm.write("</div>");
  },
};

function renderSeparately(rm: RenderWriter, attribute: ObjectAttribute): void {
  const id = attribute.getId();
  if (attribute.getTitle()) {
    rm.write(`<span id="${id}-title" class="qelMObjectAttributeTitle">`).writeEscaped(attribute.getTitle());
    rm.write(`</span><span id="${id}-colon" class="qelMObjectAttributeColon">:&nbsp;</span>`);
  }
  // Written even when the text is empty; `getPopupAnchorDomRef` looks for this id first and falls
  // back to the text control.
  rm.write(`<span id="${id}-text" class="qelMObjectAttributeText"`);
  writeTextDirection(rm, attribute.getTextDirection());
  rm.write(">").writeEscaped(attribute.getText()).write("</span>");
}

export default ObjectAttributeRenderer;
