/*
 * Drives ItemNavigation with real key presses and clicks, and checks where the focus, the tab stop
 * and the events end up. A pattern string becomes the markup of a box, and `navigate` attaches a
 * navigation to the rendered box and returns functions that read its current state. The long table
 * of keys covers the moves for several setups. The remaining tests follow the tab stop and the
 * hand-over between nested groups.
 */
import { describe, expect, it } from "vitest";
import { click, keys } from "../../../test/support/input";
import { owned, render } from "../../../test/support/stage";
import { KeyCodes } from "../../kit/keyCodes";
import { $, createEvent } from "../../platform/dom";
import { Box, Field } from "../fixtures/controls";
import ItemNavigation, { type NavigationEvent } from "./ItemNavigation";

type Configure = (navigation: ItemNavigation) => unknown;

/** One character per item: "o" can take the focus, "x" cannot, "-" is an empty entry, "i" holds a field. */
const MARKUP: Record<string, string> = {
  o: '<p tabindex="-1">item</p>',
  x: "<p>label</p>",
  "-": "<hr>",
  i: '<p tabindex="-1">cell <input></p>',
};

/**
 * Each character gives one top-level element, so an item's index is its place in the pattern: in
 * "o-xo" the label is item 2.
 */
const boxOf = (pattern: string) => new Box().setMarkup(pattern.replace(/./g, (kind) => MARKUP[kind]));

/**
 * Needs a box that is already rendered. The settings are applied before the navigation gets its
 * root and items.
 */
function navigate(box: Box, configure?: Configure) {
  const root = box.getDomRef()!;
  const items = Array.from(root.children as HTMLCollectionOf<HTMLElement>);
  const navigation = owned(new ItemNavigation());
  configure?.(navigation);
  box.addDelegate(navigation);
  // A rule is handed over as null but keeps its index, so the navigation and `items` count alike.
  navigation.setRootDomRef(root).setItemDomRefs(items.map((item) => (item.localName === "hr" ? null : item)));

  // Collects entries such as "AfterFocus 1". The listeners come after the setup, so nothing fired
  // during it is recorded.
  const events: string[] = [];
  for (const name of Object.values(ItemNavigation.Events)) {
    navigation.attachEvent(name, (event: NavigationEvent) => events.push(`${name} ${event.getParameter("index")}`));
  }
  // Gives -1 while the focus is on the root, outside the group or on a node within an item.
  const focused = () => items.findIndex((item) => item === document.activeElement);
  // Lists the root first, so "0 -1 -1 -1" means that the root is the tab stop and none of the
  // three items is.
  const tabIndices = () => [root, ...items].map((node) => node.getAttribute("tabindex") ?? "none").join(" ");
  return { navigation, root, items, events, focused, tabIndices };
}

const group = (pattern: string, configure?: Configure) => navigate(render(boxOf(pattern)), configure);

/** Tells whether the key was cancelled. */
async function press(text: string): Promise<boolean> {
  // The capturing listener only keeps the event, because the handlers that may cancel it run
  // later. With a modifier there are two keydown events, and the last one, that of the key itself,
  // counts.
  let last: Event | undefined;
  const note = (event: Event) => (last = event);
  window.addEventListener("keydown", note, true);
  // "Shift+End" gives the key "End" and the modifier "Shift", typed as "{Shift>}{End}{/Shift}".
  // Without a plus the modifier is undefined.
  const [key, modifier] = text.split("+").reverse();
  await keys(modifier ? `{${modifier}>}{${key}}{/${modifier}}` : `{${key}}`);
  window.removeEventListener("keydown", note, true);
  return Boolean(last?.defaultPrevented);
}

