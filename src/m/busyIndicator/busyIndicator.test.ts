/*
 * These tests render indicators and look at the resulting DOM, its running animations and the
 * canvas's pixels. The test page covers the SVG, the label and the picture. The canvas is chosen
 * by browser when an indicator is made, so its test boots a frame with another user agent. Changes
 * that take effect after a timer or a tween are polled for.
 */
import { expect, it, onTestFinished, vi } from "vitest";
import { picture } from "../../../test/gallery/pictures";
import { bootFrame } from "../../../test/support/frame";
import { flush, owned, render } from "../../../test/support/stage";
import { support } from "../../kit/support";
import BusyIndicator from "./BusyIndicator";

const FIREFOX = "Mozilla/5.0 (X11; Linux x86_64; rv:130.0) Gecko/20100101 Firefox/130.0";

it("is hidden in place, from the eye and from assistive technology, and stands still meanwhile", () => {
  const indicator = render(new BusyIndicator({ visible: false }));
  const root = indicator.getDomRef()!;
  const state = () => [root.style.visibility, root.ariaHidden, root.querySelector("svg")!.animationsPaused()];
  expect(state()).toEqual(["hidden", "true", true]);
  indicator.setVisible(true);
  flush();
  // `isConnected` shows that the first root is still in use, so the change was made without a new
  // rendering.
  expect([root.isConnected, ...state()]).toEqual([true, "visible", null, false]);
});

// In the last two cases a label control may exist before there is a text, yet no label may be in
// the DOM.
it.each([{}, { textDirection: "RTL" as const }, { text: "" }])(
  "shows a later text after starting with %o",
  (settings) => {
    const indicator = render(new BusyIndicator(settings));
    expect(indicator.getDomRef("label")).toBeNull();
    indicator.setText("Saving {1}");
    flush();
    expect(indicator.$("label").text()).toBe("Saving {1}");
    expect(indicator.$().attr("aria-labelledby")).toBe(`${indicator.getId()}-label`);
  },
);

it("gives a clone a label and a picture of its own", () => {
  const original = owned(new BusyIndicator({ text: "Saving", customIcon: picture() }));
  const clone = render(original.clone().setText("Loading"));
  expect([clone.$("label").text(), clone.$("icon").length]).toEqual(["Loading", 1]);
  // One label and one picture: a higher number would mean that the clone had copied the hidden
  // controls and also made its own.
  expect(clone.findElements()).toHaveLength(2);
});

it("turns a custom icon in place of the arc, at the speed that is set", async () => {
  const indicator = render(new BusyIndicator({ customIcon: picture(), customIconWidth: "20px" }));
  const icon = indicator.getDomRef("icon")!;
  indicator.setCustomIconRotationSpeed(400);
  // The picture is hidden for a moment when the speed changes and has no animation then, hence the
  // optional access and the polling.
  await expect.poll(() => icon.getAnimations()[0]?.effect?.getTiming().duration).toBe(400);
  expect([indicator.getDomRef("svg"), icon.offsetWidth, icon.offsetHeight]).toEqual([null, 20, 44]);

  expect(indicator.setCustomIconRotationSpeed(-5).getCustomIconRotationSpeed()).toBe(0);
  expect(() => indicator.setCustomIconRotationSpeed(1.5)).toThrow();
});

it("turns the icon by script, again and again, where styles cannot", async () => {
  // The flag is shared by the whole page, so it is set before the rendering and put back after the
  // test.
  support.cssAnimations = false;
  onTestFinished(() => void (support.cssAnimations = true));
  const indicator = render(new BusyIndicator({ customIcon: picture(), customIconRotationSpeed: 30 }));
  const { mock } = vi.spyOn(indicator.getDomRef("icon")!.style, "setProperty");
  // Reaching 360 degrees twice proves that a new turn followed the pause after the first.
  await expect.poll(() => mock.calls.filter(([, value]) => value === "rotate(360deg)").length).toBeGreaterThan(1);
});

it("draws on a canvas in other browsers, for as long as it is visible", async () => {
  const frame = await bootFrame({ userAgent: FIREFOX });
  const indicator = new (frame.load("qel/m/BusyIndicator"))({ size: "50px" }).placeAt("content");
  frame.core.applyChanges();
  const canvas = indicator.getDomRef<HTMLCanvasElement>("canvas")!;
  const nextFrame = () => new Promise((resolve) => frame.window.requestAnimationFrame(resolve));
  const moves = async () => {
    const before = canvas.toDataURL();
    // The arc makes 0.9 turns a second, about 5 degrees per frame at 60 Hz, so three frames move
    // it visibly.
    await nextFrame().then(nextFrame).then(nextFrame);
    return canvas.toDataURL() !== before;
  };

  // The width of 50 shows that the drawing area has grown from 32 to the size on screen.
  expect([await moves(), canvas.width]).toEqual([true, 50]);
  indicator.setVisible(false);
  expect(await moves()).toBe(false);
  indicator.setVisible(true);
  expect(await moves()).toBe(true);
});
