/*
 * Writes the plain toolbar's root with one more class, and inside it the items that
 * `_getVisibleContent` names, in that order. Items that have moved to the sheet are left out,
 * because their nodes keep the same ids there. The overflow button is rendered after them, if it
 * is needed.
 */
import Renderer from "../../core/rendering/Renderer";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import BarInPageEnabler from "../bar/BarInPageEnabler";
import ToolbarRenderer from "../toolbar/ToolbarRenderer";
import type OverflowToolbar from "./OverflowToolbar";

const OverflowToolbarRenderer = Renderer.extend(ToolbarRenderer, {
  decorateRootElement(rm, toolbar: OverflowToolbar) {
    ToolbarRenderer.decorateRootElement.call(this, rm, toolbar);
    rm.addClass("qelMOverflowTB");
  },

  renderBarContent(rm: RenderWriter, toolbar: OverflowToolbar): void {
    for (const item of toolbar._getVisibleContent()) {
      BarInPageEnabler.addChildClassTo(item, toolbar);
      rm.renderControl(item);
    }
    if (toolbar._getOverflowButtonNeeded()) this.renderOverflowButton(rm, toolbar);
  },

  renderOverflowButton(rm: RenderWriter, toolbar: OverflowToolbar): void {
    const button = toolbar._getOverflowButton();
    BarInPageEnabler.addChildClassTo(button, toolbar);
    // The label goes in as a control of its own, next to the button and not inside it.
    rm.renderControl(toolbar._getOverflowButtonLabel());
    rm.renderControl(button);
  },
});

export default OverflowToolbarRenderer;