describe("keys", () => {
  const setups: Record<string, Configure> = {
    list: () => {},
    "bounded list": (it) => it.setCycling(false).setPageSize(5),
    grid: (it) => it.setColumns(3),
    "bounded grid": (it) => it.setColumns(3).setCycling(false),
    // Three columns that the arrows cannot leave. Home and End stay within the row unless Control
    // is held.
    month: (it) => it.setColumns(3, true).setPageSize(8).setHomeEndColumnMode(true, true),
    table: (it) => it.setColumns(3).setTableMode(true),
    "table list": (it) => it.setColumns(1).setTableMode(true, true),
  };
  // In rows of three, eight items leave the last row one short (6 and 7), while twelve fill four
  // rows.
  const EIGHT = "oooooooo";
  const TWELVE = "oooooooooooo";

  // The columns are setup, pattern, start, key and target. Without an outcome the key must be
  // cancelled and no border reported, even if the focus stays. In the grid of eight, down from 7
  // finds no item 10 and goes on at the top of the next column, 2. Up from 0 wraps to the bottom
  // of the last column, 2 + 3 = 5. In the bounded list, PageUp from 7 aims at 2, a label, and so
  // ends at 1.
  it.each<[string, string, number, string, number, ("border" | "left alone")?]>([
    ["list", "ooo", 2, "ArrowDown", 0],
    ["list", "ooo", 0, "ArrowLeft", 2],
    ["list", "o-xo", 0, "Shift+ArrowRight", 3],
    ["list", "xoo-", 2, "Home", 1],
    ["list", "xoo-", 1, "End", 2],
    ["list", "ooo", 1, "PageDown", 1],
    ["list", "ooo", 1, "Shift+End", 1, "left alone"],
    ["list", "ooo", 1, "Control+Home", 1, "left alone"],
    ["bounded list", "oox", 1, "ArrowDown", 1, "border"],
    ["bounded list", TWELVE, 9, "PageDown", 11],
    ["bounded list", "ooxooooo", 7, "PageUp", 1],
    ["grid", EIGHT, 7, "ArrowDown", 2],
    ["grid", EIGHT, 5, "ArrowDown", 0],
    ["grid", EIGHT, 0, "ArrowUp", 5],
    ["grid", EIGHT, 1, "ArrowUp", 6],
    ["grid", "oo", 0, "ArrowUp", 1],
    ["grid", "oo", 1, "ArrowDown", 0],
    ["bounded grid", `${EIGHT}x`, 5, "ArrowDown", 5],
    ["bounded grid", EIGHT, 0, "ArrowUp", 0],
    ["month", EIGHT, 5, "ArrowDown", 5, "border"],
    ["month", EIGHT, 5, "PageUp", 5, "border"],
    ["month", EIGHT, 4, "Home", 3],
    ["month", EIGHT, 6, "End", 7],
    ["month", EIGHT, 1, "Control+End", 7],
    ["table", TWELVE, 7, "PageUp", 1],
    ["table", TWELVE, 7, "PageDown", 10],
    ["table", TWELVE, 7, "End", 8],
    ["table", TWELVE, 7, "Control+Home", 0],
    ["table", TWELVE, 8, "ArrowRight", 8],
    ["table", TWELVE, 10, "ArrowDown", 10],
    ["table", "oxo", 0, "ArrowRight", 2],
    ["table", "oxx", 0, "ArrowRight", 0],
    ["table", "ooooxx", 2, "ArrowDown", 3],
    ["table list", "ooo", 1, "End", 2],
    ["table list", "ooo", 1, "ArrowRight", 1],
  ])("%s %s: from %i, %s leads to %i", async (setup, pattern, from, key, to, outcome) => {
    const { navigation, events, focused } = group(pattern, setups[setup]);
    navigation.focusItem(from);
    expect(await press(key)).toBe(outcome !== "left alone");
    expect([focused(), navigation.getFocusedIndex()]).toEqual([to, to]);
    // A border is reported with the index of the item that keeps the focus, hence `from`.
    expect(events.includes(`BorderReached ${from}`)).toBe(outcome === "border");
  });

  it("reports a move, and then a border", async () => {
    const { navigation, events } = group("oo", setups["bounded list"]);
    navigation.focusItem(0);
    // Empties the array that the listeners push to, which drops the events of the first focus.
    events.length = 0;
    await keys("{ArrowDown}{ArrowDown}");
    // The second key finds no further item, so item 1 is focused again before the border is
    // reported.
    expect(events).toEqual(["BeforeFocus 1", "AfterFocus 1", "FocusAgain 1", "BorderReached 1"]);
  });

  it("throws when no item at all can take the focus", () => {
    const { navigation, root, items } = group("oo");
    // Arrow keys do nothing while no item is focused, so the search needs a starting index.
    navigation.setFocusedIndex(0);
    for (const item of items) item.hidden = true;
    const event = createEvent("qelprevious", { target: root, keyCode: KeyCodes.ARROW_UP });
    // The handler is called directly because an error thrown in a dispatched event would not reach
    // `expect`. The search goes from 0 to 1, to 0 and to 1 again, and throws at this repeat.
    expect(() => navigation.onqelprevious(event)).toThrow("unable to select the previous one");
  });

  it("leaves a field in a table cell its clicks and keys", async () => {
    const { items } = group("io", setups["table list"]);
    // The field lies inside item 0 but is no item itself, so in table mode its keys are not
    // handled.
    const field = items[0].querySelector("input");
    await click(field);
    expect(await press("ArrowDown")).toBe(false);
    expect(document.activeElement).toBe(field);
  });
});

