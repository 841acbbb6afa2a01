/*
 * Tests the OData types first on their own and then behind an input field. Tables run many types
 * through the same call, with `failure` matching the kind of exception and a part of its message.
 * The expected texts are English unless a test switches the language. Parsing and validation are
 * tested apart, because a value can parse well and still break a constraint.
 */
import { describe, expect, it } from "vitest";
import { inTimeZone, keys } from "../../../../test/support/input";
import { inLanguage } from "../../../../test/support/language";
import { logged, owned, render } from "../../../../test/support/stage";
import { isA } from "../../../base/classes";
import Input from "../../../m/input/Input";
import JSONModel from "../../json/JSONModel";
import SimpleType from "../../SimpleType";
import BooleanType from "./Boolean";
import Byte from "./Byte";
import DateTime from "./DateTime";
import DateTimeOffset from "./DateTimeOffset";
import Decimal from "./Decimal";
import Double from "./Double";
import Guid from "./Guid";
import Int16 from "./Int16";
import Int32 from "./Int32";
import Int64 from "./Int64";
import type ODataType from "./ODataType";
import SByte from "./SByte";
import Single from "./Single";
import StringType from "./String";
import Time from "./Time";

const failure = (name: string, text: string) =>
  expect.objectContaining({ name, message: expect.stringContaining(text) });
/**
 * Five digits in all, two of them after the separator, leave three before it. The constraints are
 * given as texts, as service metadata supplies them. Sharing one instance is possible because its
 * constraints and format options do not change.
 */
const price = new Decimal({}, { precision: "5", scale: "2" });

