/*
 * Checks in a rendered page when a TooltipBase opens and closes, and what becomes meanwhile of the
 * plain title on an element around its owner. The shared set-up nests two controls in an owner and
 * that owner in an outer box, and the tests then work with the mouse, the keyboard or direct
 * calls. Where a timer has to run first, the expected state is polled.
 */
import { describe, expect, it, vi } from "vitest";
import { keys, mouse } from "../../../test/support/input";
import { flush, render } from "../../../test/support/stage";
import { Box, Field } from "../fixtures/controls";
import TooltipBase from "./TooltipBase";

const AWAY = { x: 600, y: 500 };

function setUp({ openDelay = 0 } = {}) {
  const tooltip = new TooltipBase({
    text: "<b>Help</b>",
    openDelay,
    closeDelay: 200,
    openDuration: 0,
    closeDuration: 0,
  });
  const [field, plain] = [new Field(), new Box({ text: "Plain", tooltip: "Own text" })];
  const owner = new Box({ text: "Owner", content: [field, plain], tooltip });
  const outer = render(new Box({ content: [owner] }), "width: 300px");
  outer.$().attr("title", "Outer");
  const closed = vi.fn();
  tooltip.attachClosed(closed);
  // There may be no popup before the first opening, which counts as closed here.
  const isOpen = () => tooltip.oPopup?.isOpen() === true;
  return { tooltip, owner, field, plain, outer, closed, isOpen, title: () => outer.$().attr("title") };
}

describe("TooltipBase", () => {
  it("opens below its owner in place of the plain tooltips, stays under the mouse, and goes for an inner tooltip", async () => {
    const { tooltip, owner, field, plain, closed, isOpen, title } = setUp();
    await mouse.move(field);
    await expect.poll(isOpen).toBe(true);
    const [box, anchor] = [tooltip, owner].map((control) => control.$().rect()!);
    expect([box.left - anchor.left, Math.round(box.top - anchor.top - anchor.height)]).toEqual([10, 3]);
    expect([tooltip.$().text(), title()]).toEqual(["<b>Help</b>", ""]);

    await mouse.move(tooltip);
    expect([tooltip.sCloseNowTimeout, isOpen()]).toEqual([undefined, true]);
    // The field has no tooltip of its own and so shows the owner's, while this box has one, before
    // which the owner's has to give way.
    await mouse.move(plain);
    await expect.poll(() => [isOpen(), title(), closed.mock.calls.length]).toEqual([false, "Outer", 1]);
    await mouse.move(AWAY);
  });

  it.each(["leaving", "destruction"])("gives the titles back when %s ends the wait", async (end) => {
    // A minute outlasts the test, so the tooltip is still waiting to open when the wait is ended.
    const { tooltip, field, title } = setUp({ openDelay: 60_000 });
    await mouse.move(field);
    expect(title()).toBe("");
    if (end === "destruction") tooltip.destroy();
    await mouse.move(AWAY);
    expect([title(), TooltipBase.sOpenTimeout]).toEqual(["Outer", undefined]);
  });

  it("stays hidden when it is given a text while closed", () => {
    const { tooltip, owner } = setUp();
    tooltip.openPopup(owner);
    tooltip.closePopup();
    tooltip.setText("Later");
    flush();
    expect(tooltip.getDomRef()).not.toBeVisible();
    tooltip.openPopup(owner);
    expect(tooltip.getDomRef()).toBeVisible();
  });

  it("gives an ancestor's title back after the mouse has gone straight to another owner", async () => {
    const { field, outer, isOpen, title } = setUp();
    const tooltip = new TooltipBase({ text: "Other", openDelay: 400, closeDuration: 0 });
    const other = new Box({ text: "Other owner", tooltip });
    outer.insertContent(other, 0);
    flush();
    // The title was set on the DOM element alone, where a new rendering can drop it, so it is set
    // again after the flush.
    outer.$().attr("title", "Outer");
    await mouse.move(field);
    await expect.poll(isOpen).toBe(true);
    await mouse.move(other);
    await expect.poll(() => [isOpen(), tooltip.oPopup?.isOpen(), title()]).toEqual([false, true, ""]);
    await mouse.move(AWAY);
    await expect.poll(title).toBe("Outer");
  });

  it("opens on Ctrl+I, and closes on Escape, when the focus leaves and when it is taken from its owner", async () => {
    const { owner, field, outer, closed, isOpen } = setUp();
    const onqelescape = vi.fn();
    outer.addDelegate({ onqelescape });

    // Taking the tooltip from its owner comes last, since nothing could be opened afterwards. The
    // first Escape closes the tooltip and does not reach the outer box, but the second does: three
    // closings, one call of the delegate.
    for (const close of [() => keys("{Escape}{Escape}"), () => field.$()[0].blur(), () => owner.setTooltip(null)]) {
      field.focus();
      await keys("{Control>}i{/Control}");
      expect(isOpen()).toBe(true);
      await Promise.resolve(close());
      await expect.poll(isOpen).toBe(false);
    }
    expect([closed.mock.calls.length, onqelescape.mock.calls.length]).toEqual([3, 1]);
  });
});
