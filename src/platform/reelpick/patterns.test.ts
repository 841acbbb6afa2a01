/*
 * Checks that formatting and parsing undo each other, and that text which doesn't fit its pattern
 * is refused with an error that quotes it.
 */
import { expect, it } from "vitest";
import { formatDate, parseDate } from "./patterns";

/**
 * Month 11 is December. The hour 12 tests noon, and the single-digit day, minute and second show
 * whether a letter pads.
 */
const date = new Date(2016, 11, 5, 12, 7, 9);

it.each([
  ["DD, MM d, yy h:ii:ss A", "Monday, December 5, 2016 12:07:09 PM"],
  ["ddmmyHHiiss", "051216120709"],
  ["d 'of' M ''y, H'h'i:s", "5 of Dec '16, 12h7:9"],
  ["oo/yy hh.ii.ss a", "340/2016 12.07.09 pm"],
])("writes and reads %s", (pattern, text) => {
  expect(formatDate(pattern, date)).toBe(text);
  expect(parseDate(pattern, text)).toEqual(date);
});

// In turn: no digits at all, a day that February lacks, a thirteenth month, text left over, and
// the wrong separator.
it.each(["", "30.02.2016", "5.13.2016", "5.12.2016 x", "5-12-2016"])("refuses '%s'", (text) => {
  expect(() => parseDate("d.m.yy", text)).toThrow(`"${text}"`);
});
