/*
 * Writes a panel as one section that holds the header, the info toolbar and the content, in that
 * order. An expandable panel's header is wrapped together with its icon, under the id by which
 * Panel later finds the wrapper and switches its class. A collapsed panel is written in full, so
 * expanding it needs no new rendering; classes on the wrapper and on the expandable parts leave
 * the hiding to the style sheet.
 */
import { isA } from "../../base/classes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import { ToolbarDesign } from "../enums";
import type Panel from "./Panel";

/** Returns the id of what names the panel: its header text, or the first title or text of its header toolbar. */
function findTitleId(panel: Panel): string | undefined {
  const toolbar = panel.getHeaderToolbar();
  if (!toolbar) return panel.getHeaderText() ? `${panel.getId()}-title` : undefined;
  // With neither a title nor a text in the toolbar the result is undefined, even if the panel has
  // a header text, since `renderHeader` does not write that text beside a toolbar.
  return (
    toolbar.getTitleId() ||
    toolbar
      .getContent()
      .find((item) => isA(item, "qel.m.Text"))
      ?.getId()
  );
}

const PanelRenderer = {
  render(rm: RenderWriter, panel: Panel): void {
    this.startPanel(rm, panel);
    if (panel.getExpandable()) this.renderExpandableHeader(rm, panel);
    else this.renderHeader(rm, panel);
    this.renderInfoToolbar(rm, panel);
    this.renderContent(rm, panel);
    rm.write("</section>");
  },

  startPanel(rm: RenderWriter, panel: Panel): void {
    rm.write("<section").writeControlData(panel).addClass("qelMPanel").addClass(panel._sAnimationClass);
    rm.addStyle("width", panel.getWidth() || null).addStyle("height", panel.getHeight() || null);
    rm.writeAccessibilityState(panel, { role: "form", labelledby: findTitleId(panel) })
      .writeClasses()
      .writeStyles()
      .write(">");
  },

  renderExpandableHeader(rm: RenderWriter, panel: Panel): void {
    const expanded = panel.getExpanded();
    rm.write(`<div id="${panel.getId()}-header"`);
    rm.addClass(panel.getHeaderToolbar() ? "qelMPanelWrappingDivTb" : "qelMPanelWrappingDiv");
    rm.addClass(expanded && "qelMPanelWrappingDivExpanded").writeClasses();
    rm.write(">");
    // Set at each rendering, since Panel switches this class itself only when a rendered,
    // expandable panel changes. One constructed with `expanded: true` gets it here.
    rm.renderControl(panel._getIcon().toggleStyleClass("qelMPanelExpandableIconExpanded", expanded));
    this.renderHeader(rm, panel);
    rm.write("</div>");
  },

  renderHeader(rm: RenderWriter, panel: Panel): void {
    const toolbar = panel.getHeaderToolbar();
    if (toolbar) {
      // Toggled rather than added, because the toolbar outlives a rendering and would keep the
      // class after the panel stops being expandable.
      toolbar.toggleStyleClass("qelMPanelHdrExpandable", panel.getExpandable());
      rm.renderControl(toolbar.setDesign(ToolbarDesign.Transparent, true));
    } else if (panel.getHeaderText()) {
      rm.write(`<div id="${panel.getId()}-title"`).addClass("qelMPanelHdr");
      rm.addClass(panel.getExpandable() && "qelMPanelHdrExpandable").writeClasses();
      rm.writeAttribute("role", "heading").write(">").writeEscaped(panel.getHeaderText()).write("</div>");
    }
  },

  renderInfoToolbar(rm: RenderWriter, panel: Panel): void {
    const toolbar = panel.getInfoToolbar();
    if (!toolbar) return;
    toolbar.toggleStyleClass("qelMPanelExpandablePart", panel.getExpandable());
    rm.renderControl(toolbar.setDesign(ToolbarDesign.Info, true));
  },

  renderContent(rm: RenderWriter, panel: Panel): void {
    rm.write("<div").addClass("qelMPanelContent").addClass("qelMPanelBG");
    rm.addClass(panel.getExpandable() && "qelMPanelExpandablePart").writeClasses();
    rm.write(">");
    for (const control of panel.getContent()) rm.renderControl(control);
    rm.write("</div>");
  },
};

export default PanelRenderer;
