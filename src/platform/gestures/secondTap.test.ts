/*
 * Checks in a browser which element a press counts for when the page changes between two presses,
 * or before a change can be seen. Each test renders controls, measures the place of one of them,
 * presses that place and compares what the handlers have recorded. The point has to be taken
 * before the change, since later the same lookup gives another node. The first group runs for
 * mouse and finger with faked timers, so that what the page schedules runs only as far as a test
 * moves the clock. Most of the later tests use real time and keep the page busy instead. What is
 * remembered of earlier presses outlives a test, so a hook clears it before each one.
 */
import { beforeEach, describe, expect, it, onTestFinished, vi } from "vitest";
import { commands, userEvent } from "vitest/browser";
import {
  boxOf,
  centreOf,
  click,
  doubleClick,
  doubleTap,
  keepBusy,
  keys,
  nodeOf,
  tap,
} from "../../../test/support/input";
import { next } from "../../../test/support/events";
import type { Point } from "../../../test/support/commands";
import { flush, owned, render, showMarkup } from "../../../test/support/stage";
import type { SettingsOf } from "../../base/classes";
import type Control from "../../core/Control";
import type CoreElement from "../../core/Element";
import Icon from "../../core/icon/Icon";
import Item from "../../core/items/Item";
import Form from "../../layout/form/Form";
import FormContainer from "../../layout/form/FormContainer";
import FormElement from "../../layout/form/FormElement";
import ResponsiveLayout from "../../layout/form/responsive/ResponsiveLayout";
import ActionSheet from "../../m/actionSheet/ActionSheet";
import Button from "../../m/button/Button";
import CheckBox from "../../m/checkbox/CheckBox";
import Dialog from "../../m/dialog/Dialog";
import ComboBox from "../../m/comboBox/ComboBox";
import HBox from "../../m/flexBox/HBox";
import VBox from "../../m/flexBox/VBox";
import IconTabBar from "../../m/iconTabBar/IconTabBar";
import IconTabFilter from "../../m/iconTabBar/IconTabFilter";
import Input from "../../m/input/Input";
import CustomListItem from "../../m/list/items/CustomListItem";
import StandardListItem from "../../m/list/items/StandardListItem";
import List from "../../m/list/List";
import MessageToast from "../../m/messageToast/MessageToast";
import App from "../../m/navigation/App";
import Page from "../../m/page/Page";
import Popover from "../../m/popover/Popover";
import Slider from "../../m/slider/Slider";
import Column from "../../m/table/Column";
import ColumnListItem from "../../m/table/ColumnListItem";
import Table from "../../m/table/Table";
import Text from "../../m/text/Text";
import JSONModel from "../../model/json/JSONModel";
import { forgetFirstTap, forgetFormerView, leaveSecondTapOut, noteFormerView } from "./secondTap";

interface Entry {
  name: string;
  count: number;
}

/**
 * Three empty records that differ by nothing but their paths. A button can so keep its text while
 * it comes to stand for another record.
 */
const steps = new JSONModel([{}, {}, {}]);
/**
 * The tests share these entries, so whatever raises a count has to work on a clone. All counts
 * start at 0, so that a count above 0 tells which entry was pressed.
 */
const ENTRIES: Entry[] = ["Ale", "Beer", "Cider"].map((name) => ({ name, count: 0 }));

/** A bound list whose rows have one button. Each press answers with fresh copies, as a service does. */
function showList(change: (entries: Entry[], index: number) => void) {
  const model = new JSONModel({ entries: structuredClone(ENTRIES) });
  const press = (event: { getSource(): Button }) => {
    // The row is the last part of the context's path: "/entries/2" splits into "", "entries" and
    // "2", which gives 2.
    const index = Number(event.getSource().getBindingContext()!.getPath().split("/").at(-1));
    const entries = structuredClone(model.getProperty("/entries") as Entry[]);
    change(entries, index);
    model.setData({ entries });
  };
  const template = new CustomListItem({ content: new Button({ text: "{name}", press }) });
  const list = render(new List({ items: { path: "/entries", template } }).setModel(model));
  return {
    // Looks the button up at each call, so after a change `button(0)` is whatever row is first by
    // then. A test that wants the former place has to keep its point.
    button: (row: number) => list.$().find("button")[row],
    read: () => model.getProperty("/entries") as Entry[],
    refresh: () => model.setData({ entries: ENTRIES.map(({ name }) => ({ name, count: 1 })) }),
  };
}

// With a fake clock, nobody ever sees what the last press of the test before has done.
beforeEach(() => {
  forgetFirstTap();
  forgetFormerView();
});

