/*
 * Writes a slider's HTML: an outer element with an inner track that holds the optional progress
 * bar and the handle, and after the track an optional input. The id suffixes are a contract with
 * `Slider`, whose `_setDomValue` finds the elements by them and moves them without a new
 * rendering. `_sProgressValue` has to be there beforehand; `onBeforeRendering` sets it if range
 * and step are consistent.
 */
import { addWidth, writeTooltip } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import type Slider from "./Slider";

const SliderRenderer = {
  CSS_CLASS: "qelMSlider",

  render(rm: RenderWriter, slider: Slider): void {
    const isDisabled = !slider.getEnabled();

    rm.write("<div")
      .writeControlData(slider)
      .addClass("qelMSlider")
      .addClass(isDisabled && "qelMSliderDisabled");
    addWidth(rm, slider.getWidth());
    writeTooltip(rm, slider);
    rm.writeClasses().writeStyles().write(">");

    rm.write(`<div id="${slider.getId()}-inner"`);
    rm.addClass("qelMSliderInner").addClass(isDisabled && "qelMSliderInnerDisabled");
    rm.writeClasses().write(">");
    if (slider.getProgress()) this.renderProgressIndicator(rm, slider);
    this.renderHandle(rm, slider);
    rm.write("</div>");

    if (slider.getName()) this.renderInput(rm, slider);
    rm.write("</div>");
  },

  renderProgressIndicator(rm: RenderWriter, slider: Slider): void {
    rm.write(`<div id="${slider.getId()}-progress" class="qelMSliderProgress" aria-hidden="true"`);
    rm.addStyle("width", slider._sProgressValue).writeStyles().write("></div>");
  },

  renderHandle(rm: RenderWriter, slider: Slider): void {
    rm.write(`<span id="${slider.getId()}-handle" class="qelMSliderHandle"`).writeAttribute("title", slider.getValue());
    // The side must be the one that `_setDomValue` writes, or a later move would leave the handle
    // with both `left` and `right` set.
    rm.addStyle(rm.getConfiguration().getRTL() ? "right" : "left", slider._sProgressValue).writeStyles();
    this.writeAccessibilityState(rm, slider);
    // A span takes no focus by itself, so a disabled slider stays out of the tab order.
    if (slider.getEnabled()) rm.writeAttribute("tabindex", 0);
    rm.write("></span>");
  },

  renderInput(rm: RenderWriter, slider: Slider): void {
    rm.write(`<input type="text" id="${slider.getId()}-input" class="qelMSliderInput"`);
    if (!slider.getEnabled()) rm.writeAttribute("disabled", "disabled");
    // The name is free text and needs escaping, while the value is a number.
    rm.writeAttributeEscaped("name", slider.getName()).writeAttribute("value", slider.getValue()).write(">");
  },

  /** Hook: writes the ARIA states of the handle. */
  writeAccessibilityState(rm: RenderWriter, slider: Slider): void {
    rm.writeAccessibilityState(slider, {
      role: "slider",
      orientation: "horizontal",
      valuemin: slider.getMin(),
      valuemax: slider.getMax(),
      valuenow: slider.getValue(),
    });
  },
};

export default SliderRenderer;
