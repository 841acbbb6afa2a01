import { describe, expect, it } from "vitest";
import DateRangeSelection from "../../src/m/datePicker/DateRangeSelection";
import DatePicker from "../../src/m/datePicker/DatePicker";
import Input from "../../src/m/input/Input";
import type InputBase from "../../src/m/input/InputBase";
import JSONModel from "../../src/model/json/JSONModel";
import EdmDateTime from "../../src/model/odata/type/DateTime";
import EdmDateTimeOffset from "../../src/model/odata/type/DateTimeOffset";
import EdmDecimal from "../../src/model/odata/type/Decimal";
import EdmInt32 from "../../src/model/odata/type/Int32";
import EdmInt64 from "../../src/model/odata/type/Int64";
import EdmTime from "../../src/model/odata/type/Time";
import type SimpleType from "../../src/model/SimpleType";
import Currency from "../../src/model/type/Currency";
import DateType from "../../src/model/type/Date";
import DateTime from "../../src/model/type/DateTime";
import FileSize from "../../src/model/type/FileSize";
import Float from "../../src/model/type/Float";
import Time from "../../src/model/type/Time";
import { inTimeZone } from "../support/input";
import { inLanguage } from "../support/language";
import { logged, render } from "../support/stage";
import { NOTATIONS } from "./notations";

/** How a type holds a value in the model, and what a test compares with the notations' value. */
interface Subject {
  type?: SimpleType;
  /** The value before the entry. It has no digits in common with the notations. */
  former: unknown;
  read(value: never, currency: string): unknown;
  /** The bound property, if it is not `value`. */
  property?: string;
}

const localTime = (date: Date) => new Date(date.getTime() - date.getTimezoneOffset() * 60_000).toISOString();
const localDay = (date: Date) => localTime(date).slice(0, 10);
const utcDay = (date: Date) => date.toISOString().slice(0, 10);
const former = new Date(2003, 2, 3, 3, 3);

const numbers = (): Record<string, Subject> => ({
  Float: { type: new Float(), former: 8, read: Number },
  "Float with groups": { type: new Float({ groupingEnabled: true, minFractionDigits: 2 }), former: 8, read: Number },
  "Float from texts": { type: new Float({ source: {} }), former: "8", read: Number },
  Currency: { type: new Currency({ maxFractionDigits: 3 }), former: 8, read: Number },
  "Edm.Decimal": { type: new EdmDecimal({}, { scale: "variable" }), former: "8", read: Number },
  FileSize: { type: new FileSize(), former: 8, read: Number },
});
const integers = (): Record<string, Subject> => ({
  "Edm.Int32": { type: new EdmInt32(), former: 8, read: Number },
  "Edm.Int64": { type: new EdmInt64(), former: "8", read: Number },
});
const dates = (): Record<string, Subject> => ({
  Date: { type: new DateType(), former, read: localDay },
  "short Date": { type: new DateType({ style: "short" }), former, read: localDay },
  "short Date in UTC": { type: new DateType({ style: "short", UTC: true }), former, read: utcDay },
  "Date from texts": { type: new DateType({ source: {} }), former: "2003-03-03", read: String },
  "Date from timestamps": {
    type: new DateType({ source: { pattern: "timestamp" } }),
    former: Number(former),
    read: (value: number) => localDay(new Date(value)),
  },
  "Edm.DateTime": { type: new EdmDateTime({}, { displayFormat: "Date" }), former, read: utcDay },
});
const times = (): Record<string, Subject> => ({
  Time: { type: new Time(), former, read: (date: Date) => localTime(date).slice(11, 16) },
  "short Time": { type: new Time({ style: "short" }), former, read: (date: Date) => localTime(date).slice(11, 16) },
  "Edm.Time": { type: new EdmTime(), former: "PT3H", read: (text: string) => text.replace(/PT(\d+)H(\d+).*/, "$1:$2") },
});
const moments = (): Record<string, Subject> => ({
  DateTime: { type: new DateTime(), former, read: (date: Date) => localTime(date).slice(0, 16) },
  "Edm.DateTimeOffset": { type: new EdmDateTimeOffset(), former, read: (date: Date) => localTime(date).slice(0, 16) },
});

