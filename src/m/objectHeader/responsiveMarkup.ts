/*
 * Writes a responsive header: title and number, then the attributes and statuses in columns, then
 * the container. The states are chosen once, and their count decides both the place of the block
 * and the number of columns. renderTitleText and renderColumns write just the inside of the
 * elements whose ids end in "txt" and "states", so ObjectHeaderRenderer can also call them alone
 * to refill those elements. The ids must therefore stay in step with that renderer.
 */
import { writeTextDirection } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import { countColumns, cutTitle, distribute, hasRoomForIcon, statesStandBesideTitle, titleLimit } from "./layout";
import type ObjectHeader from "./ObjectHeader";
import * as parts from "./parts";
import { chooseStates, type States } from "./states";

/**
 * Indexed by the number of columns less one, which countColumns keeps between 1 and 4.
 */
const COLUMN_CLASSES = ["qelMOHROneCols", "qelMOHRTwoCols", "qelMOHRThreeCols", "qelMOHRFourCols"];

export function renderResponsive(rm: RenderWriter, header: ObjectHeader): void {
  const states = chooseStates(rm, header);
  const count = states.attributes.length + states.statuses.length;
  // Whenever this is true, countColumns returns 1 for the same count, so the class and the single
  // column go together.
  const beside = statesStandBesideTitle(header.getFullScreenOptimized(), count);
  header._iCountVisAttrStat = count;

  parts.startRoot(rm, header, "qelMOHR");
  parts.finishTag(rm.write("<div"), `qelMOHRBg${header.getBackgroundDesign()}`, beside && "qelMOHRStatesOneOrThree");
  rm.write('<div class="qelMOHRTitleNumberDiv">');
  renderTitleBlock(rm, header);
  if (header.getNumber()) rm.renderControl(header._getObjectNumber());
  rm.write(`</div><div id="${header.getId()}-states" class="qelMOHRStates">`);
  renderColumns(rm, header, states);
  rm.write("</div></div>");
  parts.renderContainer(rm, header);
  rm.write("</div>");
}

function renderTitleBlock(rm: RenderWriter, header: ObjectHeader): void {
  const showsIcon = header._hasIcon() && hasRoomForIcon();
  rm.write(`<div id="${header.getId()}-titlediv"`);
  parts.finishTag(rm, "qelMOHRTitleDiv", showsIcon && "qelMOHRTitleIcon", !header.getNumber() && "qelMOHRTitleDivFull");
  // An icon without room is still written and merely hidden by a class, so it can appear when a
  // phone is turned without a new rendering.
  if (header._hasIcon()) {
    rm.write(`<div id="${header.getId()}-titleIcon"`);
    parts.finishTag(rm, "qelMOHRIcon", !showsIcon && "qelMOHRHideIcon", header.getIconActive() && "qelMPointer");
    parts.renderIcon(rm, header);
    rm.write("</div>");
  }

  if (header.getShowTitleSelector()) rm.addClass("qelMOHRTitleFollowArrow");
  parts.finishTag(rm.write("<div"), "qelMOHRTitle", header.getTitleActive() && "qelMOHRTitleActive");
  if (header.getTitle()) renderHeading(rm, header);
  parts.renderTitleArrow(rm, header, "qelMOHRTitleArrow");
  if (header.getShowMarkers()) parts.renderMarkers(rm, header, "qelMObjStatusMarkerOpposite");
  rm.write("</div>");
  parts.renderIntro(rm, header, "qelMOHRIntro");
  rm.write("</div>");
}

function renderHeading(rm: RenderWriter, header: ObjectHeader): void {
  rm.write('<h1 class="qelMOHRTitleTextContainer">');
  const endTag = parts.startTitle(rm, header, "txt", "span");
  writeTextDirection(rm, header.getTitleTextDirection());
  parts.finishTag(rm, "qelMOHRTitleText");
  // Off a phone the limit is Infinity, which no title exceeds.
  renderTitleText(rm, header.getTitle(), titleLimit());
  rm.write(endTag, "</h1>");
}

/** Writes at most `limit` characters of the title. A title that is cut has its whole text as a tooltip. */
export function renderTitleText(rm: RenderWriter, title: string, limit: number): void {
  rm.write('<span class="qelMOHRTitleTextWrappable"');
  // The same comparison as in cutTitle, so the tooltip is there exactly when text is missing. With
  // a limit of 50, a title of 100 characters shows 49 and the ellipsis.
  if (title.length > limit) rm.writeAttributeEscaped("title", title);
  rm.write(">").writeEscaped(cutTitle(title, limit)).write("</span>");
}

/**
 * Writes the attributes and statuses in columns. With two columns, the attributes get one and the statuses the other.
 */
export function renderColumns(rm: RenderWriter, header: ObjectHeader, { attributes, statuses }: States): void {
  const entries = [...attributes, ...statuses];
  const count = countColumns(header.getFullScreenOptimized(), entries.length);
  // If one kind is missing, its column would be empty, so the entries are shared evenly instead:
  // five attributes become 3 and 2.
  const isSplitByKind = count === 2 && attributes.length > 0 && statuses.length > 0;
  const columns = isSplitByKind ? [attributes, statuses] : distribute(entries, count);

  for (const [index, column] of columns.entries()) {
    // Two entries in four columns leave the last two empty, and those get no element.
    if (column.length === 0) continue;
    parts.finishTag(rm.write("<div"), `qelMOHRStatesCont${index + 1}`, COLUMN_CLASSES[count - 1]);
    for (const entry of column) {
      // A shared column can hold the last attributes and the first statuses, so the kind is looked
      // up for each entry.
      parts.renderInBox(rm, entry, attributes.includes(entry) ? "qelMOHRAttr" : "qelMOHRStatus");
    }
    rm.write("</div>");
  }
}
