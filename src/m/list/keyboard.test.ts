/*
 * Checks how the focus moves through a list by keyboard, and that it survives changes of the data
 * and renderings. The usual pattern puts the list between two buttons, presses keys one after
 * another and compares the text of whatever has the focus after each step. A row's text is that of
 * all its contents, so "bc" is a row with the buttons b and c. Bound rows are called E0, E1 and so
 * on.
 */
import { describe, expect, it, vi } from "vitest";
import { OLD_BROWSERS } from "../../../test/support/devices";
import { bootFrame } from "../../../test/support/frame";
import { click, focusedText, keys } from "../../../test/support/input";
import { flush, render } from "../../../test/support/stage";
import type JSONModel from "../../model/json/JSONModel";
import Button from "../button/Button";
import VBox from "../flexBox/VBox";
import { boundList, entries, modelOf, plainList } from "./fixtures/lists";
import CustomListItem from "./items/CustomListItem";
import List from "./List";

const SHIFT_TAB = "{Shift>}{Tab}{/Shift}";

/** Renders the list between two buttons, and focuses the first. */
function between(list: List): List {
  const before = render(new Button({ text: "before" }));
  render(list);
  render(new Button({ text: "behind" }));
  // Starting in front of the list means that the first Tab enters it.
  before.focus();
  return list;
}

/** Presses each key, and tells what has the focus after it. */
async function walk(...steps: string[]): Promise<unknown[]> {
  const stops = [];
  for (const step of steps) {
    await keys(step);
    stops.push(focusedText());
  }
  return stops;
}

const buttonRow = (...texts: string[]) => new CustomListItem({ content: texts.map((text) => new Button({ text })) });

