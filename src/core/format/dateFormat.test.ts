/*
 * Checks that dates and times are written by pattern, style and locale, and that parsing gives the
 * date a text means, or null. Tables of fixed examples come first, then properties that must hold
 * for random dates and texts in each CLDR locale and in several time zones. The clock is set to 4
 * March 2015 before each test, and the results for "today" and for two-digit years build on that.
 * Tests that need a certain zone switch to it before they make dates or formats.
 */
import fc from "fast-check";
import { beforeEach, describe, expect, it, vi } from "vitest";
import { inTimeZone } from "../../../test/support/input";
import { logged } from "../../../test/support/stage";
import { getCore } from "../../kit/core";
import Locale from "../Locale";
import DateFormat from "./DateFormat";

const LOCALES = Locale._cldrLocales.map((id) => new Locale(id.replace("_", "-")));
const STYLES = ["short", "medium", "long", "full"] as const;
const de = new Locale("de");
/**
 * Days out of range carry over, in local time: march(32) is 1 April, and march(0) is 28 February
 * 2015.
 */
const march = (day: number, ...time: number[]) => new Date(2015, 2, day, ...time);

// At 15:00, calendar days and spans of 24 hours differ: midnight of 3 March is 39 hours back, yet
// must read "yesterday".
beforeEach(() => void vi.setSystemTime(march(4, 15)));

describe("writing dates", () => {
  it.each([
    ["'datetime'''yyyy-MM-dd'T'HH:mm:ss''", "datetime'2015-03-01T00:30:06'"],
    ["y yy yyyyy G", "2015 15 02015 AD"],
    ["M MMM MMMM QQ QQQQ", "3 Mar March 01 1st quarter"],
    ["E cccc u ww", "Sun Sunday 7 10"],
    ["h K k HH a", "12 0 24 00 AM"],
    ["S SSS SSSS", "45 045 0450"],
    ["X|Z|z", "Z||GMTZ"],
    ["v 'at d", "v at d"],
  ])("by %s", (pattern, text) => {
    // Half past midnight on a Sunday tells similar fields apart: the hour is 12, 0, 24 or 00 by
    // its letter, and the day is number 7 although week 10 begins with it.
    const date = new Date("2015-03-01T00:30:06.045Z");
    expect(DateFormat.getDateTimeInstance({ pattern, UTC: true }).format(date)).toBe(text);
  });

  it("takes the pattern from the style and the locale", () => {
    expect(DateFormat.getDateTimeInstance().format(march(4, 13, 5))).toBe("Mar 4, 2015, 1:05:00 PM");
    expect(DateFormat.getInstance(de).format(march(4))).toBe("04.03.2015");
    // The quotes have to stay in the joined pattern, since a bare "a" would be read as the AM/PM
    // marker.
    expect(DateFormat.getDateTimeInstance({ style: "long" }).oFormatOptions.pattern).toBe("MMMM d, y 'at' h:mm:ss a z");
  });

  it("writes the offset of the local zone", async () => {
    await inTimeZone("America/St_Johns");
    const text = DateFormat.getTimeInstance({ pattern: "HH:mm X Z z" }).format(new Date("2015-01-01T12:00Z"));
    expect(text).toBe("08:30 -03:30 -0330 GMT-03:30");
  });

  it("writes days near today relatively, where the kind and the locale can", () => {
    const relative = DateFormat.getInstance({ relative: true });
    const texts = [1, 3, 4, 7, 11].map((day) => relative.format(march(day)));
    // 11 March is seven days ahead, one more than the default range allows, so the pattern writes
    // it.
    expect(texts).toEqual(["3 days ago", "yesterday", "today", "in 3 days", "Mar 11, 2015"]);
    expect(DateFormat.getInstance({ relative: true, relativeRange: [-1, 1] }).format(march(6))).toBe("Mar 6, 2015");
    expect(DateFormat.getInstance({ relative: true }, new Locale("es")).format(march(4))).toBe("Mar 4, 2015");
    expect(DateFormat.getTimeInstance({ relative: true }).format(march(4))).toBe("12:00:00 AM");
  });

  it("tells which characters may be typed", () => {
    const options = [{ style: "short" }, { style: "medium" }, { style: "short", relative: true }] as const;
    // A month name or a relative text can bring in any character, which the empty text stands for.
    expect(options.map((each) => DateFormat.getInstance(each).sAllowedCharacters)).toEqual(["0123456789/", "", ""]);
  });

  it("adds the origin of the text when asked to", () => {
    vi.spyOn(getCore().getConfiguration(), "getOriginInfo").mockReturnValue(true);
    const text = DateFormat.getInstance(de).format(march(4));
    // `Reflect.get` throws on a primitive, so `Object` wraps the text in case it is one.
    expect(Reflect.get(Object(text), "originInfo")).toMatchObject({ locale: "de", pattern: "dd.MM.y" });
  });
});

