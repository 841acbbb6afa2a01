/*
 * Exercises lists that show one page of their bound entries and append more on request, whether
 * through the trigger, by scrolling or by a direct call to the growing delegate. A test builds a
 * list, asks for a page, lets events and rendering catch up by a flush, a poll or an awaited
 * event, and then compares rows, trigger text and growing info. Node identity is compared where a
 * row must survive an update. Two tests boot a frame of their own and take their classes from its
 * `load`, because device and compatibility version are set at boot.
 */
import { describe, expect, it, vi } from "vitest";
import { next } from "../../../../test/support/events";
import { bootFrame } from "../../../../test/support/frame";
import { boxOf, click, keys } from "../../../../test/support/input";
import { flush, logged, owned, render } from "../../../../test/support/stage";
import type { SettingsOf } from "../../../base/classes";
import type Context from "../../../model/Context";
import Filter from "../../../model/Filter";
import JSONModel from "../../../model/json/JSONModel";
import { openShop } from "../../../model/odata/v2/fixtures/shop";
import Sorter from "../../../model/Sorter";
import XMLModel from "../../../model/xml/XMLModel";
import Page from "../../page/Page";
import Popover from "../../popover/Popover";
import { bindingOf, boundList, entries, modelOf, recordUpdates, shownRows } from "../fixtures/lists";
import { type SlowBinding, slowModelOf } from "../fixtures/slowModel";
import StandardListItem from "../items/StandardListItem";
import List from "../List";
import GrowingList from "./GrowingList";

/**
 * The given settings are spread last, so a test can override the page size of two.
 */
const growingList = (model?: JSONModel, settings: SettingsOf<"qel.m.List"> = {}) =>
  render(boundList(model, { growing: true, growingThreshold: 2, ...settings }));

function xmlModelOf(markup: string): XMLModel {
  const model = new XMLModel();
  model.setXML(markup);
  return model;
}

/**
 * Looks the element up anew at each call, since a rendering may replace the trigger or leave it
 * out.
 */
const triggerOf = (list: List) => list.getDomRef("trigger");
const infoOf = (list: List) => list.$("trigger-itemInfo").text();
/**
 * Asks the delegate directly, with no click or focus involved. A list without a delegate is left
 * alone.
 */
const nextPage = (list: List) => list._oGrowingDelegate?.requestNewPage();
/**
 * Resolves in a later task, after the microtasks that are already queued.
 */
const nextTask = () => new Promise((resolve) => setTimeout(resolve));

