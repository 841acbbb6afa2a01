/*
 * Checks how numbers, currency amounts, percentages and file sizes are written and read back.
 * Tables of examples fix single cases, in English unless a tag says otherwise. Property tests then
 * repeat three promises for each listed locale with random input: a round trip returns the same
 * value, any text gives a finite amount or null, and no digits are invented. The two helpers build
 * a new format on each call, so none carries over between tests. A refused plain number reads as
 * NaN, a refused amount as null.
 */
import fc from "fast-check";
import { describe, expect, it } from "vitest";
import Locale from "../Locale";
import FileSizeFormat from "./FileSizeFormat";
import NumberFormat, { type NumberFormatOptions } from "./NumberFormat";

const LOCALES = [...Locale._cldrLocales.map((id) => id.replace("_", "-")), "es", "de-CH", "en-GB"];
const float = (options?: NumberFormatOptions, tag = "en") => NumberFormat.getFloatInstance(options, new Locale(tag));
const money = (options?: NumberFormatOptions, tag = "en") => NumberFormat.getCurrencyInstance(options, new Locale(tag));

describe("writing numbers", () => {
  // The double nearest to 1.005 lies just below it, so "1.01" comes out only if the decimal digits
  // are rounded. A text is cut instead: "123.456" gives "123.45". The unit is chosen before
  // rounding, which is why 999.95 becomes "1000.0" and not "1K". A rounding function replaces the
  // value: for 7.77 it returns the 1 that it gets as digits.
  it.each<[number | string, NumberFormatOptions, string]>([
    [1.005, { decimals: 2 }, "1.01"],
    [-1.005, { decimals: 2 }, "-1.01"],
    [-0.001, { decimals: 2 }, "-0.00"],
    ["123.456", { decimals: 2 }, "123.45"],
    [0.1 + 0.2, {}, "0.30000000000000004"],
    [1.5e-7, {}, "0.00000015"],
    [1e21, { groupingEnabled: true }, "1,000,000,000,000,000,000,000"],
    [1234567, { groupingEnabled: true, groupingType: "INDIAN" }, "12,34,567"],
    [1234.5, { pattern: "#,##,#00000.00" }, "01,234.50"],
    [12345, { maxIntegerDigits: 3 }, "???"],
    [-2.5, { decimals: 0, roundingMode: "HALF_TOWARDS_ZERO" }, "-2"],
    [1.5, { maxFractionDigits: null as never, roundingMode: null as never }, "2"],
    [7.77, { decimals: 1, roundingMode: (_value, digits) => digits }, "1.0"],
    [123456, { style: "short", decimals: 0 }, "123K"],
    [999.95, { style: "short", decimals: 1, shortDecimals: 0 }, "1000.0"],
    [-1234, { style: "long", decimals: 1, shortDecimals: 0 }, "-1 thousand"],
    [1e15, { style: "short" }, "1000T"],
    ["abc", { groupingEnabled: true }, "NaN"],
  ])("writes %s with %j", (value, options, text) => {
    expect(float(options).format(value)).toBe(text);
  });

  it("frames amounts and percentages by their patterns", () => {
    const pattern = "¤#,##0.00;(¤#,##0.00)";
    // The part behind the semicolon frames negative amounts, and its brackets stand in for the
    // minus sign.
    expect(money({ pattern }).format(-5, "EUR")).toBe("(€5.00)");
    expect(money({ pattern, currencyCode: true }).format([-5, "EUR"])).toBe("(EUR5.00)");
    expect(money().format(1234.5, "JPY")).toBe("JP¥1,235");
    // In a replacement string "$&" stands for the matched text, so this currency survives only if
    // it is inserted literally.
    expect(money().format(5, "$&.")).toBe("$&.5.00");
    expect(money({ showMeasure: false }, "fr").format(5, "EUR")).toBe("5,00");
    expect(money().format(NaN, "EUR")).toBe("NaN");
    expect(NumberFormat.getPercentInstance(new Locale("de")).format(0.075)).toBe("7,5\u00a0%");
  });

  it("keeps the sign of a Hebrew number in front of it", () => {
    // The left-to-right mark keeps the minus from moving behind the digits in right-to-left text.
    expect(float({}, "he").format(-1234.5)).toBe("\u200e-1234.5");
  });

  // Numbers come back as numbers and texts as texts with their trailing zeros; other types give
  // null. A zero shifted right keeps its decimal places.
  it.each([
    [1.005, 2, 100.5],
    ["1.50", 1, "15.0"],
    ["-12", -2, "-0.12"],
    ["1.5e3", 2, "150000"],
    ["0.00", 3, "0.00"],
    [true, 1, null],
  ])("shifts %j by %i places", (value, step, shifted) => {
    expect(NumberFormat._shiftDecimalPoint(value, step)).toBe(shifted);
  });
});