describe("reading dates", () => {
  // Most of these fit only a fallback. "03042015" fails the strict yyyyMMdd, where its month would
  // be 20, and is then read as MMddyyyy.
  it.each([" March 4, 2015 ", "3/4/15", "2015-03-04", "20150304", "03042015", "030415", "TODAY", "in 0 days"])(
    "reads %j",
    (text) => expect(DateFormat.getInstance().parse(text)).toEqual(march(4)),
  );

  // The last count exceeds the range of a `Date`, and must give null instead of an invalid date.
  it.each(["", "mar 4, 2015", "Mar 4, 2015 x", "in x days", "in 1,000 days", "in 999999999999 days"])(
    "refuses %j",
    (text) => {
      expect(DateFormat.getInstance().parse(text)).toBeNull();
    },
  );

  it("reads bare digits in the order of its own locale, with fallbacks that are made once", () => {
    expect(DateFormat.getInstance().parse("03042015")).toEqual(march(4));
    expect(DateFormat.getInstance(de).parse("04032015")).toEqual(march(4));
    // `toBe` compares identity: two equal but separate locale objects must share one list of
    // fallbacks.
    expect(DateFormat.getInstance(de).aFallbackFormats).toBe(DateFormat.getInstance(new Locale("de")).aFallbackFormats);
  });

  it("carries fields over unless it is strict", () => {
    const format = DateFormat.getInstance({ pattern: "dd.MM.yyyy" });
    expect(format.parse("32.03.2015")).toEqual(march(32));
    // The third argument of `parse` asks for strictness. 31 April is refused although 31 is a
    // valid day number.
    for (const text of ["31.04.2015", "32.01.2015", "00.01.2015", "15.00.2015", "15.13.2015", "15.01.0000"]) {
      expect(format.parse(text, false, true), text).toBeNull();
    }
  });

  it("puts two-digit years between 70 years back and 29 ahead", () => {
    const years = ["1/1/44", "1/1/45"].map((text) => DateFormat.getInstance().parse(text)?.getFullYear());
    expect(years).toEqual([2044, 1945]);
  });

  // Over 1940, "20" gives 1920, where the usual window would give 2020. Over 2060, "95" still
  // gives 1995, not 2095.
  it.each([
    [1940, "40 41 39 15 20", [1940, 1941, 1939, 2015, 1920]],
    [2060, "60 61 45 15 95", [2060, 2061, 2045, 2015, 1995]],
    [1840, "40 15", [1840, 2015]],
  ])("puts them near the date of %i that they replace", (known, typed, years) => {
    const read = (year: string) => DateFormat.getInstance().parse(`1/1/${year}`, false, true, new Date(known, 0, 1));
    expect(typed.split(" ").map((year) => read(year)?.getFullYear())).toEqual(years);
  });

  // Minutes and seconds may be missing, but not the hour. "PM" adds nothing to an hour counted
  // from 0 to 23, and ".5" is half a second, so 500 milliseconds.
  it.each([
    ["h:mm a", "12:30 AM", "00:30:00.000"],
    ["h:mm a", "12:30", "12:30:00.000"],
    ["ah:mm", "AM12:30", "00:30:00.000"],
    ["ah:mm", "PM1:05", "13:05:00.000"],
    ["HH:mm a", "13:05 PM", "13:05:00.000"],
    ["HH:mm:ss", "10", "10:00:00.000"],
    ["HH:mm:ss", ":05", undefined],
    ["HH:mm:ss", "730", "07:30:00.000"],
    ["HH:mm:ss", "7375", undefined],
    ["k:mm:ss.S", "24:01:02.5", "00:01:02.500"],
    ["HH:mmXXX", "10:00+02:30", "07:30:00.000"],
    ["HH:mm Z", "10:00 -0100", "11:00:00.000"],
  ])("by %s reads %s", (pattern, text, time) => {
    const date = DateFormat.getTimeInstance({ pattern }).parse(text, true);
    // A refused text gives null, which `?.` turns into the undefined that such rows expect.
    expect(date?.toISOString()).toBe(time && `1970-01-01T${time}Z`);
  });

  it.each([
    ["Q4 2026", "QQQ y", "2026-11-30"],
    ["4/26", "Q/yy", "2026-11-30"],
    ["Feb 2026", "MMM y", "2026-02-28"],
    ["29/02", "dd/MM", "2024-02-29"],
    ["W53 2026", "'W'w y", "2027-01-02"],
    ["W53 2025", "'W'w y", undefined],
    ["31 Dec 2026", "MMM y", undefined],
  ])("reads %s and leaves what the pattern lacks", (text, pattern, day) => {
    // What the pattern lacks comes from this date. August is the second month of its quarter, so
    // "Q4 2026" means November, and day 31 shrinks to 30. A week takes its Saturday.
    const saturday = new Date("2024-08-31");
    const entered = DateFormat.getInstance({ pattern }, de)._parseEntry(text, true, true, saturday);
    expect(entered?.toISOString().slice(0, 10)).toBe(day);
  });

  // The days around New Year are the hard ones: in German weeks, 1 January 2027 belongs to week 53
  // of 2026, though its calendar year is 2027.
  it.each(["en", "en-US", "de"])("reads back the week of each day in %s", (tag) => {
    const format = DateFormat.getInstance({ pattern: "'W'w y", UTC: true }, new Locale(tag));
    const days = Array.from({ length: 800 }, (_, index) => new Date(Date.UTC(2027, 0, index)));
    expect(
      days.filter((day) => Number(format._parseEntry(format.format(day), true, true, day)) !== Number(day)),
    ).toEqual([]);
  });

  it("reads a time of day that names the local zone, in summer and in winter", async () => {
    await inTimeZone("Europe/Berlin");
    const format = DateFormat.getTimeInstance({ pattern: "HH:mmXXX" });
    // Berlin uses both +02:00 and +01:00 during a year, so either leaves the hour at 10. "Z" is a
    // foreign offset and is converted, with the winter hour added.
    const times = ["10:00+02:00", "10:00+01:00", "10:00Z"].map((text) => format.parse(text)?.getHours());
    expect(times).toEqual([10, 10, 11]);
  });

  it("refuses an hour that the clocks skip, but not the start of a day", async () => {
    await inTimeZone("America/Sao_Paulo");
    const format = DateFormat.getDateTimeInstance({ pattern: "yyyy-MM-dd HH:mm", strictParsing: true });
    const written = ["00:30", "00:00"].map((time) => format.parse(`2018-11-04 ${time}`)?.toISOString());
    // Clocks went from 00:00 straight to 01:00 that night. Midnight stands for the start of the
    // day, which is 01:00 at -02:00, or 03:00 UTC.
    expect(written).toEqual([undefined, "2018-11-04T03:00:00.000Z"]);
  });

  it("logs what it cannot know", () => {
    const [errors, warnings] = [logged("error"), logged("warning")];
    expect(DateFormat.getTimeInstance({ pattern: "HH z" }).parse("10 CET")).toBeNull();
    // The missing relative texts cost only a warning, and the date is still read.
    expect(DateFormat.getInstance(new Locale("es")).parse("3/4/15")).toEqual(march(4));
    expect(errors).toEqual([expect.stringContaining("timezone is not supported")]);
    expect(warnings).toEqual([expect.stringContaining("Relative Date parsing not possible: ")]);
  });
});

