/*
 * Writes a segmented button as a list with the role radiogroup, whose entries take the place of
 * the buttons' own markup. The root starts with the class qelMSegBHide, which the control's
 * onAfterRendering takes off. Image icons are tied back to the control, so that the segments are
 * sized again once an image has loaded.
 */
import { isA } from "../../base/classes";
import { addWidth, writeTextDirection, writeTooltip } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import type Button from "../button/Button";
import type Image from "../image/Image";
import type SegmentedButton from "./SegmentedButton";

/** Each button is written as a list entry that carries its id, and so receives its events. */
const SegmentedButtonRenderer = {
  render(rm: RenderWriter, control: SegmentedButton): void {
    rm.write("<ul").writeControlData(control).addClass("qelMSegB").addClass("qelMSegBHide");
    addWidth(rm, control.getWidth());
    rm.addStyle("--segments", control.getButtons().length);
    writeTooltip(rm, control);
    rm.writeAccessibilityState(control, { role: "radiogroup" });
    rm.writeClasses().writeStyles().write(">");
    for (const button of control.getButtons()) renderSegment(rm, control, button);
    rm.write("</ul>");
  },
};

function renderSegment(rm: RenderWriter, control: SegmentedButton, button: Button): void {
  const selected = button.getId() === control.getSelectedButton();

  rm.write("<li").writeControlData(button).addClass("qelMSegBBtn");
  rm.addClass(button.getEnabled() ? "qelMSegBBtnFocusable" : "qelMSegBBtnDis");
  // fillGhost gives the measuring element the mixed class under the same condition, icon and text
  // together, so the two have to change in step.
  rm.addClass(selected && "qelMSegBBtnSel").addClass(button.getIcon() && button.getText() && "qelMSegBBtnMixed");
  addWidth(rm, button.getWidth());
  writeTooltip(rm, button);
  rm.writeAttribute("tabindex", button.getEnabled() ? 0 : -1);
  writeTextDirection(rm, button.getTextDirection());
  rm.writeAccessibilityState(button, { role: "radio", checked: selected, hidden: null });
  rm.writeClasses(button).writeStyles().write(">");

  if (button.getIcon()) renderIcon(rm, control, button);
  rm.writeEscaped(button.getText()).write("</li>");
}

function renderIcon(rm: RenderWriter, control: SegmentedButton, button: Button): void {
  const icon = button._getImage(`${button.getId()}-img`, button.getIcon());
  // An onload of its own marks an image that already reports. Without this check, an image kept
  // across renderings would be wrapped once more each time, and a single load would report
  // repeatedly.
  if (isA(icon, "qel.m.Image") && !Object.hasOwn(icon, "onload")) reportLoading(icon, control);
  rm.renderControl(icon);
}

function reportLoading(image: Image, control: SegmentedButton): void {
  const onload = image.onload.bind(image);
  image.onload = (event) => {
    onload(event);
    control._imageLoaded();
  };
}

export default SegmentedButtonRenderer;