describe("a growing list", () => {
  it("begins with one page when its model and its items come before the paging", () => {
    const items = { path: "/", template: owned(new StandardListItem()) };
    // Nothing is rendered here, so the page limit must already hold for the items that the
    // constructor makes. Without it there would be three.
    const list = owned(new List({ models: new JSONModel([1, 2, 3]), items, growing: true, growingThreshold: 2 }));
    expect(list.getItems()).toHaveLength(2);
  });

  it("appends a page for each click, Enter or Space, without rendering again, until the trigger goes", async () => {
    // The rows have buttons with tooltips.
    const itemPress = vi.fn();
    const list = growingList(modelOf(9), { mode: "Delete", itemPress });
    const firstRow = list.getItems()[0].getDomRef();
    // Waits before recording starts, so that the rest of the first update does not mix with the
    // four events of the click.
    await nextTask();
    const events = recordUpdates(list);

    await click(triggerOf(list));
    await expect.poll(() => events).toHaveLength(4);
    // Started events carry the count before the page is added, finished events the count after it:
    // 2, then 2 + 2 = 4.
    expect(events).toEqual([
      "updateStarted Growing 2/9",
      "growingStarted 2/9",
      "growingFinished 4/9",
      "updateFinished Growing 4/9",
    ]);
    // The keys go to whatever has the focus. Nothing focuses the trigger again after the click, so
    // it must keep the focus while each page is appended: 4 + 2 = 6, then 6 + 2 = 8.
    for (const [key, info] of [
      ["{Enter}", "[ 6 / 9 ]"],
      [" ", "[ 8 / 9 ]"],
    ]) {
      await keys(key);
      await nextTask();
      expect(infoOf(list)).toBe(info);
    }
    // Pressing the trigger must not count as pressing an item of the list.
    expect(itemPress).not.toHaveBeenCalled();

    // Eight of nine entries are shown, so this last page adds a single row and leaves nothing to
    // offer.
    nextPage(list);
    flush();
    expect(triggerOf(list)).not.toBeVisible();
    expect(shownRows(list)).toEqual(entries(9).map(({ title }) => title));
    // The same node as at the start proves that five pages came about by appending alone.
    expect(list.getItems()[0].getDomRef()).toBe(firstRow);
  });

  it("keeps its pages when the data change, and returns to one page when sorted", () => {
    const model = modelOf(6);
    const list = growingList(model);
    nextPage(list);
    // This is the node of E2, which moves from index 2 to index 1 below and must be moved along,
    // not made anew.
    const kept = list.getItems()[2].getDomRef();
    // A row that is no item, as a table's pop-ins are.
    list.getItems()[0].$().after("<li>pop-in</li>");

    // The gap in the pattern drops E1, and a new entry goes in after E2. The total stays at six
    // and the list keeps its four rows: E0, E2, new, E3.
    const [e0, , e2, e3, ...rest] = entries(6);
    model.setData([e0, e2, { title: "new", index: 9 }, e3, ...rest]);
    expect(shownRows(list)).toEqual(["E0", "pop-in", "E2", "new", "E3"]);
    expect(list.getItems()[1].getDomRef()).toBe(kept);
    expect(list.getItems()[1].getBindingContextPath()).toBe("/1");

    // Sorting gives up the second page, so four rows become two.
    bindingOf(list).sort(new Sorter("title", true));
    expect(list.getGrowingInfo()).toEqual({ actual: 2, total: 6 });
  });

  it.each([
    ["JSON", new JSONModel({ list: { e: [{ open: "yes" }, { open: "yes" }, { open: "yes" }] } })],
    ["XML", xmlModelOf(`<list>${"<e><open>yes</open></e>".repeat(3)}</list>`)],
  ])("offers more as long as entries beyond its page pass the filter, over %s", (_, model) => {
    const items = { path: "/list/e", filters: new Filter("open", "EQ", "yes"), template: new StandardListItem() };
    const list = render(new List({ growing: true, growingThreshold: 2, items }).setModel(model));
    // Only the third entry changes, which lies beyond the page of two. With "no" just two entries
    // pass and nothing is left to offer; with "yes" a third passes again. The trigger must follow
    // although the shown rows stay the same.
    const offers = ["no", "yes"].map((open) => {
      model.setProperty("/list/e/2/open", open);
      // A missing trigger would give undefined here, not the expected false, so the element has to
      // stay in the page while hidden.
      return triggerOf(list)?.checkVisibility();
    });
    expect(offers).toEqual([false, true]);
  });

  it("continues groups across pages, and drops the headers with the grouping", () => {
    const list = growingList(modelOf(6));
    // Entries 0 to 2 fall into "lo" and the others into "hi", so the first page ends in the middle
    // of a group. The second page adds E2 without repeating "lo", then "hi" before E3.
    bindingOf(list).sort(
      new Sorter("index", false, (context) => (Number(context.getProperty("index")) < 3 ? "lo" : "hi")),
    );
    flush();
    const root = list.getDomRef();
    nextPage(list);
    flush();
    expect(shownRows(list)).toEqual(["lo", "E0", "E1", "E2", "hi", "E3"]);
    expect(list.getDomRef()).toBe(root);

    // This sorter has no group function, so the headers go, and the list returns to its first
    // page.
    bindingOf(list).sort(new Sorter("index"));
    expect(shownRows(list)).toEqual(["E0", "E1"]);
  });

  it("shows the right entries in groups when a new one shifts them in the data", () => {
    const model = new JSONModel([{ title: "a" }]);
    const list = growingList(model);
    bindingOf(list).sort(new Sorter("title", false, () => "all"));
    // The new entry takes path /0 and pushes "a" to /1, while sorting puts "a" first. A row that
    // was matched by its old path alone would show "z" in the place of "a".
    model.setData([{ title: "z" }, { title: "a" }]);
    flush();
    expect(shownRows(list)).toEqual(["all", "a", "z"]);
  });

  it("always shows the current trigger text, and no trigger once growing is off", () => {
    const list = growingList(modelOf(3), { mode: "MultiSelect" });
    // Braces and angle brackets must come out literally, neither read as a binding nor as markup.
    list.setGrowingTriggerText("{<Next>}").invalidate();
    flush();
    expect(triggerOf(list)?.textContent).toBe("{<Next>}[ 2 / 3 ]");
    expect(list.$("trigger").find(".qelMCb")).toHaveLength(0);
    expect(list.setGrowingTriggerText("").$("trigger").find("h1").text()).toBe("More");
    // The elements are evaluated from left to right, so growing is already off when the growing
    // info is read.
    expect([list.setGrowing(false).getDomRef("triggerList"), list.getGrowingInfo()]).toEqual([null, null]);
  });

  it("waits for a service with a busy sign, and can ask again after an aborted request", async () => {
    const list = growingList(slowModelOf(5));
    const binding = bindingOf<SlowBinding>(list);
    const isBusy = () => list.$("trigger-busyIndicator").css("visibility") === "visible";
    // The slow model holds its data back until `answer` is called, which lets the test look at the
    // list in between.
    binding.answer();
    await expect.poll(() => [list.getBusy(), infoOf(list)]).toEqual([false, "[ 2 / 5 ]"]);

    nextPage(list);
    expect(isBusy()).toBe(true);
    binding.abort();
    await expect.poll(isBusy).toBe(false);

    const events = recordUpdates(list);
    nextPage(list);
    // The second request comes while the first is still pending and must be ignored: the events
    // show one start, and the count goes from 2 to 4, not to 6.
    nextPage(list);
    binding.answer();
    // Checked right after the answer, before `updateFinished`, which follows later.
    expect(events).toEqual(["updateStarted Growing 2/5", "growingStarted 2/5", "growingFinished 4/5"]);
  });

  it("loads by scrolling in a page, and gets its trigger back when there is nothing to scroll", async () => {
    const list = boundList(modelOf(40), { growing: true, growingThreshold: 10, growingScrollToLoad: true });
    render(new Page({ content: [list] }), "position: relative; height: 300px");
    list.getItems()[9].getDomRef()?.scrollIntoView();
    await expect.poll(() => list.getItems().length).toBe(20);
    await expect.poll(() => list.getDomRef("triggerList")).not.toBeVisible();

    // Filtering with no conditions makes the list start over with the new page size. Two rows
    // leave nothing to scroll in 300px, so only the trigger can load more.
    bindingOf(list.setGrowingThreshold(2)).filter([]);
    await expect.poll(() => triggerOf(list)).toBeVisible();
  });

  it("scrolls its loading row into view only when a finger has reached the end", async () => {
    const { core, load } = await bootFrame({ device: "phone", config: { libs: "qel.m" } });
    const template = new (load("qel/m/StandardListItem"))({ title: "{title}" });
    const settings = { growing: true, growingScrollToLoad: true, items: { path: "/", template } };
    const list = new (load("qel/m/List"))(settings).setModel(new (load("qel/ui/model/json/JSONModel"))(entries(60)));
    const box = new (load("qel/m/ScrollContainer"))({ height: "300px", vertical: true, content: [list] });
    box.placeAt("content");
    core.applyChanges();
    // Waits until the loading row is hidden, so that the scroll height below is measured without
    // it.
    await expect.poll(() => list.$("triggerList").css("display")).toBe("none");

    const scroller = box.getDomRef()!;
    const overhangs: number[] = [];
    list.attachGrowingStarted(() => {
      const { bottom, height } = boxOf(list.getDomRef("triggerList"));
      // Measures how far the bottom of the loading row is from the bottom of the scroller. A row
      // without height gives NaN, which fails the comparison with 0 instead of passing by chance.
      overhangs.push(height > 0 ? Math.abs(bottom - scroller.getBoundingClientRect().bottom) : NaN);
    });
    scroller.scrollTop = scroller.scrollHeight;
    await expect.poll(() => list.getItems().length).toBe(40);
    expect(overhangs).toEqual([expect.closeTo(0, 0)]);
    await expect.poll(() => list.$("triggerList").css("display")).toBe("none");

    // Stops 20 pixels short of the end, near enough to load the next page, yet the scroll position
    // must stay as it was.
    const nearEnd = scroller.scrollHeight - scroller.clientHeight - 20;
    scroller.scrollTop = nearEnd;
    await expect.poll(() => list.getItems().length).toBe(60);
    expect(scroller.scrollTop).toBe(nearEnd);
  });

  it("rebuilds once more, from the last data, when its factory changes the entries", () => {
    const model = new JSONModel([{ title: "E" }]);
    const titles: unknown[] = [];
    const factory = (_id: string, context: Context) => {
      titles.push(context.getProperty("title"));
      // Changes the data twice while the rows are still being built. Only the last change may be
      // built, so the factory sees "Y" but never "X", and as "Y" triggers no further change, the
      // rebuilding ends.
      if (context.getProperty("title") === "A") for (const title of ["X", "Y"]) model.setData([{ title }]);
      return new StandardListItem({ title: "{title}" });
    };
    const items = { path: "/", factory, sorter: new Sorter("title", false, true) };
    const list = render(new List({ growing: true, items }).setModel(model));
    model.setData([{ title: "A" }, { title: "B" }]);
    flush();
    // The first "Y" is the group header, since the sorter groups by title, and the second is the
    // row.
    expect([shownRows(list), list.getGrowingInfo()]).toEqual([["Y", "Y"], { actual: 1, total: 1 }]);
    expect(titles).not.toContain("X");
  });

  it("keeps its popover open when the focused trigger goes", async () => {
    const list = boundList(modelOf(3), { growing: true, growingThreshold: 2 });
    const popover = owned(new Popover({ content: [list], placement: "Bottom" }));
    // Listens before opening, so that the event cannot be missed.
    const opened = next(popover, "afterOpen");
    popover.openBy(render(new List()));
    await opened;
    triggerOf(list)?.focus();
    await keys(" ");
    // With all three rows shown the trigger is gone, and the focus must pass to the popover's own
    // element instead of falling back to the body.
    expect([shownRows(list).length, document.activeElement]).toEqual([3, popover.getDomRef()]);
  });
});

