import { declareClass, published } from "../../base/classes";
import Element from "../../core/Element";

/** An icon button in the header bar of a shell. Its tooltip is also its accessible name. */
@published
export default class ShellHeadItem extends declareClass(Element, "qel.ui.unified.ShellHeadItem", {
  library: "qel.ui.unified",
  properties: {
    /** Sets the item apart from the one before it. */
    startsSection: { type: "boolean", group: "Appearance", defaultValue: false },
    /** Draws a line on the side of the item that faces the middle of the bar. */
    showSeparator: { type: "boolean", group: "Appearance", defaultValue: true },
    selected: { type: "boolean", group: "Appearance", defaultValue: false },
    /** A dot that says there is something new. */
    showMarker: { type: "boolean", group: "Appearance", defaultValue: false },
    /** An icon URI or the URL of an image. */
    icon: { type: "qel.ui.core.URI", group: "Appearance" },
    visible: { type: "boolean", group: "Appearance", defaultValue: true },
  },
  associations: { ariaLabelledBy: { type: "qel.ui.core.Control", multiple: true, singularName: "ariaLabelledBy" } },
  events: { press: {} },
}) {
  onclick(): void {
    this.firePress();
  }
}