describe("reading numbers", () => {
  // An exponent needs its sign: "1e+5" is read, "1e5" is not. A huge exponent is refused both
  // where it would overflow to Infinity and where, as a string, it would expand into endless
  // zeros. Strings lose leading zeros but keep trailing ones.
  it.each<[string, NumberFormatOptions, number | string]>([
    ["+1,2,3.5", {}, 123.5],
    [".5", {}, 0.5],
    ["1.", {}, NaN],
    ["1e5", {}, NaN],
    ["1e+5", {}, 100000],
    ["1e+999", {}, NaN],
    ["1e+99999999999", { parseAsString: true }, NaN],
    ["50%", {}, 0.5],
    ["%50", {}, NaN],
    ["1.5", { isInteger: true }, NaN],
    ["0012.50", { parseAsString: true }, "12.50"],
    ["0.00", { parseAsString: true }, "0.00"],
    ["1.2345K", { style: "short", parseAsString: true }, "1234.5"],
  ])("reads %s with %j", (text, options, value) => {
    // `toBe` compares like `Object.is`, so an expected NaN matches NaN.
    expect(float(options).parse(text)).toBe(value);
  });

  // The K of "12KRW" belongs to the currency, while in "12K KRW" it means thousand. "MX$" must win
  // over the "$" at its end.
  it.each([
    ["€.5", [0.5, "EUR"]],
    ["12 EUR", [12, "EUR"]],
    ["12", [12, undefined]],
    ["DKK12", [12, "DKK"]],
    ["12KRW", [12, "KRW"]],
    ["12MX$", [12, "MXN"]],
    ["12K KRW", [12000, "KRW"]],
    ["EUR,", null],
  ])("reads the amount %s", (text, value) => {
    expect(money({ style: "short" }).parse(text)).toEqual(value);
  });

  // The present currency settles a shared symbol, so "$" is CAD next to CAD, but a code in the
  // text overrides it. "PTS" is accepted only where it is already present.
  it.each([
    ["$7", undefined, [7, "USD"]],
    ["$7", "CAD", [7, "CAD"]],
    ["¥7", undefined, [7, "JPY"]],
    ["¥7", "CNY", [7, "CNY"]],
    ["7 usd", "EUR", [7, "USD"]],
    ["-€7", undefined, [-7, "EUR"]],
    ["PTS 7", "PTS", [7, "PTS"]],
    ["PTS 7", "EUR", null],
    ["7 Euro", "EUR", null],
  ])("reads the amount %s over one in %s", (text, present, value) => {
    expect(money().parse(text, present)).toEqual(value);
  });

  it("knows the currencies' symbols under a language tag that browsers refuse", () => {
    expect(money({}, "zh-cmn-CN").parse("$7")).toEqual([7, "USD"]);
  });

  it("refuses a currency that it would not show", () => {
    expect(money({ showMeasure: false }).parse("€12")).toBeNull();
  });

  it("takes the longest unit", () => {
    expect(float({ style: "long" }, "de").parse("2 Millionen")).toBe(2e6);
    // "mi" also begins "mil", so trying it first would take a thousand for a million.
    expect(["5 mil", "5 mi"].map((text) => float({ style: "short" }, "pt").parse(text))).toEqual([5e3, 5e6]);
  });
});

