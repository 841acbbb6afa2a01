/*
 * Drives the facet filter by mouse, touch and keys through its button strip, popover, summary bar
 * and dialog, also while bound data changes under an open list. The helpers at the top build a
 * filter from titles or from a model, read the button texts and open a list. Opening, closing and
 * rendering may finish later than the input that causes them, so many checks poll. Where a test
 * needs an event, it starts to wait before the input that leads to it, so that the event cannot be
 * missed. Two tests load a frame of their own, for a phone and for a right-to-left page.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { next } from "../../../test/support/events";
import { bootFrame } from "../../../test/support/frame";
import { centreOf, click, finger, keys, mouse, tap } from "../../../test/support/input";
import { flush, owned, render } from "../../../test/support/stage";
import type { SettingsOf } from "../../base/classes";
import JSONModel from "../../model/json/JSONModel";
import XMLModel from "../../model/xml/XMLModel";
import Button from "../button/Button";
import FacetFilter from "./FacetFilter";
import FacetFilterItem from "./FacetFilterItem";
import FacetFilterList from "./FacetFilterList";
import { facetList } from "./fixtures/facets";

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
/**
 * Reads the buttons as rendered, from left to right, so a change shows here only after the next
 * rendering.
 */
const labels = (filter: FacetFilter) =>
  filter
    .$("head")
    .find(".qelMBtnContent")
    .toArray()
    .map((node) => node.textContent);
/**
 * The index counts in `getLists()`, which still includes a list that is on display.
 */
const buttonOf = (filter: FacetFilter, index: number) => filter._getButtonForList(filter.getLists()[index]);
const focused = () => document.activeElement?.getAttribute("title");

/**
 * Makes one facet per character: "AB" gives the facets A and B, each with the values Red, Green
 * and Blue.
 */
function show(titles: string, settings: SettingsOf<"qel.m.FacetFilter"> = {}, css?: string): FacetFilter {
  const lists = titles.split("").map((title) => facetList(title, ["Red", "Green", "Blue"]));
  return render(new FacetFilter({ ...settings, lists }), css);
}

/** A filter with bound lists: the values of "Size" are "Size 1" and "Size 2". */
function showBound(...titles: string[]) {
  const facet = (title: string) => ({ title, values: [{ text: `${title} 1` }, { text: `${title} 2` }] });
  const model = new JSONModel(titles.map(facet));
  const value = new FacetFilterItem({ key: "{text}", text: "{text}" });
  const items = { path: "values", template: value, templateShareable: false };
  const template = new FacetFilterList({ title: "{title}", items });
  const filter = render(new FacetFilter({ lists: { path: "/", template } }).setModel(model));
  // `change` replaces the whole data, so a title that is not passed again loses its entry.
  return { filter, change: (...others: string[]) => model.setData(others.map(facet)) };
}

/**
 * Resolves only when the popup has finished opening. The list is on display earlier than that, and
 * a step taken in between would meet a popup that still moves.
 */
async function openList(filter: FacetFilter, index: number): Promise<void> {
  await click(buttonOf(filter, index));
  await expect.poll(() => filter._displayedList === filter.getLists()[index]).toBe(true);
  await expect.poll(() => filter._getPopover().oPopup?.getOpenState()).toBe("OPEN");
}

