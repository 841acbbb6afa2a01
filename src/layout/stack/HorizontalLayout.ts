import { declareClass, published } from "../../base/classes";
import Control from "../../core/Control";

/** Places its content side by side, each control at its own width. */
@published
export default class HorizontalLayout extends declareClass(Control, "qel.ui.layout.HorizontalLayout", {
  library: "qel.ui.layout",
  properties: {
    /** Whether content that does not fit continues on a further line. */
    allowWrapping: { type: "boolean", group: "Misc", defaultValue: false },
  },
  defaultAggregation: "content",
  aggregations: {
    content: { type: "qel.ui.core.Control", multiple: true, singularName: "content" },
  },
}) {}
