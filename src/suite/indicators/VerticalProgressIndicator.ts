import { declareClass, type Optional, published } from "../../base/classes";
import Control from "../../core/Control";
import EnabledPropagator from "../../core/EnabledPropagator";
import type { ControlEvent } from "../../kit/events";
import { barOf, press } from "./indicator";

export default interface VerticalProgressIndicator {
  getEnabled(): boolean;
  setEnabled(enabled: boolean): this;
}

/** An upright bar that fills from the bottom. */
@published
export default class VerticalProgressIndicator extends declareClass(Control, "qel.ui.suite.VerticalProgressIndicator", {
  library: "qel.ui.suite",
  properties: {
    /** How full the bar is. Stored as given, and shown within 0 to 100. */
    percentage: { type: "int", group: "Misc", defaultValue: null },
  },
  associations: {
    ariaLabelledBy: { type: "qel.ui.core.Control", multiple: true, singularName: "ariaLabelledBy" },
    ariaDescribedBy: { type: "qel.ui.core.Control", multiple: true, singularName: "ariaDescribedBy" },
  },
  events: {
    /** The user has clicked the indicator, or pressed Enter or Space on it. Also fired while it is disabled. */
    press: {},
  },
}) {
  /** Sets the percentage and changes the bar in place. The default tooltip follows with the next rendering. */
  override setPercentage(percentage: Optional<number>): this {
    if (percentage === this.getPercentage()) return this;
    const stored = this.setProperty("percentage", percentage, true).getPercentage();
    const { top, height } = barOf(stored);
    this.$("bar").css({ top, height });
    this.$().attr("aria-valuenow", `${stored}%`);
    return this;
  }

  onclick(event: ControlEvent): void {
    press(this, event);
  }

  onqelselect(event: ControlEvent): void {
    press(this, event);
  }
}

EnabledPropagator.call(VerticalProgressIndicator.prototype);
