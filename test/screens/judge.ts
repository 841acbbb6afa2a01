// Runs in the page: looks at a screen at rest, as a user would, and says what is wrong.

import type Control from "../../src/core/Control";
import { checkLevels, checkMargins, checkOverlaps, checkOwnSize, checkPopins, checkRows } from "./arrangement.ts";
import { heightOf, intersect, plainBox, textsIn, widthOf, windowBox } from "./geometry.ts";
import { checkReach, checkScrolling } from "./reach.ts";
import { checkFields, checkText } from "./reading.ts";
import { classOf, controlAround, type Fault, isShown, Sight, TOLERANCE } from "./sight.ts";
import type { Built } from "./stage.ts";

/** A field shows it as long as it has the focus. */
const FIELD_MESSAGE = ".qelMInputBaseMessage";

/** Looks at everything, scrolling as it must, and leaves the screen as it was. */
export function judge(built: Built, popup?: Control, opener?: Control): Fault[] {
  // Taken before any check runs, since the checks may scroll any box on the page. The positions
  // are copied as numbers because the nodes themselves change.
  const scrolled = [...document.querySelectorAll("*")].map((node) => [node, node.scrollTop, node.scrollLeft] as const);
  try {
    return findFaults(built, popup, opener);
  } finally {
    // Runs even when a check throws. Positions are written back just where they differ, so
    // untouched nodes are not set.
    for (const [node, top, left] of scrolled) {
      if (node.scrollTop !== top) node.scrollTop = top;
      if (node.scrollLeft !== left) node.scrollLeft = left;
    }
  }
}

function findFaults(built: Built, popup?: Control, opener?: Control): Fault[] {
  const popups = [...document.querySelectorAll(`[data-qel-ui-popup]:not(${FIELD_MESSAGE})`)].filter(isShown);
  // Undefined when a popup is expected but none is shown. The sight below then falls back to the
  // body, so that there is something to report the fault with, and the other checks are skipped.
  const root = popup ? popups[0] : document.body;
  const sight = new Sight(built, root ?? document.body, popup);
  if (!root) {
    sight.report("is not open", popup);
    return sight.faults;
  }
  // One popup is allowed when one was expected, otherwise none. With one expected and two shown,
  // the last in document order is blamed.
  if (popups.length > (popup ? 1 : 0)) sight.report("opens by itself", controlAround(popups.at(-1)!));
  if (popup) checkPopup(sight, popup, opener);
  checkScrolling(sight);
  checkOverlaps(sight);
  checkLevels(sight);
  checkPopins(sight);
  checkRows(sight);
  checkMargins(sight);
  checkFields(sight);
  // Texts and leaves are looked at within the root, so with a popup open the page behind it is
  // left out of the text check.
  for (const text of textsIn(root)) checkText(sight, text);
  for (const control of sight.leaves) {
    checkOwnSize(sight, control);
    checkReach(sight, control);
  }
  return sight.faults;
}

/** A popup is inside the window, and beside what has opened it. */
function checkPopup(sight: Sight, popup: Control, opener?: Control): void {
  const area = plainBox(sight.root.getBoundingClientRect());
  const seen = intersect(area, windowBox());
  // The larger loss of the two directions. A popup 300 px wide that starts at -20 shows 280 px, so
  // 20 are missing; one wholly outside misses its full size, since widths and heights don't go
  // below 0.
  const missing = Math.max(widthOf(area) - widthOf(seen), heightOf(area) - heightOf(seen));
  if (missing > TOLERANCE) sight.report("is partly outside the window", popup, `${Math.round(missing)} px`);
  if (heightOf(seen) < 40 || widthOf(seen) < 80) sight.report("has no size", popup);

  const anchor = opener?.getDomRef()?.getBoundingClientRect();
  // A menu higher than the room above and the room below its opener can't stand clear of it
  // vertically, so covering it is no fault then.
  const isMenuWithoutRoom =
    classOf(popup) === "Menu" && anchor && heightOf(area) > Math.max(anchor.top, innerHeight - anchor.bottom);
  if (!anchor || isMenuWithoutRoom || sight.root.className.includes("Dialog")) return;
  const common = intersect(area, anchor);
  // Both directions must overlap by more than 4 px: a popup that merely touches its opener, or
  // overlaps it along a thin edge, passes.
  if (widthOf(common) > 4 && heightOf(common) > 4) sight.report("covers its opener", popup);
  const content = sight.root.querySelector(".qelMPopoverCont");
  // Low content counts as tiny just if it hides something. At 60 px with 400 px to scroll it does;
  // at 60 px with nothing to scroll it is simply short.
  const isTiny = content && content.clientHeight < Math.min(100, content.scrollHeight - TOLERANCE);
  // Tiny content is a fault only where more than 300 px are free above or below the opener, so
  // that the popup could have been higher.
  if (isTiny && Math.max(anchor.top, innerHeight - anchor.bottom) > 300) sight.report("shows hardly anything", popup);
}
