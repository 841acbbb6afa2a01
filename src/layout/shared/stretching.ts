import { isA } from "../../base/classes";
import type Control from "../../core/Control";

/** What is as wide as the thing that it shows: stretched, it would be distorted, or its parts would stand apart. */
const SIZED_CLASSES = [
  "qel.m.Button",
  "qel.m.CheckBox",
  "qel.m.Image",
  "qel.m.Link",
  "qel.m.RadioButton",
  "qel.m.RatingIndicator",
  "qel.m.SegmentedButton",
  "qel.m.Switch",
  "qel.m.Tile",
  "qel.ui.brallow.Image",
  "qel.ui.core.Icon",
  "qel.ui.suite.TaskCircle",
  "qel.ui.unified.Currency",
];

const hasOwnSize = (control: Control) => SIZED_CLASSES.some((name) => isA(control, name));

const hasGivenWidth = (control: Control) => {
  const width = control.getMetadata().hasProperty("width") ? control.prop("width") : "none";
  return !!width && width !== "auto";
};

/** Gives a rendered field the width of its cell, and with `always` also one that has been given another width. */
export function stretch(field: Control, always = false): void {
  if (!hasOwnSize(field) && (always || !hasGivenWidth(field))) field.$().css("width", "100%");
}
