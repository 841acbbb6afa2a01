import { declareClass, published } from "../../base/classes";
import Control from "../../core/Control";
import type { ControlEvent } from "../../kit/events";
import { press } from "./indicator";

/** A circle that shows a number, and whose area grows with it. */
@published
export default class TaskCircle extends declareClass(Control, "qel.ui.suite.TaskCircle", {
  library: "qel.ui.suite",
  properties: {
    /** The number shown. A value outside the range widens the range. */
    value: { type: "int", group: "Misc", defaultValue: 0 },
    /** The value at which the circle has its largest size. */
    maxValue: { type: "int", group: "Misc", defaultValue: 100 },
    /** The value at which the circle has its smallest size. */
    minValue: { type: "int", group: "Misc", defaultValue: 0 },
    color: { type: "qel.ui.suite.TaskCircleColor", group: "Misc", defaultValue: "Gray" },
  },
  associations: {
    ariaLabelledBy: { type: "qel.ui.core.Control", multiple: true, singularName: "ariaLabelledBy" },
    ariaDescribedBy: { type: "qel.ui.core.Control", multiple: true, singularName: "ariaDescribedBy" },
  },
  events: {
    /** The user has clicked the circle, or pressed Enter or Space on it. */
    press: {},
  },
}) {
  onclick(event: ControlEvent): void {
    press(this, event);
  }

  onqelselect(event: ControlEvent): void {
    press(this, event);
  }
}
