/*
 * Exercises the types in two ways: through a field bound to a JSON model, and by calling their
 * methods directly. The bound tests enter texts one after another into the same field, so each
 * expectation builds on the value stored before it. They compare the model's data and the reported
 * events, which shows that a refused entry raises an event and changes nothing. The direct tests
 * are tables of values, with the exact results or messages.
 */
import { describe, expect, it } from "vitest";
import { inTimeZone } from "../../../test/support/input";
import { inLanguage } from "../../../test/support/language";
import { owned } from "../../../test/support/stage";
import Element from "../../core/Element";
import JSONModel from "../json/JSONModel";
import Decimal from "../odata/type/Decimal";
import type SimpleType from "../SimpleType";
import BooleanType from "./Boolean";
import Currency from "./Currency";
import DateType from "./Date";
import DateTime from "./DateTime";
import FileSize from "./FileSize";
import Float from "./Float";
import StringType from "./String";
import Time from "./Time";

const Field = Element.extend("test.TypedField", { metadata: { properties: { value: "string" } } });

/** A text property bound to a model through a type, with the events that the binding reports. */
function boundField(type: SimpleType, data: Record<string, unknown>) {
  const field = owned(new Field());
  const events: string[] = [];
  // All three events go into one list, so a test can check their order and also that none
  // occurred.
  for (const name of ["parseError", "validationError", "formatError"]) field.attachEvent(name, () => events.push(name));
  const parts = Object.keys(data).map((key) => ({ path: `/${key}` }));
  const model = new JSONModel(data);
  // Several keys give a composite binding, whose type handles all parts together; a single key
  // gives a plain one.
  field.setModel(model).bindProperty("value", parts.length > 1 ? { parts, type } : { ...parts[0], type });
  return {
    events,
    text: () => field.getProperty("value"),
    enter(text: string) {
      field.setProperty("value", text);
      // The data is returned after a refused entry too, so a test can see that the old value is
      // still there.
      return model.getData();
    },
  };
}

/**
 * Errors are matched by name and exact message, not by class.
 */
const failure = (name: string, message: string) => expect.objectContaining({ name, message });