describe("telling the parts of a number apart", () => {
  const REFUSED = NaN;
  // Three digits behind a lone separator may be a group: "1.234" is 1234 in German, but refused in
  // French, where the point is neither sign. In "0.125" and "9876.255" the digits in front rule a
  // group out.
  it.each([
    // What stands behind a lone separator tells a decimal sign from a group.
    ["3.25", { en: 3.25, de: 3.25, fr: 3.25 }],
    ["7,25", { en: 7.25, de: 7.25, fr: 7.25 }],
    ["1.234", { en: 1.234, de: 1234, fr: REFUSED }],
    ["1,234", { en: 1234, de: 1.234, fr: 1.234 }],
    ["0.125", { en: 0.125, de: 0.125, fr: 0.125 }],
    ["9876.255", { en: 9876.255, de: REFUSED, fr: REFUSED }],
    [".5", { en: 0.5, de: 0.5, fr: 0.5 }],
    // The last separator is the decimal sign.
    ["1.234,5", { en: 1234.5, de: 1234.5, fr: 1234.5 }],
    ["1,234.5", { en: 1234.5, de: 1234.5, fr: 1234.5 }],
    ["1’234.50", { en: 1234.5, de: 1234.5, fr: 1234.5 }],
    ["1\u202f234,5", { en: 1234.5, de: 1234.5, fr: 1234.5 }],
    ["1.234.567", { en: REFUSED, de: 1234567, fr: 1234567 }],
    ["1.234,5.6", { en: REFUSED, de: REFUSED, fr: REFUSED }],
    ["5'6", { en: REFUSED, de: REFUSED, fr: REFUSED }],
    ["12\t345", { en: REFUSED, de: REFUSED, fr: REFUSED }],
    ["3 50", { en: REFUSED, de: REFUSED, fr: REFUSED }],
    [". 1 000", { en: REFUSED, de: REFUSED, fr: REFUSED }],
    ["0,123 456", { en: REFUSED, de: REFUSED, fr: REFUSED }],
    ["31.12.2026", { en: REFUSED, de: REFUSED, fr: REFUSED }],
    ["\u2212\u200e5", { en: -5, de: -5, fr: -5 }],
  ])("reads %s as its readers do", (text, values) => {
    const read = Object.keys(values).map((tag) => [tag, float({}, tag).parse(text)]);
    expect(Object.fromEntries(read)).toEqual(values);
  });

  it("reads the padding that it writes", () => {
    const format = float({ minIntegerDigits: 4, groupingEnabled: true });
    expect([format.format(12), format.parse("0,012")]).toEqual(["0,012", 12]);
  });

  it("reads amounts in the frame of its own negative pattern", () => {
    const format = money({ pattern: "¤0.00;(¤0.00)" });
    // Brackets already make the amount negative, so a minus inside them is refused and the null
    // shows up as undefined.
    expect(["(€5.00)", "€5.00", "(-€5.00)"].map((text) => format.parse(text)?.[0])).toEqual([-5, 5, undefined]);
  });

  it("refuses a very long run of separators at once", () => {
    const start = performance.now();
    // The endings make the match fail in different ways. Retrying from each of the 200,000 commas
    // would take some 10^10 steps and break the time limit.
    for (const end of ["", "x", "5x", "€"]) expect(money().parse(`5${",".repeat(200_000)}${end}`)).toBeNull();
    expect(performance.now() - start).toBeLessThan(10_000);
  });

  it.each(["5.", "5.€", "1,000.", "*5", "5!"])("finds no currency in %s", (text) => {
    expect(money().parse(text)).toBeNull();
  });

  // A chosen separator pushes the locale's own out of the other role: with a decimal comma,
  // English groups by points. If both are set to the comma, grouping is dropped, since "1,234,5"
  // would be ambiguous.
  it.each<[NumberFormatOptions, string, string]>([
    [{ decimalSeparator: "," }, "en", "1234,5"],
    [{ decimalSeparator: "." }, "de", "1234.5"],
    [{ groupingSeparator: "." }, "en", "1234.5"],
    [{ decimalSeparator: ",", groupingEnabled: true }, "en", "1.234,5"],
    [{ groupingSeparator: ",", groupingEnabled: true }, "fr", "1,234.5"],
    [{ decimalSeparator: ",", groupingSeparator: ",", groupingEnabled: true }, "en", "1234,5"],
  ])("reads its own text when %j clashes with a separator of %s", (options, tag, text) => {
    const format = float(options, tag);
    expect([format.format(1234.5), format.parse(text)]).toEqual([text, 1234.5]);
  });

  it("does not take the locale's decimal separator for grouping once another is chosen", () => {
    expect(float({ decimalSeparator: "," }).parse("1.5")).toBeNaN();
  });
});

