/*
 * Writes a text as a span that holds the text itself or, if it is limited to several lines, an
 * inner div with the text.
 */
import { addTextAlign, addWidth, writeTextDirection, writeTooltip } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import type Text from "./Text";

const TextRenderer = {
  render(rm: RenderWriter, text: Text): void {
    rm.write("<span").writeControlData(text).addClass("qelMText").addClass("qelUiSelectable");
    // A limit of one line needs no inner node, as `hasMaxLines` holds only from 2 upwards.
    if (!text.getWrapping() || text.getMaxLines() === 1) rm.addClass("qelMTextNoWrap");
    else if (text._isSingleWord()) rm.addClass("qelMTextBreakWord");
    addWidth(rm, text.getWidth(), "qelMTextMaxWidth");
    addTextAlign(rm, text.getTextAlign(), text.getTextDirection());
    writeTextDirection(rm, text.getTextDirection());
    writeTooltip(rm, text);
    rm.writeClasses().writeStyles().write(">");

    if (text.hasMaxLines()) renderClamped(rm, text);
    else rm.writeEscaped(text.getText(true));
    rm.write("</span>");
  },
};

function renderClamped(rm: RenderWriter, text: Text): void {
  // `Text.getTextDomRef` finds the node by this id. Where the browser cannot clamp,
  // `Text.onAfterRendering` sets a maximum height on it.
  rm.write("<div").writeAttribute("id", `${text.getId()}-inner`).addClass("qelMTextMaxLine");
  if (text.canUseNativeLineClamp()) rm.addClass("qelMTextLineClamp").addStyle("-webkit-line-clamp", text.getMaxLines());
  rm.writeClasses().writeStyles().write(">").writeEscaped(text.getText(true)).write("</div>");
}

export default TextRenderer;