// `press` makes a single press and `twice` a double one. `device` also names the command that
// moves the pointer step by step, so it has to be one of these two words.
describe.each([
  { device: "mouse", press: click, twice: doubleClick },
  { device: "finger", press: tap, twice: doubleTap },
] as const)("the second tap of a $device", ({ device, press, twice }) => {
  beforeEach(async () => {
    // Only these three are faked. Event times and `performance.now` go on in real time, so moving
    // the clock runs what the page has scheduled but makes no press any older.
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "requestAnimationFrame"] });
    if (device === "mouse") return;
    await commands.emulateTouch(true);
    // Runs even if the test fails, since the tests after it may need the mouse.
    onTestFinished(() => commands.emulateTouch(false));
  });

  // The first tap removes Ale, and Beer moves up to the same point. If the second tap counted
  // there, only Cider would be left.
  it("does not reach the row that has moved up, but a later tap does", async () => {
    const { button, read } = showList((entries, index) => void entries.splice(index, 1));
    await twice(button(0));
    expect(read().map(({ name }) => name)).toEqual(["Beer", "Cider"]);
    await press(button(0));
    expect(read().map(({ name }) => name)).toEqual(["Cider"]);
  });

  it("is none on another row, which counts although no timer has drawn the list again", async () => {
    const { button, read, refresh } = showList((entries, index) => void entries.splice(index, 1));
    const refreshing = render(new Button({ text: "Refresh", press: refresh }));
    // Taken from the last row to the first, since deleting a row moves only those below it. Once
    // Cider has gone from row 2, the points of rows 1 and 0 are still right.
    const points = [2, 1, 0].map((row) => centreOf(button(row)));
    await press(refreshing);
    for (const point of points) await commands.press(device, point);
    expect(read()).toEqual([]);
  });

  it("is none on the next of several rows that are deleted before any of that is drawn", async () => {
    const model = new JSONModel(ENTRIES);
    const items = { path: "/", template: new StandardListItem({ title: "{name}" }) };
    const list = render(new List({ mode: "Delete", items }).setModel(model));
    list.attachDelete((event) => {
      const gone = event.getParameter("listItem").getBindingContext()!.getObject();
      // Compares by identity. That works here because the filtered array keeps the same objects,
      // where `showList` would have made copies.
      model.setData((model.getData() as Entry[]).filter((entry) => entry !== gone));
    });
    // All three points are measured before the first deletion. The second press has to delete Beer
    // at Beer's former place, even if Cider's row should be drawn there by then.
    const points = list.getItems().map((item) => centreOf(item.getDeleteControl()));
    for (const [row, point] of points.entries()) {
      await (row === 0 ? press(point) : commands.press(device, point));
      // Runs the timers that are due at once and leaves those that wait longer, such as the faked
      // animation frame.
      await vi.advanceTimersByTimeAsync(0);
    }
    expect(model.getData()).toEqual([]);
  });

  it("is none elsewhere: what the first one has just brought there gets the next press at once", async () => {
    // Pressing Ale gives New, Ale, Beer, Cider. Cider is in row 3 then, where the list of three
    // had no row.
    const { button, read } = showList((entries, index) => {
      entries[index].count++;
      entries.unshift({ name: "New", count: 0 });
    });
    await press(button(0));
    // A faked animation frame comes within 16 milliseconds, so 20 are enough for one. `findSeen`
    // gives nothing for a known button that has moved to an empty place, so the change must not be
    // an unseen one any more.
    await vi.advanceTimersByTimeAsync(20);
    await commands.press(device, centreOf(button(3)));
    expect(read().find(({ name }) => name === "Cider")?.count).toBe(1);
  });

  it("counts in a row that shows a changed copy of its entry", async () => {
    const { button, read } = showList((entries, index) => {
      entries[index].count++;
    });
    await twice(button(1));
    // The first tap raises Beer's count from 0 to 1 and puts a copy in its place, and the second
    // makes that 2. The copy is neither the same object nor equal to the former one, and its row
    // has to pass for the same nevertheless.
    expect(read().map(({ count }) => count)).toEqual([0, 2, 0]);
  });

  it("counts on a slider's handle that the first one has brought there", async () => {
    const slider = render(new Slider({ width: "300px" }));
    const { x, y } = centreOf(slider);
    // A press on the middle sets 50 and brings the handle there, so the next press goes down on
    // something that was elsewhere before.
    await press({ x, y });
    expect(slider.getValue()).toBe(50);
    await commands[device]("down", { x, y });
    await commands[device]("move", { x: x + 60, y });
    await commands[device]("up", { x: x + 60, y });
    // The drag goes 60 of the slider's 300 pixels, about a fifth, so 50 should become roughly 70.
    // The lower bound leaves room for the exact length of the track.
    expect(slider.getValue()).toBeGreaterThan(60);
  });

  // The number after the name says how many of three quick presses at one point count. With 3,
  // each new button is taken for the one before it; with 1, only the first press does anything.
  // The last number is how many equal buttons stand in the box, where a new one cannot be matched
  // to a former one by its looks.
  it.each<[string, number, (step: number) => Partial<SettingsOf<"qel.m.Button">>, number?]>([
    ["that looks like the first, as a wizard has at each step", 3, () => ({ text: "Next" })],
    ["with another text", 1, (step) => ({ text: `Step ${step}` })],
    [
      "for another record",
      1,
      (step) => ({ text: "Next", bindingContexts: { undefined: steps.getContext(`/${step}`) } }),
    ],
    ["that is one of several alike", 1, () => ({ text: "Next" }), 2],
  ])("reaches a new button %s: %i", async (_what, count, settings, alike = 1) => {
    let step = 0;
    const box = render(new VBox());
    const show = () => {
      box.destroyItems();
      // The step goes up before the buttons are made again, so `settings` already gets the new
      // number: the first press turns "Step 0" into "Step 1".
      const create = () => new Button({ ...settings(step), press: () => (step++, show()) });
      for (let index = 0; index < alike; index++) box.addItem(create());
    };
    show();
    flush();
    const point = centreOf(box.getItems()[0]);
    await press(point);
    await commands.press(device, point);
    await commands.press(device, point);
    expect(step).toBe(count);
  });

  it("does not reach another entry's slider in a table, where the slider stands in a row of its own", async () => {
    const model = new JSONModel({ entries: structuredClone(ENTRIES) });
    // Runs when a slider has changed, and flushes at once so that the second tap already meets the
    // new rows. New stands first then, with its slider where Ale's was.
    const insert = () => {
      model.setData({
        entries: [{ name: "New", count: 0 }, ...structuredClone(model.getProperty("/entries") as Entry[])],
      });
      flush();
    };
    const cells = [new Text({ text: "{name}" }), new Slider({ value: "{count}", change: insert })];
    // No screen is 9000 pixels wide, so the slider's column is always moved into a row of its own
    // below the entry.
    const columns = [new Column(), new Column({ demandPopin: true, minScreenWidth: "9000px" })];
    const items = { path: "/entries", template: new ColumnListItem({ cells }) };
    const table = render(new Table({ columns, items }).setModel(model));
    await twice(table.$().find(".qelMSlider")[0]);
    // A second tap that counted would have moved New's slider too, and its count would be above 0.
    const moved = (model.getProperty("/entries") as Entry[]).filter(({ count }) => count > 0);
    expect(moved.map(({ name }) => name)).toEqual(["Ale"]);
  });

  it("presses nothing in a dialog that the first one has opened, and nothing behind one that it has closed", async () => {
    const pressed: string[] = [];
    const note = (event: { getSource(): Button }) => void pressed.push(event.getSource().getText());
    const answer = new Button({ text: "Delete", press: note });
    const dialog = owned(new Dialog({ content: answer, showHeader: false }));
    const opener = new Button({ text: "Delete?", press: note }).attachPress(() => dialog.open());
    // The box is fixed around the middle of the window, where the dialog opens. Opening it puts
    // the answer under the pointer, and closing it puts something of this box there.
    render(
      new VBox({ items: [opener, new Button({ text: "Behind", press: note })] }),
      "position: fixed; inset: 45% 40%",
    );
    await twice(opener);
    await vi.advanceTimersByTimeAsync(400);
    expect(pressed).toEqual(["Delete?"]);

    // Added only now, so that in the first half a press on the answer would be recorded without
    // closing the dialog.
    answer.attachPress(() => dialog.close());
    await vi.advanceTimersByTimeAsync(1000);
    await twice(answer);
    expect(pressed).toEqual(["Delete?", "Delete"]);
  });

  it("presses nothing in a frame that the first one has uncovered, but a later tap does", async () => {
    const box = showMarkup('<iframe style="position: fixed; inset: 0; width: 100%; height: 100%"></iframe>');
    const frame = box.find("iframe")[0] as HTMLIFrameElement;
    const pressed = vi.fn();
    // Events in a frame go to the frame's own window and never reach listeners of the page around
    // it, so the click has to be counted in there.
    frame.contentWindow!.addEventListener("click", pressed);
    const close = new Button({ text: "Close" });
    const dialog = owned(new Dialog({ content: close, showHeader: false })).open();
    close.attachPress(() => dialog.close());
    await vi.advanceTimersByTimeAsync(1000);
    // Kept for the last press, because the button is no longer shown once the dialog has closed.
    const point = centreOf(close);
    await twice(close);
    await vi.advanceTimersByTimeAsync(1000);
    expect([dialog.isOpen(), pressed.mock.calls.length]).toEqual([false, 0]);
    await press(point);
    expect(pressed).toHaveBeenCalledOnce();
  });

  it("counts on the next key, also a little further down", async () => {
    const pressed: string[] = [];
    const key = (text: string) => new Button({ text, width: "60px", press: () => void pressed.push(text) });
    const { x, y } = centreOf(render(new HBox({ items: [key("1"), key("2")] }), "width: 128px"));
    // The presses lie 20 pixels to the side and 20 down from each other, which is about 28 and so
    // within the 30 of `REACH`. By place and time each one is a second tap, and it counts because
    // its key was already there before the first.
    for (const [right, down] of [
      [-10, -10],
      [10, 10],
      [-10, -10],
    ]) {
      await commands.press(device, { x: x + right, y: y + down });
    }
    expect(pressed).toEqual(["1", "2", "1"]);
  });

  it("is kept from a frame only for a moment, wherever the frame was meanwhile", async () => {
    const opener = render(new Button({ text: "Next" })).attachPress(leaveSecondTapOut);
    const box = showMarkup("<iframe></iframe>");
    const frame = box.find("iframe")[0] as HTMLIFrameElement;
    await press(opener);
    // The frame is out of the page while the moment passes in which presses are kept from it.
    // Nothing of that may stick to it when it comes back.
    frame.remove();
    await vi.advanceTimersByTimeAsync(1000);
    box.append(frame);
    const pressed = vi.fn();
    // A frame that is put into the page again loads anew and gets another window, so a listener
    // added any earlier would hear nothing.
    frame.contentWindow!.addEventListener("click", pressed);
    await press(frame);
    expect(pressed).toHaveBeenCalledOnce();
  });

  it("does nothing on an opener that is still there, but counts if only a message has come", async () => {
    const popover = owned(new Popover({ placement: "Bottom" }));
    const presses = vi.fn();
    const opener = render(new Button({ text: "Open", press: presses })).attachPress(() => popover.openBy(opener));
    await twice(opener);
    expect(presses).toHaveBeenCalledOnce();
    expect(popover.isOpen()).toBe(true);

    const teller = render(new Button({ text: "Add", press: presses })).attachPress(() => MessageToast.show("Added"));
    await twice(teller);
    // Both buttons share the mock: one press of the opener and two of the teller make three.
    expect(presses).toHaveBeenCalledTimes(3);
  });

  it("neither deletes a row again that is still there nor collapses the tab that has just been chosen", async () => {
    const deleted = vi.fn();
    const item = new StandardListItem({ title: "Tea" });
    // The handler only records, so the row and its delete icon stay where they are. The second tap
    // hits the very node of the first and must still do nothing.
    render(new List({ mode: "Delete", items: item, delete: deleted }));
    await twice(item.getDeleteControl());
    expect(deleted).toHaveBeenCalledOnce();

    const items = ["A", "B"].map((text) => new IconTabFilter({ text, key: text, content: new Button({ text }) }));
    const bar = render(new IconTabBar({ items }));
    await twice(items[1]);
    expect([bar.getSelectedKey(), bar.getExpanded()]).toEqual(["B", true]);
  });

  it("presses nothing on the next page", async () => {
    const pressed = vi.fn();
    const pages = ["a", "b", "c"].map((name, index) => {
      // `app` is declared further down, which works because the handler runs only at a press. All
      // pages have their button at the same place, so a second tap that counted would press "b"
      // and go on to the third page.
      const next = new Button({ text: name, press: pressed }).attachPress(() => app.to(pages[index + 1]));
      return new Page({ showHeader: false, content: next });
    });
    const app = render(new App({ pages }), "height: 300px");
    await twice(pages[0].getContent()[0]);
    await vi.advanceTimersByTimeAsync(2000);
    expect(pressed).toHaveBeenCalledOnce();
  });
});

