// Inside the calendar a day is the date at 00:00 UTC whose UTC fields name it, so that no clock change gets in the way.

import { addDays, checkDateObject, daysInMonth, utcDay } from "../../platform/dates";
import { clamp } from "../../platform/numbers";

export { addDays, utcDay };

export const FIRST_YEAR = 1;
export const LAST_YEAR = 9999;
export const DAYS_PER_WEEK = 7;

/** Returns the first day of the month that lies `offset` months after the day's. */
export const firstOfMonth = (day: Date, offset = 0): Date =>
  utcDay(day.getUTCFullYear(), day.getUTCMonth() + offset, 1);

/** Returns the same day in another month of its year, or the last day of a month that is too short. */
export function withMonth(day: Date, month: number): Date {
  const year = day.getUTCFullYear();
  return utcDay(year, month, Math.min(day.getUTCDate(), daysInMonth(year, month)));
}

/** Returns the same day in another year. 29 February becomes 1 March of a common year. */
export const withYear = (day: Date, year: number): Date => utcDay(year, day.getUTCMonth(), day.getUTCDate());

export const isSameDay = (a: Date, b: Date): boolean => a.getTime() === b.getTime();

export const isSameMonth = (a: Date, b: Date): boolean =>
  a.getUTCFullYear() === b.getUTCFullYear() && a.getUTCMonth() === b.getUTCMonth();

export const inOrder = (a: Date, b: Date): [Date, Date] => (b < a ? [b, a] : [a, b]);

export const clampDay = (day: Date, lowest: Date, highest: Date): Date =>
  new Date(clamp(day.getTime(), lowest.getTime(), highest.getTime()));

export const isSupportedYear = (year: number): boolean => year >= FIRST_YEAR && year <= LAST_YEAR;

/** Lists the whole weeks that cover the day's month. */
export function weeksOfMonth(day: Date, firstWeekday: number): Date[][] {
  const first = firstOfMonth(day);
  const end = firstOfMonth(day, 1);
  const lead = (first.getUTCDay() - firstWeekday + DAYS_PER_WEEK) % DAYS_PER_WEEK;
  const weeks: Date[][] = [];
  for (let start = addDays(first, -lead); start < end; start = addDays(start, DAYS_PER_WEEK)) {
    weeks.push(Array.from({ length: DAYS_PER_WEEK }, (_, index) => addDays(start, index)));
  }
  return weeks;
}

/** Throws unless the value is a local date that a calendar can show. The message names `owner`. */
export function checkCalendarDate(value: unknown, owner: object): asserts value is Date {
  checkDateObject(value, owner);
  if (!isSupportedYear(value.getFullYear())) {
    throw new Error(`Date must be between 0001-01-01 and 9999-12-31; ${String(owner)}`);
  }
}
