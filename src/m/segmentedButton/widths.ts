import { $, type ElementSet } from "../../platform/dom";
import { fairShare } from "../shared/fairShare";
import type SegmentedButton from "./SegmentedButton";

const isPercentage = (width: string) => width.includes("%");
const isFixed = (width: string) => width !== "" && !isPercentage(width);
/** Reads a width as pixels, whatever its unit. */
const pixelsOf = (width: string) => parseInt(width, 10);

const contentWidth = (node: ElementSet) => node.width() ?? 0;
/** Returns the width of padding and border, and by default of the margins too. */
const extraWidth = (node: ElementSet, margins = true) => (node.outerWidth(margins) ?? 0) - contentWidth(node);

/** Returns the width that the surroundings offer. */
function roomFor(control: SegmentedButton): number {
  const root = control.$();
  const windowWidth = $(window).width() ?? 0;
  const container = control._bInsideBar ? root.closest(".qelMBar") : root.parent();
  const room = windowWidth < (root.parent().outerWidth() ?? 0) ? windowWidth : contentWidth(container);
  const barPadding = control._bInsideBar ? extraWidth(root.closest(".qelMBarContainer"), false) : 0;
  return barPadding > 0 ? room - barPadding - 2 : room;
}

/** Returns the content widths of the segments, for those that have no width of their own. */
function contentWidths(control: SegmentedButton, segmentExtra: number, isTight = false): number[] {
  const common = commonWidth(control, segmentExtra);
  const needed = control._aButtonWidth;
  // Equal segments would cut or squeeze a text for which others have the room.
  const areUnequal = (isTight || Math.max(...needed) > common) && !needed.includes(0);
  if (!areUnequal) return control.getButtons().map(() => common);

  const missing = needed.reduce((sum, width) => sum + width - common, 0);
  const spare = Math.max(-missing / needed.length, 0);
  // A parent that fits its content has just enough.
  const share = missing < 2 * needed.length ? Infinity : fairShare(needed, missing);
  return needed.map((width) => Math.min(width + spare, share));
}

/** Returns the content width if all segments are equal. */
function commonWidth(control: SegmentedButton, segmentExtra: number): number {
  const width = control.getWidth();
  const buttonWidths = control.getButtons().map((button) => button.getWidth());
  if (isFixed(width)) {
    const fixed = buttonWidths.filter(isFixed).map(pixelsOf);
    const rest = fixed.reduce((left, taken) => left - taken, pixelsOf(width));
    return rest / (buttonWidths.length - fixed.length) - segmentExtra;
  }

  const room = roomFor(control) - extraWidth(control.$());
  const widest = Math.max(...control._aButtonWidth);
  return !width && room > (widest + segmentExtra) * buttonWidths.length
    ? widest
    : room / buttonWidths.length - segmentExtra;
}

/** What a segment must show of its text, and with an icon before that, in pixels. */
const [LEAST_TEXT, LEAST_WITH_ICON] = [40, 66];

/** Sizes the segments of a rendered control that has at least one. */
export function sizeSegments(control: SegmentedButton): void {
  const root = control.$().removeClass("qelMSegBTight qelMSegBLines");
  let segmentExtra = extraWidth(root.children().first());
  let widths = contentWidths(control, segmentExtra);
  // A text may have the padding before it is cut. Without a width around it, it is not.
  if (widths.some((width, index) => width > 0 && width < Math.floor(control._aButtonWidth[index]))) {
    segmentExtra = extraWidth(root.addClass("qelMSegBTight").children().first());
    widths = contentWidths(control, segmentExtra, true);
  }
  // A bar has room for one line only, and a parent without a width is yet to get one.
  const isUnreadable = control.getButtons().some((button, index) => {
    const least = button.getIcon() && button.getText() ? LEAST_WITH_ICON : LEAST_TEXT;
    return widths[index] < Math.min(control._aButtonWidth[index] - 2, least);
  });
  if (isUnreadable && !control._bInsideBar && roomFor(control) > 0) {
    root.addClass("qelMSegBLines").children().css("width", "");
    return;
  }
  const oldExplorerAllowance = control._isMie && !control._bInsidePopup ? 2 : 0;

  for (const [index, button] of control.getButtons().entries()) {
    const content = widths[index];
    const segment = button.$();
    const width = button.getWidth();
    if (!(content > 0)) segment.css("width", isPercentage(width) ? `${segmentExtra}px` : width);
    else if (isPercentage(width)) segment.css({ width, padding: 0 });
    else segment.css("width", `${width ? pixelsOf(width) - segmentExtra : content + oldExplorerAllowance}px`);
  }
}
