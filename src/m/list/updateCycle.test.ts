/*
 * Follows a bound list through its update cycle: the start event, the change of the rows, their
 * rendering and the finish event, with the busy state while a service is asked. Timers are faked,
 * so rendering and delayed work happen when a test asks for them, and the states in between can be
 * checked. Recorded events end in the number of rows and the total of the binding, so "0/3" means
 * no rows yet out of three entries. The second group answers or aborts its requests by hand.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { flush, render } from "../../../test/support/stage";
import JSONModel from "../../model/json/JSONModel";
import Sorter from "../../model/Sorter";
import type ListItemBase from "./items/ListItemBase";
import StandardListItem from "./items/StandardListItem";
import List from "./List";
import { bindingOf, boundList, modelOf, recordUpdates, shownRows } from "./fixtures/lists";
import { type SlowBinding, slowModelOf } from "./fixtures/slowModel";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * Brings an update to its end. Rendering comes first, because the finish is reported by a short
 * timer after it, and the 5 ms let that timer run.
 */
function settle(): void {
  flush();
  vi.advanceTimersByTime(5);
}

describe("an update", () => {
  it("starts before the items change, and finishes once they are rendered", () => {
    const list = render(boundList(undefined));
    const events = recordUpdates(list);
    list.setModel(modelOf(3));
    // Falls into the same cycle as the new model, since nothing has been rendered in between. That
    // is why a single start is recorded.
    bindingOf(list).sort(new Sorter("index", true));
    expect(events).toEqual(["updateStarted Change 0/3"]);

    settle();
    expect(shownRows(list)).toEqual(["E2", "E1", "E0"]);
    list.setModel(modelOf(2));
    settle();
    // The second start reads 3/2 because the three old rows are still there when the new total of
    // 2 is already known.
    expect(events.slice(1)).toEqual([
      "updateFinished Change 3/3",
      "updateStarted Change 3/2",
      "updateFinished Change 2/2",
    ]);
  });

  it("finishes also when an empty list stays empty", () => {
    const list = render(boundList(modelOf(0)));
    // Ends the first update before the recorder is attached, so that the record holds the
    // filtering alone.
    settle();
    const events = recordUpdates(list);
    bindingOf(list).filter([]);
    settle();
    expect(events).toEqual(["updateStarted Filter 0/0", "updateFinished Filter 0/0"]);
  });

  it("writes only new rows if the binding keeps the others, and shows what any other list does", () => {
    const dataOf = (titles: string) => Array.from(titles, (title) => ({ title }));
    const model = new JSONModel(dataOf("abcd"));
    const template = new StandardListItem({ title: "{title}" });
    let spoilt: ListItemBase;
    const keepsChild = (row: ListItemBase) => row !== spoilt;
    // Both lists share the model and the template. The plain one serves as the reference for the
    // text, the other one may keep rows.
    const [plain, list] = [{}, { keepsChild }].map((settings) =>
      render(new List({ items: { path: "/", template, ...settings } }).setModel(model)),
    );
    const events = recordUpdates(list);
    const countsOfNew = ["abcd", "bcd", "bxcde", "bxcd", "dcb", "", "ab", "yab"].map((titles) => {
      const before = new Set(list.$().find("li"));
      // At this point the rows are still b, x, c, d, e, so the spoilt one is x. The binding
      // refuses to keep it, and it is written anew although its title is unchanged.
      if (titles === "bxcd") spoilt = list.getItems()[1];
      model.setData(dataOf(titles));
      settle();
      expect(list.$().text(), titles).toBe(plain.$().text());
      return list
        .$()
        .find("li")
        .filter((_, node) => !before.has(node)).length;
    });
    // From bcd to bxcde, x and e are new, which makes 2. For the empty data, the 1 is the row with
    // the no-data text. From ab to yab, only y is written.
    expect(countsOfNew).toEqual([0, 0, 2, 1, 3, 1, 2, 1]);
    expect(events.at(-1)).toBe("updateFinished Change 3/3");
  });

  it("puts a header before each group, titled with its text or key", () => {
    const list = boundList(new JSONModel([{ title: "a" }, { title: "b" }]));
    // The text in braces must appear literally in the header and not be taken for a binding. The
    // second group has no text, so its key 2 becomes the title.
    const group = (title: unknown) => (title === "a" ? { key: 1, text: "{first}" } : { key: 2 });
    bindingOf(list).sort(new Sorter("title", false, (context) => group(context.getProperty("title"))));
    expect(shownRows(render(list))).toEqual(["{first}", "a", "2", "b"]);
  });
});

