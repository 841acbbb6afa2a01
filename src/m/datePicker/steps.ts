import { daysInMonth } from "../../platform/dates";

export type DateUnit = "day" | "month" | "year";

/** A new date at the same time of day. A step into a month that is too short ends on its last day. */
export function stepDate(date: Date, amount: number, unit: DateUnit): Date {
  const stepped = new Date(date);
  if (unit === "day") {
    stepped.setDate(date.getDate() + amount);
  } else {
    const year = date.getFullYear();
    const month = date.getMonth() + amount * (unit === "year" ? 12 : 1);
    stepped.setFullYear(year, month, Math.min(date.getDate(), daysInMonth(year, month)));
  }
  return stepped;
}
