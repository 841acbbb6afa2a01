import { BaseFontSize, ScreenSizes } from "../shared/sizes";

/** A column's minimum screen width. */
export interface ScreenWidth {
  /** A CSS size. */
  size: string;
  /** The key in `ScreenSizes` that the width names or equals, or the empty text. */
  screen: string;
}

const SIZE = /^\d+(?:\.\d+)?(?:px|r?em)$/i;
const PIXELS_PER_EM = parseFloat(BaseFontSize) || 16;

export function isScreenWidth(text: string): boolean {
  return Object.hasOwn(ScreenSizes, text.toLowerCase()) || SIZE.test(text);
}

/** Resolves a valid width, given in lower case, to its CSS size and its screen name. */
export function parseScreenWidth(text: string): ScreenWidth {
  const unit = text.replace(/^[\d.]+/, "");
  const inUnit = (pixels: number) => `${unit === "px" ? pixels : pixels / PIXELS_PER_EM}${unit}`;
  const named = Object.entries(ScreenSizes).find(([key, pixels]) => text === key || text === inUnit(pixels));
  return named ? { size: `${named[1]}px`, screen: named[0] } : { size: text, screen: "" };
}

export function toPixels(size: string): number {
  return parseFloat(size) * (size.endsWith("em") ? PIXELS_PER_EM : 1);
}
