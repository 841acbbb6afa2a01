/*
 * Fills a bar with a left, a middle and a right area. The shared render writes the root element
 * and calls back on this object, first for the classes and the role, then for the areas. The
 * controls of an area are marked as bar children just before they are rendered.
 */
import type Control from "../../core/Control";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import Device from "../../kit/Device";
import { mobile } from "../../kit/mobile";
import { BarDesign } from "../enums";
import type Bar from "./Bar";
import BarInPageEnabler from "./BarInPageEnabler";

const BarRenderer = {
  _mContexts: {
    Header: "qelMHeader-CTX",
    SubHeader: "qelMSubHeader-CTX",
    Footer: "qelMFooter-CTX",
    Default: "qelMContent-CTX",
  },

  render: BarInPageEnabler.prototype.render,

  shouldAddIBarContext(): boolean {
    // The shared render then writes the class at each rendering, so applyTagAndContextClassFor
    // does not add it to the bar.
    return true;
  },

  decorateRootElement(rm: RenderWriter, bar: Bar): void {
    const isTouchDevice = Device.support.touch || mobile.simulateMobileOnDesktop;
    rm.addClass("qelMBar").addClass(this.getContext(bar));
    rm.writeAccessibilityState(bar, { role: "toolbar" });
    rm.addClass(bar.getTranslucent() && isTouchDevice && "qelMBarTranslucent").addClass("qelMBar-CTX");
  },

  /** Returns the style class of the bar's design. */
  getContext(bar: Bar): string {
    const design = bar.getDesign();
    // Auto has no entry of its own and takes Default, which gives qelMContent-CTX, while Footer
    // gives qelMFooter-CTX.
    return this._mContexts[design === BarDesign.Auto ? "Default" : design];
  },

  renderBarContent(rm: RenderWriter, bar: Bar): void {
    this.renderArea(rm, bar, "BarLeft", bar.getContentLeft());

    rm.write(`<div id="${bar.getId()}-BarMiddle" class="qelMBarMiddle">`);
    if (bar.getEnableFlexBox()) rm.renderControl(bar._fillFlexBox());
    else this.renderArea(rm, bar, "BarPH", bar.getContentMiddle());
    rm.write("</div>");

    // The class waits in the writer until renderArea writes the classes, so it lands on the right
    // area's div.
    rm.addClass(rm.getConfiguration().getRTL() && "qelMRTL");
    this.renderArea(rm, bar, "BarRight", bar.getContentRight());
  },

  renderArea(rm: RenderWriter, bar: Bar, name: "BarLeft" | "BarPH" | "BarRight", content: Control[]): void {
    rm.write(`<div id="${bar.getId()}-${name}"`).addClass(`qelM${name}`).addClass("qelMBarContainer");
    rm.writeClasses().write(">");
    this.renderAllControls(content, rm, bar);
    rm.write("</div>");
  },

  renderAllControls(controls: Control[], rm: RenderWriter, bar: Bar): void {
    for (const control of controls) {
      // Comes before rendering so that the markup has the class, by which isCrowded tells filled
      // areas from empty ones.
      BarInPageEnabler.addChildClassTo(control, bar);
      rm.renderControl(control);
    }
  },
};

export default BarRenderer;
