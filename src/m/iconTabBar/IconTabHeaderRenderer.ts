/*
 * Writes the HTML of a tab strip. The render method returns at once for an invisible header;
 * otherwise it first works out the flags that hold for the whole strip, then writes the root
 * element with the head between the two scrolling arrows. The head holds separators and visible
 * filters in item order, and each filter is put together by helpers that write to the same output
 * one after the other. So the order of calls is the order of the markup: a helper may leave an
 * element open for its caller to close, and classes added to an element have to be written before
 * its tag ends.
 */
import { isA } from "../../base/classes";
import { IconColor } from "../../core/enums";
import { writeTooltip } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import { IconTabFilterDesign } from "../enums";
import { libraryText } from "../shared/texts";
import type IconTabFilter from "./IconTabFilter";
import type IconTabHeader from "./IconTabHeader";
import type IconTabSeparator from "./IconTabSeparator";
import { isFilter } from "./tabs";

/** What all tabs of a header have in common. */
interface Strip {
  header: IconTabHeader;
  textOnly: boolean;
  noText: boolean;
  /**
   * Stays false unless the parent is a tab bar, because getUpperCase is called only after the type
   * check.
   */
  upperCase: boolean;
}

/** The colours that carry a meaning, which is then also told in words. */
const NAMED_COLORS = new Set<IconColor>([IconColor.Positive, IconColor.Critical, IconColor.Negative]);

const IconTabHeaderRenderer = {
  _aAllIconColors: ["qelMITBFilterCritical", "qelMITBFilterPositive", "qelMITBFilterNegative", "qelMITBFilterDefault"],

  render(rm: RenderWriter, header: IconTabHeader): void {
    if (!header.getVisible()) return;
    const parent = header.getParent();
    const items = header.getItems();
    const strip: Strip = {
      header,
      textOnly: header._checkTextOnly(items),
      noText: header._checkNoText(items),
      upperCase: isA(parent, "qel.m.IconTabBar") && parent.getUpperCase(),
    };

    // The tag stays open here so that the scroll and upper-case classes below still land on the
    // root element.
    rm.write('<div role="tablist"').writeControlData(header).addClass("qelMITH");
    addScrollClasses(rm, header);
    rm.addClass(strip.upperCase && "qelMITBTextUpperCase").writeClasses();
    rm.write(">");
    rm.renderControl(header._getScrollingArrow("left"));
    renderHead(rm, strip);
    rm.renderControl(header._getScrollingArrow("right"));
    rm.write("</div>");
  },
};

/**
 * Adds one class of each pair. A strip that does not scroll gets no direction classes at all.
 */
function addScrollClasses(rm: RenderWriter, header: IconTabHeader): void {
  rm.addClass(header._scrollable ? "qelMITBScrollable" : "qelMITBNotScrollable");
  if (!header._scrollable) return;
  rm.addClass(header._bPreviousScrollForward ? "qelMITBScrollForward" : "qelMITBNoScrollForward");
  rm.addClass(header._bPreviousScrollBack ? "qelMITBScrollBack" : "qelMITBNoScrollBack");
}

function renderHead(rm: RenderWriter, strip: Strip): void {
  const { header, textOnly, noText } = strip;
  // The wrapper depends on the same flag as its closing tag at the end of this function, so the
  // two conditions must stay alike.
  if (header._bDoScroll) rm.write(`<div id="${header.getId()}-scrollContainer" class="qelMITBScrollContainer">`);
  rm.write(`<div id="${header.getId()}-head"`).addClass("qelMITBHead");
  rm.addClass(textOnly && "qelMITBTextOnly").addClass(noText && "qelMITBNoText");
  rm.writeClasses().write(">");
  for (const item of header.getItems()) {
    // Separators are written without a visibility check, while a hidden filter leaves no markup
    // behind.
    if (!isFilter(item)) renderSeparator(rm, item, header);
    else if (item.getVisible()) renderFilter(rm, item, strip);
  }
  rm.write("</div>");
  if (header._bDoScroll) rm.write("</div>");
}

function renderSeparator(rm: RenderWriter, separator: IconTabSeparator, header: IconTabHeader): void {
  const hasIcon = Boolean(separator.getIcon());
  rm.write("<div").writeElementData(separator);
  rm.writeAttribute("role", hasIcon ? "img" : "separator");
  if (hasIcon) rm.writeAttributeEscaped("aria-label", libraryText("ICONTABBAR_NEXTSTEP"));
  else rm.addClass("qelMITBSepLine");
  rm.addClass("qelMITBItem").addClass("qelMITBSep").writeClasses().write(">");
  if (hasIcon) rm.renderControl(separator._getImageControl(["qelMITBSepIcon"], header));
  rm.write("</div>");
}

