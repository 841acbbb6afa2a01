import { getCore } from "../../kit/core";
import { $, type DomEvent } from "../../platform/dom";
import type RatingIndicator from "./RatingIndicator";

const BARE_BLOCK = {
  display: "none",
  margin: 0,
  padding: 0,
  border: 0,
  height: "auto",
  lineHeight: 1,
  overflow: "hidden",
};

/** Returns the pixels of the whole row, and of the part of it that a value fills. */
export function layerWidths(rating: RatingIndicator, value: number): { total: number; selected: number } {
  const { _iPxIconSize: size = 0, _iPxPaddingSize: spacing = 0 } = rating;
  return {
    total: rating.getMaxValue() * (size + spacing) - spacing,
    selected: Math.max(value * size + (Math.round(value) - 1) * spacing, 0),
  };
}

/** Measures a CSS size in whole pixels. Without a size, measures the theme's symbol. */
export function measureSize(size: string | null | undefined): number {
  const probe = $("<div>&nbsp;</div>");
  if (size) probe.css({ ...BARE_BLOCK, width: size });
  else probe.addClass("qelMRIIcon");

  probe.appendTo(getCore().getStaticAreaRef());
  const { width, height } = getComputedStyle(probe[0]);
  probe.remove();
  return Math.round(parseFloat(size ? width : height)) || 0;
}

/** Returns the pointer's horizontal place in the window. A lifted finger is found among the changed touches only. */
export function pointerX(event: DomEvent): number | undefined {
  return event.targetTouches?.[0]?.clientX || event.clientX || event.changedTouches?.[0]?.clientX;
}