describe("a list that grows from an OData service", () => {
  async function productList() {
    // Without batching each read goes out as its own GET, which the faults and the check of the
    // URL below rely on.
    const { service, model } = await openShop({ useBatch: false }, { products: 57 });
    const sorter = new Sorter(
      "CategoryID",
      false,
      (context) => `Category ${String(context.getProperty("CategoryID"))}`,
    );
    const template = new StandardListItem({ title: "{Name}" });
    const items = { path: "/Products", sorter, template, templateShareable: false };
    const list = render(new List({ growing: true, items }).setModel(model));
    await next(list, "updateFinished");
    flush();
    return { service, list };
  }

  async function loadPage(list: List): Promise<void> {
    // Listens before asking, as the page could otherwise finish unnoticed.
    const finished = next(list, "updateFinished");
    nextPage(list);
    await finished;
    flush();
  }

  it("appends each page when it arrives, and continues the groups", async () => {
    const { service, list } = await productList();
    // Index 0 is the header of the first group, so index 1 is the first product.
    const firstRow = list.getItems()[1].getDomRef();
    expect([infoOf(list), list.getBusy()]).toEqual(["[ 20 / 57 ]", false]);

    service.fault({ match: "GET Products?", delay: "until released" });
    // Not awaited yet, because the answer is held back until `release` and the test would never
    // get there.
    const loading = loadPage(list);
    await expect.poll(() => service.requests().at(-1)?.url).toContain("skip=20");
    expect([infoOf(list), list.$("trigger-busyIndicator").css("visibility")]).toEqual(["[ 20 / 57 ]", "visible"]);
    service.release();
    await loading;
    expect(infoOf(list)).toBe("[ 40 / 57 ]");

    await loadPage(list);
    const rows = shownRows(list);
    // The 57 products and two headers make 59 rows. The second header at index 30 means 29
    // products in the first category, so the page break after 20 falls inside it and must not
    // repeat its header.
    expect([rows.length, rows[0], rows[30]]).toEqual([59, "Category 1", "Category 2"]);
    expect(list.getItems()[1].getDomRef()).toBe(firstRow);
    expect(triggerOf(list)).not.toBeVisible();
  });

  it("ends its update with the rows that it has when the next page fails, and goes on after a refresh", async () => {
    logged("fatal");
    logged("error");
    const { service, list } = await productList();
    const rows = shownRows(list);
    service.fault({ match: "GET Products?", status: 500 });
    // Returns only once `updateFinished` has come, so a failed page must end its update as well.
    await loadPage(list);
    expect([shownRows(list), list.getBusy()]).toEqual([rows, false]);

    bindingOf(list).refresh(true);
    // The page that failed still counts as asked for, so the refresh brings 40 entries, not 20.
    await expect.poll(() => [infoOf(list), list.getBusy()]).toEqual(["[ 40 / 57 ]", false]);
  });
});

