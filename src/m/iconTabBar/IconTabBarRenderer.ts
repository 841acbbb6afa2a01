/*
 * Writes the bar's root, its header unless a parent renders that elsewhere, and two nested content
 * elements. The bar later finds these by their ids to collapse, expand or refill them in place, so
 * the ids must stay as they are.
 */
import type { RenderWriter } from "../../core/rendering/RenderManager";
import type IconTabBar from "./IconTabBar";

const IconTabBarRenderer = {
  render(rm: RenderWriter, bar: IconTabBar): void {
    rm.write("<div").writeControlData(bar).addClass("qelMITB");
    if (bar.getStretchContentHeight()) rm.addClass("qelMITBStretch");
    if (!bar.getApplyContentPadding()) rm.addClass("qelMITBNoContentPadding");
    rm.addClass(`qelMITBBackgroundDesign${bar.getBackgroundDesign()}`).writeClasses().write(">");
    // The header comes first, since rendering it settles the selection.
    if (!bar._bHideHeader) rm.renderControl(bar._getIconTabHeader());
    renderContent(rm, bar);
    rm.write("</div>");
  },
};

function renderContent(rm: RenderWriter, bar: IconTabBar): void {
  const expanded = bar.getExpanded();
  rm.write(`<div id="${bar.getId()}-containerContent"`).addClass("qelMITBContainerContent");
  if (!expanded) rm.addClass("qelMITBContentClosed");
  rm.writeClasses().write(`><div id="${bar.getId()}-content" class="qelMITBContent" role="tabpanel"`);
  rm.write(expanded ? ">" : ' style="display: none">');
  // Taking the content also records it as being on display. A collapsed bar must leave that record
  // empty, so that expanding it renders the content.
  if (expanded) for (const control of bar._takeSelectedContent()) rm.renderControl(control);
  rm.write("</div></div>");
}

export default IconTabBarRenderer;
