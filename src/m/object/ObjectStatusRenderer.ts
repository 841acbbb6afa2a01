/*
 * Writes a status as title, icon and text, leaving out those that are not set, and ends with a
 * hidden text for the value state, to which the root's description refers. The classes of the
 * title's and the text's span are also the selectors by which the control's setters find them for
 * a change in place.
 */
import { writeTextDirection, writeTooltip } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import ValueStateSupport from "../../core/ValueStateSupport";
import type ObjectStatus from "./ObjectStatus";

const ObjectStatusRenderer = {
  render(rm: RenderWriter, status: ObjectStatus): void {
    // With no root in the page, a later `setText` finds no span to fill and so asks for a
    // rendering, which brings the status back.
    if (status._isEmpty()) return;
    const stateText = ValueStateSupport.getAdditionalText(status.getState());
    const stateId = `${status.getId()}qelSRH`;

    rm.write("<div").writeControlData(status);
    writeTooltip(rm, status);
    // Appending keeps the controls of `ariaDescribedBy` in front of the state's text. Without such
    // a text, nothing is written here, not even those controls.
    if (stateText) rm.writeAccessibilityState(status, { describedby: { value: stateId, append: true } });
    rm.addClass("qelMObjStatus").addClass(`qelMObjStatus${status.getState()}`).writeClasses().write(">");

    renderContent(rm, status);
    if (stateText) {
      rm.write(`<span id="${stateId}" class="qelUiInvisibleText"`).writeAccessibilityState({ hidden: false });
      rm.write(">").writeEscaped(stateText).write("</span>");
    }
    rm.write("</div>");
  },
};

function renderContent(rm: RenderWriter, status: ObjectStatus): void {
  // Unlike `_isEmpty`, this does not trim: a title of one blank beside the text "E" gives " :E".
  if (status.getTitle()) {
    rm.write('<span class="qelMObjStatusTitle">').writeEscaped(`${status.getTitle()}:`).write("</span>");
  }
  if (status.getIcon()) {
    rm.write('<span class="qelMObjStatusIcon">');
    rm.renderControl(status._getImageControl());
    rm.write("</span>");
  }
  if (status.getText()) {
    rm.write('<span class="qelMObjStatusText"');
    writeTextDirection(rm, status.getTextDirection());
    rm.write(">").writeEscaped(status.getText()).write("</span>");
  }
}

export default ObjectStatusRenderer;