describe("OData types", () => {
  // A pattern that backtracks would need minutes for these, and so run into the test's time limit.
  it.each([
    [Int64, ""],
    [Decimal, ""],
    [Decimal, "1."],
  ])("take a very long run of zeros in their stride (%#)", (Type, start) => {
    const zeros = "0".repeat(500_000);
    expect(() => new Type().parseValue(`${start}${zeros}x`, "string")).toThrow(failure("ParseException", "Enter"));
    // A run of zeros shrinks to a single "0", and a fraction of nothing but zeros disappears
    // together with its separator.
    expect(new Type().parseValue(start + zeros, "string")).toBe(start ? "1" : "0");
  });

  it.each([BooleanType, Byte, SByte, Int16, Int32, Int64, Decimal, Guid, StringType, DateTime, DateTimeOffset, Time])(
    "treat null alike (%#)",
    (Type) => {
      const type: ODataType = new Type();
      // This call must have no effect: null is still accepted a few lines below.
      type.setConstraints({ nullable: false });
      expect(type.getName()).toBe(type.getMetadata().getName());
      // Empty values are dealt with before the type name is looked at, so even "object" raises no
      // exception here. The next two checks show that it does for a real value.
      expect([type.formatValue(undefined, "object"), type.parseValue("", "object")]).toEqual([null, null]);
      expect(() => type.formatValue("1", "object")).toThrow(failure("FormatException", " to object"));
      expect(() => type.parseValue("1", "object")).toThrow(failure("ParseException", " from object"));
      type.validateValue(null);
      // The text "false" has to work like the boolean, and only the constructor can set it.
      expect(() => new Type({}, { nullable: "false" }).validateValue(null)).toThrow(
        failure("ValidateException", "Enter"),
      );
    },
  );

  // The two rows with -1.5 differ on purpose: a decimal is rounded down to -2, a single is cut to
  // -1. The doubles lie on either side of the switch to an exponent, and the time loses its digits
  // beyond milliseconds.
  it.each<[ODataType, unknown, string, unknown]>([
    [new Int32(), 1234567, "string", "1,234,567"],
    [new Int64(), "-9223372036854775808", "string", "-9,223,372,036,854,775,808"],
    [new Int64(), "9007199254740991", "int", 9007199254740991],
    [price, "1234.5", "string", "1,234.50"],
    [price, "-1.5", "int", -2],
    [new Double(), "-3.14e15", "string", "-3.14\u00a0E+15"],
    [new Double(), "0.0001", "string", "0.0001"],
    [new Single(), "1.5E+10", "int", 15e9],
    [new Single(), "-1.5", "int", -1],
    [new BooleanType(), false, "string", "No"],
    [new Time({ pattern: "HH:mm:ss.SSS" }), "PT13H5.0071234S", "string", "13:00:05.007"],
  ])("%s formats %j to %s", (type, value, targetType, result) => {
    expect(type.formatValue(value, targetType)).toBe(result);
  });

  // Options such as `groupingType` and `style` send the text through a second format that parses
  // it as a string, the others through the quicker digit reader. In the short style, "M" moves the
  // separator six places without losing a digit. The "1-23" row shows that parsing a GUID does not
  // refuse it.
  it.each<[ODataType, unknown, unknown]>([
    [new Int16(), "-1,234", -1234],
    [new Int64(), " +0012 ", "12"],
    [new Int64({ groupingType: "ARABIC" }), "1,234,567,890,123,456,789", "1234567890123456789"],
    [price, "001,234.50", "1234.5"],
    [price, "-.5", "-0.5"],
    [price, 1.5e-7, "0.00000015"],
    [new Decimal({ style: "short" }), "-1,234,567,890.123456789010M", "-1234567890123456.78901"],
    [new Guid(), "12345678 90ab-cdef 1234567890abcdef", "12345678-90AB-CDEF-1234-567890ABCDEF"],
    [new Guid(), "1-23", "1-23"],
    [new BooleanType(), " yes", true],
    [new Time(), "1:20:05 PM", "PT13H20M05S"],
  ])("%s parses %j", (type, value, result) => {
    // Numbers stand for a float source; 1.5e-7 must come out without an exponent.
    expect(type.parseValue(value, typeof value === "number" ? "float" : "string")).toBe(result);
  });

  // A sign or a space alone has no digit, so it is no zero. A double refuses even the empty text,
  // and April 31 must not roll over into May.
  it.each<[ODataType, string, string]>([
    [new Int64(), "1.5", "no decimal places"],
    [price, "1.2.3", "Enter a number"],
    [price, "-", "Enter a number"],
    [price, " ", "Enter a number"],
    [new Double(), "", "Double is read-only."],
    [new BooleanType(), "maybe", 'Enter "Yes" or "No".'],
    [new DateTime({}, { displayFormat: "Date" }), "Apr 31, 2015", "Enter a date in the following format: Dec 31, "],
    [new Time(), "25:00", "11:59:58 PM"],
  ])("%s cannot parse %j", (type, text, message) => {
    expect(() => type.parseValue(text, "string")).toThrow(failure("ParseException", message));
  });

  // Most rows pair a value at or near a limit with one that breaks it. For `price`, "1234.5" has
  // too many integer digits, "12.345" too many decimals and "1234.567" both, each with its own
  // message. Without constraints, a decimal takes 30 digits but no fraction. A variable scale
  // counts all digits together: "12.345" has five where four are allowed.
  it.each<[ODataType, unknown, unknown, string]>([
    [new Byte(), 255, 256, "maximum value of 255."],
    [new Int16(), -32768, -32769, "minimum value of -32,768."],
    [new Int32(), 1, 1.5, "no decimal places"],
    [new Int64(), "9223372036854775807", "9223372036854775808", "maximum value of 9,223,372,036,854,775,807."],
    [new Int64(), "-9223372036854775808", "-9223372036854775809", "minimum value of -9,223,372,036,854,775,808."],
    [price, "123.45", "1234.5", "3 digits to the left of the decimal separator."],
    [price, "-0.5", "12.345", "maximum of 2 decimal places."],
    [price, "0", "1234.567", "3 digits to the left of the decimal separator and a maximum of 2"],
    [new Decimal(), "9".repeat(30), "1.5", "no decimal places"],
    [new Decimal({}, { precision: 4, scale: "variable" }), "1.234", "12.345", "maximum of 4 digits, including"],
    [new Guid(), "12345678-90ab-cdef-1234-567890abcdef", "123", "Enter a GUID"],
    [new StringType({}, { maxLength: "3" }), "abc", "abcd", "maximum of 3 characters"],
    [new StringType(), "", 42, "Illegal qel.ui.model.odata.type.String value: 42"],
    [new Time(), "PT23H59M59S", "PT24H", "Illegal"],
  ])("%s accepts %j and refuses %j", (type, valid, invalid, message) => {
    type.validateValue(valid);
    expect(() => type.validateValue(invalid)).toThrow(failure("ValidateException", message));
  });

  it("are simple types that hold nothing while every constraint has its default", () => {
    // The format option is not kept, and `nullable` "true" equals the default, so the instance has
    // no property of its own. It is still an instance of `SimpleType`, though that constructor
    // never ran.
    const type = new Guid({ ignored: true }, { nullable: "true" });
    expect([type instanceof SimpleType, isA(type, "qel.ui.model.SimpleType"), Object.keys(type)]).toEqual([
      true,
      true,
      [],
    ]);
  });

  it("do not let a large Int64 become an inexact number", () => {
    // This value is 2 to the power of 53. A double holds it exactly, but 9007199254740993 would be
    // rounded to the same number, so the limit lies one below.
    const format = () => new Int64().formatValue("9007199254740992", "float");
    expect(format).toThrow(failure("FormatException", "9,007,199,254,740,991"));
  });

  it("follow a change of language, keeping every digit", () => {
    const type = new Int64();
    // Formatting once makes the type keep an English format, which the localization change then
    // has to discard.
    type.formatValue("1", "string");
    inLanguage("de");
    type._handleLocalizationChange();
    expect(type.formatValue("1234567890123456789", "string")).toBe("1.234.567.890.123.456.789");
    // The last digit differs from the value above. Doubles of this size are 256 apart, so a detour
    // through a number would show.
    expect(type.parseValue("1.234.567.890.123.456.788", "string")).toBe("1234567890123456788");
  });

  // Midnight in UTC is 4 PM of the day before in Los Angeles. The date-only type must show March 4
  // all the same and parse it back to the same instant, while the type with a time shows March 3.
  it("keep a date without time clear of the time zone", async () => {
    await inTimeZone("America/Los_Angeles");
    const [dateOnly, midnight] = [new DateTime({}, { displayFormat: "Date" }), new Date("2015-03-04T00:00Z")];
    expect(dateOnly.formatValue(midnight, "string")).toBe("Mar 4, 2015");
    expect(dateOnly.parseValue("3/4/15", "string")).toEqual(midnight);
    expect(new DateTime().formatValue(midnight, "string")).toBe("Mar 3, 2015, 4:00:00 PM");
  });

  it("warn about illegal constraints and use the defaults", () => {
    // Has to come before the types are made, since their constructors write the warnings.
    const warnings = logged("warning");
    const types = [
      new Decimal({}, { precision: "abc", scale: -1, nullable: "False" }),
      new StringType({}, { maxLength: "Max" }),
      new DateTime({}, { displayFormat: "date" }),
      new Decimal({}, { precision: 3, scale: "3" }),
    ];
    // The first three store nothing and so have no constraints object. In the last, a scale of 3
    // is not less than the precision of 3, so it becomes variable, which is stored as Infinity.
    expect(types.map((type) => type.oConstraints)).toEqual([...Array(3), { precision: 3, scale: Infinity }]);
    // The order follows the constructors: a decimal reads its scale before its precision, and
    // `nullable` comes last.
    expect(warnings).toEqual([
      "Illegal scale: -1",
      "Illegal precision: abc",
      "Illegal nullable: False",
      "Illegal maxLength: Max",
      "Illegal displayFormat: date",
      "Illegal scale: must be less than precision (precision=3, scale=3)",
    ]);
  });
});

