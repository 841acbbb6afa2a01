/*
 * Checks that values survive focus changes, new binding contexts, re-rendering and overlapping
 * input across the entry controls. Most tests go through `tabInto`, which binds a control to the
 * first of several records and focuses it by keyboard; they then press keys or switch the record
 * and compare the stored values, the shown text and the events fired. The suggestion dialog of a
 * phone needs a separate frame, because the device is chosen when that frame boots.
 */
import { describe, expect, it, onTestFinished, vi } from "vitest";
import { namesFired, next } from "../../../test/support/events";
import { bootFrame } from "../../../test/support/frame";
import { keys, mouse, tap } from "../../../test/support/input";
import { flush, render } from "../../../test/support/stage";
import type Control from "../../core/Control";
import Item from "../../core/items/Item";
import JSONModel from "../../model/json/JSONModel";
import Float from "../../model/type/Float";
import ComboBox from "../comboBox/ComboBox";
import type ComboBoxBase from "../comboBox/ComboBoxBase";
import MultiComboBox from "../comboBox/MultiComboBox";
import MultiInput from "../multiInput/MultiInput";
import RadioButton from "../radio/RadioButton";
import RadioButtonGroup from "../radio/RadioButtonGroup";
import Select from "../select/Select";
import Slider from "../slider/Slider";
import TextArea from "../textArea/TextArea";
import Token from "../token/Token";
import Tokenizer, { type ValidatorArguments } from "../token/Tokenizer";
import Input from "./Input";
import type InputBase from "./InputBase";

/**
 * Creates new items on each call, so controls do not share children.
 */
const fruit = () => ["Apple", "Apricot"].map((text) => new Item({ text, key: text.toLowerCase() }));
const radios = () => ["a", "b"].map((text) => new RadioButton({ text }));
/**
 * Lists the token texts first and the field's remaining text last, so `["Kiwi", ""]` means one
 * token and an empty field.
 */
const stateOf = (input: MultiInput) => [...input.getTokens().map((token) => token.getText()), input.getValue()];

/** Shows the control between two fields, on the first of the records, and tabs into it. */
async function tabInto<Shown extends Control>(control: Shown, ...values: unknown[]) {
  // Each value becomes a record of its own, so a relative binding such as `{value}` reads
  // `/0/value` first and `/1/value` after `bindElement("/1")`.
  const model = new JSONModel(values.map((value) => ({ value })));
  render(new Input()).focus();
  render(control.setModel(model).bindElement("/0"));
  render(new Input());
  await keys("{Tab}");
  // `stored` is a function because the tests need the model's values at the time of the call, and
  // it covers all records, so a write to the wrong one shows up too.
  return { control, stored: () => values.map((_, index) => model.getProperty(`/${index}/value`)) };
}

describe("passing through a control leaves its data alone", () => {
  // The browser or the control cannot represent these values as they are: a number field rejects
  // "1,234.5", a single-line field strips the line break, a text area reports "\n" for "\r\n", and
  // index 2 lies beyond two buttons. Reading the field back on Escape or Tab would therefore
  // overwrite the record.
  it.each<[string, () => Control, unknown]>([
    ["a number field that cannot show its value", () => new Input({ value: "{value}", type: "Number" }), "1,234.5"],
    ["an input with a line break", () => new Input({ value: "{value}" }), "a\nb"],
    ["a text area with carriage returns", () => new TextArea({ value: "{value}" }), "a\r\nb"],
    ["radio buttons without a choice", () => new RadioButtonGroup({ selectedIndex: "{value}", buttons: radios() }), 2],
  ])("%s", async (_, create, value) => {
    const { control, stored } = await tabInto(create(), value);
    const fired = namesFired(control, "change", "select", "liveChange");
    await keys("{Escape}{Tab}");
    expect([stored(), fired]).toEqual([[value], []]);
  });
});

