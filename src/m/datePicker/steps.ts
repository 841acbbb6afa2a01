import { daysInMonth } from "../../platform/dates";

export type DateUnit = "day" | "month" | "year";

/** Returns the date so many units later, at the same time of day. A step into a shorter month ends on its last day. */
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