it("is still told from the next press when a slow page has opened something late", async () => {
  await commands.emulateTouch(true);
  onTestFinished(() => commands.emulateTouch(false));
  const pressed = vi.fn();
  const answer = new Button({ text: "Delete", width: "100%", press: pressed });
  const dialog = owned(new Dialog({ content: answer, showHeader: false, contentWidth: "90%" }));
  const opener = render(new Button({ text: "Delete?" }), "position: fixed; inset: calc(50% - 1rem) 50%");
  const point = centreOf(opener);
  await tap(opener);
  await new Promise(requestAnimationFrame);
  // This tap comes 700 milliseconds later, beyond `DOUBLE_TAP_MS`. It is a second tap only because
  // the page shows the effect of the first one even later, which is what `seenAt` in `isSecondTap`
  // stands for.
  const secondTap = commands.lateTap(700, point);
  // Not awaited above, since the tap has to come while the page is busy. This turn of the event
  // loop lets the command go out before the page blocks.
  await new Promise((resolve) => setTimeout(resolve));
  keepBusy(1500);
  dialog.open();
  flush();
  // The answer must really lie under the point. If it did not, the test would pass without having
  // tried anything.
  expect(answer.getDomRef()?.contains(document.elementFromPoint(point.x, point.y))).toBe(true);
  await secondTap;
  expect(pressed).not.toHaveBeenCalled();
});

