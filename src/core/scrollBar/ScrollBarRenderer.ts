/*
 * Writes a scroll bar as an outer box that scrolls and an inner filler whose length sets the
 * range.
 */
import { getCore } from "../../kit/core";
import { writeTooltip } from "../rendering/attributes";
import type { RenderWriter } from "../rendering/RenderManager";
import type ScrollBar from "./ScrollBar";

/** A box so narrow that only the browser's own scroll bar shows, around a filler as long as the content. */
const ScrollBarRenderer = {
  render(rm: RenderWriter, bar: ScrollBar): void {
    const length = bar.getVertical() ? "height" : "width";
    const tooltip = bar.getTooltip_AsString();
    // The tooltip doubles as the accessible name; an empty one gives way to the library's general
    // text.
    const label = tooltip || getCore().getLibraryResourceBundle("qel.ui.core").getText("SCROLLBAR_LABEL");

    rm.write("<div").writeControlData(bar).writeAttribute("tabindex", 0);
    rm.writeAccessibilityState({ role: "group", label });
    writeTooltip(rm, bar);
    rm.addClass("qelUiScrollBar").addClass(bar.getVertical() ? "qelUiScrollBarVertical" : "qelUiScrollBarHorizontal");
    if (bar.getSize()) rm.addStyle(length, bar.getSize());
    rm.writeClasses().writeStyles().write(">");

    rm.write('<div class="qelUiScrollBarFiller"');
    // A filler of 300px in a box of 100px leaves 200px to scroll. Without a content size no length
    // is written.
    if (bar.getContentSize()) rm.addStyle(length, bar.getContentSize());
    rm.writeStyles().write("></div></div>");
  },
};

export default ScrollBarRenderer;
