/*
 * Writes a token as a div that scripts can focus, holding its text and, while it is editable, its
 * delete icon.
 */
import { writeTextDirection, writeTooltip } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import type Token from "./Token";

const TokenRenderer = {
  render(rm: RenderWriter, token: Token): void {
    rm.write('<div tabindex="-1"').writeControlData(token);
    // `setSelected` toggles this same class without a new rendering, so both names must match.
    rm.addClass("qelMToken").addClass(token.getSelected() && "qelMTokenSelected");
    writeTooltip(rm.writeClasses(), token);
    rm.write(">");
    this._renderInnerControl(rm, token);
    // Without the icon in the page, no touch can end in `delete`.
    if (token.getEditable()) rm.renderControl(token._deleteIcon);
    rm.write("</div>");
  },

  _renderInnerControl(rm: RenderWriter, token: Token): void {
    rm.write('<span class="qelMTokenText"');
    writeTextDirection(rm, token.getTextDirection());
    rm.write(">").writeEscaped(token.getText()).write("</span>");
  },
};

export default TokenRenderer;