test("search, select, clear the search, load more, close", async () => {
  const list = facetList(
    "Colour",
    Array.from({ length: 500 }, (_, index) => `Shade ${index}`),
  );
  // The OK button is what the test presses later to close the popover.
  const filter = render(new FacetFilter({ lists: [list], showPopoverOKButton: true }));
  await openList(filter, 0);
  // While the popover shows the list, the list is taken out of the filter's own aggregation.
  expect(filter.getAggregation("lists", [])).toHaveLength(0);

  await click(find(".qelMFFPop input"));
  // Of "Shade 0" to "Shade 499", only the last contains "499", so the first item is that one.
  await keys("499");
  await click(list.getItems()[0]);
  // The only value in view is now selected, yet the checkbox for all values stays unticked.
  expect(find(".qelMFFCheckbar .qelMCb")?.ariaChecked).toBe("false");
  await click(find(".qelMFFPop input"));
  // Selects the text in the field and deletes it, which brings back the full list.
  await keys("{Control>}a{/Control}{Backspace}");
  list.getDomRef("trigger")?.focus();
  await keys("{Enter}");
  // Index 21 below exists only once enough items are loaded, so the test waits for the 40.
  await expect.poll(() => list.getItems().length).toBe(40);
  await click(list.getItems()[21]);

  const [closed] = await Promise.all([next(list, "listClose"), click(find(".qelMFFPop .qelMTB .qelMBtn"))]);
  // "Shade 499" was chosen under the search and is still reported after the search was cleared.
  expect(closed.selectedKeys).toEqual({ "Shade 499": "Shade 499", "Shade 21": "Shade 21" });
  await expect.poll(() => labels(filter)).toEqual(["Colour (2)"]);
  // With one value left, the button shows its text in place of the count.
  list.removeSelectedKey("Shade 21");
  await expect.poll(() => labels(filter)).toEqual(["Colour (Shade 499)"]);
});

test("one list closes before the next opens, and a removed facet comes back last", async () => {
  const filter = show("ABC", { showPersonalization: true });
  const [a, b] = filter.getLists();
  const events: string[] = [];
  a.attachListClose(() => events.push("close A"));
  b.attachListOpen(() => events.push("open B"));
  await openList(filter, 0);
  // Presses the button of B while the popover of A is still open, so closing and opening overlap.
  await openList(filter, 1);
  expect(events).toEqual(["close A", "open B"]);

  await click(b.getItems()[0]);
  await click(find(".qelMFFLVisibleRemoveIcon"));
  await expect.poll(() => labels(filter)).toEqual(["A (All)", "C (All)"]);
  // B was first between A and C and had a value selected. It comes back at the end and without
  // that selection.
  b.setActive(true);
  await expect.poll(() => labels(filter)).toEqual(["A (All)", "C (All)", "B (All)"]);
});

test("a press on the button of an open list does nothing, and on that of a closing one opens it again", async () => {
  const filter = show("AB");
  const [a, b] = filter.getLists();
  const opened = vi.fn();
  // Both lists share one mock, so a single call at the end also proves that B never opened.
  a.attachListOpen(opened);
  b.attachListOpen(opened);
  await openList(filter, 0);
  // The button of another list has been pressed just before.
  buttonOf(filter, 1).firePress();
  await click(buttonOf(filter, 0));
  filter._getPopover().close();
  await next(a, "listClose");
  // The popover leaves the aggregation only after it has closed. The timer below then gives a
  // delayed opening the chance to happen before the calls are counted.
  await expect.poll(() => filter.getAggregation("popover")).toBeNull();
  await new Promise((done) => setTimeout(done));
  expect(opened).toHaveBeenCalledOnce();

  await openList(filter, 0);
  filter._getPopover().close();
  // The press comes right after `close()`, while the list is still closing, and has to lead to a
  // new `listOpen`.
  buttonOf(filter, 0).firePress();
  await next(a, "listOpen");
});

test("a bound list that is on display stays there, with the choice under way, when others come", async () => {
  const { filter, change } = showBound("Colour", "Size");
  await openList(filter, 1);
  const list = filter.getLists()[1];
  // The button stays down while the data changes. The press counts only if the item under the
  // pointer is still there when the button is released.
  await mouse.down(list.getItems()[0]);
  change("Brand", "Colour", "Size");
  flush();
  await mouse.up();
  await expect.poll(() => list.getSelectedKeys()).toEqual({ "Size 1": "Size 1" });
  // "Brand" comes in front, so the same list object moves from index 1 to 2 without leaving the
  // popover.
  expect([filter.getLists().indexOf(list), filter._displayedList === list]).toEqual([2, true]);

  // "Size" has no entry any more, so its list cannot stay open.
  change("Colour");
  await expect.poll(() => find(".qelMFFPop")).toBeNull();
  await expect.poll(() => labels(filter)).toEqual(["Colour (All)"]);
});

