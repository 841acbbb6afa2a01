import type LocaleData from "../../core/LocaleData";
import { localDate } from "../../platform/dates";
import { addDays, DAYS_PER_WEEK, utcDay } from "./days";

const WEEK_IN_MILLISECONDS = DAYS_PER_WEEK * 24 * 60 * 60 * 1000;
const THURSDAY = 4;

/** Returns the local date whose fields equal the given date's UTC fields. */
function _createLocalDate(date: Date): Date;
function _createLocalDate(date?: Date | null): Date | undefined;
function _createLocalDate(date?: Date | null): Date | undefined {
  if (!date) return undefined;
  const time = [date.getUTCHours(), date.getUTCMinutes(), date.getUTCSeconds(), date.getUTCMilliseconds()];
  return localDate(date.getUTCFullYear(), date.getUTCMonth(), date.getUTCDate(), ...time);
}

/** Returns the day of a local date, at 00:00 UTC. */
function _createUTCDate(date: Date): Date;
function _createUTCDate(date?: Date | null): Date | undefined;
function _createUTCDate(date?: Date | null): Date | undefined {
  return date ? utcDay(date.getFullYear(), date.getMonth(), date.getDate()) : undefined;
}

/**
 * Returns the number of a UTC day's week. In "en-US" week 1 holds 1 January of `year`; elsewhere a week belongs to the
 * year of its Thursday.
 */
function calculateWeekNumber(date: Date, year: number, locale: string, localeData: LocaleData): number {
  const firstWeekday = localeData.getFirstDayOfWeek();
  if (locale === "en-US") {
    const newYear = utcDay(year, 0, 1);
    return countWeeks(newYear, onWeekday(date, newYear.getUTCDay()));
  }
  const thursday = onWeekday(addDays(date, -firstWeekday), THURSDAY);
  const newYear = utcDay(thursday.getUTCFullYear(), 0, 1);
  const firstThursday = addDays(newYear, (THURSDAY - newYear.getUTCDay() + DAYS_PER_WEEK) % DAYS_PER_WEEK);
  return countWeeks(firstThursday, thursday);
}

/** Returns the given weekday of the day's week, which runs from Sunday to Saturday. */
function onWeekday(day: Date, weekday: number): Date {
  return addDays(day, weekday - day.getUTCDay());
}

function countWeeks(first: Date, last: Date): number {
  return Math.round((last.getTime() - first.getTime()) / WEEK_IN_MILLISECONDS) + 1;
}

/** Applications give and get local dates; the calendar's controls count in UTC days. */
const CalendarUtils = { _createLocalDate, _createUTCDate, calculateWeekNumber };

export default CalendarUtils;
