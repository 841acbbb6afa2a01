/*
 * Tests the conversion between local dates and UTC days in several time zones, the week numbers of
 * several locales, and the dates that a `DateRange` refuses.
 */
import { describe, expect, it } from "vitest";
import { inTimeZone } from "../../../test/support/input";
import { owned } from "../../../test/support/stage";
import Locale from "../../core/Locale";
import LocaleData from "../../core/LocaleData";
import { localDate } from "../../platform/dates";
import DateRange from "../dates/DateRange";
import CalendarUtils from "./CalendarUtils";

describe("CalendarUtils", () => {
  it.each(["Australia/Sydney", "America/Sao_Paulo", "America/Los_Angeles", "Europe/Berlin"])(
    "keeps every day of a year, and an early year, on the way there and back in %s",
    async (zone) => {
      // The zone has to be in place before any local date is built.
      await inTimeZone(zone);
      // Year 5 is included because the `Date` constructor reads years 0 to 99 as 1900 to 1999. At
      // 23:00 in Los Angeles the UTC date is already the next day, so mixing up local and UTC
      // fields would show.
      const dates = [
        localDate(5, 2, 5, 10, 30),
        ...Array.from({ length: 365 }, (_, n) => localDate(2015, 0, n + 1, 23)),
      ];
      const back = dates.map((date) => CalendarUtils._createLocalDate(CalendarUtils._createUTCDate(date)));
      expect(back.map((date) => date.toDateString())).toEqual(dates.map((date) => date.toDateString()));
      expect(CalendarUtils._createUTCDate(dates[0]).toISOString()).toBe("0005-03-05T00:00:00.000Z");
      expect(CalendarUtils._createLocalDate(new Date("2015-03-10T14:45Z"))).toEqual(new Date(2015, 2, 10, 14, 45));
    },
  );

  it.each([
    ["de-DE", "2014-12-29", 2014, 1],
    ["de-DE", "2016-01-03", 2016, 53],
    ["de-DE", "2016-01-04", 2016, 1],
    ["he-IL", "2021-01-02", 2021, 53],
    ["he-IL", "2021-01-03", 2021, 1],
    ["en-US", "2014-12-31", 2014, 53],
    ["en-US", "2014-12-31", 2015, 1],
    ["en-US", "2014-12-27", 2015, 0],
  ])("in %s puts %s, seen from %i, into week %i", (locale, day, year, week) => {
    const data = LocaleData.getInstance(new Locale(locale));
    // A string with only a date is parsed as midnight UTC, which is the form of day the calendar
    // uses.
    expect(CalendarUtils.calculateWeekNumber(new Date(day), year, locale, data)).toBe(week);
  });
});

it("a date range refuses what a calendar cannot show, and keeps its date", () => {
  const startDate = new Date(2015, 2, 5);
  const range = owned(new DateRange({ startDate }));
  expect(() => range.prop("startDate", "2015-03-06")).toThrow(`Date must be a date object; ${range.toString()}`);
  // The first two dates lie one day outside the supported range, at either end.
  for (const date of [localDate(0, 11, 31), localDate(10000, 0, 1), new Date(NaN)]) {
    expect(() => range.setStartDate(date)).toThrow(`; ${range.toString()}`);
  }
  // The very same object must still be there after the refusals.
  expect(range.getStartDate()).toBe(startDate);
});
