/*
 * Tests the combo box through real key presses, clicks and taps, and through its model and its
 * methods. Most tests build a box with setUp, act on it, and compare the field, the selected key
 * and the log of fired events in one expectation. The log keeps selection and commit apart,
 * because a choice can be made long before it is committed. Opening and closing take time, so
 * tests poll for those states, while flush is called where a rendering must be done before the
 * next step.
 */
import { describe, expect, it } from "vitest";
import { recordEvents } from "../../../test/support/events";
import { bootFrame } from "../../../test/support/frame";
import { click, keys, tap } from "../../../test/support/input";
import { flush, logged, owned, render } from "../../../test/support/stage";
import type { SettingsOf } from "../../base/classes";
import Item from "../../core/items/Item";
import JSONModel from "../../model/json/JSONModel";
import IconTabBar from "../iconTabBar/IconTabBar";
import IconTabFilter from "../iconTabBar/IconTabFilter";
import Input from "../input/Input";
import ComboBox from "./ComboBox";

/**
 * Keys are the texts in lower case, and Cherry is the one disabled item, for the tests that step
 * past it.
 */
const item = (text: string) => new Item({ text, key: text.toLowerCase(), enabled: text !== "Cherry" });

/**
 * The settings are spread last, so a test can replace the items or the width. The log holds a
 * selection change as the item's text, or none without an item, and a commit as the value after an
 * equals sign.
 */
function setUp(settings: SettingsOf<"qel.m.ComboBox"> = {}, texts = ["Apple", "banana", "bandana", "Cherry", "Date"]) {
  const box = render(new ComboBox({ items: texts.map(item), width: "320px", ...settings }));
  const fired: string[] = [];
  box.attachSelectionChange((event) => fired.push(event.getParameter("selectedItem")?.getText() ?? "none"));
  box.attachChange((event) => fired.push(`=${event.getParameter("value")}`));
  return { box, fired };
}

/** The field's text, with its selection in brackets. */
function fieldOf(box: ComboBox): string {
  // With the caret after ba and the rest of banana selected, this gives ba[nana]; an empty pair of
  // brackets marks a bare caret.
  const [text, { selectionStart: start, selectionEnd: end }] = [box.getValue(), box.getFocusInfo()];
  return `${text.slice(0, start)}[${text.slice(start, end)}]${text.slice(end)}`;
}

/**
 * Reads the rows from the document and not from the list's items, so a filtered list yields just
 * the rows that it has rendered. The list must have been rendered already.
 */
function shownRows(box: ComboBox): string[] {
  flush();
  return Array.from(box.getList()!.getDomRef()!.querySelectorAll(".qelMComboBoxBaseItem"), (row) => row.textContent);
}

/**
 * Undefined until the box has a picker. Unlike isOpen, this tells a popup that is still opening or
 * closing from one that has finished.
 */
const stateOf = (box: ComboBox) => box.getPicker()?.oPopup?.getOpenState();

