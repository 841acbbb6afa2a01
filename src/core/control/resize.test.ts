/*
 * Checks the interval trigger with fake timers, and the resize handler with real nodes whose size
 * changes. Where a test calls checkSizes itself, it does not wait for the next poll; where it
 * polls with expect, the handler has to notice the change on its own.
 */
import { expect, it, onTestFinished, vi } from "vitest";
import { flush, owned, render } from "../../../test/support/stage";
import { act } from "../../kit/act";
import { getCore } from "../../kit/core";
import { Box } from "../fixtures/controls";
import IntervalTrigger from "../IntervalTrigger";
import ResizeHandler, { type ResizeEvent } from "../ResizeHandler";

it("ticks at once for a new listener, then at the interval, and only while anyone listens", () => {
  vi.useFakeTimers();
  const trigger = owned(new IntervalTrigger(100));
  const [first, second] = [vi.fn(), vi.fn()];
  trigger.addListener(first);
  vi.advanceTimersByTime(150);
  trigger.addListener(second);
  vi.advanceTimersByTime(199);
  // The first listener is called at 0, 100, 150 and 250 ms, the second at 150 and 250. Adding the
  // second ticks for both and starts the interval again, so the next tick is due at 350, one
  // millisecond after this point.
  expect([first, second].map(({ mock }) => mock.calls.length)).toEqual([4, 2]);

  trigger.removeListener(first);
  trigger.removeListener(second);
  // Reaches 350 ms, when the pending tick finds nobody listening and must not set another timer.
  vi.advanceTimersByTime(1);
  expect(vi.getTimerCount()).toBe(0);
  // The listener destroys the trigger during its very first tick, which must not leave a timer
  // behind.
  trigger.addListener(() => trigger.destroy());
  expect(vi.getTimerCount()).toBe(0);
});

it("reports the size changes of a control until it is destroyed, and of a node while it is in the page", async () => {
  const box = new Box();
  const events: ResizeEvent[] = [];
  // Registered before the control has a node, so its first rendering counts as a change from 0 by
  // 0.
  ResizeHandler.register(box, (event) => events.push(event));
  const node = render(box.setMarkup('<div style="height: 10px"></div>'), "width: 50px").getDomRef()!.parentElement!;
  await expect.poll(() => events).toHaveLength(1);
  expect(events[0]).toMatchObject({ oldSize: { width: 0, height: 0 }, size: { width: 50, height: 10 }, control: box });

  const id = ResizeHandler.register(node, (event) => events.push(event));
  onTestFinished(() => ResizeHandler.deregister(id));
  box.destroy();
  flush();
  node.remove();
  getCore().oResizeHandler?.checkSizes();
  // Neither the destroyed control nor the detached node may add an event to the first one.
  expect(events).toHaveLength(1);
  document.body.append(node);
  await expect.poll(() => events).toHaveLength(2);
  // The height before the removal is still remembered. The node is empty now, so it went from 10
  // to 0, and no control is named because a node was registered.
  expect(events[1]).toMatchObject({ oldSize: { height: 10 }, size: { height: 0 }, control: null });
  expect(getCore().oResizeHandler?.aResizeListeners).toHaveLength(1);
});

it("reports at once that a hidden node is shown again, also while the user is inactive", async () => {
  const node = render(new Box(), "width: 50px; height: 10px").getDomRef()!.parentElement!;
  const widths: number[] = [];
  const id = ResizeHandler.register(node, ({ size }) => widths.push(size.width));
  onTestFinished(() => ResizeHandler.deregister(id));
  vi.spyOn(act, "isActive").mockReturnValue(false);
  node.style.display = "none";
  getCore().oResizeHandler?.checkSizes();
  // No check is called by hand here, and polling rests, so the handler must notice this by other
  // means.
  node.style.display = "";
  await expect.poll(() => widths).toEqual([0, 50]);
});

it("stops polling while the user is inactive", () => {
  const detach = vi.spyOn(getCore(), "detachIntervalTimer");
  vi.spyOn(act, "isActive").mockReturnValue(false);
  ResizeHandler.register(render(new Box()), () => {});
  expect(detach).toHaveBeenCalledOnce();
});
