import { describe, expect, it } from "vitest";
import { inLanguage } from "../support/language";
import DateFormat from "../../src/core/format/DateFormat";
import NumberFormat from "../../src/core/format/NumberFormat";
import { NOTATIONS } from "./notations";

const iso = (date: Date | null) => date && new Date(date.getTime() - date.getTimezoneOffset() * 60_000).toISOString();

describe.each(Object.entries(NOTATIONS))("formats in %s", (language, notations) => {
  it("read", () => {
    inLanguage(language);
    const [number, date, time] = [
      NumberFormat.getFloatInstance(),
      DateFormat.getDateInstance(),
      DateFormat.getTimeInstance(),
    ];
    const wrong: unknown[] = [];
    const check = (text: string, meant: unknown, read: unknown) => read !== meant && wrong.push([text, meant, read]);
    for (const [text, meant] of notations.numbers)
      check(text, meant ?? NaN + "", Number.isNaN(number.parse(text)) ? "NaN" : number.parse(text));
    for (const [text, meant] of notations.dates)
      check(text, meant, iso(date.parse(text, false, true))?.slice(0, 10) ?? null);
    for (const [text, meant] of notations.times)
      check(text, meant, iso(time.parse(text, false, true))?.slice(11, 16) ?? null);
    expect(wrong).toEqual([]);
  });
});