describe("an input bound with an OData type", () => {
  // Returns the model as well, so that a test can see whether an entry arrived there.
  function bindInput(type: ODataType, value: string) {
    const model = owned(new JSONModel({ value }));
    return { model, input: render(new Input({ value: { path: "/value", type } }).setModel(model)) };
  }

  // Selects the old text first, so that typing replaces it, and ends with Enter to submit the
  // entry.
  async function enter(input: Input, text: string): Promise<void> {
    input.focus();
    await keys(`{Control>}a{/Control}${text}{Enter}`);
  }

  // "1234.5" parses without trouble; it is validation that stops it before the model is written.
  it("refuses a decimal with too many digits, and leaves the model its value", async () => {
    const { model, input } = bindInput(price, "12.5");
    const messages: unknown[] = [];
    input.attachValidationError((event) => messages.push(event.getParameter("message")));
    await enter(input, "1234.5");
    expect(messages).toEqual(["Enter a number with a maximum of 3 digits to the left of the decimal separator."]);
    expect(model.getProperty("/value")).toBe("12.5");
  });

  it("keeps all 19 digits of an Int64 that is edited in German", async () => {
    const { model, input } = bindInput(new Int64(), "1234567890123456789");
    // The language changes after the input is bound, so the field must format its value again by
    // itself.
    inLanguage("de");
    expect(input.getValue()).toBe("1.234.567.890.123.456.789");
    // The largest Int64 is still valid. As a double it would end in 808 instead of 807.
    await enter(input, "9.223.372.036.854.775.807");
    expect(model.getProperty("/value")).toBe("9223372036854775807");
  });
});
