/*
 * Drives the suggestions of an input with keys, clicks and taps, and checks which entries show,
 * which events fire and what text is left. The function suggesting renders and focuses an input on
 * the test page and records its events, while the tests for a tablet or a phone boot a frame and
 * take their classes from it. A test types, waits with shows until the expected entries have
 * arrived, acts on them and compares the recorded events in their order. The wait matters, since
 * entries come after a delay and an earlier act would meet an older list.
 */
import { describe, expect, it, vi } from "vitest";
import { recordEvents } from "../../../../test/support/events";
import { bootFrame, type Frame } from "../../../../test/support/frame";
import { click, keys, mouse, tap } from "../../../../test/support/input";
import { owned, render } from "../../../../test/support/stage";
import type { SettingsOf } from "../../../base/classes";
import Item from "../../../core/items/Item";
import ListItem from "../../../core/items/ListItem";
import { load } from "../../../kit/load";
import type Context from "../../../model/Context";
import JSONModel from "../../../model/json/JSONModel";
import Sorter from "../../../model/Sorter";
import { createEvent } from "../../../platform/dom";
import type ColumnListItem from "../../table/ColumnListItem";
import Input from "../Input";

type Settings = SettingsOf<"qel.m.Input">;

/**
 * Two of the three begin with an a, one of them in lower case, so typing a shows that case is
 * ignored and that Banana drops out.
 */
const FRUITS = ["Apple", "apricot", "Banana"];

/**
 * A text that ends in an exclamation mark gives a disabled item, and the mark stays part of its
 * text: "Apricot!" is shown as it is and can't be chosen.
 */
const items = (texts = FRUITS) => texts.map((text) => new Item({ text, enabled: !text.endsWith("!") }));
/**
 * Gives undefined as long as there is no popup, so a check for false also proves that one was
 * made.
 */
const isOpen = (input: Input) => input._oSuggestionPopup?.isOpen();

/**
 * The classes come from the given loader, because a test in a frame has to build its rows from the
 * classes of that frame and not from those of the test page.
 */
function table(from: Frame["load"] = load, sorter?: Sorter): Settings {
  const [Column, Row, Text] = [from("qel/m/Column"), from("qel/m/ColumnListItem"), from("qel/m/Text")];
  return {
    models: new (from("qel/ui/model/json/JSONModel"))(FRUITS.map((name) => ({ name }))),
    suggestionColumns: [new Column()],
    suggestionRows: { path: "/", sorter, template: new Row({ cells: new Text({ text: "{name}" }) }) },
  };
}

/** The rendered suggestions. */
const entriesOf = (input: Input) => (isOpen(input) && input._oList?.$().find(".qelMLIB:visible").toArray()) || [];

/**
 * Compares the whole text of each entry, in order. A popup that is closed counts as an empty list,
 * so polling simply goes on until it has opened.
 */
const shows = (input: Input, texts: string[]) =>
  expect.poll(() => entriesOf(input).map((node) => node.textContent)).toEqual(texts);

/**
 * Tests type one letter at a time and wait for its entries: after two, the entries of the first may show while the second
 * has yet to ask.
 */
function suggesting(settings: Settings = { suggestionItems: items() }) {
  const input = render(new Input({ showSuggestion: true, ...settings }), "position: fixed; top: 20px; width: 300px");
  const fired = recordEvents(input, "change", "suggestionItemSelected", "valueHelpRequest");
  input.focus();
  // The array goes on filling after this returns, so names is a function that reads it at the time
  // of the check.
  return { input, fired, names: () => fired.map(([name]) => name) };
}