test("bound lists keep what is selected in them as long as their entries exist", async () => {
  const { filter, change } = showBound("Colour", "Size");
  filter.getLists()[1].setSelectedKeys({ "Size 2": "Size 2" });
  // "Colour" moves from index 0 to 2 and "Brand" takes its place, without taking over anything
  // from it.
  change("Brand", "Size", "Colour");
  await expect.poll(() => labels(filter)).toEqual(["Brand (All)", "Size (Size 2)", "Colour (All)"]);
  await openList(filter, 1);
  // Adds "Size 1" to "Size 2", which gives the count of 2 that has to survive the next change.
  await click(filter.getLists()[1].getItems()[0]);
  await Promise.all([next(filter.getLists()[1], "listClose"), keys("{Escape}")]);
  await click(render(new Button()));
  change("Size", "Colour");
  await expect.poll(() => labels(filter)).toEqual(["Size (2)", "Colour (All)"]);
  // The entry of "Size" is gone, and "Brand" at the same index as a former list starts with
  // nothing selected.
  change("Colour", "Brand");
  await expect.poll(() => labels(filter)).toEqual(["Colour (All)", "Brand (All)"]);
});

test("a facet that was pressed opens, and one that is closing is reported, although others come meanwhile", async () => {
  const model = new JSONModel(["Colour", "Size"].map((title) => ({ title })));
  const closed: string[] = [];
  const template = new FacetFilterList({
    title: "{title}",
    // The listener stands on the template, so each list made from it reports its own title.
    listClose: (event) => closed.push(event.getSource().getTitle()),
  });
  const filter = render(new FacetFilter({ lists: { path: "/", template } }).setModel(model));
  await click(buttonOf(filter, 0));
  // The data changes before the list has opened. Index 0 is now "Brand", but the list that opens
  // must be the one that was pressed.
  model.setData(["Brand", "Colour", "Size"].map((title) => ({ title })));
  await expect.poll(() => filter._displayedList?.getTitle()).toBe("Colour");

  const popover = filter._getPopover();
  await expect.poll(() => popover.oPopup?.getOpenState()).toBe("OPEN");
  await Promise.all([next(popover, "afterClose"), keys("{Escape}")]);
  // The data changes again as soon as the popover has closed. The comparison with a list of one
  // title also rules out a second report.
  model.setData(["Colour", "Size"].map((title) => ({ title })));
  await expect.poll(() => closed).toEqual(["Colour"]);
});

test("a list that is removed while it is shown does not come back", async () => {
  const filter = show("AB");
  await openList(filter, 0);
  // The list is on display and so outside the aggregation, but `removeList` has to find it all the
  // same.
  filter.removeList(filter.getLists()[0])?.destroy();
  await expect.poll(() => find(".qelMFFPop")).toBeNull();
  await expect.poll(() => labels(filter)).toEqual(["B (All)"]);
});