describe("typing into a combo box", () => {
  it("filters, completes and selects, and commits only with Enter", async () => {
    const { box, fired } = setUp();
    await click(box);
    await keys("ba");
    expect([fieldOf(box), ...shownRows(box)]).toEqual(["ba[nana]", "banana", "bandana"]);
    await keys("{ArrowDown}");
    // The field shows bandana already, but the value property stays empty, because nothing has
    // been committed yet.
    expect([fieldOf(box), box.getSelectedKey(), box.getProperty("value")]).toEqual(["ba[ndana]", "bandana", ""]);
    await keys("{Enter}");
    // Typing b selects banana, and the a that follows fires nothing, as banana stays selected. The
    // arrow key selects bandana, and Enter adds the commit.
    expect([fieldOf(box), ...fired]).toEqual(["bandana[]", "banana", "bandana", "=bandana"]);
    await expect.poll(() => box.isOpen() || box.isFiltered()).toBe(false);
  });

  it("keeps the keys that come after Tab in the next field, although the list is still opening", async () => {
    const { box } = setUp();
    const next = render(new Input());
    await click(box);
    await keys("ba{Tab}12");
    // The last keys are typed only after the popup has closed, which proves that closing does not
    // pull the focus back to the box.
    await expect.poll(() => stateOf(box)).toBe("CLOSED");
    await keys("34");
    expect([box.getValue(), next.getDomRef<HTMLInputElement>("inner")?.value]).toEqual(["banana", "1234"]);
  });

  it("completes a text in which a typed pair of letters is one", async () => {
    const { box } = setUp({}, ["Hauptstraße"]);
    await click(box);
    // A single s is only half of the pair that matches ß, so the item is selected but its text is
    // not completed. The second s turns the pair into ß and leaves the e as the completion.
    await keys("hauptstras");
    expect([fieldOf(box), box.getSelectedKey()]).toEqual(["Hauptstras[]", "hauptstraße"]);
    await keys("s");
    expect(fieldOf(box)).toBe("Hauptstraß[e]");
    await keys("e{Enter}");
    expect([box.getValue(), box.getSelectedKey()]).toEqual(["Hauptstraße", "hauptstraße"]);
  });

  it("commits when a finger taps another tab, which takes the field away", async () => {
    const fired: string[] = [];
    const box = new ComboBox({ change: (event) => void fired.push(event.getParameter("value")) });
    const items = [new IconTabFilter({ text: "One", content: box }), new IconTabFilter({ text: "Two" })];
    render(new IconTabBar({ expandable: false, items }));
    await click(box);
    await keys("new");
    // The tap is the only thing that can commit here, as neither Enter nor Tab has been pressed.
    await tap(items[1].getDomRef());
    expect(fired).toEqual(["new"]);
  });

  it("does not complete after Backspace, and drops the selection for a text of its own", async () => {
    const { box, fired } = setUp();
    await click(box);
    await keys("b{Backspace}");
    // Backspace removes the completed part and leaves the typed b. Banana stays selected, so the
    // log gains no entry until the x makes a text that no item begins with.
    expect([fieldOf(box), ...fired]).toEqual(["b[]", "banana"]);
    await keys("x");
    expect([fieldOf(box), box.getSelectedKey(), ...fired]).toEqual(["bx[]", "", "banana", "none"]);
    await expect.poll(() => box.isOpen()).toBe(false);
  });

  it("keeps text, caret, filter and the open list through a rendering", async () => {
    const { box } = setUp();
    await click(box);
    await keys("b");
    await expect.poll(() => stateOf(box)).toBe("OPEN");
    // The new item forces a rendering while the list is filtered by b. Bay joins the rows, and
    // Apple and Date stay out, so the filter has survived; the next key shows that the caret has
    // too.
    box.addItem(item("Bay"));
    expect(shownRows(box)).toEqual(["banana", "bandana", "Bay"]);
    await keys("a");
    expect([fieldOf(box), stateOf(box)]).toEqual(["ba[nana]", "OPEN"]);
    await keys("{Tab}");
    await expect.poll(() => box.isOpen()).toBe(false);
  });
});

