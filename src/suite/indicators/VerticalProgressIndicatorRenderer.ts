/*
 * Draws the progress bar as an outer container with an inner one. The inner top and height add up
 * to the full 58 pixels, which makes the bar grow from the bottom.
 */
import type { RenderWriter } from "../../core/rendering/RenderManager";
import { barOf, openIndicator } from "./indicator";
import type VerticalProgressIndicator from "./VerticalProgressIndicator";

const VerticalProgressIndicatorRenderer = {
  render(rm: RenderWriter, indicator: VerticalProgressIndicator): void {
    const { shown, top, height } = barOf(indicator.getPercentage());
    openIndicator(rm, indicator, shown, { valuemin: "0%", valuemax: "100%", valuenow: `${shown}%` });
    rm.addClass("qelUiVerticalProgressOuterContainer").writeClasses().write(">");

    // The control's setPercentage finds this element by its "bar" suffix to move it without a new
    // rendering.
    rm.write(`<div id="${indicator.getId()}-bar" class="qelUiVerticalProgressInnerContainer"`);
    rm.addStyle("top", `${top}px`).addStyle("height", `${height}px`).writeStyles().write("></div></div>");
  },
};

export default VerticalProgressIndicatorRenderer;
