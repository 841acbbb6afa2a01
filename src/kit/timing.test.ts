/*
 * Checks the time-dependent helpers against a simulated clock, which moves only when a test
 * advances it, so a minute of idling costs nothing. Each test gets fresh fake timers, but the
 * measurement and activity objects are shared by the whole file, so the tests put them into a
 * known state themselves.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { act } from "./act";
import { measure } from "./measure";
import { syncPoint } from "./syncPoint";
import { clearDelayedCall, clearIntervalCall, delayedCall, intervalCall } from "./timers";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it("looks a delayed method up when the timer fires", () => {
  const scheduled = vi.fn();
  const target = { run: scheduled };
  delayedCall(0, target, "run", [1, 2]);
  // This call is cancelled at once; otherwise the method would run twice.
  clearDelayedCall(delayedCall(0, target, "run"));
  target.run = vi.fn();
  vi.runAllTimers();
  expect(scheduled).not.toHaveBeenCalled();
  expect(target.run).toHaveBeenCalledExactlyOnceWith(1, 2);
  expect(target.run.mock.contexts[0]).toBe(target);
});

it("keeps the repeated method that it found at the first firing", () => {
  const first = vi.fn();
  const target = { run: first };
  const id = intervalCall(10, target, "run");
  vi.advanceTimersByTime(10);
  target.run = vi.fn();
  vi.advanceTimersByTime(10);
  // Firings at 10 and 20 ms have happened by now; the one due at 30 ms must not.
  clearIntervalCall(id);
  vi.advanceTimersByTime(10);
  expect(first).toHaveBeenCalledTimes(2);
});

it("counts pauses towards a measurement's time but not its duration", () => {
  measure.start("ignored");
  measure.setActive(true);
  // The steps fall at 0, 10, 20, 30 and 40 ms. Time runs from 0 to 30, duration leaves out the
  // pause from 10 to 20, and the second end changes nothing.
  for (const step of ["start", "pause", "resume", "end", "end"] as const) {
    measure[step]("render");
    vi.advanceTimersByTime(10);
  }
  expect(measure.getAllMeasurements()).toMatchObject([{ id: "render", time: 30, duration: 20 }]);
  measure.setActive(false);
  measure.clear();
});

it("announces activity once after each idle time", () => {
  const onActivate = vi.fn();
  // Makes the page active before the listener is attached, so that only the later pointer event
  // can call it.
  act.refresh();
  act.attachActivate(onActivate);
  vi.advanceTimersByTime(60_000);
  expect(act.isActive()).toBe(false);
  document.body.dispatchEvent(new Event("pointermove"));
  expect(act.isActive()).toBe(true);
  act.refresh();

  act.detachActivate(onActivate);
  vi.advanceTimersByTime(60_000);
  act.refresh();
  expect(onActivate).toHaveBeenCalledOnce();
});

it("reaches a sync point once, when its last task has finished", () => {
  const reached = vi.fn();
  const tasks = syncPoint("boot", reached);
  const guard = tasks.startTask("guard");
  const preload = tasks.startTask("preload");
  tasks.finishTask(preload, false);
  // Finishing a task again is ignored, so the failure count stays at 1.
  tasks.finishTask(preload, false);
  expect(reached).not.toHaveBeenCalled();
  tasks.finishTask(guard);
  // The late task empties the list of open tasks a second time, which must not repeat the
  // callback.
  tasks.finishTask(tasks.startTask("late"));
  expect(reached).toHaveBeenCalledExactlyOnceWith(0, 1);
});
