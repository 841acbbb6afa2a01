/*
 * Writes the markup of a facet filter, either as a summary bar or as a strip of facet buttons. The
 * light type leads straight to the bar, while other types go through the strip's method, which
 * still turns to the bar when the filter asks for it. The child controls come from the filter's
 * own getters, so this code only decides their order and the elements around them.
 */
import type { RenderWriter } from "../../core/rendering/RenderManager";
import Device from "../../kit/Device";
import { FacetFilterType } from "../enums";
import type FacetFilter from "./FacetFilter";

const FacetFilterRenderer = {
  render(rm: RenderWriter, filter: FacetFilter): void {
    if (filter.getType() === FacetFilterType.Light) this.renderSummaryBar(rm, filter);
    else this.renderSimpleFlow(rm, filter);
  },

  renderSimpleFlow(rm: RenderWriter, filter: FacetFilter): void {
    if (filter.getShowSummaryBar()) return this.renderSummaryBar(rm, filter);

    rm.write("<div").writeControlData(filter).addClass("qelMFF");
    rm.addClass(filter._lastScrolling ? "qelMFFScrolling" : "qelMFFNoScrolling");
    rm.addClass(filter.getShowReset() && "qelMFFResetSpacer");
    rm.writeClasses().write(">");
    if (Device.system.desktop) rm.renderControl(filter._getScrollingArrow("left"));
    renderHead(rm, filter);
    if (Device.system.desktop) rm.renderControl(filter._getScrollingArrow("right"));
    if (filter.getShowReset()) renderResetArea(rm, filter);
    rm.write("</div>");
  },

  renderSummaryBar(rm: RenderWriter, filter: FacetFilter): void {
    rm.write("<div").writeControlData(filter).addClass("qelMFF").writeClasses().write(">");
    rm.renderControl(filter._getSummaryBar());
    rm.write("</div>");
  },
};

function renderHead(rm: RenderWriter, filter: FacetFilter): void {
  const personalized = filter.getShowPersonalization();
  // The `head` suffix of the id is what `filter.$("head")` looks up, so the two have to stay in
  // step.
  rm.write(`<div id="${filter.getId()}-head" class="qelMFFHead">`);
  // The order is that of the sequence, which can differ from the aggregation: of A, B and C, an A
  // with sequence 5 is written last.
  for (const list of filter._getSequencedLists()) {
    rm.renderControl(filter._getButtonForList(list));
    if (personalized) rm.renderControl(filter._getFacetRemoveIcon(list));
  }
  if (personalized) rm.renderControl(filter._getAddFacetButton());
  rm.write("</div>");
}

function renderResetArea(rm: RenderWriter, filter: FacetFilter): void {
  rm.write('<div class="qelMFFResetDiv">');
  rm.renderControl(filter._getResetButton());
  rm.write("</div>");
}

export default FacetFilterRenderer;