describe.each(LOCALES)("numbers in %s", (tag) => {
  const styles = fc.constantFrom("standard", "short", "long");
  // Going through text gives the double nearest to the decimal: 15 and -1 make 1.5, without the
  // error of a multiplication.
  const amounts = fc
    .tuple(fc.integer(), fc.integer({ min: -4, max: 7 }))
    .map(([digits, e]) => Number(`${digits}e${e}`));

  it("reads back what it writes", () => {
    const currencies = ["CHF", "DKK", "KWD", ...Object.keys(float().oLocaleData._get("currencySymbols") ?? {})];
    fc.assert(
      fc.property(amounts, styles, fc.constantFrom(...currencies), (amount, style, currency) => {
        const percent = NumberFormat.getPercentInstance(new Locale(tag));
        for (const format of [float({ style, groupingEnabled: true }, tag), percent]) {
          expect(format.parse(format.format(amount))).toBe(amount);
        }
        // Without the raised limit, a currency's usual decimals would round the amount: yen have
        // none, but amounts here have up to four.
        const format = money({ style, maxFractionDigits: 20 }, tag);
        expect(format.parse(format.format(amount, currency))).toEqual([amount, currency]);
      }),
      { numRuns: 400 },
    );
  });

  it("gives a finite amount or null for any text", () => {
    // Only characters that matter in amounts are drawn, because arbitrary ones would seldom form a
    // number.
    const texts = fc.string({ unit: fc.constantFrom(..."0 1 9 . , + - e % K € $ ( \\".split(" ")) });
    fc.assert(
      fc.property(texts, styles, (text, style) => Number.isFinite(money({ style }, tag).parse(text)?.[0] ?? 0)),
    );
  });

  it("never reads other digits than the text has", () => {
    // Zeros at both ends are stripped because reading may drop them, so "0012.50" and "12.5" both
    // give "125". The position of the decimal sign is lost too and needs its own check below.
    const significant = (text: unknown) =>
      String(text)
        .replace(/\D/g, "")
        .replace(/^0+|0+$/g, "");
    const texts = fc.string({ unit: fc.constantFrom(..."012345.,.,' -€".split("")), maxLength: 12 });
    fc.assert(
      fc.property(texts, (text) => {
        const readings = [
          money({ parseAsString: true }, tag).parse(text)?.[0],
          float({ parseAsString: true }, tag).parse(text),
        ];
        for (const value of readings) {
          // Refused texts promise nothing about digits: an amount is then undefined, a plain
          // number NaN.
          if (value === undefined || Number.isNaN(value)) continue;
          expect(significant(value)).toBe(significant(text));
          // What stands behind the last separator is the fraction, unless it is a group or single digits are set apart.
          const [, fraction = ""] = String(value).split(".");
          const [, last = ""] = /[.,]\s*(\d*)\D*$/.exec(text) ?? [];
          // A mismatch passes only if the reading has no fraction: German reads "1.234" as 1234,
          // which gives "|1.234".
          if (fraction !== last) expect(`${fraction}|${text}`).toMatch(/^\|(.*\D\d{3}|(\D*\d)+)\D*$/);
        }
      }),
      { numRuns: 1000 },
    );
  });
});

describe("file sizes", () => {
  // Decimal units step by 1000 and binary ones by 1024, so 1536 is 1.5 KiB. Beyond the largest
  // unit the number itself grows: 2e27 is 2000 YB.
  it.each([
    [1, false, "1 Byte"],
    [999, false, "999 Bytes"],
    [1_005_000, false, "1.005 MB"],
    [1536, true, "1.5 KiB"],
    [2e27, false, "2000 YB"],
  ])("writes and reads %i", (bytes, binaryFilesize, text) => {
    const format = FileSizeFormat.getInstance({ binaryFilesize });
    expect([format.format(bytes), format.parse(text)]).toEqual([text, bytes]);
  });

  it("reads any unit in any case, and nothing else", () => {
    const format = FileSizeFormat.getInstance(new Locale("de"));
    // Binary units are read by a decimal format too, and a bare number counts as bytes. A unit
    // without a number, or an unknown one, gives NaN.
    expect(["1,5kb", "1 MiB", "12", "KB", "1 XB"].map((text) => format.parse(text))).toEqual([
      1500,
      2 ** 20,
      12,
      NaN,
      NaN,
    ]);
  });
});
