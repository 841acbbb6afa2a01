/*
 * Writes a splitter's HTML: a root div, a section for each content area with a bar before all but
 * the first, and a hidden overlay at the end. A section's size comes from the sizes that the
 * splitter has calculated or, failing that, from the area's layout data. The helpers build the ids
 * of sections, bars and icons from the splitter's id and a running number.
 */
import type Control from "../../core/Control";
import { writeTooltip } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import { layoutDataOf } from "./geometry";
import type Splitter from "./Splitter";

const isHorizontal = (splitter: Splitter) => splitter.getOrientation() === "Horizontal";

const SplitterRenderer = {
  render(rm: RenderWriter, splitter: Splitter): void {
    // Live resize rules the animation out, as the areas then change while the bar is still moving.
    const isAnimated = rm.getConfiguration().getAnimation() && !splitter.getLiveResize();
    rm.write("<div").writeControlData(splitter);
    writeTooltip(rm, splitter);
    rm.addClass("qelUiLoSplitter").addClass(isHorizontal(splitter) ? "qelUiLoSplitterH" : "qelUiLoSplitterV");
    rm.addClass(isAnimated && "qelUiLoSplitterAnimated");
    if (splitter.getHeight() === "100%") rm.writeAttribute("data-qel-ui-fills-parent", true);
    rm.addStyle("width", splitter.getWidth() || null).addStyle("height", splitter.getHeight() || null);
    rm.writeClasses().writeStyles().write(">");
    this.renderInitialContent(rm, splitter);
    rm.write("</div>");
  },

  renderInitialContent(rm: RenderWriter, splitter: Splitter): void {
    splitter.getContentAreas().forEach((area, index) => {
      // A bar has the number of the area before it: three areas get bar 0 between areas 0 and 1,
      // and bar 1 between 1 and 2.
      if (index > 0) renderBar(rm, splitter, index - 1);
      renderArea(rm, splitter, area, index);
    });
    renderOverlay(rm, splitter);
  },
};

function renderArea(rm: RenderWriter, splitter: Splitter, area: Control, index: number): void {
  const pixels = splitter.getCalculatedSizes()[index];
  // A calculated size of 0 counts as none, just like undefined. The value from the layout data is
  // then written as it is, for example "auto" or "2em".
  const size = pixels ? `${pixels}px` : layoutDataOf(area)?.getSize() || "0";
  rm.write(`<section id="${splitter.getId()}-content-${index}" class="qelUiLoSplitterContent"`);
  rm.addStyle(isHorizontal(splitter) ? "width" : "height", size).writeStyles();
  rm.write(">").renderControl(area);
  rm.write("</section>");
}

function renderBar(rm: RenderWriter, splitter: Splitter, barNum: number): void {
  rm.write(`<div id="${splitter.getId()}-splitbar-${barNum}" class="qelUiLoSplitterBar" tabindex="0"`);
  // The role's orientation is that of the bar itself: areas side by side are divided by a vertical
  // line.
  rm.writeAccessibilityState({ role: "separator", orientation: isHorizontal(splitter) ? "vertical" : "horizontal" });
  rm.writeAttributeEscaped("title", splitter._getText("SPLITTER_MOVE")).write(">");
  renderGrip(rm, splitter, barNum);
  rm.write("</div>");
}

function renderOverlay(rm: RenderWriter, splitter: Splitter): void {
  rm.write(`<div id="${splitter.getId()}-overlay" class="qelUiLoSplitterOverlay" style="display: none;">`);
  rm.write(`<div id="${splitter.getId()}-overlayBar" class="qelUiLoSplitterOverlayBar">`);
  // "Overlay" takes the place of a bar number, so that this icon's id differs from those of the
  // numbered bars.
  renderGrip(rm, splitter, "Overlay");
  rm.write("</div></div>");
}

function renderGrip(rm: RenderWriter, splitter: Splitter, bar: number | "Overlay"): void {
  const uri = `qel-icon://${isHorizontal(splitter) ? "horizontal" : "vertical"}-grip`;
  rm.writeIcon(uri, "qelUiLoSplitterBarIcon", { id: `${splitter.getId()}-splitbar-${bar}-icon` });
}

export default SplitterRenderer;
