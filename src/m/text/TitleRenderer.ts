/*
 * Writes a title as a heading element with the text in a span. Text, level and tooltip come from
 * the associated title if there is one, but size, width and alignment from the control itself.
 */
import { isA } from "../../base/classes";
import { addWidth, writeTooltip } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import type Title from "./Title";

const TitleRenderer = {
  render(rm: RenderWriter, title: Title): void {
    const source = title._getTitle() ?? title;
    const level = source.getLevel();
    const tag = level === "Auto" ? "div" : level;

    rm.write(`<${tag}`).writeControlData(title);
    // A div is no heading to assistive technology without this role, whereas a tag such as H2
    // brings it along.
    if (level === "Auto") rm.writeAttribute("role", "heading");
    writeTooltip(rm, source);
    addClasses(rm, title);
    addWidth(rm, title.getWidth(), "qelMTitleMaxWidth");
    rm.writeClasses().writeStyles().write("><span>").writeEscaped(source.getText()).write(`</span></${tag}>`);
  },
};

function addClasses(rm: RenderWriter, title: Title): void {
  rm.addClass("qelMTitle").addClass("qelMTitleNoWrap").addClass("qelUiSelectable");
  rm.addClass(`qelMTitleStyle${title.getTitleStyle()}`);
  if (title.getTextAlign() !== "Initial") rm.addClass(`qelMTitleAlign${title.getTextAlign()}`);
  if (isA(title.getParent(), "qel.m.Toolbar")) rm.addClass("qelMTitleTB");
}

export default TitleRenderer;
