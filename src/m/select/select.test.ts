/*
 * Tests the select, its list and picker, and the action select by rendering them, working them
 * with mouse and keys, and looking at the DOM, the boxes and the events. Most cases go through one
 * helper that renders a select and collects the text of each reported change, so an empty array
 * means that nothing was reported. Changes to models and items are followed by a flush before the
 * page is judged, while opening and closing are polled for. The phone and right-to-left cases run
 * in a frame with its own core and classes.
 */
import { describe, expect, it } from "vitest";
import { bootFrame } from "../../../test/support/frame";
import { boxOf, click, keys, tap } from "../../../test/support/input";
import { flush, logged, owned, render } from "../../../test/support/stage";
import type { SettingsOf } from "../../base/classes";
import Item from "../../core/items/Item";
import SeparatorItem from "../../core/items/SeparatorItem";
import JSONModel from "../../model/json/JSONModel";
import Button from "../button/Button";
import ActionSelect from "./ActionSelect";
import Select from "./Select";
import SelectList from "./SelectList";

const item = (text: string, enabled = true) => new Item({ text, key: text, enabled });
/**
 * The indexes matter below: Acorn 0 is disabled, Apple 1, the separator 2, avocado 3 and Banana 4.
 * The first item that can be selected is therefore Apple, and the lower-case avocado shows that
 * typing ignores case.
 */
const fruit = () => [item("Acorn", false), item("Apple"), new SeparatorItem(), item("avocado"), item("Banana")];

function setUp(settings: SettingsOf<"qel.m.Select"> = {}) {
  const select = render(new Select({ items: settings.items ?? fruit(), ...settings }));
  const changes: string[] = [];
  select.attachChange((event) => changes.push(event.getParameter("selectedItem").getText()));
  return { select, changes };
}

const shown = (select: Select) => select.$("label").text();
/**
 * There may be no picker yet at the first look; the optional chaining then yields undefined and
 * the polling goes on.
 */
const fullyOpen = (select: Select) => expect.poll(() => select.getPicker()?.oPopup?.getOpenState()).toBe("OPEN");
const closed = (select: Select) => expect.poll(() => select.isOpen()).toBe(false);

describe("the selection of a select", () => {
  // Each row starts from Banana and names the key and the label text expected after the change. An
  // unknown key is kept although Banana stays on show, and it takes effect as soon as an item with
  // that key is added.
  it.each<[string, (select: Select) => unknown, string, string]>([
    ["an empty key", (select) => select.setSelectedKey("Acorn").setSelectedItemId(""), "Apple", "Apple"],
    ["null", (select) => select.setSelectedItem(null), "Apple", "Apple"],
    ["an unknown key", (select) => select.setSelectedKey("Fig"), "Fig", "Banana"],
    ["a key whose item follows", (select) => select.setSelectedKey("Fig").addItem(item("Fig")), "Fig", "Fig"],
    ["an unknown id", (select) => select.setSelectedItemId("nobody").invalidate(), "Apple", "Apple"],
    ["removing it", (select) => owned(select.removeItem(4)!), "Apple", "Apple"],
    ["removing all", (select) => select.removeAllItems().map(owned), "", ""],
  ])("after %s", (_name, change, key, text) => {
    const { select, changes } = setUp({ selectedKey: "Banana" });
    change(select);
    flush();
    // The changes are spread into the compared array, so a single reported one would make it
    // longer than the expected pair: changes made by code must not be reported.
    expect([select.getSelectedKey(), shown(select), ...changes]).toEqual([key, text]);
    expect(select.getList()?.getSelectedItem()).toBe(select.getSelectedItem());
  });

  it("refuses what is no item, and is empty when only disabled items remain", () => {
    const warnings = logged("warning");
    const { select } = setUp({ items: [item("a", false), item("b")] });
    select.setSelectedItem("nobody");
    expect([warnings.length, shown(select)]).toEqual([1, "b"]);
    owned(select.removeItem(1)!);
    // Only the disabled item is left, and it must not step in as the selection.
    expect([select.getSelectedItem(), shown(select)]).toEqual([null, ""]);
  });

  it("is what a form submits", () => {
    const { select } = setUp({ selectedKey: "Banana" });
    const submitted = () => select.getDomRef<HTMLSelectElement>("select")?.value;
    expect(submitted()).toBe("Banana");
    select.setSelectedKey("avocado");
    // There is no flush after setting the key, so the native select has to follow at once.
    expect(submitted()).toBe("avocado");
  });

  it("follows its key and text through a binding, also after the list was shown", async () => {
    const rows = (...keys: string[]) => keys.map((key) => ({ key, text: key.toUpperCase() }));
    const model = new JSONModel({ key: "b", rows: rows("a", "b") });
    const template = owned(new Item({ key: "{key}", text: "{text}" }));
    const { select } = setUp({ selectedKey: "{/key}", items: { path: "/rows", template } });
    select.setModel(model);
    flush();
    // Opening and closing once makes sure that the list has been shown before the rows change.
    await fullyOpen(select.open());
    await closed(select.close());

    model.setProperty("/rows", rows("b", "c", "a"));
    flush();
    select.getItemAt("0")?.setText("Bee");
    flush();
    // The key b has moved from index 1 to index 0 in the new rows, and the selection has to move
    // with it.
    expect([select.getSelectedIndex(), shown(select)]).toEqual([0, "Bee"]);
    const clone = render(select.clone());
    expect(clone.getSelectedItem()).toBe(clone.getFirstItem());
    select.focus();
    // The typed c finds the text C, and the key reaches the model through the binding without
    // Enter or leaving the field.
    await keys("c");
    expect(model.getProperty("/key")).toBe("c");
  });

  it("is cloned with the items", () => {
    const clone = owned(setUp({ selectedKey: "avocado" }).select.clone());
    expect([clone.getItems().length, clone.getSelectedIndex()]).toEqual([5, 3]);
  });
});