describe("in a popover", () => {
  it("follows items and rows that are inserted and removed while it is open", async () => {
    const { input } = suggesting();
    await keys("a");
    await shows(input, ["Apple", "apricot"]);
    // Almond fits the typed a and shows up between the two. Banana stays in the aggregation
    // throughout without ever showing.
    input.insertSuggestionItem(new Item({ text: "Almond" }), 1);
    await shows(input, ["Apple", "Almond", "apricot"]);
    owned(input.removeSuggestionItem(0)!);
    await shows(input, ["Almond", "apricot"]);
    input.removeAllSuggestionItems().forEach(owned);
    await expect.poll(() => isOpen(input)).toBe(false);
    expect([input.getValue(), document.activeElement]).toEqual(["a", input.getFocusDomRef()]);

    const { input: tabular } = suggesting(table());
    await keys("a");
    await shows(tabular, ["Apple", "apricot"]);
    // The argument is evaluated first: apricot leaves place 1 and comes back at place 0, which
    // makes the order apricot, Apple, Banana.
    tabular.insertSuggestionRow(tabular.removeSuggestionRow(1), 0);
    await shows(tabular, ["apricot", "Apple"]);
    tabular.removeAllSuggestionRows().forEach(owned);
    await expect.poll(() => isOpen(tabular)).toBe(false);
  });

  it("shows the headers of those groups of rows that have any", async () => {
    // Apple and apricot both give A, and Banana gives B. Each letter typed below therefore leaves
    // one group without a fitting row, and the header of that group must not show.
    const group = (context: Context) => String(context.getProperty("name"))[0].toUpperCase();
    const { input, fired } = suggesting(table(load, new Sorter("name", false, group)));
    await keys("a");
    await shows(input, ["A", "Apple", "apricot"]);
    await keys("{Backspace}b");
    await shows(input, ["B", "Banana"]);
    // One Down is enough to get past the header B, as the change event carries Banana.
    await keys("{ArrowDown}{Enter}");
    expect(fired[0]).toEqual(["change", { value: "Banana", newValue: "Banana" }]);
  });

  it("asks once after a pause, opens flush under the field, and takes the choice of Down and Enter", async () => {
    const { input, fired } = suggesting({
      // The input starts without items and gets them from this listener, so entries can show only
      // after it has asked.
      suggest: (event) => items().forEach((item) => event.getSource().addSuggestionItem(item)),
    });
    const field = input.getDomRef("inner")!;
    const asked = recordEvents(input, "suggest");
    // Both texts arrive within the pause. The second has to replace the waiting request of the
    // first, which is why a single event with AP is expected below.
    for (const text of ["a", "AP"]) input.$("inner").val(text).trigger("input");
    await shows(input, ["Apple", "apricot"]);
    expect(asked).toEqual([["suggest", { suggestValue: "AP" }]]);
    // The bottom edge of the field is taken under the name top, because that is where the popup
    // has to begin.
    const { left, bottom: top, width } = field.getBoundingClientRect();
    expect(input.getDomRef("popup")?.getBoundingClientRect()).toMatchObject({ left, top, width });

    await keys("{ArrowDown}{ArrowDown}{Enter}");
    // With the keys, change comes before suggestionItemSelected. A click gives them the other way
    // round, as the tests with a click expect.
    expect(fired).toEqual([
      ["change", { value: "apricot", newValue: "apricot" }],
      ["suggestionItemSelected", { selectedItem: input.getSuggestionItems()[1] }],
    ]);
    expect([isOpen(input), document.activeElement]).toEqual([false, field]);
  });

  // Each case names a way to fill the input: the second function makes the settings for the given
  // names, and the third brings new names into the input that is already open.
  it.each<[string, (names: string[]) => Settings, (input: Input, names: string[]) => unknown]>([
    [
      "bound items",
      (names) => ({
        models: new JSONModel(names.map((name) => ({ name }))),
        suggestionItems: { path: "/", template: new Item({ text: "{name}" }) },
      }),
      (input, names) => input.getModel<JSONModel>()!.setData(names.map((name) => ({ name }))),
    ],
    [
      "items that are made anew",
      (names) => ({ suggestionItems: items(names) }),
      (input, names) => {
        // This destroys the very item that the keys have reached. The selection event must then
        // carry one of the new items, found by its text.
        input.destroySuggestionItems();
        for (const item of items(names)) input.addSuggestionItem(item);
      },
    ],
    [
      "bound rows",
      () => table(),
      (input, names) => input.getModel<JSONModel>()!.setData(names.map((name) => ({ name }))),
    ],
  ])("keeps the choice of the keys through new data, with %s", async (_, create, change) => {
    // The first round waits until the new entries show and moves among them. The second presses
    // Enter straight away, when the list may still be the old one.
    for (const isShown of [true, false]) {
      const { input, fired } = suggesting(create(FRUITS));
      await keys("a");
      await shows(input, ["Apple", "apricot"]);
      await keys("{ArrowDown}{ArrowDown}");
      // The choice, apricot, goes from place 1 to place 3. An input that remembered the place
      // alone would now choose Apple.
      change(input, ["Almond", "Apple", "Avocado", "apricot"]);
      if (isShown) {
        await shows(input, ["Almond", "Apple", "Avocado", "apricot"]);
        // Up from place 3 must reach Avocado at place 2, which proves that the position has moved
        // along with the text and not just the value.
        await keys("{ArrowUp}");
        expect(input.getValue()).toBe("Avocado");
        await keys("{ArrowDown}");
      }
      await keys("{Enter}");
      const { selectedItem, selectedRow } = fired.at(-1)![1] as { selectedItem?: Item; selectedRow?: ColumnListItem };
      const text = selectedItem?.getText() ?? selectedRow?.$().text();
      expect([input.getValue(), text]).toEqual(["apricot", "apricot"]);
    }
  });

  it("moves by a key only to what fits the text, although the list has not followed yet", async () => {
    const { input } = suggesting();
    await keys("a");
    await shows(input, ["Apple", "apricot"]);
    // The text becomes "apr" and Down follows at once, while Apple may still be the first entry on
    // the screen. Apple no longer fits, so the key has to go to apricot.
    await keys("pr{ArrowDown}");
    expect(input.getValue()).toBe("apricot");
  });

  it("moves by keys past disabled entries, and stops at the ends", async () => {
    const texts = ["0!", "1", "2!", "3", "4", "5", "6", "7", "8!"];
    // Nothing is typed here. As startSuggestion is 0, the focus given by suggesting is enough to
    // ask, and without the filter all nine texts show for the empty field.
    const { input } = suggesting({
      filterSuggests: false,
      startSuggestion: 0,
      suggest: (event) => items(texts).forEach((item) => event.getSource().addSuggestionItem(item)),
    });
    await shows(input, texts);
    const reached = [];
    for (const key of "PageDown ArrowUp ArrowDown PageUp PageDown End ArrowDown Home".split(" ")) {
      await keys(`{${key}}`);
      reached.push(input.getValue());
    }
    // One digit for each key. PageDown first lands on 1, past the disabled 0!, and Up stays there.
    // Down skips 2! to reach 3, and PageUp returns to 1. The next PageDown goes five places on to
    // 6, with disabled entries counted. End stops at 7, before 8!, Down stays, and Home gives 1.
    expect(reached.join("")).toBe("11316771");
  });

  it("takes a click, also on the entry that the keys have reached, but not on a disabled one", async () => {
    const { input, names } = suggesting({ suggestionItems: items(["Apple", "Apricot!"]) });
    await keys("a");
    await shows(input, ["Apple", "Apricot!"]);
    // Down already puts Apple into the field. The later click on Apple brings no new text, yet
    // both events still have to come.
    await keys("{ArrowDown}");
    await click(entriesOf(input)[1]);
    // A click on the disabled entry fires nothing, leaves the list open and keeps the focus in the
    // field.
    expect([names(), isOpen(input), document.activeElement?.id]).toEqual([[], true, input.getIdForLabel()]);
    await click(entriesOf(input)[0]);
    expect([names(), isOpen(input), input.getValue()]).toEqual([["suggestionItemSelected", "change"], false, "Apple"]);
  });

  it("takes a click during which the data is read again, and opens no more for later data", async () => {
    const filter = vi.fn(Input._DEFAULTFILTER);
    const models = new JSONModel(FRUITS.map((name) => ({ name })));
    const template = new Item({ text: "{name}" });
    const { input, names } = suggesting({ models, suggestionItems: { path: "/", template } });
    input.setFilterFunction(filter);
    // Forces the bindings to update and waits until the filter has run again, which shows that the
    // input has taken up the data. Earlier calls are cleared first, or the wait would end at once.
    async function refresh(): Promise<void> {
      filter.mockClear();
      models.updateBindings(true);
      await expect.poll(() => filter.mock.calls.length).toBeGreaterThan(0);
    }
    await keys("a");
    await shows(input, ["Apple", "apricot"]);
    const [apple] = entriesOf(input);
    // Press and release are sent apart so that the new data arrives between them. The browser
    // needs both on the same element to make a click of them, so the entry must not be replaced
    // meanwhile.
    await mouse.down(apple);
    await refresh();
    expect(apple.isConnected).toBe(true);
    await mouse.up();
    expect([names(), input.getValue()]).toEqual([["suggestionItemSelected", "change"], "Apple"]);
    await refresh();
    // An open popup and a timer that is about to open one would both be wrong here, as the choice
    // has been made.
    expect(isOpen(input) || input._sOpenTimer).toBeFalsy();
  });

  it("shows two values, and lets a listener's value win over the chosen label", async () => {
    const { input } = suggesting({
      suggestionItems: [new ListItem({ text: "Apple", additionalText: "red" }), ...items(["Apricot"])],
      suggestionItemSelected: (event) => event.getSource().setValue("mine"),
    });
    await keys("a");
    // The two values of the first item sit in one entry, so its text reads "Apple" and "red"
    // without a space.
    await shows(input, ["Applered", "Apricot"]);
    await click(entriesOf(input)[0]);
    expect(input.getProperty("value")).toBe("mine");
  });

  // After Down the field holds Apple with all of it selected, so Backspace leaves nothing and x
  // leaves just x. Escape keeps the text without an event, and Tab commits it.
  it.each([
    ["{Escape}", "Apple", []],
    ["{Backspace}", "", []],
    ["x", "x", []],
    ["{Tab}", "Apple", ["change", "suggestionItemSelected"]],
  ])("closes on %s after a move and a rendering", async (key, text, events) => {
    const { input, names } = suggesting();
    // A second field gives Tab somewhere to go.
    render(new Input());
    await keys("a");
    await shows(input, ["Apple", "apricot"]);
    input.rerender();
    await keys(`{ArrowDown}${key}`);
    await expect.poll(() => isOpen(input)).toBe(false);
    expect([input.getValue(), names()]).toEqual([text, events]);
  });

  it("follows a binding, and comes back after being switched off", async () => {
    const model = new JSONModel(FRUITS);
    const { input } = suggesting({ models: model, suggestionItems: { path: "/", template: new Item({ text: "{}" }) } });
    await keys("b");
    await shows(input, ["Banana"]);
    model.setData(["Berry"]);
    await shows(input, ["Berry"]);
    // Switching off and on leaves the typed b in place. The next key makes it "be", which Berry
    // still fits.
    input.setShowSuggestion(false).setShowSuggestion(true);
    await keys("e");
    await shows(input, ["Berry"]);
  });

  it.each<[string, (input: Input) => unknown]>([
    ["Enter", (input) => input.$("inner").trigger(createEvent("keydown", { which: 13, keyCode: 13 }))],
    ["its destruction", (input) => input.destroy()],
    ["switching it off", (input) => input.setShowSuggestion(false)],
  ])("does not ask after %s", (_, interrupt) => {
    // The fake clock has to be in place before the input starts its pause, or advancing it would
    // not reach that timer.
    vi.useFakeTimers();
    const suggest = vi.fn();
    const { input } = suggesting({ suggest, suggestionItems: items() });
    input.$("inner").val("a").trigger("input");
    interrupt(input);
    // One second is longer than the pause, so a request that had survived the interruption would
    // have been made by now.
    vi.advanceTimersByTime(1000);
    expect(suggest).not.toHaveBeenCalled();
  });
});

