import { declareClass, published } from "../../base/classes";
import Control from "../../core/Control";
import { isExplorerBefore } from "../../kit/oldBrowsers";
import { $ } from "../../platform/dom";

/** Explains a calendar's colours: four that every calendar has, then those of the day types. */
@published
export default class CalendarLegend extends declareClass(Control, "qel.ui.unified.CalendarLegend", {
  library: "qel.ui.unified",
  properties: {
    /** The width of the columns into which the entries flow. */
    columnWidth: { type: "qel.ui.core.CSSSize", group: "Misc", defaultValue: "120px" },
  },
  aggregations: {
    /** The first item explains "Type01", the second "Type02", and so on. */
    items: { type: "qel.ui.unified.CalendarLegendItem" },
  },
}) {
  override onAfterRendering(): void {
    if (isExplorerBefore(10)) imitateColumns(this.getColumnWidth());
  }
}

function imitateColumns(columnWidth: string): void {
  const width = columnWidth.endsWith("px") ? `${parseFloat(columnWidth) + 4}px` : `calc(${columnWidth} + 4px)`;
  $(".qelUiUnifiedLegendItem").css({ display: "inline-block", width });
}