describe("the list of a combo box", () => {
  it("shows long entries in full, also below a narrow field", async () => {
    const { box } = setUp({ width: "100px" }, ["Tea", "Reinigungsmittel", "Unterlegscheibe verzinkt M8"]);
    await click(box.getOpenArea());
    await expect.poll(() => stateOf(box)).toBe("OPEN");
    const titles = [...box.getList()!.$().find(".qelMSLITitleOnly")];
    // A title whose content is no wider than its box is not cut off. The equal heights checked
    // next show that the longer entry has not been wrapped either.
    for (const title of titles) expect(title.scrollWidth).toBeLessThanOrEqual(title.clientWidth);
    expect(titles[1].offsetHeight).toBe(titles[0].offsetHeight);
  });

  it("opens flush under the field, and a click chooses without committing", async () => {
    const { box, fired } = setUp();
    await click(box.getOpenArea());
    await expect.poll(() => stateOf(box)).toBe("OPEN");
    const [field, list] = [box.getFocusDomRef()!, box.getPicker()!.getDomRef()!].map((n) => n.getBoundingClientRect());
    expect([list.left, list.top, list.width]).toEqual([field.left, field.bottom, 320]);
    // Changes the element directly, without a rendering, so the open list has to notice the new
    // size by itself.
    box.getDomRef()!.style.width = "280px";
    await expect.poll(() => box.getPicker()!.getDomRef()!.offsetWidth).toBe(280);

    await click(box.getListItem(box.getItemByKey("date")));
    await expect.poll(() => box.isOpen()).toBe(false);
    // The log has no entry with an equals sign: the click has selected Date but not committed it.
    expect([fieldOf(box), ...fired]).toEqual(["Date[]", "Date"]);
    expect(document.activeElement).toBe(box.getFocusDomRef());

    box.addItem(item("Elder"));
    flush();
    await keys("{F4}");
    // The five items from the start and Elder make six, so the disabled Cherry has a row as well.
    expect(shownRows(box)).toHaveLength(6);
    await keys("{Escape}");
    await expect.poll(() => box.isOpen()).toBe(false);
  });

  it("commits a finger's choice, which takes the focus from the field", async () => {
    const { load, core } = await bootFrame({ device: "tablet", config: { libs: "qel.m" } });
    // The classes come from the frame, which has a tablet as its device, and not from this
    // module's imports.
    const apple = new (load("qel/ui/core/Item"))({ text: "Apple" });
    const box = new (load("qel/m/ComboBox"))({ items: apple }).placeAt("content");
    const fired = recordEvents(box, "change");
    core.applyChanges();
    await tap(box.getOpenArea());
    await expect.poll(() => stateOf(box)).toBe("OPEN");
    await tap(box.getListItem(apple));
    await expect.poll(() => fired).toEqual([["change", { value: "Apple", newValue: "Apple" }]]);
  });

  it("can be a dialog, whose header shows the selection", async () => {
    const { box, fired } = setUp({ selectedKey: "date" });
    box.setPickerType("Dialog");
    await click(box.getOpenArea());
    await expect.poll(() => stateOf(box)).toBe("OPEN");
    // The header has a field of its own, which must show the selected text as soon as the dialog
    // is open.
    expect(box.getPicker()?.$().find("input").val()).toBe("Date");
    await click(box.getListItem(box.getItemByKey("apple")));
    await expect.poll(() => box.isOpen()).toBe(false);
    expect([fired, box.getValue()]).toEqual([["Apple"], "Apple"]);
  });

  it("is stepped through while closed, past disabled items", async () => {
    const { box, fired } = setUp();
    box.focus();
    // Seven keys give five events. The first two together yield Date, the arrow down at the end
    // yields nothing, and the arrow up passes Cherry to reach bandana. Home, End and PageUp then
    // give Apple, Date and Apple.
    await keys("{ArrowUp}{PageDown}{ArrowDown}{ArrowUp}{Home}{End}{PageUp}");
    expect([box.isOpen(), ...fired]).toEqual([false, "Date", "bandana", "Apple", "Date", "Apple"]);
  });

  it.each([{ editable: false }, { items: [] }])("stays closed with %o", async (settings) => {
    const { box } = setUp(settings, []);
    // The read-only box gets an item, so that only its being read-only can keep it closed. The
    // other one stays empty.
    if (!settings.items) box.addItem(item("Apple"));
    box.focus();
    await keys("{F4}");
    expect(box.isOpen()).toBe(false);
  });
});

it.each([
  ["date", "zz{Tab}", "", "zz"],
  ["not on offer", "zz{Tab}", "", "zz"],
  ["not on offer", "ap{Tab}", "apple", "Apple"],
  ["not on offer", "ap{Escape}{Tab}", "not on offer", ""],
  ["date", "ban{Tab}", "banana", "banana"],
])("a combo box whose model brings the key %j keeps to what is being typed, %j", async (news, typed, key, text) => {
  const model = new JSONModel({ key: "banana" });
  const { box } = setUp({ models: model, selectedKey: "{/key}" });
  await click(box);
  // Selecting all first makes the typed letter replace banana. Only this letter comes before the
  // model's news; the rest of the keys follow it, so the news arrives in the middle of typing.
  await keys(`{Control>}a{/Control}${typed[0]}`);
  model.setProperty("/key", news);
  flush();
  await keys(typed.slice(1));
  expect([model.getProperty("/key"), box.getValue()]).toEqual([key, text]);
});

