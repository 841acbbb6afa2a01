/*
 * These tests open real dialogs and check what reaches the page, which events fire and where the
 * box stands. Most of them run in the test page, with `owned` dialogs and `flush` to carry out
 * pending rendering. The phone case needs a frame of its own, because the kind of device is
 * detected there. `closingsOf` records how each closing came about, so one array shows both the
 * number of `close` events and their cause.
 */
import { expect, it, vi } from "vitest";
import { bootFrame } from "../../../test/support/frame";
import { boxOf, click, keys, tap } from "../../../test/support/input";
import { flush, owned } from "../../../test/support/stage";
import { getCore } from "../../kit/core";
import BusyDialog from "./BusyDialog";

/** `cancelPressed` of each `close` event from now on. */
function closingsOf(dialog: BusyDialog): boolean[] {
  const closings: boolean[] = [];
  dialog.attachClose((event) => closings.push(event.getParameter("cancelPressed")));
  return closings;
}

it("blocks the page until it is closed by a call, by Escape or by its button", async () => {
  const dialog = owned(new BusyDialog("busy"));
  const closings = closingsOf(dialog);
  // The repeated calls must change nothing: three real closings follow, so three entries are
  // expected, `false` for the call and `true` for Escape and for the button.
  dialog.open().open();
  expect(document.elementFromPoint(1, 1)).toHaveClass("qelMDialogBLyInit");
  dialog.close().close().open();
  await keys("{Escape}");
  // The braces must come out as plain text and not be taken for a binding.
  dialog.setShowCancelButton(true).setCancelButtonText("{stop}").open();
  expect(dialog.getDomRef("toolbar")).toHaveTextContent("{stop}");
  await click(document.getElementById("busybusyCancelBtn"));
  expect(closings).toEqual([false, true, true]);
  expect(document.documentElement).not.toHaveClass("qelUiBLyBack");
});

it("gets its box when it is given a text while open", () => {
  const dialog = owned(new BusyDialog()).open();
  // The class is written by the renderer, so the change below shows only after `flush`.
  expect(dialog.getDomRef()).toHaveClass("qelMBusyDialogSimple");
  dialog.setText("Saving");
  flush();
  expect(dialog.getDomRef()).not.toHaveClass("qelMBusyDialogSimple");
  expect(dialog.getDomRef("busyLabel")).toBeVisible();
});

it("waits for the core, unless it is closed meanwhile", () => {
  vi.useFakeTimers();
  const isInitialized = vi.spyOn(getCore(), "isInitialized").mockReturnValue(false);
  const [waiting, withdrawn] = [owned(new BusyDialog()).open(), owned(new BusyDialog()).open()];
  const closings = closingsOf(withdrawn);
  // This dialog has never been shown, so withdrawing it must neither fire `close` nor leave an
  // opening behind for later.
  withdrawn.close();
  vi.advanceTimersByTime(200);
  expect(waiting.getDomRef()).toBeNull();
  isInitialized.mockRestore();
  vi.advanceTimersByTime(50);
  expect([waiting.getDomRef() !== null, withdrawn.getDomRef(), closings]).toEqual([true, null, []]);
});

it("follows the height of a phone's window, on a long page too", async () => {
  const { load, element } = await bootFrame({
    device: "phone",
    config: { libs: "qel.m" },
    body: '<p style="height: 3000px">',
  });
  const dialog = new (load("qel/m/BusyDialog"))({ title: "Sync", text: "Wait", showCancelButton: true }).open();
  const closings = closingsOf(dialog);
  element.style.height = "100px";
  // The answer to a new window height comes some time after the style is set, hence the polling.
  await expect.poll(() => dialog.$().hasClass("qelMBsyDSmall")).toBe(true);
  element.style.height = "600px";
  await expect.poll(() => dialog.$().hasClass("qelMBsyDSmall")).toBe(false);
  const { top, bottom } = boxOf(dialog);
  // Equal gaps above and below make the sum the window's height: a box from 200 to 400 gives 600.
  // Centring on the page of 3000 pixels would miss it.
  expect(top + bottom).toBeCloseTo(600, 0);
  await tap(dialog.$().find("footer > button")[0]);
  expect(closings).toEqual([true]);
});

it("keeps a named cancel button in the window while its texts change", () => {
  const dialog = owned(new BusyDialog({ text: "Sending", showCancelButton: true, cancelButtonText: "" })).open();
  dialog.setText("File sent\n".repeat(100));
  flush();
  // Scrolling the root far down must not move the button out of the window.
  dialog.getDomRef()!.scrollTop = 10_000;
  expect(boxOf(dialog._oButton).top).toBeLessThan(innerHeight);
  expect(dialog._oButton!.getText()).toBe("Cancel");
});