describe("the keys of a list", () => {
  it.each(["{ArrowUp}", "{Tab}"])("go on with %s from the place of a deleted row, and reach no other", async (key) => {
    const list = boundList(modelOf(3), { mode: "Delete", delete: () => list.setModel(modelOf(2)) });
    between(list);
    // Moves to E2 and deletes it, whereupon the handler supplies only E0 and E1. The second Delete
    // below falls into the gap that E2 has left and must not act on a neighbour. From there both
    // keys lead to E1, now the last row.
    await keys("{Tab}{End}{Delete}");
    flush();
    await keys("{Delete}");
    expect(await walk(key)).toEqual(["E1"]);
  });

  it("stay with a button that got the focus between a change of the rows and their rendering", async () => {
    const list = boundList(modelOf(3));
    const button = new Button({ text: "next" });
    const box = render(new VBox({ items: [button, list] }));
    list.getItems()[1].focus();
    list.setModel(modelOf(3));
    // The user leaves the list before the new rows are rendered. The rendering of the whole box
    // must not pull the focus back to the row that had it.
    button.focus();
    box.invalidate();
    flush();
    expect(focusedText()).toBe("next");
  });

  it("move among the visible rows without wrapping, and tell the position", async () => {
    // The growing threshold doubles as the page size, so PageDown goes two rows on, from A to C.
    // The hidden row is neither a stop nor counted, which makes B the second of four.
    const list = plainList(["A", "hidden", "B", "C", "D"], { growingThreshold: 2 });
    list.getItems()[1].setVisible(false);
    between(list);
    const stops = await walk("{Tab}", "{ArrowUp}", "{PageDown}", "{End}", "{ArrowDown}", "{Home}", "{ArrowDown}");
    expect(stops).toEqual(["A", "A", "C", "D", "D", "A", "B"]);
    expect(document.activeElement).toHaveAttribute("aria-posinset", "2");
    expect(document.activeElement).toHaveAttribute("aria-setsize", "4");
    expect(list.getDomRef("listUl")).toHaveAttribute("aria-activedescendant", document.activeElement?.id);
  });

  it("make the list one tab stop, which returns to the row that was left", async () => {
    between(new List({ items: [buttonRow("a"), buttonRow("b", "c"), buttonRow("d")] }));
    // Tab visits the buttons of the current row only and then leaves the list, without stopping at
    // d. On the way back, Shift+Tab enters at c, the last button of the row that was left.
    expect(await walk("{Tab}", "{ArrowDown}", "{Tab}", "{Tab}", "{Tab}")).toEqual(["a", "bc", "b", "c", "behind"]);
    expect(await walk(SHIFT_TAB, SHIFT_TAB, SHIFT_TAB, SHIFT_TAB)).toEqual(["c", "b", "bc", "before"]);
  });

  it("leave a long list where it is scrolled", async () => {
    const list = render(plainList(Array.from("abcdefghijkl")), "height: 100px; overflow: auto");
    render(new Button({ text: "behind" }));
    list.getItems()[1].focus();
    const view = list.getDomRef()!.parentElement!;
    const before = view.scrollTop;
    expect(await walk("{Tab}")).toEqual(["behind"]);
    // Leaving the list moves the focus briefly to an element at its end, which would scroll there
    // if scrolling were not prevented.
    expect(view.scrollTop).toBe(before);
  });

  it("pass through the no-data row", async () => {
    between(plainList([]));
    expect(await walk("{Tab}", "{Tab}", SHIFT_TAB, SHIFT_TAB)).toEqual(["No data", "behind", "No data", "before"]);
  });

  it("switch with F7 between a row and the same place inside any row", async () => {
    between(new List({ items: [buttonRow("a", "b"), buttonRow("c", "d", "e"), buttonRow("f", "")] }));
    const stops = await walk("{Tab}", "{F7}", "{Tab}", "{F7}", "{ArrowDown}", "{F7}");
    // The place is remembered by its position: F7 left the first row from its second button, so it
    // enters the next row at d.
    expect(stops).toEqual(["ab", "a", "b", "ab", "cde", "d"]);
  });

  it("go on after one row, or the whole list, was rendered again", async () => {
    const list = render(plainList(["A", "B", "C"]));
    await click(list.getItems()[0]);
    list.getItems()[1].setCounter(1);
    flush();
    // The row was replaced by a new element, with its counter in the text, and the navigation has
    // to know that element.
    expect(await walk("{ArrowDown}")).toEqual(["B1"]);
    list.invalidate();
    flush();
    expect(await walk("{ArrowDown}")).toEqual(["C"]);
  });

  it.each([false, true])(
    "go back to the own row from its button after the data has changed (growing: %s)",
    async (growing) => {
      const template = new CustomListItem({ content: new Button({ text: "{title}" }) });
      const list = new List({ growing, items: { path: "/", template } }).setModel(modelOf(4));
      between(list);
      await keys("{Tab}{ArrowDown}{ArrowDown}{Tab}");
      list.setModel(modelOf(4));
      flush();
      expect(await walk(SHIFT_TAB, "{Tab}")).toEqual(["E2", "E2"]);
      // The new entry shifts E2 from index 2 to 3. A tab stop kept by index would now be on E1, so
      // it has to follow the row in which the user is.
      list.getModel<JSONModel>()!.setData([{ title: "new" }, ...entries(4)]);
      flush();
      expect(await walk(SHIFT_TAB, "{ArrowDown}")).toEqual(["E2", "E3"]);
    },
  );

  it("go on after many rows were rendered again, without a restart for each", async () => {
    const list = render(plainList(["A", "B", "C", "D", "E"]));
    await click(list.getItems()[0]);
    const restart = vi.spyOn(list, "setNavigationItems");
    for (const item of list.getItems().slice(1)) item.setCounter(1);
    flush();
    expect(await walk("{End}", "{ArrowUp}")).toEqual(["E1", "D1"]);
    // Four rows are rendered, but the first restarts the navigation at once and the other three
    // share one restart in a microtask.
    expect(restart).toHaveBeenCalledTimes(2);
  });

  it("select all rows, and then none, with Ctrl+A", async () => {
    const list = between(plainList(["A", "B"], { mode: "MultiSelect" }));
    const counts: number[] = [];
    list.attachSelectionChange(() => counts.push(list.getSelectedItems().length));
    // Space selects the first row, the first Ctrl+A both, and the second none, which gives the
    // counts 1, 2 and 0.
    await keys("{Tab} {Control>}aa{/Control}");
    expect(counts).toEqual([1, 2, 0]);
    // The browser's own Ctrl+A would have selected the text of the page.
    expect(getSelection()?.toString()).toBe("");
  });

  it("reach the growing trigger and get past it", async () => {
    between(boundList(modelOf(3), { growing: true, growingThreshold: 2 }));
    const more = "More[ 2 / 3 ]";
    // Two of three rows are shown, so the trigger follows E1. Alt with an arrow key jumps between
    // the rows and the trigger, and returns to the row that was left.
    expect(await walk("{Tab}", "{ArrowDown}", "{Alt>}{ArrowDown}{/Alt}")).toEqual(["E0", "E1", more]);
    expect(await walk("{Alt>}{ArrowUp}{/Alt}", "{Tab}", "{Tab}")).toEqual(["E1", more, "behind"]);
    expect(await walk(SHIFT_TAB, SHIFT_TAB)).toEqual([more, "E1"]);
  });

  it("are not followed on Android 4.0", async () => {
    const frame = await bootFrame({
      userAgent: OLD_BROWSERS.android4,
    });
    const list = new (frame.load("qel/m/List"))().placeAt("content");
    frame.core.applyChanges();
    // Pressing and focusing are what can start the navigation later on, so its absence is checked
    // after a click.
    await click(list);
    expect(list.getItemNavigation()).toBeUndefined();
  });
});
