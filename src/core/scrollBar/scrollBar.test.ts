/*
 * Checks in both directions that a scroll bar cuts its position to the range and reports only
 * moves made by the user.
 */
import { expect, it } from "vitest";
import { keys, nodeOf } from "../../../test/support/input";
import { render } from "../../../test/support/stage";
import ScrollBar from "./ScrollBar";

it.each([
  [true, "{ArrowUp}", "scrollTop"],
  [false, "{ArrowLeft}", "scrollLeft"],
] as const)(
  "keeps its position in range and reports the user's moves (vertical: %s)",
  async (vertical, key, offset) => {
    const moves: number[] = [];
    const bar = render(new ScrollBar({ vertical, size: "100px", contentSize: "300px", scrollPosition: 50 }));
    bar.attachScroll((event) => moves.push(event.getParameter("scrollPosition")));
    expect(nodeOf(bar)[offset]).toBe(50);

    bar.setScrollPosition(999).rerender();
    await new Promise(requestAnimationFrame);
    // The range ends at 300 - 100 = 200, so 999 is cut to that. The frame awaited before lets the
    // browser's scroll event arrive, which must not be reported as a move.
    expect([bar.getScrollPosition(), nodeOf(bar)[offset], moves]).toEqual([200, 200, []]);

    bar.focus();
    await keys(key);
    await expect.poll(() => bar.getScrollPosition()).toBeLessThan(200);
    expect(moves.at(-1)).toBe(bar.getScrollPosition());
  },
);
