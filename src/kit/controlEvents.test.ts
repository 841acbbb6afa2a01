/*
 * Sends real mouse, key and touch input to a small control and checks which framework events reach
 * it, and in what order. The helper renders a button whose handlers push event types into one
 * shared array. Just the types a test asks for are recorded, so a missing event proves something
 * only if it was listed.
 */
import { expect, it } from "vitest";
import { bootFrame, type FrameOptions } from "../../test/support/frame";
import { click, keys, mouse, tap } from "../../test/support/input";
import type Control from "../core/Control";
import type RenderManager from "../core/rendering/RenderManager";
import type { ControlEvent } from "./events";

/** A page whose body is the UI area of one control, and the events of the given types that reach the control. */
async function bootPad(options: FrameOptions, types: string[]) {
  const frame = await bootFrame({ ...options, body: "" });
  const received: string[] = [];
  const record = (event: ControlEvent) => received.push(event.type);
  const Pad = frame.load("qel/ui/core/Control").extend("test.Pad", {
    ...Object.fromEntries(types.map((type) => [`on${type}`, record])),
    renderer(out: RenderManager, control: Control) {
      out.write("<button");
      out.writeControlData(control);
      out.write(">Pad</button>");
    },
  });
  const pad = new Pad().placeAt(frame.document.body);
  // Renders at once, so the button exists before any input is sent.
  frame.core.applyChanges();
  return { pad, received, kit: frame.kit };
}

it("brings a desktop's mouse and keys to a control", async () => {
  const types = ["touchstart", "touchend", "tap", "swiperight", "qelenter", "qelshow", "qeltabprevious"];
  const { pad, received } = await bootPad({}, types);
  await click(pad);
  // Enter gives "qelenter", Alt with the down arrow "qelshow", and Shift with Tab
  // "qeltabprevious".
  await keys("{Enter}{Alt>}{ArrowDown}{/Alt}{Shift>}{Tab}{/Shift}");
  // Taking the entries out with splice empties the array that the handlers push to, so the drag
  // below starts from nothing.
  expect(received.splice(0)).toEqual(["touchstart", "touchend", "tap", "qelenter", "qelshow", "qeltabprevious"]);
  await mouse.drag(pad, { x: 200 });
  // "tap" is listed too, so its absence shows that a drag does not count as one.
  expect(received).toEqual(["touchstart", "swiperight", "touchend"]);
});

it("brings a phone's tap to a control once, with or without the touch-to-mouse handling", async () => {
  const { pad, received, kit } = await bootPad({ device: "phone" }, ["touchstart", "mousedown", "tap", "click"]);
  expect([kit.ControlEvents.length, kit.touchEventMode]).toEqual([27, "ON"]);
  await tap(pad);
  await expect.poll(() => received).toEqual(["touchstart", "mousedown", "tap", "click"]);

  received.length = 0;
  kit.disableTouchToMouseHandling();
  await tap(pad);
  // Without the handling, "mousedown" no longer follows "touchstart" directly but comes after
  // "tap".
  await expect.poll(() => received).toEqual(["touchstart", "tap", "mousedown", "click"]);
});

it("gives a busy control no tap", async () => {
  const { pad, received } = await bootPad({ device: "phone" }, ["tap", "click"]);
  pad.setBusyIndicatorDelay(0).setBusy(true);
  // The button holds only text at first, so a child element means that the busy indicator is
  // there.
  await expect.poll(() => pad.getDomRef()?.childElementCount).toBeGreaterThan(0);
  await tap(pad);
  await click(pad);
  expect(received).toEqual([]);
});