test("the summary bar leads through the dialog to a facet's values", async () => {
  const reset = vi.fn();
  const filter = show("AB", { type: "Light", reset });
  const [a, b] = filter.getLists();
  // Sets the count only on closing, so the facet's entry has to be rendered again after the way
  // back to show it.
  a.attachListClose(() => a.setAllCount(7));
  const dialog = filter._getFacetDialog();
  // Starts a navigation in the dialog and waits until the transition is over, when the focus has
  // been set.
  const navigate = (selector: string) =>
    Promise.all([next(dialog.getContent()[0], "afterNavigate"), click(find(selector))]);
  // The first button in the bar is the one for the reset. Its press must not open the dialog as
  // well.
  await click(filter.$().find(".qelMBtn")[0]);
  expect([reset.mock.calls.length, dialog.isOpen()]).toEqual([1, false]);

  await Promise.all([next(dialog, "afterOpen"), click(filter._getSummaryBar())]);
  await navigate(".qelMFFDialog .qelMSLI");
  // The focus is on the first value after the navigation, so Space selects Red, and Arrow Down
  // with Space selects Green.
  await keys(" {ArrowDown} ");
  await navigate(".qelMFFDialog [id$=navButton]");
  // The entry's text is its title followed by its counter, hence "A7". That it is the active
  // element shows that the focus came back to it.
  await expect.poll(() => document.activeElement?.textContent).toMatch(/^A7/);
  await navigate(".qelMFFDialog .qelMSLI:last-child");
  await click(b.getItems()[2]);
  // Closes the dialog straight from the page of B. The list must go back and report its closing
  // without the way over the facet page.
  await Promise.all([next(b, "listClose"), click(dialog.getBeginButton())]);
  flush();
  expect(filter.$().find(".qelMText").text()).toBe("Filtered by A (Red, Green) and B (Blue)");
});

test("on a phone, a value is searched and selected through the summary bar and the dialog", async () => {
  const frame = await bootFrame({ device: "phone" });
  // The classes are loaded from the frame, so that the controls belong to its document and its
  // device settings.
  const template = new (frame.load("qel/m/FacetFilterItem"))({ text: "{text}" });
  const list = new (frame.load("qel/m/FacetFilterList"))({ title: "Colour", items: { path: "/", template } });
  const shades = Array.from({ length: 500 }, (_, index) => ({ text: `Shade ${index}` }));
  list.setModel(new (frame.load("qel/ui/model/json/JSONModel"))(shades));
  const filter = new (frame.load("qel/m/FacetFilter"))({ type: "Simple" }).addList(list).placeAt("content");
  const dialog = filter._getFacetDialog();
  // Renders now, because the tap below needs the summary bar on the page.
  frame.core.applyChanges();

  await Promise.all([next(dialog, "afterOpen"), tap(filter._getSummaryBar())]);
  await Promise.all([next(dialog.getContent()[0], "afterNavigate"), tap(dialog.$().find(".qelMSLI")[0])]);
  await tap(list._getSearchField());
  await keys("499");
  // The texts of all matching items are joined, so this also proves that a single value is left.
  await expect.poll(() => list.$().find(".qelMFFLI").text()).toBe("Shade 499");
  await tap(list.getItems()[0]);
  await Promise.all([next(list, "listClose"), tap(dialog.getBeginButton())]);
  await expect.poll(() => filter.$().find(".qelMText").text()).toBe("Filtered by Colour (Shade 499)");
});

test("the tab chain leads to the neighbours of the filter", () => {
  const filter = show("AB");
  // Plain buttons around the filter's container serve as its neighbours. They stand outside what
  // the stage renders, so the test removes them itself.
  const [before, after] = [document.createElement("button"), document.createElement("button")];
  filter.$().parent().before(before).after(after);
  onTestFinished(() => [before, after].forEach((button) => button.remove()));
  // False leads backwards and true forwards. The forward call runs second, so the focus ends on
  // the button after the filter.
  expect([filter._navToTabChain(false), filter._navToTabChain(true)]).toEqual([before, after]);
  expect(document.activeElement).toBe(after);
});

