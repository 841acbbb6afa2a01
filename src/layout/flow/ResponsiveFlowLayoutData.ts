import { declareClass, type Optional, published } from "../../base/classes";
import LayoutData from "../../core/items/LayoutData";
import { log } from "../../kit/log";

const CONTRADICTION =
  "Setting 'linebreak' AND 'linebreakable' doesn't make any sense! Please set either 'linebreak' or 'linebreakable'";

/** How a control shares a line of a responsive flow layout. */
@published
export default class ResponsiveFlowLayoutData extends declareClass(
  LayoutData,
  "qel.ui.layout.ResponsiveFlowLayoutData",
  {
    library: "qel.ui.layout",
    properties: {
      /** The control's minimal width in pixels. A control that would get less moves to the next line. */
      minWidth: { type: "int", group: "Misc", defaultValue: 100 },
      /** The control's share of its line, relative to the weights of the others; at least 1. */
      weight: { type: "int", group: "Misc", defaultValue: 1 },
      /** Whether the control begins a new row. */
      linebreak: { type: "boolean", group: "Misc", defaultValue: false, returnsNothing: true },
      /** Whether there is space around the control. */
      margin: { type: "boolean", group: "Misc", defaultValue: true },
      /** If false, the control changes lines only together with the breakable one before it. */
      linebreakable: { type: "boolean", group: "Misc", defaultValue: true, returnsNothing: true },
    },
  },
) {
  static MIN_WIDTH = 100;
  static WEIGHT = 1;
  static LINEBREAK = false;
  static MARGIN = true;
  static LINEBREAKABLE = true;

  override setWeight(weight: Optional<number>): this {
    if (Number(weight) >= 1) return super.setWeight(weight);
    log.warning("Values smaller than 1 are not valid. Default value '1' is used instead", this);
    return super.setWeight(ResponsiveFlowLayoutData.WEIGHT);
  }

  override setLinebreak(linebreak: Optional<boolean>): void {
    if (linebreak === true && !this.getLinebreakable()) log.warning(CONTRADICTION, this);
    else super.setLinebreak(linebreak);
  }

  override setLinebreakable(breakable: Optional<boolean>): void {
    if (breakable === false && this.getLinebreak()) log.warning(CONTRADICTION, this);
    else super.setLinebreakable(breakable);
  }
}