describe("the keys of a select", () => {
  // All rows start at Apple. In the first, the third ArrowDown finds no further item, and Tab
  // reports the two steps as one change. In the second, the selection is back at Apple on Enter,
  // so there is nothing to report. In the third, the second a wraps around past the disabled Acorn
  // to Apple, and the last b finds no item other than Banana. In the fourth, Home moves to Apple,
  // but nothing follows that would report it. Escape keeps the step that was made in the open
  // list.
  it.each([
    ["{ArrowDown}{ArrowDown}{ArrowDown}{Tab}", ["Banana"]],
    ["{ArrowDown}{ArrowUp}{ArrowUp}{Enter}", []],
    ["a{Enter}a{Enter}B{Enter}b{Enter}", ["avocado", "Apple", "Banana"]],
    ["{End}{Enter}{PageUp}{Enter}{PageDown}{Enter}{Home}", ["Banana", "Apple", "Banana"]],
    ["{F4}{ArrowDown}{Escape}", ["avocado"]],
    [" {ArrowDown} ", ["avocado"]],
  ])("%s reports %j", async (pressed, expected) => {
    const { select, changes } = setUp();
    select.focus();
    await keys(pressed);
    await closed(select);
    expect(changes).toEqual(expected);
  });

  it("reports a step when the user leaves, and not at a rendering", async () => {
    const { select, changes } = setUp();
    select.focus();
    await keys("{ArrowDown}");
    // Rendering anew while the field has the focus must not be taken for the user leaving it.
    select.rerender();
    expect(changes).toEqual([]);
    await keys("{Tab}");
    expect(changes).toEqual(["avocado"]);
  });
});

