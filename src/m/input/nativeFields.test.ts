/*
 * Checks native number, date, month, week and time fields, which hold a notation of their own
 * while the bound type otherwise follows the user's language. Values go from the model through the
 * type into the field, and what is typed, pasted or set there goes back through the type. The
 * later tests cover pasting, the decimal comma, a selection that outlives new data, and the wheel.
 */
import { afterEach, expect, it } from "vitest";
import { keys, turnWheel } from "../../../test/support/input";
import { flush, render } from "../../../test/support/stage";
import { getCore } from "../../kit/core";
import JSONModel from "../../model/json/JSONModel";
import type SimpleType from "../../model/SimpleType";
import ODataDate from "../../model/odata/type/DateTime";
import DateTimeOffset from "../../model/odata/type/DateTimeOffset";
import Decimal from "../../model/odata/type/Decimal";
import Int32 from "../../model/odata/type/Int32";
import ODataTime from "../../model/odata/type/Time";
import DateType from "../../model/type/Date";
import DateTime from "../../model/type/DateTime";
import Float from "../../model/type/Float";
import Time from "../../model/type/Time";
import type { InputType } from "../enums";
import VBox from "../flexBox/VBox";
import ScrollContainer from "../scrollContainer/ScrollContainer";
import Input from "./Input";

// The format locale belongs to the shared core, so it is reset before the next test.
afterEach(() => void getCore().getConfiguration().setFormatLocale(null));

// A row gives the stored value, what the field shows for it, the keys to type and what is then
// stored. Date keys fill month, day and year in turn, so 12312031 is December 31, 2031, whatever
// the format locale, and 0730PM is 19:30.
it.each<[InputType, () => SimpleType, value: unknown, shown: string, typed: string, stored: unknown]>([
  ["Number", () => new Float(), 1234.5, "1234.5", "3.25", 3.25],
  ["Number", () => new Float({ groupingEnabled: true, minFractionDigits: 2 }), 1500, "1500.00", "-1500.125", -1500.125],
  [
    "Number",
    () => new Decimal(null!, { scale: 2, precision: 20 }),
    "123456789012345678.25",
    "123456789012345678.25",
    "1000.5",
    "1000.5",
  ],
  ["Number", () => new Int32(), 1000, "1000", "12345", 12345],
  [
    "Date",
    () => new DateType({ style: "short" }),
    new Date(1949, 4, 6),
    "1949-05-06",
    "12312031",
    new Date(2031, 11, 31),
  ],
  [
    "Date",
    () => new DateType({ source: { pattern: "dd.MM.yyyy" } }),
    "06.05.1949",
    "1949-05-06",
    "12312031",
    "31.12.2031",
  ],
  [
    "Date",
    () => new ODataDate(null!, { displayFormat: "Date" }),
    new Date(Date.UTC(1949, 4, 6)),
    "1949-05-06",
    "12312031",
    new Date(Date.UTC(2031, 11, 31)),
  ],
  ["Time", () => new Time({ source: { pattern: "HH:mm:ss" } }), "13:20:00", "13:20", "0730PM", "19:30:00"],
  ["Time", () => new ODataTime(), "PT13H20M00S", "13:20", "0730PM", "PT19H30M00S"],
])(
  "a native %s field holds its own notation in every language",
  async (type, createType, value, shown, typed, stored) => {
    for (const language of ["en", "de"]) {
      getCore().getConfiguration().setFormatLocale(language);
      const model = new JSONModel({ value });
      const field = render(new Input({ type, value: { path: "/value", type: createType() } }).setModel(model));
      expect(field.getFocusDomRef()).toHaveValue(type === "Number" ? Number(shown) : shown);
      field.focus();
      // Digits typed into a date or time field overwrite its parts, so just a number must be
      // selected first.
      await keys(`${type === "Number" ? "{Control>}a{/Control}" : ""}${typed}{Enter}`);
      expect([language, model.getProperty("/value")]).toEqual([language, stored]);
    }
  },
);

