/*
 * Writes the root of an indicator, then one of picture, SVG or canvas, then the label if there is
 * a text. The ids with `-svg` and `-canvas` are what the control later looks up to pause, resume
 * or draw, so both sides have to agree on them. Classes and styles are collected first and written
 * together before the tag is closed.
 */
import { writeTooltip } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import type BusyIndicator from "./BusyIndicator";

/** Three quarters of a circle, which turn without script. */
const TURNING_ARC =
  '<g transform="translate(50,50)">' +
  '<path d="M0,-36A36,36 0 1,0 36,0" stroke-width="20%" fill="none" class="qelMSpinSvg">' +
  '<animateTransform attributeName="transform" attributeType="XML" type="rotate" from="0" to="360" dur="1.1s"' +
  ' repeatCount="indefinite"></animateTransform></path></g>';

const BusyIndicatorRenderer = {
  render(rm: RenderWriter, indicator: BusyIndicator): void {
    rm.write("<div").writeControlData(indicator).addClass(designClass(indicator.getDesign()));
    writeTooltip(rm, indicator);
    // `visibility` keeps the room that the indicator takes, which `display` would give up.
    if (!indicator.getVisible()) rm.addStyle("visibility", "hidden");
    // There is no current value, which tells assistive technology that the progress is unknown.
    rm.writeAccessibilityState(indicator, { role: "progressbar", valuemin: "0", valuemax: "100" });
    rm.writeClasses().writeStyles().write(">");

    // A picture takes precedence over either arc, and `size` has no effect on it.
    if (indicator.getCustomIcon()) rm.renderControl(indicator._oIconImage);
    else if (indicator._bUseSvg) this._renderSvg(rm, indicator, indicator.getSize());
    else this._renderCanvas(rm, indicator, indicator.getSize());
    if (indicator.getText()) rm.renderControl(indicator._oBusyLabel);
    rm.write("</div>");
  },

  _renderSvg(rm: RenderWriter, indicator: BusyIndicator, size: string): void {
    rm.write('<svg viewBox="0 0 100 100" class="qelMBusySvg"').writeAttribute("id", `${indicator.getId()}-svg`);
    writeSize(rm, size);
    rm.write(">", TURNING_ARC, "</svg>");
  },

  _renderCanvas(rm: RenderWriter, indicator: BusyIndicator, size: string): void {
    rm.write('<canvas class="qelMSpinCanvas" width="32" height="32"');
    rm.writeAttribute("id", `${indicator.getId()}-canvas`);
    writeSize(rm, size);
    rm.write("></canvas>");
  },
};

/**
 * Any design other than "auto" and "dark" ends up as light.
 */
function designClass(design: string): string {
  if (design === "auto") return "qelMBusyIndicator";
  return design === "dark" ? "qelMBusyIndicatorDark" : "qelMBusyIndicatorLight";
}

function writeSize(rm: RenderWriter, size: string): void {
  // An empty size leaves the measures to the style sheet. On the canvas this sets only the shown
  // size; the 32 by 32 drawing area is fitted to it when the first frame is drawn.
  if (size) rm.addStyle("width", size).addStyle("height", size).writeStyles();
}

export default BusyIndicatorRenderer;
