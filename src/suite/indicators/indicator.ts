// What the task circle and the progress indicator share, and the geometry of both.

import type Control from "../../core/Control";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import { consume, type ControlEvent } from "../../kit/events";
import { clamp } from "../../platform/numbers";

export interface Range<Value = number> {
  valuemin: Value;
  valuemax: Value;
  valuenow: Value;
}

/** The height of a full bar in pixels. */
const BAR_AREA_HEIGHT = 58;
const LARGEST_DIAMETER = 62;

export function press(control: { firePress(): unknown }, event: ControlEvent): void {
  control.firePress();
  consume(event);
}

/** Writes the root's start tag and leaves it open. `shown` is the title of a control without a tooltip. */
export function openIndicator(rm: RenderWriter, control: Control, shown: number, range: Range<number | string>): void {
  rm.write("<div").writeControlData(control).writeAttribute("tabIndex", 0);
  rm.writeAttributeEscaped("title", control.getTooltip_AsString() || String(shown));
  rm.writeAccessibilityState(control, { role: "progressbar", ...range });
}

export function barOf(percentage: number): { shown: number; top: number; height: number } {
  const shown = clamp(percentage, 0, 100);
  const height = Math.round((shown * BAR_AREA_HEIGHT) / 100);
  return { shown, top: BAR_AREA_HEIGHT - height, height };
}

/** Returns the range to show: without negative numbers, and wide enough for the value. */
export function rangeOf(value: number, min: number, max: number): Range {
  const valuenow = Math.max(value, 0);
  return {
    valuemin: clamp(min, 0, valuenow),
    valuemax: Math.max(max < 0 ? 1 : max, valuenow),
    valuenow,
  };
}

/**
 * Returns the circle's measures. Its area grows in step with the value, and an empty range gives the smallest circle.
 */
export function circleOf({ valuemin: min, valuemax: max, valuenow: value }: Range): {
  diameter: number;
  fontSize: number;
} {
  const smallest = smallestDiameterFrom(min);
  const share = max > min ? (value - min) / (max - min) : 0;
  const diameter = Math.floor(Math.sqrt(share * (LARGEST_DIAMETER ** 2 - smallest ** 2) + smallest ** 2));
  const digits = String(value).length;
  return { diameter, fontSize: Math.floor(digits === 1 ? diameter * 0.55 : diameter / digits) };
}

/** Returns the smallest diameter, which is larger for a range that starts with longer numbers. */
function smallestDiameterFrom(min: number): number {
  if (min > 100) return 46;
  return min > 10 ? 32 : 24;
}
