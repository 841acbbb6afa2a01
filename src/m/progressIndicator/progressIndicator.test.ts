/*
 * Checks a rendered indicator against real layout and animation: which text is visible, whether
 * in-place changes equal a fresh rendering, how values are limited, and whether the text fits. It
 * needs a browser environment, since visibility and widths come from the style sheet.
 */
import { expect, it } from "vitest";
import { logged, render } from "../../../test/support/stage";
import JSONModel from "../../model/json/JSONModel";
import ProgressIndicator from "./ProgressIndicator";

/**
 * Both texts are in the DOM at all times, so only their visibility tells the sides apart.
 */
const shownSides = (indicator: ProgressIndicator) =>
  ["Left", "Right"].filter((side) => indicator.getDomRef(`text${side}`)?.checkVisibility());

it("moves the text onto the bar beyond one half, once the bar has arrived", async () => {
  const indicator = render(new ProgressIndicator({ percentValue: 50, displayValue: "half" }));
  expect(shownSides(indicator)).toEqual(["Right"]);
  indicator.setPercentValue(50.5);
  // Going from 50 to 50.5 crosses the middle, so both texts stay hidden until the bar's animation
  // ends.
  expect(shownSides(indicator)).toEqual([]);
  await expect.poll(() => shownSides(indicator)).toEqual(["Left"]);
});

it.each([true, false])("shows changes in place as a rendering would (showValue: %s)", (showValue) => {
  const indicator = render(new ProgressIndicator({ showValue, state: "Warning", textDirection: "RTL" }));
  const looks = () => [
    indicator.$().text(),
    indicator.$().attr("aria-valuenow"),
    indicator.$().attr("aria-valuetext"),
    indicator.getDomRef("bar")?.style.width,
  ];
  expect(looks()).toEqual(["", "0", "0%", "0%"]);

  // The root's text joins both spans, hence the doubled value.
  const expected = [showValue ? "<b>2<b>2" : "", "40", "<b>2", "40%"];
  indicator.setPercentValue(40).setDisplayValue("<b>2");
  expect(looks()).toEqual(expected);
  indicator.rerender();
  expect(looks()).toEqual(expected);
  // One bar with the state's class and two texts with the direction make three.
  expect(indicator.$().find(".qelMPIBarCritical, [dir=rtl]")).toHaveLength(3);
});

it("limits a value outside the range without changing the model", () => {
  const warnings = logged("warning");
  const model = new JSONModel({ done: 140 });
  const indicator = render(new ProgressIndicator({ percentValue: "{/done}" }).setModel(model));
  expect([indicator.getPercentValue(), model.getProperty("/done"), warnings.length]).toEqual([100, 140, 1]);
  expect(indicator.setPercentValue(-3).getPercentValue()).toBe(0);
  // NaN counts as 0, as `percent || 0` runs before the clamping.
  expect(indicator.setPercentValue(NaN).getPercentValue()).toBe(0);
});

it("has room for its text in a place that is as wide as its content", () => {
  const indicator = render(new ProgressIndicator({ percentValue: 60, displayValue: "60 %" }), "width: max-content");
  // At 60 percent the text stands on the bar; a larger scroll width would mean that it overflows.
  const text = indicator.getDomRef("textLeft")!;
  expect(text.scrollWidth).toBeLessThanOrEqual(text.clientWidth);
});