it("is still told from the next press when a slow page has replaced something late", async () => {
  const pressed = vi.fn();
  const box = render(new VBox({ items: new Button({ text: "First", width: "100px" }) }));
  const point = centreOf(box.getItems()[0]);
  // The second one was made 200 ms after the first, whenever the page gets to it.
  const start = performance.now();
  // Each event now claims to have been made at `start`, however long the page takes to handle it.
  // So the 200 milliseconds set below are exact even on a slow machine.
  const clock = vi.spyOn(Event.prototype, "timeStamp", "get").mockReturnValue(start);
  await click(point);
  await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
  box.destroyItems();
  box.addItem(new Button({ text: "Next", width: "100px", press: pressed }));
  flush();
  clock.mockReturnValue(start + 200);
  await commands.mouse("down", point);
  await commands.mouse("up", point);
  // Restored before the expectation, since a failure there would leave the fixed time to the tests
  // that follow.
  clock.mockRestore();
  expect(pressed).not.toHaveBeenCalled();
});

/** Taps while the page is busy for 700 ms with a change that the user has not seen yet, and after each of the delays. */
async function tapBefore(point: Point, change: () => void, ...delays: number[]): Promise<void> {
  // What the page shows now has to be drawn first, as that is what the tap is aimed at.
  await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
  // The taps are sent off without waiting, because the page cannot answer while it is busy. The
  // one at 500 falls into the 700 busy milliseconds, so it is made on the old view and heard after
  // the change. A further one at 900 comes 400 after it and is still part of a double tap.
  const taps = [500, ...delays].map((delay) => commands.lateTap(delay, point));
  await new Promise((resolve) => setTimeout(resolve));
  // The order matters: blocking first and changing after that leaves the old view on the screen at
  // 500, and the flush puts the new one into the page before it hears of the tap.
  keepBusy(700);
  change();
  flush();
  await Promise.all(taps);
}

