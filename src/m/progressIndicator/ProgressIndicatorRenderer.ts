/*
 * Writes the indicator as a root element that holds the bar, with one text inside the bar and the
 * same text after it. The ids ending in `-bar`, `-textLeft` and `-textRight` are the ones by which
 * the control's setters find these nodes and change them without a new rendering. What is written
 * here therefore has to agree with what those setters do, or the look would jump at the next
 * rendering.
 */
import type { ValueState } from "../../core/enums";
import { addWidth, writeTextDirection, writeTooltip } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import type ProgressIndicator from "./ProgressIndicator";

/**
 * States without an entry, such as the default `None`, get the neutral class in `renderBar`.
 */
const STATE_CLASSES: Partial<Record<ValueState, string>> = {
  Warning: "qelMPIBarCritical",
  Error: "qelMPIBarNegative",
  Success: "qelMPIBarPositive",
};

/** The text is written twice, on the bar and beside it; the style sheet shows one of them. */
const ProgressIndicatorRenderer = {
  render(rm: RenderWriter, indicator: ProgressIndicator): void {
    rm.write("<div").writeControlData(indicator);
    rm.addClass("qelMPI").addClass(indicator._isOverHalf() && "qelMPIValueGreaterHalf");
    // With -1 the root can be focused by a click or by script, but the Tab key passes it by.
    if (indicator.getEnabled()) rm.writeAttribute("tabindex", "-1");
    else rm.addClass("qelMPIBarDisabled");
    writeTooltip(rm, indicator);
    writeAccessibility(rm, indicator);
    addWidth(rm, indicator.getWidth());
    rm.addStyle("height", indicator.getHeight() || null);
    rm.writeClasses().writeStyles().write(">");
    renderBar(rm, indicator);
    renderText(rm, indicator, "Right");
    rm.write("</div>");
  },
};

/**
 * The value text comes from `displayValue` itself, not from the shown text, so it stays available
 * when `showValue` is off. Without a text, 40 gives "40%".
 */
function writeAccessibility(rm: RenderWriter, indicator: ProgressIndicator): void {
  const fPercent = indicator.getPercentValue();
  rm.writeAccessibilityState(indicator, {
    role: "progressbar",
    valuemin: 0,
    valuenow: fPercent,
    valuemax: 100,
    valuetext: indicator._getAriaValueText({ sText: indicator.getDisplayValue(), fPercent }),
  });
}

function renderBar(rm: RenderWriter, indicator: ProgressIndicator): void {
  rm.write("<div").writeAttribute("id", `${indicator.getId()}-bar`);
  rm.addClass("qelMPIBar").addClass(STATE_CLASSES[indicator.getState()] ?? "qelMPIBarNeutral");
  rm.addStyle("width", `${indicator.getPercentValue()}%`);
  rm.writeClasses().writeStyles().write(">");
  renderText(rm, indicator, "Left");
  rm.write("</div>");
}

/**
 * The text is escaped, so "<b>2" appears literally, as it does when `setDisplayValue` changes it.
 */
function renderText(rm: RenderWriter, indicator: ProgressIndicator, side: "Left" | "Right"): void {
  rm.write(`<span class="qelMPIText qelMPIText${side}"`).writeAttribute("id", `${indicator.getId()}-text${side}`);
  writeTextDirection(rm, indicator.getTextDirection());
  rm.write(">").writeEscaped(indicator._getShownText()).write("</span>");
}

export default ProgressIndicatorRenderer;
