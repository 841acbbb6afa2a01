/*
 * Declares a control with a single text property and leaves its markup to writeText, passing a
 * style class of its own that tells its span from a TextView's.
 */
import { declareClass, published } from "../../../base/classes";
import Control from "../../../core/Control";
import type { RenderWriter } from "../../../core/rendering/RenderManager";
import { writeText } from "./text";

/** The name of a value in a quick view. */
@published
export default class Label extends declareClass(Control, "qel.ui.brallow.Label", {
  properties: { text: { type: "string" } },
  renderer: render,
}) {}

function render(rm: RenderWriter, control: Label): void {
  writeText(rm, control, "qelUiQvLabel");
}
