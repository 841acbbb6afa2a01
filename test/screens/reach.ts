// Every control is there, whole, and not covered by another.

import type Control from "../../src/core/Control";
import type OverflowToolbar from "../../src/m/overflowToolbar/OverflowToolbar";
import {
  type Box,
  bringIntoSight,
  cuttingBoxes,
  heightOf,
  plainBox,
  scrolls,
  visiblePart,
  widthOf,
} from "./geometry.ts";
import {
  classOf,
  controlAround,
  isOnOtherPage,
  isShown,
  parentOf,
  type Sight,
  STAYS_WHILE_SCROLLING,
  TOLERANCE,
} from "./sight.ts";

/** What keeps some of its contents for later. */
const SHOWS_SOME = new Set(["IconTabBar", "Carousel"]);

/** What may scroll sideways on its own. */
const SCROLLS_SIDEWAYS = new Set([
  ...["Table", "List", "Toolbar", "OverflowToolbar", "Bar", "IconTabBar", "IconTabHeader"],
  ...["Carousel", "ScrollContainer", "Tokenizer", "Splitter", "Calendar"],
]);

/**
 * Goes by the control that owns the element, so any inner element of a Table counts as the Table.
 * Outside every control the class reads "the page", which is not in the set.
 */
const mayScrollSideways = (box: Element) => SCROLLS_SIDEWAYS.has(classOf(controlAround(box)));

/** Nothing has scrolled yet, and only what may do so scrolls sideways. */
export function checkScrolling(sight: Sight): void {
  for (const box of [document.documentElement, document.body, ...sight.root.querySelectorAll("*")]) {
    // Fields are exempt from both directions.
    if (box.matches("input, textarea")) continue;
    const owner = controlAround(box);
    if (box.scrollTop > TOLERANCE) sight.report("has scrolled down by itself", owner, `${box.scrollTop} px`);
    if (mayScrollSideways(box)) continue;
    // In right-to-left pages scrollLeft runs from 0 into the negative, hence the absolute value.
    if (Math.abs(box.scrollLeft) > TOLERANCE) sight.report("has scrolled sideways by itself", owner);
    // The root element scrolls the window even while its computed overflow is "visible", so its
    // style is not asked.
    const isScrollable = box === document.documentElement || scrolls(getComputedStyle(box).overflowX);
    if (!isScrollable || box.scrollWidth <= box.clientWidth + TOLERANCE) continue;
    sight.report("makes its surroundings scroll sideways", widestIn(box, sight.leaves), `${classOf(owner)} scrolls`);
  }
}

/** The control that sticks out of a box the furthest. */
function widestIn(box: Element, controls: Control[]): Control | undefined {
  const frame = box.getBoundingClientRect();
  const excess = (control: Control) => {
    const node = control.getDomRef();
    // Controls without a node, or outside this box, must not outrank one that sticks out.
    if (!node || !box.contains(node)) return 0;
    const area = node.getBoundingClientRect();
    // Either side counts: in a frame from 0 to 360, an area from 20 to 400 gives max(-20, 40) =
    // 40.
    return Math.max(frame.left - area.left, area.right - frame.right);
  };
  // Sorts a copy, as the order of the shared leaves must stay. Without any leaves the result is
  // undefined, and the report names the page.
  return controls.toSorted((one, other) => excess(other) - excess(one))[0];
}

/**
 * Stops at the first fault, so a control gets one report at most. It scrolls as it goes, which
 * checkScrolling would take for scrolling by itself, so that check has to come first.
 */
export function checkReach(sight: Sight, control: Control): void {
  const node = control.getDomRef();
  if (!isShown(node)) return checkAbsence(sight, control);
  if (isOnOtherPage(node)) return;
  bringIntoSight(node, mayScrollSideways);
  // Measured only after the scrolling, since these boxes are relative to the window.
  const area = plainBox(node.getBoundingClientRect());
  const seen = visiblePart(node, area);
  // Comes before the test for sight, because an empty area has no visible part either.
  if (widthOf(area) < 1 || heightOf(area) < 1) return sight.report("has no size", control);
  if (widthOf(seen) < 1 || heightOf(seen) < 1) return sight.report("is out of sight", control);
  if (widthOf(seen) < widthOf(area) - TOLERANCE) {
    return sight.report("is cut at a side", control, `${Math.round(widthOf(seen))} of ${Math.round(widthOf(area))} px`);
  }
  // A control taller than the boxes around it cannot be seen whole: one of 900 px in a box of 500
  // px passes with 498 px in sight. Widths get no such allowance.
  const room = Math.min(...cuttingBoxes(node).map((box) => box.clientHeight), innerHeight);
  if (heightOf(seen) < Math.min(heightOf(area), room) - TOLERANCE) {
    const detail = `${Math.round(heightOf(seen))} of ${Math.round(heightOf(area))} px`;
    return sight.report("is cut at the top or bottom", control, detail);
  }
  checkCover(sight, control, seen);
}

/** A press on a control's middle and on its ends reaches it. */
function checkCover(sight: Sight, control: Control, seen: Box): void {
  const node = control.getDomRef()!;
  // The ends are probed 4 px inwards: a visible part from 100 to 200 is pressed at 150, 104 and
  // 196.
  for (const x of [(seen.left + seen.right) / 2, seen.left + 4, seen.right - 4]) {
    const hit = document.elementFromPoint(x, (seen.top + seen.bottom) / 2);
    if (!hit || hit.contains(node) || node.contains(hit) || hit.closest(STAYS_WHILE_SCROLLING)) continue;
    // Inner controls are traced back to the screen's control that made them, so a control's own
    // pieces do not count as its cover.
    const coverer = sight.ownerOf(controlAround(hit));
    if (coverer !== control) return sight.report("is covered", control, `by ${classOf(coverer)}`);
  }
}

/** A control may be missing only where it waits for its turn, in a menu, or in a column that the window is too small for. */
function checkAbsence(sight: Sight, control: Control): void {
  if (sight.built.get(control)!.text === "") return;
  // Goes outwards from the nearest owner, and the first one that explains the absence or proves a
  // fault decides.
  for (let owner = sight.ownerOf(parentOf(control)); owner; owner = sight.ownerOf(parentOf(owner))) {
    if (SHOWS_SOME.has(classOf(owner)) || (classOf(owner) === "Page" && !isShown((owner as Control).getDomRef())))
      return;
    // The setting alone is enough here; the window's width is not compared with it.
    if (classOf(owner) === "Column" && "minScreenWidth" in sight.built.get(owner)!) return;
    // A toolbar that is itself hidden explains nothing, so the search goes on further out.
    if (classOf(owner) !== "OverflowToolbar" || !isShown((owner as OverflowToolbar).getDomRef())) continue;
    const menu = (owner as OverflowToolbar)._getOverflowButton().getDomRef();
    // The menu stays closed: a button with more than 20 px of its width in sight is taken as the
    // way to the control.
    if (isShown(menu) && widthOf(visiblePart(menu, menu.getBoundingClientRect())) > 20) return;
    return sight.report("is neither in its toolbar nor in the menu", control);
  }
  sight.report("is not shown", control);
}
