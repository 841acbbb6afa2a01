import { writeTooltip } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import { libraryText } from "../shared/texts";
import type Calendar from "./Calendar";

/** Renders the days. The calendar lays its month and year pickers over them. */
const CalendarRenderer = {
  render(rm: RenderWriter, calendar: Calendar): void {
    const id = calendar.getId();
    const grids = calendar._getGrids();

    // The root takes the focus so that a click beside the days does not close a popup.
    rm.write("<div").writeControlData(calendar).writeAttribute("tabindex", -1);
    rm.addClass("qelUiCal").addClass(grids.length > 1 && "qelUiCalMulti");
    const asDialog = calendar._bPopupMode && { role: "dialog", label: libraryText("CALENDAR_DIALOG") };
    rm.writeClasses().writeAccessibilityState(calendar, { ...asDialog, labelledby: "" });
    writeTooltip(rm, calendar);
    rm.write(">").renderControl(calendar._oHeader);

    rm.write(`<div id="${id}-content" class="qelUiCalContent">`);
    for (const grid of grids) rm.renderControl(grid);
    rm.write(`<div id="${id}-contentOver" class="qelUiCalContentOver" style="display:none;"></div></div>`);

    rm.write(`<button id="${id}-cancel" type="button" class="qelUiCalCancel" tabindex="-1">`);
    rm.writeEscaped(libraryText("CALENDAR_CANCEL")).write("</button>");
    rm.write(`<div id="${id}-end" tabindex="0" style="width:0;height:0;position:absolute;right:0;bottom:0;"></div>`);
    rm.write("</div>");
  },
};

export default CalendarRenderer;
