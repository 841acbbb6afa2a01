/*
 * Writes a FixFlex as a root element with a fixed and a flexible part inside. The style sheet
 * classes carry the direction and the lack of flex box support; in the latter case the control
 * itself sizes the parts after rendering.
 */
import { writeTooltip } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import { support } from "../../kit/support";
import type FixFlex from "./FixFlex";

const FixFlexRenderer = {
  render(rm: RenderWriter, layout: FixFlex): void {
    rm.write("<div").writeControlData(layout).writeAttribute("data-qel-ui-fills-parent", "body");
    writeTooltip(rm, layout);
    rm.addClass("qelUiFixFlex").addClass(!layout.getVertical() && "qelUiFixFlexRow");
    rm.addClass(!support.hasFlexBoxSupport && "qelUiFixFlex-Legacy");
    rm.writeClasses().write(">");

    // The order in the markup alone decides which part comes first.
    const parts = layout.getFixFirst() ? [renderFixed, renderFlexible] : [renderFlexible, renderFixed];
    for (const renderPart of parts) renderPart(rm, layout);
    rm.write("</div>");
  },
};

function renderFixed(rm: RenderWriter, layout: FixFlex): void {
  const size = layout.getFixContentSize();
  // Without a size, or with "auto", no style is written and the content decides. "100px" becomes a
  // height when vertical, otherwise a width.
  if (size && size !== "auto") rm.addStyle(layout.getVertical() ? "height" : "width", size);
  rm.write(`<div id="${layout.getId()}-Fixed" class="qelUiFixFlexFixed"`).writeStyles().write(">");
  for (const control of layout.getFixContent()) rm.renderControl(control);
  rm.write("</div>");
}

function renderFlexible(rm: RenderWriter, layout: FixFlex): void {
  // The control looks both parts up by their id suffixes when it resizes them, so these must stay
  // in step.
  rm.write(`<div id="${layout.getId()}-Flexible" class="qelUiFixFlexFlexible">`);
  rm.write('<div class="qelUiFixFlexFlexibleContainer">').renderControl(layout.getFlexContent());
  rm.write("</div></div>");
}

export default FixFlexRenderer;
