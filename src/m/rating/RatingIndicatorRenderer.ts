/*
 * Writes a rating as HTML whose part ids the control uses later to show a new value without
 * another rendering. The pixel sizes must be known beforehand, as widths and symbols depend on
 * them; the control sets them in `onBeforeRendering`. Writing the rows also makes the control
 * create their symbols, so a rendering fills its hidden aggregations.
 */
import Icon from "../../core/icon/Icon";
import { writeTooltip } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import Device from "../../kit/Device";
import { layerWidths } from "./geometry";
import type RatingIndicator from "./RatingIndicator";
import type { IconState } from "./RatingIndicator";

const ICON_CLASSES = ["qelMRIIconSel", "qelMRIIconUnsel", "qelMRIIconHov"];

const paintsGradients = () => Boolean(Device.browser.chrome || Device.browser.safari);

/** Three full rows of symbols, each clipped to its part of the width, so that a new value changes only widths. */
const RatingIndicatorRenderer = {
  render(rm: RenderWriter, rating: RatingIndicator): void {
    const enabled = rating.getEnabled();
    const labelId = `${rating.getId()}-ariaLabel`;
    // Rounds again because the visual mode may have changed since the value was stored: 2.5 counts
    // as 3 in "Full" mode. Five symbols of 22 px with gaps of 4 px make a total of 126, of which
    // 2.5 fills 2.5 * 22 + 2 * 4 = 63.
    const { total, selected } = layerWidths(rating, rating._roundValueToVisualMode(rating.getValue()));

    rm.write("<div").writeControlData(rating).addStyle("width", `${total}px`);
    rm.addClass("qelMRI").addClass(enabled ? "qelMPointer" : "qelMRIDisabled");
    rm.writeAttribute("tabindex", enabled ? 0 : -1);
    writeTooltip(rm, rating);
    rm.writeAccessibilityState(rating, {
      role: "slider",
      orientation: "horizontal",
      live: "assertive",
      valuemin: 0,
      disabled: !enabled,
      labelledby: { value: labelId, append: true },
    });
    rm.writeClasses().writeStyles().write(">");

    // An element that is not displayed can still lend its text to `aria-labelledby`.
    rm.write(`<label id="${labelId}" style="display:none;" aria-hidden="true">`);
    rm.writeEscaped(rating._oResourceBundle?.getText("RATING_ARIA_NAME")).write("</label>");
    renderSelected(rm, rating, selected);
    renderUnselected(rm, rating, total - selected);
    if (enabled) renderHovered(rm, rating);
    rm.write("</div>");
  },
};

function renderSelected(rm: RenderWriter, rating: RatingIndicator, width: number): void {
  rm.write(`<div id="${rating.getId()}-sel" style="width: ${width}px"`);
  rm.addClass("qelMRISel").addClass(paintsGradients() && "qelMRIGrd");
  rm.writeClasses().write(">");
  renderSymbols(rm, rating, 0);
  rm.write("</div>");
}

function renderUnselected(rm: RenderWriter, rating: RatingIndicator, width: number): void {
  rm.write(`<div id="${rating.getId()}-unsel-wrapper" class="qelMRIUnselWrapper" style="width: ${width}px">`);
  rm.write(`<div id="${rating.getId()}-unsel"`);
  rm.addClass("qelMRIUnsel").addClass(paintsGradients() && rating.getEnabled() && "qelMRIGrd");
  rm.writeClasses().write(">");
  renderSymbols(rm, rating, 1);
  rm.write("</div></div>");
}

function renderHovered(rm: RenderWriter, rating: RatingIndicator): void {
  // Gets no width here: `_updateUI` sets one when it shows this row for a preview and hides the
  // selected one.
  rm.write(`<div id="${rating.getId()}-hov" class="qelMRIHov">`);
  renderSymbols(rm, rating, 2);
  rm.write(`</div><div id="${rating.getId()}-selector" class="qelMRISelector"></div>`);
}

function renderSymbols(rm: RenderWriter, rating: RatingIndicator, state: IconState): void {
  const pixels = rating._iPxIconSize ?? 0;
  const size = `${pixels}px`;
  for (let count = 0; count < rating.getMaxValue(); count++) {
    // Each call creates another symbol, so it must run just once per place. With five places, the
    // first rendering numbers the selected row 0 to 4 and the unselected one 5 to 9.
    const icon = rating._getIcon(state);
    // These are changes to a control that is about to be rendered, so nothing is invalidated for them.
    if (icon instanceof Icon) icon.setProperty("size", size, true);
    icon.setProperty("width", size, true).setProperty("height", size, true).addStyleClass(ICON_CLASSES[state]);
    if (state === 1 && pixels <= 1) icon.addStyleClass("qelMRIIconUnselSmall");
    rm.renderControl(icon);
  }
}

export default RatingIndicatorRenderer;
