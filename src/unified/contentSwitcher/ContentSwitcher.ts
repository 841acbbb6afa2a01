import { declareClass, type Optional, published } from "../../base/classes";
import Control from "../../core/Control";

/** Fills its container with one of two sets of controls, and animates the switch between them. */
@published
export default class ContentSwitcher extends declareClass(Control, "qel.ui.unified.ContentSwitcher", {
  library: "qel.ui.unified",
  properties: {
    /** A value of `ContentSwitcherAnimation`, or the name of an animation that the application styles. */
    animation: { type: "string", group: "Appearance", defaultValue: "None" },
    /** The set that is shown: 1 or 2. Any other number hides both. */
    activeContent: { type: "int", group: "Behavior", defaultValue: 1 },
  },
  aggregations: {
    content1: { type: "qel.ui.core.Control", singularName: "content1" },
    content2: { type: "qel.ui.core.Control", singularName: "content2" },
  },
}) {
  /** Shows set 1 or 2 without a rendering, which lets the animation run. */
  override setActiveContent(active: Optional<number>): this {
    this.setProperty("activeContent", active, true);
    for (const set of [1, 2]) {
      this.$(`content${set}`).toggleClass("qelUiUfdCSwitcherVisible", set === this.getActiveContent());
    }
    return this;
  }

  /** Shows the other set. */
  switchContent(): this {
    return this.setActiveContent(this.getActiveContent() === 1 ? 2 : 1);
  }
}