/** Types a text as far as the field lets its characters pass, and leaves the field. Tells whether all of them did. */
function enter(field: InputBase & { onkeypress?(event: object): void }, text: string): boolean {
  const passed = Array.from(text).filter((character) => {
    let passes = true;
    field.onkeypress?.({ charCode: character.charCodeAt(0), preventDefault: () => (passes = false) });
    return passes;
  });
  const node = field.getDomRef<HTMLInputElement>("inner")!;
  node.value = passed.join("");
  node.dispatchEvent(new InputEvent("input", { bubbles: true }));
  field.onChange();
  return node.value !== "" && passed.length === text.length;
}

type FieldClass = new (settings: object) => InputBase;

/** Types each notation into a bound field, and lists those that are stored as anything but what is meant. */
function findMisread(
  Field: FieldClass,
  subject: Subject,
  notations: [text: string, meant: unknown][],
  settings?: object,
): unknown[] {
  const model = new JSONModel({ value: subject.former, currency: "SEK" });
  const parts = [{ path: "/value" }, { path: "/currency" }];
  const binding =
    subject.type instanceof Currency ? { parts, type: subject.type } : { ...parts[0], type: subject.type };
  const field = render(new Field({ ...settings, [subject.property ?? "value"]: binding }).setModel(model));
  const stored = () => {
    const value = model.getProperty("/value");
    return value === subject.former ? null : subject.read(value as never, model.getProperty("/currency") as string);
  };
  const reset = () => model.setData({ value: subject.former, currency: "SEK" });
  const shown = () => field.getDomRef<HTMLInputElement>("inner")!.value;
  const misread: unknown[] = [];
  for (const [text, meaning] of notations) {
    reset();
    const meant = enter(field, text) ? meaning : null;
    const [first, left] = [stored(), shown()];
    // What the field shows after leaving it, typed again, is the same value.
    if (meant !== null) {
      reset();
      enter(field, left);
    }
    if (first !== meant || stored() !== meant || !left) misread.push({ text, meant, first, left, again: stored() });
  }
  field.destroy();
  return misread;
}

function sweep(
  Field: FieldClass,
  subjects: Record<string, Subject>,
  notations: [string, unknown][],
  settings?: object,
): object {
  const misread = Object.entries(subjects).map(([name, subject]) => [
    name,
    findMisread(Field, subject, notations, settings),
  ]);
  return Object.fromEntries(misread.filter(([, texts]) => texts.length > 0));
}

describe.each(Object.entries(NOTATIONS))("what is typed in %s is stored as it is meant", (language, notations) => {
  it("for numbers", () => {
    inLanguage(language);
    expect(sweep(Input, numbers(), notations.numbers)).toEqual({});
    const whole = notations.numbers.map(([text, value]): [string, unknown] => [
      text,
      Number.isInteger(value) ? value : null,
    ]);
    expect(sweep(Input, integers(), whole)).toEqual({});
    const native: [string, unknown][] = [1234.5, -0.5, 3.25, 1234567].map((number) => [String(number), number]);
    expect(sweep(Input, numbers(), native, { type: "Number" })).toEqual({});
  });

  it("for amounts", () => {
    inLanguage(language);
    const read = (amount: number, currency: string) => `${amount} ${currency}`;
    expect(sweep(Input, { Currency: { type: new Currency(), former: 8, read } }, notations.amounts)).toEqual({});
  });

  it.each(["America/New_York", "Europe/London", "Asia/Kolkata", "Pacific/Auckland"])(
    "for dates in %s",
    async (zone) => {
      await inTimeZone(zone);
      inLanguage(language);
      logged("warning");
      expect(sweep(Input, dates(), notations.dates)).toEqual({});
      expect(sweep(DatePicker, dates(), notations.dates)).toEqual({});
      const ranges = notations.dates.map(([text, meant]): [string, unknown] => [`${text} - ${text}`, meant]);
      const ends = { from: { former, read: localDay, property: "dateValue" } };
      expect(sweep(DateRangeSelection, ends, [...notations.dates, ...ranges])).toEqual({});
      expect(sweep(Input, times(), notations.times)).toEqual({});
      expect(sweep(Input, dates(), [["2026-12-31", "2026-12-31"]], { type: "Date" })).toEqual({});
      expect(sweep(Input, times(), [["19:30", "19:30"]], { type: "Time" })).toEqual({});
      const day = notations.dates[0];
      const moment = notations.times.map(([text, time]): [string, unknown] => [
        `${day[0]} ${text}`,
        time && `${day[1]}T${time}`,
      ]);
      expect(sweep(Input, moments(), moment)).toEqual({});
    },
  );
});
