// Date fields exchange dates with the type of their binding. A text may lack the century, the seconds or the time zone.

import type DateFormat from "../../core/format/DateFormat";
import { localDate } from "../../platform/dates";
import type SimpleType from "../SimpleType";

/** A type that shows dates or times as texts. */
export interface DateTextType extends SimpleType {
  /** Returns the date behind a model value, as a local one whose clock and calendar show what the text does. */
  _toLocalDate(modelValue: unknown): Date | null;
}

const handedOver = new WeakMap<SimpleType, Date>();

export function isDateTextType(type: SimpleType | null | undefined): type is DateTextType {
  return typeof (type as DateTextType | undefined)?._toLocalDate === "function";
}

/** Runs `write`, which has the type parse a text that was made from a local date. The type takes the date itself. */
export function handOver<Result>(type: DateTextType, date: Date, write: () => Result): Result {
  handedOver.set(type, date);
  try {
    return write();
  } finally {
    handedOver.delete(type);
  }
}

/** Returns the local date that a text being parsed was made from, if a field has said so. */
export function findDateBehind(type: SimpleType): Date | undefined {
  return handedOver.get(type);
}

/** Returns an entered date at the time of day of the one that it replaces, if the format shows no time. */
export function keepHiddenTime(entered: Date, present: Date | undefined, format: DateFormat): Date {
  const showsTime = format.aFormatArray.some(({ sType }) => sType.startsWith("hour"));
  return showsTime || !present ? entered : joinDayAndTime(entered, present, format.oFormatOptions.UTC);
}

export function joinDayAndTime(day: Date, time: Date, utc = false): Date {
  const joined = new Date(day);
  if (utc) {
    joined.setUTCHours(time.getUTCHours(), time.getUTCMinutes(), time.getUTCSeconds(), time.getUTCMilliseconds());
  } else if (isStartOfDay(time)) {
    joined.setHours(0, 0, 0, 0);
  } else {
    joined.setHours(time.getHours(), time.getMinutes(), time.getSeconds(), time.getMilliseconds());
  }
  return joined;
}

/** On some days the clocks skip midnight, and the day begins at one. */
const isStartOfDay = (date: Date): boolean => new Date(date).setHours(0, 0, 0, 0) === date.getTime();

/** Returns the date that shows in UTC what the given one shows in local time. */
export function localToUtc(date: Date): Date {
  const utc = new Date(0);
  utc.setUTCFullYear(date.getFullYear(), date.getMonth(), date.getDate());
  utc.setUTCHours(date.getHours(), date.getMinutes(), date.getSeconds(), date.getMilliseconds());
  return utc;
}

export function utcToLocal(date: Date): Date {
  const time = [date.getUTCHours(), date.getUTCMinutes(), date.getUTCSeconds(), date.getUTCMilliseconds()];
  return localDate(date.getUTCFullYear(), date.getUTCMonth(), date.getUTCDate(), ...time);
}