it("a combo box shows a free text until its model brings a key or another record", async () => {
  const model = new JSONModel([{ key: "banana" }, { key: "" }]);
  const { box } = setUp({ models: model, selectedKey: "{key}" });
  const texts: string[] = [];
  const type = async () => {
    box.bindElement("/0").focus();
    await keys("{Control>}a{/Control}zz{Tab}");
    // The refresh brings no other key, so the free text has to stay.
    model.refresh(true);
    texts.push(box.getValue());
  };
  await type();
  model.setProperty("/0/key", "date");
  texts.push(box.getValue());
  await type();
  // Binding to the other record must drop the free text, which belonged to the first one.
  box.bindElement("/1");
  expect([...texts, box.getValue()]).toEqual(["zz", "Date", "zz", ""]);
});

it("a combo box gives its record a key that is not on offer back when the typing is taken back", async () => {
  const model = new JSONModel({ key: "old" });
  const { box } = setUp({ models: model, selectedKey: "{/key}" });
  await click(box);
  // The b begins banana, a key that could replace the old one. Escape takes the typing back, so
  // leaving the field must not write anything else into the record.
  await keys("b{Escape}{Tab}");
  expect(model.getProperty("/key")).toBe("old");
});

it("a combo box leaves the chosen key in its record when the item goes before the field is left", async () => {
  const entry = (key: string) => ({ key, text: `item ${key}` });
  const model = new JSONModel({ key: "a", items: ["a", "b"].map(entry) });
  const template = owned(new Item({ key: "{key}", text: "{text}" }));
  const box = render(new ComboBox({ selectedKey: "{/key}", items: { path: "/items", template } }).setModel(model));
  await click(box);
  await keys("{ArrowDown}");
  // Takes away the item b that the arrow key has just chosen, before Tab leaves the field. The
  // record must still end up with b, although no item has that key now.
  model.setProperty("/items", [entry("a")]);
  flush();
  await keys("{Tab}");
  expect(model.getProperty("/key")).toBe("b");
});

describe("selecting in a combo box by program", () => {
  it("resolves a bound key when the items arrive, and writes the user's choice back", async () => {
    const model = new JSONModel({ key: "b", items: [] });
    const template = owned(new Item({ key: "{key}", text: "{text}" }));
    const box = render(new ComboBox({ selectedKey: "{/key}", items: { path: "/items", template } }).setModel(model));
    model.setProperty(
      "/items",
      ["a", "b"].map((key) => ({ key, text: `{${key}}` })),
    );
    flush();
    expect(box.getValue()).toBe("{b}");
    box.focus();
    // The arrow goes from b to the item before it, and the model receives that item's key.
    await keys("{ArrowUp}");
    expect(model.getProperty("/key")).toBe("a");
  });

  it("does not take the item that replaces the selected one for it, and lets the user choose that", async () => {
    const model = new JSONModel(["a", "b"]);
    const items = { path: "/", template: owned(new Item({ key: "{}", text: "{}" })) };
    const { box, fired } = setUp({ models: model, items, selectedKey: "b" });
    // The key b moves from the second position to the first, and the selection has to follow the
    // key and not the position.
    model.setData(["b", "c"]);
    expect(box.getSelectedItem()).toBe(box.getItems()[0]);
    model.setData(["x", "y"]);
    // No item has the key b any more, so there is no selected item, but the key is kept. The arrow
    // key then starts at the first item, x.
    expect([box.getSelectedItem(), box.getSelectedKey()]).toEqual([null, "b"]);
    flush();
    box.focus();
    await keys("{ArrowDown}");
    expect([box.getSelectedKey(), ...fired]).toEqual(["x", "x"]);
  });

  it("refuses what is no item, and keeps the text of a removed one", () => {
    const warnings = logged("warning");
    const { box, fired } = setUp({ selectedKey: "date" });
    box.setSelectedItem("nobody");
    expect([warnings.length, box.getSelectedKey()]).toEqual([1, "date"]);
    // Index 4 is Date, the selected item. Its key goes and its row too, the text stays, and the
    // log remains empty, as removing by program fires nothing.
    owned(box.removeItem(4)!);
    expect([box.getSelectedKey(), box.getValue(), box.getList()?.getItems().length, ...fired]).toEqual(["", "Date", 4]);
  });

  it("gives a clone its own selected item", () => {
    const { box } = setUp({ selectedKey: "date" });
    const clone = render(box.clone());
    // Compares with the clone's own fifth item, so a selection that still pointed to the
    // original's Date would fail.
    expect([clone.getSelectedItem(), clone.getValue()]).toEqual([clone.getItems()[4], "Date"]);
  });
});
