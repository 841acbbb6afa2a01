/*
 * Renders sliders, drives them by method calls, mouse, finger and keys, and compares the value,
 * the DOM and the events. `create` logs both events in one list, so the expectations also fix
 * their order. The pointer tests count in pixels: on a 200 px track with the default range, 2 px
 * are one unit.
 */
import { describe, expect, it, onTestFinished } from "vitest";
import { bootFrame } from "../../../test/support/frame";
import { centreOf, click, finger, keys, mouse } from "../../../test/support/input";
import { flush, logged, render } from "../../../test/support/stage";
import JSONModel from "../../model/json/JSONModel";
import Slider from "./Slider";

/** The track is 200 px long. */
function create(settings = {}) {
  const slider = render(new Slider({ width: "232px", ...settings }));
  const fired: string[] = [];
  slider.attachChange((event) => fired.push(`change ${event.getParameter("value")}`));
  slider.attachLiveChange((event) => fired.push(`live ${event.getParameter("value")}`));
  return { slider, fired };
}

describe("value", () => {
  // The steps count from zero, and clamping comes after snapping. With step 2, 1 is a tie and goes
  // up to 2, while 0.9 snaps to 0 and is then raised to `min`. For -2.5 the remainder is made
  // positive, 0.5, so the tie goes up to -2.
  it.each([
    [{ value: 157.3, max: 200 }, 157],
    [{ min: 10, max: 20 }, 10],
    [{ value: 0.1 + 0.2, step: 0.1 }, 0.3],
    [{ value: 1, min: 1, step: 2 }, 2],
    [{ value: 0.9, min: 1, step: 2 }, 1],
    [{ value: -2.6, min: -10 }, -3],
    [{ value: -2.5, min: -10 }, -2],
    [{ value: 10, max: 10, step: 3 }, 9],
  ])("%o is rendered as %d", (settings, value) => {
    expect(create(settings).slider.$("handle").attr("aria-valuenow")).toBe(String(value));
  });

  it("reports what it cannot take, and stays as it was", () => {
    const [warnings, errors] = [logged("warning"), logged("error")];
    // The step becomes 1, which is longer than the range, so the rendering skips the snapping and
    // 0.25 survives.
    const { slider } = create({ value: 0.25, max: 0.5, step: -1 });
    slider.setValue(NaN);
    expect([slider.getValue(), errors]).toEqual([0.25, ["Error:"]]);
    // The fractional count is taken as 0, and minus two steps down are two up: 5 + 0 + 2 = 7.
    expect(create({ value: 5 }).slider.stepUp(1.5).stepDown(-2).getValue()).toBe(7);
    expect(warnings).toEqual([
      "Warning: The step could not be negative on ",
      "Warning: Property wrong step: 1 > max: 0.5 - min: 0 on ",
      'Warning: "iStep" needs to be a finite interger',
    ]);
  });
});