describe("after a change of the record", () => {
  it("Escape in a slider returns to the new record's value", async () => {
    const { control, stored } = await tabInto(new Slider({ value: "{value}" }), 10, 70);
    // The slider got the focus at 10, so a value remembered at that moment would make Escape write
    // 10 into the second record. It has to return to 70.
    control.bindElement("/1");
    await keys("{ArrowUp}{Escape}");
    expect(stored()).toEqual([10, 70]);
  });

  it("a rendering does not select the radio button that still has the focus", async () => {
    const { control, stored } = await tabInto(
      new RadioButtonGroup({ selectedIndex: "{value}", buttons: radios() }),
      0,
      1,
    );
    // The first button keeps the focus while the second record selects index 1. If restoring the
    // focus after rendering also selected the button, the second record would become 0.
    control.bindElement("/1").rerender();
    expect(stored()).toEqual([0, 1]);
  });

  // Both records store the same key, so the bound value does not change with the record. The free
  // text "Kiwi" has to be dropped because of the new context alone.
  it("a combo box drops the free text of the former one", async () => {
    const { control } = await tabInto(new ComboBox({ selectedKey: "{value}", items: fruit() }), "", "");
    await keys("Kiwi{Enter}");
    expect(control.bindElement("/1").getValue()).toBe("");
  });

  it.each(["", "Plum"])("a phone's suggestion dialog does not commit the former one's text over %j", async (value) => {
    const { load, core } = await bootFrame({ device: "phone" });
    const model = new (load("qel/ui/model/json/JSONModel"))();
    // Two records are needed: the text is typed on the first, and the second is bound while the
    // dialog is still open.
    model.setJSON(JSON.stringify([{ value: "" }, { value }]));
    const input = new (load("qel/m/Input"))({ value: "{value}", showSuggestion: true });
    input.setModel(model).bindElement("/0").placeAt("content");
    core.applyChanges();
    // The wait for `afterOpen` is set up before the tap, so the event cannot be missed.
    const opened = next(input._oSuggestionPopup!, "afterOpen");
    await tap(input);
    await opened;
    await tap(input._oPopupInput);
    await keys("Kiwi");
    expect(input.getValue()).toBe("Kiwi");

    // Closing the dialog is the moment at which its text could be committed. By then the input
    // belongs to the second record, so "Kiwi" must reach neither the control nor that record.
    input.bindElement("/1")._oSuggestionPopup!.close();
    expect([input.getValue(), model.getProperty("/1/value")]).toEqual([value, value]);
  });

  // The second record's key "kiwi" has no item at first. The item added later either matches it
  // or, as "plum", does not; in both cases the user chose nothing, so leaving the control must not
  // fire `change`.
  it.each(["plum", "kiwi"])("a select reports no change for a key without an item, when %s arrives", async (key) => {
    const { control } = await tabInto(new Select({ selectedKey: "{value}", items: fruit() }), "apple", "kiwi");
    const fired = namesFired(control, "change");
    control.bindElement("/1");
    flush();
    control.addItem(new Item({ key }));
    flush();
    await keys("{Tab}");
    expect(fired).toEqual([]);
  });
});