describe("as a table", () => {
  it("hides the other rows, keeps them while switched off, and gives the chosen row's result", async () => {
    const { input, fired } = suggesting(table());
    input.setShowSuggestion(false).setShowSuggestion(true);
    input.setRowResultFunction((row) => `row ${row.getBindingContextPath()}`);
    await keys("a");
    await shows(input, ["Apple", "apricot"]);
    // Banana is hidden and not removed, so the input still has all three rows while two of them
    // show.
    expect(input.getSuggestionRows()).toHaveLength(3);
    await click(entriesOf(input)[1]);
    expect(fired[0]).toEqual(["suggestionItemSelected", { selectedRow: input.getSuggestionRows()[1] }]);
    // The row of apricot is bound to /1, and the result function turns that path into the value
    // instead of the text of the cell.
    expect(input.getValue()).toBe("row /1");
  });

  it("offers all items in its footer", async () => {
    const { input, fired } = suggesting(table());
    await keys("b");
    await shows(input, ["Banana"]);
    await click(input._oShowMoreButton);
    expect([fired, isOpen(input)]).toEqual([[["valueHelpRequest", { fromSuggestions: true }]], false]);
    // Switching the value help off must take the toolbar out of the popup. The check also holds if
    // there is no toolbar left at all.
    expect(input.setShowTableSuggestionValueHelp(false)._oButtonToolbar?.getParent()).toBeUndefined();
  });

  it("is cloned with its columns and bound rows, and a single popup", () => {
    const clone = owned(suggesting(table()).input.clone());
    const counts = [clone.getSuggestionColumns(), clone.getSuggestionRows(), clone.getDependents()];
    // Three rows and not six: the clone gets them through its binding and must not also receive
    // copies of them. The one dependent is the popup.
    expect(counts.map(({ length }) => length)).toEqual([1, 3, 1]);
    expect(clone.unbindSuggestionRows().getSuggestionRows()).toEqual([]);
  });
});

