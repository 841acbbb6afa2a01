/*
 * Writes a check box as nested HTML: an outer element with the checkbox role, a drawn mark and a
 * native input inside that mark. `render` opens the outer element, lets `renderBox` and through it
 * `renderInput` fill it, then adds the label. They share one writer and write in document order,
 * so a tag's attributes and classes must come before its ">".
 */
import type { RenderWriter } from "../../core/rendering/RenderManager";
import ValueStateSupport from "../../core/ValueStateSupport";
import Device from "../../kit/Device";
import type CheckBox from "./CheckBox";

const CheckBoxRenderer = {
  render(rm: RenderWriter, checkBox: CheckBox): void {
    const enabled = checkBox.getEnabled();
    const changeable = enabled && checkBox.getEditable();
    const tooltip = ValueStateSupport.enrichTooltip(checkBox, checkBox.getTooltip_AsString());

    rm.write("<div").writeControlData(checkBox).addClass("qelMCb");
    rm.addClass(changeable && "qelMPointer");
    rm.addClass(!checkBox.getEditable() && "qelMCbRo");
    rm.addClass(!enabled && "qelMCbBgDis");
    if (tooltip) rm.writeAttributeEscaped("title", tooltip);
    // A disabled box gets no tabindex and so drops out of the tab order, while a read-only one
    // stays focusable.
    if (enabled) rm.writeAttribute("tabindex", checkBox.getTabIndex());
    rm.writeAccessibilityState(checkBox, { role: "checkbox", checked: checkBox.getSelected(), selected: null });
    rm.writeClasses().write(">");

    renderBox(rm, checkBox, changeable);
    rm.renderControl(checkBox._oLabel);
    rm.write("</div>");
  },
};

function renderBox(rm: RenderWriter, checkBox: CheckBox, changeable: boolean): void {
  rm.write(`<div id="${checkBox.getId()}-CbBg"`).addClass("qelMCbBg").addClass("qelMCbMark");
  rm.addClass(changeable && Device.system.desktop && "qelMCbHoverable");
  rm.addClass(!checkBox.getActiveHandling() && "qelMCbActiveStateOff");
  rm.addClass(checkBox.getSelected() && "qelMCbMarkChecked");
  rm.writeClasses().write(">");
  renderInput(rm, checkBox);
  rm.write("</div>");
}

/** Writes the hidden input that carries the state for forms. */
function renderInput(rm: RenderWriter, checkBox: CheckBox): void {
  rm.write(`<input type="CheckBox" id="${checkBox.getId()}-CB"`);
  // A boolean attribute counts by its presence, so it is left out when unselected.
  if (checkBox.getSelected()) rm.writeAttribute("checked", "checked");
  // Browsers submit no input without a name.
  if (checkBox.getName()) rm.writeAttributeEscaped("name", checkBox.getName());
  if (!checkBox.getEnabled()) rm.writeAttribute("disabled", "disabled");
  if (!checkBox.getEditable()) rm.writeAttribute("readonly", "readonly");
  rm.write(">");
}

export default CheckBoxRenderer;
