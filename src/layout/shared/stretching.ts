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

/** What is stretched so that it can wrap, but may show less than that. */
const TEXT_CLASSES = [
  "qel.m.Label",
  "qel.m.ObjectIdentifier",
  "qel.m.ObjectNumber",
  "qel.m.ObjectStatus",
  "qel.m.Text",
];

const hasOwnSize = (control: Control) => SIZED_CLASSES.some((name) => isA(control, name));

/** What is no higher than a line of text. */
const LOW_CLASSES = [
  ...TEXT_CLASSES,
  "qel.m.Link",
  "qel.m.ObjectAttribute",
  "qel.m.RatingIndicator",
  "qel.ui.core.Icon",
  "qel.ui.unified.Currency",
];

/** Returns whether the first line of a control has less height than a field. */
export function beginsLow(control: Control): boolean {
  if (isA(control, "qel.m.FlexBox")) return control.getItems().slice(0, 1).some(beginsLow);
  return LOW_CLASSES.some((name) => isA(control, name));
}

const hasGivenWidth = (control: Control) => {
  const width = control.getMetadata().hasProperty("width") ? control.prop("width") : "none";
  return !!width && width !== "auto";
};

/** Returns whether a field would leave a gap between itself and the next, if it had a wider cell. */
export function isNarrow(field: Control, ignoresWidths = false): boolean {
  if (hasOwnSize(field) || TEXT_CLASSES.some((name) => isA(field, name))) return true;
  return !ignoresWidths && field.getMetadata().hasProperty("width") && /^[\d.]+[a-z]/.test(`${field.prop("width")}`);
}

/** Gives a rendered field the width of its cell, and with `always` also one that has been given another width. */
export function stretch(field: Control, always = false): void {
  if (!hasOwnSize(field) && (always || !hasGivenWidth(field))) field.$().css("width", "100%");
}
