/*
 * Supplies what is particular to a toolbar, its root's role, classes and size and its content, and
 * takes `render` itself from `BarInPageEnabler`. The root's classes tell the style sheet which
 * flexible box model the browser has, whether the toolbar can be pressed, and in which design it
 * is drawn.
 */
import { isA } from "../../base/classes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import BarInPageEnabler from "../bar/BarInPageEnabler";
import Toolbar from "./Toolbar";

function layoutModelClass(): string {
  if (!Toolbar.hasFlexBoxSupport) return "qelMTBNoFlex";
  return Toolbar.hasNewFlexBoxSupport ? "qelMTBNewFlex" : "qelMTBOldFlex";
}

/** Tells whether a text has the room of a space behind it, as in the row of a list. */
const hasTextLine = (toolbar: Toolbar) =>
  toolbar
    .getContent()
    .some((item, index, items) => isA(item, "qel.m.Text") && isA(items[index + 1], "qel.m.ToolbarSpacer"));

const ToolbarRenderer = {
  render: BarInPageEnabler.prototype.render,

  shouldAddIBarContext(): boolean {
    return false;
  },

  decorateRootElement(rm: RenderWriter, toolbar: Toolbar): void {
    const isActive = toolbar.getActive();
    // Assistive technology treats what is inside a button as mere presentation, so an active
    // toolbar with content stays a "toolbar".
    rm.writeAccessibilityState(toolbar, { role: isActive && toolbar.getContent().length === 0 ? "button" : "toolbar" });
    if (isActive) rm.writeAttribute("tabindex", 0);

    rm.addClass("qelMTB").addClass(layoutModelClass());
    rm.addClass(isActive ? "qelMTBActive" : "qelMTBInactive").addClass(`qelMTB-${toolbar.getActiveDesign()}-CTX`);
    if (toolbar.getHeight() === "auto") {
      rm.addClass("qelMTBAutoHeight").addClass(hasTextLine(toolbar) && "qelMTBTextLine");
    }
    rm.addStyle("width", toolbar.getWidth() || null).addStyle("height", toolbar.getHeight() || null);
  },

  renderBarContent(rm: RenderWriter, toolbar: Toolbar): void {
    for (const item of toolbar.getContent()) {
      // The class has to be on the item before it is rendered to be part of its markup.
      BarInPageEnabler.addChildClassTo(item, toolbar);
      rm.renderControl(item);
    }
  },
};

export default ToolbarRenderer;
