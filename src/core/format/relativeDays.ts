import { formatMessage } from "../../kit/strings";
import type LocaleData from "../LocaleData";
import { withPlainBlanks } from "./dateReader";
import { fieldsOf } from "./dateWriter";

const DAY_IN_MS = 86_400_000;

/** Returns the calendar days from today, which is always the local one, to a date. */
export function daysFromToday(date: Date, utc: boolean, now: Date): number {
  return dayNumber(date, utc) - dayNumber(now, false);
}

/** Returns midnight of the day that lies `days` from today; null when that is outside the range of dates. */
export function dateInDays(days: number, utc: boolean, now: Date): Date | null {
  const calendarDate = [now.getFullYear(), now.getMonth(), now.getDate() + days] as const;
  const date = utc ? new Date(Date.UTC(...calendarDate)) : new Date(...calendarDate);
  return Number.isNaN(date.getTime()) ? null : date;
}

/** A keyboard has only the straight apostrophe of "aujourd'hui". */
const asTyped = (text: string): string => withPlainBlanks(text).toLowerCase().replace("’", "'");

export function writeRelativeDays(days: number, data: LocaleData): string | undefined {
  const template = data.getRelativeDay(days);
  return template && formatMessage(template, [Math.abs(days)]);
}

/**
 * Returns the days from today that a text such as "tomorrow" or "3 days ago" names. Throws if the locale has no such
 * texts.
 */
export function readRelativeDays(text: string, data: LocaleData): number | undefined {
  const value = asTyped(text);
  for (const days of [-2, -1, 0, 1, 2]) {
    const template = data.getRelativeDay(days);
    if (template === undefined) throw new Error("The locale has no relative texts");

    const pieces = asTyped(template).split("{0}");
    const [before, after] = pieces;
    if (pieces.length === 1 && Math.abs(days) <= 1 && value === before) return days;
    if (pieces.length === 2 && value.startsWith(before) && value.endsWith(after)) {
      const count = value.slice(before.length, value.length - after.length).trim();
      if (/^[+-]?\d+$/.test(count)) return days < 0 ? -Number(count) : Number(count);
    }
  }
  return undefined;
}

/** Tells whether a character can be part of such a text. */
export const isInRelativeDays = (character: string, data: LocaleData): boolean =>
  [-2, -1, 0, 1, 2].some((days) => asTyped(data.getRelativeDay(days) ?? "").includes(asTyped(character)));

function dayNumber(date: Date, utc: boolean): number {
  const { year, month, day } = fieldsOf(date, utc);
  return new Date(0).setUTCFullYear(year, month, day) / DAY_IN_MS;
}