describe("the picker of a select", () => {
  it("is wider than a narrow field whose items need more room", async () => {
    const { select } = setUp({ width: "100px", items: [item("Done"), item("In preparation")] });
    await click(select);
    await fullyOpen(select);
    const [first, last] = select.getItems().map(boxOf);
    // Equal heights show that the longer text has not wrapped onto a second line.
    expect([last.height, boxOf(select.getPicker()!).width > 100]).toEqual([first.height, true]);
  });

  it("is as wide as the field and flush with it, and a click picks", async () => {
    const { select, changes } = setUp({ width: "320px", items: [item("a"), item("long ".repeat(30))] });
    await click(select);
    await fullyOpen(select);
    const [field, popover] = [select, select.getPicker()!].map(boxOf);
    // The long item must not widen the popover: its limit is the larger of the field's 320px and
    // 16rem, which is 256px at a root font size of 16px.
    expect([popover.left, popover.top, popover.width]).toEqual([field.left, field.bottom, 320]);
    // The width is changed past the control, so the open popover has to notice it by itself. 280px
    // is still above the 16rem limit.
    select.getDomRef()!.style.width = "280px";
    await expect.poll(() => boxOf(select.getPicker()!).width).toBe(280);
    await click(select.getLastItem());
    await closed(select);
    expect([changes.length, document.activeElement, select.hasStyleClass("qelMSltPressed")]).toEqual([
      1,
      select.getDomRef(),
      false,
    ]);
  });

  it("keeps the selected entry in view", async () => {
    const { select } = setUp({ items: Array.from({ length: 80 }, (_, index) => item(`Item ${index}`)) });
    await click(select);
    await fullyOpen(select);
    await keys("{End}");
    const entry = select.getLastItem()!.getDomRef()!;
    expect(entry.getAttribute("aria-selected")).toBe("true");
    // Eighty entries are meant to need scrolling; the extra pixel allows for rounding.
    expect(entry.getBoundingClientRect().bottom).toBeLessThanOrEqual(innerHeight + 1);
    await click(select);
    await closed(select);
  });

  it("is a dialog on a phone, whose header shows the selection", async () => {
    const frame = await bootFrame({ device: "phone", config: { libs: "qel.m" } });
    // The frame has a document and core of its own, so the classes have to be loaded from it
    // rather than imported.
    const items = ["a", "b"].map((text) => new (frame.load("qel/ui/core/Item"))({ text }));
    const select = new (frame.load("qel/m/Select"))({ items }).placeAt("content");
    frame.core.applyChanges();
    await tap(select);
    await fullyOpen(select);
    const header = frame.document.querySelector<HTMLInputElement>(".qelMSltBar input");
    // The arrow is in the last 48 pixels.
    expect([header?.value, boxOf(header).right <= 360 - 48]).toEqual(["a", true]);
    await tap(items[1]);
    await closed(select);
    expect(shown(select)).toBe("b");
  });
});

it("a select keeps its text clear of the arrow on a right-to-left page", async () => {
  const frame = await bootFrame({ config: { libs: "qel.m", rtl: "true" } });
  const select = new (frame.load("qel/m/Select"))({ textDirection: "LTR" }).placeAt("content");
  frame.core.applyChanges();
  // The page's direction decides where the arrow and the padding go, here the left side, even
  // though the text itself runs from left to right.
  expect([select.$("arrow").position().left, select.$("label").css("padding-left")]).toEqual([0, "40px"]);
});

it("a select list on its own is worked by mouse and keys", async () => {
  const picked: string[] = [];
  const list = render(new SelectList({ selectedKey: "Banana", items: fruit() }));
  list.attachSelectionChange((event) => picked.push(event.getParameter("selectedItem").getText()));
  await click(list.getItemByKey("Banana"));
  await keys("{ArrowUp}{ArrowUp} {End}{Enter}");
  // The first value is the entry marked at the end, the others are the reported picks. Clicking
  // Banana, which is selected already, reports nothing, and the arrows pass avocado without
  // picking it; the space picks Apple and Enter picks Banana.
  expect([list.$().find(".qelMSelectListItemSelected").text(), ...picked]).toEqual(["Banana", "Apple", "Banana"]);
});

it("an action select opens for its buttons alone, which Tab reaches and removal leaves alive", async () => {
  const buttons = ["One", "Two"].map((text) => owned(new Button({ text })));
  const select = render(new ActionSelect({ buttons: ["nobody", ...buttons] }));
  await click(select);
  await fullyOpen(select);
  await keys("{Tab}");
  expect(document.activeElement).toBe(buttons[0].getDomRef());
  select.focus();
  await keys("{Shift>}{Tab}{/Shift}");
  expect(document.activeElement).toBe(buttons[1].getDomRef());

  // Index 1 is the first real button, since the unknown id "nobody" holds index 0. Removal returns
  // ids, not controls.
  expect(select.removeButton(1)).toBe(buttons[0].getId());
  expect(select.removeAllButtons()).toEqual(["nobody", buttons[1].getId()]);
  expect(select.getPicker()?.getContent()).toEqual([select.getList()]);
});

