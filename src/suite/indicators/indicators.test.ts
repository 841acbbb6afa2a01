/*
 * Checks the sizes of both indicators as rendered, the in-place update of the bar, and the press
 * event.
 */
import { expect, it, vi } from "vitest";
import { click, keys } from "../../../test/support/input";
import { render } from "../../../test/support/stage";
import TaskCircle from "./TaskCircle";
import VerticalProgressIndicator from "./VerticalProgressIndicator";

// In the first row the share is 0.05, so the diameter is the root of 0.05 * (3844 - 576) + 576,
// about 27.19, cut to 27. One digit takes 0.55 of that, 14.85, cut to 14.
it.each([
  [5, 0, 100, 27, 14],
  [150, 0, 100, 62, 20],
  [20, 15, 30, 44, 22],
  [200, 150, 300, 51, 17],
  [3, 50, 100, 24, 13],
  [-4, 0, 0, 24, 13],
])("a circle for %i in %i to %i is %i px wide, with a type of %i px", (value, minValue, maxValue, width, font) => {
  const { style } = render(new TaskCircle({ value, minValue, maxValue })).$()[0];
  expect([style.width, style.fontSize]).toEqual([`${width}px`, `${font}px`]);
});

it("the bar follows its percentage in place, and refuses a fraction", () => {
  const indicator = render(new VerticalProgressIndicator({ percentage: 25 }));
  const { style } = indicator.$("bar")[0];
  const state = () => [style.top, style.height, indicator.$().attr("aria-valuenow")];
  // The throw comes before the styles are touched, so the bar still shows 25: 14.5 px rounds to
  // 15, which leaves 43 above.
  expect(() => indicator.setPercentage(1.5)).toThrow("percentage");
  expect(state()).toEqual(["43px", "15px", "25%"]);
  indicator.setPercentage(150);
  // The setter writes the stored number to the attribute, whereas a rendering writes the clamped
  // one.
  expect(state()).toEqual(["0px", "58px", "150%"]);
  indicator.rerender();
  expect(indicator.$().attr("aria-valuenow")).toBe("100%");
});

it("both are pressed by a click and by a key", async () => {
  const press = vi.fn();
  for (const control of [new TaskCircle({ press }), new VerticalProgressIndicator({ press })]) {
    await click(render(control, "min-height: 70px"));
    await keys("{Enter}");
  }
  // Two controls, each pressed once by click and once by key.
  expect(press).toHaveBeenCalledTimes(4);
});
