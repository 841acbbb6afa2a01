/*
 * Tests a single-line input from its markup to its typed bindings. `focused` renders one ready for
 * keys, and `enter` replaces its text and commits it; the tests then compare the recorded events,
 * the DOM field and the model. The recorded event lists keep filling after they are returned, so a
 * check sees all that has fired up to that point.
 */
import { describe, expect, it, vi } from "vitest";
import { recordEvents } from "../../../test/support/events";
import { click, keys } from "../../../test/support/input";
import { flush, owned, render } from "../../../test/support/stage";
import type { SettingsOf } from "../../base/classes";
import { getCore } from "../../kit/core";
import Device from "../../kit/Device";
import JSONModel from "../../model/json/JSONModel";
import DateType from "../../model/type/Date";
import Float from "../../model/type/Float";
import { getFileUploaderHelper } from "../../unified/shared/fileUploaderHelper";
import Dialog from "../dialog/Dialog";
import Input from "./Input";

type Settings = SettingsOf<"qel.m.Input">;

/**
 * Relies on the `-inner` suffix that the renderer gives the field's id.
 */
const fieldOf = (input: Input) => input.getDomRef<HTMLInputElement>("inner")!;

function focused(settings: Settings = {}): Input {
  // The fixed width makes relative field widths measurable in pixels.
  const input = render(new Input(settings), "width: 300px");
  input.focus();
  return input;
}

async function enter(input: Input, text: string): Promise<void> {
  // Selecting the old text first makes the typed text replace it instead of adding to it.
  input._doSelect();
  await keys(`${text}{Enter}`);
}

describe("markup", () => {
  // Each row gives the settings, the root's classes in order and the DOM properties to compare. An
  // input that is not editable has no icon after its field, and `valueHelpOnly` makes the field
  // read-only only together with `showValueHelp`. With a description and no field width, the field
  // takes 50% of 300px, that is 150.
  it.each<[Settings, string, object]>([
    [{ type: "Number" }, "qelMInput", { type: "number", readOnly: false }],
    [{ type: "Password", enabled: false }, "qelMInput", { disabled: true, readOnly: true }],
    [{ showValueHelp: true, editable: false }, "qelMInput", { nextSibling: null }],
    [{ valueHelpOnly: true }, "qelMInput", { readOnly: false }],
    [{ valueHelpOnly: true, showValueHelp: true }, "qelMInput qelMInputVH qelMInputVHO", { readOnly: true }],
    [{ description: "<kg>", fieldWidth: "" }, "qelMInput qelMInputDescription", { offsetWidth: 150 }],
  ])("follows %j", (settings, classes, field) => {
    // Class names containing "Base" are filtered out, leaving those that the input's own renderer
    // adds.
    const input = render(new Input(settings), "width: 300px");
    expect([...input.getDomRef()!.classList].filter((name) => !name.includes("Base")).join(" ")).toBe(classes);
    expect(fieldOf(input)).toMatchObject(field);
  });

  it.each(["", "kg"])("lays the value help over the field's end, with the description %j", (description) => {
    const input = render(new Input({ showValueHelp: true, description }), "width: 300px");
    const help = input.$().find(".qelMInputValHelp")[0];
    // The icon overlaps the field, so their right edges coincide, with or without a description
    // beside them.
    expect(help.getBoundingClientRect().right).toBe(fieldOf(input).getBoundingClientRect().right);
    expect(fieldOf(input)).toHaveAccessibleDescription("Press F4 to open a value help dialog");
  });
});

describe("typing", () => {
  it.each([
    { code: "abc", limit: 3, type: "Text" },
    { code: "12", limit: 9, type: "Number" },
  ])("shows all of a bound text that the former record's settings would not allow: %j", (former) => {
    const model = new JSONModel(former);
    const input = render(new Input({ value: "{/code}", maxLength: "{/limit}" }).bindProperty("type", "/type"));
    input.setModel(model);
    flush();
    // Value, limit and type change together, but their bindings update one after another. A value
    // applied under the old settings would be cut to "abc" by the limit of 3, or be refused as
    // letters by the number field.
    model.setData({ code: "abcdef", limit: 9, type: "Text" });
    flush();
    expect([input.getValue(), input.$("inner").val()]).toEqual(["abcdef", "abcdef"]);
  });

  it("is cut to the maximum even in a number field", async () => {
    const input = focused({ type: "Number", maxLength: 2 });
    const fired = recordEvents(input, "liveChange");
    await keys("123");
    // Browsers ignore `maxlength` on number fields, so the control has to cut the text itself. The
    // third key still fires `liveChange`, with the value back at "12".
    expect(fired.map(([, { value }]) => value)).toEqual(["1", "12", "12"]);
  });

  it.each([
    [false, ""],
    [true, "ab"],
  ])("with valueLiveUpdate %s, shows a binding %j until it is committed", async (valueLiveUpdate, early) => {
    const model = new JSONModel({ name: "" });
    const input = focused({ value: "{/name}", valueLiveUpdate }).setModel(model);
    const fired = recordEvents(input, "change");
    await keys("ab");
    // Rendering must keep the uncommitted text and must not count as a commit, so no `change` has
    // been fired yet in either mode.
    input.rerender();
    expect([input.getValue(), model.getProperty("/name"), fired]).toEqual(["ab", early, []]);

    // Moving the focus to another input commits the text. Escape afterwards goes back to this
    // committed "ab", even where live updating has already written the "c" to the model.
    await click(render(new Input()));
    expect([model.getProperty("/name"), fired.length]).toEqual(["ab", 1]);
    input.focus();
    await keys("c{Escape}");
    expect([input.getValue(), model.getProperty("/name")]).toEqual(["ab", "ab"]);
  });

  it("in a dialog, is reverted by the first Escape, while the second closes the dialog", async () => {
    const input = new Input({ value: "{/name}" });
    const dialog = owned(new Dialog({ content: input })).setModel(new JSONModel({ name: "Ada" }));
    const fired = recordEvents(dialog, "afterOpen", "beforeClose");
    dialog.open();
    // `afterOpen` is the first recorded event. The count therefore stays at 1 while Escape only
    // reverts "Grace!" to the committed "Grace", and reaches 2 when the second Escape fires
    // `beforeClose`.
    await expect.poll(() => fired).toHaveLength(1);
    await enter(input, "Grace");
    await keys("!{Escape}");
    expect([input.getValue(), dialog.getModel()?.getProperty("/name"), fired.length]).toEqual(["Grace", "Grace", 1]);
    await keys("{Escape}");
    expect(fired).toHaveLength(2);
  });
});

