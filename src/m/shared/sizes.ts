import { pixelsPerRem } from "../../kit/dom";

/** The pixels of each `ScreenSize`, by its name in lower case. Of two names for one width, the first is preferred. */
export const ScreenSizes = {
  phone: 240,
  tablet: 600,
  desktop: 1024,
  xxsmall: 240,
  xsmall: 320,
  small: 480,
  medium: 560,
  large: 768,
  xlarge: 960,
  xxlarge: 1120,
};

/** The size of one rem when the library loaded: "16px". */
export const BaseFontSize = getComputedStyle(document.documentElement).fontSize;

export const toRem = (pixels: number): string => `${pixels / pixelsPerRem()}rem`;
