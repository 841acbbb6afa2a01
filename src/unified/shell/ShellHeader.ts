import { declareClass, published } from "../../base/classes";
import Control from "../../core/Control";

/** The header bar inside a shell. It shows the shell's own items, so that they can be rendered without the rest. */
@published
export default class ShellHeader extends declareClass(Control, "qel.ui.unified.ShellHeader", {
  library: "qel.ui.unified",
}) {}