describe("a press made before a change could be seen", () => {
  beforeEach(async () => {
    await commands.emulateTouch(true);
    onTestFinished(() => commands.emulateTouch(false));
  });

  // The handlers hold on to this one array, so each test empties it by its length instead of
  // assigning another.
  const pressed: string[] = [];
  const press = (event: { getSource(): Button }) => void pressed.push(event.getSource().getText());
  const createButton = () => new Button({ text: "{name}", press });
  const many = Array.from({ length: 12 }, (_, index) => ({ name: `Entry ${index}`, count: 0 }));
  // Entry 10 and Entry 11, the last of the twelve. Going from `many` to `few` removes what was
  // pressed at the top and moves these two up to its place.
  const few = many.slice(10);

  it.each([
    ["neighbour", false, "Cider"],
    ["other button of the same entry", true, "Delete Beer"],
  ])("reaches what it was meant for and no %s in a bound box", async (_what, isTall, next) => {
    // In the tall case, Beer and Cider have a second button and Ale has none. Without Ale,
    // everything moves up by one button, and the point that showed "Beer" shows "Delete Beer". In
    // the other case it shows "Cider".
    const visible = { path: "name", formatter: (name: string) => isTall && name !== "Ale" };
    const buttons = [createButton(), new Button({ text: "Delete {name}", press, visible })];
    const model = new JSONModel(ENTRIES);
    const box = render(new VBox({ items: { path: "/", template: new VBox({ items: buttons }) } }).setModel(model));
    const point = centreOf(box.getItems()[1].$().find("button")[0]);
    pressed.length = 0;
    // The second one is part of a double tap, although it comes after the change.
    await tapBefore(point, () => model.setData(structuredClone(ENTRIES.slice(1))), 900);
    expect(pressed).toEqual(["Beer"]);
    await tap(point);
    expect(pressed).toEqual(["Beer", next]);
  });

  it("reaches no neighbour after two changes, of which the first could be seen", async () => {
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "requestAnimationFrame"] });
    const model = new JSONModel(ENTRIES);
    const box = render(new VBox({ items: { path: "/", template: createButton() } }).setModel(model));
    const point = centreOf(box.getItems()[0]);
    await vi.advanceTimersByTimeAsync(1000);
    pressed.length = 0;
    // The first change is seen after the press.
    const clock = vi.spyOn(performance, "now").mockReturnValue(performance.now() + 10_000);
    // The first round leaves Beer and Cider, the second only Cider, each time at the point where
    // Ale was. The press was meant for Ale, so neither may get it.
    for (let change = 0; change < 2; change++) {
      model.setData(structuredClone(ENTRIES.slice(1 + change)));
      flush();
      await vi.advanceTimersByTimeAsync(50);
      // Only the first change gets the late time, as the second round runs with the real clock
      // again. Restoring it once more does nothing.
      clock.mockRestore();
    }
    await commands.lateTap(0, point);
    await vi.advanceTimersByTimeAsync(2000);
    expect(pressed).toEqual([]);
  });

  it("reaches a button that is narrower now", async () => {
    const large = { name: "Beer, a large one" };
    const model = new JSONModel([large]);
    const box = render(new HBox({ items: { path: "/", template: createButton() } }).setModel(model));
    const { right, bottom } = boxOf(box.getItems()[0]);
    pressed.length = 0;
    // Five pixels from the right edge of the long button. With the short text, and with New before
    // it in the row, Beer no longer has to reach the point to be pressed.
    await tapBefore({ x: right - 5, y: bottom - 20 }, () => {
      large.name = "Beer";
      model.setData([{ name: "New" }, large]);
    });
    expect(pressed).toEqual(["Beer"]);
  });

  it("reaches a row that has moved out of sight", async () => {
    const model = new JSONModel(ENTRIES);
    const list = new List({
      items: { path: "/", template: new StandardListItem({ title: "{name}", type: "Active" }) },
    });
    const page = new Page({ content: list.setModel(model) });
    render(page, "height: 250px");
    pressed.length = 0;
    list.attachItemPress((event) => void pressed.push((event.getParameter("listItem") as StandardListItem).getTitle()));
    // Twelve rows come in front of Cider on a page only 250 pixels high, so it ends up below what
    // can be seen. It has to be pressed without the pointer being anywhere near it.
    await tapBefore(centreOf(list.getItems()[2]), () => model.setData([...many, ...structuredClone(ENTRIES)]));
    await expect.poll(() => pressed).toEqual(["Cider"]);
  });

  it("reaches a row of a list that lay over other things", async () => {
    const model = new JSONModel(ENTRIES);
    const items = { path: "/", template: createButton() };
    const [over, under] = [
      new VBox({ items }),
      new VBox({ items: many.map(() => new Button({ text: "Under", press })) }),
    ];
    render(new VBox({ items: [over, under] }).setModel(model), "position: relative");
    // The list comes first in the document but is drawn over the twelve other buttons. Whoever
    // took document order for what lies on top would press "Under".
    showMarkup(`<style>#${over.getId()} { position: absolute; top: 0; z-index: 1 }</style>`);
    pressed.length = 0;
    await tapBefore(centreOf(over.getItems()[1]), () =>
      model.setData([{ name: "New", count: 0 }, ...structuredClone(ENTRIES)]),
    );
    expect(pressed).toEqual(["Beer"]);
  });

  it("is as short as it was made, although the page is busy again before it hears of the release", async () => {
    const model = new JSONModel(ENTRIES);
    const box = render(new VBox({ items: { path: "/", template: createButton() } }).setModel(model));
    // The page hears of the release more than 800 milliseconds after the start, beyond
    // `TAP_HOLD_THRESHOLD`. It is a tap nevertheless, since `mayTap` compares the times at which
    // the events were made.
    document.addEventListener("touchstart", () => keepBusy(800), { once: true });
    pressed.length = 0;
    await tapBefore(centreOf(box.getItems()[1]), () => model.setData(structuredClone(ENTRIES.slice(1))));
    expect(pressed).toEqual(["Beer"]);
  });

  it("reaches nothing that was covered, not even what is smaller than the cover", async () => {
    pressed.length = 0;
    const [small, cover] = ["Small", "Cover"].map((text) => new Button({ text, press }));
    render(new VBox({ items: [small, cover] }), "padding-top: 200px");
    cover.$().css({ position: "fixed", inset: 0, width: "auto", height: "auto" });
    await tapBefore(centreOf(small), () => {
      // Has to come before the cover is destroyed, as the view to be noted is the one in which it
      // hides the small button. The press was meant for the cover, which has gone, so it does
      // nothing.
      noteFormerView();
      cover.destroy();
    });
    expect(pressed).toEqual([]);
  });

  it.each([0, 3])("ticks the same box when another comes at position %i", async (position) => {
    const model = new JSONModel(ENTRIES);
    const template = new CustomListItem({ content: new CheckBox({ text: "{name}" }) });
    const list = render(new List({ items: { path: "/", template } }).setModel(model));
    const boxes = () => list.getItems().map((item) => (item as CustomListItem).getContent()[0] as CheckBox);
    // At position 0 the new entry pushes Ale from the first row to the second; at 3 it comes last
    // and Ale stays. The tick has to be on Ale both times.
    const entries = structuredClone(ENTRIES).toSpliced(position, 0, { name: "New", count: 0 });
    await tapBefore(centreOf(boxes()[0].$().find(".qelMCbBg")[0]), () => model.setData(entries));
    const ticked = boxes().filter((box) => box.getSelected());
    expect(ticked.map((box) => box.getText())).toEqual(["Ale"]);
  });

  it.each([0, 1])(
    "ticks the same box in an entry's own list when a page is bound again, or a row is made anew (%i)",
    async (isPage) => {
      const orders = ENTRIES.map(({ name }) => ({ name, parts: [{ part: `${name} mug` }, { part: `${name} glass` }] }));
      const model = new JSONModel(orders);
      const parts = { path: "parts", template: new CheckBox({ text: "{part}" }) };
      const [template, page] = [0, 1].map(() => new VBox({ items: parts }));
      const box = render(
        new VBox(isPage ? { items: page.bindElement("/1") } : { items: { path: "/", template } }).setModel(model),
      );
      const boxes = () => (box.getItems() as VBox[]).flatMap((each) => each.getItems() as CheckBox[]);
      await tapBefore(
        centreOf(
          boxes()
            .find((each) => each.getText() === "Beer glass")!
            .$()
            .find(".qelMCbBg")[0],
        ),
        () => {
          model.setData([{ name: "New", parts: [] }, ...structuredClone(orders)]);
          // New takes "/0", so Beer's order moves from "/1" to "/2" and the page has to be bound
          // to the new path to show it still.
          if (isPage) page.bindElement("/2");
        },
      );
      const ticked = boxes().filter((each) => each.getSelected());
      expect(ticked.map((each) => each.getText())).toEqual(["Beer glass"]);
    },
  );

  it("selects the same row by its mark when all rows are made anew", async () => {
    const model = new JSONModel(ENTRIES);
    const items = { path: "/", template: new StandardListItem({ title: "{name}" }) };
    const list = render(new List({ mode: "MultiSelect", items }).setModel(model));
    const mark = (list.getItems()[1] as StandardListItem).getMultiSelectControl();
    // With New in front, the second row is Ale's, and a tap that went by place would select that.
    await tapBefore(centreOf(mark), () => model.setData([{ name: "New", count: 0 }, ...structuredClone(ENTRIES)]));
    expect(list.getSelectedItems().map((item) => (item as StandardListItem).getTitle())).toEqual(["Beer"]);
  });

  it.each<[string, (press: (event: { getSource(): CoreElement }) => void) => Control]>([
    ["icon", (press) => new Icon({ src: "qel-icon://add", press })],
    ["icon in a field", (valueHelpRequest) => new Input({ showValueHelp: true, valueHelpRequest })],
  ])("reaches the %s that was there", async (_what, create) => {
    const names: unknown[] = [];
    const template = create((event) => names.push(event.getSource().getBindingContext()!.getProperty("name")));
    const model = new JSONModel(ENTRIES);
    const box = render(new VBox({ items: { path: "/", template } }).setModel(model));
    const icon = box.getItems()[1].$();
    // The icon control is an icon itself, whereas in the field it is a part further inside.
    const point = centreOf(icon.is(".qelUiIcon") ? icon[0] : icon.find(".qelUiIcon")[0]);
    await tapBefore(point, () => model.setData([{ name: "New", count: 0 }, ...structuredClone(ENTRIES)]));
    expect(names).toEqual(["Beer"]);
  });

  it.each<[string, (model: JSONModel) => Promise<Point>]>([
    [
      "neighbour in a form",
      async (model) => {
        const formElements = { path: "/", template: new FormElement({ fields: createButton() }) };
        const formContainers = new FormContainer({ formElements });
        const form = render(new Form({ layout: new ResponsiveLayout(), formContainers }).setModel(model));
        return centreOf(form.$().find("button")[0]);
      },
    ],
    [
      "neighbour in an action sheet, whose buttons lie in a popover",
      async (model) => {
        const buttons = { path: "/", template: createButton() };
        const sheet = owned(new ActionSheet({ buttons, placement: "Bottom" })).setModel(model);
        sheet.openBy(render(new Button()));
        await next(sheet, "afterOpen");
        return centreOf(sheet.getButtons()[0]);
      },
    ],
    [
      "button of a dialog that moves up when its content shrinks",
      async (model) => {
        const content = new VBox({ items: { path: "/", template: new Text({ text: "{name}" }) } });
        const beginButton = new Button({ text: "Save", press });
        const dialog = owned(new Dialog({ content, beginButton })).setModel(model);
        // The dialog is measured with two entries and then filled with twelve, so Save moves away
        // from the point. The tap is made on the tall dialog, and shrinking it brings Save back
        // under the finger, where nobody meant to press it.
        model.setData(few);
        await next(dialog.open(), "afterOpen");
        const point = centreOf(beginButton);
        model.setData(many);
        flush();
        return point;
      },
    ],
  ])("reaches no %s", async (_what, show) => {
    const model = new JSONModel(many);
    const point = await show(model);
    pressed.length = 0;
    await tapBefore(point, () => model.setData(few));
    expect(pressed).toEqual([]);
    // The refusal concerns only that one press. The next one, at the same point, gets what is
    // there now.
    await tap(point);
    expect(pressed).toHaveLength(1);
  });

  it("chooses in a field's picker what was there", async () => {
    const items = { path: "/", template: new Item({ key: "{name}", text: "{name}" }) };
    const box = render(new ComboBox({ items }).setModel(new JSONModel(ENTRIES)));
    box.focus();
    await keys("{F4}");
    await next(box.getPicker() as Popover, "afterOpen");
    const option = box.getPicker()!.$().find("[role=option]")[1];
    // The second option would be Ale after this, while the tap was meant for Beer.
    await tapBefore(centreOf(option), () => (box.getModel() as JSONModel).setData([{ name: "New" }, ...ENTRIES]));
    await expect.poll(() => [box.isOpen(), box.getSelectedKey()]).toEqual([false, "Beer"]);
  });

  it("closes no popover whose entry has gone", async () => {
    const model = new JSONModel(ENTRIES);
    const content = new VBox({ items: { path: "/", template: createButton() } });
    const popover = owned(new Popover({ content, placement: "Bottom" })).setModel(model);
    popover.openBy(render(new Button()));
    await next(popover, "afterOpen");
    // Only Ale stays, so the popover shrinks and the point where Cider was may lie outside it. The
    // press must not pass for one beside the popover, which would close it.
    await tapBefore(centreOf(content.getItems()[2]), () => model.setData(ENTRIES.slice(0, 1)));
    await new Promise((resolve) => setTimeout(resolve, 300));
    expect(popover.isOpen()).toBe(true);
  });
});