/**
 * Two layouts share this code. In the horizontal design the tab element closes after the icon, and
 * a wrapper takes the count and the text. In the others the tab element holds icon and count, and
 * the text follows as its sibling. Either way the closing tags must balance.
 */
function renderFilter(rm: RenderWriter, filter: IconTabFilter, strip: Strip): void {
  const isHorizontal = filter.getDesign() === IconTabFilterDesign.Horizontal;
  startFilter(rm, filter, strip);
  rm.write(`<div id="${filter.getId()}-tab" class="qelMITBTab">`);
  renderIcon(rm, filter, strip);
  if (isHorizontal) rm.write('</div><div class="qelMITBHorizontalWrapper">');

  rm.write(`<span id="${filter.getId()}-count" class="qelMITBCount">`);
  if (isHorizontal && !filter.getCount()) rm.write("&nbsp;");
  rm.writeEscaped(filter.getCount()).write("</span>");

  if (!isHorizontal) rm.write("</div>");
  if (filter.getText()) renderText(rm, filter, strip);
  if (isHorizontal) rm.write("</div>");
  rm.write('<div class="qelMITBContentArrow"></div></div>');
}

/**
 * Leaves the outer element open; renderFilter closes it after the content arrow.
 */
function startFilter(rm: RenderWriter, filter: IconTabFilter, { header }: Strip): void {
  const labels = labelIdsOf(filter);
  rm.write('<div role="tab"').writeElementData(filter);
  rm.writeAttributeEscaped("aria-controls", `${header.getParent()?.getId()}-content`);
  if (labels.length > 0) rm.writeAttribute("aria-labelledby", labels.join(" "));
  writeTooltip(rm, filter);

  rm.addClass("qelMITBItem").addClass(`qelMITB${filter.getDesign()}`);
  if (filter.getShowAll()) rm.addClass("qelMITBAll");
  else rm.addClass("qelMITBFilter").addClass(`qelMITBFilter${filter.getIconColor()}`);
  if (!filter.getEnabled()) rm.addClass("qelMITBDisabled");
  rm.writeClasses().write(">");
}

/**
 * With a text, an icon and the colour Critical but no count, the result is the ids ending in
 * -text, -icon and -iconColor, in that order. A colour alone gives no label, since it only adds to
 * other parts.
 */
function labelIdsOf(filter: IconTabFilter): string[] {
  const parts = [filter.getText() && "text", filter.getCount() && "count", filter.getIcon() && "icon"].filter(Boolean);
  if (parts.length > 0 && NAMED_COLORS.has(filter.getIconColor())) parts.push("iconColor");
  return parts.map((part) => `${filter.getId()}-${part}`);
}

function renderIcon(rm: RenderWriter, filter: IconTabFilter, { header, textOnly }: Strip): void {
  if (filter.getShowAll() && filter.getIcon()) return;

  const color = filter.getIconColor();
  if (NAMED_COLORS.has(color)) {
    // Not displayed, yet aria-labelledby may point to hidden elements, so the colour is still
    // announced.
    rm.write(`<div id="${filter.getId()}-iconColor" style="display: none;">`);
    rm.writeEscaped(libraryText(`ICONTABBAR_ICONCOLOR_${color.toUpperCase()}`)).write("</div>");
  }
  const classes = ["qelMITBFilterIcon", `qelMITBFilter${color}`];
  rm.renderControl(filter._getImageControl(classes, header, IconTabHeaderRenderer._aAllIconColors));
  // A filter with neither icon nor show-all gets a placeholder instead, except in a text-only
  // strip.
  if (!filter.getShowAll() && !filter.getIcon() && !textOnly) rm.write('<span class="qelMITBFilterNoIcon"> </span>');
}

function renderText(rm: RenderWriter, filter: IconTabFilter, { upperCase }: Strip): void {
  rm.write(`<div id="${filter.getId()}-text"`).addClass("qelMITBText");
  if (upperCase) rm.addClass("qelMITBTextUpperCase");
  rm.writeClasses().write(">").writeEscaped(filter.getText()).write("</div>");
}

export default IconTabHeaderRenderer;