describe("what the user enters", () => {
  it.each<[string, () => InputBase]>([
    ["a live input", () => new Input({ valueLiveUpdate: true, value: { path: "value", type: new Float() } })],
    ["a text area", () => new TextArea({ value: { path: "value", type: new Float() } })],
  ])("into %s is formatted only when it is committed", async (_, create) => {
    const { control, stored } = await tabInto(create(), 1);
    const fired = namesFired(control, "change");
    // The rendering falls in the middle of the number. If it put the formatted value into the
    // field, the trailing point would be lost and "050" would no longer complete 12.050.
    await keys("{Control>}a{/Control}12.");
    control.rerender();
    await keys("050");
    expect(control.getFocusDomRef()).toHaveValue("12.050");
    // The model already holds the parsed number while the field still shows the typed zero. Only
    // Tab shortens the text to "12.05", with a single `change`.
    expect(stored()).toEqual([12.05]);
    await keys("{Tab}");
    expect(control.getFocusDomRef()).toHaveValue("12.05");
    expect(fired).toEqual(["change"]);
  });

  it("into a multi-combo box loses only the refused letter when keys overlap", async () => {
    const { control } = await tabInto(new MultiComboBox({ items: fruit() }));
    // All three keys go down before the first is released. "ap" still begins Apple and Apricot,
    // "apx" begins neither, so only the x is taken back.
    await keys("{a>}{p>}{x>}{/a}{/p}{/x}");
    expect(control.getValue()).toBe("ap");
  });

  it("is undone by Escape in both the text and the key of a combo box", async () => {
    // Two items share the text "Apple". Restoring the key by looking up the text could find
    // "namesake" first, so the check covers the key as well.
    const items = [new Item({ text: "Apple", key: "namesake" }), ...fruit()];
    const { control, stored } = await tabInto(new ComboBox({ selectedKey: "{value}", items }), "apple");
    await keys("{ArrowDown}{Escape}");
    expect([control.getValue(), stored()]).toEqual(["Apple", ["apple"]]);
  });

  it("replaces a suggestion that the keys had moved to", async () => {
    const { control } = await tabInto(new MultiInput({ suggestionItems: fruit() }));
    // The validator prefers a suggested token. A leftover suggestion from the arrow key would
    // therefore turn "Kiwi" into a token of that suggestion.
    control.addValidator(({ text, suggestedToken }) => suggestedToken ?? new Token({ text }));
    await keys("a");
    await expect.poll(() => control._getIsSuggestionPopupOpen()).toBe(true);
    await keys("{ArrowDown}Kiwi{Enter}");
    expect(stateOf(control)).toEqual(["Kiwi", ""]);
  });

  it.each(["two", "{Control>}a{/Control}two"])("outlasts a validator's late answer: %s", async (typed) => {
    const { control } = await tabInto(new MultiInput());
    const waiting: ValidatorArguments[] = [];
    // `push` returns the new length, which is at least 1, so the validator always answers with the
    // waiting marker and keeps the candidate for later.
    control.addValidator((candidate) => waiting.push(candidate) > 0 && Tokenizer.WaitForAsyncValidation);
    await keys(`one{Enter}${typed}`);
    // The answer for "one" arrives after "two" was typed. It has to add its token without clearing
    // or changing the newer text.
    waiting[0].asyncCallback(new Token({ text: "one" }));
    expect(stateOf(control)).toEqual(["one", "two"]);
  });

  it("reaches a collapsed multi-input after Enter, which makes no token of the count", async () => {
    const tokens = ["a", "b"].map((text) => new Token({ text }));
    const { control } = await tabInto(new MultiInput({ enableMultiLineMode: true, tokens }));
    // This validator accepts any text, so a count shown by the collapsed field would become a
    // token if Enter submitted it. The "c" stays plain text because no Enter follows it.
    control.addValidator(({ text }) => new Token({ text }));
    await keys("{Enter}c");
    expect(stateOf(control)).toEqual(["a", "b", "c"]);
  });
});

it.each<[string, () => ComboBoxBase]>([
  ["combo box", () => new ComboBox({ items: fruit() })],
  ["multi-combo box", () => new MultiComboBox({ items: fruit() })],
])("Enter closes the list of a %s that `change` disables", async (_, create) => {
  const { control } = await tabInto(create());
  // The handler disables the control while Enter is still being processed, and the list opened by
  // typing "a" must close all the same.
  control.attachChange(() => control.setEnabled(false));
  await keys("a{Enter}");
  await expect.poll(() => control.isOpen()).toBe(false);
});

it("does not ask for new suggestions while one is being clicked", async () => {
  const input = new Input({ showSuggestion: true, startSuggestion: 0, filterSuggests: false });
  await tabInto(input.attachEventOnce("suggest", () => fruit().forEach((item) => input.addSuggestionItem(item))));
  await expect.poll(() => input._oSuggestionPopup?.isOpen()).toBe(true);
  const fired = namesFired(input, "suggest");
  // Faked only after the list has opened, since polling for that needs real timers. Restoring is
  // registered at once, so it also happens when an expectation fails.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  await mouse.down(input._oList?.getItems()[1]);
  // Holding the button for 400 ms lets a delayed request for suggestions come due before the
  // release, which would disturb the item being clicked.
  vi.advanceTimersByTime(400);
  await mouse.up();
  expect([input.getValue(), fired]).toEqual(["Apricot", []]);
});