it.each<[InputType, () => SimpleType, shown: string, entered: string, stored: Date]>([
  ["Date", () => new DateType(), "2026-01-31", "2026-02-05", new Date(2026, 1, 5, 14, 30)],
  ["Date", () => new DateTime(), "2026-01-31", "2026-02-05", new Date(2026, 1, 5, 14, 30)],
  ["Date", () => new DateTimeOffset(), "2026-01-31", "2026-02-05", new Date(2026, 1, 5, 14, 30)],
  ["Month", () => new DateType(), "2026-01", "2026-02", new Date(2026, 1, 28, 14, 30)],
  ["Week", () => new DateType(), "2026-W05", "2026-W06", new Date(2026, 1, 7, 14, 30)],
  ["Time", () => new Time(), "14:30", "09:15", new Date(2026, 0, 31, 9, 15)],
  ["Time", () => new DateTime(), "14:30", "09:15", new Date(2026, 0, 31, 9, 15)],
])(
  "a native %s field changes what it shows of a date, and nothing else",
  (type, createType, shown, entered, stored) => {
    const model = new JSONModel({ value: new Date(2026, 0, 31, 14, 30) });
    const field = render(new Input({ type, value: { path: "/value", type: createType() } }).setModel(model));
    const node = field.getFocusDomRef() as HTMLInputElement;
    expect(node.value).toBe(shown);
    node.value = entered;
    field.onChange();
    // January 31, 2026 is a Saturday. February has 28 days, so the month field gives the 28th.
    // Week 6 begins on Monday, February 2, and its Saturday, five days later, is the 7th. The time
    // of day stays, while a time field keeps the day instead.
    expect(model.getProperty("/value")).toEqual(stored);

    model.setProperty("/value", null);
    node.value = entered;
    field.onChange();
    // Without a former date there is nothing to keep: a month gives its first day, a week its
    // Monday, and a time falls on January 1, 1970.
    const first = { Date: [2026, 1, 5], Month: [2026, 1, 1], Week: [2026, 1, 2], Time: [1970, 0, 1, 9, 15] }[
      type as "Date"
    ];
    expect(model.getProperty("/value")).toEqual(new Date(...(first as [number, number])));
  },
);

it.each([
  ["de", "1.234,50 €", 1234.5],
  ["de", "-12.345", 8],
  ["en", "$1,234.50", 1234.5],
  ["en", "12 50", 8],
  ["fr", "1\u202f234,5", 1234.5],
  ["de", "06.05.2026", 8],
])("a native number field takes what is pasted in %s as a reader would: %s", async (language, text, stored) => {
  getCore().getConfiguration().setFormatLocale(language);
  const model = new JSONModel({ value: 8 });
  const field = render(new Input({ type: "Number", value: { path: "/value", type: new Float() } }).setModel(model));
  field.focus();
  const clipboardData = new DataTransfer();
  clipboardData.setData("text", text);
  // The event must be cancelable: dispatchEvent returns false only if a handler has called
  // preventDefault on such an event.
  const paste = new ClipboardEvent("paste", { clipboardData, bubbles: true, cancelable: true });
  // A number in the field's own notation is left to the browser.
  expect(field.getFocusDomRef()!.dispatchEvent(paste)).toBe(text === "-12.345");
  await keys("{Enter}");
  // The 8 stays when the text is no number, as with 12 50 or a date. It also stays for -12.345,
  // because a paste event made by a script inserts nothing by itself.
  expect(model.getProperty("/value")).toBe(stored);
});

it.each([
  ["de", "3,25", 3.25],
  ["de", "1.234,5", 1234.5],
  ["de", "12,,5", 12.5],
  ["de", "8{Control>}a{/Control},5", 0.5],
  ["de", "0.125", 0.125],
  ["en", "1,234.5", 1234.5],
])("a native number field takes the decimal sign of the language %s: %s", async (language, text, stored) => {
  getCore().getConfiguration().setFormatLocale(language);
  const model = new JSONModel({ value: "" });
  const field = render(new Input({ type: "Number", value: { path: "/value", type: new Float() } }).setModel(model));
  field.focus();
  // In 1.234,5 the point is first taken as the decimal sign. When the comma comes, the three
  // digits after the point show that it has grouped, so it is removed and 1234.5 results. In 12,,5
  // there is no such group, and the second comma is ignored. A comma typed over the selected 8
  // replaces it.
  await keys(`${text}{Enter}`);
  expect(model.getProperty("/value")).toBe(stored);
});

it("a native number field whose number is selected has the next digit replace it, also after news", async () => {
  getCore().getConfiguration().setFormatLocale("de");
  const model = new JSONModel({ items: [{ id: 1, value: 103.5 }] });
  const template = new Input({ type: "Number", value: { path: "value", type: new Float() } });
  const rows = render(new VBox({ items: { path: "/items", template } }).setModel(model));
  rows.getItems()[0].focus();
  await keys("{Control>}a{/Control}");
  model.setData({ items: [{ id: 1, value: 104.5 }] });
  rows.rerender();
  await keys("7");
  rows.setModel(new JSONModel({ items: [{ id: 1, value: 105.5 }] }));
  flush();
  await keys("2{Enter}");
  // The 7 replaced 104.5 as a whole, although the rows were rendered again after the selection.
  // The 2 was then added to the typed 7, not to the 105.5 of the new model.
  expect(rows.getModel()?.getProperty("/items/0/value")).toBe(72);
});

it("the wheel scrolls the page over a focused number field, and leaves its number", async () => {
  const field = new Input({ type: "Number", value: "250" });
  const page = render(new ScrollContainer({ height: "100px", vertical: true, content: [field] }));
  field.$().css("margin-bottom", "900px");
  field.focus();
  await turnWheel(field, 60);
  await expect.poll(() => page.getDomRef()!.scrollTop).toBeGreaterThan(0);
  // The 1 shows two things: the number was still 250, and the field, which is read-only for the
  // moment of the wheel, takes keys again.
  await keys("{End}1");
  expect(field.getValue()).toBe("2501");
});
