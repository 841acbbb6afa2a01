/*
 * Tests the carousel in a real browser, with mouse, finger and keys, and judges it by its events,
 * focus and measured boxes. Most tests go through show, which renders a carousel of known size and
 * hands back a log of page changes and a reader for the strip's position. Positions are mostly
 * polled, because the strip may still be on its way when the input has ended. Tests that need a
 * phone or a right-to-left page boot a frame of their own and load the classes from there. Model
 * and property changes are rendered by flush before the result is read.
 */
import { describe, expect, onTestFinished, test, vi } from "vitest";
import { commands } from "vitest/browser";
import { bootFrame } from "../../../test/support/frame";
import { boxOf, centreOf, click, finger, keys, mouse, tap } from "../../../test/support/input";
import { flush, logged, owned, render } from "../../../test/support/stage";
import type { SettingsOf } from "../../base/classes";
import type Control from "../../core/Control";
import HTML from "../../core/html/HTML";
import Item from "../../core/items/Item";
import { owningControl } from "../../kit/dom";
import JSONModel from "../../model/json/JSONModel";
import { $ } from "../../platform/dom";
import Calendar from "../../unified/dates/Calendar";
import FileUploader from "../../unified/fileUploader/FileUploader";
import Button from "../button/Button";
import CheckBox from "../checkbox/CheckBox";
import VBox from "../flexBox/VBox";
import Input from "../input/Input";
import Link from "../link/Link";
import StandardListItem from "../list/items/StandardListItem";
import List from "../list/List";
import Page from "../page/Page";
import Select from "../select/Select";
import Slider from "../slider/Slider";
import Text from "../text/Text";
import CustomTile from "../tile/CustomTile";
import StandardTile from "../tile/StandardTile";
import TileContainer from "../tile/TileContainer";
import Toolbar from "../toolbar/Toolbar";
import Carousel from "./Carousel";

const texts = (count: number) => Array.from({ length: count }, (_, i) => new Text({ text: `Page ${i}` }));

/**
 * The inner callback runs one frame after the outer one, so a whole frame with its layout lies
 * between the call and the result.
 */
const frames = () => new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));

/** Lets fingers press this page, which is a desktop's. */
async function emulateTouch(): Promise<void> {
  await commands.emulateTouch(true);
  // The emulation is switched on outside the test's own objects, so it has to be undone even if
  // the test fails, or later tests would run with touch.
  onTestFinished(() => commands.emulateTouch(false));
}

/** These leave a tap alone that another control has marked as its own. */
const PRESSED: Record<string, (press: () => void) => Control> = {
  // Each entry takes the handler and returns the control to put on a page. For TileContainer the
  // handler sits on the tile inside, not on the returned control.
  StandardTile: (press) => new StandardTile({ press }),
  CustomTile: (press) => new CustomTile({ press }),
  TileContainer: (press) => new TileContainer({ tiles: new StandardTile({ press }) }),
  Toolbar: (press) => new Toolbar({ active: true, press }),
};

/**
 * Renders a carousel of 400 by 200 pixels, unless the settings, which are spread last, say
 * otherwise. Page changes are logged as "old>new", for example "0>1" for a step from the first
 * page to the second.
 */
function show(pages: Control[] = texts(3), settings: SettingsOf<"qel.m.Carousel"> = {}) {
  const changes: string[] = [];
  // Numbers are positions in the array given to show, not in the carousel's present pages. They
  // stay the same when a page is inserted later, and an unknown id gives -1.
  const numberOf = (id: string | null) => pages.findIndex((page) => page.getId() === id);
  const carousel = new Carousel({ pages, width: "400px", height: "200px", ...settings });
  carousel.attachPageChanged((event) => {
    changes.push(
      `${numberOf(event.getParameter("oldActivePageId"))}>${numberOf(event.getParameter("newActivePageId"))}`,
    );
  });
  render(carousel);
  // Reads the horizontal part of the inline transform, which is the value last set, not one
  // halfway through a transition. At 400 pixels a page, the third page stands at -800. Without a
  // transform the result is 0.
  const shift = () => new DOMMatrix(carousel.$().children(".qelMCrslInner")[0].style.transform).m41;
  const arrow = (name: string) => carousel.$().children(".qelMCrslHud").children(`[data-slide=${name}]`);
  return { carousel, pages, changes, shift, arrow };
}