it("is none if it comes half a second later, however busy the page is", async () => {
  const pressed: string[] = [];
  const box = render(new VBox());
  const show = (text: string) => {
    box.destroyItems();
    // Each press records its text and puts a new button at the same place, so a second entry in
    // `pressed` proves that the second press counted.
    box.addItem(new Button({ text, width: "100px", press: () => (pressed.push(text), show("Next")) }));
    flush();
  };
  show("First");
  const point = centreOf(box.getItems()[0]);
  await click(point);
  await new Promise(requestAnimationFrame);
  // Eight times 90 is 720 milliseconds, more than the 500 of a double tap. The page gets a turn
  // after each piece, so it is slow but never blocked for the whole time.
  for (let count = 0; count < 8; count++) {
    keepBusy(90);
    await new Promise((resolve) => setTimeout(resolve));
  }
  await commands.press("mouse", point);
  expect(pressed).toEqual(["First", "Next"]);
});

it("is none half a second after the last press that counted, also if one was refused meanwhile", async () => {
  const { button, read } = showList((entries, index) => void entries.splice(index, 1));
  const point = centreOf(button(0));
  forgetFormerView();
  // On this clock, everybody has seen what a press has done before the next one.
  const start = performance.now() + 10_000;
  const clock = vi.spyOn(Event.prototype, "timeStamp", "get");
  const left: number[] = [];
  // The press at 0 deletes a row and leaves two. The one at 300 is refused. The one at 600 comes
  // only 300 after that but 600 after the press that counted, so it deletes the next row; measured
  // from the refused press, it would be refused as well.
  for (const time of [0, 300, 600]) {
    clock.mockReturnValue(start + time);
    await commands.mouse("down", point);
    await commands.mouse("up", point);
    await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
    left.push(read().length);
  }
  clock.mockRestore();
  expect(left).toEqual([2, 2, 1]);
});

