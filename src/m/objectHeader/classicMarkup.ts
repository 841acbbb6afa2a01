import { isA } from "../../base/classes";
import type Control from "../../core/Control";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import type ObjectHeader from "./ObjectHeader";
import {
  chooseStates,
  finishTag,
  renderIcon,
  renderInBox,
  renderIntro,
  renderMarkers,
  renderTitleArrow,
  startRoot,
  startTitle,
} from "./parts";

export function renderClassic(rm: RenderWriter, header: ObjectHeader): void {
  const condensed = header.getCondensed();
  startRoot(rm, header, "qelMOH", condensed && "qelMOHC", condensed && `qelMOHBg${header.getBackgroundDesign()}`);
  renderIntro(rm, header, "qelMOHIntro");
  renderTitleBlock(rm, header);
  if (header.getNumber()) {
    renderInBox(rm, header._getObjectNumber(), "qelMOHNumberDiv", `qelMOHNumberState${header.getNumberState()}`);
  }
  rm.write('<div class="qelMOHDivider"></div>');
  renderBottom(rm, header);
  rm.write('<div class="qelMOHLastDivider"></div>');

  const container = header.getHeaderContainer();
  if (isA(container, "qel.m.IconTabBar")) container._bHideHeader = false;
  rm.renderControl(container);
  rm.write("</div>");
}

function renderTitleBlock(rm: RenderWriter, header: ObjectHeader): void {
  const hasIcon = header._hasIcon();
  rm.write("<div");
  finishTag(rm, "qelMOHTitleDiv", hasIcon && "qelMOHTitleIcon", !header.getNumber() && "qelMOHTitleDivFull");
  if (hasIcon) renderIcon(rm, header);

  if (header.getShowTitleSelector()) {
    rm.write('<div class="qelMOHTitleAndArrow">');
    renderTitle(rm, header);
    renderTitleArrow(rm, header, "qelMOHTitleArrow");
    rm.write("</div>");
  } else {
    renderTitle(rm, header);
  }
  rm.write("</div>");
}

function renderTitle(rm: RenderWriter, header: ObjectHeader): void {
  if (!header.getTitle()) return;
  const endTag = startTitle(rm, header, "title", "div");
  if (header.getShowTitleSelector()) rm.addClass("qelMOHTitleFollowArrow");
  finishTag(rm, "qelMOHTitle", header.getTitleActive() && "qelMOHTitleActive");
  rm.write("<h1>").renderControl(header._titleText);
  rm.write("</h1>", endTag);
}

/** Each row has an attribute and a status. The markers take the place of the first status. */
function renderBottom(rm: RenderWriter, header: ObjectHeader): void {
  const { attributes, statuses } = chooseStates(rm, header);
  if (!header._hasBottomContent()) return;
  const markerRows = header.getShowMarkers() ? 1 : 0;

  rm.write('<div class="qelMOHBottomRow">');
  for (let row = 0; row < Math.max(attributes.length, markerRows + statuses.length); row++) {
    rm.write('<div class="qelMOHAttrRow">');
    if (row < attributes.length) renderInBox(rm, attributes[row], "qelMOHAttr");
    if (row < markerRows) renderMarkers(rm, header);
    else renderStatus(rm, statuses.at(row - markerRows));
    rm.write("</div>");
  }
  rm.write("</div>");
}

function renderStatus(rm: RenderWriter, status: Control | undefined): void {
  if (!status) return;
  renderInBox(rm, status, "qelMOHStatus", isA(status, "qel.m.ProgressIndicator") && "qelMOHStatusFixedWidth");
}
