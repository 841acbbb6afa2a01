/*
 * Writes a header that is not responsive from top to bottom: intro, title block, number, rows of
 * attributes and statuses, container. The order of calls in renderClassic is the order on the
 * page, and it holds the root open until the container is written. Classes added with addClass
 * wait in the writer until the next finishTag puts them into its tag, so they can be added before
 * that tag is begun.
 */
import { isA } from "../../base/classes";
import type Control from "../../core/Control";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import type ObjectHeader from "./ObjectHeader";
import * as parts from "./parts";
import { chooseStates } from "./states";

export function renderClassic(rm: RenderWriter, header: ObjectHeader): void {
  // These classes belong to the root. They must be added before startRoot, whose finishTag writes
  // them out together with qelMOH.
  if (header.getCondensed()) rm.addClass("qelMOHC").addClass(`qelMOHBg${header.getBackgroundDesign()}`);
  parts.startRoot(rm, header, "qelMOH");
  parts.renderIntro(rm, header, "qelMOHIntro");
  renderTitleBlock(rm, header);
  if (header.getNumber()) {
    const stateClass = `qelMOHNumberState${header.getNumberState()}`;
    parts.renderInBox(rm, header._getObjectNumber(), "qelMOHNumberDiv", stateClass);
  }
  rm.write('<div class="qelMOHDivider"></div>');
  renderBottom(rm, header);
  rm.write('<div class="qelMOHLastDivider"></div>');
  parts.renderContainer(rm, header);
  rm.write("</div>");
}

function renderTitleBlock(rm: RenderWriter, header: ObjectHeader): void {
  const hasIcon = header._hasIcon();
  if (!header.getNumber()) rm.addClass("qelMOHTitleDivFull");
  parts.finishTag(rm.write("<div"), "qelMOHTitleDiv", hasIcon && "qelMOHTitleIcon");
  if (hasIcon) parts.renderIcon(rm, header);

  const hasArrow = header.getShowTitleSelector();
  if (hasArrow) rm.write('<div class="qelMOHTitleAndArrow">');
  renderTitle(rm, header);
  parts.renderTitleArrow(rm, header, "qelMOHTitleArrow");
  rm.write(hasArrow ? "</div></div>" : "</div>");
}

function renderTitle(rm: RenderWriter, header: ObjectHeader): void {
  if (!header.getTitle()) return;
  // The tag stays open here, so that the classes below still get into it.
  const endTag = parts.startTitle(rm, header, "title", "div");
  if (header.getShowTitleSelector()) rm.addClass("qelMOHTitleFollowArrow");
  parts.finishTag(rm, "qelMOHTitle", header.getTitleActive() && "qelMOHTitleActive");
  rm.write("<h1>").renderControl(header._titleText);
  rm.write("</h1>", endTag);
}

/**
 * Writes the rows below the title, each with an attribute and a status. The markers take the place of the first status.
 */
function renderBottom(rm: RenderWriter, header: ObjectHeader): void {
  const { attributes, statuses } = chooseStates(rm, header);
  if (!header._hasBottomContent()) return;
  const markerRows = header.getShowMarkers() ? 1 : 0;

  rm.write('<div class="qelMOHBottomRow">');
  // One attribute and two statuses with markers make max(1, 1 + 2) = 3 rows: attribute and
  // markers, then a status in each of the other two.
  for (let row = 0; row < Math.max(attributes.length, markerRows + statuses.length); row++) {
    rm.write('<div class="qelMOHAttrRow">');
    if (row < attributes.length) parts.renderInBox(rm, attributes[row], "qelMOHAttr");
    if (row < markerRows) parts.renderMarkers(rm, header);
    else renderStatus(rm, statuses.at(row - markerRows));
    rm.write("</div>");
  }
  rm.write("</div>");
}

function renderStatus(rm: RenderWriter, status: Control | undefined): void {
  // Rows past the last status, where attributes outnumber them, arrive here as undefined.
  if (!status) return;
  parts.renderInBox(rm, status, "qelMOHStatus", isA(status, "qel.m.ProgressIndicator") && "qelMOHStatusFixedWidth");
}
