// Local dates whose years are literal: the year 5 is not 1905.

/** Returns whether the value is a date, valid or not, of this window or another. */
export function isDateObject(value: unknown): value is Date {
  return Object.prototype.toString.call(value) === "[object Date]";
}

/** Throws unless the value is a date. The message names `owner`. */
export function checkDateObject(value: unknown, owner: object, separator = "; "): asserts value is Date {
  if (!isDateObject(value)) throw new Error(`Date must be a date object${separator}${String(owner)}`);
}

export function localDate(year: number, month: number, day: number, ...time: number[]): Date {
  const [hours = 0, minutes = 0, seconds = 0, milliseconds = 0] = time;
  // No clock change at noon can move the day.
  const date = new Date(2000, 0, 1, 12);
  date.setFullYear(year, month, day);
  date.setHours(hours, minutes, seconds, milliseconds);
  return date;
}

/** Returns the number of days in a month. A month beyond 0 to 11 carries over into the year. */
export function daysInMonth(year: number, month: number): number {
  const lastDay = new Date(0);
  lastDay.setUTCFullYear(year, month + 1, 0);
  return lastDay.getUTCDate();
}

/** Creates the date at 00:00 UTC of a day. Years below 100 are taken as they are, and a month or day out of range carries over. */
export function utcDay(year: number, month: number, day: number): Date {
  const date = new Date(0);
  date.setUTCFullYear(year, month, day);
  return date;
}

export const addDays = (day: Date, count: number): Date =>
  utcDay(day.getUTCFullYear(), day.getUTCMonth(), day.getUTCDate() + count);
