/*
 * Writes both contents of a switcher at once, each in a section of its own, whichever of them is
 * active. A class marks the active section, and another on the root names the animation.
 */
import type Control from "../../core/Control";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import { encodeHTML } from "../../kit/encoders";
import type ContentSwitcher from "./ContentSwitcher";

const ContentSwitcherRenderer = {
  render(rm: RenderWriter, switcher: ContentSwitcher): void {
    // The configuration comes first: with animations turned off there, the root's class ends in
    // "None" whatever the switcher's own setting.
    const animation = rm.getConfiguration().getAnimation() ? switcher.getAnimation() : "None";
    rm.write("<div").writeControlData(switcher);
    rm.addClass("qelUiUfdCSwitcher").addClass(`qelUiUfdCSwitcherAnimation${encodeHTML(animation)}`);
    rm.writeClasses().write(">");
    // The index starts at 0, but section ids, classes and `getActiveContent()` count from 1.
    for (const [index, controls] of [switcher.getContent1(), switcher.getContent2()].entries()) {
      openSection(rm, switcher, index + 1);
      this.renderContent(rm, controls);
      rm.write("</section>");
    }
    rm.write("</div>");
  },

  renderContent(rm: RenderWriter, controls: Control[]): void {
    for (const control of controls) rm.renderControl(control);
  },
};

function openSection(rm: RenderWriter, switcher: ContentSwitcher, set: number): void {
  rm.write("<section").writeAttribute("id", `${switcher.getId()}-content${set}`);
  rm.addClass("qelUiUfdCSwitcherContent").addClass(`qelUiUfdCSwitcherContent${set}`);
  rm.addClass(switcher.getActiveContent() === set && "qelUiUfdCSwitcherVisible");
  rm.writeClasses().write(">");
}

export default ContentSwitcherRenderer;
