/*
 * Checks entries for which a native field reports no value, such as 02/30/2026, and years typed
 * with fewer than four digits. The function open binds a field and a neighbour to one model and
 * turns failures into value states; seen then gives the stored value, the state and its text
 * together. Such an entry must be refused when it is committed and must not be taken for an empty
 * field. Until another value or the user replaces it, it outlasts renderings and data that repeats
 * the old value.
 */
import { describe, expect, it, vi } from "vitest";
import { keys } from "../../../test/support/input";
import { flush, render } from "../../../test/support/stage";
import { getCore } from "../../kit/core";
import JSONModel from "../../model/json/JSONModel";
import Decimal from "../../model/odata/type/Decimal";
import type SimpleType from "../../model/SimpleType";
import DateType from "../../model/type/Date";
import Time from "../../model/type/Time";
import type { InputType } from "../enums";
import VBox from "../flexBox/VBox";
import Input from "./Input";

const ALL = "{Control>}a{/Control}";
const iso = { source: { pattern: "yyyy-MM-dd" } };
const clock = { source: { pattern: "HH:mm" } };

/** Shows a field and one beside it, in a form whose failures become messages. */
function open(type: InputType, value: unknown, createType?: () => SimpleType, settings = {}) {
  const model = new JSONModel({ value, other: "" });
  const field = new Input({ type, value: { path: "/value", type: createType?.() }, ...settings });
  const other = new Input({ value: "{/other}" });
  const form = render(new VBox({ items: [field, other] }).setModel(model));
  // Makes the value state follow failed entries. Without it, seen would not report the refusals.
  getCore().getMessageManager().registerObject(form, true);
  field.focus();
  const seen = () => [model.getProperty("/value"), field.getValueState(), field.getValueStateText()];
  return { model, field, other, form, seen, node: () => field.getFocusDomRef() as HTMLInputElement };
}

/**
 * The digits go to month, day and year in turn, so 02302026 is February 30. Delete clears just the
 * part that has the focus, which leaves the rest of the entry incomplete.
 */
const TYPED: [InputType, (() => SimpleType) | undefined, value: string, typed: string, message: string][] = [
  ["Date", () => new DateType(iso), "2026-05-06", "02302026", "Enter a valid date."],
  ["Date", undefined, "2026-05-06", "{Tab}{Tab}{Delete}", "Enter a valid date."],
  ["Date", undefined, "2026-05-06", "0506202", "Enter a valid date."],
  ["Time", () => new Time(clock), "13:20", "{Delete}", "Enter a valid time."],
  ["Time", undefined, "", "0730", "Enter a valid time."],
  ["Date", () => new DateType(iso), "", "0230", "Enter a valid date."],
  ["Month", undefined, "2026-05", "{Delete}", "Enter a valid date."],
  ["Week", undefined, "2026-W07", "{Delete}", "Enter a valid date."],
  ["Number", () => new Decimal(), "250", `${ALL}1-2`, "Enter a number"],
  ["Number", undefined, "250", `${ALL}-`, "Enter a valid number."],
];