test("keys move along the strip, and between it and the reset button", async () => {
  buttonOf(show("ABCDEFGH"), 0).focus();
  // Each row goes on from where the one before has left the focus. The page keys and Control with
  // an arrow move by five: from A at 0 to F at 5, or from B at 1 to G at 6. The strip does not
  // wrap: from G, the first Arrow Down reaches H at 7 and the second stays there.
  for (const [key, title] of [
    ["{PageDown}", "F (All)"],
    ["{Control>}{ArrowLeft}{/Control}", "A (All)"],
    ["{ArrowRight}", "B (All)"],
    ["{Tab}", "Reset"],
    ["{ArrowLeft}", "Reset"],
    ["{End}", "H (All)"],
    ["{Tab}{Shift>}{Tab}{/Shift}", "H (All)"],
    ["{Escape}", "A (All)"],
    ["{ArrowRight}", "B (All)"],
    ["{Control>}{ArrowDown}{/Control}", "G (All)"],
    ["{Control>}{ArrowUp}{/Control}", "B (All)"],
    ["{Control>}{ArrowRight}{/Control}", "G (All)"],
    ["{ArrowDown}{ArrowDown}", "H (All)"],
    ["{ArrowUp}{PageUp}", "B (All)"],
    ["{Home}", "A (All)"],
  ]) {
    await keys(key);
    // The keys are passed as the message, so that a failure names its step.
    expect(focused(), key).toBe(title);
  }
});

test("End reaches the add button, and Tab and Shift+Tab leave a strip without a reset button", async () => {
  // The entries are rendered in the order of the array, which puts the filter between the two
  // buttons.
  const [before, filter, after] = [
    render(new Button({ tooltip: "before" })),
    show("AB", { showPersonalization: true, showReset: false }),
    render(new Button({ tooltip: "after" })),
  ];
  before.focus();
  // The add button counts as the last stop of the strip. Tab leaves the strip from any of its
  // stops at once, and Shift+Tab comes back to the stop that had the focus before.
  for (const [key, title] of [
    ["{Tab}", "A (All)"],
    ["{End}", "Add Facet List"],
    ["{Tab}", "after"],
    ["{Shift>}{Tab}{/Shift}", "Add Facet List"],
    ["{Home}{Shift>}{Tab}{/Shift}", "before"],
  ]) {
    await keys(key);
    expect(focused(), key).toBe(title);
  }
  // The first call has already moved the focus, and the second still finds the button before the
  // filter. The search therefore depends on the filter and not on the focus.
  expect([filter._navToTabChain(true), filter._navToTabChain(false)]).toEqual([after.getDomRef(), before.getDomRef()]);
});

test("the open dialog follows a binding that replaces the lists, and a bound list stays open when ticked", async () => {
  // The values carry no key, so their text appears as the key in the event below. `selected` is
  // bound, so each tick is written to the model, which must not close the list.
  const item = owned(new FacetFilterItem({ selected: "{on}", text: "{text}" }));
  const template = owned(new FacetFilterList({ title: "{title}", items: { path: "values", template: item } }));
  const facet = (title: string) => ({ title, values: [{ text: "x" }, { text: "y" }] });
  const model = new JSONModel([facet("A"), facet("B")]);
  const filter = render(new FacetFilter({ lists: { path: "/", template } }).setModel(model));
  await openList(filter, 1);
  const list = filter.getLists()[1];
  // The items are read once, so the second click works only if the first tick has not replaced
  // them.
  for (const value of list.getItems()) await click(value);
  const [closed] = await Promise.all([next(list, "listClose"), keys("{Escape}")]);
  expect(closed.selectedKeys).toEqual({ x: "x", y: "y" });

  await next(filter.openFilterDialog()._getFacetDialog(), "afterOpen");
  // Replaces both facets while the dialog is open. The press that follows must open the new list
  // and not one from the earlier data.
  model.setData([facet("C")]);
  flush();
  expect(find(".qelMFFDialog .qelMListUl")?.textContent).toBe("C");
  await click(find(".qelMFFDialog .qelMLIB"));
  await expect.poll(() => filter._displayedList?.getTitle()).toBe("C");
});

