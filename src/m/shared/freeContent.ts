import { isA } from "../../base/classes";
import type Control from "../../core/Control";

const FREE_CLASSES = [
  "qel.m.Button",
  "qel.m.CheckBox",
  "qel.m.InputBase",
  "qel.m.Label",
  "qel.m.Link",
  "qel.m.ObjectAttribute",
  "qel.m.ObjectIdentifier",
  "qel.m.ObjectNumber",
  "qel.m.ObjectStatus",
  "qel.m.ProgressIndicator",
  "qel.m.RadioButton",
  "qel.m.RadioButtonGroup",
  "qel.m.RatingIndicator",
  "qel.m.SearchField",
  "qel.m.SegmentedButton",
  "qel.m.Select",
  "qel.m.Slider",
  "qel.m.Switch",
  "qel.m.Text",
  "qel.m.Title",
  "qel.ui.unified.Currency",
  "qel.ui.unified.FileUploader",
];

/** Returns the class for a page's or popup's content if that is nothing but texts, fields, buttons and choices. */
export function freeContentClass(content: Control[]): string | undefined {
  const isFree = content.length > 0 && content.every((control) => FREE_CLASSES.some((name) => isA(control, name)));
  return isFree ? "qelMFreeContent" : undefined;
}