describe("a bound field", () => {
  it("stores a German number, and leaves the model alone on bad input", () => {
    const field = boundField(new Float({ decimals: 2, groupingEnabled: true }, { minimum: 10 }), { price: 12.5 });
    expect(field.text()).toBe("12.50");
    // The language changes after the binding exists, so the formats already created have to follow
    // it: the dot in the next entry now groups digits and the comma marks decimals.
    inLanguage("de");
    expect(field.enter("1.234,5")).toEqual({ price: 1234.5 });
    expect(field.text()).toBe("1.234,50");
    // "abc" fails in parsing. "9,5" parses to 9.5 and fails only against the minimum of 10, hence
    // two different events and an unchanged 1234.5.
    field.enter("abc");
    expect(field.enter("9,5")).toEqual({ price: 1234.5 });
    expect(field.events).toEqual(["parseError", "validationError"]);
  });

  it("stores a date in the source format, however it was typed", () => {
    // The empty `source` makes the model hold texts in the pattern yyyy-MM-dd.
    const field = boundField(new DateType({ source: {} }), { due: "2001-02-03" });
    expect(field.text()).toBe("Feb 3, 2001");
    expect(field.enter("3/4/15")).toEqual({ due: "2015-03-04" });
    expect(field.enter("20150305")).toEqual({ due: "2015-03-05" });
    // The result depends on the current day, so only its form is checked.
    expect(field.enter("tomorrow")).toEqual({ due: expect.stringMatching(/^\d{4}-\d\d-\d\d$/) });
    // An emptied field stores null, not an empty text, and null passes validation.
    expect(field.enter("")).toEqual({ due: null });
    expect(field.events).toEqual([]);
  });

  it("keeps the century of a date whose year has two digits, and refuses a day that does not exist", () => {
    const field = boundField(new DateType({ style: "short" }), { born: new Date(1950, 11, 31) });
    // The year 50 is taken as 1950 because the model holds a date of that century. The next entry
    // spells out 2050 and so overrides it.
    expect(field.enter("12/30/50")).toEqual({ born: new Date(1950, 11, 30) });
    expect(field.enter("12/30/2050")).toEqual({ born: new Date(2050, 11, 30) });
    field.enter("2/30/50");
    expect(field.events).toEqual(["parseError"]);
  });

  it("leaves alone what it does not show of an appointment", async () => {
    // The 31st is a demanding start: if February were set before the day, the date would roll over
    // to March 3, and "05/02" would end up in March.
    const start = new Date(2026, 0, 31, 14, 30);
    // The pattern shows neither year nor time, so 2026 and 14:30 have to come from the model's
    // value.
    const birthday = boundField(new DateType({ pattern: "dd/MM" }), { start });
    expect(birthday.enter("05/02")).toEqual({ start: new Date(2026, 1, 5, 14, 30) });
    expect(boundField(new DateType(), { start }).enter("2/5/26")).toEqual({ start: new Date(2026, 1, 5, 14, 30) });
    // Here the day is what the field hides. As all three fields got the same `Date` object,
    // January 31 also shows that the earlier entries did not modify it.
    expect(boundField(new Time(), { start }).enter("9:15")).toEqual({ start: new Date(2026, 0, 31, 9, 15) });
    // This day begins at one o'clock.
    await inTimeZone("America/Sao_Paulo");
    // The model's date reads 1:00 because midnight is skipped. It counts as the start of the day,
    // so the next day is stored at 0:00 and not at 1:00.
    const day = boundField(new DateType(), { start: new Date(2018, 10, 4) });
    expect(day.enter("11/5/18")).toEqual({ start: new Date(2018, 10, 5) });
  });

  it("splits an amount into the parts of a composite binding", () => {
    const field = boundField(new Currency(), { amount: 1234.5, currency: "EUR" });
    expect(field.text()).toBe("€1,234.50");
    expect(field.enter("£7")).toEqual({ amount: 7, currency: "GBP" });
    // An amount without a currency keeps the one in the model, here the pound from the entry
    // before.
    expect(field.enter("8")).toEqual({ amount: 8, currency: "GBP" });
    expect(field.enter("9 cad")).toEqual({ amount: 9, currency: "CAD" });
    // The dollar sign alone does not replace CAD, the currency that the model already holds.
    expect(field.enter("$7")).toEqual({ amount: 7, currency: "CAD" });
    // This is the entry behind the single parse error; the amount of 7 is left from the line
    // above.
    expect(field.enter("7 dollars")).toEqual({ amount: 7, currency: "CAD" });
    expect(field.events).toEqual(["parseError"]);
  });
});

