/*
 * Writes the HTML of a page: an outer div that holds the bars and a section with the content.
 * Which bars appear is settled once at the start, and both the classes of the div and the later
 * calls rest on that choice. Bars and content are rendered as controls of their own, while the
 * section carries the id that the page's scroll delegate works on.
 */
import { writeTooltip } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import type { BarContext, IBar } from "../bar/BarInPageEnabler";
import { freeContentClass } from "../shared/freeContent";
import type Page from "./Page";

const PageRenderer = {
  /**
   * Writes the bars and the content. Their order is fixed: the style sheet places the content by the bar that precedes
   * it.
   */
  render(rm: RenderWriter, page: Page): void {
    // Without a custom header `_getAnyHeader` creates the built-in one on first use, so a page
    // that hides its header does not create it here.
    const header = page.getShowHeader() ? page._getAnyHeader() : null;
    const subHeader = page.getShowSubHeader() ? page.getSubHeader() : null;
    const footer = page.getShowFooter() ? page.getFooter() : null;

    rm.write("<div").writeControlData(page).writeAttribute("data-qel-ui-fills-parent", true).addClass("qelMPage");
    rm.addClass(`qelMPageBg${page.getBackgroundDesign()}`);
    // Presence alone counts: a bar whose `visible` is false still marks the page.
    rm.addClass(header && "qelMPageWithHeader");
    rm.addClass(subHeader && "qelMPageWithSubHeader");
    rm.addClass(footer && "qelMPageWithFooter").writeClasses();
    writeTooltip(rm, page);
    rm.write(">");

    this.renderBarControl(rm, header, { context: "header", styleClass: "qelMPageHeader" });
    this.renderBarControl(rm, subHeader, { context: "subheader", styleClass: "qelMPageSubHeader" });
    this.renderContent(rm, page);
    this.renderBarControl(rm, footer, { context: "footer", styleClass: "qelMPageFooter" });
    rm.write("</div>");
  },

  renderBarControl(
    rm: RenderWriter,
    bar: IBar | null | undefined,
    place: { context: BarContext; styleClass: string },
  ): void {
    if (!bar) return;
    // Must precede `renderControl`, since it settles the tag that gets written.
    bar.applyTagAndContextClassFor(place.context);
    rm.renderControl(bar.addStyleClass(place.styleClass));
  },

  renderContent(rm: RenderWriter, page: Page): void {
    // The suffixes `-cont` and `-scroll` must match the ids that the page hands its scroll
    // delegate in `init`.
    rm.write(`<section id="${page.getId()}-cont"`).addClass(freeContentClass(page.getContent())).writeClasses();
    // The scroll delegate sets this too, but a change after the rendering would cost each page a layout of its own.
    if (page.getEnableScrolling()) rm.addStyle("overflow-y", "auto").writeStyles();
    rm.write(">");
    if (page._bUseScrollDiv) {
      rm.write(`<div id="${page.getId()}-scroll"`).addClass("qelMPageScroll");
      rm.addClass(page.getEnableScrolling() && "qelMPageScrollEnabled").writeClasses();
      rm.write(">");
    }
    for (const control of page.getContent()) rm.renderControl(control);
    if (page._bUseScrollDiv) rm.write("</div>");
    rm.write("</section>");
  },
};

export default PageRenderer;