describe("changing the page", () => {
  test("arrows move the strip and hide at the ends, unless it loops", async () => {
    const { carousel, changes, shift, arrow } = show();
    expect(arrow("prev").is(":visible")).toBe(false);
    await click(arrow("next")[0]);
    await click(arrow("next")[0]);
    await expect.poll(shift).toBe(-800);
    expect(carousel.$().find("span.qelMCrslActive").attr("aria-label")).toBe("Item 3 of 3 displayed");
    expect(arrow("next").is(":visible")).toBe(false);
    // The carousel stands on its last page, so the next click can only succeed by wrapping: "2>0".
    // Back on page 0 without the loop, the arrow to the left has to be hidden again.
    carousel.setLoop(true);
    await click(arrow("next")[0]);
    expect(changes).toEqual(["0>1", "1>2", "2>0"]);
    carousel.setLoop(false);
    expect(arrow("prev").is(":visible")).toBe(false);
  });

  test("keys stop at the ends, and Escape goes back as far as the pages reach", async () => {
    const pages = texts(4);
    const { carousel, changes } = show(pages, { loop: true, activePage: pages[3] });
    carousel.focus();
    // PageDown goes back by ten pages, so from page 1 it stops at 0 although the carousel loops.
    // Home, ArrowUp and PageDown account for "3>0", "0>1" and "1>0".
    await keys("{ArrowRight}{Home}{ArrowUp}{PageDown}");
    // The page that Escape would return to is gone now, so the last one left, page 2, has to do.
    pages[3].destroy();
    flush();
    await keys("{Escape}");
    expect(changes).toEqual(["3>3", "3>0", "0>1", "1>0", "0>2", "2>2"]);
  });

  // Arrows, plus and minus go one page, PageUp and PageDown ten, and so do arrows with Control:
  // 12, 22, then 24 because page 24 is the last. With Shift the arrows do nothing; single steps
  // would have ended at 11. Escape undoes the moves and returns to 12.
  test.for([
    ["{ArrowRight}{ArrowUp}{+}", 15],
    ["{ArrowLeft}{ArrowDown}-", 9],
    ["{PageUp}", 22],
    ["{PageDown}", 2],
    ["{Control>}{ArrowRight}{ArrowUp}{/Control}", 24],
    ["{Control>}{ArrowLeft}{ArrowDown}{/Control}", 0],
    ["{Shift>}{ArrowRight}{ArrowDown}{ArrowDown}{/Shift}", 12],
    ["{End}", 24],
    ["{Home}{ArrowRight}{Escape}", 12],
  ] as const)("from page 12 the keys %s lead to page %i", async ([pressed, number]) => {
    const pages = texts(25);
    const { carousel, shift } = show(pages, { activePage: pages[12] });
    carousel.focus();
    await keys(pressed);
    expect(carousel.getActivePage()).toBe(pages[number].getId());
    // The strip moves to negative values. Math.abs also turns -0 into 0, which toBe would tell
    // apart for page 0.
    await expect.poll(() => Math.abs(shift())).toBe(400 * number);
  });

  test("a rendering keeps the active page and the pages' own DOM state", async () => {
    const html = new HTML({ content: "<div>kept</div>" });
    const { carousel, changes, shift } = show([...texts(1), html]);
    const node = html.getDomRef();
    // The insertion moves the active page from position 1 to 2, hence -800. The log still says
    // "1>1", as it counts by the original array.
    carousel.setActivePage(html).insertPage(new Text(), 0);
    flush();
    await expect.poll(shift).toBe(-800);
    expect(changes).toEqual(["0>1", "1>1"]);
    // The very node from before the rendering must be inside the active slide; an equal copy would
    // not pass.
    expect(carousel.$().find(".qelMCrslActive").has(node!)).toHaveLength(1);
  });

  test("a rendering leaves no control of the former wrappers behind", () => {
    const { carousel, pages } = show();
    // Looked up before the rendering, since afterwards its element can no longer be found through
    // the carousel. The wrapper has to be destroyed, but the page in it must survive and show its
    // text.
    const table = owningControl(carousel.$().find(".qelMCrslItemTable")[0]);
    carousel.rerender();
    expect([table?.bIsDestroyed, pages[0].$().text()]).toEqual([true, "Page 0"]);
  });

  test("a nested carousel keeps its arrows and swipes to itself", async () => {
    const inner = new Carousel({ pages: texts(3) });
    const { changes } = show([inner, ...texts(1)], { showPageIndicator: false });
    // The drag takes the inner carousel to its second page and the arrow to its third. The outer
    // log stays empty, so neither reached the carousel around it.
    await mouse.drag(inner, { x: -60 });
    inner.$().find(".qelMCrslNext")[0].click();
    expect([inner.getActivePage(), changes]).toEqual([inner.getPages()[2].getId(), []]);
  });

  test("before the first rendering there is nothing to move", () => {
    const warnings = logged("warning");
    // Registered for cleanup but never rendered, so next has no strip to move and must end in the
    // warning.
    owned(new Carousel({ pages: texts(2) })).next();
    expect(warnings).toEqual(["Unable to execute qel.m.Carousel.next: carousel must be rendered first."]);
  });

  // The first rendering writes no indicator at all, so the setter cannot just unhide one. The last
  // three steps run without a flush: the padding and the order of the children have to follow at
  // once.
  test("an indicator that was left out can be shown and moved", () => {
    const { carousel } = show(texts(2), { showPageIndicator: false });
    carousel.setShowPageIndicator(true);
    flush();
    carousel.setShowPageIndicator(false);
    expect(carousel.$().find(".qelMCrslItem").css("padding-bottom")).toBe("0px");
    carousel.setShowPageIndicator(true).setPageIndicatorPlacement("Top");
    expect(carousel.$().children().first().attr("class")).toBe("qelMCrslControls qelMCrslBulleted");
  });
});

