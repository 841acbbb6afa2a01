/*
 * Writes an image as a single img tag, taking the source and the pressable state from the control.
 * The srcset is left to the control, which sets it after rendering.
 */
import { addWidth, writeTooltip } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import type Image from "./Image";

/**
 * An image map makes even a decorative image meaningful, so it then takes the focus and is not
 * hidden from screen readers.
 */
const isMeaningful = (image: Image) => !image.getDecorative() || image.getUseMap() !== "";

const ImageRenderer = {
  render(rm: RenderWriter, image: Image): void {
    rm.write("<img").writeAttributeEscaped("src", image._getDensityAwareSrc()).writeControlData(image);
    rm.addClass("qelMImg");
    if (image._isPressable()) rm.addClass("qelMPointer");
    if (isMeaningful(image)) rm.addClass("qelMImgFocusable");
    rm.writeClasses();

    writeTooltip(rm, image);
    writeMap(rm, image.getUseMap());
    writeAccessibility(rm, image);

    addWidth(rm, image.getWidth());
    rm.addStyle("height", image.getHeight() || null);
    rm.writeStyles().write("/>");
  },
};

function writeMap(rm: RenderWriter, name: string): void {
  if (name) rm.writeAttributeEscaped("useMap", name.startsWith("#") ? name : `#${name}`);
}

function writeAccessibility(rm: RenderWriter, image: Image): void {
  if (!isMeaningful(image)) {
    rm.write(' role="presentation" aria-hidden="true" alt="" tabIndex="-1"');
    return;
  }
  const alt = image.getAlt() || image.getTooltip_AsString();
  // With neither alt nor tooltip the attribute is left out, whereas a decorative image gets an
  // empty one.
  if (alt) rm.writeAttributeEscaped("alt", alt);
  rm.writeAttribute("tabIndex", 0);
}

export default ImageRenderer;
