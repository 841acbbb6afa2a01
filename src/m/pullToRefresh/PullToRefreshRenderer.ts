/*
 * Turns a pull-to-refresh control into HTML: a focusable element with the role of a button that
 * holds an optional custom image, the arrow and busy indicator, a text and a description. `render`
 * opens the outer element and then calls the helpers in the order in which their parts appear, all
 * on the same writer.
 */
import IconPool from "../../core/icon/IconPool";
import { writeTooltip } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import type PullToRefresh from "./PullToRefresh";

// The style sheet draws the arrow with the icon font.
IconPool.insertFontFaceStyle();

const PullToRefreshRenderer = {
  render(rm: RenderWriter, area: PullToRefresh): void {
    rm.write('<div role="button" tabindex="0"').writeControlData(area);
    writeTooltip(rm, area);
    rm.addClass("qelMPullDown").addClass(area._bTouchMode ? "qelMPullDownTouch" : "qelMPullDownNontouch");
    // With `showIcon` set, a custom icon makes this false, so the logo gives way to it.
    rm.addClass(area.getShowIcon() && !area.getCustomIcon() && "qelMPullDownLogo");
    rm.writeClasses().write(">");
    if (area.getShowIcon()) renderCustomIcon(rm, area);
    renderSigns(rm, area);
    renderText(rm, `${area.getId()}-T`, "qelMPullDownText", area._getText());
    renderText(rm, `${area.getId()}-I`, "qelMPullDownInfo", area.getDescription());
    rm.write("</div>");
  },
};

function renderCustomIcon(rm: RenderWriter, area: PullToRefresh): void {
  const image = area.getCustomIconImage();
  // Without an image, not even the wrapper is written.
  if (!image) return;
  rm.write('<div class="qelMPullDownCI">').renderControl(image);
  rm.write("</div>");
}

/** Writes the arrow and the busy indicator, of which the style sheet shows one. */
function renderSigns(rm: RenderWriter, area: PullToRefresh): void {
  rm.write('<span class="qelMPullDownIcon"></span><span class="qelMPullDownBusy">').renderControl(area._oBusyIndicator);
  rm.write("</span>");
}

function renderText(rm: RenderWriter, id: string, className: string, text: string): void {
  rm.write("<span").writeAttribute("id", id).writeAttribute("class", className).write(">");
  rm.writeEscaped(text).write("</span>");
}

export default PullToRefreshRenderer;