describe("conversion", () => {
  // The rows call `formatValue` without a binding. Float rounds -1.5 down to -2, while String cuts
  // "1.9" to 1.
  it.each<[SimpleType, unknown, string, unknown]>([
    [new Float(), -1.5, "int", -2],
    [new Float({ source: {} }), "1234.5", "float", 1234.5],
    [new Currency({ source: {} }), "EUR5", "string", "€5.00"],
    [new Currency(), [null, "EUR"], "string", null],
    [new FileSize({ source: {} }), "1.5 KB", "int", 1500],
    [new DateType(), null, "any", ""],
    [new DateTime({ UTC: true, source: { pattern: "timestamp" } }), "0", "string", "Jan 1, 1970, 12:00:00 AM"],
    [new Time({ source: { pattern: "HHmm" } }), "1305", "string", "1:05:00 PM"],
    [new BooleanType(), false, "string", "false"],
    [new BooleanType(), "false", "boolean", false],
    [new StringType(), "1.9", "int", 1],
  ])("%s formats %j to %s", (type, value, internalType, result) => {
    expect(type.formatValue(value, internalType)).toBe(result);
  });

  // The time row expects "Date" in its message because the inherited `formatValue` passes that
  // fixed name. A date text fails without a source format, as nothing can turn it into a date.
  it.each<[SimpleType, unknown, string, string]>([
    [new Float({ source: {} }), "x", "string", "Cannot format float: x has the wrong format"],
    [new Currency(), "5", "string", "Cannot format currency: 5 has the wrong format"],
    [new Currency(), [5, "EUR"], "any", "Don't know how to format currency to any"],
    [new FileSize(), true, "string", "Cannot format file size: true has wrong type: boolean"],
    [new BooleanType(), "yes", "boolean", "Cannot format boolean: yes has the wrong format"],
    [new Time(), new Date(0), "int", "Don't know how to format Date to int"],
    [new DateType(), "2015-03-04", "string", "Cannot format date: 2015-03-04 has the wrong format"],
    [
      new DateType({ source: { pattern: "timestamp" } }),
      "x",
      "string",
      "Cannot format date: x is not a valid Timestamp",
    ],
  ])("%s cannot format %j to %s", (type, value, internalType, message) => {
    expect(() => type.formatValue(value, internalType)).toThrow(failure("FormatException", message));
  });

  // The number of decimal places typed counts, not the value: "2.000" is refused at two decimals
  // although it equals 2. "12.5 %" is refused because the field's own format shows no percent
  // sign.
  it.each<[SimpleType, string, string]>([
    [new Float(), "", "Enter a valid number."],
    [new Float(), "12.5 %", "Enter a valid number."],
    [new Currency(), "EUR", "Enter a valid currency amount."],
    [new FileSize(), "big", "Enter a valid file size."],
    [new Time(), "today", "Enter a valid time."],
    // What the field would show in their place is another value.
    [new Float({ decimals: 2 }), "1.234", "Enter a number with a maximum of 2 decimal places."],
    [new Float({ decimals: 2 }), "2.000", "Enter a number with a maximum of 2 decimal places."],
    [new Decimal(null!, { scale: 2 }), "1.500", "Enter a number with a maximum of 2 decimal places."],
    [new Currency(), "¥7.50", "Enter a number with a maximum of 0 decimal places."],
    [new Time({ pattern: "HH:mm" }), "07:30:15", "Enter a valid time."],
    [new DateType({ pattern: "MMM y" }), "31 Dec 2026", "Enter a valid date."],
    [new BooleanType(), "x", "Enter a valid boolean."],
  ])("%s cannot parse %j", (type, text, message) => {
    expect(() => type.parseValue(text, "string")).toThrow(failure("ParseException", message));
  });

  // An empty text and a blank are read as false, not as a missing value.
  it("reads the flags of back ends", () => {
    const flags = ["TRUE", "X", "False", "", " "].map((text) => new BooleanType().parseValue(text, "string"));
    expect(flags).toEqual([true, true, false, false, false]);
  });
});

describe("constraints", () => {
  it("reports every violated limit in the order given", () => {
    // The maximum lies before the minimum, so that June 1 violates both. Listing the maximum first
    // shows that messages and names follow the order of the object's keys. The limits are given in
    // the source format and shown in the output format.
    const type = new DateType({ source: {} }, { maximum: "2015-01-01", minimum: "2015-12-31" });
    expect(() => type.validateValue("2015-06-01")).toThrow(
      expect.objectContaining({
        message: "Enter a date before Jan 1, 2015. Enter a date after Dec 31, 2015.",
        violatedConstraints: ["maximum", "minimum"],
      }),
    );
    // Null is compared as NaN, so it passes even limits that no date could meet.
    expect(() => type.validateValue(null)).not.toThrow();
  });

  // Each row pairs a value exactly at the limit, which is inclusive, with one just beyond it: 1024
  // bytes against 1100, or timestamp 1000 against 999.
  it.each<[SimpleType, unknown, unknown]>([
    [new Float({ source: { decimalSeparator: ",", groupingSeparator: "." } }, { minimum: 2 }), "2,0", "1,5"],
    [new Currency({}, { maximum: 5 }), [5, "EUR"], [5.01, "EUR"]],
    [new FileSize({ source: {} }, { maximum: "1 KiB" }), "1024 Bytes", "1.1 KB"],
    [new DateType({ source: { pattern: "timestamp" } }, { minimum: 1000 }), 1000, 999],
  ])("%s accepts %j and refuses %j", (type, atLimit, beyond) => {
    // No matcher is needed, since an exception here fails the test.
    type.validateValue(atLimit);
    expect(() => type.validateValue(beyond)).toThrow(expect.objectContaining({ name: "ValidateException" }));
  });
});
