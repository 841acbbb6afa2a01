/*
 * Writes the header as a div that holds the previous arrow, the buttons B1 and B2 and the next
 * arrow, in that order. Each button's id is the header's id plus a suffix, by which the header's
 * setters and click handler find it again. What is written for a property here has to agree with
 * what its setter changes later.
 */
import { writeTooltip } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import { libraryText } from "../shared/texts";
import type Header from "./Header";

/** Renders the header. Its buttons are no tab stops, since keys on the days do the same. */
const HeaderRenderer = {
  render(rm: RenderWriter, header: Header): void {
    const id = header.getId();
    rm.write("<div").writeControlData(header).addClass("qelUiCalHead").writeClasses();
    writeTooltip(rm, header);
    rm.writeAccessibilityState(header).write(">");
    renderArrow(
      rm,
      `${id}-prev`,
      "qelUiCalHeadPrev",
      "CALENDAR_PREVIOUS",
      "slim-arrow-left",
      header.getEnabledPrevious(),
    );
    renderButton(rm, id, "B1", header.getTextButton1(), header.getAriaLabelButton1());
    renderButton(rm, id, "B2", header.getTextButton2(), header.getAriaLabelButton2());
    renderArrow(rm, `${id}-next`, "qelUiCalHeadNext", "CALENDAR_NEXT", "slim-arrow-right", header.getEnabledNext());
    rm.write("</div>");
  },
};

function renderArrow(
  rm: RenderWriter,
  id: string,
  className: string,
  key: string,
  icon: string,
  enabled: boolean,
): void {
  rm.write(`<button id="${id}" type="button" tabindex="-1"`).addClass(className);
  rm.writeAttributeEscaped("aria-label", libraryText(key));
  // The class is only collected here and written by writeClasses below, so this has to happen
  // before the start tag closes.
  if (!enabled) rm.addClass("qelUiCalDsbl").writeAttribute("disabled", "disabled");
  rm.writeClasses().write(">").writeIcon(`qel-icon://${icon}`).write("</button>");
}

/**
 * For a header with the id "head" and the name "B1", the button gets the id "head-B1" and the
 * class "qelUiCalHeadB1".
 */
function renderButton(rm: RenderWriter, headerId: string, name: string, text: string, label: string): void {
  rm.write(`<button id="${headerId}-${name}" type="button" tabindex="-1" class="qelUiCalHeadB qelUiCalHead${name}"`);
  // Without a label the attribute is left out, so that the visible text names the button.
  if (label) rm.writeAttributeEscaped("aria-label", label);
  rm.write(">").writeEscaped(text).write("</button>");
}

export default HeaderRenderer;
