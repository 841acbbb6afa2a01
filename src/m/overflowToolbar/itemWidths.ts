import { isA } from "../../base/classes";
import type Control from "../../core/Control";
import type { ElementSet } from "../../platform/dom";
import { SHRINK_CLASS } from "../toolbar/shrinking";

/** By class, the properties that a user changes all the time and that leave the width alone. */
const WIDTH_NEUTRAL: Record<string, string[] | undefined> = {
  "qel.m.CheckBox": ["selected"],
  "qel.m.ComboBox": ["value", "selectedItemId", "selectedKey"],
  "qel.m.DatePicker": ["value", "dateValue"],
  "qel.m.DateTimeInput": ["value", "dateValue"],
  "qel.m.Input": ["value"],
  "qel.m.RadioButton": ["selected"],
  "qel.m.SearchField": ["value"],
  "qel.m.SegmentedButton": ["selectedKey"],
  "qel.m.Select": ["selectedItemId", "selectedKey"],
  "qel.m.ToggleButton": ["pressed"],
};

export function affectsWidth(control: Control, property: string): boolean {
  return !WIDTH_NEUTRAL[control.getMetadata().getName()]?.includes(property);
}

/** Returns the pixels that a control needs, margins included. A spacer or an item that may shrink needs its minimum width. */
export function optimalWidth(control: Control): number {
  const node = control.$();
  if (control.hasStyleClass(SHRINK_CLASS)) return leastWidth(node);
  const width = node.outerWidth(true) ?? 0;
  if (!isA(control, "qel.m.ToolbarSpacer")) return width;
  const margins = width - (node.outerWidth() ?? 0);
  return (parseInt(node.css("min-width"), 10) || 0) + margins;
}

function leastWidth(node: ElementSet): number {
  const style = node[0]?.style;
  if (!style) return 0;
  const { flexBasis } = style;
  style.flexBasis = "0";
  const least = node.outerWidth(true) ?? 0;
  style.flexBasis = flexBasis;
  return least;
}