describe("the active page stays in view", () => {
  // Every change is tried in every state below, which makes 15 tests. The box around the carousel
  // is passed for the change that does not touch the carousel itself.
  const changes: Record<string, (carousel: Carousel, box: HTMLElement) => unknown> = {
    "another active page": (carousel) => carousel.setActivePage(carousel.getPages()[2]),
    "a rendering": (carousel) => carousel.rerender(),
    "a resize of the window": () => window.dispatchEvent(new Event("resize")),
    "a new width": (carousel) => carousel.setWidth("250px"),
    "a narrower container": (_, box) => (box.style.width = "300px"),
  };

  describe.for(["shown", "hidden", "hidden for a moment"])("while %s", (state) => {
    test.for(Object.keys(changes))("after %s", async (change) => {
      const pages = texts(3);
      const carousel = render(new Carousel({ pages, activePage: pages[1] }), "width: 400px; height: 100px");
      const box = carousel.$().parent()[0];
      // Distance between the left edges of the active slide and the carousel; 0 means that the
      // page is fully in place.
      const offset = () => boxOf(carousel.$().find(".qelMCrslItem.qelMCrslActive")[0]).x - boxOf(carousel).x;
      await expect.poll(offset).toBe(0);

      box.hidden = state !== "shown";
      changes[change](carousel, box);
      // Gives the browser frames in which the carousel has no size. In the state "hidden for a
      // moment" the box is shown again in the same task, so no frame is drawn while it is hidden.
      if (state === "hidden") await frames();
      box.hidden = false;
      await frames();
      // Looked up anew for each poll, because a rendering may replace the element. No animation
      // may be running: the strip has to be in place without sliding there.
      const strip = () => carousel.$().find(".qelMCrslInner")[0];
      await expect.poll(() => [offset(), strip().getAnimations()]).toEqual([0, []]);
      // The next swipe shows the other pages, too.
      await expect.poll(() => getComputedStyle(pages[2].getDomRef()!).visibility).toBe("visible");
    });
  });
});

