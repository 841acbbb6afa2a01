import { declareClass, published } from "../../base/classes";
import Control from "../../core/Control";

/** Stacks its content, each control in a cell of its own. */
@published
export default class VerticalLayout extends declareClass(Control, "qel.ui.layout.VerticalLayout", {
  library: "qel.ui.layout",
  properties: {
    /** The layout's width. Without one, it is as wide as its widest control. */
    width: { type: "qel.ui.core.CSSSize", group: "Dimension" },
    /** Whether the content is enabled. Affects the controls that follow their ancestors, such as buttons and inputs. */
    enabled: { type: "boolean", group: "Behavior", defaultValue: true },
  },
  defaultAggregation: "content",
  aggregations: {
    content: { type: "qel.ui.core.Control", multiple: true, singularName: "content" },
  },
}) {}
