/*
 * Tests the shared indicator against fake timers, and its timer-driven band in a separate frame
 * with real ones. The indicator keeps its element once built, so the first test, which expects
 * none, has to run before any that shows it.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { OLD_BROWSERS } from "../../../test/support/devices";
import { bootFrame } from "../../../test/support/frame";
import { logged, render } from "../../../test/support/stage";
import { Field } from "../fixtures/controls";
import BusyIndicator from "./BusyIndicator";

const isShown = () => BusyIndicator.oPopup?.isOpen() === true;

describe("BusyIndicator", () => {
  beforeEach(() => void vi.useFakeTimers());
  afterEach(() => {
    BusyIndicator.hide();
    vi.useRealTimers();
  });

  it("never appears when it is hidden within the delay", () => {
    BusyIndicator.show();
    vi.advanceTimersByTime(999);
    BusyIndicator.hide();
    // Lets the timer left by show run out; it must find the request withdrawn.
    vi.runAllTimers();
    expect(BusyIndicator.oDomRef).toBeNull();
  });

  it.each([
    [undefined, 1000],
    [0.5, 1000],
    [-5, 1000],
    [30, 30],
  ])("takes the delay %s as %i ms", (delay, waits) => {
    logged("error");
    BusyIndicator.show(delay);
    // One millisecond short of the expected delay nothing may show, which pins the delay exactly.
    vi.advanceTimersByTime(waits - 1);
    expect(isShown()).toBe(false);
    vi.advanceTimersByTime(1);
    expect(isShown()).toBe(true);
  });

  it("blocks the page from the top of the window, and gives the focus back", () => {
    const field = render(new Field());
    const events: string[] = [];
    const record = (event: { getId(): string }) => events.push(event.getId());
    BusyIndicator.attachOpen(record).attachClose(record);
    field.focus();

    BusyIndicator.show(0);
    // Tries to take the focus away while the popup is open; it must end up on the indicator again.
    field.focus();
    expect(document.activeElement).toMatchObject({ id: "qelUiBusyIndicator", title: "Please wait" });
    expect(BusyIndicator.oDomRef?.getBoundingClientRect()).toMatchObject({ top: 0, left: 0, height: 5 });
    // The indicator is 5 pixels high at the top, so the point at 50, 50 hits the layer that blocks
    // the page.
    expect([document.elementFromPoint(50, 50)?.className, document.body.ariaBusy]).toEqual([
      "qelUiBLy qelUiBlyBusy",
      "true",
    ]);

    // Taken off the object to prove that hide works without its receiver.
    const { hide } = BusyIndicator;
    hide();
    expect([document.activeElement, document.body.ariaBusy]).toEqual([field.getDomRef(), null]);
    BusyIndicator.detachOpen(record).detachClose(record).show(0);
    expect(events).toEqual(["Open", "Close"]);
  });

  it("moves its band by timer in Internet Explorer 9", async () => {
    vi.useRealTimers();
    const frame = await bootFrame({ userAgent: OLD_BROWSERS.explorer9 });
    const indicator = frame.load("qel/ui/core/BusyIndicator");
    indicator.show(0);
    // The band starts at 0 and takes its first step of 60 pixels within show itself.
    expect(indicator.oDomRef?.style.backgroundPosition).toBe("60px 0px");
    await expect.poll(() => indicator.oDomRef?.style.backgroundPosition).not.toBe("60px 0px");
  });
});
