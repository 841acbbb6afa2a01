/*
 * Boots phones that pose as Safari on a given iOS version and watches what the iOS 7 support does
 * there. It detects the navigation bar by checking at intervals, so the tests poll for the height
 * and the event. The interval flag shows when it is looking: it stops once the bar is found or an
 * input has the focus, and starts again when the phone turns.
 */
import { expect, it, vi } from "vitest";
import { bootFrame } from "../../../test/support/frame";

const safari = (version: number) =>
  `Mozilla/5.0 (iPhone; CPU iPhone OS ${version}_0 like Mac OS X) AppleWebKit/537.51.1 (KHTML, like Gecko) Version/${version}.0 Mobile/11A465 Safari/9537.53`;

/** A phone in landscape, with 20 pixels of its window covered. */
async function bootPhone(version: number) {
  const frame = await bootFrame({
    device: "phone",
    userAgent: safari(version),
    body: "<input id='a'><input id='b'><input id='c' readonly>",
    prepare(view) {
      Object.defineProperty(view, "orientation", { value: 90 });
      // A getter keeps the difference at 20 pixels whatever the inner height becomes.
      Object.defineProperty(view, "outerHeight", { get: () => view.innerHeight + 20 });
    },
  });
  // This must be asked before the next line, which loads the module itself.
  const isLoaded = "ios7" in frame.load("qel/m/library");
  return { frame, isLoaded, support: frame.load("qel/m/ios7") };
}

it("is neither loaded nor active on another version", async () => {
  const { isLoaded, support } = await bootPhone(8);
  expect([isLoaded, support._bIntervallAttached, support.getNavigationBarHeight()]).toEqual([false, false, 0]);
});

it("reports the navigation bar once for each orientation", async () => {
  const { isLoaded, support } = await bootPhone(7);
  const heights: unknown[] = [];
  support.attachEvent("navigationBarShownInLandscape", (event) => heights.push(event.getParameter("barHeight")));
  await expect.poll(() => support.getNavigationBarHeight()).toBe(20);
  expect([isLoaded, heights, support._bIntervallAttached]).toEqual([true, [20], false]);

  // Turning resets the height to 0, so the same 20 pixels are reported a second time.
  support._onOrientationChange({ landscape: true });
  expect(support.getNavigationBarHeight()).toBe(0);
  await expect.poll(() => heights).toEqual([20, 20]);
});

it("follows the keyboard, and closes it when the phone turns", async () => {
  const { frame, support } = await bootPhone(7);
  const closed = vi.fn();
  const focus = (id: string) => frame.document.getElementById(id)!.focus();
  support.attachEvent("inputClosed", closed);

  focus("a");
  focus("b");
  expect([closed.mock.calls.length, support._bInputIsOpen, support._bIntervallAttached]).toEqual([0, true, false]);
  // A read-only field brings up no keyboard, so moving to it counts as closing.
  focus("c");
  expect(closed).toHaveBeenCalledOnce();

  focus("a");
  support._onOrientationChange({ landscape: true });
  expect([closed.mock.calls.length, support._bIntervallAttached]).toEqual([2, true]);
});