describe("pointer", () => {
  it("jumps to a press on the track, which Escape undoes", async () => {
    const { slider, fired } = create({ name: "volume" });
    await click(slider);
    expect([fired, slider.$("input").val()]).toEqual([["live 50", "change 50"], "50"]);
    expect(centreOf(slider.getFocusDomRef()).x).toBe(centreOf(slider).x);
    // The focus comes by a delayed call. It must not count as a new visit, or Escape would return
    // to 50 instead of 0.
    await expect.poll(() => slider._hasFocus()).toBe(true);
    await keys("{Escape}");
    expect(slider.getValue()).toBe(0);
  });

  it("keeps the grip on the handle, and reports no change for a drag that comes back", async () => {
    const { slider, fired } = create({ value: 20 });
    const { x, y } = centreOf(slider.getFocusDomRef());
    // The handle is grabbed 8 px off its centre. Without the kept distance, the 40 px to the next
    // point would count as 48, and the value would be 44 instead of 40.
    await mouse.down({ x: x + 8, y });
    await mouse.move({ x: x + 48, y: y + 100 });
    await mouse.move({ x: x + 8, y });
    await mouse.up();
    expect(fired).toEqual(["live 40", "live 20"]);
  });

  it("follows the pointer alone if the page scrolls sideways meanwhile", async () => {
    const { slider } = create({ value: 20 });
    const room = document.createElement("div");
    room.style.cssText = "width: 5000px; height: 1px";
    document.body.append(room);
    onTestFinished(() => room.remove());
    const { x, y } = centreOf(slider.getFocusDomRef());
    await mouse.down({ x, y });
    // Scrolling adds 30 to `pageX`, which `_moveTo` takes off again. Otherwise 70 px would count,
    // and the value would be 55.
    window.scrollTo(30, 0);
    await mouse.move({ x: x + 40, y });
    await mouse.up();
    expect([window.scrollX, slider.getValue()]).toEqual([30, 40]);
  });

  it("leaves the next record as it is when the one that is being dragged goes", async () => {
    const model = new JSONModel([{ value: 20 }, { value: 30 }]);
    const { slider } = create({ value: "{value}" });
    slider.setModel(model).bindElement("/0");
    const { x, y } = centreOf(slider.getFocusDomRef());
    await mouse.down({ x, y });
    await mouse.move({ x: x + 40, y });
    // The binding now delivers 30 from another record. `setValue` takes it as the new start of the
    // press, so neither an end nor a cancel can write the former 20 into it.
    model.setData([{ value: 30 }]);
    await mouse.up();
    expect(model.getData()).toEqual([{ value: 30 }]);
  });

  it("reports a drag although the data comes again meanwhile, which Escape still undoes", async () => {
    const { slider, fired } = create({ value: "{value}" });
    const model = new JSONModel([{ value: 20 }, { value: 30 }]);
    slider.setModel(model).bindElement("/1");
    const { x, y } = centreOf(slider.getFocusDomRef());
    await mouse.down({ x, y });
    await mouse.move({ x: x + 40, y });
    // The dragged record now lies at index 0, with 50. A repeated value on the same record leaves
    // the start of the press and the value for Escape at 30, so the change is still reported.
    slider.setModel(new JSONModel(structuredClone(model.getData()).toReversed()));
    await mouse.up();
    expect(fired).toEqual(["live 50", "change 50"]);
    await keys("{Escape}");
    expect(slider.getModel()!.getProperty("/0/value")).toBe(30);
  });

  it("rises with a finger that moves left on a right-to-left page", async () => {
    const frame = await bootFrame({ device: "phone", config: { rtl: "true", libs: "qel.m" } });
    const slider = new (frame.load("qel/m/Slider"))({ width: "232px", value: 20 }).placeAt("content");
    await expect.poll(() => slider.$().width()).toBe(200);
    const { x } = centreOf(slider.getFocusDomRef());
    // 100 px are 50 units. The pointer ends at 30 % from the left, which is mirrored to 100 - 30 =
    // 70.
    await finger.drag(slider.getFocusDomRef(), { x: -100 });
    await expect.poll(() => [slider.getValue(), centreOf(slider.getFocusDomRef()).x]).toEqual([70, x - 100]);
  });

  it("lets go of a press when it is destroyed", async () => {
    const { slider } = create();
    await mouse.down(slider);
    // `exit` releases the hold, so the move that follows no longer reaches the slider.
    slider.destroy();
    await mouse.move({ x: 30, y: 30 });
    await mouse.up();
    expect(slider.getValue()).toBe(50);
  });
});

describe("keys", () => {
  it("step, leap and stop at the ends", async () => {
    const { slider, fired } = create({ value: 50 });
    slider.focus();
    // A long step is 100 / 10 = 10. The ArrowUp at 100 and the second Home at 0 move nothing and
    // so fire nothing.
    await keys("{ArrowRight}{PageUp}-{Control>}{ArrowDown}{/Control}{End}{ArrowUp}{Home}{Home}");
    expect(fired).toEqual([51, 61, 60, 50, 100, 0].flatMap((value) => [`change ${value}`, `live ${value}`]));
  });

  it("Escape returns to the value at which the focus came, also across a rendering", async () => {
    const { slider } = create();
    slider.setValue(30).focus();
    await keys("{ArrowUp}");
    // The rendering replaces the focused handle. `_bFocusReturns` keeps the returning focus from
    // noting 31 as the value for Escape.
    slider.invalidate();
    flush();
    await keys("{ArrowUp}{Escape}");
    expect(slider.getValue()).toBe(30);
  });
});