describe("a native field with an entry that the browser can't read", () => {
  it.each(TYPED)("refuses it: %s, %o, %s, %s", async (type, createType, value, typed, message) => {
    const { model, field, other, form, seen, node } = open(type, value, createType);
    const change = vi.fn();
    field.attachChange(change);
    // The row with 0506202 ends in the year 202. The browser reads that as a complete date
    // beginning with 0202, so badInput stays false and the value itself has to be checked.
    const isUnreadable = () => node().validity.badInput || node().value.startsWith("0202");
    const refused = [value, "Error", message];

    await keys(typed);
    model.setProperty("/other", "news");
    form.rerender();
    // Until Enter the entry is just unfinished, so it brings no message, even when other data
    // arrives and the form is rendered again.
    expect([isUnreadable(), ...seen()]).toEqual([true, value, "None", ""]);
    await keys("{Enter}");
    expect(seen()).toEqual(refused);
    other.focus();
    field.focus();
    // The data is new but the value is the same, so this must remove neither the entry nor its
    // message.
    model.setData({ value, other: "more" });
    form.rerender();
    other.focus();
    flush();
    expect([isUnreadable(), ...seen()]).toEqual([true, ...refused]);
    expect([change.mock.calls.length, field.getValue()]).toEqual([0, value]);

    // The same value once more is as good as another.
    field.focus();
    node().value = value;
    node().dispatchEvent(new InputEvent("input", { bubbles: true }));
    await keys("{Enter}");
    expect(seen()).toEqual([value, "None", ""]);
  });

  it.each(TYPED)("is emptied by its user alone: %s, %o, %s, %s", async (type, createType, value, typed) => {
    const { model, field, seen, node } = open(type, value, createType);
    await keys(`${typed}{Enter}`);
    node().value = "";
    node().dispatchEvent(new InputEvent("input", { bubbles: true }));
    await keys("{Enter}");
    // What is stored for an empty field may be something other than an empty string, depending on
    // the type, so the check accepts any falsy value.
    expect([model.getProperty("/value") || "", field.getValue(), seen()[1]]).toEqual(["", "", "None"]);
  });

  it("gives neither a model nor a listener an empty text while it is typed, and Escape returns to the last value", async () => {
    const { model, field, seen, node } = open("Number", "250", () => new Decimal(), { valueLiveUpdate: true });
    const heard: string[] = [];
    field.attachLiveChange((event) => heard.push(event.getParameter("value")!));
    await keys(`${ALL}12`);
    expect(model.getProperty("/value")).toBe("12");
    await keys("-");
    // At 12- nothing can be read, so the model goes back from 12 to 250 and the listener hears 250
    // rather than an empty text.
    expect([...seen(), heard]).toEqual(["250", "None", "", ["1", "12", "250"]]);
    await keys("{Enter}");
    expect(seen()).toEqual(["250", "Error", "Enter a number"]);
    await keys(`${ALL}7-`);
    expect(model.getProperty("/value")).toBe("250");
    await keys("{Backspace}{Enter}");
    expect(seen()).toEqual(["7", "None", ""]);
    await keys("-{Escape}");
    expect([node().value, ...seen()]).toEqual(["7", "7", "None", ""]);
    // A refused entry is followed by an unfinished one. Escape has to pass over both and return to
    // 7, the last value that was accepted.
    await keys(`-{Enter}${ALL}8-{Escape}`);
    expect([node().value, ...seen()]).toEqual(["7", "7", "None", ""]);
  });

  it("makes way for another value", async () => {
    const { model, field, form, seen, node } = open("Date", "2026-05-06");
    await keys("02302026{Enter}");
    model.setProperty("/value", "2026-05-07");
    flush();
    expect([node().value, ...seen()]).toEqual(["2026-05-07", "2026-05-07", "None", ""]);

    await keys("02302026{Enter}");
    // The property has this value already. Setting it again must still clear the unreadable entry
    // and its error.
    field.setValue("2026-05-07");
    expect([node().value, ...seen()]).toEqual(["2026-05-07", "2026-05-07", "None", ""]);

    await keys("02302026{Enter}");
    form.setModel(new JSONModel({ value: "" }));
    flush();
    expect([node().value, node().validity.badInput, field.getValueState()]).toEqual(["", false, "None"]);
  });

  it("is refused without a binding, too", async () => {
    const change = vi.fn();
    const field = render(new Input({ type: "Time", value: "13:20", change }));
    getCore().getMessageManager().registerObject(field, true);
    field.focus();
    await keys("{Delete}{Enter}");
    expect([field.getValueState(), field.getValue(), change.mock.calls]).toEqual(["Error", "13:20", []]);
    // Delete cleared the hour alone and the field still stands at PM, so 0130 gives 13:30.
    await keys("0130{Enter}");
    expect([field.getValueState(), field.getValue(), change.mock.calls.length]).toEqual(["None", "13:30", 1]);
  });
});

// A year typed as 26 becomes 2026, and 50 becomes 1950 where the field held 1949. The last two
// rows type no year, so the early years 0026 and 0202 have to stay.
it.each<[InputType, value: string, typed: string, stored: string]>([
  ["Date", "", "030526", "2026-03-05"],
  ["Date", "1949-05-06", "030550", "1950-03-05"],
  ["Date", "2026-03-05", "030526", "2026-03-05"],
  ["Week", "", "0726", "2026-W07"],
  ["Date", "0026-03-05", "0306", "0026-03-06"],
  ["Date", "0202-03-05", "", "0202-03-05"],
])("a native %s field reads a short year as a text field does: %s, %s", async (type, value, typed, stored) => {
  const { model, node } = open(type, value);
  await keys(`${typed}{Enter}`);
  // The third row types the date that is already stored. The model doesn't change then, but the
  // field must still show the full year.
  expect([node().value, model.getProperty("/value")]).toEqual([stored, stored]);
});