test("a list of choices stays open at its field when new data makes the carousel wider", async () => {
  const select = new Select({ items: new Item({ text: "A choice" }) });
  const [news, carousel] = [new Text(), new Carousel({ pages: [new Text(), select], activePage: select })];
  render(new VBox({ items: [news, carousel], width: "300px" }));
  await click(select);
  const picker = select.getPicker()!;
  await expect.poll(() => picker.isOpen()).toBe(true);
  // Sets the width on the element, past setWidth, so the carousel is not told. The rendering that
  // follows is that of the text above it.
  carousel.$().width(500);
  news.rerender();
  await frames();
  await expect.poll(() => [boxOf(picker).x, picker.isOpen()]).toEqual([boxOf(carousel).x, true]);
});

test.for(["text", "page"])("a rendering does not lay the strip out once per %s", async (kind) => {
  // So many that the frames of a slow machine, which count too, do not matter.
  const { carousel } = show(Array.from({ length: 200 }, () => (kind === "page" ? new Page() : new Text())));
  // Only the difference counts, since the counter also holds layouts from before. With 200 pages,
  // one layout for each would be twice the limit.
  const before = await commands.layoutCount();
  carousel.rerender();
  expect((await commands.layoutCount()) - before).toBeLessThan(100);
});

describe("swiping", () => {
  // A drag has to exceed 20 pixels to turn the page. One that goes 30 across but 80 down is no
  // swipe, and on the first page without a loop there is nothing to the left. The length of the
  // expected log, 0 or 1, also gives the page to end on.
  test.for([
    { by: { x: -20 }, expected: [] },
    { by: { x: -21 }, expected: ["0>1"] },
    { by: { x: -30, y: 80 }, expected: [] },
    { by: { x: 100 }, expected: [] },
  ])("a mouse drag by $by", async ({ by, expected }) => {
    const { carousel, changes, shift } = show();
    await mouse.drag(carousel, by);
    expect(changes).toEqual(expected);
    await expect.poll(() => Math.abs(shift())).toBe(400 * expected.length);
  });

  test("the strip resists beyond its end", async () => {
    const { carousel, shift } = show();
    const { x, y } = boxOf(carousel);
    await mouse.down({ x: x + 150, y: y + 80 });
    await mouse.move({ x: x + 250, y: y + 80 });
    // Measured while the button is still down: the mouse went 100 pixels, the strip follows by 80.
    await expect.poll(shift).toBe(80);
    await mouse.up();
  });

  test("a carousel that was rendered hidden wraps its loop", async () => {
    const carousel = render(new Carousel({ pages: texts(3), loop: true, height: "100px" }), "display: none");
    // The width was 0 at the time of rendering, so the swipe has to work with the width the
    // carousel has now. From the first page, a drag to the right leads to the last.
    carousel.$().parent().show();
    await mouse.drag(carousel, { x: 100 });
    expect(carousel.getActivePage()).toBe(carousel.getPages()[2].getId());
  });

  test("a swipe away from a field commits its text, and leaves no focus out of view", async () => {
    await emulateTouch();
    const change = vi.fn();
    const field = new Input({ change });
    const { carousel } = show([field, ...texts(1)]);
    field.focus();
    await keys("a");
    // The drag starts on the focused field. Its change event must come once, and the focus must
    // end on the carousel's own element, as the field is now out of view.
    await finger.drag(field, { x: -60 });
    expect([change.mock.calls.length, document.activeElement]).toEqual([1, carousel.getDomRef()]);
  });

  test("the mouse selects the text of a field, but swipes from a button for files", async () => {
    const field = new Input({ value: "Green tea", width: "200px" });
    const upload = new FileUploader({ buttonOnly: true, buttonText: "Choose a picture" });
    const { changes } = show([new VBox({ items: [field, upload] }), ...texts(1)]);
    // The drag starts at the middle of the field and goes left past the start of the text, so the
    // whole value is selected. The same gesture on the upload button has to turn the page.
    await mouse.drag(field, { x: -90 });
    expect([changes, getSelection()?.toString()]).toEqual([[], "Green tea"]);
    await mouse.drag(upload, { x: -60 });
    expect(changes).toEqual(["0>1"]);
  });

  // Four controls with two kinds of input give eight tests.
  test.each(Object.keys(PRESSED).flatMap((name) => ["mouse", "finger"].map((by) => ({ name, by }))))(
    "on a page, a $name is pressed by a $by",
    async ({ name, by }) => {
      if (by === "finger") await emulateTouch();
      const press = vi.fn();
      const page = PRESSED[name](press);
      show([page, ...texts(1)], { height: "300px" });
      await (by === "finger" ? tap : click)(page instanceof TileContainer ? page.getTiles()[0] : page);
      expect(press).toHaveBeenCalledOnce();
    },
  );

  test("a tap in a carousel is none for a tile around it", async () => {
    const [press, select] = [vi.fn(), vi.fn()];
    const box = new CheckBox({ select });
    render(new CustomTile({ press, content: new Carousel({ pages: box }) }));
    // The check box lies within both the carousel and the tile. The press must reach the box but
    // not go on to the tile.
    await click(box);
    expect([press.mock.calls.length, select.mock.calls.length]).toEqual([0, 1]);
  });

  test("a list on a page hears of its presses", async () => {
    const [press, selectionChange] = [vi.fn(), vi.fn()];
    const row = new StandardListItem({ title: "Tea", type: "Active", press });
    const list = new List({ items: row, selectionChange });
    show([list, ...texts(1)]);
    await click(row);
    await expect.poll(() => press.mock.calls.length).toBe(1);
    // In this mode a click selects the row, so the second click checks another event than the
    // first. The flush makes sure that it meets the rows of the new mode.
    list.setMode("SingleSelectMaster");
    flush();
    await click(row);
    expect(selectionChange).toHaveBeenCalledOnce();
  });

  test("a drag on a slider moves only the slider", async () => {
    const slider = new Slider({ value: 50 });
    const { changes } = show([slider, ...texts(1)]);
    await mouse.drag(slider, { x: -80 });
    expect([changes, slider.getValue() < 50]).toEqual([[], true]);
  });

  test("a drag over the days of a calendar selects an interval, and turns no page", async () => {
    const calendar = new Calendar({ intervalSelection: true });
    // Months count from 0, so this is 11 March, the day looked up below as 20260311.
    calendar.focusDate(new Date(2026, 2, 11));
    const { changes } = show([calendar, ...texts(1)], { height: "400px" });
    const day = calendar.$().find("[data-qel-day=20260311]");
    // Two cells to the left lead from the 11th to the 9th. Although dragged backwards, the
    // interval starts with the earlier day.
    await mouse.drag(day[0], { x: -2 * day.outerWidth()! });
    const [interval] = calendar.getSelectedDates();
    expect([changes, interval.getStartDate()?.getDate(), interval.getEndDate()?.getDate()]).toEqual([[], 9, 11]);
  });

  test.for<[string, (page: Control, carousel: Carousel) => unknown]>([
    ["the page becomes busy", (page) => page.setBusyIndicatorDelay(0).setBusy(true)],
    ["all is rendered and busy", (_, carousel) => carousel.setBusyIndicatorDelay(0).setBusy(true).rerender()],
    ["the mouse comes to a frame", (page) => $("<iframe>").css({ position: "fixed", inset: 0 }).appendTo(page.$())],
  ])("a swipe turns the page even if %s before its end", async ([, act]) => {
    const { carousel, changes, pages, shift } = show();
    const { x, y } = centreOf(pages[0]);
    await mouse.down({ x, y });
    await mouse.move({ x: x - 60, y });
    // Happens in the middle of the swipe, after 60 pixels. The element under the mouse may now be
    // replaced or covered; the frame fills the whole window and would receive the mouse events
    // itself. The last move and the release must count all the same.
    act(pages[0], carousel);
    await mouse.move({ x: x - 70, y });
    await mouse.up();
    expect(changes).toEqual(["0>1"]);
    await expect.poll(shift).toBe(-400);
  });

  test.for([
    { name: "a list that takes the swipe", x: -80, isOurs: false },
    { name: "a list that takes none to this side", x: 80, isOurs: true },
    { name: "a strip of tabs that has more to show", x: -80, isOurs: false },
  ])("turns the page only if nothing on it is dragged: $name", async ({ name, x, isOurs }) => {
    const { load, core } = await bootFrame({ device: "phone", config: { libs: "qel.m" } });
    const [Bar, Filter, List, Item] = [
      load("qel/m/IconTabBar"),
      load("qel/m/IconTabFilter"),
      load("qel/m/List"),
      load("qel/m/StandardListItem"),
    ];
    const swipeContent = new (load("qel/m/Button"))({ text: "Delete" });
    const list = new List({ items: new Item({ title: "Tea" }), swipeContent, swipeDirection: "RightToLeft" });
    const tabs = new Bar({ items: Array.from({ length: 12 }, (_, week) => new Filter({ text: `Week ${week}` })) });
    // Chosen by the words of the test's name, so a case that is renamed without "list" would run
    // with the tabs.
    const page = name.includes("list") ? list : tabs;
    const others = [1, 2].map(() => new (load("qel/m/Text"))({ text: "Other" }));
    // With the loop, a drag to either side could turn the page from the first one. If the page
    // stays, it is because the list or the tabs took the drag, not because the strip was at its
    // end.
    const carousel = new (load("qel/m/Carousel"))({ pages: [page, ...others], loop: true, height: "300px" });
    carousel.placeAt("content");
    core.applyChanges();
    await finger.drag(page.$().find("li, [role=tab]")[0], { x });
    expect(carousel.getActivePage() !== page.getId()).toBe(isOurs);
    // The counterpart: an item is swiped open exactly when the list is on display and the carousel
    // did not turn.
    expect(list.getSwipedItem() !== null).toBe(page === list && !isOurs);
  });

  test.for([
    { from: "a selected text", start: (text: Text) => getSelection()?.selectAllChildren(text.getDomRef()!) },
    { from: "the edge of a word", start: () => {} },
  ])("a mouse turns the page from $from", async ({ start }) => {
    const { changes, pages } = show();
    // With a selection under the mouse, the browser would by default drag the selected text
    // instead of letting the page follow.
    start(pages[0] as Text);
    const { x, y, height } = boxOf(pages[0]);
    await mouse.drag({ x: x + 5, y: y + height / 2 }, { x: -60 });
    expect(changes).toEqual(["0>1"]);
  });

  test("the browser drags texts in fields, and what is made for that", () => {
    const fields = "<p contenteditable>Text</p><textarea></textarea>";
    show([new HTML({ content: `<div id="drag">${fields}<p draggable="true">Text<img alt=""></p></div>` })]);
    // dispatchEvent returns false once a listener has prevented the default, so true means that
    // the browser may drag.
    const drag = (node: Node) => node.dispatchEvent(new DragEvent("dragstart", { bubbles: true, cancelable: true }));
    const [editable, area, draggable] = document.querySelectorAll("#drag > *");
    expect([editable.firstChild!, area, draggable].map(drag)).toEqual([true, true, true]);
    // The text and the image inside the draggable paragraph are the targets here, not the
    // paragraph, and dragging them is prevented.
    expect([...draggable.childNodes].map(drag)).toEqual([false, false]);
  });

  test("a swipe that starts on a link does not follow it", async () => {
    const link = new Link({ text: "A link that is wide enough to be dragged by its middle", href: "#followed" });
    const { changes } = show([link, ...texts(1)]);
    // Press and release can both fall on the link, which makes a click in the browser. The page
    // has to turn without that click changing the hash.
    await mouse.drag(link, { x: -60 });
    expect([changes, location.hash.includes("followed")]).toEqual([["0>1"], false]);
  });

  test("a swipe goes on while new data comes", async () => {
    const entries = ["Milk", "Tea", "Jam"].map((name) => ({ name }));
    const template = new Text({ text: "{name}" });
    const carousel = render(new Carousel({ pages: { path: "/", template }, width: "400px", height: "200px" }));
    carousel.setModel(new JSONModel(entries));
    flush();
    const { x, y } = boxOf(carousel);
    await mouse.down({ x: x + 300, y: y + 80 });
    await mouse.move({ x: x + 200, y: y + 80 });
    // The entries are copies, so no object is the same as before, and the one in front moves the
    // rest: Milk goes from 0 to 1, Tea from 1 to 2. The swipe began on Milk and must end on Tea,
    // not on the page that now has number 1.
    carousel.setModel(new JSONModel([{ name: "Salt" }, ...structuredClone(entries)]));
    flush();
    await mouse.move({ x: x + 100, y: y + 80 });
    await mouse.up();
    const shown = carousel.getPages().find((page) => page.getId() === carousel.getActivePage()) as Text;
    expect(shown.getText()).toBe("Tea");
  });

  // From right to left the strip is mirrored, so the finger has to go the other way to reach the
  // same last page.
  test.for([
    { query: "", x: 120 },
    { query: "?qel-ui-rtl=true", x: -120 },
  ])("a finger wraps a loop backwards $query", async ({ query, x }) => {
    const frame = await bootFrame({ device: "phone", query });
    const pages = [1, 2, 3].map(() => new (frame.load("qel/m/Button"))());
    const carousel = new (frame.load("qel/m/Carousel"))({ pages, loop: true, height: "200px" }).placeAt("content");
    frame.core.applyChanges();
    await finger.drag(carousel, { x });
    expect(carousel.getActivePage()).toBe(pages[2].getId());
    await expect.poll(() => carousel.$().find(".qelMCrslItem")[2].getBoundingClientRect().left).toBe(0);
  });
});

