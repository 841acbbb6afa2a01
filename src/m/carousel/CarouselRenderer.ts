/*
 * Writes the HTML of a carousel to a render writer: an outer list element, a strip with one list
 * item per page and, where they apply, numbered indicators and two arrows. The order of calls in
 * render is the order in the document, so the placement decides whether the indicators precede the
 * strip or follow the arrows. The helpers share nothing but the writer, and startCarousel leaves
 * its element open for render to close.
 */
import { addWidth, writeTooltip } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import Device from "../../kit/Device";
import { PlacementType } from "../enums";
import { libraryText } from "../shared/texts";
import type Carousel from "./Carousel";

const ARROWS = [
  { side: "left", styleClass: "qelMCrslPrev", operation: "prev" },
  { side: "right", styleClass: "qelMCrslNext", operation: "next" },
];

const CarouselRenderer = {
  render(rm: RenderWriter, carousel: Carousel): void {
    const count = carousel.getPages().length;
    // Undefined matches neither placement, so a hidden indicator also spares the pages their
    // bottom offset.
    const placement = carousel.getShowPageIndicator() ? carousel.getPageIndicatorPlacement() : undefined;

    startCarousel(rm, carousel);
    if (placement === PlacementType.Top) this._renderPageIndicator(rm, count, false);
    renderStrip(rm, carousel, placement === PlacementType.Bottom);
    if (Device.system.desktop && count > 1) renderArrows(rm, carousel);
    if (placement === PlacementType.Bottom) this._renderPageIndicator(rm, count, true);
    rm.write("</div>");
  },

  _renderPageIndicator(rm: RenderWriter, count: number, atBottom?: boolean): void {
    // The arrows have the same limit: with fewer than two pages there is nowhere to go.
    if (count <= 1) return;
    rm.write(`<div class="qelMCrslControls qelMCrslBulleted${atBottom ? " qelMCrslBottomOffset" : ""}">`);
    for (let number = 1; number <= count; number++) {
      // Numbers start at 1 here: of three pages the first gets data-slide 1 and the label
      // arguments 1 and 3.
      rm.write('<span role="img"').writeAttribute("data-slide", number);
      rm.writeAttributeEscaped("aria-label", libraryText("CAROUSEL_POSITION", [number, count]));
      rm.write(`>${number}</span>`);
    }
    rm.write("</div>");
  },
};

function startCarousel(rm: RenderWriter, carousel: Carousel): void {
  rm.write("<div").writeControlData(carousel).writeAttribute("data-qel-ui-customfastnavgroup", "true");
  addWidth(rm, carousel.getWidth());
  rm.addStyle("height", carousel.getHeight() || null).writeStyles();
  if (carousel.getHeight() === "100%") rm.writeAttribute("data-qel-ui-fills-parent", "alone");
  rm.addClass("qelMCrsl").addClass("qelMCrslFluid").writeClasses();
  writeTooltip(rm, carousel);
  rm.writeAttribute("tabindex", 0).writeAccessibilityState(carousel, { role: "list" }).write(">");
}

function renderStrip(rm: RenderWriter, carousel: Carousel, hasIndicatorBelow: boolean): void {
  rm.write('<div class="qelMCrslInner">');
  for (const page of carousel.getPages()) {
    // Built from both ids, not from the position, so a slide keeps its id when a page is inserted
    // before it.
    rm.write(`<div id="${carousel.getId()}-${page.getId()}-slide"`).addClass("qelMCrslItem");
    if (hasIndicatorBelow) rm.addClass("qelMCrslBottomOffset");
    rm.writeClasses().writeAccessibilityState(page, { role: "listitem" }).write(">");
    rm.renderControl(carousel._createScrollContainer(page));
    rm.write("</div>");
  }
  rm.write("</div>");
}

function renderArrows(rm: RenderWriter, carousel: Carousel): void {
  rm.write('<div class="qelMCrslControls qelMCrslHud">');
  for (const { side, styleClass, operation } of ARROWS) {
    // The negative tabindex keeps the arrows out of the Tab order, and "prev" yields the text key
    // CAROUSEL_PREV.
    rm.write(`<a class="${styleClass}" href="#" data-slide="${operation}" tabindex="-1"`);
    rm.writeAttributeEscaped("aria-label", libraryText(`CAROUSEL_${operation.toUpperCase()}`)).write(">");
    rm.write('<div class="qelMCrslHudInner">');
    rm.renderControl(carousel._getNavigationArrow(side));
    rm.write("</div></a>");
  }
  rm.write("</div>");
}

export default CarouselRenderer;