describe("the deprecated GrowingList", () => {
  it("renders nothing from compatibility version 1.16 on", () => {
    const warnings = logged("warning");
    expect(render(new GrowingList("old")).getDomRef()).toBeNull();
    expect(warnings).toEqual([expect.stringContaining("Does not render qel.m.GrowingList#old when")]);
  });

  it("grows by its own properties below that version", async () => {
    const frame = await bootFrame({ config: { compatVersion: "1.14" } });
    const template = new (frame.load("qel/m/StandardListItem"))();
    const list = new (frame.load("qel/m/GrowingList"))({ threshold: 3, triggerText: "Next" });
    list.bindItems("/", template).setModel(new (frame.load("qel/ui/model/json/JSONModel"))(entries(5)));
    list.placeAt("content");
    frame.core.applyChanges();
    expect(triggerOf(list)?.textContent).toBe("Next[ 3 / 5 ]");
  });
});

describe("a list that scrolling can no longer grow offers its trigger", () => {
  // A trigger that is not rendered counts as not offered.
  const offersTrigger = (list: List) => list.getDomRef("trigger")?.checkVisibility() ?? false;

  async function scrollingPage(listCount: number) {
    const settings = { growing: true, growingThreshold: 8, growingScrollToLoad: true };
    const lists = Array.from({ length: listCount }, () => boundList(modelOf(30), settings));
    const page = render(new Page({ content: [...lists] }), "position: relative; height: 200px");
    await next(lists[listCount - 1], "updateFinished");
    // Renders the lists in order, so that the last one is also the last to claim the shared
    // container.
    for (const list of lists) list.rerender();
    return { page, lists };
  }

  it("when its container has grown to hold all rows", async () => {
    const { page, lists } = await scrollingPage(1);
    expect(offersTrigger(lists[0])).toBe(false);
    // Only the container's height changes. No scrolling and no update of the list tells it that
    // its eight rows now fit.
    page.$().parent().css("height", "600px");
    await expect.poll(() => offersTrigger(lists[0])).toBe(true);
  });

  it("when another list has taken over its container", async () => {
    const { lists } = await scrollingPage(2);
    // Rendering the first list again lets it take the container over, so the second must fall back
    // to its trigger. Repeating this must not change the outcome.
    lists[0].rerender();
    lists[0].rerender();
    expect(lists.map(offersTrigger)).toEqual([false, true]);
  });
});
