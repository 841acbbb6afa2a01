import { clamp } from "../../platform/numbers";
import { FIRST_YEAR, LAST_YEAR } from "./days";

export const YEARS_PER_PAGE = 20;
/** Where a year stands on the page that is opened for it. */
export const MIDDLE = YEARS_PER_PAGE / 2;

/** Returns the first year of a page: `wanted`, or the nearest with which the page holds only supported years. */
export function pageStart(wanted: number): number {
  return clamp(wanted, FIRST_YEAR, LAST_YEAR - YEARS_PER_PAGE + 1);
}

/** Returns the first year of the page that is opened for a year. */
export const startFor = (year: number): number => pageStart(year - MIDDLE);