test("the arrow keys go on in an open list when its document is loaded again", async () => {
  const model = new XMLModel();
  // Parses the same text again, which gives new nodes with equal values.
  const load = () => model.setXML("<all><facet title='A'><value text='1'/><value text='2'/></facet></all>");
  load();
  const value = new FacetFilterItem({ key: "{@text}", text: "{@text}" });
  const items = { path: "value", template: value, templateShareable: false };
  const template = new FacetFilterList({ title: "{@title}", items });
  const filter = render(new FacetFilter({ lists: { path: "/all/facet", template } }).setModel(model));
  await openList(filter, 0);
  // The focus has to survive the loading and the rendering, or Arrow Down would not lead from the
  // first value to the second.
  filter._displayedList?.getItems()[0].focus();
  load();
  flush();
  await keys("{ArrowDown}");
  expect(document.activeElement?.textContent).toBe("2");
});

test("Delete removes the facet that has the focus, wherever its list stands", async () => {
  const filter = show("ABC", { showPersonalization: true });
  // Puts A last, so the strip reads B, C, A while `getLists()` still has A at index 0 and B at 1.
  filter.getLists()[0].setSequence(5);
  flush();
  buttonOf(filter, 1).focus();
  await keys("{Delete}");
  await expect.poll(() => labels(filter)).toEqual(["C (All)", "A (All)"]);
  // The focus goes to the facet that follows B on the strip.
  expect(focused()).toBe("C (All)");
});

test("an overflowing strip scrolls by its arrows and by finger", async () => {
  // Twelve buttons do not fit into 300 pixels, so the strip has to scroll. At the start there is
  // nothing to scroll back to.
  const filter = show("ABCDEFGHIJKL", {}, "width: 300px");
  const [head] = filter.$("head");
  await expect.poll(() => filter.$().is(".qelMFFScrolling.qelMFFNoScrollBack")).toBe(true);
  await click(filter._getScrollingArrow("right"));
  await expect.poll(() => head.scrollLeft).toBe(264);

  filter._enableTouchSupport();
  const { x, y } = centreOf(head);
  // Dragging 80 pixels to the right pulls earlier facets into view: from 264, the position falls
  // to about 184. The limit of 220 leaves room for a drag that is not followed exactly.
  await finger.drag({ x, y }, { x: x + 80, y });
  expect(head.scrollLeft).toBeLessThan(220);
});

test("on a right-to-left page, the arrow that leads on scrolls to the left", async () => {
  const frame = await bootFrame({ width: 300, query: "?qel-ui-rtl=true" });
  const filter = new (frame.load("qel/m/FacetFilter"))().placeAt("content");
  for (const title of "ABCDEFGHIJKL") filter.addList(new (frame.load("qel/m/FacetFilterList"))({ title }));
  await expect.poll(() => filter.$().is(".qelMFFScrolling.qelMFFNoScrollBack")).toBe(true);
  await click(filter._getScrollingArrow("right"));
  // On a right-to-left page `scrollLeft` starts at 0 and falls below it, so the same step of 264
  // pixels is negative here.
  await expect.poll(() => filter.getDomRef("head")?.scrollLeft).toBe(-264);
  await expect.poll(() => filter.$().is(".qelMFFNoScrollBack")).toBe(false);
});

test("the summary and the open dialog show a title and a count that arrive late", async () => {
  const filter = show("A", { type: "Light" });
  const [list] = filter.getLists();
  list.setSelectedKeys({ Red: "Red" });
  const dialog = filter.openFilterDialog()._getFacetDialog();
  await next(dialog, "afterOpen");
  // The filter's lists stay the same ones, so the dialog has to update the row it already shows.
  list.setTitle("Colour");
  flush();
  // No count has been set yet, so the entry in the dialog is the bare title. With a count of 7, it
  // reads "Colour7".
  expect([filter.$().text(), dialog.$().find("li").text()]).toEqual(["Filtered by Colour (Red)", "Colour"]);
  list.setAllCount(7);
  flush();
  expect(dialog.$().find("li").text()).toBe("Colour7");
});
