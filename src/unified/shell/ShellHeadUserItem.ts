import { declareClass, published } from "../../base/classes";
import Element from "../../core/Element";

/** The user's picture and name, as a button at the end of a shell's header bar. */
@published
export default class ShellHeadUserItem extends declareClass(Element, "qel.ui.unified.ShellHeadUserItem", {
  library: "qel.ui.unified",
  properties: {
    username: { type: "string", group: "Appearance", defaultValue: "" },
    /** An arrow that says a press opens a menu. */
    showPopupIndicator: { type: "boolean", group: "Accessibility", defaultValue: true },
    /** An icon URI or the URL of an image. */
    image: { type: "qel.ui.core.URI", group: "Appearance" },
  },
  associations: { ariaLabelledBy: { type: "qel.ui.core.Control", multiple: true, singularName: "ariaLabelledBy" } },
  events: { press: {} },
}) {
  onclick(): void {
    this.firePress();
  }
}
