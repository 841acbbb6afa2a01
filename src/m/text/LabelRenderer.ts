/*
 * Writes a label control as one HTML label element: attributes first, then classes and styles,
 * then the escaped text. `LabelEnablement` writes the link to the labelled control.
 */
import { isA } from "../../base/classes";
import LabelEnablement from "../../core/LabelEnablement";
import { addTextAlign, addWidth, writeTextDirection, writeTooltip } from "../../core/rendering/attributes";
import Renderer from "../../core/rendering/Renderer";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import type Label from "./Label";

/** Tells whether the label is a toolbar's heading, which it is if it labels nothing. */
const isToolbarHeader = (label: Label) => !label.getLabelForRendering() && isA(label.getParent(), "qel.m.Toolbar");

const LabelRenderer = {
  getTextAlign: Renderer.getTextAlign,

  render(rm: RenderWriter, label: Label): void {
    rm.write("<label").writeControlData(label);
    rm.writeAccessibilityState(label, { role: "label", labelledby: label.getLabelFor() });
    LabelEnablement.writeLabelForAttribute(rm, label);
    writeTextDirection(rm, label.getTextDirection());
    writeTooltip(rm, label);

    rm.addClass("qelMLabel").addClass("qelUiSelectable");
    if (label.getRequired()) rm.addClass("qelMLabelRequired");
    if (isToolbarHeader(label)) rm.addClass("qelMLabelTBHeader");
    // `Label.setText` toggles this class on the rendered node, so both places must agree on what
    // counts as no text.
    if (!label.getText()) rm.addClass("qelMLabelNoText");
    if (label.getDesign() === "Bold") rm.addStyle("font-weight", "bold");
    addWidth(rm, label.getWidth(), "qelMLabelMaxWidth");
    addTextAlign(rm, label.getTextAlign(), label.getTextDirection());
    // Classes and styles are only collected until here, so whatever adds one has to run before
    // this line.
    rm.writeClasses().writeStyles().write(">").writeEscaped(label.getText()).write("</label>");
  },
};

export default LabelRenderer;
