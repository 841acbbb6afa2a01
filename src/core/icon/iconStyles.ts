import { encodeCSSString } from "../../kit/encoders";
import { IconColor } from "../enums";
import type { IconInfo } from "./IconPool";

/** Returns whether the theme supplies the colour through a class, as opposed to a CSS colour. */
export function isSemanticColor(color: string): color is IconColor {
  return Object.hasOwn(IconColor, color);
}

export function fontFamilyOf(icon: IconInfo): string {
  return `'${encodeCSSString(icon.fontFamily)}'`;
}
