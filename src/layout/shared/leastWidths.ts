// What a field needs beside others. With less it goes below them.

import { isA } from "../../base/classes";
import type Control from "../../core/Control";
import { pixelsPerRem } from "../../kit/dom";

/** Converts pixels that are meant for texts of the usual size. Larger ones need as much more room. */
export const scaled = (pixels: number) => pixels * Math.max(1, pixelsPerRem() / 16);

/** Room for the mark of a choice, and for a letter of its text. */
const [MARK, LETTER] = [60, 8];

const SEGMENT = 68;

/** Some letters and an icon */
const USUAL = 80;

/** The icon that opens a value help */
const HELP = 32;

/** For a date, a token beside the text, the icons of a search field, an amount, stars, a picture or some words. What is derived comes first. */
const LEAST_WIDTHS: [name: string, pixels: number][] = [
  ["qel.m.DateRangeSelection", 224],
  ["qel.m.DatePicker", 152],
  ["qel.m.DateTimeInput", 152],
  ["qel.m.MultiInput", 164],
  ["qel.m.MultiComboBox", 164],
  ["qel.m.ComboBox", 92],
  ["qel.m.Select", 112],
  ["qel.m.SearchField", 132],
  ["qel.m.TextArea", 152],
  ["qel.ui.unified.FileUploader", 180],
  ["qel.ui.unified.Currency", 120],
  ["qel.m.RatingIndicator", 136],
  ["qel.m.Image", 88],
  ["qel.ui.core.Icon", 24],
  ["qel.m.ObjectIdentifier", 136],
];

const longestWord = (text: string) => Math.max(0, ...text.split(/[\s-]/).map((word) => word.length));

/** Returns the pixels in which a field still shows a whole word, date or token. */
export function leastWidth(field: Control): number {
  if (isA(field, "qel.m.CheckBox")) return scaled(MARK + LETTER * longestWord(field.getText()));
  if (isA(field, "qel.m.RadioButtonGroup")) {
    const letters = longestWord(
      field
        .getButtons()
        .map((button) => button.getText())
        .join(" "),
    );
    return scaled(Math.max(1, field.getColumns()) * (MARK + LETTER * letters));
  }
  // The items become buttons only when the control is rendered.
  if (isA(field, "qel.m.SegmentedButton")) {
    return scaled(SEGMENT * Math.max(field.getItems().length, field.getButtons().length));
  }
  if (isA(field, "qel.m.Text") || isA(field, "qel.m.Label") || isA(field, "qel.m.Link")) {
    return scaled(LETTER * (longestWord(field.getText()) + 1));
  }
  if (isA(field, "qel.m.ObjectNumber")) return scaled(LETTER * (field.getNumber() + field.getUnit()).length + 16);
  const listed = LEAST_WIDTHS.find(([name]) => isA(field, name))?.[1];
  if (listed || !isA(field, "qel.m.Input")) return scaled(listed ?? USUAL);
  // A description takes half of the width.
  return scaled((USUAL + (field.getShowValueHelp() ? HELP : 0)) * (field.getDescription() ? 2 : 1));
}