describe("while a service is asked", () => {
  function waitingList(settings = {}) {
    const list = render(boundList(undefined, settings));
    const events = recordUpdates(list);
    // The model is set after the recorder is attached, so the start of the first request is
    // recorded too.
    return { list, events, binding: bindingOf<SlowBinding>(list.setModel(slowModelOf(2))) };
  }

  it("the list is busy, for one cycle however often it is refreshed", () => {
    const { list, events, binding } = waitingList();
    // A second request while the first is pending must not start another cycle. The record below
    // has one start and one finish.
    binding.refresh();
    // The list counts as busy at once, but the indicator comes with a delay. Until then the
    // no-data text stays, and later it gives way.
    expect([list.getBusy(), list.$("nodata-text").text()]).toEqual([true, "No data"]);
    vi.advanceTimersByTime(1000);
    expect(list.$("nodata-text").text()).toBe("");
    expect(list.getDomRef("listUl")).toHaveClass("qelUiLocalBusy");

    binding.answer();
    settle();
    expect(events).toEqual(["updateStarted Refresh 0/2", "updateFinished Refresh 2/2"]);
    expect([list.getBusy(), shownRows(list)]).toEqual([false, ["E0", "E1"]]);
  });

  it.each(["before", "after"])("the indicator doesn't cover rows that the user has entered %s the request", (when) => {
    const { list, binding } = waitingList();
    binding.answer();
    settle();
    // Either order counts: focus that is there when the request starts, or focus that arrives
    // before the delay has run out. In the first case the list is also rendered again meanwhile.
    if (when === "before") list.getItems()[0].focus();
    binding.refresh();
    if (when === "after") list.getItems()[0].focus();
    else list.invalidate();
    settle();
    vi.advanceTimersByTime(1000);
    expect(list.getDomRef("listUl")).not.toHaveClass("qelUiLocalBusy");
  });

  it.each([{}, { growing: true }])("the rows take a press from the moment they are there (%o)", (settings) => {
    const { list, binding } = waitingList(settings);
    vi.advanceTimersByTime(1000);
    binding.answer();
    // Renders without advancing the timers, so the cycle is not finished yet. The indicator was up
    // before the answer, and it must no longer keep events from the new rows.
    flush();
    const row = list.getItems()[0].getDomRef()!;
    const pressed = vi.fn();
    row.addEventListener("mousedown", pressed);
    row.dispatchEvent(new MouseEvent("mousedown", { bubbles: true }));
    expect(pressed).toHaveBeenCalled();
  });

  it("an aborted request ends the cycle, unless another takes its place", () => {
    const { list, events, binding } = waitingList();
    binding.abort();
    // Follows the abort at once, so the cycle goes on with the new request: still busy, and still
    // just the start event.
    binding.refresh();
    vi.advanceTimersByTime(1000);
    expect([list.getBusy(), events.length]).toEqual([true, 1]);

    binding.abort();
    settle();
    // No rows arrived, but the total is still 2, so the finish reads 0/2.
    expect(events.at(-1)).toBe("updateFinished Refresh 0/2");
    expect([list.getBusy(), shownRows(list)]).toEqual([false, ["No data"]]);
  });

  it("the application's own busy state is left alone, and the list's can be switched off", () => {
    const own = waitingList({ busy: true });
    own.binding.answer();
    settle();
    // The application set this state itself, so the end of the request must not reset it.
    expect(own.list.getBusy()).toBe(true);
    expect(waitingList().list.setEnableBusyIndicator(false).getBusy()).toBe(false);
  });
});