it("on a tablet, takes a tap on the popover without committing the typed text first", async () => {
  const { load: from, core } = await bootFrame({ device: "tablet", config: { libs: "qel.m" } });
  const suggestionItems = new (from("qel/ui/core/Item"))({ text: "Apple" });
  const input = new (from("qel/m/Input"))({ showSuggestion: true, suggestionItems, width: "300px" }).placeAt("content");
  const fired = recordEvents(input, "change", "suggestionItemSelected");
  core.applyChanges();
  await tap(input);
  await keys("a");
  await shows(input, ["Apple"]);
  await tap(entriesOf(input)[0]);
  // Had the tap committed the typed text first, a change for the a would stand before the
  // selection.
  expect([fired.map(([name]) => name), input.getValue()]).toEqual([["suggestionItemSelected", "change"], "Apple"]);
});

describe("on a phone", () => {
  it("leaves the bound selection and visibility of its rows alone when the context changes", async () => {
    const { load: from } = await bootFrame({ device: "phone", config: { libs: "qel.m" } });
    const record = (name: string) => ({ rows: [{ name, selected: true, visible: true }] });
    const data = () => ({ first: record("Apple"), second: record("Banana") });
    const model = new (from("qel/ui/model/json/JSONModel"))(data());
    const cells = new (from("qel/m/Text"))({ text: "{name}" });
    // Both properties are bound to the record. A filter that simply set visible on a row could
    // write its result back into the data.
    const template = new (from("qel/m/ColumnListItem"))({ cells, selected: "{selected}", visible: "{visible}" });
    const input = new (from("qel/m/Input"))({
      value: "a",
      showSuggestion: true,
      suggestionColumns: [new (from("qel/m/Column"))()],
      suggestionRows: { path: "rows", template },
    });
    input.setModel(model).bindElement("/first").placeAt("content");
    await expect.poll(() => input.isActive()).toBe(true);

    input.bindElement("/second");
    // Banana does not fit the value a, so its row gets hidden although its record says visible.
    // The next check compares the model with fresh data to prove that nothing was written.
    await expect.poll(() => input.getSuggestionRows()[0].getVisible()).toBe(false);
    expect(model.getData()).toEqual(data());
  });

  async function openDialog(settings: (from: Frame["load"]) => Settings) {
    const { load: from, core } = await bootFrame({ device: "phone", config: { libs: "qel.m" } });
    const input = new (from("qel/m/Input"))({ showSuggestion: true, ...settings(from) }).placeAt("content");
    const fired = recordEvents(input, "suggest", "change", "suggestionItemSelected", "valueHelpRequest");
    core.applyChanges();
    // On a phone the field itself can't be typed into. A tap opens the dialog, and the typing goes
    // to the input inside it.
    expect(input.getDomRef("inner")).toHaveAttribute("readonly");
    await tap(input);
    // Each poll empties the record with splice, so the request made on opening is gone before the
    // test proper starts.
    await expect.poll(() => fired.splice(0)).toEqual([["suggest", { suggestValue: "" }]]);
    await tap(input._oPopupInput);
    await keys("a");
    await shows(input, ["Apple", "apricot"]);
    // Typing brings more requests, and they are left out so that the tests compare just the events
    // of a choice or a commit.
    return { input, names: () => fired.map(([name]) => name).filter((name) => name !== "suggest") };
  }

  it("fills the open dialog without taking the keyboard away, and commits the choice on closing", async () => {
    const { input, names } = await openDialog((from) => ({
      suggest(event) {
        // The request made on opening has an empty value and gets no items, so the dialog opens
        // empty and is filled while the user types.
        if (!event.getParameter("suggestValue")) return;
        // Each request adds all the fruits again, so without this a second one would double the
        // entries.
        event.getSource().destroySuggestionItems();
        for (const text of FRUITS) event.getSource().addSuggestionItem(new (from("qel/ui/core/Item"))({ text }));
      },
    }));
    expect(input._oPopupInput?.$().hasClass("qelMInputFocused")).toBe(true);
    await tap(entriesOf(input)[1]);
    await expect.poll(() => isOpen(input)).toBe(false);
    expect([names(), input.getValue()]).toEqual([["suggestionItemSelected", "change"], "apricot"]);
    expect(input.getDomRef()).not.toHaveClass("qelMFocus");
  });

  it.each([
    ["Close", ["change"]],
    ["Show All Items", ["valueHelpRequest", "change"]],
  ])("shows a table, and commits the typed text on %s", async (label, events) => {
    const { input, names } = await openDialog(table);
    // Show All Items fires its request before it dismisses the dialog, and closing then commits
    // the typed a. That is why change comes last in both cases.
    await tap(input._oSuggestionPopup?.$().find(`button:contains(${label})`)[0]);
    expect([names(), input.getProperty("value")]).toEqual([events, "a"]);
  });
});
