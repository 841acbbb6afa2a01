import { calculateWeekNumber } from "../../core/format/weeks";
import { localDate } from "../../platform/dates";
import { utcDay } from "./days";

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

/** Applications give and get local dates; the calendar's controls count in UTC days. */
const CalendarUtils = { _createLocalDate, _createUTCDate, calculateWeekNumber };

export default CalendarUtils;
