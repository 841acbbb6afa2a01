import type LayoutData from "../../src/core/items/LayoutData";
import Text from "../../src/m/text/Text";

/** A tinted block of text that shows the room a layout gives it. */
export const swatch = (text: string, layoutData?: LayoutData): Text =>
  new Text({ text, layoutData }).addStyleClass("gallerySwatch");