describe.each(LOCALES.map((locale) => [locale.toString(), locale] as const))("dates in %s", (_tag, locale) => {
  it("reads back what it writes", async () => {
    await inTimeZone("Asia/Kolkata");
    // Whole minutes, because short styles drop the seconds. The range ends in December 2039,
    // inside the window in which two-digit years keep their century.
    const minutes = fc.integer({ min: 0, max: 70 * 365 * 24 * 60 });
    fc.assert(
      fc.property(minutes, fc.constantFrom(...STYLES), fc.boolean(), (count, style, UTC) => {
        const date = new Date(count * 60_000);
        const format = DateFormat.getDateTimeInstance({ style, UTC, strictParsing: true }, locale);
        expect(format.parse(format.format(date))).toEqual(date);
      }),
    );
    const relative = DateFormat.getInstance({ relative: true }, locale);
    // Runs from 25 February to 11 March, one day beyond the relative range at both ends, so the
    // plain pattern is read back too.
    for (let day = -3; day < 12; day++) expect(relative.parse(relative.format(march(day)))).toEqual(march(day));
  });

  it("gives a valid date or null for any text", () => {
    logged("error");
    const formats = [DateFormat.getInstance(locale), DateFormat.getDateTimeInstance({ style: "full" }, locale)];
    const edits = fc.tuple(fc.constantFrom(...formats), fc.nat(40), fc.nat(8), fc.string({ maxLength: 6 }));
    fc.assert(
      fc.property(edits, ([format, start, length, inserted]) => {
        const text = format.format(march(4));
        // Null passes as undefined; only an invalid date has the time NaN.
        expect(format.parse(text.slice(0, start) + inserted + text.slice(start + length))?.getTime()).not.toBeNaN();
      }),
    );
  });
});

