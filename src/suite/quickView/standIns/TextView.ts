/*
 * Declares a control for plain text that shares its rendering with Label through writeText, so the
 * two differ in markup only by their style class.
 */
import { declareClass, published } from "../../../base/classes";
import Control from "../../../core/Control";
import type { RenderWriter } from "../../../core/rendering/RenderManager";
import { writeText } from "./text";

/** A value in a quick view. */
@published
export default class TextView extends declareClass(Control, "qel.ui.brallow.TextView", {
  properties: { text: { type: "string" } },
  renderer: render,
}) {}

function render(rm: RenderWriter, control: TextView): void {
  writeText(rm, control, "qelUiQvText");
}
