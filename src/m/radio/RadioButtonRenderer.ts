/*
 * Writes a radio button as an element with the role "radio" that holds the mark, a native input
 * and, if there is one, the text. `render` takes the helpers in document order, and each reads the
 * state it needs from the control. The class `qelMRbSel` and the id suffix `-RB` are shared with
 * `RadioButton`, which uses them to change the mark without a rendering.
 */
import { ValueState } from "../../core/enums";
import { addTextAlign, addWidth, writeTextDirection } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import ValueStateSupport from "../../core/ValueStateSupport";
import Device from "../../kit/Device";
import type RadioButton from "./RadioButton";

const RadioButtonRenderer = {
  render(rm: RenderWriter, radio: RadioButton): void {
    const tooltip = ValueStateSupport.enrichTooltip(radio, radio.getTooltip_AsString());

    rm.write("<div").writeControlData(radio);
    if (tooltip) rm.writeAttributeEscaped("title", tooltip);
    // A read-only radio button still gets a tab index, so it can take the focus. `setTabIndex`
    // keeps to the same condition when it changes the attribute in place.
    if (radio.getEnabled()) rm.writeAttribute("tabindex", radio.getTabIndex());
    writeAccessibilityState(rm, radio);
    addStateClasses(rm, radio);
    rm.writeClasses().write(">");

    renderMark(rm, radio);
    if (radio.getText()) renderText(rm, radio);
    rm.write("</div>");
  },
};

/** Writes the ARIA states. The role "radio" has no read-only state, so a read-only button is announced as unavailable. */
function writeAccessibilityState(rm: RenderWriter, radio: RadioButton): void {
  // With an empty text the label's id is left out too, since `render` then writes no label element
  // that it could refer to.
  rm.writeAccessibilityState(radio, {
    role: "radio",
    checked: radio.getSelected(),
    selected: null,
    readonly: null,
    disabled: !radio._isChangeable() || null,
    invalid: radio.getValueState() === ValueState.Error || null,
    labelledby: { value: radio.getText() && `${radio.getId()}-label`, append: true },
  });
}

function addStateClasses(rm: RenderWriter, radio: RadioButton): void {
  rm.addClass("qelMRb").addClass(radio.getSelected() && "qelMRbSel");
  rm.addClass(radio._isChangeable() && "qelMPointer");
  rm.addClass(!radio.getEnabled() && "qelMRbDis");
  rm.addClass(!radio.getEditable() && "qelMRbRo");
  rm.addClass(radio.getValueState() === ValueState.Error && "qelMRbErr");
  rm.addClass(radio.getValueState() === ValueState.Warning && "qelMRbWarn");
}

/** Writes the ring with its dot, and a hidden input that carries the state for forms. */
function renderMark(rm: RenderWriter, radio: RadioButton): void {
  // The outer element is complete here, so the classes added next belong to the ring.
  rm.write('<div class="qelMRbB"><div').addClass("qelMRbBOut");
  rm.addClass(radio._isChangeable() && Device.system.desktop && "qelMRbHoverable");
  rm.writeClasses().write('><div class="qelMRbBInn"></div></div>');

  // `setGroupName` later changes this name in place. It comes from a free string property, hence
  // the escaping.
  rm.write(`<input type="radio" id="${radio.getId()}-RB"`).writeAttributeEscaped("name", radio.getGroupName());
  if (radio.getSelected()) rm.writeAttribute("checked", "checked");
  if (!radio.getEnabled()) rm.writeAttribute("disabled", "disabled");
  rm.write("></div>");
}

function renderText(rm: RenderWriter, radio: RadioButton): void {
  rm.write(`<span id="${radio.getId()}-label" class="qelMRbBLabel"`);
  writeTextDirection(rm, radio.getTextDirection());
  addWidth(rm, radio.getWidth());
  addTextAlign(rm, radio.getTextAlign(), radio.getTextDirection());
  rm.writeStyles().write(">").writeEscaped(radio.getText()).write("</span>");
}

export default RadioButtonRenderer;