it("is none once the wheel was turned, as when somebody ticks boxes down a long list", async () => {
  const boxes = ENTRIES.map(({ name }) => new CheckBox({ text: name }));
  const list = nodeOf(render(new VBox({ items: boxes }), "height: 48px; overflow: auto"));
  const point = centreOf(boxes[0].$().find(".qelMCbBg")[0]);
  await click(point);
  // Scrolls by exactly the distance between two boxes, so the second one takes the place of the
  // first under the pointer.
  list.parentElement!.scrollTop += boxOf(boxes[1]).top - boxOf(boxes[0]).top;
  // Setting `scrollTop` causes a scroll event but none of the wheel, so that is sent by hand.
  list.dispatchEvent(new WheelEvent("wheel", { bubbles: true }));
  await commands.press("mouse", point);
  expect(boxes.map((box) => box.getSelected())).toEqual([true, true, false]);
});

it("keeps nothing of the other mouse buttons from the page", async () => {
  const opener = render(new Button({ text: "Next" })).attachPress(leaveSecondTapOut);
  await doubleClick(opener);
  const heard = vi.fn();
  // Added after the double click, so only the right button can be counted.
  opener.getDomRef()!.addEventListener("mousedown", heard);
  await userEvent.click(opener.getDomRef()!, { button: "right" });
  expect(heard).toHaveBeenCalledOnce();
});

it("leaves keys alone", async () => {
  const box = render(new VBox());
  const names: string[] = [];
  const replace = () => {
    names.push(`Next ${names.length}`);
    box.destroyItems();
    box.addItem(new Button({ text: names.at(-1), press: replace }));
    flush();
    // Enter goes to what has the focus, and the button that had it is destroyed at each press.
    box.getItems()[0].focus();
  };
  replace();
  await click(box.getItems()[0]);
  await keys("{Enter}{Enter}");
  // One name from the first call, one from the click and one from each of the two Enter keys.
  expect(names).toHaveLength(4);
});
