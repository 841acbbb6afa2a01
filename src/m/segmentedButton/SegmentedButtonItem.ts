import { declareClass, published } from "../../base/classes";
import Item from "../../core/items/Item";

/** Describes one segment of a segmented button. Once its button has been made, only bound settings still reach that button. */
@published
export default class SegmentedButtonItem extends declareClass(Item, "qel.m.SegmentedButtonItem", {
  library: "qel.m",
  properties: {
    /** An icon URI or the URL of an image. */
    icon: { type: "string", group: "Appearance" },
    width: { type: "qel.ui.core.CSSSize", group: "Appearance" },
  },
  events: {
    /** The segment was pressed, whether or not it was selected already. */
    press: {},
  },
}) {}
