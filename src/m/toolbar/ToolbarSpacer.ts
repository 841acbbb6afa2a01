import { declareClass, published } from "../../base/classes";
import Control from "../../core/Control";

/** Space between the items of a toolbar. */
@published
export default class ToolbarSpacer extends declareClass(Control, "qel.m.ToolbarSpacer", {
  library: "qel.m",
  properties: {
    /** The width. Without one, the spacer takes all free room and pushes the items after it to the far edge. */
    width: { type: "qel.ui.core.CSSSize", group: "Appearance", defaultValue: "" },
  },
}) {
  static flexClass = "qelMTBSpacerFlex";
}