it.each(["America/New_York", "Europe/London", "Asia/Kolkata", "Pacific/Auckland"])(
  "reads no text as a date or time with other digits, in %s",
  async (zone) => {
    await inTimeZone(zone);
    logged("warning");
    const formats = [...LOCALES, ...["es", "de-CH", "en-GB"].map((tag) => new Locale(tag))].flatMap((locale) => [
      DateFormat.getInstance(locale),
      DateFormat.getInstance({ style: "short" }, locale),
      DateFormat.getDateTimeInstance({ style: "short" }, locale),
      DateFormat.getTimeInstance(locale),
    ]);
    const [all, day] = ["dd MM yyyy HH hh mm ss", "dd MM yy"].map((pattern) => DateFormat.getInstance({ pattern }));
    // Cut into pairs, "730" and "7:30" are alike, and so are "2026" and the century and year of its date.
    const pairsOf = (text: string) =>
      (text.match(/\d+/g) ?? []).flatMap((digits) =>
        digits.padStart(digits.length + (digits.length % 2), "0").match(/../g),
      );
    const numbers = fc.oneof(fc.nat(60), fc.nat(13), fc.integer({ min: 1900, max: 2100 }), fc.nat(99999999));
    // The empty separator joins neighbouring numbers into longer runs of digits.
    const texts = fc.array(fc.tuple(numbers, fc.constantFrom(..."./- ,:T年月".split(""), ". ", "")), { maxLength: 6 });
    fc.assert(
      fc.property(texts, fc.constantFrom(...formats), (pieces, format) => {
        const text = pieces.flat().join("").trim();
        const date = format.parse(text, false, true);
        if (!date) return;
        // The digits of the text must all turn up in the date that was read. `arrayContaining`
        // ignores order and repetition, so a swapped day and month would go unnoticed here.
        expect(pairsOf(all.format(date))).toEqual(expect.arrayContaining(pairsOf(text)));
        const isTime = format.oRequiredParts === DateFormat.oTimeInfo.oRequiredParts;
        // Conversely, day, month and year must all come from the text. Time formats are exempt, as
        // their texts name no day; they are known by the very set of required parts that they
        // share.
        if (!isTime) expect(pairsOf(text)).toEqual(expect.arrayContaining(pairsOf(day.format(date))));
      }),
      { numRuns: 20_000 },
    );
  },
);
