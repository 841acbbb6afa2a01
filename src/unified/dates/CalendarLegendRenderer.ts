/*
 * Writes the legend as entries that flow into columns: the standard ones with texts from the
 * library, then one for each item of the legend. Both kinds go through the same method, which puts
 * a square beside the text and leaves its colour to a class.
 */
import type { RenderWriter } from "../../core/rendering/RenderManager";
import { libraryText } from "../shared/texts";
import type CalendarLegend from "./CalendarLegend";

/**
 * Maps colour classes to text keys. The order here is the order on the page.
 */
const STANDARD_ENTRIES = {
  qelUiUnifiedLegendToday: "LEGEND_TODAY",
  qelUiUnifiedLegendSelected: "LEGEND_SELECTED",
  qelUiUnifiedLegendNormalDay: "LEGEND_NORMAL_DAY",
  qelUiUnifiedLegendNonWorkingDay: "LEGEND_NON_WORKING_DAY",
};

const CalendarLegendRenderer = {
  render(rm: RenderWriter, legend: CalendarLegend): void {
    const columns = ["", "-moz-", "-webkit-"].map((prefix) => `${prefix}column-width:${legend.getColumnWidth()};`);
    rm.write("<div").writeControlData(legend).addClass("qelUiUnifiedLegend").writeClasses();
    rm.writeAttributeEscaped("style", columns.join("")).write(">");
    for (const [colourClass, key] of Object.entries(STANDARD_ENTRIES)) {
      this.renderLegendItem(rm, colourClass, libraryText(key));
    }
    legend.getItems().forEach((item, index) => {
      // The class follows from the item's position, so moving an item changes its colour: index 0
      // gives "01", index 9 gives "10".
      this.renderLegendItem(rm, `qelUiCalLegDayType${String(index + 1).padStart(2, "0")}`, item.getText());
    });
    rm.write("</div>");
  },

  renderLegendItem(rm: RenderWriter, colourClass: string, text: string): void {
    rm.write('<div class="qelUiUnifiedLegendItem"><div class="qelUiUnifiedLegendSquare">');
    rm.write("<div").addClass("qelUiUnifiedLegendSquareColor").addClass(colourClass).writeClasses();
    rm.write('></div></div><div class="qelUiUnifiedLegendDescription">').writeEscaped(text).write("</div></div>");
  },
};

export default CalendarLegendRenderer;
