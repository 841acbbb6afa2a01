import { addDays, utcDay } from "../../platform/dates";
import type LocaleData from "../LocaleData";

const DAYS_PER_WEEK = 7;
const WEEK_IN_MILLISECONDS = DAYS_PER_WEEK * 24 * 60 * 60 * 1000;
const THURSDAY = 4;

/** A week in the way of one locale. */
export interface Week {
  year: number;
  week: number;
}

/**
 * Returns the number of a UTC day's week. In "en-US" week 1 holds 1 January of `year`; elsewhere a week belongs to the
 * year of its Thursday.
 */
export function calculateWeekNumber(date: Date, year: number, locale: string, localeData: LocaleData): number {
  if (locale === "en-US") {
    const newYear = utcDay(year, 0, 1);
    return countWeeks(newYear, onWeekday(date, newYear.getUTCDay()));
  }
  const thursday = thursdayOf(date, localeData);
  const newYear = utcDay(thursday.getUTCFullYear(), 0, 1);
  const firstThursday = addDays(newYear, (THURSDAY - newYear.getUTCDay() + DAYS_PER_WEEK) % DAYS_PER_WEEK);
  return countWeeks(firstThursday, thursday);
}

/** Returns the week of a UTC day, with the year to which that belongs. */
export function weekOf(day: Date, locale: string, data: LocaleData): Week {
  const year = (locale === "en-US" ? day : thursdayOf(day, data)).getUTCFullYear();
  return { year, week: calculateWeekNumber(day, year, locale, data) };
}

/** Returns the day of a week that has the same weekday as another, or else its first; undefined if there is no such week. */
export function dayInWeek({ year, week }: Week, like: Date | undefined, locale: string, data: LocaleData) {
  // The week is near the one of 4 January, whatever its first weekday.
  const around = addDays(utcDay(year, 0, 4), (week - 1) * DAYS_PER_WEEK);
  const days = Array.from({ length: 3 * DAYS_PER_WEEK }, (_, index) => addDays(around, index - 10));
  const matching = days.filter((day) => {
    const found = weekOf(day, locale, data);
    return found.year === year && found.week === week;
  });
  return matching.find((day) => day.getUTCDay() === like?.getUTCDay()) ?? matching.at(0);
}

/** Returns the Thursday of the day's week, which begins on the locale's first weekday. */
const thursdayOf = (day: Date, data: LocaleData): Date => onWeekday(addDays(day, -data.getFirstDayOfWeek()), THURSDAY);

/** Returns the given weekday of the day's week, which runs from Sunday to Saturday. */
function onWeekday(day: Date, weekday: number): Date {
  return addDays(day, weekday - day.getUTCDay());
}

function countWeeks(first: Date, last: Date): number {
  return Math.round((last.getTime() - first.getTime()) / WEEK_IN_MILLISECONDS) + 1;
}
