/*
 * Checks the delayed rendering of one area of a control, using fake timers so that a scheduled
 * rendering runs only when the test says so.
 */
import { beforeEach, expect, it, vi } from "vitest";
import { owned, render } from "../../../test/support/stage";
import Text from "../../m/text/Text";
import { ContentRenderer } from "./contentRenderer";

beforeEach(() => void vi.useFakeTimers());

it("renders the latest children once for all calls of a turn", () => {
  const [owner, done] = [render(new Text({ text: "old" })), vi.fn()];
  const renderer = owned(new ContentRenderer(owner, owner.getId(), "dependents", done));
  renderer.render();
  renderer.render();
  // The children arrive after both calls to `render` and still appear, since the aggregation is
  // read when the timer fires.
  owner.addDependent(new Text({ text: "a" })).addDependent(new Text({ text: "b" }));
  vi.runOnlyPendingTimers();
  expect([owner.$().text(), done.mock.calls]).toEqual(["ab", [[true]]]);

  owner.removeAllDependents().forEach(owned);
  renderer.render();
  vi.runOnlyPendingTimers();
  expect(owner.$().html()).toBe("");
});

it("reports a missing container, and does nothing once destroyed", () => {
  const [write, done] = [vi.fn(), vi.fn()];
  const renderer = new ContentRenderer(owned(new Text()), "nowhere", write, done);
  renderer.render();
  vi.runOnlyPendingTimers();
  // This rendering is still pending when `destroy` cancels it, and the call after that schedules
  // nothing, so `done` keeps its single `false`.
  renderer.render();
  renderer.destroy();
  renderer.render();
  vi.runOnlyPendingTimers();
  expect([write.mock.calls, done.mock.calls]).toEqual([[], [[false]]]);
});
