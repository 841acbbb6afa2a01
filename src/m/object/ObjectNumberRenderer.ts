/*
 * Writes the HTML of a number: a root with the state's class, a span for the number, one for the
 * unit and, in a state other than `None`, a hidden one that puts the state into words. The control
 * also calls in here when its alignment changes, so that a change in place and a full rendering
 * work out the same value.
 */
import { type TextAlign, type TextDirection, ValueState } from "../../core/enums";
import { addTextAlign, writeTooltip } from "../../core/rendering/attributes";
import Renderer from "../../core/rendering/Renderer";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import { libraryText } from "../shared/texts";
import { opposesPage } from "./direction";
import type ObjectNumber from "./ObjectNumber";

const ObjectNumberRenderer = {
  render(rm: RenderWriter, number: ObjectNumber): void {
    const direction = number.getTextDirection();
    const stateId = `${number.getId()}-state`;

    rm.write("<div").writeControlData(number).writeAttribute("dir", direction.toLowerCase());
    writeTooltip(rm, number);
    rm.writeAccessibilityState({ labelledby: stateId });
    // `setState` later removes exactly this class and adds the next one, so both sides must take
    // it from `_getStateClass`.
    rm.addClass("qelMObjectNumber").addClass(number._getStateClass());
    if (number.getEmphasized()) rm.addClass("qelMObjectNumberEmph");
    addTextAlign(rm, number.getTextAlign(), direction);
    rm.writeClasses().writeStyles().write(">");

    rm.write('<span class="qelMObjectNumberText">').writeEscaped(number.getNumber()).write("</span>");
    renderUnit(rm, number);
    if (number.getState() !== ValueState.None) renderStateText(rm, stateId, number.getState());
    rm.write("</div>");
  },

  // May return an empty string; `setTextAlign` in the control then falls back to the alignment's
  // own name.
  _getTextAlignment(align: TextAlign, direction: TextDirection): string {
    return Renderer.getTextAlign(align, direction);
  },
};

function renderUnit(rm: RenderWriter, number: ObjectNumber): void {
  // An empty `unit` counts as not set: with "USD" in `numberUnit`, the unit shown is "USD" until
  // `unit` becomes "EUR".
  const unit = number.getUnit() || number.getNumberUnit();
  rm.write("<span").addClass("qelMObjectNumberUnit");
  if (opposesPage(number.getTextDirection())) rm.addClass("qelMRTLOpposite");
  rm.writeClasses().write(">").writeEscaped(unit).write("</span>");
}

function renderStateText(rm: RenderWriter, id: string, state: ValueState): void {
  rm.write(`<span id="${id}" class="qelUiInvisibleText" aria-hidden="true">`);
  // The key ends in the state in capitals, so "Error" reads `OBJECTNUMBER_ARIA_VALUE_STATE_ERROR`.
  // A new state needs a text of its own under such a key.
  rm.writeEscaped(libraryText(`OBJECTNUMBER_ARIA_VALUE_STATE_${state.toUpperCase()}`)).write("</span>");
}

export default ObjectNumberRenderer;
