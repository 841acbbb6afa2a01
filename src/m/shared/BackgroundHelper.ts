import type { Optional } from "../../base/classes";
import type Control from "../../core/Control";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import { encodeCSSString, encodeHTML } from "../../kit/encoders";

/** Returns the URI as a quoted CSS `url`, so that brackets and semicolons stay part of the address. */
function cssUrl(uri: string): string {
  return `url("${encodeCSSString(uri)}")`;
}

function addImageStyles(rm: RenderWriter, image: string, repeat?: boolean): void {
  // The theme hides the image layer of a nested container; one with an image of its own shows all the same.
  rm.addStyle("display", "block");
  rm.addStyle("background-image", encodeHTML(cssUrl(image)));
  rm.addStyle("background-repeat", repeat ? "repeat" : "no-repeat");
  if (!repeat) rm.addStyle("background-size", "cover");
  rm.addStyle("background-position", repeat ? "left top" : "center");
}

/** Paints the application's background for the containers that fill the screen. Empty values leave it to the theme. */
const BackgroundHelper = {
  /** Adds the background colour. Call it while the root's tag is open, before its classes and styles are written. */
  addBackgroundColorStyles(
    rm: RenderWriter,
    color?: Optional<string>,
    image?: Optional<string>,
    colorClass?: string,
  ): void {
    rm.addClass(colorClass || "qelMGlobalBackgroundColor");
    if (color || image) rm.addStyle("background-image", "none").addStyle("filter", "none");
    if (color && CSS.supports("background-color", color)) rm.addStyle("background-color", encodeHTML(color));
  },

  /** Writes the whole image layer, which belongs before the root's other children. */
  renderBackgroundImageTag(
    rm: RenderWriter,
    control: Control,
    styleClass: string,
    image?: Optional<string>,
    repeat?: boolean,
    opacity?: number | null,
  ): void {
    rm.write(`<div id='${control.getId()}-BG'`).addClass(styleClass).addClass("qelMGlobalBackgroundImage");
    if (image) addImageStyles(rm, image, repeat);
    if (opacity != null && opacity !== 1) rm.addStyle("opacity", Math.min(opacity, 1));
    rm.writeClasses(false).writeStyles().write("></div>");
  },
};

export default BackgroundHelper;