describe("focus", () => {
  test("a field on a page keeps its keys, and F7 leads out and back", async () => {
    const field = new Input();
    const { carousel, changes } = show([field, ...texts(1)]);
    field.focus();
    // F7 moves the focus from the field to the carousel, a second F7 back to where it was. There
    // Home and the minus belong to the field and give "-a"; the carousel would have taken both as
    // page keys.
    await keys("a{F7}");
    expect(document.activeElement).toBe(carousel.getDomRef());
    await keys("{F7}{Home}-");
    expect([field.getValue(), changes]).toEqual(["-a", []]);
  });

  test("the arrows leave both ends of a field free", () => {
    const field = new Input({ value: "Sencha" });
    const { arrow } = show([new VBox({ height: "200px", justifyContent: "Center", items: field }), new Text()]);
    expect(boxOf(field).right).toBeLessThanOrEqual(boxOf(arrow("next")[0]).left);
  });

  test("a page higher than the carousel can be scrolled to its end, also over a rendering", async () => {
    const end = new Text({ text: "End" });
    const { carousel } = show([new VBox({ items: [new VBox({ height: "900px" }), end] }), ...texts(1)]);
    // A function, because the rendering may replace the slide.
    const box = () => end.$().closest(".qelMCrslItem")[0];
    box().scrollTop = 9999;
    // The event comes after the assignment, so the rendering waits until listeners have had the
    // chance to note the position. The browser cuts 9999 down to the greatest possible offset.
    await new Promise((done) => box().addEventListener("scroll", done, { once: true }));
    carousel.rerender();
    expect(boxOf(end).bottom).toBeLessThanOrEqual(boxOf(box()).bottom);
  });

  test("a rendering keeps what was typed on any page, and how far it is scrolled", async () => {
    const field = new Input();
    const page = new Page({ content: [field, new VBox({ height: "900px" })] });
    const { carousel } = show([...texts(1), page], { activePage: page });
    const scroller = () => page.getScrollDelegate()!._$Container![0];
    field.focus();
    // Leaves the caret between the two letters. The "b" typed later gives "abc" only if focus,
    // value and caret all outlast the rendering.
    await keys("ac{ArrowLeft}");
    scroller().scrollTop = 10;
    carousel.insertPage(new Text(), 0);
    flush();
    expect(scroller().scrollTop).toBe(10);
    await keys("b");
    expect(field.getValue()).toBe("abc");
  });

  test("the page on display stays when entries come in front, also as copies or in another model", async () => {
    const model = new JSONModel([{ name: "a" }, { name: "b" }]);
    // The template serves this one binding and is not shared with others.
    const pages = { path: "/", template: new Text({ text: "{name}" }), templateShareable: false };
    const carousel = render(new Carousel({ pages, width: "400px", height: "200px" }).setModel(model));
    carousel.setActivePage(carousel.getPages()[1]);
    const shown = () => {
      flush();
      return carousel
        .getPages()
        .find((page) => page.getId() === carousel.getActivePage())
        ?.prop("text");
    };
    // The old entries stay the same objects here, while "b" moves from 1 to 2.
    model.setData([{ name: "c" }, ...model.getData()]);
    expect(shown()).toBe("b");
    // Now everything is a copy, so identity no longer helps to find the entry again; "b" moves on
    // to 3.
    model.setData(structuredClone([{ name: "d" }, ...model.getData()]));
    expect(shown()).toBe("b");
    // Another model with the first entry cut off: "b" goes back from 3 to 2.
    carousel.setModel(new JSONModel(structuredClone(model.getData()).slice(1)));
    expect(shown()).toBe("b");
  });

  test.for([0, 1])("Tab passes through page %i only", async (number) => {
    const pages = [0, 1].map(() => new VBox({ items: [new Button(), new Button()] }));
    const { carousel } = show(pages, { activePage: pages[number] });
    const after = render(new Button());
    render(new Toolbar({ content: new Button() }));
    const [first, second] = pages[number].getItems();
    carousel.focus();
    // Starting from the carousel, Tab must visit both buttons of the active page and then leave
    // for the button behind it. Shift and Tab have to come back to the second button, so the other
    // page is skipped in both directions.
    for (const [key, control] of [
      ["{Tab}", first],
      ["{Tab}", second],
      ["{Tab}", after],
      ["{Shift>}{Tab}{/Shift}", second],
    ] as const) {
      await keys(key);
      expect(document.activeElement).toBe(control.getDomRef());
    }
  });
});

