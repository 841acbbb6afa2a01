import { declareClass, published } from "../../base/classes";
import LayoutData from "../../core/items/LayoutData";

/** The size of one area of a splitter. An area without it takes an "auto" share and cannot be resized. */
@published
export default class SplitterLayoutData extends declareClass(LayoutData, "qel.ui.layout.SplitterLayoutData", {
  library: "qel.ui.layout",
  properties: {
    /** Whether the bars next to the area may move. */
    resizable: { type: "boolean", group: "Behavior", defaultValue: true },
    /**
     * The area's size: in "px", in "%" of what the pixel sizes leave, or "auto" for an equal share of the rest. A move
     * stores pixels.
     */
    size: { type: "qel.ui.core.CSSSize", group: "Dimension", defaultValue: "auto" },
    /** The area's minimal size in pixels. It limits moves and "auto" shares. */
    minSize: { type: "int", group: "Dimension", defaultValue: 0 },
  },
}) {}