describe("the tab stop", () => {
  it("passes from the root to one item, within the items' range", () => {
    const { navigation, items, tabIndices } = group("ooo");
    expect(tabIndices()).toBe("0 -1 -1 -1");
    // Indices out of range are clamped: -5 becomes 0 and 99 becomes 2, the last of three. Cutting
    // the list to two items then moves the index to 1.
    navigation.setFocusedIndex(-5);
    expect(tabIndices()).toBe("-1 0 -1 -1");
    navigation.setFocusedIndex(99);
    expect(tabIndices()).toBe("-1 -1 -1 0");
    expect(navigation.setItemDomRefs(items.slice(0, 2)).getFocusedIndex()).toBe(1);

    navigation.destroy();
    expect([navigation.getFocusedIndex(), $.hasData(items[0])]).toEqual([-1, false]);
  });

  it("is entered once, at the first item that can take the focus, and returns to the selected item", async () => {
    const before = render(new Field());
    const { navigation, focused, tabIndices } = group("xooo");
    const after = render(new Field());
    before.focus();
    await keys("{Tab}");
    // Item 0 is a label without a tabindex, so the focus lands on item 1.
    expect(focused()).toBe(1);

    navigation.setSelectedIndex(3);
    // A single Tab has to leave the whole group. Only then does the tab stop go to the selected
    // item, which is why it is polled.
    await keys("{Tab}");
    expect(document.activeElement).toBe(after.getDomRef());
    await expect.poll(tabIndices).toBe("-1 none -1 -1 0");
  });

  it("follows a click on an item, but not one on the root", async () => {
    const { root, items, events } = group("oo");
    // The padding leaves a strip of the root that no item covers, and the click 5 pixels in hits
    // it.
    root.style.padding = "20px";
    const { left, top } = root.getBoundingClientRect();
    await click({ x: left + 5, y: top + 5 });
    expect(document.activeElement).toBe(root);

    await click(items[1]);
    await click(items[1]);
    // The list starts with the first click on the item, so the click on the root has fired
    // nothing.
    expect(events).toEqual(["BeforeFocus 1", "AfterFocus 1", "FocusAgain 1"]);
  });

  it("gives the arrows to a nested group from F2 until the focus leaves it", async () => {
    const innerBox = boxOf("oo");
    // The outer group has three items: a paragraph, the inner box and an empty box that cannot
    // take the focus.
    const outerBox = render(boxOf("o").addContent(innerBox).addContent(boxOf("")));
    const inner = navigate(innerBox);
    const outer = navigate(outerBox);
    outer.navigation.focusItem(0);

    await keys("{ArrowDown}");
    expect(inner.focused()).toBe(0);
    await keys("{F2}{ArrowDown}");
    expect(inner.focused()).toBe(1);
    // The inner group is at its last item and does not wrap, since it is nested. The outer group
    // takes the key, passes over the empty box and wraps to its item 0.
    await keys("{ArrowDown}");
    expect(outer.focused()).toBe(0);
    await expect.poll(() => $.data(inner.root, "qel.InNavArea")).toBe(true);
    expect(inner.tabIndices()).toBe("-1 -1 -1");

    // Back in navigation mode, the inner group ignores the second arrow, so the outer group moves
    // from it to item 0.
    await keys("{ArrowDown}{ArrowUp}");
    expect(outer.focused()).toBe(0);
  });
});