describe("in combined use", () => {
  test("a listener that chooses another page has the last word", () => {
    const { carousel, pages } = show();
    // Runs while the outer call is still choosing page 2. That call must not overwrite page 1 when
    // it goes on.
    carousel.attachPageChanged(() => carousel.setActivePage(pages[1]));
    expect(carousel.setActivePage(pages[2]).getActivePage()).toBe(pages[1].getId());
  });

  test("next and previous work while the carousel is out of the document", () => {
    const { carousel, changes } = show();
    carousel.setVisible(false);
    flush();
    // The first step has no effect, as page 0 has nothing before it without a loop. Then come
    // "0>1", "1>0" and, with the loop on, "0>2".
    carousel.previous().next().setLoop(true).previous().previous();
    expect(changes).toEqual(["0>1", "1>0", "0>2"]);
  });

  test("the focus neither enters nor stays on a page that is out of view", async () => {
    const fields = [new Input(), new Input(), new Input()];
    const { carousel } = show(fields);
    carousel.focus();
    // Tab enters the first field, Shift and Tab go back to the carousel, the arrow turns to page
    // 1, and Tab enters its field, where "ab" is typed.
    await keys("{Tab}{Shift>}{Tab}{/Shift}{ArrowRight}{Tab}ab");
    // Takes the focused field out of view, which must commit its text and move the focus to the
    // carousel.
    carousel.next();
    expect(fields.map((field) => field.getProperty("value"))).toEqual(["", "ab", ""]);
    expect(document.activeElement).toBe(carousel.getDomRef());
  });

  test.each(["key", "click in a nested carousel"])("after a swipe, a link is followed by a %s", async (way) => {
    const link = new Link({ text: "Go", href: "#go" });
    const { carousel, shift } = show([new Text(), way === "key" ? link : new Carousel({ pages: [link] })]);
    // Prevents the default so that the link does not change the address of the test page. It
    // listens on the carousel, so it counts just the clicks that get that far.
    const followed = vi.fn((event: Event) => event.preventDefault());
    await mouse.drag(carousel, { x: -100 });
    // Waits until the link lies still at the carousel's left edge; a click during the slide could
    // miss it.
    await expect.poll(() => [shift(), boxOf(link).left]).toEqual([-400, boxOf(carousel).left]);
    carousel.getDomRef()!.addEventListener("click", followed);
    link.focus();
    await (way === "key" ? keys("{Enter}") : click(link));
    expect(followed).toHaveBeenCalledOnce();
  });
});

test("a finger scrolls a page that is higher than the carousel", async () => {
  await emulateTouch();
  const items = Array.from({ length: 40 }, (_, index) => new Text({ text: `Line ${index}` }));
  const { carousel } = show([new VBox({ items }), ...texts(1)]);
  await finger.drag(carousel, { y: -80 });
  // The finger moves 80 pixels, but the browser uses up part of that before it starts to scroll,
  // so the limit is lower.
  await expect.poll(() => boxOf(items[0]).top - boxOf(carousel).top).toBeLessThan(-30);
});