describe("the value help", () => {
  // In the first row F4, Alt+Up and Alt+Down ask once each, while space and Enter do not, because
  // the field accepts typing. With `valueHelpOnly`, space and Enter each ask.
  it.each<[Settings, string, number]>([
    [{}, "{F4}{Alt>}{ArrowUp}{ArrowDown}{/Alt} {Enter}", 3],
    [{ editable: false }, "{F4}", 1],
    [{ valueHelpOnly: true }, " {Enter}", 2],
    [{ showValueHelp: false }, "{F4}", 0],
  ])("with %j, is asked for by %j %i times", async (settings, typed, count) => {
    const fired = recordEvents(focused({ showValueHelp: true, ...settings }), "valueHelpRequest");
    await keys(typed);
    expect(fired).toHaveLength(count);
  });

  it.each([false, true])("is asked for once by its icon, with valueHelpOnly %s", async (valueHelpOnly) => {
    const input = focused({ showValueHelp: true, valueHelpOnly });
    const fired = recordEvents(input, "valueHelpRequest");
    await click(input._getValueHelpIcon());
    // With `valueHelpOnly`, a click on the field may ask for the help as well, so the exact list
    // proves that one click on the icon is not counted twice.
    expect(fired).toEqual([["valueHelpRequest", { fromSuggestions: false }]]);
    if (Device.system.desktop) expect(fieldOf(input)).toHaveFocus();
  });
});

describe("a typed binding", () => {
  it("stores a German number and shows it formatted, and explains what it refuses", async () => {
    getCore().getConfiguration().setFormatLocale("de");
    // The locale is global, so it is reset through an owned object rather than at the end of the
    // test, where a failed expectation would skip it.
    owned({ destroy: () => getCore().getConfiguration().setFormatLocale(null) });
    const model = new JSONModel({ amount: 1 });
    const type = new Float({ minFractionDigits: 2, groupingEnabled: true }, { minimum: 0 });
    const input = focused({ value: { path: "/amount", type } }).setModel(model);
    // Registers the input for messages, so a refused value sets its value state and text.
    getCore().getMessageManager().registerObject(input, true);
    const fired = recordEvents(input, "change", "parseError", "validationError");

    await enter(input, "1.234,5");
    // "1.234,5" is parsed to 1234.5 and formatted with two decimals before `change` reports it.
    // `splice(0)` empties the list, so the next check sees only later events.
    expect(fired.splice(0)).toEqual([["change", { value: "1.234,50", newValue: "1.234,50" }]]);
    await enter(input, "abc");
    await enter(input, "-1");
    // "abc" is no number and fails in parsing; "-1" parses but lies below the minimum of 0. Each
    // still fires `change` after its error, and the model keeps 1234.5.
    expect(fired.map(([name]) => name)).toEqual(["parseError", "change", "validationError", "change"]);
    expect([model.getProperty("/amount"), input.getValueState()]).toEqual([1234.5, "Error"]);

    // The message has to be there after a new rendering too, and it goes away once the valid "2"
    // is entered.
    input.invalidate();
    flush();
    await expect.poll(() => input.getDomRef("message")?.textContent).toBe(input.getValueStateText());
    expect(input.getDomRef("message")).toHaveClass("qelMInputBaseMessageBottom");
    await enter(input, "2");
    await expect.poll(() => input.getDomRef("message")).toBeNull();
  });

  it("reads a date in several forms", async () => {
    const model = new JSONModel({ day: "2000-01-01" });
    const type = new DateType({ source: { pattern: "yyyy-MM-dd" } });
    const input = focused({ value: { path: "/day", type } }).setModel(model);
    // Month numbers start at 0, so this is 28 February 2020. As 2020 is a leap year, "tomorrow"
    // gives the 29th.
    vi.setSystemTime(new Date(2020, 1, 28, 12));
    // "3/4/15" is read with the month first, giving 4 March. All forms are stored in the source
    // pattern, not as typed.
    for (const [typed, stored] of [
      ["3/4/15", "2015-03-04"],
      ["tomorrow", "2020-02-29"],
      ["20150304", "2015-03-04"],
    ]) {
      await enter(input, typed);
      expect(model.getProperty("/day")).toBe(stored);
    }
  });
});

it("is the read-only field of a file uploader", () => {
  // The uploader gets its field from a shared helper, so this checks that the helper returns this
  // input class, with the given id and not editable.
  const field = owned(getFileUploaderHelper().createTextField("upload-field"));
  expect(field).toBeInstanceOf(Input);
  expect([field.getId(), field.getProperty("editable")]).toEqual(["upload-field", false]);
});
