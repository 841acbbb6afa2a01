import { declareClass, published } from "../../base/classes";
import Control from "../Control";

/** The animation of a busy control as a control of its own, to stand in for content that is still to come. */
@published
export default class LocalBusyIndicator extends declareClass(Control, "qel.ui.core.LocalBusyIndicator", {
  library: "qel.ui.core",
  properties: {
    /** By default the indicator is as wide as its container. */
    width: { type: "qel.ui.core.CSSSize", group: "Dimension", defaultValue: null },
    /** By default the indicator is as high as a row. */
    height: { type: "qel.ui.core.CSSSize", group: "Dimension", defaultValue: null },
  },
}) {}
