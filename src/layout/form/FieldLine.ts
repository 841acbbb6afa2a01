import { declareClass, published } from "../../base/classes";
import Control from "../../core/Control";

/**
 * Shows the fields of the form element that is its parent side by side in one cell, so that what is narrow leaves no gap
 * behind it. They stay the element's own.
 */
@published
export default class FieldLine extends declareClass(Control, "qel.ui.layout.form.FieldLine", {
  library: "qel.ui.layout",
}) {}
