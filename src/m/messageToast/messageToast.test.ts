/*
 * Checks where toasts appear, when they fade and close, which settings are reported, and that
 * nothing is left over. Fake timers step through the waiting and the fade-out. The toasts share
 * one module's state, so each test must end with all of them closed.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { bootFrame } from "../../../test/support/frame";
import { heldByPopups } from "../../../test/support/popups";
import { logged } from "../../../test/support/stage";
import { $ } from "../../platform/dom";
import InstanceManager from "../instanceManager/InstanceManager";
import MessageToast, { type ToastOptions } from "./MessageToast";

const toasts = () => $(".qelMMessageToast");
/**
 * A closing toast stays in the document with an opacity of 0 until its fade-out ends.
 */
const fading = () =>
  toasts()
    .toArray()
    .map(({ style }) => style.opacity === "0");

describe("MessageToast", () => {
  beforeEach(() => void vi.useFakeTimers());
  afterEach(() => {
    // Lets the remaining toasts close while the fake timers that hold their calls are still in
    // place.
    vi.runAllTimers();
    vi.useRealTimers();
  });

  it("shows plain text above the lower edge, fades after its time, and then reports", () => {
    // Returns how many toasts are left at the callback: 0, as the node is removed first.
    const onClose = vi.fn(() => toasts().length);
    MessageToast.show("<b>Saved</b>", { onClose, width: undefined });
    const { left, right, bottom, width } = toasts()[0].getBoundingClientRect();
    expect([toasts().text(), width]).toEqual(["<b>Saved</b>", 240]);
    // The sum equals the window's width only if the toast is centred. The 64 pixels come from the
    // offset used when no position is given.
    expect([left + right, Math.round(bottom)]).toEqual([innerWidth, innerHeight - 64]);

    vi.advanceTimersByTime(3000);
    expect(toasts()[0].style.transition).toBe("opacity 1000ms");
    // Fake timers do not move a CSS transition, so its end is triggered by hand.
    toasts().trigger("transitionend");
    expect(onClose.mock.results).toEqual([{ type: "return", value: 0 }]);
  });

  it("stays under the mouse, and closes at a press elsewhere or on navigation, as it was told", () => {
    MessageToast.show("One");
    MessageToast.show("Two", { autoClose: false });
    MessageToast.show("Three", { autoClose: false, closeOnBrowserNavigation: false });
    toasts().trigger("mouseover").trigger("mousedown");
    // Three times the default duration passes, but the mouse has stopped the timers.
    vi.advanceTimersByTime(9000);
    expect(fading()).toEqual([false, false, false]);
    $(document.body).trigger("mousedown");
    expect(fading()).toEqual([true, false, false]);
    InstanceManager.closeAllPopovers();
    expect(fading()).toEqual([true, true, false]);
    toasts().trigger("mouseleave");
    vi.advanceTimersByTime(3000);
    // The first two have gone, as their fade-out is waited for 1100 ms at the longest. The third
    // has just begun to fade.
    expect(fading()).toEqual([true]);
  });

  it.each([
    [{ collision: "FIT FLIP", of: document }, []],
    [{ animationDuration: 0 }, ["_isFiniteInteger"]],
    [{ animationTimingFunction: "never", width: "wide" }, ["_validateWidth", "_validateAnimationTimingFunction"]],
    [
      { my: "up", of: {}, offset: 5, onClose: 1 },
      ["_validateDockPosition", "_validateOf", "_validateOffset", "_validateOnClose"],
    ],
  ])("reports what is wrong with %j, and still comes and goes", (options, rules) => {
    const errors = logged("error");
    MessageToast.show("Saved", options as ToastOptions);
    expect(errors.flatMap((error) => /on qel\.m\.MessageToast\.(\w+)$/.exec(error)?.[1] ?? [])).toEqual(rules);
    expect(toasts().is(":visible")).toBe(true);
    vi.runAllTimers();
    expect(toasts()).toHaveLength(0);
  });

  it("leaves nothing behind after a thousand toasts", { timeout: 120_000 }, () => {
    const before = heldByPopups();
    for (let round = 0; round < 200; round++) {
      for (let count = 0; count < 5; count++) MessageToast.show("Saved");
      vi.runAllTimers();
    }
    // The slots are emptied and the shared listeners removed only when the last open toast has
    // closed.
    expect(MessageToast).toMatchObject({ _aPopups: [], _iOpenedPopups: 0, _bBoundedEvents: false });
    expect([heldByPopups(), InstanceManager.hasOpenPopover()]).toEqual([before, false]);
  });

  it("finds its place again when a phone is turned", async () => {
    vi.useRealTimers();
    const frame = await bootFrame({ device: "phone", config: { libs: "qel.m" } });
    frame.load("qel/m/MessageToast").show("Saved", { duration: 60_000 });
    const toast = frame.document.querySelector<HTMLElement>(".qelMMessageToast")!;
    Object.assign(frame.element.style, { width: "640px", height: "360px" });
    // The turned window is 360 pixels high, and 360 - 64 = 296.
    await expect
      .poll(() => [Math.round(toast.getBoundingClientRect().bottom), toast.style.visibility])
      .toEqual([296, "visible"]);
    // `afterEach` runs the pending timers, which needs fake ones.
    vi.useFakeTimers();
  });
});