it("an action select leaves the buttons that it has shown to their owners", async () => {
  const [free, dependent] = [owned(new Button()), new Button()];
  const owner = owned(new Button({ dependents: dependent }));
  const select = render(new ActionSelect({ buttons: [free, dependent] }));
  await fullyOpen(select.open());
  select.destroy();
  expect([free.bIsDestroyed, dependent.bIsDestroyed]).not.toContain(true);
  owner.destroy();
  // The dependent button must still belong to its owner after having been shown in the select, so
  // it goes when the owner goes.
  expect(dependent.bIsDestroyed).toBe(true);
});

it("a select fires no change for what its model does, nor for a pick after it was disabled", async () => {
  const model = new JSONModel({ key: "a", items: ["a", "b"] });
  const items = { path: "/items", template: owned(new Item({ key: "{}", text: "{}" })) };
  const { select, changes } = setUp({ models: model, items, selectedKey: "{/key}" });
  // The first round replaces the items under an unchanged key, the second changes the key as well.
  // Focus and blur surround each, because leaving the field is a moment at which a change would be
  // reported.
  for (const key of ["a", "b"]) {
    select.focus();
    model.setData({ key, items: ["c", "b", "a"] });
    flush();
    select.getFocusDomRef()?.blur();
  }
  await fullyOpen(select.open());
  select.setEnabled(false);
  flush();
  // The picker was open when the select was disabled, so its entries can still be clicked, but the
  // key has to stay b.
  await click(select.getItemByKey("c"));
  expect([changes, model.getProperty("/key"), select.getList()?.getSelectedKey()]).toEqual([[], "b", "b"]);
});

it.each(["open", "closed"])(
  "a pick by arrow keys in an %s select is reported although the data comes again",
  async (state) => {
    const model = new JSONModel({ key: "a", items: ["a", "b", "c"] });
    const items = { path: "/items", template: owned(new Item({ key: "{}", text: "{}" })) };
    const { select, changes } = setUp({ models: model, items, selectedKey: "{/key}" });
    select.focus();
    if (state === "open") await fullyOpen(select.open());
    await keys("{ArrowDown}");
    // The first ArrowDown has already written b to the model, so the copy holds b too. The next
    // one leads to c, and the two steps are reported as a single change.
    select.setModel(new JSONModel(structuredClone(model.getData())));
    flush();
    await keys("{ArrowDown}{Enter}");
    expect([changes, select.getSelectedKey()]).toEqual([["c"], "c"]);
  },
);

it.each<[string, (select: Select, model: JSONModel) => unknown]>([
  ["takes the place of its own", (_, model) => model.setData([{ id: 2, key: "b" }])],
  ["a timer shows", (select) => select.bindElement("/1")],
])("a pick by arrow keys is not reported for another record that %s", async (_, change) => {
  // Both records end up with the key b, the first through ArrowDown. The key alone therefore
  // cannot show that the select has moved to another record, where the step made in the former one
  // must not be reported.
  const model = new JSONModel([
    { id: 1, key: "a" },
    { id: 2, key: "b" },
  ]);
  const items = ["a", "b"].map((key) => new Item({ key, text: key }));
  const { select, changes } = setUp({ models: model, items, selectedKey: "{key}" });
  select.bindElement("/0").focus();
  await keys("{ArrowDown}");
  change(select, model);
  select.getFocusDomRef()?.blur();
  expect([changes, select.getSelectedKey()]).toEqual([[], "b"]);
});

it.each([{}, { selectedKey: "{/key}" }])(
  "a select that nobody has set, with %o, shows the first of new items",
  (key) => {
    const model = new JSONModel({ key: "", items: ["a", "b"] });
    const items = { path: "/items", template: owned(new Item({ key: "{}", text: "{}" })) };
    const { select } = setUp({ models: model, items, ...key });
    model.setProperty("/items", ["x", "y"]);
    flush();
    // The select showed a without anybody choosing it, so it must not hold on to that key when a
    // is gone.
    expect([shown(select), select.getSelectedKey()]).toEqual(["x", "x"]);
  },
);
